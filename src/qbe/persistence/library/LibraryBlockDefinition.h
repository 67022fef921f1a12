#pragma once

#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/model/CompositeBlocks.h"

namespace Programming {

// A block of the library. It is loaded when more than its name or category is needed.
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

    // Saves the block, with its sounds and pictures, in the user's library. A built-in library block is copied there.
    // If this fails, returns false and notifies the app.
    bool SaveToDirectory(PCompositeBlockDefinition& definition);
    // Returns a copy for a project. Its sounds and pictures are copied when the project is saved.
    std::shared_ptr<BlockDefinition> GetAsLocalProgramBlock(bool sendMessageToClient);
    // Unloads the block and its pictures.
    void Dispose();

private:
    BlockDefinition& Loaded() const;

    const std::string typeName;
    Url blockDirectory;
    mutable std::shared_ptr<BlockDefinition> actual;
};

// Replaces a library block that could not be loaded. No block can be created from it, and programs that contain it are
// invalid.
class ErroneousCompositeBlockDefinition final : public BlockDefinition {
public:
    ErroneousCompositeBlockDefinition(std::string typeName, std::string exception)
        : BlockDefinition({.TypeName = std::move(typeName)}), Exception(std::move(exception)) {}

    const std::string Exception; // the type and the message of the exception
};

} // namespace Programming
