/*
 * Ties the upgrade logic of `DeviceFirmwareManager` to a panel. Callers should ask
 * `ShouldUpgradeFirmware` first, because it applies the configuration's switch for automatic
 * upgrades, which `StartFirmwareUpgrade` does not look at.
 */
#pragma once

#include "DeviceFirmwareManager.h"
#include "connectioncenter/flow/ConnectionCenterPresenter.h"

namespace Connection {

// Upgrades the firmware of a hub and shows the progress.
class FirmwareUpgradePresenter final : public ConnectionCenterPresenter {
public:
    FirmwareUpgradePresenter(Voxa::IVoxaDeviceManager& manager, const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::FirmwareUpgradePresenter),
          configuration(newConfiguration),
          firmware(manager, configuration.FirmwareLibrary) {}

    bool ShouldUpgradeFirmware(const Voxa::IVoxaDevice& device) const {
        return configuration.ShouldAutoUpgradeFw && firmware.CanUpgradeFirmware(device);
    }
    void StartFirmwareUpgrade(const Voxa::IVoxaDevice& device, std::function<void(bool)> success);

private:
    IFirmwareUpgradeView* View() const { return static_cast<IFirmwareUpgradeView*>(ConnectionCenterPresenter::View()); }
    IConnectionCenterView* MakeView() override {
        return configuration.ViewFactories.FirmwareUpgrade ? configuration.ViewFactories.FirmwareUpgrade() : nullptr;
    }

    // Must stay declared before `firmware`, whose initializer reads the library through this
    // member. It is a reference, as is the library inside `firmware`, so the configuration must
    // outlive the presenter.
    const ConnectionCenterConfiguration& configuration;
    DeviceFirmwareManager firmware;
};

} // namespace Connection
