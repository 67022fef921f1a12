#pragma once

#include <chrono>
#include <cstdint>

namespace Engine {

using LocalTime = std::chrono::local_time<std::chrono::milliseconds>;
using UtcTime = std::chrono::sys_time<std::chrono::milliseconds>;

// The app's source of time. The times of a frame are read once, at its beginning.
class Clock {
public:
    virtual ~Clock() = default;

    void BeginFrame();
    // Limits the length of the next frame to that of the last frame. Call this after the app may have been suspended,
    // so that the pause does not count.
    void SkipPause() { skipPause = true; }

    // `Time` is the time from the start of the app to the beginning of this frame, without skipped pauses. `DeltaTime`
    // is the length of the last frame. Both are in seconds. With a `TimeScale` of 2, they grow twice as fast; the
    // `Unscaled` functions ignore the scale.
    double Time() const { return std::chrono::duration<double>(time).count(); }
    float DeltaTime() const { return deltaTime; }
    double UnscaledTime() const { return std::chrono::duration<double>(unscaledTime).count(); }
    float UnscaledDeltaTime() const { return unscaledDeltaTime; }
    std::int64_t FrameNumber() const { return frameNumber; }
    // `Time` and `UnscaledTime` without rounding errors, for comparisons.
    std::chrono::nanoseconds ExactTime() const { return time; }
    std::chrono::nanoseconds ExactUnscaledTime() const { return unscaledTime; }

    float TimeScale() const { return timeScale; }
    void SetTimeScale(float scale) { timeScale = scale; }

    // The time from the start of the app to this call, in seconds. Unlike `Time`, it also advances during a frame.
    double RealTime() const { return std::chrono::duration<double>(Steady()).count(); }

    // Returns the time from the start of the app to this call. It never goes back.
    virtual std::chrono::nanoseconds Steady() const = 0;
    // Returns a time for measuring how long work takes within a frame, so that the work can stop at a limit. In tests,
    // where `Steady` stands still, it advances with each call, because the limit would never be reached otherwise.
    virtual std::chrono::nanoseconds WorkTime() const { return Steady(); }
    virtual UtcTime Utc() const = 0;
    virtual LocalTime Local() const = 0;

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

// For tests: stands still until `Advance` is called. Its local time is UTC.
class ManualClock : public Clock {
public:
    // `WorkTime` advances by this time with each call, so that loops with a time limit also end in tests.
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

// Measures the time since the last call of `Restart`. Before the first call, the time is 0.
class Stopwatch {
public:
    void Restart();
    std::int64_t ElapsedMilliseconds() const;

private:
    std::chrono::nanoseconds start{-1};
};

} // namespace Engine
