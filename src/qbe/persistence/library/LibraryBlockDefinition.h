#pragma once

#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/model/CompositeBlocks.h"

namespace Programming {

// One block of the library, which is read when something first needs more than its name.
class LibraryBlockDefinition final : public IBlockDefinitionMetadataView {
public:
    LibraryBlockDefinition(std::string newTypeName, const Url& directory)
        : typeName(std::move(newTypeName)), blockDirectory(directory.ForceToBeDirectory()) {}

    const std::string& TypeName() const override { return typeName; }
    BlockCategory Category() const override { return BlockCategory::Composite; }
    std::int64_t Order() const override { return Loaded().Order(); }
    BlockShape Shape() const override { return Loaded().Shape(); }
    const std::vector<std::string>& Tags() const override { return Loaded().Tags(); }
    PaletteVisibilityMode PaletteVisibility() const override { return Loaded().PaletteVisibility(); }
    std::shared_ptr<BlockDefinition> GetBlockDefinition() override { return Loaded().GetBlockDefinition(); }

    // Writes the block, with all that belongs to it, into the user's library: one that came with the app is copied
    // there. When that fails, everything stays as it was, and the app is told.
    bool SaveToDirectory(PCompositeBlockDefinition& definition);
    // A copy for a project. What lies beside it comes along when the project is saved.
    std::shared_ptr<BlockDefinition> GetAsLocalProgramBlock(bool sendMessageToClient);
    // Forgets what was read.
    void Dispose();

private:
    BlockDefinition& Loaded() const;

    const std::string typeName;
    Url blockDirectory;
    mutable std::shared_ptr<BlockDefinition> actual;
};

// Stands for a library block that could not be read. No block can be made from it, and no program with one passes the
// check.
class ErroneousCompositeBlockDefinition final : public BlockDefinition {
public:
    ErroneousCompositeBlockDefinition(std::string typeName, std::string exception)
        : BlockDefinition({.TypeName = std::move(typeName)}), Exception(std::move(exception)) {}

    const std::string Exception; // its type and message
};

} // namespace Programming
