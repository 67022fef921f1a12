#pragma once

#include "Pointer.h"
#include "engine/services/Input.h"

#include <map>
#include <optional>
#include <vector>

namespace Engine {

class FrameLoop;

// Turns what the device reports of fingers and the mouse into calls of the handlers in `Pointer.h`, in the frame's
// input stage. A gesture goes: down, potential drag, (past the threshold) begin drag, drag..., up, click, end drag.
class Pointers : public Trackable {
public:
    explicit Pointers(FrameLoop& loop);
    ~Pointers();

    static Pointers& Current();

    // All objects that are hit at a place on the screen, the topmost first.
    static std::vector<Object*> HitTest(Vector2 position);

    // While it is off nobody hears of pointers. One that is released meanwhile gets its up and its end of the drag, but
    // no click, once it is on again; one that is pressed meanwhile stays unknown.
    bool IsOn() const { return on; }
    void SetOn(bool newOn) { on = newOn; }

    // Without it only the first finger counts, and as long as somebody holds what `HoldOneFinger` gave.
    bool IsMultiTouch() const { return multiTouch && oneFinger.expired(); }
    void SetMultiTouch(bool allow) { multiTouch = allow; }
    [[nodiscard]] std::shared_ptr<void> HoldOneFinger();

    // The fingers that are down.
    std::vector<std::shared_ptr<Pointer>> Fingers() const;

    // Whether a pointer is down on the object or something below it.
    static bool IsHeld(const Object& object);

    // Something is about to be pressed, wherever it is. Who clears `pressed` now keeps the press to itself.
    static Event<Pointer&>& Pressing();

private:
    using Phase = DeviceInput::Phase;

    struct Report {
        int id;
        std::optional<Phase> phase; // none: the wheel
        Vector2 position;
        Vector2 notches;
        bool missed; // the dispatch was off when it came
    };
    struct Track {
        std::shared_ptr<Pointer> pointer = std::make_shared<Pointer>();
        std::vector<Ref<Object>> entered; // from the hit object upwards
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
    void Drag(Track& track);
    void Release(int id, bool canClick);

    bool on = true, multiTouch = true;
    std::weak_ptr<void> oneFinger;
    std::vector<Report> reports;
    std::map<int, Track> tracks;

    // For the count of quick clicks.
    Ref<Object> lastPressed;
    double lastPressTime = 0;
    int clickCount = 0;

    Connection touch, mouse, wheel, focus, frames;
};

} // namespace Engine
