#include "Pointers.h"

#include "Canvas.h"
#include "Graphic.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/services/Screen.h"

namespace Engine {

namespace {

constexpr double quickClickSeconds = 0.3;
// How far a pointer must move to begin a drag, in inches. Shorter movements are ignored, because a finger on a button
// trembles.
constexpr float dragDistance = 1 / 16.0f;

Pointers* current = nullptr;

// Calls `found` for each object that a pointer at this position can hit, the topmost first, until `found` returns true.
template <class Found>
void WalkHits(Vector2 position, Found found) {
    auto canvases = Canvas::InDrawingOrder();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        auto camera = (*canvas)->GetCamera();
        // Skips cameras that render into a picture, because they show nothing on the screen.
        if (camera && (!camera->IsRunning() || camera->Target()))
            continue;
        Vector2 world = (*canvas)->PixelsToWorld(position);
        auto& targets = (*canvas)->Targets();
        for (auto target = targets.rbegin(); target != targets.rend(); ++target) {
            Object& object = target->graphic->GetObject();
            if ((!camera || camera->Sees(object.Layer())) && object.Rect().ContainsWorld(world) &&
                (*canvas)->IsInsideClip(target->clip, world) && found(object))
                return;
        }
    }
}

} // namespace

Pointers::Pointers(FrameLoop& loop) {
    current = this;
    auto& device = DeviceInput::Current();
    touch = device.Touch.Connect([this](int id, Phase phase, Vector2 position) { Queue(id, phase, position); });
    mouse = device.Mouse.Connect([this](int id, Phase phase, Vector2 position) { Queue(id, phase, position); });
    wheel = device.Wheel.Connect(
        [this](Vector2 position, Vector2 notches) { Queue(Pointer::LeftButton, {}, position, notches); });
    focus = device.FocusLost.Connect([this] {
        for (int button : {Pointer::LeftButton, Pointer::RightButton, Pointer::MiddleButton})
            Queue(button, Phase::Cancel, {});
    });
    frames = loop.Input.Connect([this] { Process(); });
}

Pointers::~Pointers() {
    current = nullptr;
}

Pointers& Pointers::Current() {
    if (!current)
        throw std::logic_error("Nobody dispatches pointers.");
    return *current;
}

std::shared_ptr<void> Pointers::HoldOneFinger() {
    auto held = oneFinger.lock();
    if (!held)
        oneFinger = held = std::make_shared<bool>();
    return held;
}

std::vector<Object*> Pointers::HitTest(Vector2 position) {
    std::vector<Object*> hits;
    WalkHits(position, [&](Object& object) {
        if (hits.empty() || hits.back() != &object)
            hits.push_back(&object);
        return false;
    });
    return hits;
}

void Pointers::IgnoreSecondTap() {
    double now = Clock::Current().UnscaledTime();
    // If the last tap was long ago, something else has caused the change, such as the back key.
    if (now > lastReleaseTime + 1)
        return;
    firstTap = lastRelease;
    secondTapEnd = now + 0.5;
    secondTapEndFrame = Clock::Current().FrameNumber() + 2;
}

bool Pointers::IsSecondTap(Vector2 position) const {
    // On a slow device, half a second can pass before the user sees what has changed, so frames count, too.
    if (Clock::Current().UnscaledTime() >= secondTapEnd && Clock::Current().FrameNumber() > secondTapEndFrame)
        return false;
    // A quarter of an inch is less than the distance between two buttons on a phone, so the next button still reacts.
    return (position - firstTap).Length() < Screen::Current().dotsPerInch / 4;
}

Event<Pointer&>& Pointers::Pressing() {
    static Event<Pointer&> pressing;
    return pressing;
}

bool Pointers::IsHeld(const Object& object) {
    if (!current)
        return false;
    return std::ranges::any_of(current->tracks, [&](auto& entry) {
        Pointer& pointer = *entry.second.pointer;
        return pointer.isDown && pointer.under && pointer.under->IsBelow(object);
    });
}

std::vector<std::shared_ptr<Pointer>> Pointers::Fingers() const {
    std::vector<std::shared_ptr<Pointer>> fingers;
    for (auto& [id, track] : tracks)
        if (id >= 0)
            fingers.push_back(track.pointer);
    return fingers;
}

