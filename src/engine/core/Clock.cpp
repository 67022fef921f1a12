/*
 * Derives the times of a frame from a steady time that the subclass supplies, and lets the rest of
 * the engine reach one current clock. `BeginFrame` has to run once per frame, because the frame
 * times stand still between its calls. `Stopwatch` asks the current clock at each reading, so it
 * follows a clock set with `SetCurrent`.
 */
#include "Clock.h"

#include <ctime>
#include <utility>

namespace Engine {

namespace {
Clock* current = nullptr;
}

void Clock::BeginFrame() {
    auto now = Steady();
    auto length = now - std::exchange(frameBegin, now);
    // With a last frame of 16 ms and a pause of 5000 ms, this yields 16 ms. `frameBegin` has
    // already moved to `now`, so the next frame does not catch up on the rest.
    frameLength = std::exchange(skipPause, false) ? std::min(length, frameLength) : length;
    unscaledTime += frameLength;
    time += std::chrono::nanoseconds(std::llround(static_cast<double>(frameLength.count()) * timeScale));
    unscaledDeltaTime = std::chrono::duration<float>(frameLength).count();
    deltaTime = unscaledDeltaTime * timeScale;
    ++frameNumber;
}

Clock& Clock::Current() {
    static DeviceClock device;
    return current ? *current : device;
}

void Clock::SetCurrent(Clock* clock) {
    current = clock;
}

std::chrono::nanoseconds DeviceClock::Steady() const {
    return std::chrono::steady_clock::now() - start;
}

UtcTime DeviceClock::Utc() const {
    return std::chrono::time_point_cast<std::chrono::milliseconds>(std::chrono::system_clock::now());
}

LocalTime DeviceClock::Local() const {
    auto now = Utc();
    std::time_t seconds = std::chrono::system_clock::to_time_t(std::chrono::floor<std::chrono::seconds>(now));
    std::tm parts{};
    tzset(); // reads the time zone again, because the user may have changed it
    localtime_r(&seconds, &parts);
    // The offset includes daylight saving time. Adding it to `now` instead of `seconds` keeps the
    // milliseconds.
    return LocalTime(now.time_since_epoch() + std::chrono::seconds(parts.tm_gmtoff));
}

void ManualClock::Advance(double seconds) {
    steady += std::chrono::nanoseconds(std::llround(seconds * 1e9));
}

void Stopwatch::Restart() {
    start = Clock::Current().Steady();
}

std::int64_t Stopwatch::ElapsedMilliseconds() const {
    if (start.count() < 0)
        return 0;
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::Current().Steady() - start).count();
}

} // namespace Engine
