#pragma once

#include "engine/core/Lifetime.h"

#include <functional>
#include <optional>
#include <string>

namespace Common {

// Calls an action after some seconds. The timer only runs while it is started and has been added to an
// `ITimerProvider`. A timer that has fired remains in the provider's list, so `RestartTimer` is enough to use
// the timer again.
class CountdownTimer : public Engine::Trackable {
public:
    explicit CountdownTimer(float seconds, std::function<void()> onFired = {})
        : targetValue(seconds), onTimerFired(std::move(onFired)) {}

    void StartTimer();
    void StopTimer();
    // Sets the elapsed time to 0. A running timer continues.
    void ResetTimer() { currentValue = 0; }
    void ResetTimer(float seconds);
    void RestartTimer();
    void RestartTimer(float seconds);

    bool IsRunning() const { return isRunning; }
    bool HasTimerFired() const { return currentValue >= targetValue; }
    float TimeLeft() const { return std::max(targetValue - currentValue, 0.0f); }

private:
    friend class TimerProvider;

    void UpdateTimer(float seconds);
    void Log(std::string_view what) const;

    bool isRunning = false;
    float currentValue = 0, targetValue;
    std::function<void()> onTimerFired;
    std::optional<std::string> callerID;
};

} // namespace Common
