/*
 * Translates between anchors and points, and calculates where a widget lies from its anchor point,
 * its offset and its size. Stored positions count from the anchor, whereas the results for display
 * count from the center of the grid. The snapped calculation and the change of anchor round in
 * matching ways, so a change to one must be checked against the other.
 */
#include "WidgetPlacement.h"

#include "app/services/Maths.h"

#include <array>
#include <stdexcept>

namespace Kinetra {

using Engine::Vector2;

namespace {

// Fractions of the grid's width and height, with y pointing up.
constexpr std::array points{
    std::pair(GridAnchor::BottomLeft, Vector2{0, 0}),   std::pair(GridAnchor::BottomRight, Vector2{1, 0}),
    std::pair(GridAnchor::TopLeft, Vector2{0, 1}),      std::pair(GridAnchor::TopRight, Vector2{1, 1}),
    std::pair(GridAnchor::Center, Vector2{0.5f, 0.5f}), std::pair(GridAnchor::Top, Vector2{0.5f, 1}),
    std::pair(GridAnchor::Bottom, Vector2{0.5f, 0}),    std::pair(GridAnchor::Left, Vector2{0, 0.5f}),
    std::pair(GridAnchor::Right, Vector2{1, 0.5f})};

constexpr Vector2 center{0.5f, 0.5f};

} // namespace

Vector2 ToVector2D(GridAnchor anchor) {
    for (auto [known, point] : points)
        if (known == anchor)
            return point;
    // Unlike `GetAnchorVector2`, which falls back to the center, this rejects an anchor that is
    // not in the table.
    throw std::out_of_range("anchor: " + std::to_string(static_cast<int>(anchor)));
}

Vector2 WidgetPlacementUtility::GetAnchorVector2(GridAnchor anchor) {
    for (auto [known, point] : points)
        if (known == anchor)
            return point;
    return center;
}

GridAnchor WidgetPlacementUtility::GetAnchorEnum(Vector2 point) {
    for (auto [anchor, known] : points)
        if (known == point)
            return anchor;
    return GridAnchor::Center;
}

Vector2 WidgetPlacementUtility::CalculateWidgetPositionRelativeToCenter(const StoredPlacement& widget,
                                                                        Vector2 gridDimensions, Vector2 scale,
                                                                        Vector2 offset) {
    // Yields the widget's lower left corner. On a grid 20 wide at scale 1, a widget of width 3 at
    // position 0 starts at 0 - ceil(1.5) = -2 if anchored in the middle, and at 10 - 3 = 7 if
    // anchored right, so that it ends at the edge.
    return offset + widget.position + Round(gridDimensions * scale * (widget.origin - center)) -
           Ceil(widget.origin * widget.size);
}

Vector2 WidgetPlacementUtility::CalculateWidgetPositionRelativeToCenterWithoutSnapping(const StoredPlacement& widget,
                                                                                       Vector2 gridDimensions,
                                                                                       Vector2 offset,
                                                                                       float canvasScale) {
    // Position and size are multiplied by `canvasScale` but the grid is not, so `gridDimensions`
    // must already be in the units of the result.
    return offset + widget.position * canvasScale + gridDimensions * (widget.origin - center) -
           widget.origin * widget.scale * canvasScale * widget.size;
}

Engine::Area WidgetPlacementUtility::StretchToEdges(const StoredPlacement& widget, const EdgeSet& edges,
                                                    Engine::Area cells, Vector2 gridDimensions) {
    auto anchor = widget.position + gridDimensions * (widget.origin - center);
    auto stretch = [](std::optional<int> low, std::optional<int> high, float anchored, float size, float grid,
                      float& begin, float& length) {
        // An axis without attached edges keeps the values passed in `cells`.
        if (!low && !high)
            return;
        float edge = std::trunc(grid / 2), half = std::trunc(size / 2);
        begin = low ? float(*low) - edge : anchored - half;
        // With 20 cells, left 2 and right 3, this begins at 2 - 10 = -8 and is 10 - 3 + 8 = 15
        // long. A side that is not attached stays half a size from the anchor. The minimum of 1
        // applies when the distances overlap.
        length = std::max((high ? edge - float(*high) : anchored + half) - begin, 1.0f);
    };
    stretch(edges.left, edges.right, anchor.x, widget.size.x, gridDimensions.x, cells.x, cells.width);
    stretch(edges.bottom, edges.top, anchor.y, widget.size.y, gridDimensions.y, cells.y, cells.height);
    return cells;
}

Vector2 WidgetPlacementUtility::CalculateWidgetPositionForNewAnchor(const StoredPlacement& widget,
                                                                    Vector2 gridDimensions, Vector2 toAnchor) {
    // Rounds down if the old anchor is in the middle, otherwise up. This keeps the widget in the same cells, because
    // `CalculateWidgetPositionRelativeToCenter` rounds up when it halves an odd size.
    auto round = [](float origin, float cells) { return origin == 0.5f ? std::floor(cells) : std::ceil(cells); };
    auto moved = (toAnchor - widget.origin) * widget.size;
    // For example, width 3 at position 0 on 20 cells, moved from the middle to the left: 0 + 10 +
    // floor(-1.5) = 8, which again starts at 8 - 10 = -2 from the center.
    return widget.position + gridDimensions * (widget.origin - toAnchor) +
           Vector2{round(widget.origin.x, moved.x), round(widget.origin.y, moved.y)};
}

} // namespace Kinetra
