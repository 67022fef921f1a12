#pragma once

#include "BigLib.h"
#include "foundation/managers/IManager.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"

namespace Programming {

// The pictures that a user can give to his own blocks. Those in his documents folder take the place of all packaged
// ones.
class IconLibrary final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<IconLibrary> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    // The index of the library is read once.
    std::shared_ptr<const IBigLib> IconBigLibrary();
    // Any folder that is laid out in the same way.
    static std::shared_ptr<const IBigLib> CreateCustomBigLibrary(const Url& pathToIconLibrary);

    // The id of any item; empty when there is none.
    std::string RandomIconName();
    // Without a fallback, an item that cannot be loaded is the unknown picture.
    Engine::SpritePtr Load(const std::string& itemID, const Engine::SpritePtr& fallbackSprite = nullptr) const;

private:
    std::shared_ptr<const UrlLibraryAccess> libraryAccess;
    std::shared_ptr<const IBigLib> library;
};

} // namespace Programming
