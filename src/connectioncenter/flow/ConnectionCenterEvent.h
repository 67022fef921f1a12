/*
 * Defines the events that describe what happens to hubs and panels, such as those that
 * `ConnectionCenter` tells the connection handler. A `ConnectionCenterEvent` holds one of them at
 * a time, so a new event also has to be added to that variant.
 */
#pragma once

#include "devicesdk/IVoxaDevice.h"

#include <variant>

namespace Connection {

using Engine::ToText;

// Identifies a presenter. Each panel has one presenter.
enum class PresenterKind {
    AutoConnectPresenter,
    DeviceOverviewPresenter,
    PermissionPrimingPresenter,
    FirmwareUpgradePresenter,
    PreFirmwareUpgradeCheckPresenter
};

// Told when a presenter reports that its panel is showing.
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
// No hub was connected within `AutoConnectNoDeviceFoundTimeout`.
struct FailedToFindADeviceEvent {};
// The type alone does not tell two hubs of the same type apart.
struct ConnectingEvent {
    Voxa::DeviceType DeviceType;
};
struct ConnectedEvent {
    Voxa::DeviceType DeviceType;
};
struct FailedToConnectEvent {
    Voxa::DeviceType DeviceType;
};
// Carries the hub itself, which stays alive at least as long as the event.
struct DisconnectedEvent {
    std::shared_ptr<Voxa::IVoxaDevice> Device;
    bool DidDeviceLoseConnection; // false if the user disconnected the hub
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
