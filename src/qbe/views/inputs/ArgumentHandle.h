#pragma once

#include "engine/scene/Component.h"
#include "qbe/model/Parameter.h"
#include "qbe/records/FacadeValues.h"

#include <array>

namespace Programming {

class LiteralInput;

// Lets the app read and change the value of a parameter. Destroyed together with the parameter's field.
class IArgumentHandle {
public:
    struct Tested {
        bool Accepted;
        Value Validated; // the value to store: if it was not accepted, the nearest allowed one
    };

    virtual ~IArgumentHandle() = default;

    virtual Programming::ValueFlavour ValueFlavour() const = 0;
    virtual std::pair<float, float> MinMaxValue() const = 0;
    // Where to attach a picker, in world coordinates.
    virtual Engine::Vector2 RightAttachPosition() const = 0;
    virtual Engine::Vector2 BottomAttachPosition() const = 0;

    virtual Value GetCurrentValue() const = 0;
    virtual Tested SetCurrentValue(const Value& value) = 0;
    virtual Tested TestValue(const Value& value) const = 0;
    virtual ParameterValueType ValueType() const = 0;

    virtual std::string BlockID() const = 0;
    virtual std::string BlockName() const = 0;
    virtual std::array<Engine::Vector2, 4> BlockWorldCorners() const = 0;
    virtual int ParameterIndex() const = 0;

    virtual void ReportAdornerClosed() = 0;

    Engine::Event<const ValueChangedResponse&> OnValueChanged;
    // Happens when the number gets another meaning, for example a color instead of a speed. The app must then show it
    // differently.
    Engine::Event<> OnValueFlavourChanged;
};

class ArgumentHandle final : public Engine::Component, public IArgumentHandle {
public:
    explicit ArgumentHandle(LiteralInput& newInput);

    Programming::ValueFlavour ValueFlavour() const override;
    std::pair<float, float> MinMaxValue() const override;
    Engine::Vector2 RightAttachPosition() const override;
    Engine::Vector2 BottomAttachPosition() const override;
    Value GetCurrentValue() const override;
    Tested SetCurrentValue(const Value& value) override;
    Tested TestValue(const Value& value) const override;
    ParameterValueType ValueType() const override;
    std::string BlockID() const override;
    std::string BlockName() const override;
    std::array<Engine::Vector2, 4> BlockWorldCorners() const override;
    int ParameterIndex() const override;
    void ReportAdornerClosed() override;

private:
    Programming::Parameter& Parameter() const;

    LiteralInput& input; // belongs to the same object, so both are destroyed together
    bool isSetting = false;
    Engine::Connection newValues;
};

} // namespace Programming
