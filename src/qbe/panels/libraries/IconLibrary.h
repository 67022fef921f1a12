#pragma once

#include "BigLib.h"
#include "foundation/managers/IManager.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"

namespace Programming {

// Icons for custom blocks and their parameters. A library in the user's documents folder replaces the packaged one.
class IconLibrary final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<IconLibrary> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    // Returns the library with all icons. The first call creates it, and later calls return the same object.
    std::shared_ptr<const IBigLib> IconBigLibrary();
    // Reads the library in the folder `pathToIconLibrary`. `LibraryFolder.h` describes the files in such a folder.
    static std::shared_ptr<const IBigLib> CreateCustomBigLibrary(const Url& pathToIconLibrary);

    // Returns the ID of a random item; empty if there are no items.
    std::string RandomIconName();
    // Returns the picture of an item. If it cannot be loaded, returns `fallbackSprite`, or a placeholder picture if
    // `fallbackSprite` is null.
    Engine::SpritePtr Load(const std::string& itemID, const Engine::SpritePtr& fallbackSprite = nullptr) const;

private:
    std::shared_ptr<const UrlLibraryAccess> libraryAccess;
    std::shared_ptr<const IBigLib> library;
};

} // namespace Programming
