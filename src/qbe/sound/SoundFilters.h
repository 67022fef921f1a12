#pragma once

#include "engine/sound/AudioSource.h"

#include <map>
#include <optional>

namespace Programming {

// The effect channels of programs, as groups of the mixer.
class GlobalFilters {
public:
    static constexpr const char* mixerBaseName = "AllFX";
    static constexpr int FirstChannel = -1, LastChannel = 9;

    GlobalFilters();
    ~GlobalFilters() { UnmuteAudioMixers(); }

    // Values are as blocks give them: 0.5 is the usual pitch, a volume comes in decibels, others are off at 0.
    void SetFilterState(std::string_view effectName, float value, int channel);
    // Pitch, distortion and echo; the others stay.
    void UseDefaults(int channel);
    void ResetAllChannels();

    // None, and an error in the log, for a channel that there isn't.
    Engine::MixerGroup* GetMixerGroupForChannel(int channel) const;
    Engine::MixerGroup* DefaultMixerGroup() const { return GetMixerGroupForChannel(0); }
    Engine::MixerGroup* NoFxMixerGroup() const { return noFxGroup; }

    // Silences all but what plays past the mixer.
    void MuteAudioMixers();
    void UnmuteAudioMixers();

private:
    std::map<int, Engine::MixerGroup*> mixerGroups;
    Engine::MixerGroup* noFxGroup;
    std::optional<float> originalMasterVolume; // while it is muted
};

// The voices that recordings can have.
class UserRecordedSoundFilters {
public:
    UserRecordedSoundFilters();

    // No name means the plain voice. An unknown one is reported and refused: the source gets the other group and
    // its usual pitch.
    bool SetFilterProperties(Engine::AudioSource& source, const std::string& filterName,
                             Engine::MixerGroup* fallbackMixerGroup) const;
    float GetPitch(std::string_view filterName) const;
};

} // namespace Programming
