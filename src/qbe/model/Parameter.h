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
    // Without a default it is 0, false or the empty text. Fails for a default of another kind.
    ParameterDefinition(std::string name, ParameterValueType valueType, ParameterValueFlavourRule flavourRule = {},
                        const Value& defaultValue = {}, std::optional<float> minValue = {},
                        std::optional<float> maxValue = {}, bool inheritMinMaxValues = false,
                        std::string customFlavourIconPath = {});

    std::string Name;
    ParameterValueType ValueType;
    ParameterValueFlavourRule ValueFlavourRule;
    ProgramValue DefaultValue;
    std::optional<float> MinValue, MaxValue;
    // Takes over the default of the parameter that its reporter is plugged into.
    bool InheritMinMaxValues;
    std::string CustomFlavourIconPath;

    // Within the limits of the flavour, too.
    float ActualMin(ValueFlavour flavour) const;
    float ActualMax(ValueFlavour flavour) const;
};

// A value that somebody chose.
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
    // Choosing the same value again is a choice, too.
    unsigned WriteCount() const { return writeCount; }

protected:
    Programming::Value GetValue(IValueReadAccess&) override { return value; }

private:
    Programming::Value value;
    unsigned writeCount = 0;
};

// One input of a block: the value that stands in it, or the reporter that is plugged into it.
class Parameter : public Engine::Trackable {
public:
    Parameter(std::shared_ptr<Programming::ParameterDefinition> definition, Programming::Block& block, int position);

    const std::shared_ptr<Programming::ParameterDefinition> ParameterDefinition;
    Programming::Block& Block;
    const int Position;
    const std::shared_ptr<ConstantValue> DefaultValueProvider;

    // Where a reporter can be plugged in; the cases of a switch have none.
    SnapPoint* Socket = nullptr;
    DataBlock* Reporter() const;
    bool IsUsingDefaultValue() const { return !Reporter(); }
    // The reporter's, or else the parameter's own.
    std::shared_ptr<IValueProvider> ActiveValue() const;

    MaybeFlavour ValueFlavour() const { return valueFlavour; }
    // Told even when it is the old one, unless that names a port.
    void SetValueFlavour(Programming::ValueFlavour flavour);

    Programming::Value RawValue(IValueReadAccess& scope) const;
    float NumberValue(IValueReadAccess& scope) const;
    int IntValue(IValueReadAccess& scope) const;
    bool BooleanValue(IValueReadAccess& scope) const;
    std::optional<std::string> StringValue(IValueReadAccess& scope) const;
    std::optional<std::vector<float>> FloatArrayValue(IValueReadAccess& scope) const;

    Engine::Event<bool> OnUsingDefaultVPChanged;
    Engine::Event<Programming::ValueFlavour> OnValueFlavourChanged;
    // While a drag shows what a drop would do: whether the value in the parameter counts.
    Engine::Event<bool> OnSnapPreview;
    void OnSnapPreviewChanged(bool started);

private:
    MaybeFlavour valueFlavour;
};

} // namespace Programming
