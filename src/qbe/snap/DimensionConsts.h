#pragma once

#include "engine/core/Vectors.h"
#include "foundation/util/Approximately.h"

#include <algorithm>
#include <cmath>

// The dimensions of blocks, in canvas units. The sizes of blocks are calculated with them. The pictures that
// tools/look/pieces.py creates must match them.
namespace Programming {

// Returns the larger of two lengths. If they differ by less than `threshold`, but are not equal, adds `threshold`, so
// that the ends of two lanes are either aligned or clearly apart.
inline float MaxWithGapMinimum(float a, float b, float threshold) {
    float larger = std::max(a, b);
    return !Common::Approximately(a, b) && std::abs(a - b) < threshold ? larger + threshold : larger;
}

namespace DimensionConsts {

// `UnitSize` is half the width of a parameter and half the height of a row.
inline constexpr Engine::Vector2 UnitSize{75, 77}, DataBlockUnitSize{70, 62.5f};
// Lowers the points that connect the blocks of a strip by half a world unit when a drag looks for the closest snap.
inline constexpr Engine::Vector2 VisualFlowSnapPointOffset{0, -0.5f};

inline constexpr float PaletteMultiParamWidth = 48, InstructionPadding = 4, ParameterBaseOffset = -15,
                       ParameterRightOffset = 10, SmallSideWidth = 64;

// The extra width of blocks with a round end.
inline constexpr float TriggerPadding = 22, TriggerWithParameterPadding = 47, LoopForeverPadding = 10;

// The length of an empty lane, and the sizes of the parts around lanes.
inline constexpr float DefaultEmptyInnerWidth = 150, DefaultEmptyInnerWidthPalette = 36, EnclosingTopHeight = 20,
                       EnclosingInstructionRightWidth = 50, RightConnectorWidth = 10;
inline constexpr float InnerAir = 16;           // between two lanes
inline constexpr float MinimumLaneStretch = 23; // lanes are equally wide, or differ by at least this much
inline constexpr float IfElseMiddleWidth = 44, IfElseRightWidth = 44;
inline constexpr float SwitchCaseMiddleWidth = 152, SwitchCaseRightWidth = 154;
inline constexpr int SwitchCaseMinimumLaneCount = 2, SwitchCaseMaximumLaneCount = 10;
inline constexpr float ContextblockExtraLeftWidth = 50, ContextblockExtraLeftWidthSmall = 9,
                       ContextblockGradientBorderSize = 19, ContextblockBottomBorder = 4;

inline constexpr float DataBlockHeight = 85, DataBlockEdgeWidth = 8, DataBlockParameterBaseOffset = -6,
                       DataBlockPadding = 2, DataBlockAir = 3;
inline constexpr float BinaryOperatorMiddleWidth = 56, BinaryOperatorArmHeight = 31;

} // namespace DimensionConsts

} // namespace Programming
