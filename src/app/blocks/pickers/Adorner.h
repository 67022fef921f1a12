#pragma once

#include "app/blocks/ParameterLooks.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// What a picker has to say.
struct AdornerChange {
    Programming::Value Value;
    // What the block shows until the picker closes. Without it the value is stored at once.
    std::optional<std::string> TempValue{};
    bool Problematic = false; // what was entered lies beyond the limits
};

enum class AdornerViewType {
    None,
    IntegerNumberPad,
    DecimalNumberPad,
    HorizontalSlider,
    VerticalSlider,
    RotationDial,
    Enum,
    ScrollableEnum
};

// What a picker is made for.
struct AdornerData {
    struct Icon {
        const char* path = nullptr;
        bool mirrored = false;
    };
    using ValueLookPair = std::pair<int, KinetraParameterLookProvider::LookPtr>;

    AdornerViewType Type{};
    std::pair<float, float> MinMaxValue{};
    Programming::Value Value;
    Icon MinIcon{}, MaxIcon{};
    const char* SwitcherIcon = nullptr;
    std::vector<ValueLookPair> ValueLookPairs{};
};

// A way to choose a value. Pickers lie in a panel with others of their kind and say what was chosen.
class Adorner : public Engine::Component {
public:
    Engine::Event<const AdornerChange&> Changed;

    // It comes to the front of its pair; this is the present value.
    virtual void SetFocus(const Programming::Value& value) = 0;
};

// How high pickers are that stand in a pair.
inline constexpr float AdornerHeight = 324;

// Each has the size that it needs.
Engine::Node NumpadTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);
Engine::Node SliderTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);
Engine::Node RotationDialTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);
Engine::Node EnumTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);

} // namespace Kinetra
