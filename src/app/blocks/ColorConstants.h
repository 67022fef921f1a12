#pragma once

#include "app/services/ColorSet.h"

#include <string_view>
#include <utility>
#include <vector>

namespace Kinetra::ColorConstants {

inline constexpr Engine::Color32 PicassoYellow{0xFF, 0xF1, 0x97}, LaserYellow{0xC1, 0xB5, 0x5F},
    PeachSchnappsPink{0xFF, 0xD9, 0xD1}, CinereousPink{0x9F, 0x83, 0x7D}, PineGladeGreen{0xBC, 0xC3, 0x8B},
    CamouflageGreen{0x6C, 0x7D, 0x59}, PeachOrange{0xFF, 0xCA, 0x98}, TanOrange{0xCC, 0xA1, 0x79},
    CornflowerBlue{0x67, 0x96, 0xF5}, QueenBlue{0x48, 0x63, 0x9B}, Grey{0x80, 0x80, 0x80}, Black{0x10, 0x10, 0x10},
    MintGreen{0xC0, 0xFF, 0xBF}, OxleyGreen{0x7A, 0xA5, 0x79};

// The colors of a category of blocks: primary for faces, secondary for edges.
struct ColorPair {
    Engine::Color32 Primary, Secondary;
};
inline constexpr ColorPair FlowBlockColors{PicassoYellow, LaserYellow},
    MathBlockColors{PeachSchnappsPink, CinereousPink}, MotorBlockColors{PineGladeGreen, CamouflageGreen},
    SensorBlockColors{PeachOrange, TanOrange}, SoundBlockColors{CornflowerBlue, QueenBlue},
    CompositeBlockColors{Grey, Black}, WidgetBlockColors{MintGreen, OxleyGreen};

// Returns the colors that a custom block can have, in the order in which they are offered. Projects store the names, so
// a name must never change.
const std::vector<std::pair<std::string_view, ColorSet>>& ColorSets();
// Returns the colors with this name, or the colors of sound blocks if the name is unknown.
const ColorSet& GetColorSetFromName(std::string_view name);

} // namespace Kinetra::ColorConstants
