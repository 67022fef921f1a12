/*
 * Keeps two clock readings and subtracts them on request. Starting with 5 initial seconds dates
 * the start 5 seconds back, so the timer immediately shows 5.
 */
#include "TimerHelper.h"

#include "engine/core/Clock.h"

namespace Programming {

static double Now() {
    return Engine::Clock::Current().RealTime();
}

void TimerHelper::StartTimer(double initialSeconds) {
    start = Now() - initialSeconds;
    end.reset();
}

void TimerHelper::StopTimer() {
    end = Now();
}

double TimerHelper::GetTimerValue() const {
    return start ? end.value_or(Now()) - *start : 0;
}

} // namespace Programming
