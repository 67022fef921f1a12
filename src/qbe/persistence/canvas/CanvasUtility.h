#pragma once

#include "qbe/model/CompositeBlocks.h"

// Creates custom blocks for the open project.
namespace Programming::CanvasUtility {

using DefinitionPtr = std::shared_ptr<PCompositeBlockDefinition>;

inline constexpr Engine::Vector2 InitialBlockPosition{-4, 2};

DefinitionPtr CreateCompositeBlockDefinition(BlockType blockType, BlockCategory category, bool addInitialBlock,
                                             std::optional<BlockShape> shape = {},
                                             std::optional<PDataType> outputType = {}, MaybeFlavour outputFlavour = {});
// Returns an independent copy. Until it is saved in a project, it still uses the sounds and pictures in the folder of
// the original.
DefinitionPtr CopyCompositeBlockDefinition(const PCompositeBlockDefinition& toCopy);
// Returns a block that plays the sound that will be recorded in it.
DefinitionPtr CreateCompositeSoundBlockDefinition();
// Creates a block and adds it to the open project.
std::shared_ptr<BlockDefinition> CreateNewCompositeBlockDefinition(bool isSoundBlock);

// The first one adds the start block for this type of block. A reporter has none.
void AddInitialBlock(PCanvas& canvas, BlockType blockType);
void AddInitialBlock(PCanvas& canvas, std::string blockID);
void AddSoundPlaybackBlocks(PCanvas& canvas, int soundIndex);

} // namespace Programming::CanvasUtility
