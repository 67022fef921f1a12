/*
 * Keeps a parameter's own value within the range of its flavour, and runs the interaction that
 * edits it. The value lives in the parameter's `DefaultValueProvider`; the field itself remembers
 * the flavour. `SetParameter` has to come first, because the other methods use the parameter and
 * the handle that it sets. A new flavour leads to a clamp, which stores a corrected value through
 * `SetValue`. A click starts an interaction that applies the calculated flavour and then tells
 * `BlockArgumentHandler` about the beginning and the end of the change.
 */
#include "LiteralInput.h"

#include "BlockArgumentHandler.h"
#include "engine/core/Numbers.h"
#include "qbe/model/BlockSnapBehaviours.h"
#include "qbe/persistence/canvas/ValueFlavours.h"

namespace Programming {

LiteralInput::LiteralInput() {
    SetAlpha(0);
}

void LiteralInput::SetParameter(Programming::Parameter& newParameter) {
    parameter = newParameter;
    // Has to exist before the first `SetValueFlavour` below, which notifies the handle if the
    // flavour differs.
    handle = GetObject().Add<ArgumentHandle>(*this);
    flavours =
        newParameter.OnValueFlavourChanged.Connect(this, [this](ValueFlavour changed) { SetValueFlavour(changed); });
    auto show = [this](bool usesOwnValue) { GetObject().SetActive(usesOwnValue); };
    usage = newParameter.OnUsingDefaultVPChanged.Connect(this, show);
    preview = newParameter.OnSnapPreview.Connect(this, show);
    // The connections report later changes, so the initial visibility is set here.
    show(newParameter.IsUsingDefaultValue());

    auto& definition = *newParameter.ParameterDefinition;
    SetValueFlavour(newParameter.ValueFlavour().value_or(definition.ValueFlavourRule.Constant()));
}

void LiteralInput::SetValueFlavour(ValueFlavour newFlavour) {
    // The new flavour is stored before the clamp, which reads it. The handle is told last, when
    // the value already fits.
    bool isOther = std::exchange(flavour, newFlavour) != newFlavour;
    ClampValueToFlavourRange();
    if (isOther)
        handle->OnValueFlavourChanged();
}

LiteralInput::Tested LiteralInput::SetValue(const Value& value) {
    // A number out of range is stored at the nearest limit instead of being refused: with a range
    // of 0 to 10, 12 is stored as 10, and the result reports false.
    auto tested = TestValue(value);
    parameter->DefaultValueProvider->SetValue(tested.Validated);
    return tested;
}

LiteralInput::Tested LiteralInput::TestValue(const Value& value) const {
    switch (parameter->ParameterDefinition->ValueType) {
    case ParameterValueType::Boolean:
        return {true, AsBooleanValue(value)};
    case ParameterValueType::String:
        return {true, TextOf(value)};
    case ParameterValueType::Decimal:
    case ParameterValueType::Integer: {
        float number = AsNumberValue(value), min = static_cast<float>(flavour.MinValue()),
              max = static_cast<float>(flavour.MaxValue());
        return {!(number < min || number > max), std::clamp(number, min, max)};
    }
    default:
        return {true, value};
    }
}

void LiteralInput::ClampValueToFlavourRange() {
    // A boolean is valid in every flavour, so it needs no adjustment.
    if (parameter->ParameterDefinition->ValueType == ParameterValueType::Boolean)
        return;
    if (flavour.Category() == ValueFlavourCategory::BigLib || ClampValueToRange())
        return;
    if (flavour.Category() == ValueFlavourCategory::Enum && !flavour.HasItemValue(GetValue()))
        SetValue(flavour.ClosestValue(GetValue()));
}

bool LiteralInput::ClampValueToRange() {
    float min = static_cast<float>(flavour.MinValue()), max = static_cast<float>(flavour.MaxValue());
    if (flavour.IsAddressable() && parameter->ParameterDefinition->InheritMinMaxValues) {
        auto inherited = GetInheritMinMax(parameter->Block);
        // Inherited limits can narrow the range of the flavour but not widen it, and they lose
        // their fraction: 0 to 100 with inherited limits of -5 to 50.7 becomes 0 to 50.
        min = std::max(min, std::trunc(inherited.Min.value_or(min)));
        max = std::min(max, std::trunc(inherited.Max.value_or(max)));
    }
    auto value = FindNumber(GetValue());
    if (!value || !(*value < min || *value > max))
        return false;
    SetValue(*value < min ? min : max);
    return true;
}

LiteralInput::Limits LiteralInput::GetInheritMinMax(const Block& block) {
    // The recursion goes outwards and ends at a block that is no reporter or is not plugged in,
    // which has no limits to pass on.
    auto reporter = dynamic_cast<const DataBlock*>(&block);
    if (!reporter || reporter->IsRootOfExpression())
        return {};
    auto& place = static_cast<DataInSnapPointBehaviour&>(*reporter->GetTopSnapPoint()->ConnectedTo()->Behaviour);
    auto& parameter = place.Parameter();
    Limits limits{parameter.ParameterDefinition->MinValue, parameter.ParameterDefinition->MaxValue};
    auto outer = GetInheritMinMax(parameter.Block);
    if (limits.Min)
        limits.Min = std::max(*limits.Min, outer.Min.value_or(*limits.Min));
    if (limits.Max)
        limits.Max = std::min(*limits.Max, outer.Max.value_or(*limits.Max));
    return limits;
}

// Pickers are attached to the visible field. It is smaller than `Rect`, which is the touch area.
Engine::Vector2 LiteralInput::AdornerAttachPointRight() const {
    return Rect().ToWorld(Engine::Vector2{80, -27.5f});
}

Engine::Vector2 LiteralInput::AdornerAttachPointBottom() const {
    return Rect().ToWorld(Engine::Vector2{0, -82});
}

void LiteralInput::CollectGhostSources(std::vector<Engine::Image*>& sources) const {
    auto tab = parameter->Socket ? GetObject().FindInChildren<Engine::Image>() : nullptr;
    if (tab)
        sources.push_back(tab);
}

void LiteralInput::PointerClick(Engine::Pointer&) {
    if (!InteractionLifespan::CurrentInteractionIsInterruptable())
        return;
    // Cleared before the new interaction is constructed, because the constructor notes the write
    // count. A value stored during the clearing is then not taken for a change by the new picker.
    InteractionLifespan::SetInteraction(nullptr);
    InteractionLifespan::SetInteraction(std::make_shared<InputAdornerInteractionLifespan>(
        *this, ValueFlavourCalculator::CalculateValueFlavour(*parameter)));
}

void LiteralInput::Disabled() {
    Graphic::Disabled();
    auto picker = dynamic_cast<InputAdornerInteractionLifespan*>(InteractionLifespan::CurrentInteraction());
    // Another field's picker has to stay open when this field is hidden.
    if (picker && picker->IsOf(*this))
        InteractionLifespan::SetInteraction(nullptr);
}

InputAdornerInteractionLifespan::InputAdornerInteractionLifespan(LiteralInput& newInput, ValueFlavour newFlavour)
    : input(newInput),
      provider(newInput.Parameter()->DefaultValueProvider),
      flavour(newFlavour),
      initialCount(provider->WriteCount()) {}

void InputAdornerInteractionLifespan::BeginLifespan() {
    input->SetValueFlavour(flavour);
    BlockArgumentHandler::Instance().OnBlockArgumentChangeInitiated(input->Handle());
}

void InputAdornerInteractionLifespan::EndLifespan() {
    BlockArgumentHandler::Instance().OnBlockArgumentChangeEnded();
}

bool InputAdornerInteractionLifespan::HasValueChanged() const {
    return provider->WriteCount() != initialCount;
}

} // namespace Programming
