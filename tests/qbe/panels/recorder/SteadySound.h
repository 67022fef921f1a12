#pragma once

#include "engine/core/Clock.h"
#include "engine/sound/Microphone.h"

#include <cmath>

// A microphone that hears a constant level.
struct SteadySound final : Engine::Microphone {
    const Engine::Clock& clock;
    bool isPresent = true;
    float level = 0.5f;
    int frequency = 0;  // 0 while it is switched off
    double deafFor = 0; // seconds without sound after it is switched on
    double heardUntil = 0;

    explicit SteadySound(const Engine::Clock& newClock) : clock(newClock) { SetCurrent(this); }
    ~SteadySound() override { SetCurrent(nullptr); }

    bool IsPresent() override { return isPresent; }
    void Start(int newFrequency) override {
        if (std::exchange(frequency, newFrequency) == 0)
            heardUntil = clock.Time() + deafFor;
    }
    void Stop() override { frequency = 0; }
    std::vector<float> Take() override {
        auto seconds = clock.Time() - heardUntil;
        heardUntil = std::max(heardUntil, clock.Time());
        return std::vector<float>(isPresent && seconds > 0 ? std::lround(seconds * frequency) : 0, level);
    }
};
