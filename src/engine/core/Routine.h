#pragma once

#include "Lifetime.h"

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

class Clock;
class RoutineHandle;

// What a routine waits for. Every wait except `EndOfFrame` lasts at least until the next frame. A wait for a time ends
// in the first frame at or after it. A condition is tested once per frame.
struct Wait {
    enum class Kind { Frame, EndOfFrame, ScaledTime, UnscaledTime, Condition };
    Kind kind;
    double seconds = 0;
};

inline Wait NextFrame() {
    return {Wait::Kind::Frame};
}
inline Wait EndOfFrame() {
    return {Wait::Kind::EndOfFrame};
}
inline Wait Seconds(double seconds) {
    return {Wait::Kind::ScaledTime, seconds};
}
inline Wait UnscaledSeconds(double seconds) {
    return {Wait::Kind::UnscaledTime, seconds};
}

struct Until {
    std::function<bool()> holds;
};

// A coroutine, which continues in later frames:
//
//     Routine Blink(Ref<Lamp> lamp) {
//         lamp->SetOn(true);
//         co_await Seconds(0.5);
//         lamp->SetOn(false);
//     }
//
// Pass parameters by value, and never write a routine as a capturing lambda: references and captures may be gone when
// the routine continues. A routine that is stopped never returns from `co_await`, so do necessary clean-up in the
// destructors of its local variables. Write each `co_await` as a statement of its own. Give conditions and other
// routines a name before awaiting them, because some compilers destroy such temporaries twice:
//
//     Until ready{[=] { return ...; }};
//     co_await ready;
//
// A routine can await another routine that was not started. The inner routine then runs as a part of the outer one, as
// if its code were written there: the outer routine gets its exceptions, and stopping the outer routine stops both.
class Routine {
public:
    struct promise_type;
    using Frame = std::coroutine_handle<promise_type>;

    struct Part {
        Frame frame;
        bool await_ready() const { return !frame || frame.done(); }
        void await_suspend(Frame whole) const;
        void await_resume() const;
    };

    struct promise_type {
        Wait wait{Wait::Kind::Frame};
        std::function<bool()> condition;
        std::exception_ptr error;
        Frame part, whole;

        Routine get_return_object() { return Routine(Frame::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        std::suspend_always await_transform(Wait next) {
            wait = next;
            return {};
        }
        std::suspend_always await_transform(const Until& until) {
            condition = until.holds;
            return await_transform(Wait{Wait::Kind::Condition});
        }
        std::suspend_always await_transform(const RoutineHandle& other);
        Part await_transform(Routine& other) { return {other.frame}; }
        void await_transform(Routine&&) = delete;
        void await_transform(Until&&) = delete;
        void await_transform(RoutineHandle&&) = delete;
    };

    Routine(Routine&& other) noexcept : frame(std::exchange(other.frame, {})) {}
    Routine(const Routine&) = delete;
    Routine& operator=(const Routine&) = delete;
    ~Routine() {
        if (frame)
            frame.destroy();
    }

private:
    friend class Routines;
    explicit Routine(Frame newFrame) : frame(newFrame) {}

    Frame frame;
};

inline void Routine::Part::await_suspend(Frame whole) const {
    whole.promise().part = frame;
    frame.promise().whole = whole;
}

inline void Routine::Part::await_resume() const {
    if (frame && frame.promise().error)
        std::rethrow_exception(frame.promise().error);
}

// Refers to a started routine. Awaiting the handle in another routine waits until the started routine has ended. A
// copied component gets an empty handle, because the copy has not started a routine.
class RoutineHandle {
public:
    RoutineHandle() = default;
    RoutineHandle(const RoutineHandle& other) : state(AnyRef::CopyScope::IsOpen() ? nullptr : other.state) {}
    RoutineHandle(RoutineHandle&&) noexcept = default;
    RoutineHandle& operator=(RoutineHandle other) noexcept {
        state.swap(other.state);
        return *this;
    }
    bool IsRunning() const;

    friend bool operator==(const RoutineHandle&, const RoutineHandle&) = default;

private:
    friend class Routines;
    struct State;
    explicit RoutineHandle(std::shared_ptr<State> newState) : state(std::move(newState)) {}

    std::shared_ptr<State> state;
};

// Runs routines. Each one belongs to a host, so that all routines of a host can be stopped together.
class Routines {
public:
    explicit Routines(const Clock& clock);
    ~Routines();
    Routines(const Routines&) = delete;
    Routines& operator=(const Routines&) = delete;

    // Starts a routine: runs it immediately, up to its first wait.
    RoutineHandle Start(const void* host, Routine routine);
    void Stop(const RoutineHandle& handle);
    void StopAll(const void* host);

    // `StopAll` in two steps: `EndAll` ends the routines, and `FreeEnded` destroys their local variables. Destructors
    // can run any code, so call `FreeEnded` last.
    void EndAll(const void* host);
    void FreeEnded();

    void Step();
    void StepEndOfFrame();

private:
    bool IsReady(RoutineHandle::State& state, bool endOfFrame) const;
    void Resume(RoutineHandle::State& state);
    void Pass(bool endOfFrame);

    const Clock& clock;
    std::vector<std::shared_ptr<RoutineHandle::State>> running, toFree;
    std::int64_t pass = 0;
};

} // namespace Engine
