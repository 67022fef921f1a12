#pragma once

#include "AudioUtils.h"
#include "qbe/files/Folders.h"

#include <map>

namespace Programming {

// What was recorded in a project or a user-made block. Samples are read when they are first asked for; new recordings
// reach the folder with the next `SaveAudioFiles`, if that is saved in place.
class CustomAudioBank : public IAudioBank {
public:
    static constexpr const char* AudioSubfolder = "RecordedAudio";
    struct Indices {
        int Default, Min, Max;
    };
    using Folder = std::shared_ptr<IInspectableReadableFolder>;
    using Recording = std::shared_ptr<const SerializedAudioClip>;

    int DefaultSoundIndex() const { return indices.Default; }
    int MinSoundIndex() const { return indices.Min; }
    int MaxSoundIndex() const { return indices.Max; }

    std::vector<int> GetAudioClipIds() const override;
    // As it was recorded, and only what is played of it; none when there is no whole recording. Each call gives a new
    // clip.
    Engine::ClipPtr GetRawAudioClip(int index);
    Engine::ClipPtr GetAudioClip(int index) override;
    Recording GetAudioInfo(int index);

    // Puts the recording in the default place, which must be free.
    void AddAudioClip(Recording recording);
    // Takes the place of another recording, but not of an audio file.
    void StoreAudioClip(int index, const Engine::ClipPtr& clip, float beginTime, float endTime,
                        std::optional<std::string> filterName);
    static Recording SerializeAudioClip(const Engine::ClipPtr& clip, float beginTime, float endTime,
                                        std::optional<std::string> filterName);

    void SaveAudioFiles();
    // Since the last save.
    bool HasNewRecordings() const;
    // What was recorded since the last save.
    void CopyNewAudioFiles(IWriteableFolder& folder) const;
    // From now on the bank reads and saves in a copy of its folder that has the new recordings, too.
    void MoveTo(Folder folder);
    void UnloadAudioFiles();

protected:
    // Fails for the layout of very old projects.
    CustomAudioBank(Folder folder, Indices newIndices);

private:
    struct Entry {
        Recording recording; // once it was read
        bool isStored = true;
    };

    const Indices indices;
    Folder baseFolder;
    std::map<int, Entry> audioClips;
};

class ProjectAudioBank final : public CustomAudioBank {
public:
    explicit ProjectAudioBank(Folder folder) : CustomAudioBank(std::move(folder), {-1, -999, -1}) {}
};

class CompositeBlockAudioBank final : public CustomAudioBank {
public:
    static constexpr Indices Range{-1000, -2000, -1000};
    explicit CompositeBlockAudioBank(Folder folder) : CustomAudioBank(std::move(folder), Range) {}
};

} // namespace Programming
