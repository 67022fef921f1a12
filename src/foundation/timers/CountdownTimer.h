#pragma once

#include "engine/core/Lifetime.h"

#include <functional>
#include <optional>
#include <string>

namespace Common {

// Calls an action once it has run for some seconds. It advances only while a timer provider has it; after firing it
// stays there until its owner removes, restarts or frees it.
class CountdownTimer : public Engine::Trackable {
public:
    explicit CountdownTimer(float seconds, std::function<void()> onFired = {})
        : targetValue(seconds), onTimerFired(std::move(onFired)) {}

    void StartTimer();
    void StopTimer();
    // Back to the beginning, running or not.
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
