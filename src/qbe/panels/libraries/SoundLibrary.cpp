/*
 * Offers the packaged sounds as a library for the picker and finds the picture that belongs to a
 * sound number. `Initialize` only prepares the access to the folder; the first call of
 * `SoundBigLibrary` reads all the banks, and `GetIconForIndex` searches the result. The number of
 * a sound links these parts: it is computed while a bank is read, stored in the item, and used
 * again for playback and for the search.
 */
#include "SoundLibrary.h"

#include "LibraryFolder.h"
#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/sound/ConfigurableAudioBank.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.SoundLibrary");

namespace {

class SoundBigLibItem final : public FolderBigLibItem {
public:
    const int SoundIndex;

    SoundBigLibItem(LibraryAccess access, const std::string& category, const std::string& name, int index)
        : FolderBigLibItem(std::move(access), category, name), SoundIndex(index) {}

    bool HasPreview() const override { return true; }
    void PreviewAction(std::function<void()> onPreviewComplete) override {
        currentAudioJob = AudioPlaybackEngine::Instance->PlayAudioClip(
            {.audioClip = ConfigurableAudioBank::Instance->GetAudioClip(SoundIndex),
             .OnDonePlayingSounds = std::move(onPreviewComplete),
             .Category = AudioPlaybackCategory::Preview,
             .muteOtherAudioClips = true});
    }
    void InterruptPreview() override {
        // Empties the field before stopping the job, so that a second interruption finds nothing
        // to stop.
        if (auto job = std::exchange(currentAudioJob, nullptr))
            job->StopPlayback(false);
    }

private:
    AudioJobPtr currentAudioJob;
};

class SoundBigLib final : public ITypedBigLib<int> {
public:
    explicit SoundBigLib(const LibraryAccess& access)
        : categories(ReadCategories(access, [&](auto& category) { return ReadItems(access, category); })) {}

    const BigLibCategories& Categories() const override { return categories; }
    int ValueForItem(const IBigLibItem& item) const override {
        if (auto sound = dynamic_cast<const SoundBigLibItem*>(&item))
            return sound->SoundIndex;
        logger.Error("IBigLibItem is not a SoundBigLibItem");
        return std::numeric_limits<int>::min();
    }

private:
    // Static because it runs while `categories` is still being constructed, so it must not use the
    // object.
    static BigLibItems ReadItems(const LibraryAccess& access, const std::string& category) {
        auto bank = access->LoadJson<PSoundBankConfig>(category + "/" + ConfigurableAudioBank::SoundBankConfigFileName);
        // The map sorts the sounds by number, whatever the order of the keys in the file. If two
        // keys give the same number, the later one replaces the earlier.
        std::map<int, std::shared_ptr<IBigLibItem>> sounds;
        for (auto& [key, name] : bank.value_or(PSoundBankConfig()).Sounds)
            if (auto number = Engine::ParseInteger(key)) {
                // With a `StartIndex` of 100, the key "3" becomes sound 103. The sum is computed
                // in `double` because adding two large integers could overflow. Keys that are not
                // integers are left out.
                int index = Engine::Saturate(double(bank->StartIndex) + double(*number));
                sounds[index] = std::make_shared<SoundBigLibItem>(access, category, name, index);
            }
        BigLibItems items;
        for (auto& [index, item] : sounds)
            items.push_back(item);
        return items;
    }

    BigLibCategories categories;
};

} // namespace

void SoundLibrary::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    libraryAccess = std::make_shared<UrlLibraryAccess>(UrlUtil::PlatformDependentPackagedAssetsPath()
                                                           .Combine(UrlUtil::PackagedContentPrefix)
                                                           .Combine("SoundLibrary/"));
    // Forces the next `SoundBigLibrary` call to read the folder again through the new access
    // object.
    library = nullptr;
    CanvasLinks::Current().SoundIcon = [self = Instance](int index) {
        return self ? self->GetIconForIndex(index) : FallbackGraphics::UnknownSprite;
    };
}

std::shared_ptr<const ITypedBigLib<int>> SoundLibrary::SoundBigLibrary() {
    if (!library)
        library = std::make_shared<SoundBigLib>(libraryAccess);
    return library;
}

// The loop's call to `SoundBigLibrary` also ensures that `library` is set before the body uses it.
// The first match wins if two categories contain the same number.
Engine::SpritePtr SoundLibrary::GetIconForIndex(int index) {
    for (auto& category : SoundBigLibrary()->Categories())
        for (auto& item : category->Items())
            if (library->ValueForItem(*item) == index)
                return libraryAccess->Load(item->ItemID());
    return FallbackGraphics::UnknownSprite;
}

} // namespace Programming
