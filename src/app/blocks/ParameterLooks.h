#pragma once

#include "qbe/views/inputs/BlockArgumentHandler.h"

#include <map>

namespace Kinetra {

// How one of a few values looks: in words, as a picture or as a colour.
struct ValueLook final : Programming::IParameterValueLook {
    std::string Text;
    Engine::SpritePtr Icon;
    std::optional<Engine::Color> Color;
    bool HasBorder = false;           // a colour that would be lost on white
    bool AllowColorInversion = false; // the picture is a white drawing: ink on white, and white where it is chosen
};

// The looks of all values that are not just numbers. Each is made when it is first asked for, and kept.
class KinetraParameterLookProvider final : public Programming::IParameterLookProvider {
public:
    using LookPtr = std::shared_ptr<ValueLook>;

    // An unknown value reads "MISSING", and is logged.
    LookPtr GetInternalLookFromFlavor(Programming::ValueFlavour flavour, int value);

    std::shared_ptr<Programming::IParameterValueLook> GetLookFromFlavor(Programming::ValueFlavourType type,
                                                                        int value) override {
        return GetInternalLookFromFlavor(type, value);
    }
    Engine::Color GetColorFromFlavor(Programming::ValueFlavour flavour, int value) override;

private:
    std::map<std::pair<Programming::ValueFlavourType, int>, LookPtr> looks;
};

// Whether values are shown by their looks; others are shown as numbers.
bool HasLooks(Programming::ValueFlavour flavour);

} // namespace Kinetra
