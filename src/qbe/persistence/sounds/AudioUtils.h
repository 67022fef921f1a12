#pragma once

#include "engine/sound/Clip.h"
#include "qbe/records/SerializedAudioClip.h"

namespace Programming {

// Sounds by number.
class IAudioBank {
public:
    virtual ~IAudioBank() = default;
    // None for a number that it does not know.
    virtual Engine::ClipPtr GetAudioClip(int index) = 0;
    virtual std::vector<int> GetAudioClipIds() const = 0;
};

namespace AudioUtils {

inline constexpr const char* UserRecordedSoundName = "CustomSound";

Engine::ClipPtr GetAudioClipFromSerializedClip(const SerializedAudioClip& recording);
// What is played of the recording, at least a hundredth of a second. An audio file is played whole: its clip comes
// back as it is.
Engine::ClipPtr CropClip(const Engine::ClipPtr& rawClip, const SerializedAudioClip& recording,
                         std::string name = UserRecordedSoundName);
void AmplifySound(Engine::Clip& clip, float amplification);

} // namespace AudioUtils

} // namespace Programming
