/*
 * Runs the steps of a frame in a fixed order, with one loop at a time as the current one. While
 * the loop exists, its clock is also the current clock. Work handed to `Post` waits in a locked
 * list until the next `RunPosted`.
 */
#include "FrameLoop.h"

#include "Clock.h"
#include "Guard.h"

#include <stdexcept>

namespace Engine {

namespace {
FrameLoop* current = nullptr;
}

FrameLoop::FrameLoop(Clock& newClock) : clock(newClock), routines(newClock) {
    // Throwing before `current` is set leaves the existing loop in place, as the destructor does
    // not run for a failed construction.
    if (current)
        throw std::logic_error("A frame loop exists already.");
    current = this;
    Clock::SetCurrent(&clock);
}

FrameLoop::~FrameLoop() {
    current = nullptr;
    Clock::SetCurrent(nullptr);
}

FrameLoop& FrameLoop::Current() {
    if (!current)
        throw std::logic_error("There is no frame loop.");
    return *current;
}

bool FrameLoop::IsRunning() {
    return current;
}

void FrameLoop::RunFrame() {
    clock.BeginFrame();
    Guard("the delivery of messages", [&] { Deliver(); });
    RunPosted();
    Guard("the input", [&] { Input(); });
    // Arranges objects that the input has created, before their first update.
    Guard("the layout", [&] { Layout(); });
    Guard("the update", [&] { Update(); });
    routines.Step();
    Guard("the late update", [&] { LateUpdate(); });
    // Arranges again what the updates and routines have changed, so that the drawing does not show
    // outdated positions.
    Guard("the layout", [&] { Layout(); });
    Guard("the drawing", [&] { Draw(); });
    routines.StepEndOfFrame();
    Guard("the clean-up", [&] { CleanUp(); });
}

void FrameLoop::Post(std::function<void()> action) {
    std::lock_guard lock(postedLock);
    posted.push_back(std::move(action));
}

void FrameLoop::RunPosted() {
    std::vector<std::function<void()>> actions;
    {
        // The lock covers only the swap, so an action can itself call `Post` without a deadlock.
        // What it posts runs in the next frame.
        std::lock_guard lock(postedLock);
        actions.swap(posted);
    }
    for (auto& action : actions)
        Guard("a posted action", action);
}

} // namespace Engine
