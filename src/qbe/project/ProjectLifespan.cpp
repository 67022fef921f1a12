#include "ProjectLifespan.h"

#include "CanvasHandler.h"
#include "engine/services/Saving.h"
#include "engine/services/Screen.h"
#include "foundation/util/Json.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/canvas/comments/CommentsCache.h"
#include "qbe/canvas/controls/RenderManager.h"
#include "qbe/canvas/pictures/ThumbnailManager.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "qbe/files/CompositeBlockFolders.h"
#include "qbe/files/pictures/ResourceScope.h"
#include "qbe/persistence/PersistenceManager.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/persistence/canvas/CanvasUtility.h"
#include "qbe/persistence/checks/ProgramValidator.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/persistence/library/LibraryBlockDefinition.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/views/Interaction.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ProjectLifespan");

static constexpr const char* defaultThumbnail = "thumbnail.png";
// The name of an empty file that exists while the thumbnail is outdated. If the app is killed before it takes a new
// one, this file shows that the old thumbnail has to be replaced.
static constexpr const char* outdatedMark = "thumbnail.outdated";

ProjectLifespan::ProjectLifespan(PProject newProject, std::shared_ptr<IPersistence> newPersistence)
    : project(std::move(newProject)),
      persistence(std::move(newPersistence)),
      audioBank(std::make_shared<ProjectAudioBank>(project.ProjectLocation)) {
    ProjectInfo withMetaData(project); // creates the metadata if it is missing
}

Common::LifespanHolder<CanvasLifespan>& ProjectLifespan::Canvases() {
    static Common::LifespanHolder<CanvasLifespan> canvases;
    return canvases;
}

void ProjectLifespan::BeginLifespan() {
    RenderManager::Instance->ToggleCanvases(true);
    auto& engine = *ExecutionEngine::Instance;
    engine.ExecutionEnvironment().ProjectAudioBank = audioBank;
    engine.ResetEnvironmentState();
    ExecutionManager::Instance->SetupPreExecution(*project.program);
}

void ProjectLifespan::EndLifespan() {
    isEnding = true;
    // Closes an open picker before saving, because some pickers only store their value when they are closed.
    InteractionLifespan::SetInteraction(nullptr);
    auto save = [this] {
        SaveProject({.GenerateThumbnail = true}, [self = shared_from_this()] { self->CloseProject(); });
    };
    if (!CurrentCanvas() || CurrentCanvas()->LoadError() || !Engine::Guard("ProjectLifespan.EndLifespan", save))
        CloseProject();
    UndoRedoListener::Instance->ClearStacks();
    ExecutionEngine::Instance->ExecutionEnvironment().ProjectAudioBank = nullptr;
    audioBank->UnloadAudioFiles();
    RenderManager::Instance->ToggleCanvases(false);
    ExecutionManager::Instance->HandleProjectClosed();
}

void ProjectLifespan::CloseProject() {
    if (std::exchange(isClosing, true))
        return;
    // Keeps the files of deleted blocks if the latest changes are not on disk, because the stored project may still use
    // these blocks.
    bool isOnDisk = !isUnsaved && !CompositeBlockDefinitionsChanged;
    Canvases().Set(nullptr);
    CommentsCache::Instance->CloseProject();
    if (isOnDisk && project.ProjectLocation->SaveStrategy() == SaveStrategy::NormalSave)
        Engine::Guard("ProjectLifespan.CloseProject", [this] {
            DeleteRemovedBlocks();
            PersistenceManager::DeleteRemainsOfBlocks(project);
        });
    Validate("close");
    for (auto& definition : project.compositeBlockDefinitions)
        definition->resourceScope->Dispose();
    BlockDefinitionManager::Instance->ClearNonFixedBlocks();
    BlockLibrary::ClearLibraryBlocks();
    isClosed = true;
}

void ProjectLifespan::Validate(const char* moment) const {
    try {
        ProgramValidator::ValidateProject(project);
        log.Debug("Project validates well.");
    } catch (const std::exception& error) {
        log.Error("Project is bad at ", moment, " time: ", error.what());
    }
}

void ProjectLifespan::SetCanvas(std::shared_ptr<CanvasLifespan> canvas) {
    wanted = canvas;
    if (!CurrentCanvas())
        return SwitchTo(canvas);
    SaveProject({.GenerateThumbnail = true}, [self = shared_from_this(), canvas] {
        if (self->wanted.lock() == canvas) // no other canvas was requested since
            self->SwitchTo(canvas);
    });
}

