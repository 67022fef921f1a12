#pragma once

#include "qbe/views/inputs/BlockArgumentHandler.h"

#include <map>

namespace Kinetra {

// How a value is shown: as a text, an icon or a color.
struct ValueLook final : Programming::IParameterValueLook {
    std::string Text;
    Engine::SpritePtr Icon;
    std::optional<Engine::Color> Color;
    bool HasBorder = false;           // for colors that would not be visible on white
    bool AllowColorInversion = false; // the icon is white, and can be tinted to suit its background
};

// Creates and caches the looks of values, such as the icon of a port. Not all flavours have looks (see `HasLooks`).
class KinetraParameterLookProvider final : public Programming::IParameterLookProvider {
public:
    using LookPtr = std::shared_ptr<ValueLook>;

    // Returns the look of a value. For an unknown value, this is a text that begins with "MISSING", and an error is
    // logged.
    LookPtr GetInternalLookFromFlavor(Programming::ValueFlavour flavour, int value);

    std::shared_ptr<Programming::IParameterValueLook> GetLookFromFlavor(Programming::ValueFlavourType type,
                                                                        int value) override {
        return GetInternalLookFromFlavor(type, value);
    }
    Engine::Color GetColorFromFlavor(Programming::ValueFlavour flavour, int value) override;

private:
    std::map<std::pair<Programming::ValueFlavourType, int>, LookPtr> looks;
};

// Returns whether there is a `ValueLook` for each value of this flavour. Values of other flavours are shown as numbers
// or texts.
bool HasLooks(Programming::ValueFlavour flavour);

} // namespace Kinetra
