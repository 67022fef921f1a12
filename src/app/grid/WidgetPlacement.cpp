#include "WidgetPlacement.h"

#include <array>
#include <stdexcept>

namespace Kinetra {

using Engine::Vector2;

namespace {

constexpr std::array points{
    std::pair(GridAnchor::BottomLeft, Vector2{0, 0}),   std::pair(GridAnchor::BottomRight, Vector2{1, 0}),
    std::pair(GridAnchor::TopLeft, Vector2{0, 1}),      std::pair(GridAnchor::TopRight, Vector2{1, 1}),
    std::pair(GridAnchor::Center, Vector2{0.5f, 0.5f}), std::pair(GridAnchor::Top, Vector2{0.5f, 1}),
    std::pair(GridAnchor::Bottom, Vector2{0.5f, 0}),    std::pair(GridAnchor::Left, Vector2{0, 0.5f}),
    std::pair(GridAnchor::Right, Vector2{1, 0.5f})};

constexpr Vector2 center{0.5f, 0.5f};

Vector2 Ceil(Vector2 v) {
    return {std::ceil(v.x), std::ceil(v.y)};
}
Vector2 Round(Vector2 v) {
    return {std::nearbyint(v.x), std::nearbyint(v.y)};
}

} // namespace

Vector2 ToVector2D(GridAnchor anchor) {
    for (auto [known, point] : points)
        if (known == anchor)
            return point;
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
    return offset + widget.position + Round(gridDimensions * scale * (widget.origin - center)) -
           Ceil(widget.origin * widget.size);
}

Vector2 WidgetPlacementUtility::CalculateWidgetPositionRelativeToCenterWithoutSnapping(const StoredPlacement& widget,
                                                                                       Vector2 gridDimensions,
                                                                                       Vector2 offset,
                                                                                       float canvasScale) {
    return offset + widget.position * canvasScale + gridDimensions * (widget.origin - center) -
           widget.origin * widget.scale * canvasScale * widget.size;
}

Vector2 WidgetPlacementUtility::ConvertPositionToNewAnchor(Vector2 fromAnchor, Vector2 fromPosition, Vector2 toAnchor,
                                                           Vector2 gridDimensions, Vector2 widgetSize) {
    return fromPosition - gridDimensions * (toAnchor - fromAnchor) + Ceil(toAnchor * widgetSize);
}

Vector2 WidgetPlacementUtility::CalculateWidgetPositionForNewAnchor(const StoredPlacement& widget,
                                                                    Vector2 gridDimensions, Vector2 toAnchor) {
    // The anchor point of an odd widget in the middle was rounded up: that must be undone, not done twice.
    auto round = [](float origin, float cells) { return origin == 0.5f ? std::floor(cells) : std::ceil(cells); };
    auto moved = (toAnchor - widget.origin) * widget.size;
    return widget.position + gridDimensions * (widget.origin - toAnchor) +
           Vector2{round(widget.origin.x, moved.x), round(widget.origin.y, moved.y)};
}

} // namespace Kinetra
