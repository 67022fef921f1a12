/*
 * Turns the id of a block piece into its picture. A constant table pairs ids with bare file names,
 * and `LoadBlockSkin` looks the id up, builds the path and loads the sprite. Several ids may share
 * one file: `LoopTopRight`, `LoopTopRightForever` and `LoopInnerTopRightForever` all use
 * `loop-roof`, so a change to that picture shows in all three places. To give one of them its own
 * look, point its line at a new file. The order of the lines has no effect, but an id needs a
 * single line, because a map built from a list ignores further entries with the same key.
 */
#include "DefaultBlockSkinFactory.h"

#include "engine/draw/Assets.h"

#include <map>

namespace Kinetra {

namespace {

using enum Programming::BlockSkinSpriteID;

// Files below assets/blocks. What each shows stands in tools/blocks/pieces.py.
const std::map<Programming::BlockSkinSpriteID, const char*> Pieces{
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

} // namespace

// Keeps no sprites itself: each call searches the table again and asks the engine for the sprite.
// The table is built during static initialization, so don't call this from the initializer of a
// global in another source file, which may run before the table exists.
Engine::SpritePtr LoadBlockSkin(Programming::BlockSkinSpriteID id) {
    // Uses `find` because a missing id is an allowed case here. `at` would throw for it, and
    // `operator[]` doesn't compile on a constant map.
    auto piece = Pieces.find(id);
    // An id without a line in the table gives a null sprite, so callers must be ready for null.
    // For example, `ParameterNumInput` finds `socket-number` and loads `blocks/socket-number.svg`.
    // The conversion to `std::string` is needed, because `+` cannot join two plain character
    // pointers.
    return piece == Pieces.end() ? nullptr : Engine::LoadSprite("blocks/" + std::string(piece->second) + ".svg");
}

} // namespace Kinetra
