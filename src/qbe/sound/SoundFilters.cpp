/*
 * Translates the names of effects and voices into settings of the current mixer. `GlobalFilters`
 * creates a group for each channel and writes effect strengths to mixer parameters whose names end
 * in the channel number. `UserRecordedSoundFilters` finds a voice in a table and applies its group
 * and pitch to a single audio source. The constructors add the groups once, while later calls ask
 * for the current mixer again.
 */
#include "SoundFilters.h"

#include "foundation/logging/Log.h"

#include <algorithm>

namespace Programming {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Programming.SoundFilters");

struct EffectParameter {
    const char* name;
    float min, max;
    bool dontUseSmoothing = false;
};
constexpr EffectParameter effects[]{
    {"Pitch", -12, 12}, // semitones
    {"Echo", 0, 0.85f}, // below 1, so that the echo fades
    {"Distortion", 0, 1}, {"Kaoss", 0, 1}, {"Volume", -80, 0, true},
};

struct VoiceFilter {
    std::string_view effectName;
    const char* mixerGroup;
    float audioSourcePitch;
};
constexpr VoiceFilter voiceFilters[]{
    {"NoFilter", "Voice", 1},       {"Chipmunk", "Voice", 1.6f}, {"Monster", "Voice", 0.62f},
    {"Brontel", "BrontelVoice", 1}, {"SlowMo", "Voice", 0.45f},
};

const VoiceFilter* FindVoice(std::string_view name) {
    auto found = std::ranges::find(voiceFilters, name, &VoiceFilter::effectName);
    return found == std::end(voiceFilters) ? nullptr : found;
}

} // namespace

GlobalFilters::GlobalFilters() {
    auto& mixer = Engine::Mixer::Current();
    // Channel -1 gets the group `AllFX-1`, and channel 9 gets `AllFX9`.
    for (int channel = FirstChannel; channel <= LastChannel; ++channel) {
        auto number = std::to_string(channel);
        mixerGroups[channel] = &mixer.AddGroup(mixerBaseName + number, number);
    }
    noFxGroup = &mixer.AddGroup("NoFX", "NoFX");
}

void GlobalFilters::SetFilterState(std::string_view effectName, float value, int channel) {
    auto effect = std::ranges::find(effects, effectName, [](auto& row) { return std::string_view(row.name); });
    if (effect == std::end(effects))
        return;
    // Maps 0 to 1 onto the range of the effect with an S-shaped curve that is flat at both ends.
    // Pitch at 0.5 gives -12 + 24 * 0.5 = 0 semitones, and at 0.25 it gives -12 + 24 * 0.15625 =
    // -8.25. Volume skips this, because its value is already in decibels.
    if (!effect->dontUseSmoothing) {
        float t = std::clamp(value, 0.0f, 1.0f);
        value = effect->min + (effect->max - effect->min) * (3 * t * t - 2 * t * t * t);
    }
    // Echo in channel 3 is the mixer parameter `Echo3`.
    Engine::Mixer::Current().SetFloat(effect->name + std::to_string(channel), value);
}

void GlobalFilters::UseDefaults(int channel) {
    SetFilterState("Pitch", 0.5f, channel);
    SetFilterState("Distortion", 0, channel);
    SetFilterState("Echo", 0, channel);
}

void GlobalFilters::ResetAllChannels() {
    for (auto& [channel, group] : mixerGroups) {
        UseDefaults(channel);
        SetFilterState("Kaoss", 0, channel);
        // 0 decibels is full volume here, not silence.
        SetFilterState("Volume", 0, channel);
    }
}

Engine::MixerGroup* GlobalFilters::GetMixerGroupForChannel(int channel) const {
    if (auto found = mixerGroups.find(channel); found != mixerGroups.end())
        return found->second;
    log.Error("No mixer group for channel: ", channel, " max channel number is: ", mixerGroups.size() - 1);
    return nullptr;
}

void GlobalFilters::MuteAudioMixers() {
    auto& mixer = Engine::Mixer::Current();
    // A second call must not read the volume again, because it would store -80 as the original and
    // the sound would stay muted.
    if (originalMasterVolume)
        return;
    originalMasterVolume = mixer.GetFloat(Engine::Mixer::MasterVolume);
    mixer.SetFloat(Engine::Mixer::MasterVolume, -80);
}

void GlobalFilters::UnmuteAudioMixers() {
    // Emptying the member makes another call do nothing, such as the one from the destructor after
    // an explicit unmute.
    if (auto volume = std::exchange(originalMasterVolume, std::nullopt))
        Engine::Mixer::Current().SetFloat(Engine::Mixer::MasterVolume, *volume);
}

UserRecordedSoundFilters::UserRecordedSoundFilters() {
    auto& mixer = Engine::Mixer::Current();
    mixer.AddGroup("Voice", "Voice");
    mixer.AddGroup("BrontelVoice", "BrontelVoice");
    mixer.SetFloat("KaossBrontelVoice", 0.8f);
}

bool UserRecordedSoundFilters::SetFilterProperties(Engine::AudioSource& source, const std::string& filterName,
                                                   Engine::MixerGroup* fallbackMixerGroup) const {
    auto filter = FindVoice(filterName.empty() ? "NoFilter" : std::string_view(filterName));
    if (!filter)
        log.Error("User Recorded Sound filter not found: ", filterName);
    source.SetOutputGroup(filter ? Engine::Mixer::Current().FindGroup(filter->mixerGroup) : fallbackMixerGroup);
    source.SetPitch(filter ? filter->audioSourcePitch : 1);
    return filter;
}

float UserRecordedSoundFilters::GetPitch(std::string_view filterName) const {
    auto filter = FindVoice(filterName);
    return filter ? filter->audioSourcePitch : 1;
}

} // namespace Programming
