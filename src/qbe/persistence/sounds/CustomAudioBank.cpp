/*
 * Keeps a map from sound numbers to recordings, which is filled in two steps. The constructor only
 * registers the numbers it finds as folder names, and `GetAudioInfo` loads a recording on first
 * use and keeps it for the clip getters. New recordings enter the same map with `isStored` false,
 * until a save or a move to a folder with normal saving marks them as stored.
 */
#include "CustomAudioBank.h"

#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"
#include "qbe/records/PProject.h"

#include <filesystem>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.CustomAudioBank");

CustomAudioBank::CustomAudioBank(Folder folder, Indices newIndices)
    : indices(newIndices), baseFolder(std::move(folder)) {
    if (baseFolder->FileExists("audioMeta.json"))
        throw std::runtime_error("loading recorded audio from program root folder is no longer supported");
    for (auto& path : baseFolder->GetSubdirectories(AudioSubfolder).value_or(std::vector<std::string>())) {
        // The file name of a path that ends in a slash is empty, so the slash is removed first.
        auto name = std::filesystem::path(path.ends_with('/') ? path.substr(0, path.size() - 1) : path).filename();
        auto index = Engine::Saturate(static_cast<double>(Engine::ParseInteger(name.string()).value_or(0)));
        // Accepts a name only if it is written exactly as `GetAudioInfo` will write it when it
        // builds the path from the number. "007" gives 7 and is refused, and "abc" falls back to
        // 0, which does not match either.
        if (name != std::to_string(index))
            log.Error("Invalid folder name on audio folder: ", name.string());
        else if (!baseFolder->GetFilesInDirectory(path).value_or(std::vector<std::string>()).empty())
            audioClips.try_emplace(index);
    }
}

std::vector<int> CustomAudioBank::GetAudioClipIds() const {
    std::vector<int> ids;
    for (auto& [index, entry] : audioClips)
        ids.push_back(index);
    return ids;
}

CustomAudioBank::Recording CustomAudioBank::GetAudioInfo(int index) {
    auto found = audioClips.find(index);
    if (found == audioClips.end())
        return nullptr;
    if (found->second.recording)
        return found->second.recording;
    auto path = std::string(AudioSubfolder) + "/" + std::to_string(index);
    try {
        if (auto recording = LoadRecordedSound(*baseFolder, path))
            return found->second.recording = recording;
    } catch (...) {
        log.Error("Could not read the recording in ", path, ": ", Engine::Describe(std::current_exception()));
    }
    // Forgets a recording that cannot be loaded, so it is not tried again and its number
    // disappears from `GetAudioClipIds`. Because of this, a loop over `audioClips` must not call
    // this method.
    audioClips.erase(found);
    return nullptr;
}

Engine::ClipPtr CustomAudioBank::GetRawAudioClip(int index) {
    auto recording = GetAudioInfo(index);
    return recording ? AudioUtils::GetAudioClipFromSerializedClip(*recording) : nullptr;
}

Engine::ClipPtr CustomAudioBank::GetAudioClip(int index) {
    auto recording = GetAudioInfo(index);
    // `GetRawAudioClip` looks the recording up again, but finds the one that was just kept, so
    // nothing is read twice.
    return recording ? AudioUtils::CropClip(GetRawAudioClip(index), *recording) : nullptr;
}

void CustomAudioBank::AddAudioClip(Recording recording) {
    if (recording && !audioClips.try_emplace(indices.Default, Entry{recording, false}).second)
        throw std::invalid_argument("There is a recording " + std::to_string(indices.Default) + " already");
}

void CustomAudioBank::StoreAudioClip(int index, const Engine::ClipPtr& clip, float beginTime, float endTime,
                                     std::optional<std::string> filterName) {
    // Loads the old recording, because only its content tells whether an audio file has replaced
    // it. If it is damaged, it is dropped here and the new one takes its number.
    auto old = GetAudioInfo(index);
    if (clip && !(old && old->isWaveFile))
        audioClips[index] = {SerializeAudioClip(clip, beginTime, endTime, std::move(filterName)), false};
}

CustomAudioBank::Recording CustomAudioBank::SerializeAudioClip(const Engine::ClipPtr& clip, float beginTime,
                                                               float endTime, std::optional<std::string> filterName) {
    if (!clip)
        return nullptr;
    return std::make_shared<SerializedAudioClip>(SerializedAudioClip{.creationDate = SortableTime(),
                                                                     .Samples = clip->samples,
                                                                     .Frequency = clip->frequency,
                                                                     .Channels = clip->channels,
                                                                     .ClipBeginTime = beginTime,
                                                                     .ClipEndTime = endTime,
                                                                     .FilterName = std::move(filterName)});
}

void CustomAudioBank::SaveAudioFiles() {
    auto folder = dynamic_cast<IWriteableFolder*>(baseFolder.get());
    if (!folder || folder->SaveStrategy() != SaveStrategy::NormalSave)
        return;
    folder->EnsureFolderExists(AudioSubfolder);
    CopyNewAudioFiles(*folder);
    // Marks the recordings as stored only after all have been written. If writing throws, they
    // still count as new and the next save tries them again.
    MoveTo(baseFolder);
}

bool CustomAudioBank::HasNewRecordings() const {
    return std::ranges::any_of(audioClips, [](auto& clip) { return !clip.second.isStored; });
}

void CustomAudioBank::MoveTo(Folder folder) {
    auto writeable = dynamic_cast<IWriteableFolder*>(folder.get());
    // For any other folder the flags stay as they are, so `HasNewRecordings` still reports what
    // has not been saved.
    if (writeable && writeable->SaveStrategy() == SaveStrategy::NormalSave)
        for (auto& [index, entry] : audioClips)
            entry.isStored = true;
    baseFolder = std::move(folder);
}

void CustomAudioBank::CopyNewAudioFiles(IWriteableFolder& folder) const {
    // An entry that is not stored always has a recording: `AddAudioClip` and `StoreAudioClip`
    // ignore null, and the entries from the constructor start as stored. The pointer is therefore
    // used without a check.
    for (auto& [index, entry] : audioClips)
        if (!entry.isStored && !entry.recording->isWaveFile)
            SaveRecordedSound(folder, entry.recording.get(), std::string(AudioSubfolder) + "/" + std::to_string(index));
}

// Also discards recordings that were not saved. Later lookups find an empty map and return null
// before they would need the folder.
void CustomAudioBank::UnloadAudioFiles() {
    audioClips.clear();
    baseFolder.reset();
}

} // namespace Programming
