#pragma once

#include "qbe/persistence/ProjectLinks.h"

// Creates blocks from stored records. If a block cannot be created, loading fails, because the next save would lose a
// block that was left out. Only comments that are switched off or have no stored text are left out.
namespace Programming::ProjectDeserializer {

using InstructionPtr = std::shared_ptr<InstructionBlock>;

// Replaces all blocks in `destination`. If the new blocks cannot be created, keeps the old ones and returns an error
// message.
std::optional<std::string> LoadBlockViews(const PCanvas& source, ICanvasView& destination);

// Return the first block of each strip. For an empty strip, `DeserializeSequence` returns null, and `CreateSequences`
// leaves it out.
std::vector<InstructionPtr> CreateSequences(const PCanvas& canvas);
InstructionPtr DeserializeSequence(const PSequence& sequence);
std::shared_ptr<DataBlock> DeserializePDataBlock(const PDataBlock& reporter);

// Creates the views of a block and of all blocks connected to it. Returns the view of `start`.
ISnapBlockView& CreateStrip(const std::shared_ptr<Block>& start, ICanvasView& canvas);
void CreateAndPlaceStrip(const std::shared_ptr<Block>& start, Engine::Vector2 position, ICanvasView& canvas);

} // namespace Programming::ProjectDeserializer
