#include "CanvasLifespan.h"

#include "CanvasHandler.h"
#include "foundation/util/Approximately.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/canvas/comments/CommentsCache.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/execution/control/ExecutionEngine.h"
#include "qbe/persistence/canvas/ProjectDeserializer.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "qbe/persistence/canvas/ValueFlavours.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/ExecutionHighlightManager.h"
#include "qbe/views/Interaction.h"

#include <algorithm>

namespace Programming {

namespace {

PFormalParameter Formal(const std::shared_ptr<ParameterDefinition>& parameter) {
    PFormalParameter formal;
    formal.type = parameter ? PDataTypeFor(parameter->ValueType) : PDataType::Dec;
    formal.valueFlavour =
        parameter && !parameter->ValueFlavourRule.Rule() ? parameter->ValueFlavourRule.Constant() : ValueFlavour::Plain;
    formal.defaultValue = parameter ? parameter->DefaultValue : ProgramValue(0.0f);
    return formal;
}

// Removes the shape if it does not match the type and the number of lanes any more, because otherwise the block could
// not be loaded again.
void DropUnfitShape(const std::shared_ptr<PCompositeBlockDefinition>& block) {
    try {
        CreateCompositeBlockDefinition(block);
    } catch (const ProgramValidationException&) {
        block->shape.reset();
    }
}

} // namespace

CanvasLifespan::CanvasLifespan(ProjectLifespan& newProject, std::shared_ptr<PCompositeBlockDefinition> newBlock)
    : project(newProject), block(std::move(newBlock)), definition(CreateCompositeBlockDefinition(block)) {}

PCanvas& CanvasLifespan::Canvas() const {
    return block ? block->canvas : project->Project().program->mainCanvas;
}

void CanvasLifespan::BeginLifespan() {
    SnapSystemFacade::ChangesHeldBack untilAllIsThere;
    // Prevents the canvas from being saved until all blocks are shown. Otherwise, a canvas that was loaded only in part
    // could replace the stored one.
    loadError = "The blocks could not be shown";
    project->PrepareBlocks();
    CommentsCache::Instance->OpenCanvas(project->Project(), block);
    ViewStateIsOnDisk();
    auto& view = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    view.ClearCanvas(); // blocks can be left over if closing the last canvas failed
    isInUse = block && project->IsBlockInUse(block->typeName);
    if (isInUse)
        parametersInUse = definition->ParameterDefinitions();
    CanvasHandler::Instance->Background->ChangeState(block ? EditorState::CompositeBlock : EditorState::Project);
    if (block) {
        auto& snapping = *SnapSystemFacade::Instance;
        changes.push_back(snapping.BlockAddedCallback.Connect(this, [this](auto& added) { OnBlockAdded(added); }));
        changes.push_back(
            snapping.BlockRemovedCallback.Connect(this, [this](auto& removed) { OnBlockRemoved(removed); }));
    }
    loadError = ProjectDeserializer::LoadBlockViews(Canvas(), view);
    if (loadError)
        return;
    // While the block was in use, it kept parameters and lanes whose blocks were removed. They are not needed any more.
    if (block && !isInUse) {
        RemoveUnusedParameters();
        RemoveUnusedLanes();
    }
    auto& flavours = ValueFlavourManager::Instance->Updater();
    flavours.MarkAllAsDirty();
    flavours.UpdateFlavours();
    ExecutionHighlightManager::Instance().UpdateExecutionVisuals();
    auto& camera = *CameraManager::Instance;
    camera.ZoomTo(viewStateOnDisk.scale);
    // Remembers the actual zoom. `ZoomTo` uses the default zoom if this screen does not allow the stored one, and this
    // must not count as a change by the user.
    viewStateOnDisk.scale = camera.CurrentZoom();
    camera.SetCameraWorldPosition(viewStateOnDisk.position);
    ExecutionEngine::Instance->RootScope()->SetScopeAudioBank(block ? block->compositeBlockAudioBank : nullptr);
    UndoRedoListener::Instance->ChangeStacks(EditedBlockID());
    CanvasHandler::Instance->OnCanvasChanged(block ? std::optional(block->typeName) : std::nullopt);
}

void CanvasLifespan::EndLifespan() {
    SnapBlockManager::Instance->ResetBlockSnappability();
    ExecutionEngine::Instance->RootScope()->SetScopeAudioBank(nullptr);
    // Ends a drag first, so that the dragged blocks are on the canvas when it is saved.
    InteractionLifespan::SetInteraction(nullptr);
    // Otherwise, a movement of the camera that has begun on this canvas would continue on the next one.
    CameraManager::Instance->FinishAnimation();
    changes.clear();
    CanvasContent::Current().FullStop();
    auto& view = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    if (loadError) {
        // The blocks were not loaded completely, so the stored canvas must not be replaced.
    } else if (block && view.IsEmpty() && !project->IsBlockInUse(block->typeName)) {
        project->DeleteCompositeBlockDefinition(block->typeName);
    } else if (UndoRedoListener::Instance->HasCanvasChanged()) {
        SaveCanvas();
        if (block)
            project->UpdateCompositeBlockDefinition(block);
    }
    CanvasLinks::Current().HideSpinner();
    view.ClearCanvas();
    CameraManager::Instance->SetCameraWorldPosition({});
}

void CanvasLifespan::SaveCanvas() {
    if (loadError)
        return;
    auto found = ProjectSerializer::Save(*SnapBlockManager::Instance, Canvas());
    auto& camera = *CameraManager::Instance;
    Canvas().viewState.position = camera.CurrentPosition();
    Canvas().viewState.scale = camera.CurrentZoom();
    if (!block)
        return;
    auto& live = dynamic_cast<ICompositeBlockDefinition&>(*definition);
    // If the reporter is in use, `UpdateOutputType` only accepts types that can replace the one in the record. Resets
    // the record to the type from when this canvas was opened, which `definition` still has. Otherwise, a type that the
    // user has only tried could prevent a return to the old one.
    if (auto reporter = dynamic_cast<DataBlockDefinition*>(definition.get()); reporter && isInUse)
        block->outputType = PDataTypeFor(reporter->ValueType());
    live.UpdateOutputType(found.OutputType, isInUse);
    live.UpdateFormalParameterValueFlavours(found.ParameterValueFlavours);
    live.UpdateOutputFlavour(found.OutputValueFlavour);
    SaveInterface();
}

// Updates the parameters in the record. The flavours and icons that the user has chosen stay with the parameter of the
// same number.
void CanvasLifespan::SaveInterface() {
    std::vector<PFormalParameter> parameters;
    std::ranges::transform(definition->ParameterDefinitions(), std::back_inserter(parameters), Formal);
    auto old = std::exchange(block->parameters, std::move(parameters)).value_or(std::vector<PFormalParameter>());
    for (std::size_t i = 0; i < std::min(old.size(), block->parameters->size()); ++i) {
        auto& parameter = (*block->parameters)[i];
        if (old[i].configuredFlavour)
            parameter.configuredFlavour = parameter.valueFlavour = old[i].configuredFlavour;
        if (old[i].customFlavourIconPath && !old[i].customFlavourIconPath->empty())
            parameter.customFlavourIconPath = old[i].customFlavourIconPath;
    }
    DropUnfitShape(block);
}

bool CanvasLifespan::HasCameraChangedSinceLoad() const {
    auto& camera = *CameraManager::Instance;
    Engine::Vector2 moved = camera.CurrentPosition() - viewStateOnDisk.position;
    return moved.x * moved.x + moved.y * moved.y >= 1e-10f ||
           !Common::Approximately(camera.CurrentZoom(), viewStateOnDisk.scale);
}

template <class Kind>
std::vector<const Kind*> CanvasLifespan::DefinitionsOnCanvas() const {
    std::vector<const Kind*> found;
    for (auto& any : SnapBlockManager::Instance->GetAllSnapBlocks())
        if (auto onCanvas = dynamic_cast<Block*>(any.get()))
            if (auto kind = dynamic_cast<const Kind*>(onCanvas->Definition().get()))
                found.push_back(kind);
    return found;
}

void CanvasLifespan::OnBlockAdded(ISnapBlock& added) {
    auto onCanvas = dynamic_cast<Block*>(&added);
    if (!onCanvas)
        return;
    auto kind = onCanvas->Definition().get();
    if (dynamic_cast<InstructionBlock*>(onCanvas))
        block->colorable = true;
    if (auto strip = dynamic_cast<const StripParameterBlockDefinition*>(kind))
        block->numberOfInnerSequences = std::max(block->numberOfInnerSequences, strip->ParameterNr());
    if (auto reporter = dynamic_cast<const ParameterDataBlockDefinition*>(kind))
        AddParameter(*reporter);
}

void CanvasLifespan::AddParameter(const ParameterDataBlockDefinition& reporter) {
    auto index = static_cast<std::size_t>(reporter.ParameterNr() - 1);
    auto& known = definition->ParameterDefinitions();
    if (index >= known.size() || !known[index] || known[index]->ValueType != reporter.ValueType())
        definition->SetParameterDefinition(index, std::make_shared<ParameterDefinition>("", reporter.ValueType()));
}

void CanvasLifespan::OnBlockRemoved(ISnapBlock& removed) {
    auto onCanvas = dynamic_cast<Block*>(&removed);
    if (!onCanvas)
        return;
    auto kind = onCanvas->Definition().get();
    if (dynamic_cast<const StripParameterBlockDefinition*>(kind)) {
        RemoveUnusedLanes();
    } else if (dynamic_cast<const ParameterDataBlockDefinition*>(kind)) {
        RemoveUnusedParameters();
    } else if (constexpr const char* setColor = "SetBlockColor"; kind->TypeName() == setColor) {
        block->colorable = std::ranges::any_of(DefinitionsOnCanvas<InstructionBlockDefinition>(),
                                               [&](auto left) { return left->TypeName() == setColor; });
    }
}

void CanvasLifespan::RemoveUnusedLanes() {
    block->numberOfInnerSequences = 0;
    for (auto strip : DefinitionsOnCanvas<StripParameterBlockDefinition>())
        block->numberOfInnerSequences = std::max(block->numberOfInnerSequences, strip->ParameterNr());
}

void CanvasLifespan::RemoveUnusedParameters() {
    std::map<std::size_t, ParameterValueType> left;
    for (auto reporter : DefinitionsOnCanvas<ParameterDataBlockDefinition>())
        left[static_cast<std::size_t>(reporter->ParameterNr() - 1)] = reporter->ValueType();
    for (std::size_t i = definition->ParameterDefinitions().size(); i-- > 0;) {
        auto type = left.find(i);
        if (type == left.end())
            definition->SetParameterDefinition(i, i < parametersInUse.size() ? parametersInUse[i] : nullptr);
        else if (auto& known = definition->ParameterDefinitions()[i]; !known || known->ValueType != type->second)
            definition->SetParameterDefinition(i, std::make_shared<ParameterDefinition>("", type->second));
    }
}

} // namespace Programming
