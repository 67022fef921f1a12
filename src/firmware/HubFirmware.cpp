#include "HubFirmware.h"

#include "devicesdk/device/VoxaDeviceManager.h"
#include "firmware/bootloader/FirmwareUpgradeProcess.h"
#include "firmware/oad/OADClient.h"
#include "firmware/oad/OADFirmwareUpgradeProcess.h"

namespace Firmware {

std::shared_ptr<Voxa::AbstractVoxaDevice>
HubFirmware::MakeBootloaderDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice, Voxa::IVoxaDeviceHost& host) {
    return Engine::Make<V3BootloaderDevice>(bleDevice, host);
}

std::shared_ptr<Voxa::IOADClient> HubFirmware::MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) {
    return Engine::Make<OADClient>(bleDevice);
}

std::shared_ptr<Voxa::IFirmwareUpgradeProcess>
HubFirmware::MakeUpgradeProcess(Voxa::IVoxaDevice& device, Voxa::FirmwareImage image,
                                Voxa::FlashCompletionAction completionAction, Engine::Component& runner,
                                OnCompletion onCompletion) {
    return Engine::Make<FirmwareUpgradeProcess>(*Voxa::VoxaDeviceManager::Instance(), runner, device, std::move(image),
                                                completionAction, std::move(onCompletion));
}

std::shared_ptr<Voxa::IFirmwareUpgradeProcess>
HubFirmware::MakeOADUpgradeProcess(Voxa::IVoxaDevice& device, std::shared_ptr<Voxa::IOADClient> client,
                                   std::vector<std::uint8_t> image, OnCompletion onCompletion) {
    return Engine::Make<OADFirmwareUpgradeProcess>(*Voxa::VoxaDeviceManager::Instance(), device, std::move(client),
                                                   std::move(image), std::move(onCompletion));
}

} // namespace Firmware
