/*
 * Holds an upgrade back until `PreFirmwareUpdateCheck` finds the hub ready. `Check` answers at
 * once if it is; otherwise it shows the panel and starts `WaitUntilReady`, which tests the hub
 * frame by frame and reports the outcome before deactivating the presenter.
 */
#include "PreFirmwareUpgradeCheckPresenter.h"

#include "PreFirmwareUpdateCheck.h"
#include "foundation/util/RoutineRunner.h"

namespace Connection {

void PreFirmwareUpgradeCheckPresenter::Check(DevicePtr device, std::function<void(bool)> succeeded) {
    if (PreFirmwareUpdateCheck(device.get()) == FirmwareUpdateReadiness::OK)
        return succeeded(true);
    Activate();
    Show();
    if (auto view = static_cast<IPreFirmwareUpgradeCheckView*>(View()); view && configuration.DeviceSpriteProvider) {
        auto& sprites = *configuration.DeviceSpriteProvider;
        view->SetSprites(sprites.GetSprite(device->Type(), false), sprites.GetSprite(device->Type(), true));
    }
    // Moves `device` away, so the sprites must be fetched before this.
    wait =
        Common::RoutineRunner::GetDefault().StartRoutine(WaitUntilReady(this, std::move(device), std::move(succeeded)));
}

IConnectionCenterView* PreFirmwareUpgradeCheckPresenter::MakeView() {
    auto& make = configuration.ViewFactories.PreFirmwareUpgradeCheck;
    return make ? make() : nullptr;
}

Engine::Routine
PreFirmwareUpgradeCheckPresenter::WaitUntilReady(Engine::Ref<PreFirmwareUpgradeCheckPresenter> presenter,
                                                 DevicePtr device, std::function<void(bool)> succeeded) {
    // The wait also ends when the hub disconnects, which `isThere` checks. `isReady` alone would call a disconnected
    // hub ready, because nothing is attached to it.
    auto isThere = [&] { return device->State() == Voxa::DeviceState::InterrogationFinished; };
    auto isReady = [&] { return PreFirmwareUpdateCheck(device.get()) == FirmwareUpdateReadiness::OK; };
    do
        co_await Engine::NextFrame();
    while (presenter && presenter->IsShowing() && isThere() && !isReady());
    if (!presenter)
        co_return;
    // Tests again, because a closed panel also ends the loop: with the device still plugged in
    // this gives false, with it just removed true.
    succeeded(isThere() && isReady());
    presenter->Deactivate();
}

void PreFirmwareUpgradeCheckPresenter::Deactivate(std::function<void()> onDeactivated) {
    // Otherwise the routine would find the panel gone and call `succeeded`.
    Common::RoutineRunner::GetDefault().StopRoutine(wait);
    ConnectionCenterPresenter::Deactivate(std::move(onDeactivated));
}

} // namespace Connection
