#pragma once

#include <optional>

namespace Programming {

// A stopwatch for programs. It measures real time, and returns 0 until it is started.
class TimerHelper {
public:
    void StartTimer(double initialSeconds);
    void StopTimer();
    double GetTimerValue() const;

private:
    std::optional<double> start, end;
};

} // namespace Programming
