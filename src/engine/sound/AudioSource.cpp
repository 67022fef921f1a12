/*
 * Turns requests to play, pause and seek into calls to the shared mixer, which renders the voice.
 * `start` keeps a position chosen while nothing plays, until `Stop` or the next `Play` clears it.
 */
#include "AudioSource.h"

namespace Engine {

void AudioSource::SetClip(ClipPtr newClip) {
    Stop();
    clip = std::move(newClip);
}

void AudioSource::Play() {
    if (!IsRunning())
        return;
    bool wasPaused = std::exchange(settings.paused, false);
    if (wasPaused && voice && voice->IsPlaying()) {
        Mixer::Current().Change(*voice, settings);
        return;
    }
    // Read before `Stop`, which clears `start`.
    auto position = start;
    Stop();
    voice = Mixer::Current().Play(clip, settings, position.value_or(0));
}

void AudioSource::Pause() {
    if (IsPlaying())
        Set(settings.paused, true);
}

void AudioSource::Stop() {
    settings.paused = false;
    start.reset();
    // The mixer still fades the old voice out, even if a new one starts at once.
    if (voice)
        Mixer::Current().Stop(*std::exchange(voice, nullptr));
}

float AudioSource::Position() const {
    return start ? *start : voice ? Mixer::Current().Seconds(*voice) : 0;
}

void AudioSource::SetPosition(float seconds) {
    if (voice && voice->IsPlaying())
        Mixer::Current().SetSeconds(*voice, seconds);
    else
        start = seconds;
}

void AudioSource::Enabled() {
    if (playOnAwake)
        Play();
}

} // namespace Engine
