#pragma once

#include "WidgetMap.h"
#include "engine/core/Vectors.h"

namespace Kinetra {

// Determines where a widget lies on screens of other sizes. For example, `TopLeft` keeps the distance between the top
// left corner of the widget and the top left corner of the grid.
enum class GridAnchor { BottomLeft, BottomRight, TopLeft, TopRight, Top, Bottom, Center, Left, Right };

// Returns the anchor point as fractions of the width and height. {0, 0} is the lower left corner.
Engine::Vector2 ToVector2D(GridAnchor anchor);

// Where a saved widget lies: `position` is its offset in cells from the anchor point `origin`.
struct StoredPlacement {
    Engine::Vector2 origin, position, scale{1, 1};
    Engine::Vector2 size; // size of the widget in cells, before it is scaled
};

// Converts saved placements to positions on the grid, which are measured in cells from the grid's centre to the
// widget's lower left corner.
struct WidgetPlacementUtility {
    // These two functions convert an anchor to its point, and a point to its anchor. Unknown values become the centre.
    static Engine::Vector2 GetAnchorVector2(GridAnchor anchor);
    static GridAnchor GetAnchorEnum(Engine::Vector2 point);

    static Engine::Vector2 CalculateWidgetPositionRelativeToCenter(const StoredPlacement& widget,
                                                                   Engine::Vector2 gridDimensions,
                                                                   Engine::Vector2 scale = {1, 1},
                                                                   Engine::Vector2 offset = {});
    // Calculates the position on pads of `LayoutType::FreeForm`, where it is not rounded to whole cells.
    static Engine::Vector2 CalculateWidgetPositionRelativeToCenterWithoutSnapping(const StoredPlacement& widget,
                                                                                  Engine::Vector2 gridDimensions,
                                                                                  Engine::Vector2 offset = {},
                                                                                  float canvasScale = 1);

    // Stretches `cells` until the widget has the distances in `edges` from the edges of the pad. If `edges` has
    // neither a left nor a right distance, the width does not change. The same is true for top, bottom and the height.
    static Engine::Area StretchToEdges(const StoredPlacement& widget, const EdgeSet& edges, Engine::Area cells,
                                       Engine::Vector2 gridDimensions);

    // Returns the new `position` with which the widget stays in place when its anchor changes.
    static Engine::Vector2 CalculateWidgetPositionForNewAnchor(const StoredPlacement& widget,
                                                               Engine::Vector2 gridDimensions,
                                                               Engine::Vector2 toAnchor);
};

} // namespace Kinetra
