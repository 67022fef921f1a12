/*
 * Gives one background piece its picture, material and color from the app's skin factory. `Paint`
 * does all of this for a given block, while `SetSpriteID` only swaps the picture. A missing
 * factory or sprite leads to the translucent placeholder instead of an empty piece.
 */
#include "BlockSkinSetting.h"

#include "engine/draw/Assets.h"
#include "qbe/model/CompositeBlocks.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

namespace {

// Returns a translucent white picture, for pieces for which the app has no picture.
const Engine::SpritePtr& Placeholder() {
    static const Engine::SpritePtr sprite =
        Engine::MakeSprite({2, 2, std::vector<Engine::Color32>(4, {255, 255, 255, 128})});
    return sprite;
}

Engine::SpritePtr LoadBlockSprite(BlockSkinSpriteID id) {
    auto factory = CanvasLinks::Current().BlockSkinFactory;
    auto sprite = factory ? factory->GetBlockSkinSprite(id) : nullptr;
    return sprite ? sprite : Placeholder();
}

} // namespace

void BlockSkinSetting::SetSpriteID(BlockSkinSpriteID newID) {
    // Before the first `Paint` there is no sprite, so only the ID is stored and nothing is loaded.
    if (std::exchange(id, newID) != newID && GetSprite())
        SetSprite(LoadBlockSprite(id));
}

void BlockSkinSetting::Paint(const BlockDefinition& definition) {
    SetSprite(LoadBlockSprite(id));
    auto factory = CanvasLinks::Current().BlockSkinFactory;
    if (!factory) {
        // Without a factory, the piece turns bright pink and keeps its material.
        SetColor(Engine::ToColor({245, 40, 145, 255}));
        return;
    }
    auto composite = dynamic_cast<const ICompositeBlockDefinition*>(&definition);
    SetMaterial(composite ? factory->GetCompositeBlockSkinMaterial(
                                id, composite->SerializableBlockDefinition->colorName.value_or(""))
                          : factory->GetAtomicBlockSkinMaterial(id, definition.TypeName(), definition.Category()));
    SetColor(factory->GetBlockSkinColor(id));
}

} // namespace Programming
