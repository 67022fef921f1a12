#pragma once

#include "qbe/views/BlockSkins.h"

#include <map>

namespace Kinetra {

// Provides the pictures and colors of blocks. Each category has a primary color for faces and a secondary one for
// edges.
class DefaultBlockSkinFactory final : public Programming::IBlockSkinFactory {
public:
    DefaultBlockSkinFactory();

    Engine::SpritePtr GetBlockSkinSprite(Programming::BlockSkinSpriteID id) override;
    Engine::MaterialPtr GetAtomicBlockSkinMaterial(Programming::BlockSkinSpriteID id, std::string_view typeName,
                                                   Programming::BlockCategory category) override;
    Engine::MaterialPtr GetCompositeBlockSkinMaterial(Programming::BlockSkinSpriteID id,
                                                      std::string_view compositeBlockColorName) override;
    Engine::Color GetBlockSkinColor(Programming::BlockSkinSpriteID id) override;

private:
    Engine::MaterialPtr GetMaterialByNameThenCategory(std::string_view name, Programming::BlockCategory category) const;

    std::map<Programming::BlockSkinSpriteID, Engine::SpritePtr> sprites;
    std::map<std::string_view, Engine::MaterialPtr> namedMaterials; // by type name or color name
    std::map<Programming::BlockCategory, Engine::MaterialPtr> categorizedMaterials;
};

} // namespace Kinetra
