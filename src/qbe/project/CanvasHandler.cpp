/*
 * Connects the open project to the canvas and controls how projects are opened and closed.
 * `Initialize` fills three sets of callbacks, through which other code reaches the project, the
 * canvas and the execution without knowing this class. `projects` holds the open project, while
 * `last` keeps the same project after `ExitProject`, so that its closing can be awaited or
 * finished. `TearDown` closes what is left and then empties the callbacks.
 */
#include "CanvasHandler.h"

#include "qbe/canvas/BackgroundHandler.h"
#include "qbe/canvas/CanvasContent.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/canvas/camera/CameraManager.h"
#include "qbe/canvas/pictures/ThumbnailGenerator.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/persistence/library/BlockLibrary.h"
#include "qbe/views/CanvasLinks.h"
#include "qbe/views/inputs/LiteralInput.h"

namespace Programming {

Engine::Ref<CanvasHandler> CanvasHandler::Instance;

std::optional<Common::ManagerTypes> CanvasHandler::DependencyTypes() const {
    return Common::DependsOn<ThumbnailGenerator, CameraManager, ProgrammingCanvasView, BackgroundHandler,
                             UndoRedoListener, ExecutionManager, BlockLibrary>();
}

void CanvasHandler::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    Background = managers->GetManager<BackgroundHandler>();

    auto& links = ProjectLinks::Current();
    links.CurrentProject = [this] { return CurrentProject() ? &CurrentProject()->Project() : nullptr; };
    // May only be called while a project is open. The callback above returns null without one, but
    // this one uses the project directly.
    links.UpdateCompositeBlockDefinition = [this](auto& definition) {
        CurrentProject()->UpdateCompositeBlockDefinition(definition);
    };
    auto& views = CanvasLinks::Current();
    // Without a project, this counts as the main canvas.
    views.IsEditingMainCanvas = [this] { return !CurrentProject() || CurrentProject()->IsEditingMainCanvas(); };
    views.InterruptStrip = [](auto& blocks) {
        BlockSet set;
        for (auto& block : blocks)
            set.insert(block.get());
        ExecutionManager::Instance->InterruptStrip(set);
    };
    auto& content = CanvasContent::Current();
    // Returns an empty string both for the main canvas and when no canvas is open. This matches
    // `EditedBlockID`, so `LoadCanvas` can compare the two.
    content.EditedBlockId = [] {
        auto& canvas = ProjectLifespan::Canvases().Current();
        return canvas ? canvas->EditedBlockID() : std::string();
    };
    content.LoadCanvas = [this](const std::string& json, const std::string& editedBlockId) {
        // Only restores the canvas if it is still open and completely loaded. Undo stops the program first, and a
        // listener may then close the project or open another canvas.
        auto canvas = CurrentProject() ? CurrentProject()->CurrentCanvas() : nullptr;
        if (canvas && !canvas->LoadError() && canvas->EditedBlockID() == editedBlockId)
            CurrentProject()->RestoreCanvas(json);
    };
    content.SaveCanvas = [] {
        if (auto& canvas = ProjectLifespan::Canvases().Current())
            canvas->SaveCanvas();
    };
    content.RunAllBlockVisitors = [this] { RunAllBlockVisitors(); };
    content.FullStop = [] {
        auto execution = ExecutionEngine::Instance->CurrentExecution();
        // Must be read before the stop, because the result tells whether a program was running
        // until now.
        bool wasExecuting = execution && execution->IsExecuting();
        ExecutionManager::Instance->FullStop();
        return wasExecuting;
    };
}

void CanvasHandler::TearDown() {
    ExitProject();
    ThumbnailGenerator::Instance->AnswerAll(); // thumbnails must be finished now, because no further frame will come
    if (last)
        last->CloseProject();
    last.reset();
    // These callbacks hold `this`, so they must not outlive the handler. They are emptied last,
    // because closing a canvas still uses them: `CanvasLifespan::EndLifespan` calls `FullStop` and
    // `HideSpinner`.
    ProjectLinks::Current() = {};
    CanvasLinks::Current() = {};
    CanvasContent::Current() = {};
}

void CanvasHandler::LoadProject(PProject project, std::shared_ptr<IPersistence> persistence) {
    last = std::make_shared<ProjectLifespan>(std::move(project), std::move(persistence));
    // The project becomes the current one before its canvas opens, so that code which runs during
    // the opening already finds it through `CurrentProject`. If the opening throws, it stays
    // current and the caller can close it with `ExitProject`.
    projects.Set(last);
    last->GoToMainCanvas();
    if (!CurrentProject())
        return; // a listener has closed the project
    RunAllBlockVisitors();
    auto& program = *last->Project().program;
    SetCanvasVisibility(program.showProgrammingCanvasAtStartup);
    if (program.autoPlayOnStartup)
        ExecutionManager::Instance->GlobalStart();
}

void CanvasHandler::ExitProject(std::function<void()> callbackWhenDoneClosing) {
    // Passes `last` and not the current project, so the callback also works if the project has
    // already been left but is still closing.
    if (callbackWhenDoneClosing)
        StartRoutine(CallWhenClosed(last, std::move(callbackWhenDoneClosing)));
    // Subscribers run while the project is still current. The guard keeps an error in one of them
    // from preventing the close below.
    if (CurrentProject())
        Engine::Guard("CanvasHandler.OnProjectClosing", [this] { OnProjectClosing(); });
    projects.Set(nullptr);
}

Engine::Routine CanvasHandler::CallWhenClosed(std::shared_ptr<ProjectLifespan> project,
                                              std::function<void()> callback) {
    // Waits at least one frame even without a project, so the callback never runs inside
    // `ExitProject`. The parameters are passed by value because the routine outlives the call, and
    // its copy keeps the project alive until it is closed.
    do
        co_await Engine::NextFrame();
    while (project && !project->IsClosed());
    callback();
}

void CanvasHandler::CloseCompositeBlockView() {
    // The large library view may be left this way even if it does not count as interruptable.
    if (CurrentProject() && (InteractionLifespan::CurrentInteractionIsInterruptable() ||
                             dynamic_cast<BigLibLifespan*>(InteractionLifespan::CurrentInteraction())))
        CurrentProject()->GoToMainCanvas();
}

void CanvasHandler::RunAllBlockVisitors() {
    // Runs no visitors while a project is closing. They could start things again that were already stopped, such as the
    // microphone.
    auto project = CurrentProject();
    auto canvas = project && !project->IsEnding() ? project->CurrentCanvas() : nullptr;
    if (!canvas)
        return;
    // The visitors read the record and not the blocks on the screen, so the record is updated
    // first. If the canvas has a load error, `SaveCanvas` does nothing and they see the stored
    // state.
    canvas->SaveCanvas();
    BlockVisitorList::Current().RunAllBlockVisitors(canvas->Canvas(), project->Project());
}

bool CanvasHandler::SetCanvasVisibility(bool visible) {
    auto& view = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    if (view.GetVisibility() == visible)
        return false;
    // Ends the editing of an input before the canvas is hidden. Other interactions continue.
    if (!visible && dynamic_cast<InputAdornerInteractionLifespan*>(InteractionLifespan::CurrentInteraction()))
        InteractionLifespan::SetInteraction(nullptr);
    view.SetVisibility(visible);
    return true;
}

} // namespace Programming
