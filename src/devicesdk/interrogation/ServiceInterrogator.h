#pragma once

#include "CheckList.h"
#include "ServiceInfoCache.h"
#include "devicesdk/PortModes.h"
#include "devicesdk/protocol/HubRecords.h"
#include "engine/core/Lifetime.h"

namespace Voxa {

class VoxaDevice;

// Finds out what the motor, sensor or light on one port can do. Only data that are not in the cache are requested from
// the hub.
class ServiceInterrogator : public Engine::SelfHolding {
public:
    using OnCompletion = std::function<void(VoxaConnectInfo, VoxaAttachedIOModeInformation)>;

    ServiceInterrogator(VoxaDevice& newDevice, VoxaConnectInfo newConnectInfo, std::function<void()> onMinorProgress,
                        OnCompletion newOnCompletion);

    const VoxaConnectInfo& ConnectInfo() const { return connectInfo; }

    // Starts the interrogation. It may complete during this call.
    void Initialize();
    void HandleMessage(const VoxaMessage& message);
    void ReportMissing(std::string& report) const;

private:
    struct Mode;

    template <class Request>
    bool AnswerFromCache(const Request& request);
    void Ask(PortInformationType information);
    void AskMode(Mode& mode);
    void Take(const VoxaMessage& answer);
    void TakeModeCount(const MessagePortInformationModeInfo& answer);
    void CompleteMode(int number);
    void Complete();

    const Engine::Ref<VoxaDevice> device;
    const VoxaConnectInfo connectInfo;
    const OnCompletion onCompletion;
    ServiceInfoCache cache;
    VoxaAttachedIOModeInformation modeInformation;
    // The responses that are still missing. For example, the key "PI:MODE_INFO" stands for information about the port,
    // and "PMI:0" for information about mode 0.
    CheckList<std::string, std::shared_ptr<Mode>> waitingFor;
};

} // namespace Voxa
