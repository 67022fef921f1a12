/*
 * Checks which colours and pictures the skin factory gives to the pieces of a block. Colours are
 * read back from the primary colour of the material, for atomic blocks by type name and category
 * and for composite blocks by name. The picture test walks through the piece ids and counts the
 * sprites that the packaged assets provide.
 */
#include "tests/engine/PlainPictureCodec.h"

#include "app/blocks/ColorConstants.h"
#include "app/blocks/DefaultBlockSkinFactory.h"
#include "engine/core/EnumText.h"
#include "engine/services/Storage.h"

#include <gtest/gtest.h>

using namespace Programming;
using Kinetra::DefaultBlockSkinFactory;

namespace {

TEST(BlockSkins, ColoursFollowTheBlockThenItsFamily) {
    PlainPictureCodec codec;
    DefaultBlockSkinFactory skins;
    // A missing material is turned into transparent black, so a case can expect `none` and a
    // failure shows as a wrong colour instead of a crash.
    auto first = [](const Engine::MaterialPtr& material) {
        return material ? Engine::ToColor32(material->GetColor("_ColorPrimary")) : Engine::Color32{0, 0, 0, 0};
    };
    using enum BlockSkinSpriteID;
    const Engine::Color32 pink{0xFF, 0xD9, 0xD1}, peach{0xFF, 0xCA, 0x98}, blue{0x67, 0x96, 0xF5},
        mint{0xC0, 0xFF, 0xBF}, gray{0x80, 0x80, 0x80}, yellow{0xFF, 0xF1, 0x97}, none{0, 0, 0, 0};
    struct Case {
        const char* typeName;
        BlockCategory category;
        BlockSkinSpriteID piece;
        Engine::Color32 color;
    };
    // A type name that nobody knows, without a category, still gets peach. The last two pieces
    // have no colour although their category is the same as that of the mint block.
    for (auto& [typeName, category, piece, color] :
         {Case{"PlusOperator", BlockCategory::Math, BinaryOperatorCenter, pink},
          Case{"Anything", BlockCategory::Undefined, InstructionTop, peach},
          Case{"SendFloatEvent", BlockCategory::FlowControl, InstructionTop, mint},
          Case{"IfSwitch", BlockCategory::FlowControl, IfElseInnerPlaceholder, none},
          Case{"SwitchCase", BlockCategory::FlowControl, SwitchAddLaneIcon, none}})
        EXPECT_EQ(first(skins.GetAtomicBlockSkinMaterial(piece, typeName, category)), color) << typeName;
    // The digit at the end of the name picks the colour. Without a digit, or without a name at
    // all, the block is gray.
    for (auto& [name, color] :
         {std::pair{"CompositeBlock2", peach}, std::pair{"CompositeBlock3", pink}, std::pair{"CompositeBlock4", blue},
          std::pair{"Flow", yellow}, std::pair{"CompositeBlock", gray}, std::pair{"", gray}})
        EXPECT_EQ(first(skins.GetCompositeBlockSkinMaterial(InstructionTop, name)), color) << name;
}

// An unknown name is no error: it gets the same colours as an empty one, so a mistyped name can
// only be noticed by its look.
TEST(ColorConstants, AnUnknownNameGetsTheColoursOfSound) {
    using namespace Kinetra::ColorConstants;
    for (auto& [name, text] : {std::pair{"Hardware", "#BCC38BFF"},
                               {"BuiltInComposite", "#808080FF"},
                               {"FlowControl", "#6796F5FF"}, // a category of blocks, but no color set has this name
                               {"", "#6796F5FF"}})
        EXPECT_EQ(GetColorSetFromName(name).primaryString, text) << name;
}

// Reads every picture as a white square, because `PlainPictureCodec` cannot read the packaged ones.
struct AnyPictures : PlainPictureCodec {
    std::optional<Engine::Vector2> SizeOf(std::string_view) override { return Engine::Vector2{66, 66}; }
};

TEST(BlockSkins, EveryPieceHasAPicture) {
    // The assets are reached through the global storage, so it must be set before the first sprite
    // is requested. It is emptied at the end so that other tests do not inherit it.
    Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(ASSETS), "", ""});
    AnyPictures codec;
    DefaultBlockSkinFactory skins;
    int count = 0;
    // A sprite that is found adds 1 and a missing one adds 0. A new piece with a picture within
    // this range therefore changes the expected total.
    for (int id = 0; id <= static_cast<int>(BlockSkinSpriteID::LiteralPaletteRightNumber); ++id)
        count += skins.GetBlockSkinSprite(static_cast<BlockSkinSpriteID>(id)) != nullptr;
    EXPECT_EQ(count, 86);
    Engine::Storage::SetCurrent({});
}

} // namespace
