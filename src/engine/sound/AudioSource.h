#pragma once

#include "Mixer.h"
#include "engine/scene/Component.h"

namespace Engine {

// Plays one clip at a time. Stops when it is disabled, or its object is deactivated or destroyed.
class AudioSource final : public Component {
public:
    AudioSource() = default;
    // A copy has the same settings, but does not play.
    AudioSource(const AudioSource& other)
        : Component(other), clip(other.clip), settings(other.settings), playOnAwake(other.playOnAwake) {}

    const ClipPtr& GetClip() const { return clip; }
    // Chooses the clip for the next `Play`, and stops the current sound.
    void SetClip(ClipPtr newClip);
    float Volume() const { return settings.volume; }
    void SetVolume(float volume) { Set(settings.volume, volume); }
    float Pitch() const { return settings.rate; }
    void SetPitch(float rate) { Set(settings.rate, rate); }
    bool Loop() const { return settings.loop; }
    void SetLoop(bool loop) { Set(settings.loop, loop); }
    MixerGroup* OutputGroup() const { return settings.group; }
    void SetOutputGroup(MixerGroup* group) { Set(settings.group, group); }
    void SetPlayOnAwake(bool play) { playOnAwake = play; }

    // Starts the clip from the beginning, or continues it after `Pause`.
    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const { return voice && voice->IsPlaying() && !settings.paused; }

    // The position in the clip, in seconds. While no sound is playing or paused, `SetPosition` chooses where the next
    // `Play` starts.
    float Position() const;
    void SetPosition(float seconds);

    void Enabled() override;
    void Update() override { Mixer::Current().FollowClock(Time()); }
    void Disabled() override { Stop(); }

private:
    template <class T>
    void Set(T& setting, T value) {
        setting = value;
        if (voice)
            Mixer::Current().Change(*voice, settings);
    }

    ClipPtr clip;
    VoiceSettings settings;
    VoicePtr voice;
    std::optional<float> start;
    bool playOnAwake = false;
};

} // namespace Engine
