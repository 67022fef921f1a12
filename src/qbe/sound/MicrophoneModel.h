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
    // The distance from the C at 523 Hz, in steps of 1/96 octave. It is negative for lower sounds. Without a sound, the
    // pitch is 0.
    int Pitch() const { return pitch; }

    void AddSamples(std::span<const float> samples);
    void AddSpectrum(std::span<const float> spectrum, int sampleRate);
    // Sets a volume that was measured elsewhere, instead of calculating it from samples.
    void AddVolumeMeasure(int newVolume) { volume = newVolume; }

    static int SoundLevel(float decibels);
    static int PitchLevelFromHertz(float frequency);

private:
    int volume = 0, pitch = 0;
};

} // namespace Programming
