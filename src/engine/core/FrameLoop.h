#pragma once

#include "Event.h"
#include "Routine.h"

#include <functional>
#include <mutex>
#include <vector>

namespace Engine {

class Clock;

// One frame after the other, each in this order: the stages below as they are declared, with the routines between
// `Update` and `LateUpdate` and those that wait for the end of the frame before `CleanUp`.
class FrameLoop {
public:
    explicit FrameLoop(Clock& clock);
    ~FrameLoop();
    FrameLoop(const FrameLoop&) = delete;
    FrameLoop& operator=(const FrameLoop&) = delete;

    // The loop that the process runs on.
    static FrameLoop& Current();
    static bool IsRunning();

    void RunFrame();

    // Runs the action on the main thread, at the beginning of its next frame. Any thread may call this.
    void Post(std::function<void()> action);

    Clock& GetClock() { return clock; }
    Routines& GetRoutines() { return routines; }

    Event<> Deliver; // lines from the Bluetooth plugin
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
