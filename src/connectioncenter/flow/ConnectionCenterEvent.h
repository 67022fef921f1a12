#pragma once

#include "devicesdk/IVoxaDevice.h"

#include <variant>

namespace Connection {

using Engine::ToText;

// Each panel has one presenter.
enum class PresenterKind {
    AutoConnectPresenter,
    DeviceOverviewPresenter,
    PermissionPrimingPresenter,
    FirmwareUpgradePresenter,
    PreFirmwareUpgradeCheckPresenter
};

struct ViewOpenedEvent {
    PresenterKind Presenter;
};
struct ViewClosedEvent {
    PresenterKind Presenter;
};
struct ScanningStartedEvent {};
struct ScanningStoppedEvent {};
struct DeviceFoundEvent {
    Voxa::DeviceType DeviceType;
};
// Auto-connect has looked long enough.
struct FailedToFindADeviceEvent {};
struct ConnectingEvent {
    Voxa::DeviceType DeviceType;
};
struct ConnectedEvent {
    Voxa::DeviceType DeviceType;
};
struct FailedToConnectEvent {
    Voxa::DeviceType DeviceType;
};
struct DisconnectedEvent {
    std::shared_ptr<Voxa::IVoxaDevice> Device;
    bool DidDeviceLoseConnection; // or was told to go
};
struct FirmwareUpgradeStartedEvent {
    Voxa::DeviceType DeviceType;
};
struct FirmwareUpgradeCompletedEvent {
    bool DidFirmwareUpgradeSucceed;
};
struct FailedToAllowAllPermissions {};

using ConnectionCenterEvent =
    std::variant<ViewOpenedEvent, ViewClosedEvent, ScanningStartedEvent, ScanningStoppedEvent, DeviceFoundEvent,
                 FailedToFindADeviceEvent, ConnectingEvent, ConnectedEvent, FailedToConnectEvent, DisconnectedEvent,
                 FirmwareUpgradeStartedEvent, FirmwareUpgradeCompletedEvent, FailedToAllowAllPermissions>;

} // namespace Connection
