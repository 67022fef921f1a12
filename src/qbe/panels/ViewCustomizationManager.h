#pragma once

#include "picker/BigLibCategoryIndicator.h"
#include "qbe/canvas/controls/GlobalBackButton.h"

namespace Programming {

// The app can put views of its own in the place of the canvas's.
struct ViewCustomizationManager {
    static void SetGlobalBackButtonViewFactory(const GlobalBackButtonManager::ViewFactory& factory) {
        GlobalBackButtonManager::Instance->SetViewFactory(factory);
    }
    static void SetBigLibCategoryIndicatorViewFactory(const BigLibCategoryIndicatorManager::ViewFactory& factory) {
        BigLibCategoryIndicatorManager::Instance->SetViewFactory(factory);
    }
};

} // namespace Programming
