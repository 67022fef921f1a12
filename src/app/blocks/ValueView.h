#pragma once

#include "ParameterLooks.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// The number with at most two decimals, and the mark that people write here.
std::string FormatNumber(float number);

// A white tab that shows one value, and has only what it takes.
class ValueView final : public Engine::Component {
public:
    // How much of the tab's upper end is a knob.
    explicit ValueView(float newKnob) : knob(newKnob) {}

    void Show(const ValueLook& look);
    void ShowText(std::string text);
    // Whatever it is: by its look if it has one, else as a number.
    void Show(const Programming::Value& value, Programming::ParameterValueType type, Programming::ValueFlavour flavour,
              KinetraParameterLookProvider& looks);

    // Red for a second: the value was refused.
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
