#pragma once

#include "qbe/model/Block.h"
#include "qbe/records/PCompositeBlockDefinition.h"
#include "qbe/snap/SnapBlockWorld.h"

// Converts blocks into records that can be stored.
namespace Programming::ProjectSerializer {

// What the blocks on the canvas of a custom block tell about its parameters and its return value.
struct Interface {
    std::vector<ValueFlavour> ParameterValueFlavours; // from parameter 1 to the last one that is used
    PDataType OutputType = PDataType::Dec;            // the type of the first reporter that is not plugged in
    ValueFlavour OutputValueFlavour;
};

// Stores all blocks in `destination`, but does not change its camera position.
Interface Save(const SnapBlockWorld& source, PCanvas& destination);

Positioned<PSequence> CreateSerializablePositionedSequence(const InstructionBlock& start);
Positioned<PDataBlock> CreateSerializablePositionedDataBlock(const DataBlock& reporter);

} // namespace Programming::ProjectSerializer
