#pragma once

#include "devicesdk/protocol/DeviceType.h"

#include <cstdint>
#include <functional>
#include <vector>

// What everybody can know of an upgrade; who carries it out stands in IFirmware.h.
namespace Voxa {

class IFirmwareUpgradeProcess;

enum class DeviceFlashState {
    Idle, // also the last state of every upgrade, whatever came of it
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

// What the hub does with its new firmware.
enum class FlashCompletionAction { NotConfigured, TurnOff, AdvertiseNewImage, AdvertiseAndAutoConnect };

struct FirmwareImage {
    std::vector<std::uint8_t> Data;
    DeviceSystemType SystemType = DeviceSystemType::Unknown;
    int SystemNumber = 0;
};

using OnFlashCompletion = std::function<void(IFirmwareUpgradeProcess&)>;

} // namespace Voxa
