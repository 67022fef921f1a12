#pragma once

#include "engine/core/Event.h"
#include "qbe/values/ValueFlavourRules.h"
#include "qbe/values/ValueProvider.h"

#include <memory>

namespace Programming {

class Block;
class DataBlock;
class SnapPoint;

class ParameterDefinition {
public:
    // Without a default value, the parameter starts with 0, false or an empty text. Throws if the type of the default
    // value does not match `valueType`.
    ParameterDefinition(std::string name, ParameterValueType valueType, ParameterValueFlavourRule flavourRule = {},
                        const Value& defaultValue = {}, std::optional<float> minValue = {},
                        std::optional<float> maxValue = {}, bool inheritMinMaxValues = false,
                        std::string customFlavourIconPath = {});

    std::string Name;
    ParameterValueType ValueType;
    ParameterValueFlavourRule ValueFlavourRule;
    ProgramValue DefaultValue;
    std::optional<float> MinValue, MaxValue;
    // For parameters of reporters. If this is set and the user plugs the reporter into an input, the parameter takes
    // over the value of that input. If the value is a port, the user can only choose ports that the input allows.
    bool InheritMinMaxValues;
    std::string CustomFlavourIconPath;

    // Return the limit of this parameter or of the flavour, whichever is stricter.
    float ActualMin(ValueFlavour flavour) const;
    float ActualMax(ValueFlavour flavour) const;
};

// A fixed value, such as the one that the user has set for a parameter.
class ConstantValue final : public IValueProvider {
public:
    explicit ConstantValue(Programming::Value newValue) : value(std::move(newValue)) {}

    const Programming::Value& Value() const { return value; }
    void SetValue(Programming::Value newValue) {
        value = std::move(newValue);
        ++writeCount;
        OnNewValue(value);
    }
    Engine::Event<const Programming::Value&> OnNewValue;
    // Counts all calls of `SetValue`, even with the same value, so that a picker can tell whether the user has chosen
    // something.
    unsigned WriteCount() const { return writeCount; }

protected:
    Programming::Value GetValue(IValueReadAccess&) override { return value; }

private:
    Programming::Value value;
    unsigned writeCount = 0;
};

// One input of a block. It has a value of its own, which is used unless a reporter is plugged in.
class Parameter : public Engine::Trackable {
public:
    Parameter(std::shared_ptr<Programming::ParameterDefinition> definition, Programming::Block& block, int position);

    const std::shared_ptr<Programming::ParameterDefinition> ParameterDefinition;
    Programming::Block& Block;
    const int Position;
    const std::shared_ptr<ConstantValue> DefaultValueProvider;

    // The snap point for a reporter. Null for the cases of a switch, because no reporter can be plugged into them.
    SnapPoint* Socket = nullptr;
    DataBlock* Reporter() const;
    bool IsUsingDefaultValue() const { return !Reporter(); }
    // Returns the value of the reporter, or the parameter's own value if there is no reporter.
    std::shared_ptr<IValueProvider> ActiveValue() const;

    MaybeFlavour ValueFlavour() const { return valueFlavour; }
    // Sets the flavour and raises `OnValueFlavourChanged`. The event is also raised if the flavour was already set,
    // except for ports of hubs.
    void SetValueFlavour(Programming::ValueFlavour flavour);

    Programming::Value RawValue(IValueReadAccess& scope) const;
    float NumberValue(IValueReadAccess& scope) const;
    int IntValue(IValueReadAccess& scope) const;
    bool BooleanValue(IValueReadAccess& scope) const;
    std::optional<std::string> StringValue(IValueReadAccess& scope) const;
    std::optional<std::vector<float>> FloatArrayValue(IValueReadAccess& scope) const;

    Engine::Event<bool> OnUsingDefaultVPChanged;
    Engine::Event<Programming::ValueFlavour> OnValueFlavourChanged;
    // Raised when the canvas begins or stops showing that a dragged reporter would snap into this parameter. The
    // argument tells whether the parameter's own value should be visible.
    Engine::Event<bool> OnSnapPreview;
    void OnSnapPreviewChanged(bool started);

private:
    MaybeFlavour valueFlavour;
};

} // namespace Programming
