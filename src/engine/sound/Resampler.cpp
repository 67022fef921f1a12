/*
 * Multiplies a sliding window of input samples by precalculated weights. The constructor prepares
 * a row of `2 * reach` weights for each phase, and `Convert` picks the row that fits the place of
 * the output sample. `window`, `position` and `phase` carry over between calls, so a stream can
 * arrive in pieces.
 */
#include "Resampler.h"

#include <cmath>
#include <numbers>
#include <numeric>

namespace Engine {

// Calculates the weights of a filter that removes frequencies too high for the lower sampling rate. Without the filter,
// they would be heard as other tones (aliasing).
Resampler::Resampler(int fromFrequency, int toFrequency)
    : phases(static_cast<std::size_t>(toFrequency / std::gcd(fromFrequency, toFrequency))),
      step(static_cast<std::size_t>(fromFrequency / std::gcd(fromFrequency, toFrequency))) {
    constexpr double waves = 8, pi = std::numbers::pi;
    double share = std::min(1.0, double(toFrequency) / fromFrequency);
    // From 96000 to 48000, `share` is 0.5 and `reach` 16, instead of 8 when the rate rises.
    reach = static_cast<std::size_t>(std::ceil(waves / share));
    for (std::size_t place = 0; place < phases; ++place)
        for (std::size_t i = 0; i < 2 * reach; ++i) {
            double distance = double(i) + 1 - double(reach) - double(place) / double(phases);
            double angle = pi * distance * share;
            double wave = distance == 0 ? 1 : std::sin(angle) / angle;
            weights.push_back(static_cast<float>(share * wave * (0.5 + 0.5 * std::cos(pi * distance / double(reach)))));
        }
    // The silence before the first sample lets the first output sample lie exactly on it.
    window.resize(position = reach - 1);
}

void Resampler::Convert(std::span<const float> samples, std::vector<float>& converted) {
    window.insert(window.end(), samples.begin(), samples.end());
    // From 44100 to 48000, `phases` is 160 and `step` 147. The phase goes from 0 to 147, then to
    // 294, which moves `position` by 1 and leaves 134.
    for (; position + reach < window.size(); position += phase / phases, phase %= phases) {
        converted.push_back(std::inner_product(weights.begin() + static_cast<std::ptrdiff_t>(phase * 2 * reach),
                                               weights.begin() + static_cast<std::ptrdiff_t>((phase + 1) * 2 * reach),
                                               window.begin() + static_cast<std::ptrdiff_t>(position + 1 - reach),
                                               0.0f));
        phase += step;
    }
    // Keeps the `reach - 1` samples before `position`, which the next output sample still needs.
    auto past = std::min(position + 1 - reach, window.size());
    window.erase(window.begin(), window.begin() + static_cast<std::ptrdiff_t>(past));
    position -= past;
}

} // namespace Engine
