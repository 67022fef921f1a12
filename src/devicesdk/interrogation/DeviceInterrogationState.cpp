#include "DeviceInterrogationState.h"

namespace Voxa {

DeviceInterrogationState::DeviceInterrogationState(VoxaDevice&, IVoxaDeviceHost&, std::function<void()>) {}
DeviceInterrogationState::Status DeviceInterrogationState::CurrentStatus() const {
    return Status::Interrogating;
}
void DeviceInterrogationState::HubPropertyReceived(HubProperty) {}
void DeviceInterrogationState::HubAlertReceived(HubAlert) {}
void DeviceInterrogationState::HandleMessage(const MessageHubAttachedIOAttached&) {}
void DeviceInterrogationState::HandleMessage(const MessageHubAttachedIOVirtualAttached&) {}
void DeviceInterrogationState::HandleMessage(const MessageHubAttachedIODetached&) {}
void DeviceInterrogationState::HandlePortMetadata(const VoxaMessage&) {}
void DeviceInterrogationState::DidDisconnect() {}

} // namespace Voxa
