#pragma once

#include "qbe/model/CompositeBlocks.h"

// Creates new custom blocks.
namespace Programming::CanvasUtility {

using DefinitionPtr = std::shared_ptr<PCompositeBlockDefinition>;

inline constexpr Engine::Vector2 InitialBlockPosition{-4, 2};

DefinitionPtr CreateCompositeBlockDefinition(BlockType blockType, BlockCategory category, bool addInitialBlock,
                                             std::optional<BlockShape> shape = {},
                                             std::optional<PDataType> outputType = {}, MaybeFlavour outputFlavour = {});
// Returns an independent copy. The copy uses the sounds and pictures in the folder of the original until it is saved in
// a project.
DefinitionPtr CopyCompositeBlockDefinition(const PCompositeBlockDefinition& toCopy);
// Returns a custom block for a new recording. Running the block plays the recording.
DefinitionPtr CreateCompositeSoundBlockDefinition();
// Creates a custom block and adds it to the open project.
std::shared_ptr<BlockDefinition> CreateNewCompositeBlockDefinition(bool isSoundBlock);

// Adds the first block inside a new custom block of this type: "StartOnTrue" for a trigger, "Start" for an instruction,
// and nothing for a reporter.
void AddInitialBlock(PCanvas& canvas, BlockType blockType);
void AddInitialBlock(PCanvas& canvas, std::string blockID);
void AddSoundPlaybackBlocks(PCanvas& canvas, int soundIndex);

} // namespace Programming::CanvasUtility
