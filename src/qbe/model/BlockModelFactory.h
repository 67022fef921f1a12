#pragma once

#include "Block.h"

namespace Programming {

// Makes blocks with all their snap points. Projects and views find the points by the names below.
namespace BlockModelFactory {

extern const SnapPointAttributes LeftOuterSeq, RightOuterSeq, BottomOuterData, TopOuterData, LeftInnerSeq,
    RightInnerSeq;

inline constexpr std::string_view FlowInSnapPointName = "flow_in", FlowOutSnapPointName = "flow_out",
                                  ParameterSnapPointName = "parameter_", OutputSnapPointName = "output",
                                  InnerStartSnapPointName = "inner_start_", InnerEndSnapPointName = "inner_end_";
std::string GetParameterSnapPointName(std::size_t parameterIndex);
std::string GetInnerStartSnapPointName(std::size_t innerIndex);
std::string GetInnerEndSnapPointName(std::size_t innerIndex);
std::size_t GetInnerStartSnapPointIndex(std::string_view name);

// Both fail for what does not exist.
std::shared_ptr<Block> CreateBlock(std::string_view typeName);
std::shared_ptr<Block> CreateBlock(std::shared_ptr<BlockDefinition> definition);

// How many lanes a stored block has.
std::size_t GetBlockInnerCount(const Block& block);

// For `InstructionBlock`: a new lane at that place among the snap points, and the size of a switch after its lanes
// changed.
void InsertInnerPair(InstructionBlock& block, std::size_t innerIndex, std::size_t place);
void UpdateFlowInSnapPointDependency(InstructionBlock& block);

} // namespace BlockModelFactory

} // namespace Programming
