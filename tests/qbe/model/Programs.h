/*
 * Builds small block programs for tests and turns them into text that can be compared. Blocks come
 * from MakeBlock, Plug puts a reporter into a parameter, and Program writes a connected strip as
 * one line. FindFault goes through the views of a headless canvas and compares the stored and
 * shown sizes with those that FreshSizes evaluates anew. It also checks that connections hold in
 * both directions and that joined blocks lie where they are joined.
 */
#pragma once

#include "qbe/model/BlockEvents.h"
#include "tests/qbe/HeadlessView.h"

#include <gtest/gtest.h>

#include <sstream>
#include <unordered_map>

// Simple blocks, for tests that only put blocks together. The instructions do nothing.
namespace Programming {

struct IdleInstructionDefinition : InstructionBlockDefinition {
    using InstructionBlockDefinition::InstructionBlockDefinition;
    // Overridden because the base class looks for an interpreter by the type name and logs an
    // error if there is none, which would happen with made-up names.
    IInstructionInterpreter* Interpreter() override { return nullptr; }
};

struct ConstantDefinition : DataBlockDefinition {
    using DataBlockDefinition::DataBlockDefinition;
    std::shared_ptr<IValueProvider> CreateValue(ParameterList) override {
        return std::make_shared<ConstantValue>(Value(1.0f));
    }
};

// The shape decides the kind of block: a reporter shape gets a ConstantDefinition, any other an
// IdleInstructionDefinition. For a reporter, `type` is both the type of its parameters and of its
// own value.
inline std::shared_ptr<Block> MakeBlock(std::string name, BlockShape shape, std::size_t parameters = 0,
                                        ParameterValueType type = ParameterValueType::Decimal) {
    BlockDefinitionRecord record{.TypeName = std::move(name), .Shape = shape};
    // The comparison sees the count before it is lowered, so 2 adds two parameters and 0 adds
    // none. The unsigned counter wraps around at the end, but is not read again.
    while (parameters-- > 0)
        record.ParameterDefinitions.push_back(std::make_shared<ParameterDefinition>("value", type));
    if (CorrespondingBlockType(shape) == BlockType::Reporter)
        return BlockModelFactory::CreateBlock(std::make_shared<ConstantDefinition>(std::move(record), type));
    using enum BlockShape;
    int lanes = shape == IfElse || shape == SwitchCase                                  ? 2
                : shape == Loop || shape == LoopForever || shape == BlockShape::Context ? 1
                                                                                        : 0;
    return BlockModelFactory::CreateBlock(std::make_shared<IdleInstructionDefinition>(std::move(record), lanes));
}

// Plugs in a reporter that returns the provider's value.
inline void Plug(Parameter& parameter, std::shared_ptr<IValueProvider> provider) {
    // Hands out the given provider itself instead of a new one, so a test can keep a pointer to it
    // and watch its reads. The declared type is Boolean whatever the provider returns.
    struct Definition : DataBlockDefinition {
        std::shared_ptr<IValueProvider> provider;
        Definition(BlockDefinitionRecord record, std::shared_ptr<IValueProvider> newProvider)
            : DataBlockDefinition(std::move(record), ParameterValueType::Boolean), provider(std::move(newProvider)) {}
        std::shared_ptr<IValueProvider> CreateValue(ParameterList) override { return provider; }
    };
    BlockDefinitionRecord record{.TypeName = "Reporter", .Shape = BlockShape::RegularData};
    auto reporter =
        BlockModelFactory::CreateBlock(std::make_shared<Definition>(std::move(record), std::move(provider)));
    SnapSystemFacade::AttachSnapPoint(*reporter->AnchorSnapPoint, *parameter.Socket);
}

// Keeps what stands before the first '#', so "Loop#3" becomes "Loop". Without a '#', find returns
// npos and the name stays whole.
inline std::string NameOf(const std::string& blockName) {
    return blockName.substr(0, blockName.find('#'));
}

// Describes this block and all blocks that follow it in the strip. In "A(r) L[B C] D", r is plugged into A, and the
// lane of L contains B and C.
inline std::string Program(const Block& block) {
    auto text = block.Definition()->TypeName();
    std::string inputs;
    // Parameters without a reporter leave no trace, so "A(r)" does not tell which of two inputs
    // holds r.
    for (auto& parameter : block.Parameters()) {
        if (auto reporter = parameter->Reporter())
            inputs += (inputs.empty() ? "" : ",") + Program(*reporter);
    }
    if (!inputs.empty())
        text += "(" + inputs + ")";
    auto instruction = dynamic_cast<const InstructionBlock*>(&block);
    if (!instruction)
        return text;
    std::string lanes;
    for (auto first : instruction->Inners()) {
        // An empty lane still leaves its separator: one empty lane gives "[]", and two lanes with
        // B in the second give "[|B]".
        lanes += (lanes.empty() ? "[" : "|") + (first ? Program(*first) : "");
        if (first) {
            // The first block of a lane must not name the enclosing block, or any other, as its
            // previous instruction.
            EXPECT_EQ(first->PreviousInstruction(), nullptr);
        }
    }
    if (!lanes.empty())
        text += lanes + "]";
    auto next = instruction->NextInstruction();
    if (!next)
        return text;
    // The links must agree in both directions. A mismatch fails the test, but the text is still
    // completed.
    EXPECT_EQ(next->PreviousInstruction(), instruction);
    return text + " " + Program(*next);
}

// Computes sizes from the connections alone, and ignores those that the snap points have stored.
class FreshSizes final : public FormulaEnvironment {
public:
    SnapPoint* GetPeerOf(const SnapPoint& point) const override { return point.ConnectedTo(); }
    float GetValueOf(const SnapPoint& point, SnapPointDimensionComponent component) override {
        return Of(point).Component(component);
    }
    // Evaluating a point can lead back here for other points through GetValueOf, which may add to
    // the map. That is why `found` is taken from emplace afterwards and not from the earlier
    // lookup.
    SnapPointDimension Of(const SnapPoint& point) {
        auto found = sizes.find(&point);
        if (found == sizes.end())
            found = sizes.emplace(&point, Evaluate(point)).first;
        return found->second;
    }

private:
    // Entries are never dropped, so one object fits one state of the connections. FindFault makes
    // a new one for each call.
    std::unordered_map<const SnapPoint*, SnapPointDimension> sizes;
};

inline std::string ToText(const SnapPointDimension& size) {
    std::ostringstream text;
    text << (size.Valid ? "" : "never computed ") << size.Side1 << " " << size.Side2 << " " << size.Depth;
    return text.str();
}

// Returns what is wrong with the blocks on a canvas, or an empty text.
inline std::string FindFault(const HeadlessCanvas& canvas) {
    FreshSizes fresh;
    for (auto& view : canvas.Views()) {
        auto& block = view->SnapBlock();
        for (auto& point : block.SnapPoints) {
            auto name = point->FullName();
            auto peer = point->ConnectedTo();
            if (peer && peer->ConnectedTo() != point.get())
                return name + " is connected to " + peer->FullName() + ", which is not connected to it";
            // There is no exception for a lane without blocks: its inner points need a peer as
            // well.
            if (!peer && point->Attributes.Surface == SnapSurface::Inner)
                return name + " is the open end of a lane";
            if (peer && !peer->SnapBlock.View)
                return name + " is connected to a deleted block";
            auto size = fresh.Of(*point);
            // The stored size counts only if it is marked valid. The shown size below is compared
            // in any case.
            if (point->CurrentDimensions.Valid && point->CurrentDimensions != size)
                return name + " has size " + ToText(point->CurrentDimensions) + " instead of " + ToText(size);
            if (view->SizeOf(*point) != size)
                return name + " is shown with size " + ToText(view->SizeOf(*point)) + " instead of " + ToText(size);
        }
        auto anchor = block.AnchorSnapPoint;
        if (anchor && anchor->IsConnected()) {
            // The cast relies on the connected block having a HeadlessView too. A peer without a
            // view is reported in the loop above.
            auto& other = static_cast<HeadlessView&>(*anchor->ConnectedTo()->SnapBlock.View);
            auto distance = view->PositionOf(*anchor) - other.PositionOf(*anchor->ConnectedTo());
            // Positions are floats, so a gap of up to 0.01 passes. An offset of 3, 4 has length 5
            // and is reported.
            if (distance.Length() > 0.01f)
                return block.Name() + " is not where it is connected, but off by " + std::to_string(distance.x) + ", " +
                       std::to_string(distance.y);
        }
    }
    return "";
}

} // namespace Programming
