#pragma once

#include "ConnectInterrogationTimer.h"
#include "ServiceInterrogator.h"
#include "devicesdk/IVoxaDeviceHost.h"

namespace Voxa {

// Asks a newly connected hub for everything that must be known before it can be used. This object exists as long as the
// connection, because motors and sensors can be attached and detached later, too.
class DeviceInterrogationState : public Engine::SelfHolding {
public:
    enum class Status { Interrogating, Completed, Failed };

    // Sends the first requests immediately. `newOnComplete` is called when the status changes.
    DeviceInterrogationState(VoxaDevice& newDevice, IVoxaDeviceHost& newHost, std::function<void()> newOnComplete);

    Status CurrentStatus() const { return status; }

    // The following functions handle messages from the hub. `device` has already stored the reported property or alert.
    void HubPropertyReceived(HubProperty property);
    void HubAlertReceived(HubAlert alert);
    void HandleMessage(const MessageHubAttachedIOAttached& message);
    void HandleMessage(const MessageHubAttachedIOVirtualAttached& message);
    void HandleMessage(const MessageHubAttachedIODetached& message);
    // Handles a response about what a port and its modes can do.
    void HandlePortMetadata(int portID, const VoxaMessage& message);

    void DidDisconnect();

private:
    void AskForAlerts();
    void AskForProperties();
    void Interrogate(VoxaConnectInfo connectInfo);
    void AddService(VoxaConnectInfo connectInfo, VoxaAttachedIOModeInformation modeInformation);
    std::optional<VoxaConnectInfo> FindConnectInfo(int portID) const;
    void HandleCompletion(bool success);
    std::string ReportMissing() const;

    std::function<void()> WhileInterrogating(void (ConnectInterrogationTimer::*tick)());

    const Engine::Ref<VoxaDevice> device;
    const Engine::Ref<IVoxaDeviceHost> host;
    const std::function<void()> onComplete;
    Status status = Status::Interrogating;
    std::shared_ptr<ConnectInterrogationTimer> interrogationTimer; // null once the interrogation has ended
    CheckList<HubAlert> alerts;
    CheckList<HubProperty> properties;
    CheckList<int, std::shared_ptr<ServiceInterrogator>> ports;
};

} // namespace Voxa
