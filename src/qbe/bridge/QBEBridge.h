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

// The entry point through which the app controls the block programs. The layers below do not know this class. They have
// their own events and callbacks, which are connected here.
class QBEBridge final : public Engine::Component {
public:
    static constexpr const char* CodingComponentSceneName = CanvasScene::Name;

    using InitializeComplete = std::function<void(QBEBridge&)>;
    using MessageHandler = std::function<void(MessageType, const std::string&)>;

    static Engine::Ref<QBEBridge> Instance;

    // Returns whether the initialization is complete. Before that, the app must not call any other function of this
    // class. Many of them would throw `QBENotInitializedException`.
    bool Initialized() const { return isInitialized; }
    const QBEContext& Context() const { return *context; }
    // Shuts everything down. Afterwards, the app can call `CreateQBE` again.
    void DisposeQBE(std::function<void()> callbackWhenDisposeIsDone = {});

    Programming::ProjectHandler ProjectHandler;
    Programming::AudioHandlingGateway AudioHandlingGateway;
    std::optional<Programming::BlockHandling> BlockHandling;
    std::optional<Programming::ProgrammingCamera> ProgrammingCamera;
    std::optional<Programming::CompositeBlockEditingHandler> CompositeBlockEditingHandler;
    CanvasHandler& CanvasHandling() const { return *CanvasHandler::Instance; }
    BigLibView& BigLibrary() const { return *BigLibView::Instance; }
    Programming::DeviceConnection& DeviceConnection() const { return Programming::DeviceConnection::Current(); }

    // Sends the message to the app, and closes the open project.
    void CriticalErrorOccurred(MessageType type, const std::string& message);

    // If true, programs can only start while a hub is connected.
    bool ExecutionRequiresHubConnection = false;
    // If false, a running program stops when a hub disconnects, or when anything is attached to a hub or removed.
    bool ContinueExecutionOnDeviceOrServiceDisconnect = false;
    bool CalibrateOnConnect = false;

    void Undo();
    void Redo();
    // Copies the next strip that the user touches. During an interaction that must not be interrupted, such as dragging
    // blocks, does nothing and calls neither callback.
    void EnterDuplicationMode(std::function<void()> entered, std::function<void()> exited);
    void ExitDuplicationMode();
    // Sets the z-order of the large picker. Parts of the app with a lower number are drawn below the picker.
    void SetBigLibrarySortOrder(int newSortOrder);
    // Closes the open picker of a value.
    void CloseActiveAdorner();
    void CloseAudioRecordingDialog() const { AudioHandlingGateway.AudioRecorder().CloseAudioRecorder(false, false); }

    // Only raises `OnVisibilityChanged`. Despite its name, this function does not show or hide anything.
    void ToggleVisibility(bool visible);
    Engine::Event<bool> OnVisibilityChanged;

    void SetZoomAndPanLocks(bool lockZoom, bool lockPan);
    void ZoomToFitOnBlock(const Engine::Rectangle& target);
    CameraConfig GetCameraConfig() const { return {}; }

    // The size of the pictures that are stored with projects, in pixels.
    Engine::Vector2& ThumbnailDimensions() const { return ProjectLifespan::ThumbnailDimensions; }
    void LoadThumbnail(const ProjectInfo& project, ThumbnailManager::OnLoaded onLoaded);

    const Engine::Culture& CurrentCultureInfo() const { return culture; }
    void SetCurrentCultureInfo(const Engine::Culture& newCulture);

    Engine::Event<const ProjectInfo&> OnThumbnailUpdated;
    Engine::Event<ExecutionType, bool> OnExecutionStatusChanged; // true when a run starts, false when it ends
    Engine::Event<> OnExecutionEnvironmentReset;
    Engine::Event<> OnExecuteRequestWithoutRequiredConnection;
    Engine::Event<std::size_t, std::size_t> OnUndoRedoCountChanged;
    Engine::Event<const std::vector<std::string>&> OnBlocksDuplicated; // names of the new instructions
    Engine::Event<> OnCompositePreviewClose;
    // Raised with the type name of the custom block that is now edited, or with nullopt for the main canvas.
    Engine::Event<const std::optional<std::string>&> OnCanvasChanged;
    Engine::Event<const std::string&> OnHelpAssistanceRequest;
    Engine::Event<const std::string&> OnCompositeBlockDefinitionDeleted;
    Engine::Event<const Engine::Culture&> OnCultureInfoChanged;

    // Throws `QBENotInitializedException` until the initialization is complete. The message is logged.
    static void Require(const char* message);

    void FocusChanged(bool focused) override;
    void Quitting() override;

private:
    friend void CreateQBE(QBEContext, InitializeComplete, MessageHandler);
    static Engine::Routine Initialize(QBEBridge* bridge, InitializeComplete onInitializeComplete);
    void Wire();
    void WireCanvas();
    void WireRuns();
    void WireSoundsAndLanguage();
    void WireHubs();
    void WireViews();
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

// Creates the block programming component, which takes several frames. Then calls `onInitializeComplete`.
void CreateQBE(QBEContext context, QBEBridge::InitializeComplete onInitializeComplete,
               QBEBridge::MessageHandler onQBEMessage);

} // namespace Programming
