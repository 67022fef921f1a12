#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Common {

class IRecurringTimer {
public:
    virtual ~IRecurringTimer() = default;

    // Starts the timer. A running timer starts again with the new interval.
    virtual void StartTimer(int intervalInSeconds) = 0;
    virtual void Stop() = 0;

    Engine::Event<> Tick;
};

// Raises `Tick` whenever the interval has passed in real time. The timer only checks this once a second, so a tick can
// be about a second late.
class RecurringTimer : public Engine::Component, public IRecurringTimer {
public:
    void StartTimer(int intervalInSeconds) override;
    void Stop() override { StopRoutine(currentRoutine); }

private:
    Engine::Routine Run(int interval);

    Engine::RoutineHandle currentRoutine;
};

} // namespace Common
