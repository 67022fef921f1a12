#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/controls/ScrollView.h"

namespace Common {

// Sets the height of the grid to what its children need. This happens at the end of the frame and disables the grid
// component.
void FitHeightToContent(Engine::Grid& grid);

// Sets the length of the content to the sum of its rows' minimum sizes, the spacing and the padding. Content that fits
// into the view cannot be pulled past its ends.
void UpdateScrollRectUI(Engine::ScrollView& scrollRect);

} // namespace Common
