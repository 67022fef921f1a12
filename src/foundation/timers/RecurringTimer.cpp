#include "RecurringTimer.h"

#include "engine/core/Clock.h"
#include "engine/core/Guard.h"

namespace Common {

void RecurringTimer::StartTimer(int intervalInSeconds) {
    Stop();
    currentRoutine = StartRoutine(Run(intervalInSeconds));
}

Engine::Routine RecurringTimer::Run(int interval) {
    double lastTickTime = Time().RealTime();
    while (true) {
        co_await Engine::Seconds(1);
        if (Time().RealTime() <= lastTickTime + interval)
            continue;
        // An exception in a subscriber must not stop the timer.
        Engine::Guard("a recurring timer", [this] { Tick(); });
        lastTickTime = Time().RealTime();
    }
}

} // namespace Common
