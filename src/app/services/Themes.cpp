#include "Themes.h"

#include "foundation/logging/LogFactory.h"
#include "foundation/ui/kit/Pieces.h"

namespace Kinetra {

using namespace Common::Kit;

// Themes only differ in the color of the mat, the background of a screen. `tools/look/products.py` reads these colors
// from this file.
constexpr std::pair<std::string_view, Engine::Color> mats[]{
    {"default", Mat},
    {"freight-runner", Hex(0x6E7045)},
    {"parade-express", Hex(0xA0566B)},
    {"coach-runner", Hex(0x8A6A3C)},
    {"metro-commuter", Hex(0x4A709C)},
    {"metro-freight", Hex(0x3F7A63)},
    {"alpine-gondola", Hex(0x45798A)},
    {"gloom-manor", Hex(0x5E5878)},
    {"caped-squad", Hex(0xA35A3F)},
    {"orbit-rover", Hex(0x6A5F94)},
    {"mudlark", Hex(0x7B6650)},
    {"concert-keys", Hex(0x85608F)},
};

ThemeData GetThemeData(std::string_view identifier) {
    for (auto& [name, mat] : mats)
        if (name == identifier)
            return {mat, OwnBlockMat};
    Logging::LogFactory::Create("Kinetra.Themes").Error("There is no theme \"", identifier, "\"");
    return {};
}

} // namespace Kinetra
