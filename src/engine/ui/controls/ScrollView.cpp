#include "ScrollView.h"

#include "engine/core/Clock.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointers.h"

namespace Engine {

namespace {

constexpr Vector2 wheelStep{60, 60};
// The speed of a flick is measured over this time, just before the finger is lifted. If the finger rests for this long,
// the list does not move on.
constexpr double flickSeconds = 0.1;
// If a list moves faster than this, a tap only stops it, and does not press anything in it.
constexpr float catchSpeed = 100;
constexpr float restSpeed = 5;

// How quickly moving content slows down, and how strongly it is pulled back from beyond its ends, both per second.
constexpr float friction = 2, stiffness = 12;

// Beyond its end, the content only moves by this fraction of the finger's movement. The fraction decreases with the
// distance, so that the content never moves further than the length of the view.
constexpr float give = 0.55f;

float Resist(float pull, float length) {
    return pull * give / (1 + std::abs(pull) * give / length);
}

float FingerFor(float shown, float length) {
    shown = std::clamp(shown, -0.9f * length, 0.9f * length);
    return shown / give / (1 - std::abs(shown) / length);
}

// The movement of content that no finger holds, along one axis. The formulas are exact for any time, so that the path
// does not depend on the frame rate.
struct Glider {
    float place, speed, low, high;

    void Move(float seconds) {
        // There are up to three phases: the content springs back from beyond an end, moves through the view, and passes
        // an end again.
        for (int stretch = 0; stretch < 3 && seconds > 0; ++stretch) {
            float end = std::clamp(place, low, high);
            bool outside = place != end || (speed > 0 && place >= high) || (speed < 0 && place <= low);
            seconds -= outside ? Spring(end, seconds) : Coast(seconds);
        }
    }

    // `Coast` and `Spring` return how many of the given seconds they have used.
    float Coast(float seconds) {
        float way = speed * (1 - std::exp(-friction * seconds)) / friction;
        float room = (speed > 0 ? high : low) - place;
        if (std::abs(way) <= std::abs(room)) {
            place += way;
            speed *= std::exp(-friction * seconds);
            return seconds;
        }
        float used = -std::log(1 - room * friction / speed) / friction;
        place += room;
        speed -= room * friction;
        return used;
    }

