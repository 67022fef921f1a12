#pragma once

#include "engine/ui/Image.h"
#include "qbe/model/BlockDefinition.h"
#include "qbe/views/BlockSkins.h"

namespace Programming {

// Only `Regular` pictures are tinted with the block. `Placeholder` is for the light areas in and behind lanes.
enum class BlockSkinType { Placeholder, ButtonIcon, Regular };

// One piece of a block's background. The app provides its picture and colors, depending on its ID and the block.
class BlockSkinSetting : public Engine::Image {
public:
    explicit BlockSkinSetting(BlockSkinSpriteID newID, BlockSkinType newType = BlockSkinType::Regular)
        : Image({.mode = Engine::ImageMode::Sliced}), id(newID), type(newType) {}

    // If the piece has already been painted, it shows the new picture at once.
    void SetSpriteID(BlockSkinSpriteID newID);
    BlockSkinType BlockSkinSet() const { return type; }

    void Paint(const BlockDefinition& definition);

private:
    BlockSkinSpriteID id;
    BlockSkinType type;
};

} // namespace Programming
