#pragma once

#include "BigLib.h"
#include "foundation/managers/IManager.h"
#include "qbe/files/pictures/UrlLibraryAccess.h"

namespace Programming {

// The packaged sounds, with pictures for the picker. Each sound bank is a category.
class SoundLibrary final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<SoundLibrary> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::ManagerTypes(); }

    // Returns the library with all sounds. Its `ValueForItem` returns the number with which programs play the sound.
    std::shared_ptr<const ITypedBigLib<int>> SoundBigLibrary();
    // Returns the picture of a sound, or a placeholder picture if the sound is in no category.
    Engine::SpritePtr GetIconForIndex(int index);

private:
    std::shared_ptr<const UrlLibraryAccess> libraryAccess;
    std::shared_ptr<const ITypedBigLib<int>> library;
};

} // namespace Programming
