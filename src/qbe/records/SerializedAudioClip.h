#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Common {
class JsonMembers;
}

namespace Programming {

class IInspectableReadableFolder;
class IWriteableFolder;

// A sound that the user has recorded. It is stored as "audioMeta.json" and a file with the raw samples. If the same
// folder contains an audio file, such as "sound.wav", the content of the audio file is used instead.
struct SerializedAudioClip {
    std::optional<std::string> creationDate;
    std::vector<float> Samples; // channels interleaved
    int Frequency = 0;          // samples a second in each channel
    int Channels = 0;
    float ClipBeginTime = 0, ClipEndTime = 0; // the part that is played, in seconds
    std::optional<std::string> FilterName;
    bool isWaveFile = false; // read from an audio file, so it is never saved

    void Members(Common::JsonMembers& json);
};

std::string ToText(const SerializedAudioClip& recording);

// Creates a recording from the contents of its two files. Returns null if `audioMetaJson` does not describe a sound.
// Throws if the content of a file is damaged.
std::shared_ptr<SerializedAudioClip> ConvertBinaryAudioToSerializedAudioClip(std::string_view audioMetaJson,
                                                                             std::string_view rawAudioBytes);

bool UserRecordedJsonExists(const IInspectableReadableFolder& folder, std::string_view subFolder);
// Returns null if the recording is missing or incomplete.
std::shared_ptr<SerializedAudioClip> LoadRecordedSound(const IInspectableReadableFolder& folder,
                                                       std::string_view subFolder);
// Saves the recording in `subFolder`, but only if the folder may be changed (`SaveStrategy::NormalSave`).
void SaveRecordedSound(IWriteableFolder& folder, const SerializedAudioClip* recording, std::string_view subFolder);

} // namespace Programming
