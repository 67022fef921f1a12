/*
 * Converts one second of a tone between sampling frequencies and checks that length, level and
 * pitch survive, or that the tone vanishes if the new frequency cannot hold it. The samples go
 * through one Resampler in pieces, and the spectrum of the result shows the pitch.
 */
#include "engine/sound/Resampler.h"
#include "engine/sound/Spectrum.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace Engine;

namespace {

TEST(Resampler, KeepsWhatTheNewFrequencyCanHold) {
    struct {
        int from, to;
        double pitch, level;
    } cases[]{
        // The last tone must become silent, because samples at 28,000 Hz can only hold tones below 14,000 Hz.
        {48000, 28000, 440, 0.5}, {44100, 28000, 10000, 0.5}, {28000, 48000, 10000, 0.5},
        {8000, 28000, 440, 0.5},  {28000, 28000, 440, 0.5},   {48000, 28000, 18000, 0},
    };
    for (auto& [from, to, pitch, level] : cases) {
        SCOPED_TRACE(testing::Message() << from << " to " << to << ", " << pitch);
        Resampler resampler(from, to);
        std::vector<float> samples, converted;
        for (int i = 0; i < from; ++i) {
            samples.push_back(float(0.5 * std::sin(2 * std::numbers::pi * pitch * i / from)));
            // A piece has i / 700 + 1 samples, from 1 up to 69 at 48,000 Hz. The uneven borders
            // would be audible if the converter forgot its state between calls.
            if (samples.size() == std::size_t(i / 700 + 1)) { // converts the samples in pieces of growing size
                resampler.Convert(samples, converted);
                samples.clear();
            }
        }
        resampler.Convert(samples, converted);
        ASSERT_NEAR(double(converted.size()), to, 40);

        // Leaves out the beginning, where the converter has no earlier samples to work with.
        auto wave = std::span(converted).subspan(1000, 8192);
        float loudest = *std::ranges::max_element(wave);
        EXPECT_NEAR(loudest, level, 0.02);
        // Silence has no peak whose pitch could be compared.
        if (level == 0)
            continue;
        auto spectrum = Spectrum(wave);
        auto peak = std::ranges::max_element(spectrum) - spectrum.begin();
        // The bins are to / 8192 apart, about 3.4 Hz at 28,000 Hz. A tone of 440 Hz peaks in bin
        // 129, which stands for 440.9 Hz, so one bin of tolerance is enough.
        EXPECT_NEAR(double(peak) * to / 8192, pitch, to / 8192.0);
    }
}

} // namespace
