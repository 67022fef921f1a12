#pragma once

#include "Block.h"
#include "qbe/snap/SnapPointBehaviour.h"

// What fits to what among the blocks, and what a connection means to the program.
namespace Programming {

// The strip. An end of a lane shows no block: the first and the last block of a lane have no neighbour there.

using FlowKnobBehaviour = KnobBehaviour<InstructionBlock*, InstructionBlock*>;
using FlowSocketBehaviour = SocketBehaviour<InstructionBlock*, InstructionBlock*>;

// Flow points count half a unit below where they are drawn.
inline constexpr Engine::Vector2 VisualFlowSnapPointOffset{0, -0.5f};

class FlowInBehaviour final : public FlowSocketBehaviour {
public:
    explicit FlowInBehaviour(InstructionBlock& block) : instruction(block) {}
    InstructionBlock* SocketValue() const override { return &instruction; }
    Engine::Vector2 VisualOffset() const override { return VisualFlowSnapPointOffset; }

protected:
    bool OtherCompatibilityCriteria(const Knob& knob) const override;

private:
    InstructionBlock& instruction;
};

class InnerEndBehaviour final : public FlowSocketBehaviour {
public:
    Engine::Vector2 VisualOffset() const override { return VisualFlowSnapPointOffset; }
};

class FlowOutBehaviour final : public FlowKnobBehaviour {
public:
    // After an end block nothing can follow but the end of a lane.
    FlowOutBehaviour(InstructionBlock& block, bool isEndBlock) : IsEndBlock(isEndBlock), instruction(block) {}
    const bool IsEndBlock;

    InstructionBlock* KnobValue() const override { return &instruction; }
    Engine::Vector2 VisualOffset() const override { return VisualFlowSnapPointOffset; }

protected:
    void OnConnectedTo(InstructionBlock* oldNext, InstructionBlock* newNext) override;

private:
    InstructionBlock& instruction;
};

class InnerStartBehaviour final : public FlowKnobBehaviour {
public:
    InnerStartBehaviour(InstructionBlock& block, std::size_t innerIndex) : InnerNr(innerIndex), instruction(block) {}
    std::size_t InnerNr;

    Engine::Vector2 VisualOffset() const override { return VisualFlowSnapPointOffset; }

protected:
    void OnConnectedTo(InstructionBlock* oldNext, InstructionBlock* newNext) override;

private:
    InstructionBlock& instruction;
};

// Values.

using DataKnobBehaviour = KnobBehaviour<std::shared_ptr<IValueProvider>, Block*>;
using DataSocketBehaviour = SocketBehaviour<std::shared_ptr<IValueProvider>, Block*>;

class DataOutBehaviour final : public DataKnobBehaviour {
public:
    explicit DataOutBehaviour(DataBlock& block) : source(block) {}
    DataBlock& Source() const { return source; }
    std::shared_ptr<IValueProvider> KnobValue() const override { return source.ParameterValueProvider(); }

protected:
    void OnConnectedTo(Block* oldOwner, Block* newOwner) override;

private:
    DataBlock& source;
};

class DataInSnapPointBehaviour final : public DataSocketBehaviour {
public:
    explicit DataInSnapPointBehaviour(Programming::Parameter& newParameter) : parameter(newParameter) {}
    Programming::Parameter& Parameter() const { return parameter; }
    Block* SocketValue() const override { return &parameter.Block; }
    bool AllowsMiddleSnapping() const override { return false; }
    void OnPreviewStart() override { parameter.OnSnapPreviewChanged(true); }
    void OnPreviewEnd() override { parameter.OnSnapPreviewChanged(false); }

protected:
    bool OtherCompatibilityCriteria(const Knob& knob) const override;
    void OnConnectedTo(std::shared_ptr<IValueProvider> oldProvider, std::shared_ptr<IValueProvider> newProvider,
                       bool updateInherited) override;

private:
    DataBlock* PluggedBlock() const;

    Programming::Parameter& parameter;
};

} // namespace Programming
