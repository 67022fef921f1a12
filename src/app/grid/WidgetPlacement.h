#pragma once

#include "WidgetMap.h"
#include "engine/core/Vectors.h"

namespace Kinetra {

// A point of the grid, and the point of a widget that is pinned to it. Widgets at an edge keep their distance from it
// on screens of any size.
enum class GridAnchor { BottomLeft, BottomRight, TopLeft, TopRight, Top, Bottom, Center, Left, Right };

// The anchor as a fraction of the width and height.
Engine::Vector2 ToVector2D(GridAnchor anchor);

// Where a stored widget lies: its offset in cells from an anchor point.
struct StoredPlacement {
    Engine::Vector2 origin, position, scale{1, 1};
    Engine::Vector2 size; // of its kind, in cells
};

// Positions on the grid are those of a widget's lower left cell, as seen from the grid's centre.
struct WidgetPlacementUtility {
    // The centre for what is no anchor.
    static Engine::Vector2 GetAnchorVector2(GridAnchor anchor);
    static GridAnchor GetAnchorEnum(Engine::Vector2 point);

    static Engine::Vector2 CalculateWidgetPositionRelativeToCenter(const StoredPlacement& widget,
                                                                   Engine::Vector2 gridDimensions,
                                                                   Engine::Vector2 scale = {1, 1},
                                                                   Engine::Vector2 offset = {});
    // The same for pads without cells.
    static Engine::Vector2 CalculateWidgetPositionRelativeToCenterWithoutSnapping(const StoredPlacement& widget,
                                                                                  Engine::Vector2 gridDimensions,
                                                                                  Engine::Vector2 offset = {},
                                                                                  float canvasScale = 1);

    // On an axis with edges that it keeps to, a widget is as large as they leave it room. Anywhere else its cells stay.
    static Engine::Area StretchToEdges(const StoredPlacement& widget, const EdgeSet& edges, Engine::Area cells,
                                       Engine::Vector2 gridDimensions);

    // The offset with which the widget stays where it is.
    static Engine::Vector2 CalculateWidgetPositionForNewAnchor(const StoredPlacement& widget,
                                                               Engine::Vector2 gridDimensions,
                                                               Engine::Vector2 toAnchor);
};

} // namespace Kinetra
