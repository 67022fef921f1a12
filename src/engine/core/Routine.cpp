/*
 * Keeps the started routines in a list, and resumes those whose wait is over in each pass. A
 * resumed routine runs until its next wait, whose frame, pass and wake time are stored for
 * `IsReady`. Ending a routine and destroying its coroutine are separate steps, because a routine
 * can be stopped by code that it is running itself, while its frame is still in use.
 */
#include "Routine.h"

#include "Clock.h"
#include "Guard.h"
#include "Numbers.h"

namespace Engine {

namespace {
// Returns the length of a wait. It is rounded to microseconds, because 0.1f is slightly more than 0.1, so that the wait
// could end a frame too late. It is a century at most, so that adding it to the current time cannot overflow.
std::chrono::nanoseconds Duration(const Wait& wait) {
    constexpr double century = 3.2e9;
    // 0.1f gives 100000.0015 microseconds, rounded to 100000. The limit is 3.2e18 nanoseconds,
    // below the 9.2e18 that 64 bits can hold.
    return std::chrono::microseconds(RoundHalfToEven<std::int64_t>(std::clamp(wait.seconds, 0.0, century) * 1e6));
}
} // namespace

struct RoutineHandle::State {
    const void* host = nullptr;
    Routine routine;
    Routine::Frame current; // the coroutine to resume: `routine`, or an inner routine that it awaits
    std::int64_t waitsSinceFrame = 0;
    std::int64_t waitsSincePass = 0;
    std::chrono::nanoseconds wakeTime{0};
    bool stepping = false;
    bool ended = false;

    void End() {
        ended = true;
        Free();
    }

    // Destroys the coroutine. If it is running at the moment, for example because it stops itself, it is destroyed as
    // soon as it pauses.
    void Free() {
        HoldGone all(true);
        // Moving the routine into a temporary destroys its frame at once and leaves `routine`
        // empty, so a second call does nothing.
        if (!stepping)
            Routine(std::move(routine));
    }
};

bool RoutineHandle::IsRunning() const {
    return state && !state->ended;
}

std::suspend_always Routine::promise_type::await_transform(const RoutineHandle& other) {
    Until ended{[other] { return !other.IsRunning(); }};
    return await_transform(ended);
}

Routines::Routines(const Clock& newClock) : clock(newClock) {}

Routines::~Routines() {
    while (!running.empty()) {
        auto state = std::move(running.back());
        running.pop_back();
        state->End();
    }
}

RoutineHandle Routines::Start(const void* host, Routine routine) {
    auto frame = routine.frame;
    auto state = std::make_shared<RoutineHandle::State>(host, std::move(routine), frame);
    // It is listed before it runs, so that `StopAll` already finds it during its first step.
    running.push_back(state);
    Resume(*state);
    return RoutineHandle(state);
}

void Routines::Stop(const RoutineHandle& handle) {
    if (handle.IsRunning())
        handle.state->End();
}

void Routines::StopAll(const void* host) {
    EndAll(host);
    FreeEnded();
}

void Routines::EndAll(const void* host) {
    for (auto& state : running)
        if (state->host == host && !state->ended) {
            state->ended = true;
            toFree.push_back(state);
        }
}

void Routines::FreeEnded() {
    // The list is emptied first, because destructors may call `EndAll`, which adds to `toFree`.
    for (auto& state : std::exchange(toFree, {}))
        state->Free();
}

void Routines::Step() {
    Pass(false);
}

void Routines::StepEndOfFrame() {
    Pass(true);
}

void Routines::Pass(bool endOfFrame) {
    ++pass;
    std::erase_if(running, [](auto& state) { return state->ended; });
    // The copy keeps the states alive and the loop valid while routines start others, which are
    // not part of this pass.
    auto current = running;
    for (auto& state : current)
        if (!state->ended && !state->stepping && IsReady(*state, endOfFrame))
            Resume(*state);
}

bool Routines::IsReady(RoutineHandle::State& state, bool endOfFrame) const {
    auto& promise = state.current.promise();
    Wait wait = promise.wait;
    if (endOfFrame != (wait.kind == Wait::Kind::EndOfFrame))
        return false;
    // `Step` counts as a pass too, so a wait begun there ends in the end-of-frame pass that
    // follows. A wait begun in this pass has an equal number and lasts until a later one.
    if (endOfFrame)
        return state.waitsSincePass < pass;
    if (state.waitsSinceFrame >= clock.FrameNumber())
        return false;

    switch (wait.kind) {
    case Wait::Kind::ScaledTime:
        return clock.ExactTime() >= state.wakeTime;
    case Wait::Kind::UnscaledTime:
        return clock.ExactUnscaledTime() >= state.wakeTime;
    case Wait::Kind::Condition: {
        bool holds = false;
        // The condition is stored in the coroutine frame. If it stops its own routine, the frame
        // must survive until the call returns, and `End` below then frees it.
        state.stepping = true;
        bool failed = !Guard("a routine's condition", [&] { holds = promise.condition(); });
        state.stepping = false;
        if (failed || state.ended)
            state.End();
        return holds && !state.ended;
    }
    default:
        return true;
    }
}

void Routines::Resume(RoutineHandle::State& state) {
    HoldGone none(false);
    state.stepping = true;
    bool waits = false;
    // After each resumption, control moves into a newly awaited inner routine, or from a finished
    // one back to the outer routine that awaits it. The loop ends at a real wait, at the end of
    // the outermost routine, or when the routine is stopped.
    while (!waits && !state.ended) {
        state.current.resume();
        auto& promise = state.current.promise();
        if (promise.part)
            state.current = std::exchange(promise.part, {});
        else if (state.current.done() && promise.whole)
            state.current = promise.whole;
        else
            waits = true;
    }
    state.stepping = false;
    if (state.routine.frame.done() || state.ended) {
        // The error is copied first, because `End` destroys the promise that holds it.
        auto error = state.routine.frame.promise().error;
        state.End();
        if (error)
            ReportException(error, "a routine");
        return;
    }
    auto& wait = state.current.promise().wait;
    state.waitsSinceFrame = clock.FrameNumber();
    state.waitsSincePass = pass;
    state.wakeTime =
        Duration(wait) + (wait.kind == Wait::Kind::ScaledTime ? clock.ExactTime() : clock.ExactUnscaledTime());
}

} // namespace Engine
