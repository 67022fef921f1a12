#pragma once

#include "Event.h"
#include "Routine.h"

#include <functional>
#include <mutex>
#include <vector>

namespace Engine {

class Clock;

// Runs the stages of each frame, in the order of the events below. `Layout` also runs before `Update`. Routines
// continue between `Update` and `LateUpdate`; those that wait for the end of the frame continue before `CleanUp`.
class FrameLoop {
public:
    explicit FrameLoop(Clock& clock);
    ~FrameLoop();
    FrameLoop(const FrameLoop&) = delete;
    FrameLoop& operator=(const FrameLoop&) = delete;

    // Returns the only frame loop of the process. Throws if there is none.
    static FrameLoop& Current();
    static bool IsRunning();

    void RunFrame();

    // Runs the action on the main thread, between the stages `Deliver` and `Input`. Any thread may call this.
    void Post(std::function<void()> action);

    Clock& GetClock() { return clock; }
    Routines& GetRoutines() { return routines; }

    Event<> Deliver; // delivers the messages of the Bluetooth plugin
    Event<> Input;
    Event<> Update;
    Event<> LateUpdate;
    Event<> Layout;
    Event<> Draw;
    Event<> CleanUp;

private:
    void RunPosted();

    Clock& clock;
    Routines routines;
    std::mutex postedLock;
    std::vector<std::function<void()>> posted;
};

} // namespace Engine
