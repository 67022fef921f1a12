#pragma once

#include "devicesdk/protocol/DeviceType.h"

#include <cstdint>
#include <functional>
#include <vector>

// States, errors and options of a firmware upgrade. IFirmware.h has the interfaces that carry it out.
namespace Voxa {

class IFirmwareUpgradeProcess;

enum class DeviceFlashState {
    Idle, // also the last state of every upgrade, successful or not
    WaitingToConnectToBootLoader,
    ConnectingToBootLoader,
    ConnectedToBootLoader,
    Flashing,
    FlashingCompleted,
    FlashingCompletedWithDisconnect,
    WaitingForNewlyFlashedDeviceToAdvertise,
    ConnectingToNewlyFlashedDevice
};

enum class FlashErrorCode {
    General = 200,
    TimedOutConnectingToBootLoader,
    TimeOutConnectingToFlashedDevice,
    DisconnectedDuringDownload,
    TransferFailed,
    TransferCancelled
};

// What the hub does once its new firmware is installed.
enum class FlashCompletionAction { NotConfigured, TurnOff, AdvertiseNewImage, AdvertiseAndAutoConnect };

struct FirmwareImage {
    std::vector<std::uint8_t> Data;
    DeviceSystemType SystemType = DeviceSystemType::Unknown;
    int SystemNumber = 0;
};

using OnFlashCompletion = std::function<void(IFirmwareUpgradeProcess&)>;

} // namespace Voxa