void Pointers::Queue(int id, std::optional<Phase> phase, Vector2 position, Vector2 notches) {
    // Combines moves of the same pointer. Devices report several moves per frame, but only the last position matters.
    if (phase == Phase::Move)
        for (auto report = reports.rbegin(); report != reports.rend() && report->phase == Phase::Move; ++report)
            if (report->id == id && report->missed == !on) {
                report->position = position;
                return;
            }
    reports.push_back({id, phase, position, notches, !on});
}

void Pointers::Process() {
    auto arrived = std::exchange(reports, {});
    // Finds out what is under the pointers that have not moved, because the objects there may have changed.
    for (auto& [id, track] : tracks)
        if (on && std::ranges::find(arrived, id, &Report::id) == arrived.end())
            Hover(track);
    for (auto& report : arrived)
        Handle(report);
    if (on)
        FinishMissed();
}

void Pointers::Handle(const Report& report) {
    auto known = tracks.find(report.id);
    if (known != tracks.end() && report.phase == Phase::Cancel)
        known->second.pointer->cancelled = true;
    if (report.missed || !on) {
        if (known == tracks.end())
            return;
        if (report.phase == Phase::Up || report.phase == Phase::Cancel)
            known->second.missedRelease = true;
        else if (!known->second.pointer->isDown) // keeps the mouse's position up to date while `Pointers` is off
            known->second.pointer->position = report.position;
        return;
    }
    FinishMissed();
    known = tracks.find(report.id);

    if (!report.phase) {
        Track& track = TrackOf(report.id);
        Move(track, report.position);
        track.pointer->scrollDelta = report.notches;
        track.pointer->used = false;
        SendUpwards(track.pointer->under.Get(), &IScroll::Scroll, *track.pointer);
        track.pointer->scrollDelta = {};
        return;
    }
    switch (*report.phase) {
    case Phase::Down:
        // The mouse counts like a finger here. Otherwise it could drag something else than the finger at the same time.
        if (!IsMultiTouch() && std::ranges::any_of(tracks, [&](auto& entry) {
                return entry.first != report.id && entry.second.pointer->isDown;
            }))
            return;
        if (known != tracks.end() && known->second.pointer->isDown)
            Release(report.id, false);
        Press(TrackOf(report.id), report.position);
        return;
    case Phase::Move:
        if (report.id == Pointer::LeftButton)
            TrackOf(report.id);
        for (auto& [id, track] : tracks)
            if (id == report.id || (id < 0 && report.id < 0))
                Move(track, report.position);
        return;
    case Phase::Up:
    case Phase::Cancel:
        if (known == tracks.end() || !known->second.pointer->isDown)
            return;
        if (report.phase == Phase::Up)
            Move(known->second, report.position);
        else
            Enter(known->second, nullptr); // so that nothing is dropped where the system ended the drag
        Release(report.id, report.phase == Phase::Up);
    }
}

void Pointers::FinishMissed() {
    std::vector<int> missed;
    for (auto& [id, track] : tracks) {
        bool hasMissedRelease = std::exchange(track.missedRelease, false);
        if (hasMissedRelease && track.pointer->isDown)
            missed.push_back(id);
    }
    for (int id : missed)
        Release(id, false);
}

Pointers::Track& Pointers::TrackOf(int id) {
    Track& track = tracks[id];
    track.pointer->id = id;
    return track;
}

void Pointers::Hover(Track& track) {
    Object* under = nullptr;
    WalkHits(track.pointer->position, [&](Object& object) {
        under = &object;
        return true;
    });
    Enter(track, under);
}

void Pointers::Enter(Track& track, Object* under) {
    Pointer& pointer = *track.pointer;
    pointer.under = under;
    // The pointers of the right and the middle mouse button send no enter and exit events, because the pointer of the
    // left button already sends them for the mouse.
    if (!pointer.IsPrimary())
        return;
    std::vector<Ref<Object>> entered;
    for (auto object = under; object; object = object->Parent())
        entered.emplace_back(object);
    auto left = std::exchange(track.entered, entered);
    pointer.used = false;
    for (auto& object : left)
        if (std::ranges::find(entered, object) == entered.end())
            Send(object.Get(), &IPointerExit::PointerExit, pointer);
    for (auto& object : entered)
        if (std::ranges::find(left, object) == left.end())
            Send(object.Get(), &IPointerEnter::PointerEnter, pointer);
}

