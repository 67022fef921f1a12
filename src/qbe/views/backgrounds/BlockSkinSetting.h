#pragma once

#include "engine/ui/Image.h"
#include "qbe/model/BlockDefinition.h"
#include "qbe/views/BlockSkins.h"

namespace Programming {

// What a picture of a block is for.
enum class BlockSkinType { Placeholder, ButtonIcon, Regular };

// One piece of a block's background. Its skin says which picture and colours the app gives it.
class BlockSkinSetting : public Engine::Image {
public:
    explicit BlockSkinSetting(BlockSkinSpriteID newID, BlockSkinType newType = BlockSkinType::Regular)
        : Image({.mode = Engine::ImageMode::Sliced}), id(newID), type(newType) {}

    // Paints it anew when it was painted before.
    void SetSpriteID(BlockSkinSpriteID newID);
    BlockSkinType BlockSkinSet() const { return type; }

    void Paint(const BlockDefinition& definition);

private:
    BlockSkinSpriteID id;
    BlockSkinType type;
};

} // namespace Programming
