#pragma once

#include "engine/scene/Rectangle.h"

// Each function changes one value of a rectangle and keeps the others.
namespace Common {

using Engine::Rectangle;

inline void SetAnchoredXPosition(Rectangle& rectangle, float x) {
    rectangle.SetAnchoredPosition({x, rectangle.AnchoredPosition().y});
}
inline void SetAnchoredYPosition(Rectangle& rectangle, float y) {
    rectangle.SetAnchoredPosition({rectangle.AnchoredPosition().x, y});
}
inline void SetSizeDeltaWidth(Rectangle& rectangle, float width) {
    rectangle.SetSizeDelta({width, rectangle.SizeDelta().y});
}
inline void SetSizeDeltaHeight(Rectangle& rectangle, float height) {
    rectangle.SetSizeDelta({rectangle.SizeDelta().x, height});
}

// Functions that set how far an edge of the rectangle lies inwards from its anchor, the point in the parent to which
// the edge is attached.
inline void SetLeftOffset(Rectangle& rectangle, float x) {
    rectangle.SetOffsetMin({x, rectangle.OffsetMin().y});
}
inline void SetRightOffset(Rectangle& rectangle, float x) {
    rectangle.SetOffsetMax({-x, rectangle.OffsetMax().y});
}
inline void SetTopOffset(Rectangle& rectangle, float y) {
    rectangle.SetOffsetMax({rectangle.OffsetMax().x, -y});
}
inline void SetBottomOffset(Rectangle& rectangle, float y) {
    rectangle.SetOffsetMin({rectangle.OffsetMin().x, y});
}

} // namespace Common
