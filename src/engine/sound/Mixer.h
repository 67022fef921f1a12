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

// What a group does to the sources that play into it.
enum class SoundEffect {
    Pitch,  // semitones; changes the rate, and so the length
    Volume, // decibels
    Echo,   // the others from 0, off, to 1
    Distortion,
    Kaoss, // a metallic swirl that comes and goes
    Count
};

class MixerGroup;

// One sounding of a clip. Nobody may edit the clip's samples meanwhile.
class Voice {
public:
    // From the call that starts it to the last sample.
    bool IsPlaying() const { return !ended; }

private:
    friend class Mixer;

    // Adds itself to the buffer.
    void AddTo(std::span<float> stereo, float groupRate);
    bool Rests() const { return ended || (paused && !stopping && level == 0); }

    ClipPtr clip;
    MixerGroup* group = nullptr;
    double position = 0;                  // in the clip's own samples
    std::optional<double> nextPosition{}; // to go on from, once it has faded
    float volume = 1, level = 0, rate = 1;
    bool loop = false, paused = false, stopping = false;
    std::atomic<bool> ended = false;
};
using VoicePtr = std::shared_ptr<Voice>;

struct VoiceSettings {
    MixerGroup* group = nullptr; // without one it is heard past the mixer's volume
    float volume = 1, rate = 1;
    bool loop = false, paused = false;
};

// Everything that is heard. The sound device asks for it from a thread of its own; without one, frames take its place,
// so that sounds end there, too.
class Mixer {
public:
    static constexpr int Frequency = 48000;
    static constexpr const char* MasterVolume = "master_volume"; // in decibels

    Mixer();
    ~Mixer();
    Mixer(const Mixer&) = delete;
    Mixer& operator=(const Mixer&) = delete;

    static Mixer& Current(); // there is always one

    // The group of that name. Its effects are parameters with names such as "Echo" and then the suffix.
    MixerGroup& AddGroup(std::string name, const std::string& parameterSuffix);
    MixerGroup* FindGroup(std::string_view name) const;

    // By the parameter's name; an unknown one changes nothing and is 0.
    void SetFloat(std::string_view parameter, float value);
    float GetFloat(std::string_view parameter) const;

    VoicePtr Play(ClipPtr clip, const VoiceSettings& settings, float startSeconds = 0);
    void Change(Voice& voice, const VoiceSettings& settings);
    void Stop(Voice& voice);
    float Seconds(const Voice& voice) const; // where in the clip it is
    void SetSeconds(Voice& voice, float seconds);

    // The next samples, left and right in turn, from -1 to 1. Answers whether anything plays or dies away.
    bool Render(std::span<float> stereo);

    // Once a frame: lets go of clips that are over and, unless a device renders, of the time that has passed. A device
    // that is there can stand still, too: programs wait for their sounds, and must not wait for it.
    void FollowClock(const Clock& clock);
    void SetDevicePresent(bool present) { devicePresent = present; }
    // Called when a sound begins or goes on: a device that nobody hears needs no power.
    std::function<void()> WakeDevice;
    // While the app is paused, all sounds stand still.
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
    bool isPaused = false, isSilent = true;
    std::atomic<bool> devicePresent = false, deviceRenders = false;
    double deviceStandsStill = 0; // seconds in which there was something to play
    std::int64_t lastFrame = -1;
    double unrendered = 0; // seconds
};

} // namespace Engine
