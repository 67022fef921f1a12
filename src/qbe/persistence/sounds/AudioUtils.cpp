/*
 * Turns stored recordings into clips, cuts them to the part between two times, and scales their
 * volume. Each clip that is built here gets its own samples, so `AmplifySound`, which works in
 * place, does not alter the stored recording.
 */
#include "AudioUtils.h"

#include "engine/core/Numbers.h"

#include <algorithm>

namespace Programming::AudioUtils {

Engine::ClipPtr GetAudioClipFromSerializedClip(const SerializedAudioClip& recording) {
    return std::make_shared<Engine::Clip>(Engine::Clip{.name = "UserClip",
                                                       .frequency = recording.Frequency,
                                                       .channels = recording.Channels,
                                                       .samples = recording.Samples});
}

Engine::ClipPtr CropClip(const Engine::ClipPtr& rawClip, const SerializedAudioClip& recording, std::string name) {
    if (recording.isWaveFile)
        return rawClip;
    constexpr float shortest = 0.01f;
    auto seconds = std::max(recording.ClipEndTime - recording.ClipBeginTime, shortest);
    // Converts a time to an offset into the samples. Rounds to whole frames before multiplying by
    // the channels, so that a cut never separates the channels of one frame. At 44100 Hz in
    // stereo, 0.5 seconds gives frame 22050 and offset 44100.
    auto samplesIn = [&](float time) {
        auto frames = Engine::RoundHalfToEven<std::int64_t>(static_cast<double>(time) * rawClip->frequency);
        auto all = std::ssize(rawClip->samples) / rawClip->channels;
        return std::clamp<std::int64_t>(frames, 0, all) * rawClip->channels;
    };
    auto begin = rawClip->samples.begin() + samplesIn(recording.ClipBeginTime);
    // Limits the length to the samples after the start. A start at or past the end gives an empty
    // clip.
    auto end = begin + std::min<std::ptrdiff_t>(samplesIn(seconds), rawClip->samples.end() - begin);
    return std::make_shared<Engine::Clip>(Engine::Clip{.name = std::move(name),
                                                       .frequency = rawClip->frequency,
                                                       .channels = rawClip->channels,
                                                       .samples = {begin, end}});
}

void AmplifySound(Engine::Clip& clip, float amplification) {
    for (auto& sample : clip.samples)
        sample *= amplification;
}

} // namespace Programming::AudioUtils
