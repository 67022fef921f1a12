#include "Mixer.h"

#include "engine/core/Clock.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

namespace {

// The number of samples in which a sound fades in or out, or changes its volume. A sudden change would be heard as a
// click.
constexpr int FadeLength = Mixer::Frequency / 200;
constexpr float FadeStep = 1.0f / FadeLength;
// Sounds that are too loud together are turned down, because cutting off their peaks would be heard as crackling. With
// this factor per sample, they are turned up again within a second.
constexpr float Recovery = 0.99995f;
constexpr std::size_t ChunkLength = 256;

using Chunk = std::array<float, 2 * ChunkLength>;

void Approach(float& value, float target) {
    value += std::clamp(target - value, -FadeStep, FadeStep);
}

float Gain(float decibels) {
    return decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20);
}

// Interpolates between two samples. Replaces invalid values from damaged files by 0. A NaN would stay in an echo
// forever and silence all other sounds, and a huge value would turn them down for seconds.
float Between(float here, float there, float fraction) {
    constexpr float loudest = 10;
    float sample = here + (there - here) * fraction;
    return std::abs(sample) < loudest ? sample : 0;
}

constexpr const char* EffectNames[]{"Pitch", "Volume", "Echo", "Distortion", "Kaoss"};
static_assert(std::size(EffectNames) == std::size_t(SoundEffect::Count));

// Remembers the latest samples, so that effects can repeat them later. Left and right samples alternate.
class DelayLine {
public:
    explicit DelayLine(std::size_t length) : samples(2 * length) {}

    // Returns the sample from `delay` sample pairs ago. Fractions are interpolated.
    float Read(float delay, std::size_t channel) const {
        auto whole = static_cast<std::size_t>(delay);
        float fraction = delay - static_cast<float>(whole);
        return At(whole, channel) * (1 - fraction) + At(whole + 1, channel) * fraction;
    }
    float Last(std::size_t channel) const { return samples[next + channel]; }
    void Write(float left, float right) {
        // The tiny offset prevents denormal numbers when a sound fades out, because they are slow to compute.
        constexpr float nothing = 1e-15f;
        samples[next] = left + nothing;
        samples[next + 1] = right + nothing;
        next = next + 2 == samples.size() ? 0 : next + 2;
    }
    void Clear() { std::ranges::fill(samples, 0.0f); }

private:
    float At(std::size_t delay, std::size_t channel) const {
        std::size_t back = 2 * delay;
        return samples[(next >= back ? next - back : next + samples.size() - back) + channel];
    }

    std::vector<float> samples;
    std::size_t next = 0;
};

} // namespace

class MixerGroup {
public:
    // Applies the group's effects to the sounds in `mix`, and adds the result to `stereo`. Returns whether there is
    // anything to hear.
    bool MoveTo(std::span<float> stereo) {
        // Keeps the volume from rising while the last sounds of the group fade out. The app may stop the sounds and
        // reset the volume at the same time, which would make them loud for a moment.
        bool ends = !std::exchange(goesOn, false) && heard;
        float nextVolume = ends ? std::min(targetVolume, volume) : targetVolume;
        if (heard) {
            quietLength = 0;
            if (std::exchange(asleep, false))
                WakeUp();
        } else if (asleep) {
            return false;
        } else if (quietLength += static_cast<int>(stereo.size() / 2);
                   quietLength > LongestEcho || !(echoes || kaoss > 0)) {
            asleep = true;
            return false;
        }

        for (std::size_t i = 0; i < stereo.size(); i += 2) {
            Approach(volume, nextVolume);
            Approach(echo, targetEcho);
            Approach(echoLevel, targetEcho > 0 ? 1 : 0);
            Approach(distortion, targetDistortion);
            Approach(kaoss, targetKaoss);
            float left = mix[i], right = mix[i + 1];
            if (distortion > 0) {
                left = Distorted(left);
                right = Distorted(right);
            }
            if (kaoss > 0)
                Swirl(left, right);
            else // keeps `swirlLine` up to date, so that Kaoss can start without a click
                swirlLine.Write(left, right);
            if (echo > 0 || echoes) {
                float lastLeft = echoLine.Last(0), lastRight = echoLine.Last(1);
                // Each side repeats the echo of the other side.
                echoLine.Write((left + lastRight * 0.7f) * echo, (right + lastLeft * 0.7f) * echo);
                left += lastLeft * 0.8f * echoLevel;
                right += lastRight * 0.8f * echoLevel;
                echoes = true;
            }
            stereo[i] += left * volume;
            stereo[i + 1] += right * volume;
        }
        std::fill_n(mix.begin(), stereo.size(), 0.0f);
        heard = false;
        if (echoes && echoLevel == 0)
            ForgetEchoes();
        return true;
    }

