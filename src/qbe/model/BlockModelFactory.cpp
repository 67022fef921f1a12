/*
 * Builds blocks from their definitions and gives them the snap points where other blocks attach.
 * Each snap point has a formula for its size, which refers to the connected point or to other
 * points of the same block. The size of a whole strip thus travels from its last block to its
 * first, and from the blocks in a lane to the block around them. Points must therefore exist
 * before a formula mentions them, which fixes the order in which they are added. When the lanes of
 * a block change, its flow-in formula has to be rebuilt.
 */
#include "BlockModelFactory.h"

#include "BlockDefinitionManager.h"
#include "BlockSnapBehaviours.h"
#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"
#include "foundation/util/Guid.h"
#include "qbe/snap/SnapModelLogic.h"

#include <stdexcept>

namespace Programming::BlockModelFactory {

using Formula = SnapPointFormula;
using enum SnapPointDimensionComponent;
using namespace DimensionConsts;

// The names of the two inner kinds tell the side of the lane, not the direction: the start of a
// lane is on its left and faces right, and the end faces left.
const SnapPointAttributes LeftOuterSeq{PhysicalDirection::Left, SnapSurface::Outer, false},
    RightOuterSeq{PhysicalDirection::Right, SnapSurface::Outer, true},
    BottomOuterData{PhysicalDirection::Down, SnapSurface::Outer, true},
    TopOuterData{PhysicalDirection::Up, SnapSurface::Outer, false},
    LeftInnerSeq{PhysicalDirection::Right, SnapSurface::Inner, true},
    RightInnerSeq{PhysicalDirection::Left, SnapSurface::Inner, true};

namespace {

// Makes a point as large as whatever is connected to it, but never smaller than the given minimum.
// With a minimum side of 2 and a peer whose sides are 1 and 5, the sides become 2 and 5.
SnapPointDimensionFormula AdaptToPeer(float side, float depth) {
    return {Formula::Max(side, Formula::Peer(Side1)), Formula::Max(side, Formula::Peer(Side2)),
            Formula::Max(depth, Formula::Peer(Depth))};
}

// One formula serves all parameters, because it only mentions the peer and no particular point.
const SnapPointDimensionFormula& HorizontalAdaptToPeerParameterFormula() {
    static const auto formula = AdaptToPeer(UnitSize.x, DataBlockHeight);
    return formula;
}

// The minimum depth is 0, so the end of a strip adds nothing to the length of the blocks before
// it.
const SnapPointDimensionFormula& VerticalAdaptToPeerFormula() {
    static const auto formula = AdaptToPeer(UnitSize.y, 0);
    return formula;
}

// Unlike the end of a strip, an empty lane keeps a minimum length, which leaves it visibly open.
const SnapPointDimensionFormula& InnerDefaultFormula() {
    static const auto formula = AdaptToPeer(UnitSize.y, DefaultEmptyInnerWidth);
    return formula;
}

// The size is fixed. The end of a lane does not grow with the block connected to it, because the
// start of the lane already measures the contents.
const SnapPointDimensionFormula& VerticalUnitDimensions() {
    static const SnapPointDimensionFormula formula{UnitSize.y, UnitSize.y, 0};
    return formula;
}

// The returned reference stays valid when more points are added, because the list holds pointers
// and not the points themselves.
SnapPoint& AddPoint(ISnapBlock& block, std::string name, const SnapPointAttributes& attributes,
                    std::unique_ptr<CommonSnapPointBehaviour> behaviour, const SnapPointDimensionFormula& formula) {
    block.SnapPoints.push_back(
        std::make_unique<SnapPoint>(std::move(name), attributes, block, std::move(behaviour), formula));
    return *block.SnapPoints.back();
}

// Also stores each point in its parameter. `ParameterArea` and the output formulas read it from
// there, so they can only be used after this step.
void AddParameterPoints(Block& block) {
    for (auto& parameter : block.Parameters())
        parameter->Socket =
            &AddPoint(block, GetParameterSnapPointName(static_cast<std::size_t>(parameter->Position)), BottomOuterData,
                      std::make_unique<DataInSnapPointBehaviour>(*parameter), HorizontalAdaptToPeerParameterFormula());
}

// The point must exist, because the result of the search is dereferenced unchecked.
SnapPoint& PointOf(const ISnapBlock& block, std::string_view name) {
    return *block.GetSnapPointByName(name);
}

// The two sides are measured from the point outwards, so only their sum is the full width.
Formula WidthOf(const SnapPoint& parameter) {
    return Formula::Of(parameter, Side1) + Formula::Of(parameter, Side2);
}

// The size of all parameters of a block together. They lie side by side.
struct ParameterArea {
    // These values only apply to a block without parameters. The first parameter replaces them
    // instead of adding to them. Two parameters that are 3 and 5 wide and 2 and 4 high give an
    // area 8 wide and 4 high.
    Formula width = 2 * UnitSize.x, height = 0;

