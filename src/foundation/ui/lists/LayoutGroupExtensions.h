#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/controls/ScrollView.h"

namespace Common {

// Makes the grid as high as its children need, at the end of this frame, and leaves it switched off.
void FitHeightToContent(Engine::Grid& grid);

// Makes the content as long as its rows need at least; what fits into the view cannot be pulled past its ends.
void UpdateScrollRectUI(Engine::ScrollView& scrollRect);

} // namespace Common
