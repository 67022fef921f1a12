/*
 * Calculates where a rectangle lies from its anchors, pivot, offsets, scale and rotation, all
 * relative to the parent. Sizes are updated immediately: `UpdateSize` passes a change down to the
 * children that depend on it and then runs the callbacks. World transforms are calculated on
 * demand: `Moved` only marks them as stale, and `ToWorld` renews them. A setter therefore has to
 * call the one or the other after changing a field, and does nothing if the value is the same.
 */
#include "Rectangle.h"

#include "Object.h"
#include "engine/core/Guard.h"

#include <numbers>

namespace Engine {

namespace {
constexpr float radians = std::numbers::pi_v<float> / 180;
}

Transform2 Transform2::Inverse() const {
    float determinant = Determinant();
    // A scale of 0 cannot be undone. The result then maps every point to zero instead of dividing
    // by zero.
    if (determinant == 0)
        return {{0, 0}, {0, 0}, {0, 0}};
    Transform2 inverse{Vector2{y.y, -x.y} / determinant, Vector2{-y.x, x.x} / determinant, {}};
    // With scale 2 and origin (10, 0), the inverse has scale 0.5 and origin (-5, 0), so that the
    // point 10 leads back to 10 * 0.5 - 5 = 0.
    inverse.origin = -inverse.Direction(origin);
    return inverse;
}

Vector2 Rectangle::OffsetMin() const {
    // The distance of the lower left corner from the minimum anchor. With position 0, size 100 and
    // pivot 0.5, it is -50, and `OffsetMax` is 50.
    return anchoredPosition - sizeDelta * pivot;
}

Vector2 Rectangle::OffsetMax() const {
    return anchoredPosition + sizeDelta * (Vector2{1, 1} - pivot);
}

void Rectangle::SetAnchors(Vector2 min, Vector2 max) {
    if (anchorMin == min && anchorMax == max)
        return;
    anchorMin = min;
    anchorMax = max;
    // Needed although `UpdateSize` follows: moving both anchors together changes the position but
    // not the size.
    Moved();
    UpdateSize();
}

void Rectangle::SetPivot(Vector2 newPivot) {
    if (pivot == newPivot)
        return;
    pivot = newPivot;
    // This also reaches the children, whose anchor points are measured from this pivot.
    Moved();
}

void Rectangle::SetAnchoredPosition(Vector2 position) {
    if (anchoredPosition == position)
        return;
    anchoredPosition = position;
    Moved();
}

void Rectangle::SetSizeDelta(Vector2 delta) {
    if (sizeDelta == delta)
        return;
    sizeDelta = delta;
    UpdateSize();
}

void Rectangle::SetOffsetMin(Vector2 offset) {
    Vector2 change = offset - OffsetMin();
    // Moves one edge and keeps the opposite one. With offsets -50 and 50 and pivot 0.5, a new
    // minimum of -30 is a change of 20: the position becomes 10 and the size 80, so the maximum is
    // still 50.
    SetAnchoredPosition(anchoredPosition + change * (Vector2{1, 1} - pivot));
    SetSizeDelta(sizeDelta - change);
}

void Rectangle::SetOffsetMax(Vector2 offset) {
    Vector2 change = offset - OffsetMax();
    SetAnchoredPosition(anchoredPosition + change * pivot);
    SetSizeDelta(sizeDelta + change);
}

void Rectangle::SetDepth(float newDepth) {
    if (depth == newDepth)
        return;
    depth = newDepth;
    Moved();
}

void Rectangle::SetLocalScale(Vector3 newScale) {
    if (scale == newScale)
        return;
    scale = newScale;
    Moved();
}

void Rectangle::SetLocalEulerAngles(Vector3 angles) {
    if (eulerAngles == angles)
        return;
    eulerAngles = angles;
    Moved();
}

void Rectangle::SetSize(Vector2 newSize) {
    // `size - sizeDelta` is the part that comes from the anchors. If they span 200, a size of 150
    // needs a delta of -50.
    SetSizeDelta(newSize - (size - sizeDelta));
}

void Rectangle::Stretch(float left, float bottom, float right, float top) {
    SetAnchors({0, 0}, {1, 1});
    SetOffsetMin({left, bottom});
    // Offsets point right and up from the maximum anchor, so inner margins are negative here.
    // Margins of 10 on both sides of a parent 200 wide leave 180.
    SetOffsetMax({-right, -top});
}

Vector3 Rectangle::LocalPosition() const {
    return {AnchorPoint() + anchoredPosition, depth};
}

void Rectangle::SetLocalPosition(Vector3 position) {
    SetAnchoredPosition(position.Flat() - AnchorPoint());
    SetDepth(position.z);
}

Vector3 Rectangle::WorldPosition() const {
    float worldDepth = 0;
    // Depths are simply added up. Scale and rotation do not affect them.
    for (auto rectangle = this; rectangle; rectangle = rectangle->Parent())
        worldDepth += rectangle->depth;
    return {ToWorld().origin, worldDepth};
}

void Rectangle::SetWorldPosition(Vector3 position) {
    auto parent = Parent();
    if (!parent) {
        SetLocalPosition(position);
        return;
    }
    SetLocalPosition({parent->FromWorld(position.Flat()), position.z - parent->WorldPosition().z});
}

Vector3 Rectangle::WorldEulerAngles() const {
    Vector3 angles;
    for (auto rectangle = this; rectangle; rectangle = rectangle->Parent())
        angles = angles + rectangle->eulerAngles;
    return angles;
}

void Rectangle::SetWorldEulerAngles(Vector3 angles) {
    auto parent = Parent();
    SetLocalEulerAngles(parent ? angles - parent->WorldEulerAngles() : angles);
}

Vector2 Rectangle::WorldScale() const {
    Vector2 product{1, 1};
    for (auto rectangle = this; rectangle; rectangle = rectangle->Parent())
        product = product * rectangle->scale.Flat();
    return product;
}

const Transform2& Rectangle::ToWorld() const {
    if (!stale)
        return toWorld;
    float cosine = std::cos(eulerAngles.z * radians), sine = std::sin(eulerAngles.z * radians);
    // Rotation about the x or y axis only makes a flat picture narrower, lower or mirrored, so it is treated as a
    // scale.
    float across = scale.x * std::cos(eulerAngles.y * radians), up = scale.y * std::cos(eulerAngles.x * radians);
    // The first two vectors are the images of the x and y axes. A rotation by 90 degrees turns the
    // x axis into (0, across).
    Transform2 local{{cosine * across, sine * across}, {-sine * up, cosine * up}, LocalPosition().Flat()};
    auto parent = Parent();
    toWorld = parent ? parent->ToWorld() * local : local;
    stale = false;
    return toWorld;
}

bool Rectangle::ContainsWorld(Vector2 world) const {
    return ToWorld().Covers(LocalArea(), world);
}

std::array<Vector2, 4> Rectangle::WorldCorners() const {
    Area area = LocalArea();
    Vector2 min = area.Min(), max = area.Max();
    return {ToWorld(min), ToWorld({min.x, max.y}), ToWorld(max), ToWorld({max.x, min.y})};
}

Area Rectangle::WorldArea() const {
    Area local = LocalArea();
    // Spans two opposite corners, so it is meant for rectangles that are not rotated. A mirrored
    // one gets a negative size.
    Vector2 min = ToWorld(local.Min()), size = ToWorld(local.Max()) - min;
    return {min.x, min.y, size.x, size.y};
}

unsigned Rectangle::Version() const {
    // Clears `stale`, because `Moved` does not count further changes while it is set. Without
    // this, a change after this call could leave the number the same.
    ToWorld();
    return version;
}

void Rectangle::CopyFrom(const Rectangle& other) {
    anchorMin = other.anchorMin;
    anchorMax = other.anchorMax;
    pivot = other.pivot;
    anchoredPosition = other.anchoredPosition;
    sizeDelta = other.sizeDelta;
    depth = other.depth;
    scale = other.scale;
    eulerAngles = other.eulerAngles;
    UpdateSize();
}

const Rectangle* Rectangle::Parent() const {
    return object.parent ? &object.parent->rectangle : nullptr;
}

Vector2 Rectangle::AnchorPoint() const {
    auto parent = Parent();
    if (!parent)
        return {};
    // The point between the anchors that matches the pivot. With both anchors at 1 and a parent
    // 200 wide whose pivot is 0.5, the result is 200 * (1 - 0.5) = 100.
    Vector2 anchor = anchorMin + (anchorMax - anchorMin) * pivot;
    return parent->size * (anchor - parent->pivot);
}

void Rectangle::UpdateSize() {
    // Collects the callbacks and runs them after all sizes are updated, because callbacks may change the tree.
    Listeners listeners;
    TakeSize(listeners);
    for (auto& [component, callback] : listeners)
        if (!component->IsGone())
            Guard("a size callback", [&] { (component->*callback)(); });
}

void Rectangle::TakeSize(Listeners& listeners) {
    auto parent = Parent();
    // Anchors from 0 to 1 in a parent 200 wide with a delta of -20 give 180. Without a parent, the
    // delta is the size.
    Vector2 newSize = sizeDelta + (parent ? (anchorMax - anchorMin) * parent->size : Vector2{});
    if (size == newSize)
        return;
    size = newSize;
    Moved();
    // Children whose anchors coincide keep their size. Their position may change, but `Moved` has
    // covered that already.
    for (auto& child : object.children)
        if (child->rectangle.anchorMin != child->rectangle.anchorMax)
            child->rectangle.TakeSize(listeners);

    // The children's listeners are already in the list, so their callbacks run before those of
    // this object.
    for (auto& component : object.components)
        if (component->type->resizes && component->running)
            listeners.emplace_back(component.get(), &Component::Resized);
    if (object.parent)
        for (auto& component : object.parent->components)
            if (component->type->arranges && component->running)
                listeners.emplace_back(component.get(), &Component::ChildResized);
}

void Rectangle::Moved() const {
    // Comes before the check, because the canvas may have cleared its marks while the transform is
    // still stale.
    object.MarkChanged();
    // Everything below is stale already, because `ToWorld` renews the parents before the child.
    if (stale)
        return;
    stale = true;
    ++version;
    for (auto& child : object.children)
        child->rectangle.Moved();
}

} // namespace Engine
