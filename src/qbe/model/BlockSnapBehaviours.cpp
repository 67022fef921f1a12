#include "BlockSnapBehaviours.h"

#include "BlockEvents.h"

namespace Programming {

namespace {

SnapBlockWorld* WorldOf(const Block& block) {
    return block.View ? block.View->SnapBlockWorld() : nullptr;
}

// Shows the block and all reporters plugged into it as running, or as not running if `source` is empty.
void Highlight(Block& block, const std::optional<HighlightingSource>& source) {
    BlockEvents::Instance().HighlightingChanged(block, source);
    for (auto& point : block.SnapPoints)
        if (point->Attributes.PhysicalDirection == PhysicalDirection::Down && point->IsConnected())
            if (auto plugged = dynamic_cast<DataBlock*>(&point->ConnectedTo()->SnapBlock))
                Highlight(*plugged, source);
}

// Returns whether this parameter of a dropped reporter can take over the value that the reporter covers. The types of
// two numbers may differ, because numbers from stored programs have another type than those that the user has just
// chosen. Refuses numbers beyond the limits of the parameter: for example, a speed is no port.
bool CanTakeOver(const Parameter& parameter, const Value& value) {
    auto& current = parameter.DefaultValueProvider->Value();
    auto number = FindNumber(value);
    if (!number || !FindNumber(current))
        return value.index() == current.index();
    auto& definition = *parameter.ParameterDefinition;
    return *number >= definition.MinValue.value_or(-INFINITY) && *number <= definition.MaxValue.value_or(INFINITY);
}

} // namespace

InstructionBlock* InstructionBehind(const SnapPoint* peer) {
    return peer && !peer->IsInner() ? static_cast<InstructionBlock*>(&peer->SnapBlock) : nullptr;
}

void FlowKnobBehaviour::OnConnectedTo(SnapPoint* oldPeer, SnapPoint* newPeer, bool) {
    auto& snapped = BlockEvents::Instance().SnappedToTheRightOfAnInstructionBlock;
    if (!snapped.HasSubscribers())
        return;
    auto oldNext = InstructionBehind(oldPeer), newNext = InstructionBehind(newPeer);
    auto right = newNext ? newNext : oldNext;
    snapped({instruction.Name(), right ? right->Name() : "", newNext != nullptr, InnerNr});
}

bool FlowInBehaviour::OtherCompatibilityCriteria(const Knob& knob) const {
    return !dynamic_cast<const EndBlockFlowOutBehaviour*>(&knob);
}

void DataOutBehaviour::OnConnectedTo(SnapPoint*, SnapPoint* newPeer, bool) {
    BlockEvents::Instance().OutputChanged(source, WorldOf(source));
    if (source.ViewObject())
        Highlight(source, newPeer ? static_cast<Block&>(newPeer->SnapBlock).HighlightedBy() : std::nullopt);
}

bool DataInSnapPointBehaviour::OtherCompatibilityCriteria(const Knob& knob) const {
    auto out = dynamic_cast<const DataOutBehaviour*>(&knob);
    return out && TypeConversionIsLegal(out->Source().ValueType(), parameter.ParameterDefinition->ValueType);
}

void DataInSnapPointBehaviour::OnConnectedTo(SnapPoint* oldPeer, SnapPoint*, bool updateInherited) {
    auto reporter = parameter.Reporter();
    auto& owner = parameter.Block;
    parameter.OnUsingDefaultVPChanged(!reporter);
    BlockEvents::Instance().InputChanged(parameter, WorldOf(owner));

    auto& own = parameter.DefaultValueProvider->Value();
    if (reporter && updateInherited)
        for (auto& inheriting : reporter->Parameters())
            if (inheriting->ParameterDefinition->InheritMinMaxValues && CanTakeOver(*inheriting, own))
                inheriting->DefaultValueProvider->SetValue(own);

    auto& snapped = BlockEvents::Instance().SnappedToAParameter;
    if (!snapped.HasSubscribers())
        return;
    if (oldPeer)
        snapped({owner.Name(), "", false, parameter.Position});
    if (reporter)
        snapped({owner.Name(), reporter->Name(), true, parameter.Position});
}

} // namespace Programming
