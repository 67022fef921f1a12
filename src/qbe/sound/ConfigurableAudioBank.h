#pragma once

#include "AudioPlaybackEngine.h"
#include "foundation/util/BoundedCache.h"
#include "qbe/files/Url.h"
#include "qbe/persistence/sounds/AudioUtils.h"

#include <map>

namespace Common {
class JsonMembers;
}

namespace Programming {

// The content of "soundbank.json", which lists the sounds in a folder. The number of a sound is `StartIndex` plus its
// key in `Sounds`.
struct PSoundBankConfig {
    int StartIndex = 0;
    std::map<std::string, std::string> Sounds;

    void Members(Common::JsonMembers& json);
};

// The sounds that programs can play. The user's own sounds replace packaged ones with the same number. A sound can have
// a file for each language. The most recently used sounds stay in memory.
class ConfigurableAudioBank final : public Engine::Trackable, public Common::IManager, public IAudioBank {
public:
    static constexpr const char* SoundBankConfigFileName = "soundbank.json";
    static constexpr std::size_t AudioCacheSize = 15;

    static Engine::Ref<ConfigurableAudioBank> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { ClearCache(); }
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    Engine::ClipPtr GetAudioClip(int index) override;
    std::vector<int> GetAudioClipIds() const override;

    // Finds out which sounds exist, and unloads all sounds. Called at the start and when the language has changed.
    void LoadAudioBanks();
    // Unloads all sounds. Called when a project is closed.
    void ClearCache();

private:
    std::map<int, Url> audioPaths; // the file of each sound, without the extension
    Common::BoundedCache<Url, Engine::ClipPtr> audioClipCache{AudioCacheSize, LoadForCache, EvictFromCache};

    static Engine::ClipPtr LoadForCache(const Url& location);
    static void EvictFromCache(const Engine::ClipPtr& clip);
};

// The interaction sounds: packaged sounds that the canvas plays when the user does something, such as "ui_undo".
class InteractionAudioBank {
public:
    // Returns null and logs an error if there is no such sound.
    static Engine::ClipPtr GetAudioClip(const std::string& name);
    // `index` is the position in the list of all interaction sounds. If it is too small or too large, the first or last
    // sound is returned.
    static Engine::ClipPtr GetAudioClip(int index);
    static std::vector<int> GetAudioClipIds();
    static void PlayNow(const std::string& name, AudioPlaybackCategory category = AudioPlaybackCategory::Block);
};

} // namespace Programming
