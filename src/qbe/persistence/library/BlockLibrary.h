#pragma once

#include "qbe/files/Url.h"
#include "qbe/model/BlockDefinitionManager.h"

namespace Programming {

struct PCompositeBlockDefinition;

// Ready-made blocks and the user's own, which serve all projects. Each lies in a folder with a "compositeBlock.json";
// its type name is the way to that folder: "/Vehicles/Turn".
class BlockLibrary final : public Engine::Trackable, public Common::IManager {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<BlockDefinitionManager>();
    }

    static Url BuiltinBlockLibraryPath();
    static FilePath UserBlockLibraryPath();
    static bool IsBuiltInLibraryBlock(const PCompositeBlockDefinition& definition);

    // The user's blocks come first; of two with the same name, his counts.
    static BlockDefinitionManager::MetadataViews LoadBlockList();
    // Whoever changes the user's library calls it.
    static void UpdateLibraryBlocks();
    // Everything that was read from the library can be read again.
    static void ClearLibraryBlocks();

    // A block of the open project that uses no other one of it can become a library block. The app is told why not.
    static bool CanUpgradeLocalCompositeBlockToLibraryBlock(const PCompositeBlockDefinition& definition);
    static void UpgradeLocalCompositeBlockToLibraryBlock(PCompositeBlockDefinition& definition);
};

} // namespace Programming
