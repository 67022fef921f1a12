#pragma once

#include "qbe/model/CompositeBlocks.h"

// New user-made blocks for the open project.
namespace Programming::CanvasUtility {

using DefinitionPtr = std::shared_ptr<PCompositeBlockDefinition>;

inline constexpr Engine::Vector2 InitialBlockPosition{-4, 2};

DefinitionPtr CreateCompositeBlockDefinition(BlockType blockType, BlockCategory category, bool addInitialBlock,
                                             std::optional<BlockShape> shape = {},
                                             std::optional<PDataType> outputType = {}, MaybeFlavour outputFlavour = {});
// Shares nothing with the other one but what lies beside it, until it is saved in a project.
DefinitionPtr CopyCompositeBlockDefinition(const PCompositeBlockDefinition& toCopy);
// Plays what will be recorded in it.
DefinitionPtr CreateCompositeSoundBlockDefinition();
// Puts a new block into the open project.
std::shared_ptr<BlockDefinition> CreateNewCompositeBlockDefinition(bool isSoundBlock);

// What a program begins with, if it is one.
void AddInitialBlock(PCanvas& canvas, BlockType blockType);
void AddInitialBlock(PCanvas& canvas, std::string blockID);
void AddSoundPlaybackBlocks(PCanvas& canvas, int soundIndex);

} // namespace Programming::CanvasUtility
