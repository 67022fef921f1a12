/*
 * Provides icons from a library folder. `Initialize` chooses the folder and hands out functions
 * through `CanvasLinks` and `ProjectLinks`, by which other code gets icons or random names. Single
 * icons are loaded by their ID, while the catalogue of all categories is read only when it is
 * first asked for. Both go through the same `libraryAccess`.
 */
#include "IconLibrary.h"

#include "LibraryFolder.h"
#include "engine/draw/Assets.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/views/CanvasLinks.h"

#include <random>

namespace Programming {

static Logger::ILog& logger = Logger::LogManager::GetLogger("Programming.IconLibrary");

namespace {

struct PIconCategory {
    std::vector<std::string> items;

    void Members(Common::JsonMembers& json) { json.Required("items", items); }
};

class IconBigLib final : public IBigLib {
public:
    explicit IconBigLib(const LibraryAccess& access)
        : categories(ReadCategories(access, [&](auto& category) { return ReadItems(access, category); })) {}

    const BigLibCategories& Categories() const override { return categories; }

private:
    static BigLibItems ReadItems(const LibraryAccess& access, const std::string& category) {
        auto index = access->LoadJson<PIconCategory>(category + "/category.json");
        // A category without an index is an error, whereas an index that lists no items gives an
        // empty category.
        if (!index)
            throw std::runtime_error("it has no index");
        BigLibItems items;
        for (auto& name : index->items)
            items.push_back(std::make_shared<FolderBigLibItem>(access, category, name));
        return items;
    }

    BigLibCategories categories;
};

Url ChooseFolder() {
    // A library in the documents folder replaces the packaged one as a whole, but only if it
    // contains `library.json`.
    auto custom = UrlUtil::DocFolderUrl().Combine("IconLibrary/");
    if (!UrlUtil::FileExists(custom.Combine("library.json")))
        return UrlUtil::PlatformDependentPackagedAssetsPath()
            .Combine(UrlUtil::PackagedContentPrefix)
            .Combine("IconLibrary/");
    logger.Info("Using icon library in documents folder");
    return custom;
}

} // namespace

void IconLibrary::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    libraryAccess = std::make_shared<UrlLibraryAccess>(ChooseFolder());
    // Drops a catalogue read from an earlier folder, so that the next request reads the new one.
    library = nullptr;
    auto& links = CanvasLinks::Current();
    FallbackGraphics::UnknownSprite = Engine::LoadSprite("QBE/unknown.svg");
    // The functions may be called after the library is gone, so they check `self` each time. The
    // sprite for unknown pictures is turned into null, which lets the caller tell that there is no
    // such icon.
    links.LibraryIcon = [self = Instance](auto& item) {
        auto icon = self ? self->Load(item) : nullptr;
        return icon == FallbackGraphics::UnknownSprite ? nullptr : icon;
    };
    ProjectLinks::Current().RandomIconName = [self = Instance] {
        return self ? self->RandomIconName() : std::string();
    };
}

std::shared_ptr<const IBigLib> IconLibrary::IconBigLibrary() {
    if (!library)
        library = std::make_shared<IconBigLib>(libraryAccess);
    return library;
}

std::shared_ptr<const IBigLib> IconLibrary::CreateCustomBigLibrary(const Url& pathToIconLibrary) {
    // The result is not kept, so each call reads the folder anew and leaves the library's own
    // catalogue untouched.
    return std::make_shared<IconBigLib>(std::make_shared<UrlLibraryAccess>(pathToIconLibrary));
}

std::string IconLibrary::RandomIconName() {
    // All categories are merged into one list, so that each entry is equally likely. Choosing a
    // category first would favour the entries of small ones.
    BigLibItems items;
    for (auto& category : IconBigLibrary()->Categories())
        items.insert(items.end(), category->Items().begin(), category->Items().end());
    // The distribution below includes its upper bound, and `size() - 1` would wrap round to a huge
    // number for an empty list.
    if (items.empty())
        return {};
    static std::minstd_rand random(std::random_device{}());
    return items[std::uniform_int_distribution<std::size_t>(0, items.size() - 1)(random)]->ItemID();
}

Engine::SpritePtr IconLibrary::Load(const std::string& itemID, const Engine::SpritePtr& fallbackSprite) const {
    return libraryAccess->Load(itemID, fallbackSprite);
}

} // namespace Programming