void ProjectLifespan::SwitchTo(const std::shared_ptr<CanvasLifespan>& canvas) {
    // Opens no canvas if the project was closed while the thumbnail of the old canvas was being created.
    if (isEnding)
        return;
    bool isFirst = !CurrentCanvas();
    InteractionLifespan::SetInteraction(nullptr);
    // Lets the next save include changes that were made to the old canvas after it was saved.
    isUnsaved = isUnsaved || (!isFirst && UndoRedoListener::Instance->HasCanvasChanged());
    Canvases().Set(nullptr);
    // Opens no canvas if a listener has closed the project. Listeners are notified because closing the old canvas stops
    // the program.
    if (isEnding)
        return;
    Canvases().Set(canvas);
    if (auto& error = canvas->LoadError()) {
        if (isFirst)
            throw std::runtime_error(*error);
        CanvasHandler::Instance->CriticalErrorOccurred(*error);
        return;
    }
    Validate("canvas change");
}

void ProjectLifespan::OpenCompositeBlock(ICompositeBlockDefinition& definition) {
    auto record = definition.SerializableBlockDefinition;
    if (BlockDefinition::TypeNameIsLibraryBlock(record->typeName)) {
        auto entry = std::dynamic_pointer_cast<LibraryBlockDefinition>(
            BlockDefinitionManager::Instance->GetLibraryBlockDefinitionMetadataView(record->typeName));
        if (record->editable && entry)
            record = dynamic_cast<ICompositeBlockDefinition&>(*entry->GetAsLocalProgramBlock(true))
                         .SerializableBlockDefinition;
    } else if (!FindCompositeBlock(record->typeName)) {
        record = CanvasUtility::CreateCompositeBlockDefinition(
            record->blockType, record->category, false, record->shape, record->outputType, record->outputFlavour);
    }
    // Ignores repeated requests while the thumbnail of the old canvas is still being created.
    if (auto last = wanted.lock(); last && last->EditedBlock() == record)
        return;
    SetCanvas(std::make_shared<CanvasLifespan>(*this, record));
}

static bool HasNewRecordings(const std::shared_ptr<PCompositeBlockDefinition>& block) {
    return block->compositeBlockAudioBank && block->compositeBlockAudioBank->HasNewRecordings();
}

bool ProjectLifespan::IsProgramChanged() const {
    return audioBank->HasNewRecordings() || std::ranges::any_of(project.compositeBlockDefinitions, HasNewRecordings) ||
           isUnsaved || CompositeBlockDefinitionsChanged || CommentsCache::Instance->HasChanged() ||
           UndoRedoListener::Instance->HasCanvasChanged();
}

void ProjectLifespan::SaveProject(SaveOptions options, const Action& onComplete) {
    auto canvas = CurrentCanvas();
    bool cameraChanged = canvas && canvas->HasCameraChangedSinceLoad();
    if (canvas)
        canvas->SaveCanvas();
    // The canvas can show a copy of a library block. This copy is only added to the project when it has been changed.
    auto edited = canvas ? canvas->EditedBlock() : nullptr;
    if (edited && (UndoRedoListener::Instance->HasCanvasChanged() || HasNewRecordings(edited) ||
                   CommentsCache::Instance->HasChanged()))
        UpdateCompositeBlockDefinition(edited);
    bool programChanged = options.Force || IsProgramChanged();
    if (programChanged)
        project.metaData->modificationDate = SortableTime();
    bool isChanged = programChanged || cameraChanged;
    auto& folder = *project.ProjectLocation;
    bool needsPicture = isChanged ? Write() : !folder.FileExists(defaultThumbnail) || folder.FileExists(outdatedMark);
    if (needsPicture && options.GenerateThumbnail)
        SaveThumbnailIfAllowed(onComplete);
    else if (onComplete)
        onComplete();
}

// Returns whether everything was saved on disk.
bool ProjectLifespan::Write() {
    auto strategy = project.ProjectLocation->SaveStrategy();
    if (strategy == SaveStrategy::NeverSave)
        return false;
    isUnsaved = !Engine::GuardSaving("saving the program", [this, strategy] {
        FitUses();
        if (strategy == SaveStrategy::SaveInNewFolder)
            return MakeProjectCopy(nullptr);
        PersistenceManager::SaveProjectToDisk(project);
        if (audioBank->HasNewRecordings())
            audioBank->SaveAudioFiles();
        // Saves recordings that are not on disk yet, for example because the recording dialog could not save them.
        for (auto& block : project.compositeBlockDefinitions)
            if (HasNewRecordings(block))
                block->compositeBlockAudioBank->SaveAudioFiles();
        CommentsCache::Instance->SaveComments(project);
        DeleteRemovedBlocks();
        if (!project.ProjectLocation->FileExists(outdatedMark))
            project.ProjectLocation->SaveText(outdatedMark, "");
    });
    if (isUnsaved)
        return false;
    CompositeBlockDefinitionsChanged = false;
    if (auto canvas = CurrentCanvas())
        canvas->ViewStateIsOnDisk();
    // Blocks that are being dragged were stored, too, for example because another finger has started the program. If a
    // new block then returns to the palette, no undo step shows that the program has changed since. So the program
    // counts as unsaved, and the next save writes it again.
    isUnsaved = SnapBlockManager::Instance->AnyBlocksDragged();
    return true;
}

