/*
 * Finds the sounds that programs and the canvas can play, and loads them when they are needed.
 * LoadAudioBanks reads the configuration in each sound folder and fills a map from sound numbers
 * to locations without an extension. GetAudioClip looks up a number there and gets the clip from a
 * bounded cache, which calls LoadSoundClip for a clip it does not hold. Interaction sounds take
 * another path: they are found by file name in one packaged folder and stay in a static map.
 */
#include "ConfigurableAudioBank.h"

#include "engine/core/EnumText.h"
#include "engine/core/Guard.h"
#include "engine/services/Culture.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"
#include "qbe/files/UrlUtil.h"

#include <numeric>

namespace Programming {

Engine::Ref<ConfigurableAudioBank> ConfigurableAudioBank::Instance;

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ConfigurableAudioBank");

enum class AudioFileType { Wav, Mp3, Ogg, Bin };
using Engine::ToText;
constexpr std::pair<AudioFileType, const char*> extensions[]{
    {AudioFileType::Wav, "wav"}, {AudioFileType::Mp3, "mp3"}, {AudioFileType::Bin, "bin"}, {AudioFileType::Ogg, "ogg"}};

Url PackagedSounds(std::string_view folder) {
    return UrlUtil::PlatformDependentPackagedAssetsPath()
        .Combine(UrlUtil::PackagedContentPrefix)
        .Combine(folder)
        .ForceToBeDirectory();
}

Engine::ClipPtr ReadAudioClip(AudioFileType type, const Url& url, std::string content) {
    auto name = std::filesystem::path(url.FileName()).stem().string();
    if (type != AudioFileType::Bin) {
        log.Info("Using audio clip file: ", url.Text(), " of type ", type);
        auto clip = std::make_shared<Engine::Clip>(Engine::DecodeClip(content));
        clip->name = name;
        return clip;
    }
    // The description of a binary recording lies beside it under the same name, so "hello.bin"
    // needs "hello.json". Without that file there is no clip.
    auto meta = url.Combine(Escaped(name) + ".json");
    if (!UrlUtil::FileExists(meta)) {
        log.Error("No audio meta found at: ", meta.Text());
        return nullptr;
    }
    auto recording = ConvertBinaryAudioToSerializedAudioClip(UrlUtil::ReadFile(meta), content);
    return recording ? AudioUtils::CropClip(AudioUtils::GetAudioClipFromSerializedClip(*recording), *recording, name)
                     : nullptr;
}

// Loads the sound with this name from the folder, or returns null. Errors are only logged, so that they do not affect
// other sounds.
Engine::ClipPtr TryLoad(const Url& folder, const std::string& name) {
    // The name must already be escaped, because it becomes part of a URL here.
    std::vector<std::pair<AudioFileType, Url>> candidates;
    for (auto& [type, extension] : extensions)
        candidates.emplace_back(type, folder.Combine(name + "." + extension));
    try {
        return UrlUtil::ReadAnyOfTheseFiles(candidates, ReadAudioClip);
    } catch (const std::exception& error) {
        log.Error("Could not read the sound ", folder.Text(), name, ": ", error.what());
        return nullptr;
    }
}

// Searches from the most specific folder to the most general one. With the culture "de-AT" and the
// language "de", the sound "hi" is looked for in "de-AT/", then in "de/", then in the folder
// itself. A file that cannot be read counts as missing, so the search goes on.
Engine::ClipPtr LoadSoundClip(const Url& location) {
    log.Verbose("LoadSoundClip: ", location.Text());
    auto folder = location.Combine("./");
    auto name = Escaped(location.FileName());
    auto& culture = Engine::Culture::Current();
    for (auto& language : {culture.name, culture.language})
        if (auto clip = TryLoad(folder.Combine(language + "/"), name))
            return clip;
    return TryLoad(folder, name);
}

std::vector<std::string> InteractionSounds() {
    std::vector<std::string> names;
    for (auto& file : UrlUtil::ListFiles(PackagedSounds("InteractionSounds")))
        names.push_back(std::filesystem::path(file.FileName()).stem().string());
    return names;
}

int LoadSoundBank(const Url& folder, std::string_view text, std::map<int, Url>& audioPaths) {
    // The whole text is parsed before the first sound is stored, so bad JSON leaves audioPaths as
    // it was.
    auto config = Common::DeserializeJson<PSoundBankConfig>(text);
    int count = 0;
    for (auto& [key, sound] : config.Sounds) {
        auto number = Engine::ParseInteger(key);
        auto name = std::filesystem::path(sound).stem().string();
        // The comparison rejects names that contain a folder: "bark.wav" gives "bark" on both
        // sides, but "dogs/bark.wav" gives "bark" and "dogs/bark". A bad entry is skipped without
        // affecting the others.
        if (!number || name.empty() || name != std::filesystem::path(sound).replace_extension()) {
            log.Error("The sound bank at ", folder.Text(), " has no sound ", key, ": ", sound);
            continue;
        }
        // A start index of 1000 and the key "5" give the number 1005. The sum is formed as a
        // double, because adding two large integers could overflow. If the number is already
        // taken, the later sound replaces the earlier one.
        audioPaths.insert_or_assign(Engine::Saturate(double(config.StartIndex) + double(*number)),
                                    folder.Combine(Escaped(name)));
        ++count;
    }
    return count;
}

void LoadSoundBanks(const Url& root, std::map<int, Url>& audioPaths) {
    std::map<Url, Url> files;
    for (auto& folder : UrlUtil::ListDirectories(root))
        files.emplace(folder, folder.Combine(ConfigurableAudioBank::SoundBankConfigFileName));
    std::map<Url, std::string> errors;
    int count = 0;
    for (auto& [folder, text] : UrlUtil::ReadTextFiles(files, errors)) {
        // A folder without a readable configuration is skipped, so that the other banks still
        // load.
        if (!text) {
            log.Error("Could not read sound bank config for '", folder.Text(), "': ", errors[folder]);
            continue;
        }
        try {
            int sounds = LoadSoundBank(folder, *text, audioPaths);
            log.Info("Loaded sound bank at ", folder.Text(), " with ", sounds, " sounds");
            ++count;
        } catch (const std::exception& error) {
            log.Error("Could not load sound bank at ", folder.Text(), ": bad JSON: ", error.what());
        }
    }
    log.Info("Loaded ", count, " sound banks from ", root.Text());
}

} // namespace

