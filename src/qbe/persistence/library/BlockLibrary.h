#pragma once

#include "qbe/files/Url.h"
#include "qbe/model/BlockDefinitionManager.h"

namespace Programming {

struct PCompositeBlockDefinition;

// The blocks that all projects can use: built-in ones and the user's own. Each block has a folder with a
// "compositeBlock.json". Its type name is the path of this folder, such as "/Vehicles/Turn".
class BlockLibrary final : public Engine::Trackable, public Common::IManager {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<BlockDefinitionManager>();
    }

    static Url BuiltinBlockLibraryPath();
    static FilePath UserBlockLibraryPath();
    static bool IsBuiltInLibraryBlock(const PCompositeBlockDefinition& definition);

    // Finds all library blocks. If one of the user's blocks has the same name as a built-in one, only the user's is
    // returned.
    static BlockDefinitionManager::MetadataViews LoadBlockList();
    // Reads the list of library blocks again. Must be called after the user's library has changed.
    static void UpdateLibraryBlocks();
    // Unloads all library blocks. They are loaded again when they are needed.
    static void ClearLibraryBlocks();

    // Returns whether a block of the open project can become a library block. It must not use custom blocks of the
    // project, and the library must not have a block with the same name. Otherwise, the app is notified of the reason.
    static bool CanUpgradeLocalCompositeBlockToLibraryBlock(const PCompositeBlockDefinition& definition);
    static void UpgradeLocalCompositeBlockToLibraryBlock(PCompositeBlockDefinition& definition);
};

} // namespace Programming
