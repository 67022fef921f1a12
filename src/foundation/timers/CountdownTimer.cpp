/*
 * Adds up elapsed seconds until they reach a target, then stops and calls the action. Nothing
 * counts unless UpdateTimer is called on a running timer.
 */
#include "CountdownTimer.h"

#include "foundation/logging/LogFactory.h"

namespace Common {

static Logging::ILog& log = Logging::LogFactory::Create("Common.TimerProvider");

// Keeps the elapsed time. A timer that has fired would fire again at the next update unless it is
// reset first.
void CountdownTimer::StartTimer() {
    Log("started");
    isRunning = true;
}

void CountdownTimer::StopTimer() {
    Log("stopped");
    isRunning = false;
}

void CountdownTimer::ResetTimer(float seconds) {
    targetValue = seconds;
    ResetTimer();
}

void CountdownTimer::RestartTimer() {
    ResetTimer();
    StartTimer();
}

void CountdownTimer::RestartTimer(float seconds) {
    ResetTimer(seconds);
    StartTimer();
}

void CountdownTimer::UpdateTimer(float seconds) {
    if (!isRunning)
        return;
    currentValue += seconds;
    if (!HasTimerFired())
        return;
    // Stops before the action runs, so that the action can restart this timer.
    StopTimer();
    Log("triggered");
    // A copy, because the action may destroy this timer.
    if (auto action = onTimerFired)
        action();
}

void CountdownTimer::Log(std::string_view what) const {
    if (callerID)
        log.Info("CountdownTimer ", what, " from caller: ", *callerID);
}

} // namespace Common
