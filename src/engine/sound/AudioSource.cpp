#include "AudioSource.h"

namespace Engine {

void AudioSource::SetClip(ClipPtr newClip) {
    Stop();
    clip = std::move(newClip);
}

void AudioSource::Play() {
    if (!IsRunning())
        return;
    if (std::exchange(settings.paused, false) && voice && voice->IsPlaying()) {
        Mixer::Current().Change(*voice, settings);
        return;
    }
    Stop();
    voice = Mixer::Current().Play(clip, settings);
}

void AudioSource::Pause() {
    if (IsPlaying())
        Set(settings.paused, true);
}

void AudioSource::Stop() {
    settings.paused = false;
    if (voice)
        Mixer::Current().Stop(*std::exchange(voice, nullptr));
}

float AudioSource::Position() const {
    return voice ? Mixer::Current().Seconds(*voice) : 0;
}

void AudioSource::SetPosition(float seconds) {
    if (voice)
        Mixer::Current().SetSeconds(*voice, seconds);
}

void AudioSource::Enabled() {
    if (playOnAwake)
        Play();
}

} // namespace Engine
