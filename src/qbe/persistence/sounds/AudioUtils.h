#pragma once

#include "engine/sound/Clip.h"
#include "qbe/records/SerializedAudioClip.h"

namespace Programming {

// A collection of sounds. Programs refer to each sound by its number.
class IAudioBank {
public:
    virtual ~IAudioBank() = default;
    // Returns null if the number is unknown.
    virtual Engine::ClipPtr GetAudioClip(int index) = 0;
    virtual std::vector<int> GetAudioClipIds() const = 0;
};

namespace AudioUtils {

inline constexpr const char* UserRecordedSoundName = "CustomSound";

Engine::ClipPtr GetAudioClipFromSerializedClip(const SerializedAudioClip& recording);
// Returns the part of the recording that the user has kept. If an audio file has replaced the recording (`isWaveFile`),
// returns the whole clip.
Engine::ClipPtr CropClip(const Engine::ClipPtr& rawClip, const SerializedAudioClip& recording,
                         std::string name = UserRecordedSoundName);
void AmplifySound(Engine::Clip& clip, float amplification);

} // namespace AudioUtils

} // namespace Programming
