/*
 * Builds the records of new custom blocks in memory, with a folder, an audio bank and the first
 * blocks on their canvas. `New` prepares what ordinary and sound blocks have in common, while a
 * copy starts from an existing record instead. Only `CreateNewCompositeBlockDefinition` passes its
 * result on to the open project; the other functions leave that to their callers.
 */
#include "CanvasUtility.h"

#include "engine/core/Clock.h"
#include "foundation/util/Guid.h"
#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/files/pictures/ResourceScope.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"

namespace Programming::CanvasUtility {

namespace {

// Rounds down to whole seconds, so two blocks created within the same second get the same `order`.
std::int64_t UnixTimestamp() {
    return std::chrono::floor<std::chrono::seconds>(Engine::Clock::Current().Utc()).time_since_epoch().count();
}

// The audio bank must get the folder first, because the last line moves the pointer away and
// leaves it null.
void SetFolder(PCompositeBlockDefinition& definition, std::shared_ptr<ICompositeBlockFolder> folder) {
    definition.resourceScope = std::make_shared<ResourceScope>();
    definition.compositeBlockAudioBank = std::make_shared<CompositeBlockAudioBank>(folder);
    definition.folder = std::move(folder);
}

// A project must be open, since the result of `CurrentProject` is used without a check. The folder
// depends on `typeName`, which has to be final at this point.
DefinitionPtr New(BlockType blockType, BlockCategory category, const char* displayName) {
    auto definition = PCompositeBlockDefinition::New();
    definition->blockType = blockType;
    definition->category = category;
    definition->order = UnixTimestamp();
    definition->displayName = displayName;
    SetFolder(*definition, std::make_shared<ProjectFolderCompositeBlockFolder>(
                               ProjectLinks::Current().CurrentProject()->ProjectLocation, definition->typeName));
    return definition;
}

} // namespace

DefinitionPtr CreateCompositeBlockDefinition(BlockType blockType, BlockCategory category, bool addInitialBlock,
                                             std::optional<BlockShape> shape, std::optional<PDataType> outputType,
                                             MaybeFlavour outputFlavour) {
    auto definition = New(blockType, category, "New Model Block");
    definition->iconFilePath = "";
    definition->shape = shape;
    definition->editable = true;
    definition->outputType = outputType;
    definition->outputFlavour = outputFlavour;
    // For a comment, this throws, but only if an initial block is requested.
    if (addInitialBlock)
        AddInitialBlock(definition->canvas, blockType);
    return definition;
}

// The copied record first shares its scope and audio bank with the original through pointers, and
// `SetFolder` replaces both. A block named "Jump" becomes "Jump-copy", and one without a name
// becomes "-copy". The copy keeps the `order` of the original.
DefinitionPtr CopyCompositeBlockDefinition(const PCompositeBlockDefinition& toCopy) {
    auto copy = std::make_shared<PCompositeBlockDefinition>(toCopy);
    copy->typeName = Common::NewGuid();
    copy->displayName = toCopy.displayName.value_or("") + "-copy";
    SetFolder(*copy, toCopy.folder);
    // The audio bank is copied because it may contain recordings that have not been saved yet.
    if (toCopy.compositeBlockAudioBank)
        copy->compositeBlockAudioBank = std::make_shared<CompositeBlockAudioBank>(*toCopy.compositeBlockAudioBank);
    return copy;
}

DefinitionPtr CreateCompositeSoundBlockDefinition() {
    auto definition = New(BlockType::Instruction, BlockCategory::UserSound, "Recorded sound");
    definition->iconFilePath = ProjectLinks::Current().RandomIconName();
    AddSoundPlaybackBlocks(definition->canvas, definition->compositeBlockAudioBank->DefaultSoundIndex());
    return definition;
}

std::shared_ptr<BlockDefinition> CreateNewCompositeBlockDefinition(bool isSoundBlock) {
    auto definition = isSoundBlock
                          ? CreateCompositeSoundBlockDefinition()
                          : CreateCompositeBlockDefinition(BlockType::Instruction, BlockCategory::Composite, false);
    // The project has to receive the definition before the manager is asked for it by name.
    ProjectLinks::Current().UpdateCompositeBlockDefinition(definition);
    return BlockDefinitionManager::Instance->GetBlockDefinition(definition->typeName);
}

void AddInitialBlock(PCanvas& canvas, BlockType blockType) {
    if (blockType == BlockType::Comment)
        throw std::invalid_argument(ToText(blockType));
    if (blockType != BlockType::Reporter)
        AddInitialBlock(canvas, blockType == BlockType::Trigger ? "StartOnTrue" : "Start");
}

// Adds a new strip at a fixed position, even if the canvas already contains others.
void AddInitialBlock(PCanvas& canvas, std::string blockID) {
    canvas.positionedSequences.push_back({PSequence{{PInstruction(std::move(blockID))}}, InitialBlockPosition});
}

// The strip that was just added is the last one, so `back` finds it and the sound block lands
// directly after "Start", whatever else is on the canvas.
void AddSoundPlaybackBlocks(PCanvas& canvas, int soundIndex) {
    AddInitialBlock(canvas, "Start");
    canvas.positionedSequences.back().PositionedObject.instructions.emplace_back("PlaySoundWithEffects",
                                                                                 std::vector<Value>{soundIndex});
}

} // namespace Programming::CanvasUtility