void Pointers::Press(Track& track, Vector2 position) {
    auto kept = track.pointer;
    Pointer& pointer = *kept;
    pointer.position = pointer.pressPosition = position;
    pointer.delta = {};
    pointer.isDown = track.canClick = true;
    pointer.dragging = pointer.cancelled = pointer.dragsAtOnce = false;
    Hover(track);

    Object* hit = pointer.under.Get();
    pointer.pressed = FindHandler<IPointerDown, IPointerUp, IPointerClick>(hit);
    pointer.dragTarget = FindHandler<IBeginDrag, IDrag, IEndDrag>(hit);

    double now = Clock::Current().UnscaledTime();
    bool again = pointer.pressed == lastPressed && now - lastPressTime < quickClickSeconds;
    clickCount = again ? clickCount + 1 : 1;
    lastPressed = pointer.pressed;
    lastPressTime = now;
    pointer.clickCount = clickCount;

    Guard("a pointer handler", [&] { Pressing()(pointer); });
    if (IsSecondTap(position)) {
        if (pointer.dragTarget == pointer.pressed)
            pointer.dragTarget.Reset();
        pointer.pressed.Reset();
    }
    pointer.used = false;
    SendUpwards(pointer.pressed.Get(), &IPointerDown::PointerDown, pointer);
    pointer.used = false;
    Send(pointer.dragTarget.Get(), &IPotentialDrag::PotentialDrag, pointer);
}

void Pointers::Move(Track& track, Vector2 position) {
    auto kept = track.pointer;
    Pointer& pointer = *kept;
    pointer.delta = position - pointer.position;
    pointer.position = position;
    Hover(track);
    if (!pointer.isDown || !pointer.dragTarget || pointer.delta == Vector2{})
        return;
    if (!pointer.dragging) {
        float distance = (position - pointer.pressPosition).Length();
        if (!pointer.dragsAtOnce && distance < dragDistance * Screen::Current().dotsPerInch)
            return;
        pointer.dragging = true;
        pointer.used = false;
        Send(pointer.dragTarget.Get(), &IBeginDrag::BeginDrag, pointer);
    }
    // Releases a button in a list, without a click, as soon as the list is dragged.
    if (pointer.pressed != pointer.dragTarget) {
        track.canClick = false;
        auto released = FindHandler<IPointerUp>(pointer.pressed.Get());
        if (released != pointer.dragTarget.Get()) {
            pointer.pressed.Reset();
            pointer.used = false;
            Send(released, &IPointerUp::PointerUp, pointer);
        }
    }
    pointer.used = false;
    Send(pointer.dragTarget.Get(), &IDrag::Drag, pointer);
}

void Pointers::Release(int id, bool canClick) {
    Track& track = tracks.at(id);
    auto kept = track.pointer;
    Pointer& pointer = *kept;
    pointer.isDown = false;
    pointer.delta = {};
    lastRelease = pointer.position;
    lastReleaseTime = Clock::Current().UnscaledTime();

    pointer.used = false;
    SendUpwards(pointer.pressed.Get(), &IPointerUp::PointerUp, pointer);

    auto clicked = FindHandler<IPointerClick>(pointer.pressed.Get());
    if (canClick && track.canClick && clicked && clicked == FindHandler<IPointerClick>(pointer.under.Get())) {
        pointer.used = false;
        Send(clicked, &IPointerClick::PointerClick, pointer);
    }
    if (pointer.dragging) {
        pointer.used = false;
        Send(pointer.dragTarget.Get(), &IEndDrag::EndDrag, pointer);
    }
    pointer.dragging = false;
    pointer.pressed.Reset();
    pointer.dragTarget.Reset();

    if (id == Pointer::LeftButton) {
        // The mouse continues with a copy. A handler may have kept this pointer to check `isDown`, which must stay
        // false after the release.
        track.pointer = std::make_shared<Pointer>(pointer);
        return;
    }
    Enter(track, nullptr);
    tracks.erase(id);
}

} // namespace Engine