    std::span<float> Input(std::size_t length, bool ends) {
        heard = true;
        goesOn |= !ends;
        return std::span(mix).first(length);
    }

    void Set(SoundEffect effect, float value) {
        if (effect == SoundEffect::Pitch)
            Rate = std::exp2(value / 12);
        else if (effect == SoundEffect::Volume)
            targetVolume = Gain(value);
        else
            (effect == SoundEffect::Echo         ? targetEcho
             : effect == SoundEffect::Distortion ? targetDistortion
                                                 : targetKaoss) = std::clamp(value, 0.0f, 1.0f);
    }

    float Rate = 1;

private:
    static constexpr int LongestEcho = 6 * Mixer::Frequency;

    // Applies all changes at once, without fading, because the group was silent.
    void WakeUp() {
        volume = targetVolume;
        echo = targetEcho;
        echoLevel = 1;
        distortion = targetDistortion;
        kaoss = targetKaoss;
        ForgetEchoes();
        swirlLine.Clear();
    }

    void ForgetEchoes() {
        echoLine.Clear();
        echoes = false;
    }

    // Amplifies the sample and limits it softly. More distortion means more amplification and a lower limit.
    float Distorted(float sample) const {
        float driven = sample * (1 + 24 * distortion);
        float bent = driven / (1 + std::abs(driven)) * (1 - 0.4f * distortion);
        return sample + (bent - sample) * std::min(1.0f, distortion * 4);
    }

    void Swirl(float& left, float& right) {
        phase += 0.6f / Mixer::Frequency;
        if (phase >= 1)
            phase -= 1;
        // `sweep` falls from 1 to 0 and rises again. While the delay of the left channel becomes shorter, the delay of
        // the right channel becomes longer, and the other way round.
        float sweep = std::abs(2 * phase - 1);
        float wetLeft = swirlLine.Read(60 + 380 * sweep, 0), wetRight = swirlLine.Read(440 - 380 * sweep, 1);
        swirlLine.Write(left + wetLeft * 0.75f * kaoss, right + wetRight * 0.75f * kaoss);
        // The volume pulsates ten times per sweep.
        float beats = phase * 10;
        float beat = 1 - kaoss * 0.6f * std::abs(2 * (beats - static_cast<float>(static_cast<int>(beats))) - 1);
        left = (left + wetLeft * kaoss) * beat;
        right = (right + wetRight * kaoss) * beat;
    }

    Chunk mix{};
    DelayLine echoLine{Mixer::Frequency * 28 / 100}, swirlLine{512};
    float volume = 1, echo = 0, echoLevel = 1, distortion = 0, kaoss = 0;
    float targetVolume = 1, targetEcho = 0, targetDistortion = 0, targetKaoss = 0;
    float phase = 0;
    bool heard = false, goesOn = false, echoes = false, asleep = true;
    int quietLength = 0;
};