    float Spring(float end, float seconds) {
        float distance = place - end, pull = speed + stiffness * distance;
        float back = pull == 0 ? -1 : -distance / pull;
        bool returns = back > 0 && back < seconds;
        float used = returns ? back : seconds, left = std::exp(-stiffness * used);
        place = returns ? end : end + (distance + pull * used) * left;
        speed = (speed - stiffness * pull * used) * left;
        return used;
    }
};

} // namespace

void ScrollView::SetNormalizedPosition(Vector2 position) {
    SetHorizontalPosition(position.x);
    SetVerticalPosition(position.y);
}

Vector2 ScrollView::NormalizedPosition() const {
    Areas areas = GetAreas();
    auto share = [&](Along along) {
        float hidden = areas.content.Size().*along - areas.view.Size().*along;
        float before = areas.view.Min().*along - areas.content.Min().*along;
        return hidden > 0.01f ? before / hidden : before > 0.01f ? 1.0f : 0.0f;
    };
    return {share(&Vector2::x), share(&Vector2::y)};
}

void ScrollView::SetNormalizedPosition(Along along, float position) {
    if (!content)
        return;
    SettleLayout(*content);
    Areas areas = GetAreas();
    float hidden = areas.content.Size().*along - areas.view.Size().*along;
    float before = areas.view.Min().*along - areas.content.Min().*along;
    SetPosition(along, content->Rect().AnchoredPosition().*along + before - position * hidden);
    velocity.*along = 0;
}

void ScrollView::SetVerticalBar(Slider* bar) {
    verticalBar = bar;
    if (bar)
        bar->SetDirection(Slider::Direction::BottomToTop);
    if (HasObject() && IsRunning())
        FollowBar();
}

void ScrollView::FollowBar() {
    barChanges.End();
    if (verticalBar)
        barChanges = verticalBar->Changed.Connect(this, [this](float value) {
            if (!showing)
                SetVerticalPosition(value);
        });
}

void ScrollView::Enabled() {
    if (!content && GetObject().ChildCount() > 0)
        content = GetObject().Child(0);
    dragId.reset();
    dragger.reset();
    velocity = {};
    FollowBar();
    presses = Pointers::Pressing().Connect(this, [this](Pointer& pointer) {
        if (velocity.Length() > catchSpeed && pointer.under && pointer.under->IsBelow(GetObject()))
            pointer.pressed.Reset();
    });
}

void ScrollView::Disabled() {
    presses.End();
    barChanges.End();
}

void ScrollView::LateUpdate() {
    if (!content)
        return;
    // Ends the drag if the pointer was released, but `EndDrag` did not arrive. This happens if another object has
    // handed over its drag, and was destroyed before it could pass on `EndDrag`.
    if (dragger && !dragger->isDown)
        EndDrag(*std::shared_ptr(dragger));
    if (dragId) {
        samples.push_back({Time().UnscaledTime(), content->Rect().AnchoredPosition()});
    } else if (Pointers::IsHeld(GetObject())) {
        velocity = {};
    } else {
        Glide(&Vector2::x, Time().UnscaledDeltaTime());
        Glide(&Vector2::y, Time().UnscaledDeltaTime());
    }

    Areas areas = GetAreas();
    if (areas == shown)
        return;
    shown = areas;
    showing = true;
    Guard("a scroll bar", [&] { ShowBar(); });
    showing = false;
    Changed(NormalizedPosition());
}

void ScrollView::PotentialDrag(Pointer& pointer) {
    if (pointer.IsPrimary())
        StopMovement();
}

void ScrollView::BeginDrag(Pointer& pointer) {
    if (!pointer.IsPrimary() || !content)
        return;
    // If several fingers drag, the content follows the last one.
    dragId = pointer.id;
    dragger = pointer.isDown ? pointer.weak_from_this().lock() : nullptr;
    // Includes the movement that began the drag. Otherwise a quick flick between two frames would be lost.
    dragPoint = PixelsToLocal(GetObject(), pointer.position - pointer.delta);
    velocity = {};
    samples = {{Time().UnscaledTime() - Time().UnscaledDeltaTime(), content->Rect().AnchoredPosition()}};
}

void ScrollView::Drag(Pointer& pointer) {
    if (dragId != pointer.id || !content)
        return;
    Vector2 point = PixelsToLocal(GetObject(), pointer.position);
    Vector2 distance = point - std::exchange(dragPoint, point);
    Pull(&Vector2::x, distance.x);
    Pull(&Vector2::y, distance.y);
}

void ScrollView::EndDrag(Pointer& pointer) {
    if (dragId != pointer.id)
        return;
    dragId.reset();
    dragger.reset();
    if (!content)
        return;
    double now = Time().UnscaledTime();
    while (samples.size() > 1 && samples.front().time < now - flickSeconds)
        samples.pop_front();
    auto seconds = static_cast<float>(now - samples.front().time);
    if (seconds <= 0)
        return;
    Vector2 flick = (content->Rect().AnchoredPosition() - samples.front().position) / seconds;
    velocity = {horizontal ? flick.x : 0, vertical ? flick.y : 0};
}

void ScrollView::Scroll(Pointer& pointer) {
    if (!content)
        return;
    Vector2 notches = pointer.scrollDelta;
    // A list that scrolls along one axis also follows a wheel that turns along the other axis.
    if (horizontal != vertical)
        notches =
            std::abs(notches.x) > std::abs(notches.y) ? Vector2{notches.x, -notches.x} : Vector2{-notches.y, notches.y};
    Vector2 way = -notches * wheelStep * sensitivity;
    velocity = {};
    for (auto along : {&Vector2::x, &Vector2::y}) {
        float now = content->Rect().AnchoredPosition().*along;
        Span rest = Rest(GetAreas(), along);
        SetPosition(along, std::clamp(now + way.*along, std::min(now, rest.low), std::max(now, rest.high)));
    }
}

ScrollView::Areas ScrollView::GetAreas() const {
    Areas areas{Rect().LocalArea(), {}};
    if (!content)
        return areas;
    // Adds up local positions, because rounding errors in world coordinates would look like movement.
    Area own = content->Rect().LocalArea();
    Vector2 min = own.Min(), max = own.Max();
    for (auto object = content.Get(); object && object != &GetObject(); object = object->Parent()) {
        Vector2 place = object->Rect().LocalPosition().Flat(), scale = object->Rect().LocalScale().Flat();
        min = place + min * scale;
        max = place + max * scale;
    }
    Vector2 missing = areas.view.Size() - (max - min), pivot = content->Rect().Pivot();
    missing = {std::max(missing.x, 0.0f), std::max(missing.y, 0.0f)};
    Vector2 size = max - min + missing;
    min -= missing * pivot;
    areas.content = {min.x, min.y, size.x, size.y};
    return areas;
}

ScrollView::Span ScrollView::Rest(const Areas& areas, Along along) const {
    float now = content->Rect().AnchoredPosition().*along;
    // Removes rounding errors, so that a list at its top is exactly at 0.
    auto tidy = [](float place) { return std::round(place * 1024) / 1024; };
    float low = tidy(now + areas.view.Max().*along - areas.content.Max().*along);
    float high = tidy(now + areas.view.Min().*along - areas.content.Min().*along);
    return {std::min(low, high), high};
}

void ScrollView::SetPosition(Along along, float position) {
    if (!Scrolls(along))
        return;
    Vector2 changed = content->Rect().AnchoredPosition();
    changed.*along = position;
    content->Rect().SetAnchoredPosition(changed);
}

void ScrollView::Pull(Along along, float distance) {
    float now = content->Rect().AnchoredPosition().*along, length = Rect().Size().*along;
    Span rest = Rest(GetAreas(), along);
    if (movement == Movement::Unrestricted || length <= 0)
        return SetPosition(along, now + distance);
    if (movement == Movement::Clamped)
        return SetPosition(along, std::clamp(now + distance, rest.low, rest.high));

    // `shownFor` returns where the content lies for a position of the finger. Far past an end, `FingerFor` is not
    // exact. So the content is moved by the difference between two results, because it would jump otherwise.
    auto shownFor = [&](float finger) {
        float end = std::clamp(finger, rest.low, rest.high);
        return end + Resist(finger - end, length);
    };
    float end = std::clamp(now, rest.low, rest.high);
    float finger = end + FingerFor(now - end, length);
    SetPosition(along, now + shownFor(finger + distance) - shownFor(finger));
}

void ScrollView::Glide(Along along, float seconds) {
    if (!Scrolls(along))
        return;
    Span rest = movement == Movement::Unrestricted ? Span{-INFINITY, INFINITY} : Rest(GetAreas(), along);
    float now = content->Rect().AnchoredPosition().*along;
    Glider glider{now, velocity.*along, rest.low, rest.high};
    glider.Move(seconds);

    float end = std::clamp(glider.place, rest.low, rest.high);
    bool stopped = movement == Movement::Clamped && glider.place != end;
    if (stopped || (std::abs(glider.speed) < restSpeed && std::abs(glider.place - end) < 0.1f)) {
        glider.place = end;
        glider.speed = 0;
    }
    if (glider.place != now)
        SetPosition(along, glider.place);
    velocity.*along = glider.speed;
}

void ScrollView::ShowBar() {
    if (!verticalBar)
        return;
    verticalBar->SetHandleShare(shown.view.height / shown.content.height);
    verticalBar->SetValue(VerticalPosition());
}

} // namespace Engine
