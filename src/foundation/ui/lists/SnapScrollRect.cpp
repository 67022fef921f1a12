#include "SnapScrollRect.h"

#include "engine/core/Clock.h"
#include "foundation/ui/tweening/TweenerExtensions.h"

namespace Common {

using namespace Engine;

void SnapScrollRect::BeginDrag(Pointer& pointer) {
    Vector2 before = NormalizedPosition();
    Begin(pointer);
    origin = before;
    DragBegin();
}

void SnapScrollRect::Begin(Pointer& pointer) {
    ScrollView::BeginDrag(pointer);
}

void SnapScrollRect::Drag(Pointer& pointer) {
    Go(pointer);
    DragUpdate({NormalizedPosition()});
}

void SnapScrollRect::EndDrag(Pointer& pointer) {
    End(pointer);
    DragEnd({Flicked(), origin});
}

MoveDirection SnapScrollRect::Flicked() {
    float speed = IsHorizontal() ? Velocity().x : Velocity().y;
    if (std::abs(speed) <= DragThreshold) {
        StopMovement();
        return MoveDirection::None;
    }
    if (IsHorizontal())
        return speed >= 0 ? MoveDirection::Left : MoveDirection::Right;
    return speed >= 0 ? MoveDirection::Down : MoveDirection::Up;
}

namespace {

template <class Handler>
void SendToAncestors(const Object& object, void (Handler::*event)(Pointer&), Pointer& pointer) {
    std::vector<Ref<Object>> ancestors;
    for (auto above = object.Parent(); above; above = above->Parent())
        ancestors.emplace_back(above);
    for (auto& above : ancestors)
        Send(above.Get(), event, pointer);
}

} // namespace

void NestedSnapScrollRect::PotentialDrag(Pointer& pointer) {
    SendToAncestors(GetObject(), &IPotentialDrag::PotentialDrag, pointer);
    SnapScrollRect::PotentialDrag(pointer);
}

void NestedSnapScrollRect::Begin(Pointer& pointer) {
    Vector2 way{std::abs(pointer.delta.x), std::abs(pointer.delta.y)};
    routeToParent = (!IsHorizontal() && way.x > way.y) || (!IsVertical() && way.y > way.x);
    if (routeToParent)
        SendToAncestors(GetObject(), &IBeginDrag::BeginDrag, pointer);
    else
        ScrollView::BeginDrag(pointer);
}

void NestedSnapScrollRect::Go(Pointer& pointer) {
    if (routeToParent)
        SendToAncestors(GetObject(), &IDrag::Drag, pointer);
    else
        ScrollView::Drag(pointer);
}

void NestedSnapScrollRect::End(Pointer& pointer) {
    if (std::exchange(routeToParent, false))
        SendToAncestors(GetObject(), &IEndDrag::EndDrag, pointer);
    else
        ScrollView::EndDrag(pointer);
}

void OnlyShowSliderWhenScrolling::Started() {
    sliderImage = GetObject().Child(0).FindInChildren<Image>();
    GetObject().Get<Slider>().Changed.Add(this, [this](float) {
        Fade(1);
        sliderFadePending = true;
        lastScrolling = Time().Time();
    });
}

void OnlyShowSliderWhenScrolling::Update() {
    if (sliderFadePending && Time().Time() > lastScrolling + timeScrollbarIsShownAfterMoving) {
        Fade(0);
        sliderFadePending = false;
    }
}

void OnlyShowSliderWhenScrolling::Fade(float alpha) {
    Tweening::ConnectionCenter::TweenerExtensions::TweenFade(sliderImage, alpha, fadingDuration);
}

} // namespace Common
