#pragma once

#include "qbe/model/Block.h"
#include "qbe/records/PCompositeBlockDefinition.h"
#include "qbe/snap/SnapBlockWorld.h"

// Live blocks as records.
namespace Programming::ProjectSerializer {

// What a user-made block with these blocks inside is to those who use it.
struct Interface {
    std::vector<ValueFlavour> ParameterValueFlavours; // as far as they are used
    PDataType OutputType = PDataType::Dec;            // of the first loose reporter
    ValueFlavour OutputValueFlavour;
};

// Fills the canvas, except for where the camera stands.
Interface Save(const SnapBlockWorld& source, PCanvas& destination);

Positioned<PSequence> CreateSerializablePositionedSequence(const InstructionBlock& start);
Positioned<PDataBlock> CreateSerializablePositionedDataBlock(const DataBlock& reporter);

} // namespace Programming::ProjectSerializer
