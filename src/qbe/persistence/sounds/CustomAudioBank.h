#pragma once

#include "AudioUtils.h"
#include "qbe/files/Folders.h"

#include <map>

namespace Programming {

// The recordings of a project or a custom block. Samples are loaded when they are first needed. New recordings are
// written to the folder by the next `SaveAudioFiles`, if the folder has `SaveStrategy::NormalSave`.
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
    // `GetRawAudioClip` returns the whole recording, `GetAudioClip` only the part that is played. Both return a new
    // clip for each call, or null if the recording is missing or damaged.
    Engine::ClipPtr GetRawAudioClip(int index);
    Engine::ClipPtr GetAudioClip(int index) override;
    Recording GetAudioInfo(int index);

    // Adds the recording with the default number, which must be free.
    void AddAudioClip(Recording recording);
    // Adds a recording or replaces the one with this number. Does nothing if an audio file has already replaced the
    // recording (`SerializedAudioClip::isWaveFile`).
    void StoreAudioClip(int index, const Engine::ClipPtr& clip, float beginTime, float endTime,
                        std::optional<std::string> filterName);
    static Recording SerializeAudioClip(const Engine::ClipPtr& clip, float beginTime, float endTime,
                                        std::optional<std::string> filterName);

    void SaveAudioFiles();
    // Whether there are recordings that have not been saved yet.
    bool HasNewRecordings() const;
    // Copies the recordings that have not been saved yet.
    void CopyNewAudioFiles(IWriteableFolder& folder) const;
    // Uses another folder from now on. It must be a copy of the old one that also contains the new recordings.
    void MoveTo(Folder folder);
    void UnloadAudioFiles();

protected:
    // Throws for very old projects, which store recordings in another place.
    CustomAudioBank(Folder folder, Indices newIndices);

private:
    struct Entry {
        Recording recording; // null until it is loaded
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
