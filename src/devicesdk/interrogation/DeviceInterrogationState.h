#pragma once

#include "devicesdk/protocol/Messages.h"
#include "engine/core/Lifetime.h"

#include <functional>

namespace Voxa {

class IVoxaDeviceHost;
class VoxaDevice;

// Asks a hub that has just connected for all that must be known before it can be used. It lasts as long as the
// connection, because things are attached and detached later too.
class DeviceInterrogationState : public Engine::SelfHolding {
public:
    enum class Status { Interrogating, Completed, Failed };

    // Sends the first questions at once. `onComplete` is called when the status changes.
    DeviceInterrogationState(VoxaDevice& newDevice, IVoxaDeviceHost& host, std::function<void()> newOnComplete);

    Status CurrentStatus() const;

    // What the hub tells; the device has taken it in already.
    void HubPropertyReceived(HubProperty property);
    void HubAlertReceived(HubAlert alert);
    void HandleMessage(const MessageHubAttachedIOAttached& message);
    void HandleMessage(const MessageHubAttachedIOVirtualAttached& message);
    void HandleMessage(const MessageHubAttachedIODetached& message);
    // Answers about ports and their modes.
    void HandlePortMetadata(const VoxaMessage& message);

    void DidDisconnect();
};

} // namespace Voxa
