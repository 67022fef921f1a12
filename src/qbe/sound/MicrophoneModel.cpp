/*
 * Reduces a block of samples to a volume and a spectrum to a pitch. Each result stays until the
 * next one replaces it, so an empty block leaves the volume as it was.
 */
#include "MicrophoneModel.h"

#include "engine/core/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Programming {

void MicrophoneModel::AddSamples(std::span<const float> samples) {
    if (samples.empty())
        return;
    float squares = 0, fourthPowers = 0; // the fourth powers give loud samples more weight
    for (float sample : samples) {
        squares += sample * sample;
        fourthPowers += sample * sample * sample * sample;
    }
    volume = SoundLevel(20 * std::log10((squares + 10 * fourthPowers) / static_cast<float>(samples.size())));
}

int MicrophoneModel::SoundLevel(float decibels) {
    constexpr float loudest = -2.3f;
    if (decibels > loudest)
        return 100;
    // -20 dB gives (12.5 - sqrt(35.4)) * 12.5, about 81.9, so 82. Silence arrives as minus
    // infinity, which the clamp turns into 0.
    return Engine::RoundHalfToEven(std::clamp((12.5f - std::sqrt(2 * (loudest - decibels))) * 12.5f, 0.0f, 100.0f));
}

void MicrophoneModel::AddSpectrum(std::span<const float> spectrum, int sampleRate) {
    int loudest = 0;
    // Starts at 1 to skip the constant part of the sound. Without a positive entry, `loudest`
    // stays 0, and so does the pitch.
    for (std::size_t i = 1; i < spectrum.size(); ++i)
        if (spectrum[i] > (loudest ? spectrum[static_cast<std::size_t>(loudest)] : 0))
            loudest = static_cast<int>(i);
    int width = spectrum.empty() ? 0 : sampleRate / 2 / static_cast<int>(spectrum.size());
    pitch = PitchLevelFromHertz(static_cast<float>(width * loudest));
}

int MicrophoneModel::PitchLevelFromHertz(float frequency) {
    constexpr float stepsInAnOctave = 96, middle = 523.25116f;
    return frequency > 0 ? Engine::RoundHalfToEven(stepsInAnOctave * std::log2(frequency / middle)) : 0;
}

} // namespace Programming