void Voice::AddTo(std::span<float> stereo, float groupRate) {
    auto channels = static_cast<std::size_t>(clip->channels);
    std::size_t length = clip->samples.size() / channels;
    const float* samples = clip->samples.data();
    std::size_t second = channels > 1 ? 1 : 0;
    double step = double(rate) * groupRate * clip->frequency / Mixer::Frequency;
    // Fades out the end of the clip, because a loud end would be heard as a click.
    double fadeStart = loop ? double(length) : double(length) - step * FadeLength;
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        Approach(level, stopping || paused || nextPosition ? 0 : volume);
        if (level == 0) {
            if (nextPosition)
                position = *std::exchange(nextPosition, std::nullopt);
            if (stopping || paused) {
                ended = stopping;
                return;
            }
        }
        auto index = static_cast<std::size_t>(position);
        auto next = index + 1 < length ? index + 1 : loop ? 0 : index;
        auto fraction = static_cast<float>(position - static_cast<double>(index));
        float gain = level;
        if (position > fadeStart)
            gain *= static_cast<float>((static_cast<double>(length) - position) / (step * FadeLength));
        const float *here = samples + index * channels, *there = samples + next * channels;
        stereo[i] += gain * Between(here[0], there[0], fraction);
        stereo[i + 1] += gain * Between(here[second], there[second], fraction);

        position += step;
        if (loop) {
            if (position >= static_cast<double>(length))
                position = std::fmod(position, static_cast<double>(length));
        } else if (position + step / 2 > static_cast<double>(length)) { // `step / 2` allows for rounding errors
            if (!nextPosition) {
                ended = true;
                return;
            }
            level = 0;
        }
    }
}

Mixer::Mixer() {
    parameters[MasterVolume] = {};
}

Mixer::~Mixer() = default;

Mixer& Mixer::Current() {
    static Mixer current;
    return current;
}

MixerGroup& Mixer::AddGroup(std::string name, const std::string& parameterSuffix) {
    std::lock_guard lock(mutex);
    auto& group = groups[std::move(name)];
    if (!group) {
        group = std::make_unique<MixerGroup>();
        for (std::size_t i = 0; i < std::size(EffectNames); ++i)
            parameters[EffectNames[i] + parameterSuffix] = {0, group.get(), SoundEffect(i)};
    }
    return *group;
}

MixerGroup* Mixer::FindGroup(std::string_view name) const {
    auto found = groups.find(name);
    return found == groups.end() ? nullptr : found->second.get();
}

void Mixer::SetFloat(std::string_view parameter, float value) {
    std::lock_guard lock(mutex);
    auto found = parameters.find(parameter);
    if (found == parameters.end() || std::isnan(value))
        return;
    found->second.value = value;
    if (found->second.group)
        found->second.group->Set(found->second.effect, value);
}

float Mixer::GetFloat(std::string_view parameter) const {
    std::lock_guard lock(mutex);
    auto found = parameters.find(parameter);
    return found == parameters.end() ? 0 : found->second.value;
}

VoicePtr Mixer::Play(ClipPtr clip, const VoiceSettings& settings, float startSeconds) {
    auto voice = std::make_shared<Voice>();
    voice->ended = !clip || clip->frequency < 1 || clip->channels < 1 ||
                   clip->samples.size() < static_cast<std::size_t>(clip->channels);
    voice->clip = std::move(clip);
    Change(*voice, settings);
    if (!voice->ended) {
        if (startSeconds > 0)
            SetSeconds(*voice, startSeconds);
        {
            std::lock_guard lock(mutex);
            voices.push_back(voice);
        }
        Wake();
    }
    return voice;
}

void Mixer::Change(Voice& voice, const VoiceSettings& settings) {
    std::unique_lock lock(mutex);
    voice.group = settings.group;
    // Replaces NaN, which occurs when a user's program divides by zero. Keeps the rate above 0, because the sound would
    // never end otherwise.
    voice.volume = std::isnan(settings.volume) ? 0 : std::clamp(settings.volume, 0.0f, 1.0f);
    voice.rate = std::isnan(settings.rate) ? 1 : std::clamp(settings.rate, 0.01f, 100.0f);
    voice.loop = settings.loop;
    bool goesOn = std::exchange(voice.paused, settings.paused) && !settings.paused;
    lock.unlock();
    if (goesOn)
        Wake();
}

void Mixer::Stop(Voice& voice) {
    std::lock_guard lock(mutex);
    voice.stopping = true;
}

float Mixer::Seconds(const Voice& voice) const {
    std::lock_guard lock(mutex);
    double position = voice.nextPosition.value_or(voice.position);
    return voice.clip && voice.clip->frequency > 0 ? static_cast<float>(position / voice.clip->frequency) : 0;
}

