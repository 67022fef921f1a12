#pragma once

#include "app/blocks/ParameterLooks.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// Describes what the user has entered in a picker.
struct AdornerChange {
    Programming::Value Value;
    // The text that the block shows until the picker closes and `Value` is stored. If null, `Value` is stored
    // immediately.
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

// Describes the picker to create.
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

// A picker, with which the user changes a value on a block.
class Adorner : public Engine::Component {
public:
    Engine::Event<const AdornerChange&> Changed;

    // Lets the picker show the current value. Called each time the picker appears.
    virtual void SetFocus(const Programming::Value& value) = 0;
};

// The height of the pickers for numbers and of lists that scroll. Only the horizontal slider has a smaller height.
inline constexpr float AdornerHeight = 324;

// Templates of the pickers. Each node has the size that its picker needs.
Engine::Node NumpadTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);
Engine::Node SliderTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);
Engine::Node RotationDialTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);
Engine::Node EnumTemplate(const AdornerData& data, Engine::Ref<Adorner>& adorner);

} // namespace Kinetra
