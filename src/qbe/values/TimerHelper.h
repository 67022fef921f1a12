#pragma once

#include <optional>

namespace Programming {

// A program's stopwatch, on the wall clock. It reads 0 until it is started.
class TimerHelper {
public:
    void StartTimer(double initialSeconds);
    void StopTimer();
    double GetTimerValue() const;

private:
    std::optional<double> start, end;
};

} // namespace Programming
