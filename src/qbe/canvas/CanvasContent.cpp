/*
 * Converts the blocks of a canvas to the stored form `PCanvas` and back. Loading takes a snapshot
 * first, builds the new blocks and falls back to the snapshot on an exception. Copying sends a
 * single strip or reporter through the same serializer and deserializer. On both routes, the value
 * flavours are updated once the new blocks exist.
 */
#include "CanvasContent.h"

#include "foundation/util/Json.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "qbe/views/ExecutionHighlightManager.h"

namespace Programming {

static PCanvas Stored(const SnapBlockWorld& world) {
    PCanvas canvas;
    ProjectSerializer::Save(world, canvas);
    return canvas;
}

std::string CanvasContent::CurrentAsJson() {
    return Common::SerializeToJson(Stored(Current().View->SnapBlockWorld()), {.compact = true});
}

// The text is parsed before `Load` begins, so an exception from the parser leaves the canvas
// untouched. The second argument is ignored here.
void CanvasContent::LoadJson(const std::string& json, const std::string&) {
    Load(Common::DeserializeJson<PCanvas>(json));
}

void CanvasContent::Load(const PCanvas& stored) {
    auto& view = *Current().View;
    auto before = Stored(view.SnapBlockWorld());
    try {
        CreateProgrammingCanvasContent(stored, view);
    } catch (...) {
        CreateProgrammingCanvasContent(before, view);
        throw;
    }
}

void CanvasContent::CreateProgrammingCanvasContent(const PCanvas& stored, ICanvasView& view) {
    // `LoadBlockViews` reports a failure as a returned text. It becomes an exception here, because
    // `Load` restores the old blocks only on an exception.
    if (auto error = ProjectDeserializer::LoadBlockViews(stored, view))
        throw std::invalid_argument("Couldn't deserialize canvas. Error when loading: " + *error);
    auto& world = view.SnapBlockWorld();
    ValueFlavourUpdater own(world);
    // The shared updater serves the main world. Any other world, such as that of the preview, is
    // updated by the temporary one.
    auto& flavours = &world == SnapBlockManager::Instance.Get() ? ValueFlavourManager::Instance->Updater() : own;
    flavours.MarkAllAsDirty();
    flavours.UpdateFlavours();
}

ISnapBlockView* CanvasContent::Duplicate(Block& firstBlock) {
    std::shared_ptr<Block> copy;
    if (auto instruction = dynamic_cast<InstructionBlock*>(&firstBlock))
        copy = ProjectDeserializer::DeserializeSequence(
            ProjectSerializer::CreateSerializablePositionedSequence(*instruction).PositionedObject);
    else if (auto reporter = dynamic_cast<DataBlock*>(&firstBlock))
        copy = ProjectDeserializer::DeserializePDataBlock(
            ProjectSerializer::CreateSerializablePositionedDataBlock(*reporter).PositionedObject);
    if (!copy)
        return nullptr;
    auto& view = ProjectDeserializer::CreateStrip(copy, *Current().View);
    ValueFlavourManager::Instance->UpdateFlavours();
    ExecutionHighlightManager::Instance().UpdateExecutionVisuals();
    return &view;
}

} // namespace Programming