void ProjectLifespan::DeleteRemovedBlocks() {
    for (auto& block : removedBlocks)
        if (!FindCompositeBlock(block->typeName))
            PersistenceManager::DeleteBlock(*project.ProjectLocation, *block);
}

// Restores the deleted blocks that this canvas uses, because undo can lead back to a time before they were deleted.
// Also restores the deleted blocks that are used inside the restored ones.
void ProjectLifespan::BringBackBlocks(const PCanvas& canvas) {
    ForEachBlock(canvas, [this](const PBlock& use) {
        auto removed = std::ranges::find(removedBlocks, use.operation, &PCompositeBlockDefinition::typeName);
        if (removed == removedBlocks.end() || FindCompositeBlock(use.operation))
            return;
        auto block = *removed;
        removedBlocks.erase(removed);
        AddBlock(block);
        BringBackBlocks(block->canvas);
    });
}

// Adds a new or restored block. If its number now belongs to another block, gives it a new number, because users tell
// custom blocks apart by their numbers.
void ProjectLifespan::AddBlock(const std::shared_ptr<PCompositeBlockDefinition>& block) {
    auto& all = project.compositeBlockDefinitions;
    if (std::ranges::find(all, block->order, &PCompositeBlockDefinition::order) != all.end())
        block->order = (*std::ranges::max_element(all, {}, &PCompositeBlockDefinition::order))->order + 1;
    all.push_back(block);
    CompositeBlockDefinitionsChanged = true;
}

void ProjectLifespan::MakeProjectCopy(ProjectFolderPtr newFolder) {
    bool isOwn = !newFolder;
    if (isOwn)
        newFolder = persistence->GetValidNewProjectFolderPath();
    if (!newFolder)
        throw std::invalid_argument("Attempting to copy project into new project location based on a null object of "
                                    "type 'IProjectFolder'");
    if (newFolder->SaveStrategy() != SaveStrategy::NormalSave)
        throw std::invalid_argument("Attempting to copy project into new project location based on a save strategy "
                                    "that is not 'SaveStrategy.NormalSave'.");
    auto copy = PersistenceManager::CopyProject(project, newFolder);
    copy.metaData->thumbnail = defaultThumbnail;
    try {
        PersistenceManager::CopyProjectResources(project, copy, audioBank.get());
    } catch (...) {
        try {
            if (isOwn)
                newFolder->DeleteProject();
        } catch (const std::exception&) {
            // The folder may not exist yet. Then there is nothing to delete.
        }
        throw;
    }
    project = std::move(copy);
    CommentsCache::Instance->SaveComments(project);
}

void ProjectLifespan::ChangeSaveLocation(ProjectFolderPtr newFolder, bool saveBeforeChangingLocation,
                                         const Action& onDone) {
    auto move = [self = shared_from_this(), newFolder, onDone] {
        self->MakeProjectCopy(newFolder);
        if (onDone)
            onDone();
    };
    if (saveBeforeChangingLocation)
        SaveProject({.Force = true}, move);
    else
        move();
}

// Returns the view for the thumbnail: what the user saw last. If no blocks were visible there, shows as much of
// the program as fits.
static ThumbnailView ViewOfProgram() {
    auto& camera = *CameraManager::Instance;
    auto& canvas = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    auto size = ProjectLifespan::ThumbnailDimensions, screen = Engine::Screen::Current().size;
    ThumbnailView view{.CullingMask = camera.ProgrammingCamera().LayerMask(), .Dimensions = size};
    Engine::Vector2 shown = size * (2 / size.y);
    // `seen` is the size of the area that the user saw, in world units. If the screen is narrower than the thumbnail,
    // the thumbnail shows more than this area.
    Engine::Vector2 seen = Engine::Vector2{std::min(shown.x, 2 * screen.x / screen.y), 2} * camera.CurrentZoom();
    Engine::Vector2 low = camera.CurrentPosition() - seen / 2;
    if (!canvas.IsEmpty() && !canvas.ShowsBlocksIn({low.x, low.y, seen.x, seen.y})) {
        camera.EnsureWorldBoundsUpdated();
        auto [center, zoom] = camera.ViewOfAllBlocks(shown * 0.9f);
        view.CameraWorldPosition = center;
        view.Zoom = zoom;
    }
    return view;
}

