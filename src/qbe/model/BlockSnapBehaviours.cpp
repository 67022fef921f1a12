#include "BlockSnapBehaviours.h"

#include "BlockEvents.h"

namespace Programming {

namespace {

void SignalConnection(InstructionBlock& left, InstructionBlock* oldNext, InstructionBlock* newNext, int innerIndex) {
    auto& snapped = BlockEvents::Instance().SnappedToTheRightOfAnInstructionBlock;
    auto right = newNext ? newNext : oldNext;
    if (snapped.HasSubscribers())
        snapped({left.Name(), right ? right->Name() : "", newNext != nullptr, innerIndex});
}

SnapBlockWorld* WorldOf(const Block& block) {
    return block.View ? block.View->SnapBlockWorld() : nullptr;
}

// A reporter lights up with the block that it is plugged into, with all that is plugged into it.
void Highlight(Block& block, const std::optional<HighlightingSource>& source) {
    BlockEvents::Instance().HighlightingChanged(block, source);
    for (auto& point : block.SnapPoints)
        if (point->Attributes.PhysicalDirection == PhysicalDirection::Down && point->IsConnected())
            if (auto plugged = dynamic_cast<DataBlock*>(&point->ConnectedTo()->SnapBlock))
                Highlight(*plugged, source);
}

} // namespace

bool FlowInBehaviour::OtherCompatibilityCriteria(const Knob& knob) const {
    auto out = dynamic_cast<const FlowOutBehaviour*>(&knob);
    return !out || !out->IsEndBlock;
}

void FlowOutBehaviour::OnConnectedTo(InstructionBlock* oldNext, InstructionBlock* newNext) {
    SignalConnection(instruction, oldNext, newNext, -1);
}

void InnerStartBehaviour::OnConnectedTo(InstructionBlock* oldNext, InstructionBlock* newNext) {
    SignalConnection(instruction, oldNext, newNext, static_cast<int>(InnerNr));
}

void DataOutBehaviour::OnConnectedTo(Block*, Block* newOwner) {
    BlockEvents::Instance().OutputChanged(source, WorldOf(source));
    if (source.ViewObject())
        Highlight(source, newOwner ? newOwner->HighlightedBy() : std::nullopt);
}

bool DataInSnapPointBehaviour::OtherCompatibilityCriteria(const Knob& knob) const {
    auto out = dynamic_cast<const DataOutBehaviour*>(&knob);
    return out && TypeConversionIsLegal(out->Source().ValueType(), parameter.ParameterDefinition->ValueType);
}

DataBlock* DataInSnapPointBehaviour::PluggedBlock() const {
    auto out = dynamic_cast<DataOutBehaviour*>(Peer());
    return out ? &out->Source() : nullptr;
}

void DataInSnapPointBehaviour::OnConnectedTo(std::shared_ptr<IValueProvider> oldProvider,
                                             std::shared_ptr<IValueProvider> newProvider, bool updateInherited) {
    parameter.SetActiveValue(newProvider ? newProvider : parameter.DefaultValueProvider);
    auto& owner = parameter.Block;
    BlockEvents::Instance().InputChanged(parameter, WorldOf(owner));

    auto plugged = PluggedBlock();
    auto& own = parameter.DefaultValueProvider->Value();
    if (plugged && updateInherited)
        for (auto& inheriting : plugged->Parameters()) {
            auto& theirs = *inheriting->DefaultValueProvider;
            if (inheriting->ParameterDefinition->InheritMinMaxValues && theirs.Value().index() == own.index())
                theirs.SetValue(own);
        }

    auto& snapped = BlockEvents::Instance().SnappedToAParameter;
    if (!snapped.HasSubscribers())
        return;
    if (oldProvider)
        snapped({owner.Name(), "", false, parameter.Position});
    if (plugged)
        snapped({owner.Name(), plugged->Name(), true, parameter.Position});
}

} // namespace Programming
