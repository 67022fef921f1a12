#pragma once

#include "devicesdk/IFirmware.h"

namespace Firmware {

// Creates the objects with which the device manager upgrades the firmware of hubs.
class HubFirmware final : public Voxa::IFirmware {
public:
    std::shared_ptr<Voxa::AbstractVoxaDevice> MakeBootloaderDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice,
                                                                   Voxa::IVoxaDeviceHost& host) override;
    std::shared_ptr<Voxa::IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) override;
    std::shared_ptr<Voxa::IFirmwareUpgradeProcess> MakeUpgradeProcess(Voxa::IVoxaDevice& device,
                                                                      Voxa::FirmwareImage image,
                                                                      Voxa::FlashCompletionAction completionAction,
                                                                      Engine::Component& runner,
                                                                      OnCompletion onCompletion) override;
    std::shared_ptr<Voxa::IFirmwareUpgradeProcess> MakeOADUpgradeProcess(Voxa::IVoxaDevice& device,
                                                                         std::shared_ptr<Voxa::IOADClient> client,
                                                                         std::vector<std::uint8_t> image,
                                                                         OnCompletion onCompletion) override;
};

} // namespace Firmware