void ProjectLifespan::SaveThumbnailIfAllowed(const Action& onComplete) {
    bool isAllowed = project.ProjectLocation->SaveStrategy() == SaveStrategy::NormalSave &&
                     project.metaData->thumbnail == defaultThumbnail && IsEditingMainCanvas();
    if (!isAllowed) {
        if (onComplete)
            onComplete();
        return;
    }
    ThumbnailGenerator::Instance->GeneratePng(ViewOfProgram(), [self = shared_from_this(), onComplete](auto& png) {
        // Ignores the picture if the project was closed before the picture was finished.
        if (png && !self->isClosed)
            Engine::GuardSaving("saving the picture of a program", [&] {
                ThumbnailManager::Instance->SaveThumbnail(self->project, *png);
                self->project.ProjectLocation->DeleteFile(outdatedMark);
            });
        if (onComplete)
            onComplete();
    });
}

std::shared_ptr<PCompositeBlockDefinition> ProjectLifespan::FindCompositeBlock(const std::string& typeName) const {
    auto& all = project.compositeBlockDefinitions;
    auto found = std::ranges::find(all, typeName, &PCompositeBlockDefinition::typeName);
    return found == all.end() ? nullptr : *found;
}

std::vector<std::string> ProjectLifespan::LocalCompositeBlockNames() const {
    std::vector<std::string> names;
    for (auto& definition : project.compositeBlockDefinitions)
        names.push_back(definition->typeName);
    return names;
}

void ProjectLifespan::SetAvailableCompositeBlocks() const {
    BlockDefinitionManager::MetadataViews blocks;
    for (auto& definition : project.compositeBlockDefinitions)
        blocks.push_back(CreateCompositeBlockDefinition(definition));
    BlockDefinitionManager::Instance->SetCustomBlockSet(std::move(blocks));
}

void ProjectLifespan::PrepareBlocks() {
    FitUses();
    SetAvailableCompositeBlocks();
}

// Adapts the custom blocks on all canvases to their current definitions. Must be called after a definition has changed,
// and after saving a canvas that may contain blocks from before the change.
void ProjectLifespan::FitUses() {
    auto lanes = [this] {
        std::vector<int> counts;
        for (auto& definition : project.compositeBlockDefinitions)
            counts.push_back(definition->numberOfInnerSequences);
        return counts;
    };
    auto before = lanes();
    FitUsesToDefinitions(project);
    // `FitUsesToDefinitions` restores removed lanes that still contain blocks. The changed definitions must then be
    // registered.
    if (lanes() != before)
        SetAvailableCompositeBlocks();
}

void ProjectLifespan::RestoreCanvas(const std::string& json) {
    auto edited = CurrentCanvas()->EditedBlock();
    auto& canvas = CurrentCanvas()->Canvas();
    auto restored = Common::DeserializeJson<PCanvas>(json);
    restored.viewState = canvas.viewState;
    // Keeps the stored comments if comments are switched off, because the restored state then contains none.
    if (!restored.positionedCommentBlocks)
        restored.positionedCommentBlocks = canvas.positionedCommentBlocks;
    auto blocks = project.compositeBlockDefinitions, removed = removedBlocks;
    BringBackBlocks(restored);
    bool hasOthers = project.compositeBlockDefinitions.size() != blocks.size();
    // The restored reporters determine the types of the parameters again. Otherwise, `FitUses` would replace them with
    // reporters of the current types.
    if (edited && edited->parameters)
        ForEachBlock(restored, [&](const PBlock& block) {
            auto found = BlockDefinitionManager::Instance->GetCompositeBlockSettingBlockDefinition(block.operation);
            auto reporter = dynamic_cast<const ParameterDataBlockDefinition*>(found.get());
            auto index = reporter ? static_cast<std::size_t>(reporter->ParameterNr() - 1) : edited->parameters->size();
            if (index >= edited->parameters->size())
                return;
            auto& parameter = (*edited->parameters)[index];
            if (auto type = PDataTypeFor(reporter->ValueType()); std::exchange(parameter.type, type) != type)
                parameter.defaultValue.reset();
        });
    auto before = std::exchange(canvas, std::move(restored));
    try {
        FitUses();
        if (hasOthers)
            CheckBlocks();
        // Registers the current custom blocks, because the canvas may use restored ones. If the inside of a custom
        // block is edited, it may also use the block itself.
        if (edited || hasOthers)
            SetAvailableCompositeBlocks();
        CanvasContent::Load(PCanvas(canvas));
    } catch (...) {
        canvas = std::move(before);
        project.compositeBlockDefinitions = std::move(blocks);
        removedBlocks = std::move(removed);
        SetAvailableCompositeBlocks();
        throw;
    }
}

