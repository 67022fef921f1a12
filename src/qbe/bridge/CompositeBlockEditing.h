#pragma once

#include "engine/core/Event.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming {

// The settings of the user-made block whose inside is edited. Each change is stored at once; with the canvas that it
// was made for, the handle ends.
class CompositeBlockEditingHandle {
public:
    CompositeBlockEditingHandle(std::shared_ptr<PCompositeBlockDefinition> newBlock, bool isUnused)
        : IsBlockTypeEditingAllowed(isUnused), block(std::move(newBlock)) {}

    // Only of a block that is used nowhere.
    const bool IsBlockTypeEditingAllowed;

    Programming::BlockType BlockType() const { return block->blockType; }
    std::string ColorName() const { return block->colorName.value_or(""); }
    std::string IconName() const { return block->iconFilePath.value_or(""); }
    // Answer whether the change was made.
    bool SetBlockType(Programming::BlockType blockType) const;
    bool SetColor(const std::string& colorName) const;
    bool SetIcon(const std::string& iconPath) const;

private:
    template <class Change>
    bool Store(Change change) const;

    const std::shared_ptr<PCompositeBlockDefinition> block;
};

// Tells the app when the inside of a user-made block is opened, so that it can show the block's settings.
class CompositeBlockEditingHandler : public Engine::Trackable {
public:
    CompositeBlockEditingHandler();

    Engine::Event<const CompositeBlockEditingHandle&> OnCompositeBlockEditingInitiated;
    Engine::Event<> OnCompositeBlockEditingEnded;

    // Back to the program. Blocks that a finger holds are put down first.
    void EndCompositeBlockEditing() const;
};

} // namespace Programming
