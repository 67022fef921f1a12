/*
 * Shows the panel, then lets `DeviceFirmwareManager` do the upgrade and passes its progress to the
 * view. Without a view, the upgrade still runs.
 */
#include "FirmwareUpgradePresenter.h"

namespace Connection {

void FirmwareUpgradePresenter::StartFirmwareUpgrade(const Voxa::IVoxaDevice& device,
                                                    std::function<void(bool)> success) {
    Activate();
    Show();
    if (View()) {
        if (configuration.DeviceSpriteProvider)
            View()->SetHubSprite(configuration.DeviceSpriteProvider->GetSprite(device.Type()));
        View()->UpdateFirmwareProgress(0);
    }
    firmware.StartFirmwareUpgrade(
        device,
        [this](float percent) {
            // The view takes a fraction: 45 percent becomes 0.45.
            if (View())
                View()->UpdateFirmwareProgress(percent / 100);
        },
        [this, success = std::move(success)](bool hasSucceeded) {
            success(hasSucceeded);
            Deactivate();
        });
}

} // namespace Connection
