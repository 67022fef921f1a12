#pragma once

#include "AudioHandlingGateway.h"
#include "BlockHandling.h"
#include "CompositeBlockEditing.h"
#include "ProjectHandler.h"
#include "QBEContext.h"
#include "engine/services/Culture.h"
#include "foundation/managers/AppManagers.h"
#include "qbe/canvas/camera/ProgrammingCamera.h"
#include "qbe/canvas/pictures/ThumbnailManager.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/panels/picker/BigLibView.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/project/CanvasHandler.h"

namespace Programming {

// The one object through which the app drives the block programs. What lies below cannot see it: it has events and
// links of its own, which are tied together here.
class QBEBridge final : public Engine::Component {
public:
    static constexpr const char* CodingComponentSceneName = CanvasScene::Name;

    using InitializeComplete = std::function<void(QBEBridge&)>;
    using MessageHandler = std::function<void(MessageType, const std::string&)>;

    static Engine::Ref<QBEBridge> Instance;

    // The functions marked with * fail with `QBENotInitializedException` before that; the others are not to be called.
    bool Initialized() const { return isInitialized; }
    const QBEContext& Context() const { return *context; }
    // Ends everything. The app can begin anew afterwards.
    void DisposeQBE(std::function<void()> callbackWhenDisposeIsDone = {}); // *

    Programming::ProjectHandler ProjectHandler;
    Programming::AudioHandlingGateway AudioHandlingGateway;
    std::optional<Programming::BlockHandling> BlockHandling;
    std::optional<Programming::ProgrammingCamera> ProgrammingCamera;
    std::optional<Programming::CompositeBlockEditingHandler> CompositeBlockEditingHandler;
    CanvasHandler& CanvasHandling() const { return *CanvasHandler::Instance; }
    BigLibView& BigLibrary() const { return *BigLibView::Instance; }
    Programming::DeviceConnection& DeviceConnection() const { return Programming::DeviceConnection::Current(); }

    // Tells the app, and closes the open project.
    void CriticalErrorOccurred(MessageType type, const std::string& message);

    // Only the hubs' state decides whether programs can start.
    bool ExecutionRequiresHubConnection = false;
    // Otherwise a program stops when a hub or a sensor comes or goes.
    bool ContinueExecutionOnDeviceOrServiceDisconnect = false;
    bool CalibrateOnConnect = false;

    void Undo(); // *
    void Redo(); // *
    // The next strip that is touched gives a copy. Neither callback comes while a finger holds something.
    void EnterDuplicationMode(std::function<void()> entered, std::function<void()> exited); // *
    void ExitDuplicationMode();                                                             // *
    // Of the large picker among the app's canvases.
    void SetBigLibrarySortOrder(int newSortOrder); // *
    // Ends the choice of a value.
    void CloseActiveAdorner();
    // As its close button does.
    void CloseAudioRecordingDialog() const { AudioHandlingGateway.AudioRecorder().CloseAudioRecorder(false, false); }

    // Whether the app's own panels around the canvas are to be seen.
    void ToggleVisibility(bool visible); // *
    Engine::Event<bool> OnVisibilityChanged;

    void SetZoomAndPanLocks(bool lockZoom, bool lockPan);
    void ZoomToFitOnBlock(const Engine::Rectangle& target); // *
    CameraConfig GetCameraConfig() const { return {}; }

    // Of the pictures that are stored with projects, in pixels.
    Engine::Vector2& ThumbnailDimensions() const { return ProjectLifespan::ThumbnailDimensions; }
    void LoadThumbnail(const ProjectInfo& project, ThumbnailManager::OnLoaded onLoaded); // *

    const Engine::Culture& CurrentCultureInfo() const { return culture; }
    void SetCurrentCultureInfo(const Engine::Culture& newCulture);

    Engine::Event<const ProjectInfo&> OnThumbnailUpdated;
    Engine::Event<ExecutionType, bool> OnExecutionStatusChanged; // whether anything runs
    Engine::Event<> OnExecutionEnvironmentReset;
    Engine::Event<> OnExecuteRequestWithoutRequiredConnection;
    Engine::Event<std::size_t, std::size_t> OnUndoRedoCountChanged;
    Engine::Event<const std::vector<std::string>&> OnBlocksDuplicated; // by their identifiers
    Engine::Event<> OnCompositePreviewClose;
    // The user-made block whose inside is edited now; none for the main canvas.
    Engine::Event<const std::optional<std::string>&> OnCanvasChanged;
    Engine::Event<const std::string&> OnHelpAssistanceRequest;
    Engine::Event<const std::string&> OnCompositeBlockDefinitionDeleted;
    Engine::Event<const Engine::Culture&> OnCultureInfoChanged;

    // Fails until everything is ready.
    static void Require(const char* message);

    void FocusChanged(bool focused) override;
    void Quitting() override;

private:
    friend void CreateQBE(QBEContext, InitializeComplete, MessageHandler);
    static Engine::Routine Initialize(QBEBridge* bridge, InitializeComplete onInitializeComplete);
    void Wire();
    static Engine::Routine Dispose(Engine::Ref<QBEBridge> bridge, std::function<void()> callback);
    void End();

    bool IsStartAllowed();
    void HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, Voxa::DeviceState oldState, Voxa::DeviceState newState);
    void InterruptIfExecuting();

    std::unique_ptr<QBEContext> context;
    Engine::Ref<Engine::Object> scene;
    Engine::Ref<Common::AppManagers> managers;
    bool isInitialized = false;
    Engine::Culture culture;
};

// Makes the block programs, over the next frames.
void CreateQBE(QBEContext context, QBEBridge::InitializeComplete onInitializeComplete,
               QBEBridge::MessageHandler onQBEMessage);

} // namespace Programming
