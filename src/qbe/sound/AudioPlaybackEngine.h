#pragma once

#include "SoundFilters.h"
#include "foundation/managers/IManager.h"
#include "qbe/records/SerializedAudioClip.h"

#include <functional>

namespace Programming {

enum class AudioPlaybackCategory { Interaction, Block, Preview };

struct AudioPlaybackOptions {
    Engine::ClipPtr audioClip = {};
    std::optional<int> filterChannel = {}; // empty for no effects
    std::function<void()> OnDonePlayingSounds = {};
    AudioPlaybackCategory Category = AudioPlaybackCategory::Block;
    // Only for recordings: contains the voice filter that the user has chosen.
    std::shared_ptr<const SerializedAudioClip> serializedAudioClip = {};
    bool loop = false, muteOtherAudioClips = false;
};

// A sound that is being played.
class AudioJob {
public:
    const std::optional<int> FilterChannel;
    const AudioPlaybackCategory Category;
    // `AudioPlaybackEngine::Update` calls this once when the sound has ended or was stopped. `StopPlayback(true)` stops
    // the sound without this call.
    std::function<void()> OnDonePlayingClip;

    bool IsDone() const { return cancelled || !source || !source->IsPlaying(); }
    void StopPlayback(bool cancelDoneCallback);
    Engine::AudioSource* AudioSource() const { return cancelled ? nullptr : source.Get(); }

private:
    friend class AudioPlaybackEngine;
    AudioJob(AudioPlaybackOptions options, Engine::AudioSource* newSource)
        : FilterChannel(options.filterChannel),
          Category(options.Category),
          OnDonePlayingClip(std::move(options.OnDonePlayingSounds)),
          source(newSource) {}

    Engine::Ref<Engine::AudioSource> source; // null if too many sounds were playing
    bool cancelled = false;
};
using AudioJobPtr = std::shared_ptr<AudioJob>;

// Plays the sounds of block programs and of the canvas.
class AudioPlaybackEngine final : public Engine::Component, public Common::IManager {
public:
    static constexpr int LegacyAudioChannel = -1; // used by blocks that have no input for the channel
    static constexpr std::size_t IdleSources = 15, MostSounds = 64;
    inline static float UserSoundAmplification = 10;

    static Engine::Ref<AudioPlaybackEngine> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    AudioJobPtr PlayAudioClip(AudioPlaybackOptions options);
    void StopAudioClips(const std::function<bool(const AudioJob&)>& predicate);
    void StopAllAudioClips() {
        StopAudioClips([](auto&) { return true; });
    }

    // The volumes range from 0 to 1. Changes also affect sounds that are already playing.
    float BlockSoundVolume() const { return blockSoundVolume; }
    void SetBlockSoundVolume(float volume);
    float InteractionSoundVolume() const { return interactionSoundVolume; }
    void SetInteractionSoundVolume(float volume);

    void UseEffect(std::string_view name, float value, int channel) {
        globalFilters.SetFilterState(name, value, channel);
    }
    void UseNoEffect(int channel) { globalFilters.UseDefaults(channel); }
    // Resets the effects and volumes that the last program has set.
    void ResetAllChannels();

    float GetPitch(std::string_view filterName) const { return userRecordedSoundFilters.GetPitch(filterName); }
    void SetUserRecordedSoundFilter(Engine::AudioSource& source, const std::string& filterName) const {
        userRecordedSoundFilters.SetFilterProperties(source, filterName, globalFilters.DefaultMixerGroup());
    }

    void Update() override;

private:
    Engine::AudioSource* TakeSource();
    void SetVolume(AudioPlaybackCategory category, float volume);
    void Complete(AudioJob& job);

    GlobalFilters globalFilters;
    UserRecordedSoundFilters userRecordedSoundFilters;
    std::vector<Engine::Ref<Engine::AudioSource>> idleSources;
    std::vector<AudioJobPtr> audioJobs; // in the order in which they were started
    std::vector<std::weak_ptr<AudioJob>> mutingJobs;
    float blockSoundVolume = 1, interactionSoundVolume = 1;
};

} // namespace Programming
