/*
 * Loads and saves recorded sounds. `LoadRecordedSound` first looks for an audio file and decodes
 * it, and otherwise combines the description in "audioMeta.json" with the raw samples.
 * `SaveRecordedSound` writes these two files, never an audio file. The samples go to disk as the
 * bytes of the floats in memory, so loading and saving must agree on type and byte order.
 */
#include "SerializedAudioClip.h"

#include "engine/core/Numbers.h"
#include "engine/sound/Clip.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"
#include "qbe/files/Folders.h"

#include <bit>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.PersistenceManager");

namespace {

static_assert(std::endian::native == std::endian::little, "samples are stored as they lie in memory");

#if defined(__ANDROID__) || defined(__ENVIRONMENT_IPHONE_OS_VERSION_MIN_REQUIRED__)
constexpr bool isMobile = true;
#else
constexpr bool isMobile = false;
#endif

bool IsAllowedAudioFileExtension(const std::string& extension) {
    auto lower = Engine::ToLowerAscii(extension);
    // The comparison ignores case, so ".WAV" is accepted too. Files ending in ".mp3" count only on
    // Android and iOS, and are passed over elsewhere.
    return lower == ".wav" || lower == ".ogg" || (isMobile && lower == ".mp3");
}

std::string NameIn(std::string_view subFolder, const char* file) {
    return (std::filesystem::path(subFolder) / file).string();
}

// Returns the first match in the order of the folder's listing, so with several audio files that
// order decides. A listing that is nullopt counts as empty.
std::optional<std::string> FindAudioFile(const IInspectableReadableFolder& folder, std::string_view subFolder) {
    for (auto& file : folder.GetFilesInDirectory(subFolder).value_or(std::vector<std::string>()))
        if (IsAllowedAudioFileExtension(std::filesystem::path(file).extension().string()))
            return file;
    return std::nullopt;
}

std::shared_ptr<SerializedAudioClip> Create(Engine::Clip clip) {
    auto recording = std::make_shared<SerializedAudioClip>();
    // The length is taken before the samples are moved out of the clip. As `ClipBeginTime` stays
    // 0, the whole clip is played.
    recording->ClipEndTime = clip.Seconds();
    recording->Samples = std::move(clip.samples);
    recording->Frequency = clip.frequency;
    recording->Channels = clip.channels;
    recording->isWaveFile = true;
    return recording;
}

} // namespace

// Leaves out `Samples`, which have their own file, and `isWaveFile`, which keeps its initial false
// in a recording read from JSON.
void SerializedAudioClip::Members(Common::JsonMembers& json) {
    json("creationDate", creationDate);
    json("Frequency", Frequency);
    json("Channels", Channels);
    json("ClipBeginTime", ClipBeginTime);
    json("ClipEndTime", ClipEndTime);
    json("FilterName", FilterName);
}

// The number of samples counts all channels together: one second in stereo at 44100 gives 88200.
std::string ToText(const SerializedAudioClip& recording) {
    return "[SerializedAudioClip]: Frequency: " + std::to_string(recording.Frequency) +
           " Channels: " + std::to_string(recording.Channels) +
           " Number of Samples: " + std::to_string(recording.Samples.size()) +
           " isWave: " + (recording.isWaveFile ? "True" : "False") +
           " ClipBeginTime: " + Engine::ShortestText(recording.ClipBeginTime) +
           " ClipEndTime: " + Engine::ShortestText(recording.ClipEndTime);
}

std::shared_ptr<SerializedAudioClip> ConvertBinaryAudioToSerializedAudioClip(std::string_view audioMetaJson,
                                                                             std::string_view rawAudioBytes) {
    auto recording = std::make_shared<SerializedAudioClip>(Common::DeserializeJson<SerializedAudioClip>(audioMetaJson));
    // This comes before the check of the samples, so an unusable description gives null even if
    // the samples are damaged as well.
    if (recording->Frequency < 1 || recording->Channels < 1)
        return nullptr;
    // A float has 4 bytes: 12 bytes give 3 samples, while 10 bytes would leave half a sample over
    // and throw.
    if (rawAudioBytes.size() % sizeof(float) != 0)
        throw std::runtime_error("The samples of a recording end in the middle of one");
    auto first = reinterpret_cast<const float*>(rawAudioBytes.data());
    recording->Samples.assign(first, first + rawAudioBytes.size() / sizeof(float));
    return recording;
}

bool UserRecordedJsonExists(const IInspectableReadableFolder& folder, std::string_view subFolder) {
    return folder.FileExists(NameIn(subFolder, "audioMeta.json"));
}

std::shared_ptr<SerializedAudioClip> LoadRecordedSound(const IInspectableReadableFolder& folder,
                                                       std::string_view subFolder) {
    // An audio file wins over a recording in the same folder. Its name is used as the listing
    // returned it, without adding `subFolder` again.
    if (auto file = FindAudioFile(folder, subFolder))
        return Create(Engine::DecodeClip(*folder.LoadBinaryData(*file, Required::Yes)));

    auto samples = NameIn(subFolder, "audioSamples.bytes"), oldSamples = NameIn(subFolder, "audioSamples.bin");
    // The old name is used only if the new one is missing, so a recording that was saved again is
    // read from its new file even if the old one is still there.
    if (!folder.FileExists(samples) && folder.FileExists(oldSamples)) {
        log.Warn("Loading audio clip from old path: ", oldSamples);
        samples = oldSamples;
    }
    // Both files are needed, because the samples alone tell neither their frequency nor their
    // number of channels.
    if (!folder.FileExists(samples) || !UserRecordedJsonExists(folder, subFolder))
        return nullptr;
    auto meta = folder.LoadText(NameIn(subFolder, "audioMeta.json"), Required::Yes);
    return meta ? ConvertBinaryAudioToSerializedAudioClip(*meta, *folder.LoadBinaryData(samples, Required::Yes))
                : nullptr;
}

void SaveRecordedSound(IWriteableFolder& folder, const SerializedAudioClip* recording, std::string_view subFolder) {
    if (!recording || folder.SaveStrategy() != SaveStrategy::NormalSave)
        return;
    // The description is turned into text before anything is written, so an exception here leaves
    // the folder as it was.
    auto meta = Common::SerializeToJson(*recording);
    // An empty `subFolder` stands for the folder itself, so there is nothing to create.
    if (!subFolder.empty())
        folder.EnsureFolderExists(subFolder);
    // The samples need the most space, so they are written first. If the disk is too full for them, an exception is
    // thrown here, and both files of an older recording remain unchanged.
    auto& samples = recording->Samples;
    folder.SaveBinaryData(NameIn(subFolder, "audioSamples.bytes"),
                          {reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(float)});
    // If a first save stops before this line, the samples have no description, and
    // `LoadRecordedSound` returns null for them.
    folder.SaveText(NameIn(subFolder, "audioMeta.json"), meta);
}

} // namespace Programming
