/*
 * Defines the contract between the code that draws blocks and the app that supplies their look.
 * Drawing code asks for a piece by its ID and gets a sprite, a material or a color in return.
 * Sprites and colors depend on the ID alone, while materials also depend on the block they are
 * for. Icons for flavours come through a separate interface, chosen by the flavour's type.
 */
#pragma once

#include "engine/draw/DrawList.h"
#include "qbe/records/BlockKinds.h"
#include "qbe/values/ValueFlavour.h"

#include <string_view>

namespace Programming {

// Identifies the pieces that make up the backgrounds of blocks.
enum class BlockSkinSpriteID {
    // Sockets of instructions, operators and reporters
    ParameterBoolInput = 0,
    // Members without a number count on from the one before, so this is 1. Inserting a piece in
    // the middle of a group shifts the numbers of the pieces after it, up to the next explicit
    // number.
    ParameterNumInput,
    BinaryOperatorBoolInput,
    BinaryOperatorNumInput,
    ReporterBoolInput,
    ReporterNumInput,

    // Groups start at fixed numbers with gaps between them. This one runs from 100 to 105, so
    // adding a piece at its end leaves the instruction pieces, which start at 200, unchanged.
    ReporterTop = 100,
    ReporterLeftEnd,
    ReporterRightEnd,
    ReporterCenterStretch,
    ReporterBoolKnob,
    ReporterNumKnob,

    InstructionTop = 200,
    InstructionBottom,
    InstructionLeftEndOpen,
    InstructionRightEndOpen,
    InstructionLeftEndClosed,
    InstructionRightEndClosed,

    LoopTopLeft = 300,
    LoopTopRight,
    LoopInnerLeft,
    LoopInnerRight,
    LoopLeftEndOpen,
    LoopAboveInput,
    LoopInnerStart,
    LoopInnerEnd,
    LoopTopRightForever,
    LoopInnerTopRightForever,
    LoopRightEndClosed,
    LoopForeverStretchingTop,

    IfElseLeftEndOpen = 400,
    IfElseInnerStartBottom,
    IfElseInnerStartTop,
    IfElseSimpleRightEndOpen,
    IfElseExtendedRightEndOpen,
    IfElseInnerRightTop,
    IfElseSimpleRightBottom,
    IfElseExtendedRightBottom,
    IfElseInnerRightBottom,
    IfElseInnerPlaceholder,
    IfElseInnerLeftPalette,
    IfElseInnerRightPalette,
    IfElseEmptyInnerPalette,

    BinaryOperatorCenter = 500,
    BinaryOperatorLeftEnd,
    BinaryOperatorRightEnd,
    BinaryOperatorStretch,
    BinaryOperatorValueOutputPalette,
    BinaryOperatorLeftValueInputPalette,
    BinaryOperatorRightValueInputPalette,
    BinaryOperatorBoolOutputPalette,
    BinaryOperatorLeftBoolInputPalette,
    BinaryOperatorRightBoolInputPalette,

    ContextLeftBottom = 600,
    ContextLeftMiddle,
    ContextLeftTop,
    ContextRightBottom,
    ContextRightMiddle,
    ContextRightTop,
    ContextStretchBottom,
    ContextStretchTop,
    ContextTrackBottom,
    ContextTrackTop,

    SwitchAddLaneIcon = 700,
    SwitchDefaultIcon,
    SwitchRemoveLaneIcon,
    SwitchCaseInnerLeftPalette,
    SwitchCaseInnerRightPalette,
    SwitchCaseLeftBottom,
    SwitchCaseLeftCenter,
    SwitchCaseLeftStart,
    SwitchCaseLeftTop,
    SwitchCasePaletteBack,
    SwitchCaseRightBottomExtendedStart,
    SwitchCaseRightBottomExtendedEnd,
    SwitchCaseRightBottom,
    SwitchCaseRightCenterExtendEnd,
    SwitchCaseCenterExtendStart,
    SwitchCaseRightCenter,
    SwitchCaseRightTopExtendEnd,
    SwitchCaseRightTop,
    SwitchCaseRightTopExtendStart,

    LiteralPaletteLeftBool = 1100,
    LiteralPaletteLeftNumber,
    // Numbered explicitly, so the left pieces are 1100 and 1101 and the right ones 1110 and 1111.
    // A new left piece can be added without moving the right ones.
    LiteralPaletteRightBool = 1110,
    LiteralPaletteRightNumber,
};

// Provides the pictures and colors for the pieces in `BlockSkinSpriteID`. The app implements this interface.
class IBlockSkinFactory {
public:
    // Virtual, so that an implementation can be destroyed through a pointer to this interface.
    virtual ~IBlockSkinFactory() = default;

    virtual Engine::SpritePtr GetBlockSkinSprite(BlockSkinSpriteID id) = 0;
    // The type name and the category let blocks that share a piece have different materials. The
    // name is a view, so an implementation that keeps it must copy the text.
    virtual Engine::MaterialPtr GetAtomicBlockSkinMaterial(BlockSkinSpriteID id, std::string_view typeName,
                                                           BlockCategory category) = 0;
    // Custom blocks are told apart by the name of their color instead of a type name and a
    // category.
    virtual Engine::MaterialPtr GetCompositeBlockSkinMaterial(BlockSkinSpriteID id,
                                                              std::string_view compositeBlockColorName) = 0;
    virtual Engine::Color GetBlockSkinColor(BlockSkinSpriteID id) = 0;
};

// Provides the app's icons for what a number means, such as a speed or a time.
class IValueFlavourIconFactory {
public:
    virtual ~IValueFlavourIconFactory() = default;
    virtual Engine::SpritePtr GetValueFlavourIcon(ValueFlavourType type) = 0;
};

} // namespace Programming
