#pragma once

#include "Block.h"
#include "qbe/snap/DimensionConsts.h"
#include "qbe/snap/SnapPointBehaviour.h"

// What fits to what among the blocks, and what a connection means to the program.
namespace Programming {

// The strip.

struct Flow;

// The instruction that a point of the strip leads to. The first and the last block of a lane have no neighbour there.
InstructionBlock* InstructionBehind(const SnapPoint* peer);

class FlowSocketBehaviour : public SocketBehaviour<Flow> {
public:
    Engine::Vector2 VisualOffset() const override { return DimensionConsts::VisualFlowSnapPointOffset; }
};

class FlowKnobBehaviour : public KnobBehaviour<Flow> {
public:
    // Outside of a lane `InnerNr` is -1.
    explicit FlowKnobBehaviour(InstructionBlock& block, int innerNr = -1) : InnerNr(innerNr), instruction(block) {}
    int InnerNr;

    Engine::Vector2 VisualOffset() const override { return DimensionConsts::VisualFlowSnapPointOffset; }
    void OnConnectedTo(SnapPoint* oldPeer, SnapPoint* newPeer, bool updateInherited) override;

private:
    InstructionBlock& instruction;
};

// Nothing can follow but the end of a lane.
class EndBlockFlowOutBehaviour final : public FlowKnobBehaviour {
    using FlowKnobBehaviour::FlowKnobBehaviour;
};

class FlowInBehaviour final : public FlowSocketBehaviour {
protected:
    bool OtherCompatibilityCriteria(const Knob& knob) const override;
};

// Values.

struct Data;

class DataOutBehaviour final : public KnobBehaviour<Data> {
public:
    explicit DataOutBehaviour(DataBlock& block) : source(block) {}
    DataBlock& Source() const { return source; }
    void OnConnectedTo(SnapPoint* oldPeer, SnapPoint* newPeer, bool updateInherited) override;

private:
    DataBlock& source;
};

class DataInSnapPointBehaviour final : public SocketBehaviour<Data> {
public:
    explicit DataInSnapPointBehaviour(Programming::Parameter& newParameter) : parameter(newParameter) {}
    Programming::Parameter& Parameter() const { return parameter; }
    bool AllowsMiddleSnapping() const override { return false; }
    void OnConnectedTo(SnapPoint* oldPeer, SnapPoint* newPeer, bool updateInherited) override;
    void OnPreviewStart() override { parameter.OnSnapPreviewChanged(true); }
    void OnPreviewEnd() override { parameter.OnSnapPreviewChanged(false); }

protected:
    bool OtherCompatibilityCriteria(const Knob& knob) const override;

private:
    Programming::Parameter& parameter;
};

} // namespace Programming
