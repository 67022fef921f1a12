/*
 * Checks the default values of parameter definitions and reads the current values of parameters. A
 * read goes through `ActiveValue`, which chooses the plugged-in reporter or else the parameter's
 * own constant, and `RawValue` evaluates that choice. The typed readers then convert the result.
 * Nothing is cached here, so each read evaluates again.
 */
#include "Parameter.h"

#include "Block.h"
#include "engine/core/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Programming {

namespace {

std::string DescribeValue(const Value& value) {
    if (auto text = std::get_if<std::string>(&value))
        return *text;
    if (auto truth = std::get_if<bool>(&value))
        return *truth ? "True" : "False";
    return Engine::ShortestText(AsNumberValue(value));
}

std::shared_ptr<ConstantValue> MakeLiteral(const ParameterDefinition* definition) {
    if (!definition)
        throw std::invalid_argument("Parameter definition must not be null");
    return std::make_shared<ConstantValue>(definition->DefaultValue.AsObjectValue());
}

// Converts the default value to the type of the parameter. Throws if the value does not fit this type.
ProgramValue VerifyValueForType(ParameterValueType type, const Value& value) {
    using enum ParameterValueType;
    // A missing default becomes the neutral value of the type, so a definition need not supply
    // one.
    if (IsNone(value)) {
        if (type == Boolean)
            return false;
        if (type == String)
            return "";
        return {type, 0.0f};
    }
    auto number = FindNumber(value);
    bool fits = ((type == Decimal || type == Integer) && number) ||
                (type == Boolean && std::holds_alternative<bool>(value)) ||
                (type == String && std::holds_alternative<std::string>(value));
    if (!fits)
        throw std::invalid_argument(DescribeValue(value) + " is not a " + ToText(type) + " but a " +
                                    std::string(TypeNameOf(value)));
    if (type != Integer)
        return {type, value};
    // In the default rounding mode, halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes
    // 4.
    auto rounded = std::nearbyint(*number);
    using Limits = std::numeric_limits<int>;
    // The negated test also rejects NaN, for which both comparisons are false. A default of 3e9
    // throws here too.
    if (!(rounded >= Limits::min() && rounded <= Limits::max()))
        throw std::overflow_error(DescribeValue(value) + " is no 32-bit integer");
    return static_cast<int>(rounded);
}

} // namespace

ParameterDefinition::ParameterDefinition(std::string name, ParameterValueType valueType,
                                         ParameterValueFlavourRule flavourRule, const Value& defaultValue,
                                         std::optional<float> minValue, std::optional<float> maxValue,
                                         bool inheritMinMaxValues, std::string customFlavourIconPath)
    : Name(std::move(name)),
      ValueType(valueType),
      ValueFlavourRule(flavourRule),
      DefaultValue(VerifyValueForType(valueType, defaultValue)),
      MinValue(minValue),
      MaxValue(maxValue),
      InheritMinMaxValues(inheritMinMaxValues),
      CustomFlavourIconPath(std::move(customFlavourIconPath)) {}

// The stricter limit wins: a parameter minimum of 0 and a flavour minimum of -100 give 0. Without
// a parameter minimum, the flavour alone decides.
float ParameterDefinition::ActualMin(ValueFlavour flavour) const {
    return std::max(MinValue.value_or(-INFINITY), static_cast<float>(flavour.MinValue()));
}

float ParameterDefinition::ActualMax(ValueFlavour flavour) const {
    return std::min(MaxValue.value_or(INFINITY), static_cast<float>(flavour.MaxValue()));
}

// The literal is built from the member `ParameterDefinition`, since the argument has been moved
// from. The member must therefore stay declared before `DefaultValueProvider`. Each parameter gets
// its own constant, so changing it leaves the shared definition alone.
Parameter::Parameter(std::shared_ptr<Programming::ParameterDefinition> definition, Programming::Block& block,
                     int position)
    : ParameterDefinition(std::move(definition)),
      Block(block),
      Position(position),
      DefaultValueProvider(MakeLiteral(ParameterDefinition.get())) {}

// The cast relies on `DataInSnapPointBehaviour`, which accepts only knobs that belong to a
// `DataBlock`. A parameter without a socket counts as unconnected.
DataBlock* Parameter::Reporter() const {
    auto peer = Socket ? Socket->ConnectedTo() : nullptr;
    return peer ? static_cast<DataBlock*>(&peer->SnapBlock) : nullptr;
}

// A reporter only hides the constant, which applies again once the reporter is unplugged.
std::shared_ptr<IValueProvider> Parameter::ActiveValue() const {
    if (auto reporter = Reporter())
        return reporter->ParameterValueProvider();
    return DefaultValueProvider;
}

// Setting an equal flavour again is ignored only if it is addressable; otherwise the event is
// raised anyway. The field is set first, so that handlers already find the new flavour.
void Parameter::SetValueFlavour(Programming::ValueFlavour flavour) {
    if (flavour == valueFlavour && flavour.IsAddressable())
        return;
    valueFlavour = flavour;
    OnValueFlavourChanged(flavour);
}

// Passes true only when a preview has ended and no reporter supplies the value.
void Parameter::OnSnapPreviewChanged(bool started) {
    OnSnapPreview(!started && IsUsingDefaultValue());
}

Value Parameter::RawValue(IValueReadAccess& scope) const {
    return ActiveValue()->Evaluate(scope);
}

float Parameter::NumberValue(IValueReadAccess& scope) const {
    return AsNumberValue(RawValue(scope));
}

int Parameter::IntValue(IValueReadAccess& scope) const {
    return Engine::RoundHalfAwayFromZero(NumberValue(scope));
}

bool Parameter::BooleanValue(IValueReadAccess& scope) const {
    return AsBooleanValue(RawValue(scope));
}

// A value of another type gives an empty result and is not converted to text.
std::optional<std::string> Parameter::StringValue(IValueReadAccess& scope) const {
    auto value = RawValue(scope);
    auto text = std::get_if<std::string>(&value);
    return text ? std::optional(*text) : std::nullopt;
}

std::optional<std::vector<float>> Parameter::FloatArrayValue(IValueReadAccess& scope) const {
    return AsFloatArrayValue(RawValue(scope));
}

} // namespace Programming
