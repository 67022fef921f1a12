/*
 * Starts a preview of a built-in sound and remembers its job, so that a later call can stop it.
 */
#include "AudioHandlingGateway.h"

namespace Programming {

void AudioHandlingGateway::PlayAudioClipAtValueIndex(int id, std::function<void()> onPreviewComplete) {
    currentAudioJob =
        AudioPlaybackEngine::Instance->PlayAudioClip({.audioClip = ConfigurableAudioBank::Instance->GetAudioClip(id),
                                                      .OnDonePlayingSounds = std::move(onPreviewComplete),
                                                      .Category = AudioPlaybackCategory::Preview,
                                                      .muteOtherAudioClips = true});
}

void AudioHandlingGateway::InterruptPlayback() {
    // The member is cleared before the job is stopped, so a second call does nothing, even if it
    // comes from a callback during the stop.
    if (auto job = std::exchange(currentAudioJob, nullptr))
        job->StopPlayback(false);
}

} // namespace Programming
