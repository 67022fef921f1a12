#pragma once

#include "Block.h"

namespace Programming {

// Creates blocks with all their snap points. Other code finds these points by the names below.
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

// Create a block of this type. Throw if the definition does not exist, or if no block can be created from it.
std::shared_ptr<Block> CreateBlock(std::string_view typeName);
std::shared_ptr<Block> CreateBlock(std::shared_ptr<BlockDefinition> definition);

// Returns the number of lanes that the stored record of this block must have. For a switch, this number depends on the
// cases.
std::size_t GetBlockInnerCount(const Block& block);

// `InstructionBlock` calls these functions when its lanes change. `InsertInnerPair` inserts the snap points of a lane
// at the index `place` of `SnapPoints`. `UpdateFlowInSnapPointDependency` then updates the size of the block.
void InsertInnerPair(InstructionBlock& block, std::size_t innerIndex, std::size_t place);
void UpdateFlowInSnapPointDependency(InstructionBlock& block);

} // namespace BlockModelFactory

} // namespace Programming
