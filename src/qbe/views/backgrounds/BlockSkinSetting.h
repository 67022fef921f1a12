#pragma once

#include "engine/ui/Image.h"
#include "qbe/model/BlockDefinition.h"
#include "qbe/views/BlockSkins.h"

namespace Programming {

// What a piece is for. Only `Regular` pieces are tinted with the block. `Placeholder` is for the light areas in and
// behind lanes, `ButtonIcon` for the icons beside the lanes of a switch.
enum class BlockSkinType { Placeholder, ButtonIcon, Regular };

// One piece of a block's background. The app provides its picture and colors, depending on its ID and the block.
class BlockSkinSetting : public Engine::Image {
public:
    explicit BlockSkinSetting(BlockSkinSpriteID newID, BlockSkinType newType = BlockSkinType::Regular)
        : Image({.mode = Engine::ImageMode::Sliced}), id(newID), type(newType) {}

    // Chooses another picture for the piece. If the piece has already been painted, it shows the new picture at once.
    void SetSpriteID(BlockSkinSpriteID newID);
    BlockSkinType BlockSkinSet() const { return type; }

    void Paint(const BlockDefinition& definition);

private:
    BlockSkinSpriteID id;
    BlockSkinType type;
};

} // namespace Programming
