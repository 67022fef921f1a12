/*
 * Plays sounds through a pool of reusable audio sources. PlayAudioClip takes a source, sets it up
 * and adds a job for the sound. Update finds the jobs that have ended, and Complete then recycles
 * their sources, lifts the muting and calls their callbacks. Stopping a sound only marks its job,
 * so this cleanup waits for the next Update.
 */
#include "AudioPlaybackEngine.h"

#include "engine/core/Guard.h"
#include "engine/scene/Object.h"
#include "qbe/persistence/sounds/AudioUtils.h"

#include <algorithm>
#include <cmath>

namespace Programming {

Engine::Ref<AudioPlaybackEngine> AudioPlaybackEngine::Instance;

void AudioJob::StopPlayback(bool cancelDoneCallback) {
    // The source must be stopped before the flag is set, because AudioSource() returns null for a
    // cancelled job.
    if (auto playing = AudioSource())
        playing->Stop();
    cancelled = true;
    if (cancelDoneCallback)
        OnDonePlayingClip = {};
}

void AudioPlaybackEngine::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    ResetAllChannels();
}

void AudioPlaybackEngine::ResetAllChannels() {
    globalFilters.ResetAllChannels();
    SetBlockSoundVolume(1);
}

// Returns how much a recording is amplified. Loud recordings need less, and would be distorted by more.
static float RecordingGain(const Engine::Clip& recording) {
    float loudest = 0;
    for (float sample : recording.samples)
        loudest = std::max(loudest, std::abs(sample));
    // The lower limit avoids a division by zero for a silent recording. With an amplification
    // limit of 10, a peak of 0.5 gives 2, and a peak of 0.05 gives 10 instead of 20.
    return std::min(1 / std::clamp(loudest, 0.001f, 1.0f), AudioPlaybackEngine::UserSoundAmplification);
}

// Returns a source that is not in use, or null if too many sounds are playing.
Engine::AudioSource* AudioPlaybackEngine::TakeSource() {
    while (!idleSources.empty()) {
        auto source = idleSources.back().Get();
        idleSources.pop_back();
        if (source)
            return source;
    }
    // The limit counts jobs, including those that got no source or that have ended but still wait
    // for Update.
    return audioJobs.size() < MostSounds ? &GetObject().Add<Engine::AudioSource>() : nullptr;
}

AudioJobPtr AudioPlaybackEngine::PlayAudioClip(AudioPlaybackOptions options) {
    auto source = TakeSource();
    if (source) {
        source->SetClip(options.audioClip);
        source->SetPitch(1);
        source->SetLoop(options.loop);
        source->SetVolume(options.Category == AudioPlaybackCategory::Block ? blockSoundVolume : interactionSoundVolume);
        if (options.filterChannel && options.serializedAudioClip) {
            if (options.audioClip)
                AudioUtils::AmplifySound(*options.audioClip, RecordingGain(*options.audioClip));
            SetUserRecordedSoundFilter(*source, options.serializedAudioClip->FilterName.value_or(""));
        } else if (options.filterChannel) {
            source->SetOutputGroup(globalFilters.GetMixerGroupForChannel(*options.filterChannel));
        } else {
            source->SetOutputGroup(options.muteOtherAudioClips ? nullptr : globalFilters.NoFxMixerGroup());
        }
        source->Play();
    }
    bool mutes = options.muteOtherAudioClips;
    // A job is created even without a source. It counts as done at once, so the next Update still
    // calls its callback.
    AudioJobPtr job(new AudioJob(std::move(options), source));
    audioJobs.push_back(job);
    if (mutes) {
        mutingJobs.push_back(job);
        globalFilters.MuteAudioMixers();
    }
    return job;
}

void AudioPlaybackEngine::StopAudioClips(const std::function<bool(const AudioJob&)>& predicate) {
    // The copy keeps the loop valid if the predicate starts a sound, which would change audioJobs.
    for (auto& job : std::vector(audioJobs))
        if (predicate(*job))
            job->StopPlayback(false);
}

void AudioPlaybackEngine::SetVolume(AudioPlaybackCategory category, float volume) {
    for (auto& job : audioJobs)
        if (auto source = job->AudioSource(); source && job->Category == category)
            source->SetVolume(volume);
}

void AudioPlaybackEngine::SetBlockSoundVolume(float volume) {
    SetVolume(AudioPlaybackCategory::Block, blockSoundVolume = volume);
}

void AudioPlaybackEngine::SetInteractionSoundVolume(float volume) {
    SetVolume(AudioPlaybackCategory::Interaction, interactionSoundVolume = volume);
}

void AudioPlaybackEngine::Update() {
    Engine::Mixer::Current().FollowClock(Time());
    // The ended jobs leave the list before Complete runs, because a callback may start another
    // sound and so change the list.
    auto done = std::ranges::stable_partition(audioJobs, [](auto& job) { return !job->IsDone(); });
    std::vector<AudioJobPtr> finished(std::move_iterator(done.begin()), std::move_iterator(done.end()));
    audioJobs.erase(done.begin(), done.end());
    for (auto& job : finished)
        Complete(*job);
}

void AudioPlaybackEngine::Complete(AudioJob& job) {
    // This reads the field directly, because AudioSource() would hide the source of a stopped job,
    // and it could not be reused.
    if (auto source = job.source.Get()) {
        source->SetClip(nullptr);
        if (idleSources.size() < IdleSources)
            idleSources.emplace_back(source);
        else
            source->Destroy();
    }
    job.cancelled = true;
    // If two muting sounds overlap, the mixers stay muted until the second one has ended.
    if (auto muted = std::erase_if(mutingJobs, [&](auto& muting) { return muting.lock().get() == &job; });
        muted && mutingJobs.empty())
        globalFilters.UnmuteAudioMixers();
    if (auto action = std::exchange(job.OnDonePlayingClip, {}))
        Engine::Guard("the end of a sound", action);
}

} // namespace Programming
