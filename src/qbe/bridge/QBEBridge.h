#pragma once

#include "qbe/execution/scheduling/Execution.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

class IProjectInfo;

// The one object through which the app drives the block programs. Whoever notices something in there that the app wants
// to know raises its event here; what lies below cannot see this header and has links of its own, such as
// `ProjectLinks`.
class QBEBridge : public Engine::Trackable {
public:
    static constexpr const char* CodingComponentSceneName = "ProgrammingScene";

    using MessageHandler = std::function<void(MessageType, const std::string&)>;

    inline static Engine::Ref<QBEBridge> Instance;

    explicit QBEBridge(MessageHandler onQBEMessage) {
        Instance = this;
        ProjectLinks::Current().SendMessageToClient = std::move(onQBEMessage);
    }
    QBEBridge(const QBEBridge&) = delete;
    ~QBEBridge() {
        ProjectLinks::Current().SendMessageToClient = [](MessageType, auto&) {};
    }

    Programming::DeviceConnection& DeviceConnection() const { return Programming::DeviceConnection::Current(); }

    bool AllowDeletionOfCompositeBlockDefinitions = true;
    bool CalibrateOnConnect = false;
    bool ExecutionRequiresHubConnection = false;
    bool ContinueExecutionOnDeviceOrServiceDisconnect = false;
    Engine::Vector2 ThumbnailDimensions{1024, 768};

    Engine::Event<const IProjectInfo&> OnThumbnailUpdated;
    Engine::Event<ExecutionType, bool> OnExecutionStatusChanged; // whether anything runs
    Engine::Event<> OnExecutionEnvironmentReset;
    Engine::Event<> OnExecuteRequestWithoutRequiredConnection;
    Engine::Event<std::size_t, std::size_t> OnUndoRedoCountChanged;
    Engine::Event<bool> OnVisibilityChanged;
    Engine::Event<const std::vector<std::string>&> OnBlocksDuplicated; // by their identifiers
    Engine::Event<> OnCompositePreviewClose;
    // The user-made block whose inside is edited now; none for the main canvas.
    Engine::Event<const std::optional<std::string>&> OnCanvasChanged;
    Engine::Event<const std::string&> OnHelpAssistanceRequest;
    Engine::Event<const std::string&> OnCompositeBlockDefinitionDeleted;
};

} // namespace Programming
