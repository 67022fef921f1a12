/*
 * Connects the app to one parameter: reads and tests go through the parameter's field, and changes
 * are reported as events. A change made through the handle is reported by `SetCurrentValue`, any
 * other new value by the listener from the constructor. `isSetting` decides between the two, so
 * that one change does not cause two events.
 */
#include "ArgumentHandle.h"

#include "LiteralInput.h"
#include "qbe/model/Block.h"

namespace Programming {

ArgumentHandle::ArgumentHandle(LiteralInput& newInput) : input(newInput) {
    newValues = Parameter().DefaultValueProvider->OnNewValue.Connect([this](const Value& value) {
        if (!isSetting)
            OnValueChanged({value, value, true});
    });
}

Parameter& ArgumentHandle::Parameter() const {
    return *input.Parameter();
}

ValueFlavour ArgumentHandle::ValueFlavour() const {
    return input.CurrentValueFlavour();
}

std::pair<float, float> ArgumentHandle::MinMaxValue() const {
    auto& definition = *Parameter().ParameterDefinition;
    auto flavour = ValueFlavour();
    float min = definition.ActualMin(flavour), max = definition.ActualMax(flavour);
    // Inherited limits can only narrow the parameter's own range, and a missing one changes
    // nothing. Own limits 0 to 100 with inherited limits 10 to 200 give 10 to 100.
    if (flavour.IsAddressable() && definition.InheritMinMaxValues) {
        auto inherited = LiteralInput::GetInheritMinMax(Parameter().Block);
        min = std::max(min, inherited.Min.value_or(min));
        max = std::min(max, inherited.Max.value_or(max));
    }
    return {min, max};
}

Engine::Vector2 ArgumentHandle::RightAttachPosition() const {
    return input.AdornerAttachPointRight();
}

Engine::Vector2 ArgumentHandle::BottomAttachPosition() const {
    return input.AdornerAttachPointBottom();
}

Value ArgumentHandle::GetCurrentValue() const {
    auto& value = input.GetValue();
    // The stored value may have another type than the parameter declares, so it is converted to
    // the declared one.
    switch (ValueType()) {
    case ParameterValueType::Decimal:
        return AsNumberValue(value);
    case ParameterValueType::Boolean:
        return AsBooleanValue(value);
    case ParameterValueType::String:
        return TextOf(value);
    default:
        return value;
    }
}

IArgumentHandle::Tested ArgumentHandle::SetCurrentValue(const Value& value) {
    auto tested = [&] {
        // `isSetting` must become false again even if a listener throws. Otherwise the app would no longer be told when
        // something else changes the value.
        struct Setting {
            bool& flag;
            // Runs before `OnValueChanged` below, so if a listener of that event changes the value
            // elsewhere, this is reported too.
            ~Setting() { flag = false; }
        } setting{isSetting = true};
        return input.SetValue(value);
    }();
    // Sent even if the value was not accepted, so listeners must check the flag and use the
    // validated value.
    OnValueChanged({value, tested.Validated, tested.Accepted});
    return tested;
}

IArgumentHandle::Tested ArgumentHandle::TestValue(const Value& value) const {
    return input.TestValue(value);
}

ParameterValueType ArgumentHandle::ValueType() const {
    return Parameter().ParameterDefinition->ValueType;
}

std::string ArgumentHandle::BlockID() const {
    auto root = Parameter().Block.RootObject();
    return root ? root->Name() : "";
}

std::string ArgumentHandle::BlockName() const {
    return Parameter().Block.Definition()->TypeName();
}

std::array<Engine::Vector2, 4> ArgumentHandle::BlockWorldCorners() const {
    return input.Rect().WorldCorners();
}

int ArgumentHandle::ParameterIndex() const {
    return Parameter().Position;
}

void ArgumentHandle::ReportAdornerClosed() {
    // Ends the interaction only if it belongs to an input adorner. If another kind has replaced it
    // by now, that one continues.
    if (dynamic_cast<InputAdornerInteractionLifespan*>(InteractionLifespan::CurrentInteraction()))
        InteractionLifespan::SetInteraction(nullptr);
}

} // namespace Programming
