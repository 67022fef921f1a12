#pragma once

#include <chrono>
#include <cstdint>

namespace Engine {

using LocalTime = std::chrono::local_time<std::chrono::milliseconds>;
using UtcTime = std::chrono::sys_time<std::chrono::milliseconds>;

// The only source of time. Frame times are read once, at the frame's beginning.
class Clock {
public:
    virtual ~Clock() = default;

    void BeginFrame();

    // Scaled seconds since the start, as of this frame, and how many of them the last frame took.
    double Time() const { return time; }
    float DeltaTime() const { return deltaTime; }
    double UnscaledTime() const { return unscaledTime; }
    float UnscaledDeltaTime() const { return unscaledDeltaTime; }
    std::int64_t FrameNumber() const { return frameNumber; }

    float TimeScale() const { return timeScale; }
    void SetTimeScale(float scale) { timeScale = scale; }

    // Seconds since the start, read now.
    double RealTime() const { return std::chrono::duration<double>(Steady()).count(); }

    // Since the start; never goes back.
    virtual std::chrono::nanoseconds Steady() const = 0;
    virtual UtcTime Utc() const = 0;
    virtual LocalTime Local() const = 0;

    // The clock that everything without one of its own reads: the device's, unless another was set.
    static Clock& Current();
    static void SetCurrent(Clock* clock);

private:
    double time = 0, unscaledTime = 0;
    float deltaTime = 0, unscaledDeltaTime = 0, timeScale = 1;
    std::int64_t frameNumber = 0;
};

class DeviceClock : public Clock {
public:
    std::chrono::nanoseconds Steady() const override;
    UtcTime Utc() const override;
    LocalTime Local() const override;

private:
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};

// Stands still until it is told to go on. Its local time is UTC.
class ManualClock : public Clock {
public:
    void Advance(double seconds);
    void SetUtc(UtcTime newUtc) { utc = newUtc; }

    std::chrono::nanoseconds Steady() const override { return steady; }
    UtcTime Utc() const override { return utc; }
    LocalTime Local() const override { return LocalTime(utc.time_since_epoch()); }

private:
    std::chrono::nanoseconds steady{0};
    UtcTime utc = std::chrono::sys_days(std::chrono::year(2026) / 3 / 7);
};

// Whole milliseconds since its last restart; 0 until it is started.
class Stopwatch {
public:
    void Restart();
    std::int64_t ElapsedMilliseconds() const;

private:
    std::chrono::nanoseconds start{-1};
};

} // namespace Engine
