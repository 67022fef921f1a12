#pragma once

#include "picker/BigLibCategoryIndicator.h"
#include "qbe/canvas/controls/GlobalBackButton.h"

namespace Programming {

// Lets the app replace some views of the canvas with its own.
struct ViewCustomizationManager {
    static void SetGlobalBackButtonViewFactory(const GlobalBackButtonManager::ViewFactory& factory) {
        GlobalBackButtonManager::Instance->SetViewFactory(factory);
    }
    static void SetBigLibCategoryIndicatorViewFactory(const BigLibCategoryIndicatorManager::ViewFactory& factory) {
        BigLibCategoryIndicatorManager::Instance->SetViewFactory(factory);
    }
};

} // namespace Programming
