#pragma once

#include "FlashStates.h"
#include "IVoxaDeviceHost.h"
#include "engine/core/Event.h"

#include <memory>
#include <string>
#include <vector>

// What the device manager needs of the firmware side.
namespace Voxa {

class AbstractVoxaDevice;

// One upgrade of one hub. A failure is told once, before the last state.
class IFirmwareUpgradeProcess : public Engine::SelfHolding {
public:
    virtual DeviceFlashState FlashState() const = 0;
    virtual void StartProcess() = 0;
    // At once; ends no routine but the process's own.
    virtual void StopProcess() = 0;

    Engine::Event<IFirmwareUpgradeProcess&, DeviceFlashState> OnDeviceFlashStateUpdated;
    Engine::Event<IFirmwareUpgradeProcess&, FlashErrorCode, const std::string&> OnDeviceFlashFailed;
    Engine::Event<IFirmwareUpgradeProcess&, float> OnFlashProgressPercentageUpdated;
};

class IFirmware {
public:
    using OnCompletion = OnFlashCompletion;

    // A hub that runs its bootloader.
    virtual std::shared_ptr<AbstractVoxaDevice> MakeBootloaderDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice,
                                                                     IVoxaDeviceHost& host) = 0;
    virtual std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>& bleDevice) = 0;

    // Nothing begins before `StartProcess`. The runner runs the process's routines.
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
