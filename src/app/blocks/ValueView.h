#pragma once

#include "ParameterLooks.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// Formats a number with at most two decimals, and with the decimal separator of the current culture.
std::string FormatNumber(float number);

// Shows a value on a tab, which is a small white label on a block. The parts for text, icon and color are created when
// they are first needed.
class ValueView final : public Engine::Component {
public:
    // `newKnob` is the height of the knob at the upper edge of the tab, which fits into a socket of the block. It is 0
    // for a tab without a knob.
    explicit ValueView(float newKnob) : knob(newKnob) {}

    void Show(const ValueLook& look);
    void ShowText(std::string text);
    // Shows the look of the value if it has one, otherwise a number or text.
    void Show(const Programming::Value& value, Programming::ParameterValueType type, Programming::ValueFlavour flavour,
              KinetraParameterLookProvider& looks);

    // Flashes red for a second, because the value was refused.
    void ShowInvalidValue();
    void Disabled() override;

private:
    static Engine::Routine Flash(ValueView* self);
    void Tint(Engine::Color color);
    void Add(Engine::Node node);
    void ShowOnly(const Engine::Graphic& part);
    void ShowIcon(const ValueLook& look);
    void ShowColor(const ValueLook& look);

    float knob;
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::Image> icon, color, colorCenter;
    Engine::RoutineHandle invalidRoutine;
};

} // namespace Kinetra
