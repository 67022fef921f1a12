#pragma once

#include "engine/sound/AudioSource.h"

#include <map>
#include <optional>

namespace Programming {

// The channels for the sound effects of programs. Each channel is a group of the mixer.
class GlobalFilters {
public:
    static constexpr const char* mixerBaseName = "AllFX";
    static constexpr int FirstChannel = -1, LastChannel = 9;

    GlobalFilters();
    ~GlobalFilters() { UnmuteAudioMixers(); }

    // Sets the strength of an effect in a channel. Pitch is normal at 0.5, `Volume` is in decibels, and all other
    // effects are off at 0.
    void SetFilterState(std::string_view effectName, float value, int channel);
    // Resets pitch, distortion and echo, but no other effects.
    void UseDefaults(int channel);
    void ResetAllChannels();

    // Returns null and logs an error if the channel does not exist.
    Engine::MixerGroup* GetMixerGroupForChannel(int channel) const;
    Engine::MixerGroup* DefaultMixerGroup() const { return GetMixerGroupForChannel(0); }
    Engine::MixerGroup* NoFxMixerGroup() const { return noFxGroup; }

    // Mutes all sounds, except those that are played without a `MixerGroup`.
    void MuteAudioMixers();
    void UnmuteAudioMixers();

private:
    std::map<int, Engine::MixerGroup*> mixerGroups;
    Engine::MixerGroup* noFxGroup;
    std::optional<float> originalMasterVolume; // only set while muted
};

// The voice filters that users can choose for recordings.
class UserRecordedSoundFilters {
public:
    UserRecordedSoundFilters();

    // Applies a voice filter to the source. An empty name means the unchanged voice. For an unknown name, logs an
    // error, uses `fallbackMixerGroup` and the normal pitch, and returns false.
    bool SetFilterProperties(Engine::AudioSource& source, const std::string& filterName,
                             Engine::MixerGroup* fallbackMixerGroup) const;
    float GetPitch(std::string_view filterName) const;
};

} // namespace Programming
