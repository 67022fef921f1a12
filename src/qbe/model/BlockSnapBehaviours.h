#pragma once

#include "Block.h"
#include "qbe/snap/DimensionConsts.h"
#include "qbe/snap/SnapPointBehaviour.h"

// Decides which blocks can be connected, and raises `BlockEvents` when a connection changes.
namespace Programming {

// Marks the snap points that connect the blocks of a strip. They do not fit into snap points with another mark.
struct Flow;

// Returns the instruction that `peer` belongs to. Returns null if `peer` is the start or end of a lane, because an
// enclosing block is not a neighbour of the blocks in its lanes.
InstructionBlock* InstructionBehind(const SnapPoint* peer);

class FlowSocketBehaviour : public SocketBehaviour<Flow> {
public:
    Engine::Vector2 VisualOffset() const override { return DimensionConsts::VisualFlowSnapPointOffset; }
};

class FlowKnobBehaviour : public KnobBehaviour<Flow> {
public:
    // `innerNr` is the index of the lane that starts at this point, or -1 if no lane starts here.
    explicit FlowKnobBehaviour(InstructionBlock& block, int innerNr = -1) : InnerNr(innerNr), instruction(block) {}
    int InnerNr;

    Engine::Vector2 VisualOffset() const override { return DimensionConsts::VisualFlowSnapPointOffset; }
    void OnConnectedTo(SnapPoint* oldPeer, SnapPoint* newPeer, bool updateInherited) override;

private:
    InstructionBlock& instruction;
};

// The right end of a block that ends a strip. No block can follow here, but the block can be the last one in a lane.
class EndBlockFlowOutBehaviour final : public FlowKnobBehaviour {
    using FlowKnobBehaviour::FlowKnobBehaviour;
};

class FlowInBehaviour final : public FlowSocketBehaviour {
protected:
    bool OtherCompatibilityCriteria(const Knob& knob) const override;
};

// Marks the snap points that connect reporters with parameters.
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
