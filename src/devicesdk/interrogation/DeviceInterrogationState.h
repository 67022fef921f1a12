#pragma once

#include "ConnectInterrogationTimer.h"
#include "ServiceInterrogator.h"
#include "devicesdk/IVoxaDeviceHost.h"

namespace Voxa {

// Asks a hub that has just connected for all that must be known before it can be used. It lasts as long as the
// connection, because things are attached and detached later too.
class DeviceInterrogationState : public Engine::SelfHolding {
public:
    enum class Status { Interrogating, Completed, Failed };

    // Sends the first questions at once. `onComplete` is called when the status changes.
    DeviceInterrogationState(VoxaDevice& newDevice, IVoxaDeviceHost& newHost, std::function<void()> newOnComplete);

    Status CurrentStatus() const { return status; }

    // What the hub tells; the device has taken it in already.
    void HubPropertyReceived(HubProperty property);
    void HubAlertReceived(HubAlert alert);
    void HandleMessage(const MessageHubAttachedIOAttached& message);
    void HandleMessage(const MessageHubAttachedIOVirtualAttached& message);
    void HandleMessage(const MessageHubAttachedIODetached& message);
    // Answers about a port and its modes.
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
    std::shared_ptr<ConnectInterrogationTimer> interrogationTimer; // until the outcome is known
    CheckList<HubAlert> alerts;
    CheckList<HubProperty> properties;
    CheckList<int, std::shared_ptr<ServiceInterrogator>> ports;
};

} // namespace Voxa
