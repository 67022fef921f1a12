/*
 * Supplies the picture, material and tint of each piece that a block is drawn from. The
 * constructor loads the pictures and makes one material for each row of `Colors`, which the
 * categories and names of that row share. After that, the getters only look things up or choose a
 * constant. For materials, a known name decides before the category does.
 */
#include "DefaultBlockSkinFactory.h"

#include "ColorConstants.h"
#include "engine/draw/Assets.h"

#include <vector>

namespace Kinetra {

namespace {

using enum Programming::BlockSkinSpriteID;

// The pieces that blocks are drawn with, and the names of their pictures in assets/blocks. tools/look/pieces.py
// describes and draws these pictures.
constexpr std::pair<Programming::BlockSkinSpriteID, const char*> Pieces[]{
    {ParameterBoolInput, "socket-truth"},
    {ParameterNumInput, "socket-number"},
    {BinaryOperatorBoolInput, "operator-socket-truth"},
    {BinaryOperatorNumInput, "operator-socket-number"},
    {ReporterBoolInput, "value-socket-truth"},
    {ReporterNumInput, "value-socket-number"},

    {ReporterTop, "value-body"},
    {ReporterLeftEnd, "value-left"},
    {ReporterRightEnd, "value-right"},
    {ReporterCenterStretch, "value-body"},
    {ReporterBoolKnob, "knob-truth"},
    {ReporterNumKnob, "knob-number"},

    {InstructionTop, "body"},
    {InstructionBottom, "body"},
    {InstructionLeftEndOpen, "instruction-left"},
    {InstructionRightEndOpen, "instruction-right"},
    {InstructionLeftEndClosed, "round-left"},
    {InstructionRightEndClosed, "round-right"},

    {LoopTopLeft, "forever-left"},
    {LoopTopRight, "loop-roof"},
    {LoopInnerLeft, "loop-head"},
    {LoopInnerRight, "forever-bite"},
    {LoopLeftEndOpen, "instruction-left"},
    {LoopAboveInput, "body"},
    {LoopInnerStart, "loop-head"},
    {LoopInnerEnd, "loop-post"},
    {LoopTopRightForever, "loop-roof"},
    {LoopInnerTopRightForever, "loop-roof"},
    {LoopRightEndClosed, "forever-end"},
    {LoopForeverStretchingTop, "forever-post"},

    {IfElseLeftEndOpen, "instruction-left"},
    {IfElseInnerStartBottom, "if-else-left-bottom"},
    {IfElseInnerStartTop, "if-else-left-top"},
    {IfElseSimpleRightEndOpen, "if-else-right-top"},
    {IfElseExtendedRightEndOpen, "lane-bar"},
    {IfElseInnerRightTop, "if-else-right-top-plain"},
    {IfElseSimpleRightBottom, "if-else-right-bottom"},
    {IfElseExtendedRightBottom, "lane-bar"},
    {IfElseInnerRightBottom, "if-else-right-bottom-plain"},
    {IfElseInnerPlaceholder, "lane-empty"},
    {IfElseInnerLeftPalette, "if-else-palette"},
    {IfElseInnerRightPalette, "if-else-palette"},
    {IfElseEmptyInnerPalette, "lane-slot"},

    {BinaryOperatorCenter, "operator-center"},
    {BinaryOperatorLeftEnd, "operator-left"},
    {BinaryOperatorRightEnd, "operator-right"},
    {BinaryOperatorStretch, "operator-body"},
    {BinaryOperatorValueOutputPalette, "palette-operator-number"},
    {BinaryOperatorLeftValueInputPalette, "palette-socket-left-number"},
    {BinaryOperatorRightValueInputPalette, "palette-socket-right-number"},
    {BinaryOperatorBoolOutputPalette, "palette-operator-truth"},
    {BinaryOperatorLeftBoolInputPalette, "palette-socket-left-truth"},
    {BinaryOperatorRightBoolInputPalette, "palette-socket-right-truth"},

    {ContextLeftBottom, "context-left-bottom"},
    {ContextLeftMiddle, "context-head"},
    {ContextLeftTop, "context-left-top"},
    {ContextRightBottom, "context-right-bottom"},
    {ContextRightMiddle, "context-right"},
    {ContextRightTop, "context-right-top"},
    {ContextStretchBottom, "context-bar-bottom"},
    {ContextStretchTop, "context-bar-top"},
    {ContextTrackBottom, "context-floor"},
    {ContextTrackTop, "context-floor"},

    {SwitchAddLaneIcon, "switch-add"},
    {SwitchDefaultIcon, "switch-default"},
    {SwitchRemoveLaneIcon, "switch-remove"},
    {SwitchCaseInnerLeftPalette, "switch-palette"},
    {SwitchCaseInnerRightPalette, "switch-palette"},
    {SwitchCaseLeftBottom, "switch-left-bottom"},
    {SwitchCaseLeftCenter, "switch-left"},
    {SwitchCaseLeftStart, "head-end"},
    {SwitchCaseLeftTop, "switch-left-top"},
    {SwitchCasePaletteBack, "switch-palette"},
    {SwitchCaseRightBottomExtendedStart, "lane-bar"},
    {SwitchCaseRightBottomExtendedEnd, "switch-right-bottom-plain"},
    {SwitchCaseRightBottom, "switch-right-bottom"},
    {SwitchCaseRightCenterExtendEnd, "switch-right-plain"},
    {SwitchCaseCenterExtendStart, "lane-bar"},
    {SwitchCaseRightCenter, "switch-right"},
    {SwitchCaseRightTopExtendEnd, "switch-right-top-plain"},
    {SwitchCaseRightTop, "switch-right-top"},
    {SwitchCaseRightTopExtendStart, "lane-bar"},

    {LiteralPaletteLeftBool, "palette-field-truth"},
    {LiteralPaletteLeftNumber, "palette-field-number"},
    {LiteralPaletteRightBool, "palette-field-truth"},
    {LiteralPaletteRightNumber, "palette-field-number"},
};

using enum Programming::BlockCategory;

// Colors, and the blocks that have them. `names` contains single types of blocks, and the names that custom blocks
// store for these colors.
struct ColorMap {
    // These categories get the colors of the row when the name of a block is not listed anywhere.
    // The list may be empty, as for the widget colors, which are reached by name alone.
    std::vector<Programming::BlockCategory> categories;
    // The names are string literals. The keys of `namedMaterials` are views of the same text, so a
    // name built at run time must not be put here unless its text outlives the factory.
    std::vector<std::string_view> names;
    ColorConstants::ColorPair colors;
};
// If a category or name stands in two rows, the first row wins, because the constructor doesn't
// replace entries. The rows with `Composite`, `AdvSensor`, `Comparison` and `Sound` must keep
// these categories, since the lookups below use `at` for them, which throws if the entry is
// missing.
const ColorMap Colors[]{
    {{FlowControl}, {"Flow", "FlowControl"}, ColorConstants::FlowBlockColors},
    {{Hardware, AdvHardware}, {"Motor", "Hardware"}, ColorConstants::MotorBlockColors},
    {{UserSound, Sound}, {"Sound"}, ColorConstants::SoundBlockColors},
    {{SensorTrigger, SensorReporter, Undefined, Dovan_1, AdvSensor, UIControl},
     {"Sensor"},
     ColorConstants::SensorBlockColors},
    {{Variable, AdvVariable, Comparison, Math, AdvMath}, {"Math"}, ColorConstants::MathBlockColors},
    {{Composite}, {"BuiltInComposite"}, ColorConstants::CompositeBlockColors},
    {{},
     {"Widget", "ReceiveBooleanEvent", "ReceiveFloatDictionaryEvent", "ReceiveFloatEvent", "ReceiveVector2FloatEvent",
      "SendBooleanEvent", "SendFloatDictionaryEvent", "SendFloatEvent", "SendVector2FloatEvent"},
     ColorConstants::WidgetBlockColors},
};

} // namespace

DefaultBlockSkinFactory::DefaultBlockSkinFactory() {
    // Several pieces may use the same picture. For example, `InstructionTop` and
    // `InstructionBottom` both load blocks/body.svg. If an id were listed twice, the later picture
    // would replace the earlier one.
    for (auto& [id, piece] : Pieces)
        sprites[id] = Engine::LoadSprite("blocks/" + std::string(piece) + ".svg");
    for (auto& [categories, names, colors] : Colors) {
        // All categories and names of the row point to this one object, so changing it later would
        // recolor all the blocks that use it.
        auto material = std::make_shared<Engine::Material>(Engine::Material{
            Engine::Material::Kind::Block,
            {},
            {{"_ColorPrimary", ToColor(colors.Primary)}, {"_ColorSecondary", ToColor(colors.Secondary)}}});
        for (auto category : categories)
            categorizedMaterials.try_emplace(category, material);
        for (auto name : names)
            namedMaterials.try_emplace(name, material);
    }
}

Engine::SpritePtr DefaultBlockSkinFactory::GetBlockSkinSprite(Programming::BlockSkinSpriteID id) {
    // Searches with `find`, because the index operator would add an empty entry for an unknown id.
    // The caller gets null for a piece that `Pieces` does not list.
    auto found = sprites.find(id);
    return found == sprites.end() ? nullptr : found->second;
}

Engine::MaterialPtr DefaultBlockSkinFactory::GetMaterialByNameThenCategory(std::string_view name,
                                                                           Programming::BlockCategory category) const {
    // The name comes first so that single types can differ from the rest of their category.
    // "SendFloatEvent" gets the widget colors whatever its category is, while "PlaySound" is not
    // listed, so its category decides.
    if (auto named = namedMaterials.find(name); named != namedMaterials.end())
        return named->second;
    auto found = categorizedMaterials.find(category);
    // A category that no row lists gets the gray and black of composite blocks, so the result is
    // never a missing entry.
    return found == categorizedMaterials.end() ? categorizedMaterials.at(Composite) : found->second;
}

// Apart from the plain pieces, the id has no influence, so the other pieces of a block all get the
// same material. The plain pieces must be the same ones that `GetBlockSkinColor` treats specially.
// A piece that is plain only here would get black as its tint and, without a material, its picture
// would turn black.
Engine::MaterialPtr DefaultBlockSkinFactory::GetAtomicBlockSkinMaterial(Programming::BlockSkinSpriteID id,
                                                                        std::string_view typeName,
                                                                        Programming::BlockCategory category) {
    // These pieces have colors of their own, so they need no material.
    for (auto plain :
         {IfElseInnerPlaceholder, IfElseEmptyInnerPalette, SwitchAddLaneIcon, SwitchDefaultIcon, SwitchRemoveLaneIcon})
        if (id == plain)
            return nullptr;
    return GetMaterialByNameThenCategory(typeName, category);
}

// The id is ignored, so all pieces of a custom block get a material, even those that are plain in
// other blocks.
Engine::MaterialPtr DefaultBlockSkinFactory::GetCompositeBlockSkinMaterial(Programming::BlockSkinSpriteID,
                                                                           std::string_view compositeBlockColorName) {
    // Older projects use these names for the colors of custom blocks.
    constexpr std::pair<std::string_view, Programming::BlockCategory> numbered[]{
        {"CompositeBlock2", AdvSensor}, {"CompositeBlock3", Comparison}, {"CompositeBlock4", Sound}};
    // `Colors` does not list these names, so they must be checked before the general lookup, which
    // would return the composite colors for them. "CompositeBlock2" leads to `AdvSensor` and so to
    // the sensor colors, "CompositeBlock3" to those of math and "CompositeBlock4" to those of
    // sound.
    for (auto& [name, category] : numbered)
        if (name == compositeBlockColorName)
            return categorizedMaterials.at(category);
    // A stored name such as "Widget" is found directly. The category only matters for names that
    // are not listed, which end up gray and black.
    return GetMaterialByNameThenCategory(compositeBlockColorName, Composite);
}

// Returns the color for a piece of a block. If the piece has a material, this color is added to the colors of the
// material, so black changes nothing. Otherwise the picture is multiplied by this color, so white changes nothing.
Engine::Color DefaultBlockSkinFactory::GetBlockSkinColor(Programming::BlockSkinSpriteID id) {
    // This piece has no material, so the gray dims its picture: each channel keeps 235 / 255, or
    // about 92 percent.
    if (id == IfElseInnerPlaceholder)
        return Engine::ToColor({235, 235, 235, 255});
    // These are the other four pieces without a material. The placeholder has already returned
    // above.
    bool isPlain = id == IfElseEmptyInnerPalette || id == SwitchAddLaneIcon || id == SwitchDefaultIcon ||
                   id == SwitchRemoveLaneIcon;
    return isPlain ? Engine::Color() : Engine::Color{0, 0, 0, 1};
}

} // namespace Kinetra
