#include "BlockHandling.h"

#include "foundation/util/Json.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/pictures/ThumbnailGenerator.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/model/BlockModelFactory.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "qbe/project/CanvasHandler.h"
#include "qbe/snap/SnapSystemFacade.h"
#include "qbe/views/SnapBlockView.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.CompositeBlockDropHandler");

namespace {

ProgrammingCanvasView& Preview() {
    return *ProgrammingCanvasPropertyManager::Instance->PreviewCanvasView;
}

Engine::Vector2 PlaceInPicture(Engine::Vector2 viewport) {
    auto& camera = ThumbnailGenerator::Instance->SnapShotCamera();
    return camera.ToWorld(viewport * camera.PixelSize());
}

void Append(PCanvas& canvas, const PCanvas& added) {
    std::ranges::copy(added.positionedSequences, std::back_inserter(canvas.positionedSequences));
    std::ranges::copy(added.positionedDataBlocks, std::back_inserter(canvas.positionedDataBlocks));
}

// Removes the dropped blocks again when the user undoes the drop. Finds them by their content, because the user may
// have moved them. A strip or reporter whose content has changed stays. Afterwards, `added` only contains what was
// removed, at its last position, so that a redo restores exactly this.
void Remove(PCanvas& canvas, PCanvas& added) {
    auto remove = [](auto& all, auto& some) {
        std::erase_if(some, [&](auto& one) {
            auto isIt = [text = Common::SerializeToJson(one.PositionedObject)](auto& other) {
                return Common::SerializeToJson(other.PositionedObject) == text;
            };
            auto found = std::find_if(all.rbegin(), all.rend(), isIt);
            if (found == all.rend())
                return true;
            one.position = found->position;
            all.erase(std::next(found).base());
            return false;
        });
    };
    remove(canvas.positionedSequences, added.positionedSequences);
    remove(canvas.positionedDataBlocks, added.positionedDataBlocks);
}

// Adds a reporter, or the strip that begins with this block, to the canvas. Returns what was added.
PCanvas Add(PCanvas& canvas, const ISnapBlock& first, Engine::Vector2 position) {
    PCanvas added;
    if (auto instruction = dynamic_cast<const InstructionBlock*>(&first)) {
        auto strip = ProjectSerializer::CreateSerializablePositionedSequence(*instruction).PositionedObject;
        // Puts a start block before a strip that has no trigger. Otherwise, the strip would never run.
        if (first.GetSnapPointByName(BlockModelFactory::FlowInSnapPointName))
            strip.instructions.insert(strip.instructions.begin(), PInstruction("Start"));
        added.positionedSequences.push_back({std::move(strip), position});
    } else {
        auto& reporter = dynamic_cast<const DataBlock&>(first);
        auto record = ProjectSerializer::CreateSerializablePositionedDataBlock(reporter);
        added.positionedDataBlocks.push_back({std::move(record.PositionedObject), position});
    }
    Append(canvas, added);
    return added;
}

} // namespace

void CompositeBlockDropHandler::SetupCanvas(std::shared_ptr<PCompositeBlockDefinition> definition) {
    Preview().ClearCanvas();
    DropRecorded = false;
    if (!definition)
        return;
    auto project = CanvasHandler::Instance->CurrentProject();
    if (!project)
        throw std::logic_error("There is no open project");
    CompositeBlockDefinition = std::move(definition);
    project->PrepareBlocks();
    CanvasContent::CreateProgrammingCanvasContent(CompositeBlockDefinition->canvas, Preview());
}

void CompositeBlockDropHandler::Clear() {
    Preview().ClearCanvas();
    CompositeBlockDefinition = nullptr;
}

bool CompositeBlockDropHandler::WillAccept(const Blocks& blocks) const {
    auto project = CanvasHandler::Instance->CurrentProject();
    if (!CompositeBlockDefinition || !project)
        return false;
    auto& name = CompositeBlockDefinition->typeName;
    // Refuses all blocks if the custom block is not from this project but from the block library, or has been deleted.
    if (project->FindCompositeBlock(name) != CompositeBlockDefinition)
        return false;
    // Refuses all blocks if the inside of the custom block is open on the canvas, because saving the canvas would
    // overwrite the dropped blocks.
    if (CanvasContent::Current().EditedBlockId() == name)
        return false;
    return std::ranges::all_of(blocks, [&](auto& any) {
        auto block = dynamic_cast<Block*>(any.get());
        // Refuses comments, because their texts are stored separately and would not move with them.
        if (!block || dynamic_cast<CommentBlock*>(block))
            return false;
        auto& type = block->Definition()->TypeName();
        return type != name && !ParameterDataBlockDefinition::OwnsTypeName(type) &&
               !StripParameterBlockDefinition::OwnsTypeName(type);
    });
}

bool CompositeBlockDropHandler::HandleDrop(const Blocks& blocks, Engine::Vector2 viewportSpacePosition) {
    if (blocks.empty())
        return false;
    if (!WillAccept(blocks)) {
        for (auto& block : blocks)
            if (auto view = dynamic_cast<SnapBlockView*>(block->View.Get()))
                view->ResetBlockView();
        return false;
    }
    auto& project = *CanvasHandler::Instance->CurrentProject();
    auto& inside = CompositeBlockDefinition->canvas;
    auto before = inside;
    auto added = Add(inside, BlockSetCalculator::InitialSnapBlockInBlockSet(*blocks.front()),
                     PlaceInPicture(viewportSpacePosition));
    try {
        project.PrepareBlocks();
        CanvasContent::CreateProgrammingCanvasContent(inside, Preview());
    } catch (...) {
        inside = std::move(before);
        throw;
    }
    project.InsideChanged(*CompositeBlockDefinition);
    DropRecorded = true;
    UndoRedoListener::Instance->AddToStep(
        [own = CompositeBlockDefinition, added = std::move(added)](bool isBack) mutable {
            auto& current = *CanvasHandler::Instance->CurrentProject();
            if (isBack) {
                Remove(own->canvas, added);
            } else {
                Append(own->canvas, added);
                current.UpdateCompositeBlockDefinition(own); // restores the block if it has been deleted
            }
            current.InsideChanged(*own);
        });
    for (auto& block : blocks)
        if (block->View)
            block->View->DeleteBlock();
    if (auto& sounds = SnapSystemConfiguration::Current().SnapSoundRepo)
        sounds->PlaySound("Drop");
    return true;
}

void CompositeBlockDropHandler::OpenCompositeBlockForEditing() const {
    if (!CompositeBlockDefinition)
        return;
    auto& name = CompositeBlockDefinition->typeName;
    if (auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(name))
        BlockHandling::OpenCompositeBlock(definition.get());
    else
        log.Error("Trying to open unknown composite block: ", name);
}

} // namespace Programming
