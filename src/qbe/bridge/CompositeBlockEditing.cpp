#include "CompositeBlockEditing.h"

#include "qbe/project/CanvasHandler.h"
#include "qbe/views/Interaction.h"

namespace Programming {

template <class Change>
bool CompositeBlockEditingHandle::Store(Change change) const {
    auto project = CanvasHandler::Instance ? CanvasHandler::Instance->CurrentProject() : nullptr;
    if (!project || !project->CurrentCanvas() || project->CurrentCanvas()->EditedBlock() != block)
        return false;
    change();
    project->CurrentCanvas()->SaveCanvas();
    project->UpdateCompositeBlockDefinition(block);
    project->CompositeBlockDefinitionsChanged = true;
    project->SaveProject({}); // the app saves after each undo step, but these changes are none
    return true;
}

bool CompositeBlockEditingHandle::SetBlockType(Programming::BlockType blockType) const {
    auto project = CanvasHandler::Instance ? CanvasHandler::Instance->CurrentProject() : nullptr;
    // The type of a block that is in use must not change. Checks this again, because the user may have put the block
    // into itself since editing began.
    return IsBlockTypeEditingAllowed && project && !project->IsBlockInUse(block->typeName) && Store([&] {
               block->blockType = blockType;
               block->outputType = blockType == BlockType::Reporter ? std::optional(PDataType::Dec) : std::nullopt;
           });
}

bool CompositeBlockEditingHandle::SetColor(const std::string& colorName) const {
    return Store([&] { block->colorName = colorName; });
}

bool CompositeBlockEditingHandle::SetIcon(const std::string& iconPath) const {
    return Store([&] { block->iconFilePath = iconPath; });
}

CompositeBlockEditingHandler::CompositeBlockEditingHandler() {
    auto& canvases = *CanvasHandler::Instance;
    canvases.OnCanvasChanged.Add(this, [this, &canvases](const std::optional<std::string>& blockId) {
        // Does nothing on the main canvas, or if an earlier listener has closed the project.
        if (!blockId || !canvases.CurrentProject())
            return;
        auto& canvas = *canvases.CurrentProject()->CurrentCanvas();
        OnCompositeBlockEditingInitiated({canvas.EditedBlock(), !canvas.EditedBlockIsInUse()});
    });
}

void CompositeBlockEditingHandler::EndCompositeBlockEditing() const {
    InteractionLifespan::SetInteraction(nullptr);
    CanvasHandler::Instance->CloseCompositeBlockView();
    OnCompositeBlockEditingEnded();
}

} // namespace Programming
