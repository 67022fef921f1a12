#pragma once

#include "qbe/persistence/ProjectLinks.h"

// Records as live blocks. What cannot be a program is an error: no block is ever left out, or the next save would lose
// it.
namespace Programming::ProjectDeserializer {

using InstructionPtr = std::shared_ptr<InstructionBlock>;

// Puts all blocks in the place of those that are there. Those stay when the others cannot be made, which the text says.
std::optional<std::string> LoadBlockViews(const PCanvas& source, ICanvasView& destination);

// Each strip by its first block; none for an empty one.
std::vector<InstructionPtr> CreateSequences(const PCanvas& canvas);
InstructionPtr DeserializeSequence(const PSequence& sequence);
std::shared_ptr<DataBlock> DeserializePDataBlock(const PDataBlock& reporter);

// Makes the views of a block and of all that hangs from it; gives that of the block.
ISnapBlockView& CreateStrip(const std::shared_ptr<Block>& start, ICanvasView& canvas);
void CreateAndPlaceStrip(const std::shared_ptr<Block>& start, Engine::Vector2 position, ICanvasView& canvas);

} // namespace Programming::ProjectDeserializer
