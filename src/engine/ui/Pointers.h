#pragma once

#include "Pointer.h"
#include "engine/services/Input.h"

#include <map>
#include <optional>
#include <vector>

namespace Engine {

class FrameLoop;

// Turns the device's touch and mouse events into calls of the handlers in `Pointer.h`, in the frame's input stage. The
// order of a gesture is: down, potential drag, begin drag (once the pointer has moved far enough), drag..., up, click,
// end drag.
class Pointers : public Trackable {
public:
    explicit Pointers(FrameLoop& loop);
    ~Pointers();

    static Pointers& Current();

    // Returns all objects that a pointer at this position on the screen can hit, the topmost first.
    static std::vector<Object*> HitTest(Vector2 position);

    // While `Pointers` is off, no handlers are called, and new presses are ignored. If a pointer that was pressed
    // before is released, it gets its `PointerUp` and `EndDrag` when `Pointers` is on again, but no click.
    bool IsOn() const { return on; }
    void SetOn(bool newOn) { on = newOn; }

    // Whether several fingers can be used at the same time. If not, only the first finger or mouse button that is
    // pressed counts. `HoldOneFinger` allows only one finger for as long as its result exists.
    bool IsMultiTouch() const { return multiTouch && oneFinger.expired(); }
    void SetMultiTouch(bool allow) { multiTouch = allow; }
    [[nodiscard]] std::shared_ptr<void> HoldOneFinger();

    // Call this when a tap has changed what is under the finger. For half a second, presses in the same place are
    // ignored, because the second tap of a double tap would hit what has just appeared. Lists can still be dragged.
    void IgnoreSecondTap();

    std::vector<std::shared_ptr<Pointer>> Fingers() const;

    // Whether a pointer is down on the object or something below it.
    static bool IsHeld(const Object& object);

    // Raised before anything is pressed. A handler can clear `pressed`, so that the object gets neither the press nor
    // the click.
    static Event<Pointer&>& Pressing();

private:
    using Phase = DeviceInput::Phase;

    struct Report {
        int id;
        std::optional<Phase> phase; // null: the wheel
        Vector2 position;
        Vector2 notches;
        bool missed; // `Pointers` was off when the device reported this
    };
    struct Track {
        std::shared_ptr<Pointer> pointer = std::make_shared<Pointer>();
        std::vector<Ref<Object>> entered; // the objects under the pointer, from the hit object upwards
        bool canClick = false;
        bool missedRelease = false;
    };

    void Queue(int id, std::optional<Phase> phase, Vector2 position, Vector2 notches = {});
    void Process();
    void Handle(const Report& report);
    void FinishMissed();

    Track& TrackOf(int id);
    void Hover(Track& track);
    void Enter(Track& track, Object* under);
    void Press(Track& track, Vector2 position);
    void Move(Track& track, Vector2 position);
    void Release(int id, bool canClick);
    bool IsSecondTap(Vector2 position) const;

    bool on = true, multiTouch = true;
    std::weak_ptr<void> oneFinger;
    std::vector<Report> reports;
    std::map<int, Track> tracks;

    // The object that was pressed last, and when. They are needed to count quick clicks on the same object.
    Ref<Object> lastPressed;
    double lastPressTime = 0;
    int clickCount = 0;

    Vector2 lastRelease; // where a pointer was last released
    double lastReleaseTime = 0;
    // Set by `IgnoreSecondTap`: the place of the first tap, and when the second one is no longer ignored.
    Vector2 firstTap;
    double secondTapEnd = -1;
    std::int64_t secondTapEndFrame = -1;

    Connection touch, mouse, wheel, focus, frames;
};

} // namespace Engine
