#include "Routine.h"

#include "Clock.h"
#include "Guard.h"

namespace Engine {

struct RoutineHandle::State {
    const void* host = nullptr;
    Routine routine;
    Routine::Frame current; // of the routine or of the part that it is in
    std::int64_t waitsSinceFrame = 0;
    std::int64_t waitsSincePass = 0;
    double wakeTime = 0;
    bool stepping = false;
    bool ended = false;

    void End() {
        ended = true;
        // Its own step may be the one that ends it; then its frame is freed after that step.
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
    for (auto& state : running)
        state->End();
}

RoutineHandle Routines::Start(const void* host, Routine routine) {
    auto frame = routine.frame;
    auto state = std::make_shared<RoutineHandle::State>(host, std::move(routine), frame);
    running.push_back(state);
    Resume(*state);
    return RoutineHandle(state);
}

void Routines::Stop(const RoutineHandle& handle) {
    if (handle.IsRunning())
        handle.state->End();
}

void Routines::StopAll(const void* host) {
    // By number: what a routine frees may start others.
    for (std::size_t i = 0; i < running.size(); ++i)
        if (running[i]->host == host && !running[i]->ended)
            std::shared_ptr(running[i])->End();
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
    if (endOfFrame)
        return state.waitsSincePass < pass;
    if (state.waitsSinceFrame >= clock.FrameNumber())
        return false;

    switch (wait.kind) {
    case Wait::Kind::ScaledTime:
        return clock.Time() >= state.wakeTime;
    case Wait::Kind::UnscaledTime:
        return clock.UnscaledTime() >= state.wakeTime;
    case Wait::Kind::Condition: {
        bool holds = false;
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
    state.stepping = true;
    bool waits = false;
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
    if (auto error = state.routine.frame.promise().error)
        ReportException(error, "a routine");
    if (state.routine.frame.done() || state.ended) {
        state.End();
        return;
    }
    auto& wait = state.current.promise().wait;
    state.waitsSinceFrame = clock.FrameNumber();
    state.waitsSincePass = pass;
    state.wakeTime = wait.seconds + (wait.kind == Wait::Kind::ScaledTime ? clock.Time() : clock.UnscaledTime());
}

} // namespace Engine
