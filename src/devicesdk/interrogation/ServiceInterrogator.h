#pragma once

#include "CheckList.h"
#include "ServiceInfoCache.h"
#include "devicesdk/PortModes.h"
#include "devicesdk/protocol/HubRecords.h"
#include "engine/core/Lifetime.h"

namespace Voxa {

class VoxaDevice;

// Finds out what the IO on one port can do: from the cache, and from the hub what is not there.
class ServiceInterrogator : public Engine::SelfHolding {
public:
    using OnCompletion = std::function<void(VoxaConnectInfo, VoxaAttachedIOModeInformation)>;

    ServiceInterrogator(VoxaDevice& newDevice, VoxaConnectInfo newConnectInfo, std::function<void()> onMinorProgress,
                        OnCompletion newOnCompletion);

    const VoxaConnectInfo& ConnectInfo() const { return connectInfo; }

    // May complete at once.
    void Initialize();
    // An answer of the hub about this port; ignored when it is not awaited.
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
    CheckList<std::string, std::shared_ptr<Mode>> waitingFor; // "PI:MODE_INFO", "PMI:0" ...
};

} // namespace Voxa