    explicit ParameterArea(const Block& block) {
        for (std::size_t i = 0; i < block.Parameters().size(); ++i) {
            auto& point = *block.Parameters()[i]->Socket;
            width = i ? width + WidthOf(point) : WidthOf(point);
            height = i ? Formula::Max(height, Formula::Of(point, Depth)) : Formula::Of(point, Depth);
        }
    }
};

// The size of an instruction, including the blocks in its lanes and the blocks that follow it.
SnapPointDimensionFormula FlowInFormula(const InstructionBlock& block) {
    auto shape = block.Definition()->Shape();
    ParameterArea parameters(block);
    auto width = parameters.width;
    // `above` and `below` are measured from the line on which the blocks of a strip connect.
    // Parameters hang below it, so their height only counts there.
    Formula above = UnitSize.y, below = parameters.height + UnitSize.y;
    if (auto lanes = block.InnerCount()) {
        auto start = [&](std::size_t lane) -> SnapPoint& { return PointOf(block, GetInnerStartSnapPointName(lane)); };
        // The first lane continues on the line of the block itself, so its two sides count
        // separately above and below.
        above = Formula::Max(UnitSize.y, Formula::Of(start(0), Side1));
        auto inside = Formula::Of(start(0), Side2), length = Formula::Of(start(0), Depth);
        // The lanes lie below each other, so together they add one length to the width instead of
        // the sum of their lengths.
        for (std::size_t lane = 1; lane < lanes; ++lane)
            length = Formula::MaxWithGapMinimum(length, Formula::Of(start(lane), Depth), MinimumLaneStretch);
        width = width + length;
        switch (shape) {
        case BlockShape::SwitchCase:
        case BlockShape::IfElse:
            // Each further lane lies completely below the first one and adds both of its sides. If
            // the first lane reaches 4 down, the gap is 1 and the second lane has sides 2 and 3,
            // the result is 4 + 1 + 5 = 10.
            for (std::size_t lane = 1; lane < lanes; ++lane)
                inside = inside + InnerAir + WidthOf(start(lane));
            width = width + ((shape == BlockShape::SwitchCase ? SwitchCaseMiddleWidth + SwitchCaseRightWidth
                                                              : IfElseMiddleWidth + IfElseRightWidth) -
                             InstructionPadding);
            break;
        case BlockShape::Context:
            above = above + EnclosingTopHeight;
            inside = inside + EnclosingTopHeight;
            width = width + ContextblockExtraLeftWidth + EnclosingInstructionRightWidth;
            break;
        default:
            // Shapes handled here only count the height of the first lane. A new shape with
            // several lanes needs its own case.
            above = above + EnclosingTopHeight;
            width = width + EnclosingInstructionRightWidth;
            if (shape == BlockShape::LoopForever)
                width = width + LoopForeverPadding;
        }
        // Parameters and lanes lie side by side, so the taller of them decides.
        below = Formula::Max(below, inside);
    } else if (shape == BlockShape::End) {
        width = width + (block.Parameters().empty() ? TriggerPadding : TriggerWithParameterPadding);
    } else if (shape == BlockShape::Context) {
        width = width + ContextblockExtraLeftWidth;
    }
    // The flow-out point has taken over the size of everything that follows, so adding its depth
    // gives the length of the rest of the strip. If a block of width 10 is followed by a last
    // block of width 20, the last one reports 20 + 0, and this one 10 + 20 = 30.
    auto& next = PointOf(block, FlowOutSnapPointName);
    return {Formula::Max(above, Formula::Of(next, Side1)), Formula::Max(below, Formula::Of(next, Side2)),
            width + Formula::Of(next, Depth)};
}

void AddInstructionPoints(InstructionBlock& block) {
    auto shape = block.Definition()->Shape();
    if (shape == BlockShape::Comment)
        return;
    // Even a block that nothing can follow gets this point, with a different behaviour, because
    // `FlowInFormula` looks it up for every shape.
    AddPoint(block, std::string(FlowOutSnapPointName), RightOuterSeq,
             HasFlowOutSnapPoint(shape) ? std::make_unique<FlowKnobBehaviour>(block)
                                        : std::make_unique<EndBlockFlowOutBehaviour>(block),
             VerticalAdaptToPeerFormula());
    AddParameterPoints(block);
    // The list grows by two points per lane, so its current size is the place for the next pair.
    for (std::size_t lane = 0; lane < block.InnerCount(); ++lane)
        InsertInnerPair(block, lane, block.SnapPoints.size());
    // Such a block gets no anchor here, and no formula for its total size.
    if (!HasFlowInSnapPoint(shape))
        return;
    // The flow-in point comes last, because its size depends on all other points.
    block.AnchorSnapPoint = &AddPoint(block, std::string(FlowInSnapPointName), LeftOuterSeq,
                                      std::make_unique<FlowInBehaviour>(), FlowInFormula(block));
}

SnapPointDimensionFormula RegularOutputFormula(const DataBlock& block) {
    ParameterArea parameters(block);
    // The output is in the middle of the block. A parameter area 8 wide gives 4 on each side.
    auto half = Formula::WeightedAverage(parameters.width, 0, 0.5f);
    return {half, half, parameters.height + DataBlockHeight};
}

SnapPointDimensionFormula OperatorOutputFormula(const DataBlock& block) {
    // Needs two parameters; `at` throws if there are fewer.
    auto &left = *block.Parameters().at(0)->Socket, &right = *block.Parameters().at(1)->Socket;
    constexpr float border = BinaryOperatorMiddleWidth / 2;
    // The output is above the operator sign and not in the middle of the block. With a sign 2 wide
    // and operands 4 and 10 wide, the sides are 5 and 11.
    return {WidthOf(left) + border, WidthOf(right) + border,
            Formula::Max(DataBlockHeight,
                         Formula::Max(Formula::Of(left, Depth), Formula::Of(right, Depth)) + BinaryOperatorArmHeight)};
}

std::shared_ptr<Block> CreateDataBlock(std::shared_ptr<DataBlockDefinition> definition) {
    auto shape = definition->Shape();
    if (shape != BlockShape::RegularData && shape != BlockShape::BinaryInput)
        throw std::invalid_argument("shape: " + ToText(shape));
    auto block = Engine::Make<DataBlock>(std::move(definition));
    // Must come before the output point, whose formula reads the parameter points.
    AddParameterPoints(*block);
    block->AnchorSnapPoint =
        &AddPoint(*block, std::string(OutputSnapPointName), TopOuterData, std::make_unique<DataOutBehaviour>(*block),
                  shape == BlockShape::BinaryInput ? OperatorOutputFormula(*block) : RegularOutputFormula(*block));
    return block;
}

} // namespace

std::string GetParameterSnapPointName(std::size_t parameterIndex) {
    return std::string(ParameterSnapPointName) + std::to_string(parameterIndex);
}

std::string GetInnerStartSnapPointName(std::size_t innerIndex) {
    return std::string(InnerStartSnapPointName) + std::to_string(innerIndex);
}

std::string GetInnerEndSnapPointName(std::size_t innerIndex) {
    return std::string(InnerEndSnapPointName) + std::to_string(innerIndex);
}

// The reverse of `GetInnerStartSnapPointName`. Throws if the prefix is different or is not
// followed by a number from 0 up.
std::size_t GetInnerStartSnapPointIndex(std::string_view name) {
    auto index = name.starts_with(InnerStartSnapPointName)
                     ? Engine::ParseInteger(name.substr(InnerStartSnapPointName.size()))
                     : std::nullopt;
    if (!index || *index < 0)
        throw std::invalid_argument("No start of a lane: " + std::string(name));
    return static_cast<std::size_t>(*index);
}

// An unknown name leads to a null definition, for which the other overload throws. The manager
// must be initialized first.
std::shared_ptr<Block> CreateBlock(std::string_view typeName) {
    return CreateBlock(BlockDefinitionManager::Instance->GetBlockDefinition(typeName));
}

std::shared_ptr<Block> CreateBlock(std::shared_ptr<BlockDefinition> definition) {
    // Triggers and the lanes of custom blocks also take this path, because their definitions
    // derive from `InstructionBlockDefinition`.
    if (auto instruction = std::dynamic_pointer_cast<InstructionBlockDefinition>(definition)) {
        auto block = Engine::Make<InstructionBlock>(std::move(instruction));
        AddInstructionPoints(*block);
        return block;
    }
    if (auto data = std::dynamic_pointer_cast<DataBlockDefinition>(definition))
        return CreateDataBlock(std::move(data));
    // Comments get an identifier of their own but no snap points, so they cannot be connected to
    // other blocks.
    if (std::dynamic_pointer_cast<CommentBlockDefinition>(definition))
        return Engine::Make<CommentBlock>(std::move(definition), Common::NewGuid());
    throw std::logic_error("Does not support definitions of type " +
                           (definition ? Engine::NameOf(typeid(*definition)) : ""));
}

std::size_t GetBlockInnerCount(const Block& block) {
    // A switch has one lane for each case number and one more: 3 numbers make 4 lanes. The number
    // of lanes in its definition is ignored.
    if (block.Definition()->TypeName() == "SwitchCase")
        return block.AuxiliaryParameters.size() + 1;
    auto instruction = dynamic_cast<const InstructionBlock*>(&block);
    return instruction ? static_cast<std::size_t>(instruction->InstructionDefinition()->NumberOfInnerSequences()) : 0;
}

// Inserts the two ends of a lane next to each other, beginning at index `place` of the list, which
// may be at most its size. Lanes that already exist keep their names and indexes, so `innerIndex`
// must not be in use.
void InsertInnerPair(InstructionBlock& block, std::size_t innerIndex, std::size_t place) {
    auto start = std::make_unique<SnapPoint>(GetInnerStartSnapPointName(innerIndex), LeftInnerSeq, block,
                                             std::make_unique<FlowKnobBehaviour>(block, static_cast<int>(innerIndex)),
                                             InnerDefaultFormula());
    auto end = std::make_unique<SnapPoint>(GetInnerEndSnapPointName(innerIndex), RightInnerSeq, block,
                                           std::make_unique<FlowSocketBehaviour>(), VerticalUnitDimensions());
    // These references survive the moves below, which only hand over the pointers.
    auto &first = *start, &second = *end;
    auto position = block.SnapPoints.begin() + static_cast<std::ptrdiff_t>(place);
    // Inserting invalidates iterators, so the second insertion starts from the returned one.
    position = block.SnapPoints.insert(position, std::move(start));
    block.SnapPoints.insert(position + 1, std::move(end));
    SnapModelLogic::ConnectInnerPair(first, second);
}

// Must be called after lanes were added or removed, because the old formula still describes the
// previous lanes. The block needs a flow-in point.
void UpdateFlowInSnapPointDependency(InstructionBlock& block) {
    auto& flowIn = PointOf(block, FlowInSnapPointName);
    flowIn.DimensionFormula = FlowInFormula(block);
    // Drops the size that was computed with the old formula.
    flowIn.CurrentDimensions = {};
    // Updates the blocks before and around this block, because their sizes include the size of this block.
    if (flowIn.IsConnected())
        SnapModelLogic::PropagateDimensionChanges(*flowIn.ConnectedTo());
}

} // namespace Programming::BlockModelFactory
