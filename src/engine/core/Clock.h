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
    // Since the last frame the app may have stood still: the next one counts as long as the last one did.
    void SkipPause() { skipPause = true; }

    // Scaled seconds since the start, as of this frame, and how many of them the last frame took.
    double Time() const { return std::chrono::duration<double>(time).count(); }
    float DeltaTime() const { return deltaTime; }
    double UnscaledTime() const { return std::chrono::duration<double>(unscaledTime).count(); }
    float UnscaledDeltaTime() const { return unscaledDeltaTime; }
    std::int64_t FrameNumber() const { return frameNumber; }
    // Both times without rounding, to compare moments.
    std::chrono::nanoseconds ExactTime() const { return time; }
    std::chrono::nanoseconds ExactUnscaledTime() const { return unscaledTime; }

    float TimeScale() const { return timeScale; }
    void SetTimeScale(float scale) { timeScale = scale; }

    // Seconds since the start, read now.
    double RealTime() const { return std::chrono::duration<double>(Steady()).count(); }

    // Since the start; never goes back.
    virtual std::chrono::nanoseconds Steady() const = 0;
    // What work may use up within a frame is measured between two readings of this: it goes on in tests, too.
    virtual std::chrono::nanoseconds WorkTime() const { return Steady(); }
    virtual UtcTime Utc() const = 0;
    virtual LocalTime Local() const = 0;

    // The clock that everything without one of its own reads: the device's, unless another was set.
    static Clock& Current();
    static void SetCurrent(Clock* clock);

private:
    std::chrono::nanoseconds time{0}, unscaledTime{0}, frameBegin{0}, frameLength{0};
    float deltaTime = 0, unscaledDeltaTime = 0, timeScale = 1;
    std::int64_t frameNumber = 0;
    bool skipPause = false;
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
    // Work that never ends by itself still uses up its time.
    static constexpr std::chrono::microseconds TimeOfAReading{10};

    void Advance(double seconds);
    void SetUtc(UtcTime utc) { start = utc - steady; }

    std::chrono::nanoseconds Steady() const override { return steady; }
    std::chrono::nanoseconds WorkTime() const override { return steady + ++readings * TimeOfAReading; }
    UtcTime Utc() const override { return std::chrono::floor<std::chrono::milliseconds>(start + steady); }
    LocalTime Local() const override { return LocalTime(Utc().time_since_epoch()); }

private:
    std::chrono::nanoseconds steady{0};
    std::chrono::sys_time<std::chrono::nanoseconds> start = std::chrono::sys_days(std::chrono::year(2026) / 3 / 7);
    mutable std::int64_t readings = 0;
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
