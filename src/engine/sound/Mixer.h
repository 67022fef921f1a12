#pragma once

#include "Clip.h"

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <span>

namespace Engine {

class Clock;

// The effects of a group, which apply to all sounds that play in it.
enum class SoundEffect {
    Pitch,  // in semitones; also changes the speed
    Volume, // in decibels
    Echo,   // from 0 (off) to 1, like the effects below
    Distortion,
    Kaoss, // adds a copy of the sound with a changing delay, and lets the volume pulsate
    Count
};

class MixerGroup;

// One playback of a clip. The clip's samples must not be changed meanwhile.
class Voice {
public:
    // True from the call that starts the sound until its last sample.
    bool IsPlaying() const { return !ended; }

private:
    friend class Mixer;

    // Adds the next samples of this sound to the buffer. `groupRate` is a factor for the speed.
    void AddTo(std::span<float> stereo, float groupRate);
    bool Rests() const { return ended || (paused && !stopping && level == 0); }

    ClipPtr clip;
    MixerGroup* group = nullptr;
    double position = 0;                  // in samples of the clip
    std::optional<double> nextPosition{}; // set by `SetSeconds`; the sound fades out, then continues here
    float volume = 1, level = 0, rate = 1;
    bool loop = false, paused = false, stopping = false;
    std::atomic<bool> ended = false;
};
using VoicePtr = std::shared_ptr<Voice>;

struct VoiceSettings {
    MixerGroup* group = nullptr; // without a group, a sound has no effects and ignores `MasterVolume`
    float volume = 1, rate = 1;
    bool loop = false, paused = false;
};

// Mixes all sounds of the app. The sound device calls `Render` from its own thread. Without a device, `FollowClock`
// calculates the sounds in each frame, so that they still come to their end.
class Mixer {
public:
    static constexpr int Frequency = 48000;
    static constexpr const char* MasterVolume = "master_volume"; // in decibels

    Mixer();
    ~Mixer();
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    static Mixer& Current();

    // Returns the group with this name, and adds it if necessary. A new group gets a parameter for each effect, which
    // `SetFloat` changes. With the suffix "Voice", for example, the parameter for the echo is "EchoVoice".
    MixerGroup& AddGroup(std::string name, const std::string& parameterSuffix);
    MixerGroup* FindGroup(std::string_view name) const;

    // Change and return a parameter, by its name. An unknown parameter is ignored, and its value is 0.
    void SetFloat(std::string_view parameter, float value);
    float GetFloat(std::string_view parameter) const;

    VoicePtr Play(ClipPtr clip, const VoiceSettings& settings, float startSeconds = 0);
    void Change(Voice& voice, const VoiceSettings& settings);
    void Stop(Voice& voice);
    float Seconds(const Voice& voice) const; // the position in the clip
    void SetSeconds(Voice& voice, float seconds);

    // Fills the buffer with the next samples: left and right alternating, from -1 to 1. Returns whether anything is
    // playing, fading out or echoing.
    bool Render(std::span<float> stereo);

    // Removes sounds that have ended. If no device calls `Render`, plays the sounds silently for the time that has
    // passed, because programs wait for the end of their sounds. Call this in every frame; further calls in the same
    // frame do nothing.
    void FollowClock(const Clock& clock);
    void SetDevicePresent(bool present) { devicePresent = present; }
    // Wakes the sound device, which can sleep while nothing is playing. Called when a sound starts or continues.
    std::function<void()> WakeDevice;
    // Pauses all sounds while the app is paused.
    void SetPaused(bool pause);

private:
    struct Parameter {
        float value = 0;
        MixerGroup* group = nullptr;
        SoundEffect effect = SoundEffect::Volume;
    };

    void Wake() const {
        if (WakeDevice)
            WakeDevice();
    }
    bool RenderAll(std::span<float> stereo);
    bool RenderChunk(std::span<float> stereo);

    mutable std::mutex mutex;
    std::map<std::string, std::unique_ptr<MixerGroup>, std::less<>> groups;
    std::map<std::string, Parameter, std::less<>> parameters;
    std::vector<VoicePtr> voices;
    float masterLevel = 1, pauseLevel = 1;
    float excess = 1; // how many times too loud the sounds are together
    bool isPaused = false, isSilent = true;
    std::atomic<bool> devicePresent = false, deviceRenders = false;
    double deviceStandsStill = 0; // seconds for which sounds have waited for the device to render them
    std::int64_t lastFrame = -1;
    double unrendered = 0; // time that still has to be rendered without a device, in seconds
};

} // namespace Engine
