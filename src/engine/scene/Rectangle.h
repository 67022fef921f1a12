#pragma once

#include "engine/core/Lifetime.h"
#include "engine/core/Vectors.h"

#include <array>
#include <utility>
#include <vector>

namespace Engine {

class Component;
class Object;

// Points of a rectangle as fractions of its size: for pivots, anchors and alignment.
namespace Place {
inline constexpr Vector2 TopLeft{0, 1}, Top{0.5f, 1}, TopRight{1, 1};
inline constexpr Vector2 Left{0, 0.5f}, Center{0.5f, 0.5f}, Right{1, 0.5f};
inline constexpr Vector2 BottomLeft{0, 0}, Bottom{0.5f, 0}, BottomRight{1, 0};
} // namespace Place

// A 2D transform from one rectangle's coordinates to another's. `x` and `y` are the columns of its matrix. `origin` is
// the result for the point (0, 0).
struct Transform2 {
    Vector2 x{1, 0}, y{0, 1}, origin;

    friend bool operator==(const Transform2&, const Transform2&) = default;
    Vector2 operator()(Vector2 p) const { return origin + x * p.x + y * p.y; }
    Vector2 Direction(Vector2 d) const { return x * d.x + y * d.y; }
    Transform2 operator*(const Transform2& inner) const {
        return {Direction(inner.x), Direction(inner.y), (*this)(inner.origin)};
    }
    // If the transform cannot be inverted, because it flattens everything, the result maps every point to the origin.
    Transform2 Inverse() const;
    float Determinant() const { return x.x * y.y - x.y * y.x; }
    // Returns whether the transformed area contains the point.
    bool Covers(Area area, Vector2 point) const { return Determinant() != 0 && area.Contains(Inverse()(point)); }
};

// The position and size of an object. y points up; angles are in degrees, counter-clockwise. The two anchors are
// corners of an area in the parent, given as fractions of the parent's size. `SizeDelta` is the rectangle's size minus
// the size of this area. `AnchoredPosition` is the position of the rectangle's pivot, measured from the same place in
// the area: for a pivot in the rectangle's centre, from the area's centre.
class Rectangle {
public:
    explicit Rectangle(Object& owner) : object(owner) {}
    Rectangle(const Rectangle&) = delete;
    Rectangle& operator=(const Rectangle&) = delete;

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    Vector2 AnchoredPosition() const { return anchoredPosition; }
    Vector2 SizeDelta() const { return sizeDelta; }
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    float Depth() const { return depth; }
    Vector3 LocalScale() const { return scale; }
    Vector3 LocalEulerAngles() const { return eulerAngles; }

    void SetAnchors(Vector2 min, Vector2 max);
    void SetAnchorMin(Vector2 min) { SetAnchors(min, anchorMax); }
    void SetAnchorMax(Vector2 max) { SetAnchors(anchorMin, max); }
    void SetPivot(Vector2 newPivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 delta);
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);
    void SetDepth(float newDepth);
    void SetLocalScale(Vector3 newScale);
    void SetLocalScale(float factor) { SetLocalScale({factor, factor, factor}); }
    void SetLocalEulerAngles(Vector3 angles);

    // The current size. It is updated as soon as the rectangle's own values or the parent's size change.
    Vector2 Size() const { return size; }
    float Width() const { return size.x; }
    float Height() const { return size.y; }
    void SetSize(Vector2 newSize);
    // The rectangle's area in its own coordinates, in which the pivot is at (0, 0).
    Area LocalArea() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }

    // Fills the parent except for these margins.
    void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);

    // The position of the pivot, relative to the parent's pivot.
    Vector3 LocalPosition() const;
    void SetLocalPosition(Vector3 position);

    Vector3 WorldPosition() const;
    void SetWorldPosition(Vector3 position);
    Vector3 WorldEulerAngles() const;
    void SetWorldEulerAngles(Vector3 angles);
    Vector2 WorldScale() const;

    const Transform2& ToWorld() const;
    Vector2 ToWorld(Vector2 local) const { return ToWorld()(local); }
    Vector2 FromWorld(Vector2 world) const { return ToWorld().Inverse()(world); }
    bool ContainsWorld(Vector2 world) const;

    // Returns the corners in this order: bottom left, top left, top right, bottom right.
    std::array<Vector2, 4> WorldCorners() const;
    // Returns the rectangle's area in the world. Wrong for rectangles that are rotated or mirrored there; use
    // `WorldCorners` for them.
    Area WorldArea() const;

    // Returns a number that changes whenever the rectangle moves in the world or changes its size.
    unsigned Version() const;

private:
    friend class Object;

    void CopyFrom(const Rectangle& other);
    const Rectangle* Parent() const;
    Vector2 AnchorPoint() const;
    // Calculates the size from the parent's size and the rectangle's own values. If the size has changed, also updates
    // the children, and notifies the components.
    void UpdateSize();
    using Listeners = std::vector<std::pair<Component*, void (Component::*)()>>;
    void TakeSize(Listeners& listeners);
    void Moved() const;

    Object& object;
    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 anchoredPosition, sizeDelta, size;
    float depth = 0;
    Vector3 scale{1, 1, 1}, eulerAngles;

    // Whether `toWorld` is outdated. In this case, the `toWorld` of each child is outdated, too.
    mutable bool stale = true;
    mutable unsigned version = 0;
    mutable Transform2 toWorld;
};

} // namespace Engine
