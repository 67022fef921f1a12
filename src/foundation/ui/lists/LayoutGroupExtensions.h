#pragma once

#include "engine/ui/Layout.h"
#include "engine/ui/controls/ScrollView.h"

namespace Common {

// Sets the height of the grid to what its children need, at the end of the frame. Call this again after adding
// children, because the grid component is disabled afterwards and no longer arranges them.
void FitHeightToContent(Engine::Grid& grid);

// Sets the length of the content to the sum of its rows' minimum sizes, the spacing and the padding. Content that fits
// into the view cannot be pulled past its ends.
void UpdateScrollRectUI(Engine::ScrollView& scrollRect);

} // namespace Common