void PSoundBankConfig::Members(Common::JsonMembers& json) {
    json.Required("StartIndex", StartIndex);
    json.Required("Sounds", Sounds);
}

void ConfigurableAudioBank::Initialize(const Common::ManagerBundle*) {
    LoadAudioBanks();
    // Set after loading, so that whoever finds the new instance also finds its list of sounds
    // filled.
    Instance = this;
}

void ConfigurableAudioBank::LoadAudioBanks() {
    // Clips are cached by location, and after a change of language the same location can lead to a
    // different file. The old clips therefore have to go too.
    audioClipCache.Dispose();
    audioPaths.clear();
    // The order matters: the user's folder comes last, so its sounds replace packaged ones. Each
    // root has its own guard, so a failure in the first does not keep the second from loading.
    for (auto& root : {PackagedSounds("SoundLibrary"), UrlUtil::DocFolderUrl().Combine("SoundLibrary/")})
        Engine::Guard("ConfigurableAudioBank.LoadAudioBanks", [&] { LoadSoundBanks(root, audioPaths); });
}

void ConfigurableAudioBank::ClearCache() {
    log.Debug("Cleanup AudioBank");
    // The list of locations stays, so sounds can still be requested afterwards and are then loaded
    // again.
    audioClipCache.Dispose();
}

Engine::ClipPtr ConfigurableAudioBank::GetAudioClip(int index) {
    auto path = audioPaths.find(index);
    return path == audioPaths.end() ? nullptr : audioClipCache.Lookup(path->second);
}

std::vector<int> ConfigurableAudioBank::GetAudioClipIds() const {
    std::vector<int> ids;
    for (auto& [id, path] : audioPaths)
        ids.push_back(id);
    return ids;
}

Engine::ClipPtr ConfigurableAudioBank::LoadForCache(const Url& location) {
    log.Verbose("Sound cache: loading ", location.Text());
    return LoadSoundClip(location);
}

void ConfigurableAudioBank::EvictFromCache(const Engine::ClipPtr& clip) {
    // The clip is null if loading had failed.
    if (clip)
        log.Verbose("Sound cache: evicting ", clip->name);
}

Engine::ClipPtr InteractionAudioBank::GetAudioClip(const std::string& name) {
    static std::map<std::string, Engine::ClipPtr> clips;
    // A failed load stays in the map as null. The file is therefore tried only once, while the
    // error is logged at each request.
    auto [known, isNew] = clips.try_emplace(name);
    if (isNew && !name.empty())
        known->second = TryLoad(PackagedSounds("InteractionSounds"), Escaped(name));
    if (!known->second)
        log.Error("No audioclip found with the name: ", name);
    return known->second;
}

Engine::ClipPtr InteractionAudioBank::GetAudioClip(int index) {
    auto names = InteractionSounds();
    // Negative numbers are raised to 0 before the conversion to an unsigned type, which would turn
    // -1 into a huge number and select the last sound. With three sounds, -1 gives position 0 and
    // 7 gives position 2.
    return names.empty() ? nullptr : GetAudioClip(names[std::min<std::size_t>(std::max(index, 0), names.size() - 1)]);
}

std::vector<int> InteractionAudioBank::GetAudioClipIds() {
    // The ids are positions in the current listing of the folder, which GetAudioClip(int) reads
    // anew. They match only while that listing stays the same.
    std::vector<int> ids(InteractionSounds().size());
    std::iota(ids.begin(), ids.end(), 0);
    return ids;
}

void InteractionAudioBank::PlayNow(const std::string& name, AudioPlaybackCategory category) {
    // The engine is checked first, so no clip is loaded when nothing could play it.
    if (auto engine = AudioPlaybackEngine::Instance.Get())
        if (auto clip = GetAudioClip(name))
            engine->PlayAudioClip({.audioClip = std::move(clip), .Category = category});
}

} // namespace Programming
