#pragma once

#include <span>

namespace Programming {

// Calculates the volume and the pitch of the sound around the device, for blocks that read them.
class MicrophoneModel {
public:
    static constexpr int DesiredFrequency = 28000; // samples a second
    static constexpr int RecordUserLength = 6;     // seconds
    static constexpr double SamplingInterval = 0.05;

    // From 0 to 100.
    int Volume() const { return volume; }
    // In steps of 1/96 octave. 0 means the C at 523 Hz, or that there is no sound.
    int Pitch() const { return pitch; }

    void AddSamples(std::span<const float> samples);
    void AddSpectrum(std::span<const float> spectrum, int sampleRate);
    // For devices that measure the volume themselves.
    void AddVolumeMeasure(int newVolume) { volume = newVolume; }

    static int SoundLevel(float decibels);
    static int PitchLevelFromHertz(float frequency);

private:
    int volume = 0, pitch = 0;
};

} // namespace Programming
