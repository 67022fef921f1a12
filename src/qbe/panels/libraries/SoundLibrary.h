#pragma once

#include "BigLib.h"
#include "foundation/managers/IManager.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"

namespace Programming {

// The packaged sounds, with pictures to choose them by. Their banks are the categories.
class SoundLibrary final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<SoundLibrary> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    // Items stand for the numbers by which programs play them. Its indexes are read once.
    std::shared_ptr<const ITypedBigLib<int>> SoundBigLibrary();
    // The unknown picture for a sound that is in no category.
    Engine::SpritePtr GetIconForIndex(int index);

private:
    std::shared_ptr<const UrlLibraryAccess> libraryAccess;
    std::shared_ptr<const ITypedBigLib<int>> library;
};

} // namespace Programming
