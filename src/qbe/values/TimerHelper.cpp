#include "TimerHelper.h"

#include "engine/core/Clock.h"

namespace Programming {

static double Now() {
    return std::chrono::duration<double>(Engine::Clock::Current().Utc().time_since_epoch()).count();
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
