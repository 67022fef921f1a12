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

// What a folder of sounds holds: names by number, counted from its first one.
struct PSoundBankConfig {
    int StartIndex = 0;
    std::map<std::string, std::string> Sounds;

    void Members(Common::JsonMembers& json);
};

// The sounds that programs can play: the packaged ones, and those of the user, which come before them. A sound can
// have a file for each language. The last ones stay in memory.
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

    // Called again when the language has changed.
    void LoadAudioBanks();
    // Called when a project is closed.
    void ClearCache();

private:
    std::map<int, Url> audioPaths; // without the files' extensions
    Common::BoundedCache<Url, Engine::ClipPtr> audioClipCache{AudioCacheSize, LoadForCache, EvictFromCache};

    static Engine::ClipPtr LoadForCache(const Url& location);
    static void EvictFromCache(const Engine::ClipPtr& clip);
};

// The sounds of the canvas itself, by name.
class InteractionAudioBank {
public:
    // None, and an error in the log, when there is no such sound.
    static Engine::ClipPtr GetAudioClip(const std::string& name);
    // The number is a sound's place among them all; one outside gives the first or the last.
    static Engine::ClipPtr GetAudioClip(int index);
    static std::vector<int> GetAudioClipIds();
    static void PlayNow(const std::string& name, AudioPlaybackCategory category = AudioPlaybackCategory::Block);
};

} // namespace Programming