// Checks the inside of all custom blocks. A restored block may contain blocks that have changed since it was deleted.
// Leaves out the edited canvas, which is checked when its blocks are created.
void ProjectLifespan::CheckBlocks() const {
    auto inside = project;
    inside.program = std::make_shared<PProgram>();
    for (auto& block : inside.compositeBlockDefinitions)
        if (block == CurrentCanvas()->EditedBlock()) {
            block = std::make_shared<PCompositeBlockDefinition>(*block);
            block->canvas = {};
        }
    ProgramValidator::ValidateProject(inside);
}

void ProjectLifespan::AddCompositeBlocks(const std::vector<std::shared_ptr<PCompositeBlockDefinition>>& definitions) {
    for (auto& definition : definitions)
        if (FindCompositeBlock(definition->typeName))
            throw std::invalid_argument("Already has a block called " + definition->typeName);
    if (auto canvas = CurrentCanvas())
        canvas->SaveCanvas();
    // If a deleted block had the same name, the new one must not inherit its files, comments and undo steps.
    for (auto& definition : definitions) {
        auto hasItsName = [&](auto& removed) { return removed->typeName == definition->typeName; };
        if (std::ranges::any_of(removedBlocks, hasItsName) && Write()) {
            project.ProjectLocation->DeleteSubdirectory("CompositeBlocks/" + definition->typeName);
            CommentsCache::Instance->Forget(definition->typeName);
            UndoRedoListener::Instance->ForgetSteps(definition->typeName);
            std::erase_if(removedBlocks, hasItsName);
        }
    }
    auto before = project.compositeBlockDefinitions;
    std::ranges::copy(definitions, std::back_inserter(project.compositeBlockDefinitions));
    try {
        FitUses();
        ProgramValidator::ValidateProject(project);
    } catch (...) {
        project.compositeBlockDefinitions = std::move(before);
        throw;
    }
    CompositeBlockDefinitionsChanged = true;
    SetAvailableCompositeBlocks();
}

void ProjectLifespan::UpdateCompositeBlockDefinition(const std::shared_ptr<PCompositeBlockDefinition>& definition) {
    if (BlockDefinition::TypeNameIsLibraryBlock(definition->typeName)) {
        auto entry = std::dynamic_pointer_cast<LibraryBlockDefinition>(
            BlockDefinitionManager::Instance->GetLibraryBlockDefinitionMetadataView(definition->typeName));
        if (entry && FeatureManager::Instance->ActiveMode() != Mode::Release)
            entry->SaveToDirectory(*definition);
        return;
    }
    if (!FindCompositeBlock(definition->typeName)) {
        AddBlock(definition);
        BringBackBlocks(definition->canvas);
    }
    SetAvailableCompositeBlocks();
}

void ProjectLifespan::DeleteCompositeBlockDefinition(const std::string& typeName) {
    if (auto canvas = CurrentCanvas())
        canvas->SaveCanvas();
    auto definition = FindCompositeBlock(typeName);
    if (!definition)
        return;
    definition->resourceScope->Dispose();
    std::erase(project.compositeBlockDefinitions, definition);
    removedBlocks.push_back(definition);
    CompositeBlockDefinitionsChanged = true;
    SetAvailableCompositeBlocks();
    Engine::Guard("CanvasHandler.OnCompositeBlockDefinitionDeleted",
                  [&] { CanvasHandler::Instance->OnCompositeBlockDefinitionDeleted(typeName); });
}

void ProjectLifespan::InsideChanged(PCompositeBlockDefinition& block) {
    ++block.canvasRevision;
    CompositeBlockDefinitionsChanged = true;
    UndoRedoListener::Instance->ForgetSteps(block.typeName);
}

bool ProjectLifespan::IsBlockInUse(const std::string& typeName) {
    // Blocks that are being dragged are not in any record yet, so the canvas is searched as well.
    bool isOnCanvas = std::ranges::any_of(SnapBlockManager::Instance->GetAllSnapBlocks(), [&](auto& any) {
        auto block = dynamic_cast<Block*>(any.get());
        return block && block->Definition()->TypeName() == typeName;
    });
    return isOnCanvas || UsesOperationDefinition(project, typeName);
}

} // namespace Programming
