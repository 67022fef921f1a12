#pragma once

#include "ArgumentHandle.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"
#include "qbe/views/Interaction.h"

namespace Programming {

class Block;

// The field below a parameter. It contains the parameter's value while no reporter is connected. The app draws the
// value, and a tap requests a picker from the app.
class LiteralInput : public Engine::Graphic, public Engine::IPointerDown, public Engine::IPointerClick {
public:
    using Tested = IArgumentHandle::Tested;

    LiteralInput();

    Programming::Parameter* Parameter() const { return parameter.Get(); }
    // Shows the value of this parameter, and follows changes of its flavour.
    void SetParameter(Programming::Parameter& newParameter);
    IArgumentHandle& Handle() const { return *handle; }

    ValueFlavour CurrentValueFlavour() const { return flavour; }
    // Changes the flavour, and adjusts the value to the range of the new flavour.
    void SetValueFlavour(ValueFlavour newFlavour);

    const Value& GetValue() const { return parameter->DefaultValueProvider->Value(); }
    Tested SetValue(const Value& value);
    Tested TestValue(const Value& value) const;

    // Where to attach a picker, in world coordinates.
    Engine::Vector2 AdornerAttachPointRight() const;
    Engine::Vector2 AdornerAttachPointBottom() const;

    struct Limits {
        std::optional<float> Min, Max;
    };
    // Returns the limits for the value that the reporter `block` returns. They come from the input that it is plugged
    // into. If this input belongs to another reporter, the limits for that reporter can narrow them further.
    static Limits GetInheritMinMax(const Block& block);

    // Adds the picture of the field to `sources`. The ghost, which shows where a dragged block will snap, is made of
    // copies of these pictures. The icon on the field is left out, because overlapping pictures would darken the ghost.
    void CollectGhostSources(std::vector<Engine::Image*>& sources) const;

    // Handles the press, so that the block does not receive it. Otherwise a long press on the field would request help.
    void PointerDown(Engine::Pointer&) override {}
    void PointerClick(Engine::Pointer& pointer) override;
    // Closes the picker if it is open for this field.
    void Disabled() override;

protected:
    // Draws nothing. This component only receives touches.
    void Build(Engine::Mesh&) override {}

private:
    void ClampValueToFlavourRange();
    bool ClampValueToRange();

    Engine::Ref<Programming::Parameter> parameter;
    Engine::Ref<ArgumentHandle> handle;
    ValueFlavour flavour;
    Engine::Connection usage, preview, flavours;
};

// The interaction while a picker is open for a field.
class InputAdornerInteractionLifespan final : public InteractionLifespan {
public:
    InputAdornerInteractionLifespan(LiteralInput& newInput, ValueFlavour newFlavour);

    bool Interruptable() const override { return true; }
    void BeginLifespan() override;
    void EndLifespan() override;
    // Returns true if a value was stored, even if it is the same value as before.
    bool HasValueChanged() const;
    bool IsOf(const LiteralInput& field) const { return input == &field; }

private:
    Engine::Ref<LiteralInput> input;
    std::shared_ptr<ConstantValue> provider;
    ValueFlavour flavour;
    unsigned initialCount;
};

} // namespace Programming