void Mixer::SetSeconds(Voice& voice, float seconds) {
    std::lock_guard lock(mutex);
    if (voice.ended)
        return;
    auto last = static_cast<double>(voice.clip->samples.size() / static_cast<std::size_t>(voice.clip->channels) - 1);
    voice.nextPosition = std::clamp(double(seconds) * voice.clip->frequency, 0.0, last);
}

void Mixer::SetPaused(bool pause) {
    {
        std::lock_guard lock(mutex);
        isPaused = pause;
    }
    if (!pause)
        Wake();
}

bool Mixer::Render(std::span<float> stereo) {
    if (!stereo.empty())
        deviceRenders = true;
    return RenderAll(stereo);
}

bool Mixer::RenderAll(std::span<float> stereo) {
    std::ranges::fill(stereo, 0.0f);
    bool isPlaying = false;
    for (std::size_t done = 0; done < stereo.size();) {
        auto chunk = stereo.subspan(done, std::min(stereo.size() - done, 2 * ChunkLength));
        isPlaying |= RenderChunk(chunk);
        done += chunk.size();
    }
    return isPlaying;
}

bool Mixer::RenderChunk(std::span<float> stereo) {
    std::lock_guard lock(mutex);
    if (isPaused && (isSilent || pauseLevel == 0))
        return false;
    Chunk past{};
    auto direct = std::span(past).first(stereo.size());
    bool isPlaying = false;
    for (auto& voice : voices)
        if (!voice->Rests()) {
            isPlaying = true;
            voice->AddTo(voice->group ? voice->group->Input(stereo.size(), voice->stopping) : direct,
                         voice->group ? voice->group->Rate : 1);
        }
    for (auto& [name, group] : groups)
        isPlaying |= group->MoveTo(stereo);
    float master = Gain(parameters.find(std::string_view(MasterVolume))->second.value);
    if (isSilent) { // nothing was playing, so sudden changes cause no click
        masterLevel = master;
        excess = 1;
    }
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        Approach(masterLevel, master);
        Approach(pauseLevel, isPaused ? 0 : 1);
        float left = stereo[i] * masterLevel + direct[i], right = stereo[i + 1] * masterLevel + direct[i + 1];
        excess = std::max({1.0f, excess * Recovery, std::abs(left), std::abs(right)});
        stereo[i] = left / excess * pauseLevel;
        stereo[i + 1] = right / excess * pauseLevel;
    }
    isSilent = !isPlaying;
    return isPlaying;
}

void Mixer::FollowClock(const Clock& clock) {
    if (std::exchange(lastFrame, clock.FrameNumber()) == clock.FrameNumber())
        return;
    std::vector<VoicePtr> over; // destroyed after unlocking, because freeing a long clip takes time
    bool isWaiting;
    {
        std::lock_guard lock(mutex);
        auto ended = std::ranges::partition(voices, [](auto& voice) { return !voice->ended; });
        std::ranges::move(ended, std::back_inserter(over));
        voices.erase(ended.begin(), ended.end());
        isWaiting = !isPaused && std::ranges::any_of(voices, [](auto& voice) { return !voice->Rests(); });
    }
    constexpr double longestStandstill = 1; // seconds to wait for the device; some devices open slowly
    if (deviceRenders.exchange(false) || !devicePresent)
        deviceStandsStill = 0;
    else if (isWaiting)
        deviceStandsStill += double(clock.UnscaledDeltaTime());
    if (devicePresent && deviceStandsStill < longestStandstill)
        return;
    unrendered = std::min(unrendered + double(clock.UnscaledDeltaTime()), 1.0);
    auto length = static_cast<std::size_t>(std::lround(unrendered * Frequency));
    unrendered -= static_cast<double>(length) / Frequency;
    for (Chunk silence; length > 0;) {
        auto pairs = std::min(length, ChunkLength);
        RenderAll(std::span(silence).first(2 * pairs));
        length -= pairs;
    }
}

} // namespace Engine
