#pragma once

#include "ArgumentHandle.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"
#include "qbe/views/Interaction.h"

namespace Programming {

class Block;

// The field below a parameter in which its value stands while no reporter is plugged in. The app draws what is in it; a
// tap asks for a picker.
class LiteralInput : public Engine::Graphic, public Engine::IPointerDown, public Engine::IPointerClick {
public:
    using Tested = IArgumentHandle::Tested;

    LiteralInput();

    Programming::Parameter* Parameter() const { return parameter.Get(); }
    // Follows its flavour from here on.
    void SetParameter(Programming::Parameter& newParameter);
    IArgumentHandle& Handle() const { return *handle; }

    ValueFlavour CurrentValueFlavour() const { return flavour; }
    // Brings the value into the flavour's range.
    void SetValueFlavour(ValueFlavour newFlavour);

    const Value& GetValue() const { return parameter->DefaultValueProvider->Value(); }
    Tested SetValue(const Value& value);
    Tested TestValue(const Value& value) const;

    // Where in the world a picker attaches.
    Engine::Vector2 AdornerAttachPointRight() const;
    Engine::Vector2 AdornerAttachPointBottom() const;

    struct Limits {
        std::optional<float> Min, Max;
    };
    // Of the parameters that the block is plugged into, as far as each declares them.
    static Limits GetInheritMinMax(const Block& block);

    // The app's first picture, a tab below the block. What lies on it or on a lane would make the ghost darker.
    void CollectGhostSources(std::vector<Engine::Image*>& sources) const;

    // The block does not hear of it: a long press asks for no help.
    void PointerDown(Engine::Pointer&) override {}
    void PointerClick(Engine::Pointer& pointer) override;
    // Its picker closes.
    void Disabled() override;

protected:
    // It only answers touches.
    void Build(Engine::Mesh&) override {}

private:
    void ClampValueToFlavourRange();
    bool ClampValueToRange();

    Engine::Ref<Programming::Parameter> parameter;
    Engine::Ref<ArgumentHandle> handle;
    ValueFlavour flavour;
    Engine::Connection usage, preview, flavours;
};

// A picker for the field is open.
class InputAdornerInteractionLifespan final : public InteractionLifespan {
public:
    InputAdornerInteractionLifespan(LiteralInput& newInput, ValueFlavour newFlavour);

    bool Interruptable() const override { return true; }
    void BeginLifespan() override;
    void EndLifespan() override;
    // Storing the same value again is a change, too.
    bool HasValueChanged() const;
    bool IsOf(const LiteralInput& field) const { return input == &field; }

private:
    Engine::Ref<LiteralInput> input;
    std::shared_ptr<ConstantValue> provider;
    ValueFlavour flavour;
    unsigned initialCount;
};

} // namespace Programming
