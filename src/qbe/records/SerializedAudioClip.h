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

// A sound that the user recorded, or an audio file in its place. Stored as "audioMeta.json" and the bare samples.
struct SerializedAudioClip {
    std::optional<std::string> creationDate;
    std::vector<float> Samples; // channels interleaved
    int Frequency = 0;          // samples a second in each channel
    int Channels = 0;
    float ClipBeginTime = 0, ClipEndTime = 0; // what is played of it, in seconds
    std::optional<std::string> FilterName;
    bool isWaveFile = false; // an audio file, which is never written

    void Members(Common::JsonMembers& json);
};

std::string ToText(const SerializedAudioClip& recording);

// None when the text describes no sound; fails when either is damaged.
std::shared_ptr<SerializedAudioClip> ConvertBinaryAudioToSerializedAudioClip(std::string_view audioMetaJson,
                                                                             std::string_view rawAudioBytes);

bool UserRecordedJsonExists(const IInspectableReadableFolder& folder, std::string_view subFolder);
// None when there is no whole recording.
std::shared_ptr<SerializedAudioClip> LoadRecordedSound(const IInspectableReadableFolder& folder,
                                                       std::string_view subFolder);
// Writes only into folders that are saved in place.
void SaveRecordedSound(IWriteableFolder& folder, const SerializedAudioClip* recording, std::string_view subFolder);

} // namespace Programming
