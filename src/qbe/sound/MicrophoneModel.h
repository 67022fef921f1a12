#pragma once

#include <span>

namespace Programming {

// How loud and how high it is around the device, as programs read it.
class MicrophoneModel {
public:
    static constexpr int DesiredFrequency = 28000; // samples a second
    static constexpr int RecordUserLength = 6;     // seconds
    static constexpr double SamplingInterval = 0.05;

    // From 0 to 100.
    int Volume() const { return volume; }
    // 96 steps an octave. 0 is the C of 523 Hz, and no pitch at all.
    int Pitch() const { return pitch; }

    void AddSamples(std::span<const float> samples);
    void AddSpectrum(std::span<const float> spectrum, int sampleRate);
    // For a device that measures it by itself.
    void AddVolumeMeasure(int newVolume) { volume = newVolume; }

    static int SoundLevel(float decibels);
    static int PitchLevelFromHertz(float frequency);

private:
    int volume = 0, pitch = 0;
};

} // namespace Programming
