#pragma once

#include "engine/core/Event.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming {

// Changes the settings of the custom block that is being edited. Changes take effect immediately. While another canvas
// is open, this handle cannot change anything.
class CompositeBlockEditingHandle {
public:
    CompositeBlockEditingHandle(std::shared_ptr<PCompositeBlockDefinition> newBlock, bool isUnused)
        : IsBlockTypeEditingAllowed(isUnused), block(std::move(newBlock)) {}

    // The type can only be changed while the block is not used anywhere.
    const bool IsBlockTypeEditingAllowed;

    Programming::BlockType BlockType() const { return block->blockType; }
    std::string ColorName() const { return block->colorName.value_or(""); }
    std::string IconName() const { return block->iconFilePath.value_or(""); }
    // The following functions return whether the change was made.
    bool SetBlockType(Programming::BlockType blockType) const;
    bool SetColor(const std::string& colorName) const;
    bool SetIcon(const std::string& iconPath) const;

private:
    template <class Change>
    bool Store(Change change) const;

    const std::shared_ptr<PCompositeBlockDefinition> block;
};

// Notifies the app when the inside of a custom block is opened, so that the app can show the settings of the block.
class CompositeBlockEditingHandler : public Engine::Trackable {
public:
    CompositeBlockEditingHandler();

    Engine::Event<const CompositeBlockEditingHandle&> OnCompositeBlockEditingInitiated;
    Engine::Event<> OnCompositeBlockEditingEnded;

    // Returns to the main canvas. Blocks that a finger drags are put down first.
    void EndCompositeBlockEditing() const;
};

} // namespace Programming
