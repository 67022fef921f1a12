#pragma once

#include "FlashStates.h"
#include "IVoxaDeviceHost.h"
#include "engine/core/Event.h"

#include <memory>
#include <string>
#include <vector>

// The interfaces that the device manager uses to upgrade firmware. They are implemented in `firmware/`.
namespace Voxa {

class AbstractVoxaDevice;

// One firmware upgrade of one hub. If it fails, `OnDeviceFlashFailed` is raised once, before the state returns to
// `Idle`.
class IFirmwareUpgradeProcess : public Engine::SelfHolding {
public:
    virtual DeviceFlashState FlashState() const = 0;
    virtual void StartProcess() = 0;
    virtual void StopProcess() = 0;

    Engine::Event<IFirmwareUpgradeProcess&, DeviceFlashState> OnDeviceFlashStateUpdated;
    Engine::Event<IFirmwareUpgradeProcess&, FlashErrorCode, const std::string&> OnDeviceFlashFailed;
    Engine::Event<IFirmwareUpgradeProcess&, float> OnFlashProgressPercentageUpdated;
};

class IFirmware {
public:
    using OnCompletion = OnFlashCompletion;

    // Creates the device for a hub that runs its bootloader.
    virtual std::shared_ptr<AbstractVoxaDevice> MakeBootloaderDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice,
                                                                     IVoxaDeviceHost& host) = 0;
    virtual std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) = 0;

    // Creates an upgrade, which begins when `StartProcess` is called. `runner` is the component on which the
    // coroutines of the upgrade run.
    virtual std::shared_ptr<IFirmwareUpgradeProcess> MakeUpgradeProcess(IVoxaDevice& device, FirmwareImage image,
                                                                        FlashCompletionAction completionAction,
                                                                        Engine::Component& runner,
                                                                        OnCompletion onCompletion) = 0;
    virtual std::shared_ptr<IFirmwareUpgradeProcess> MakeOADUpgradeProcess(IVoxaDevice& device,
                                                                           std::shared_ptr<IOADClient> client,
                                                                           std::vector<std::uint8_t> image,
                                                                           OnCompletion onCompletion) = 0;

protected:
    virtual ~IFirmware() = default;
};

} // namespace Voxa
