#pragma once

#include "connectioncenter/flow/ConnectionCenterPresenter.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Tells the user what to unplug before a hub can get new firmware.
class PreFirmwareUpgradeCheckPresenter final : public ConnectionCenterPresenter {
public:
    explicit PreFirmwareUpgradeCheckPresenter(const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::PreFirmwareUpgradeCheckPresenter), configuration(newConfiguration) {}

    // Waits until the hub is ready for new firmware. Calls `succeeded` with true when the hub is ready, or with false
    // when it disconnects, or when the panel cannot be shown or is closed. `Deactivate` ends the wait without calling
    // `succeeded`.
    void Check(DevicePtr device, std::function<void(bool)> succeeded);
    void Deactivate(std::function<void()> onDeactivated = {}) override;

private:
    IConnectionCenterView* MakeView() override;
    static Engine::Routine WaitUntilReady(Engine::Ref<PreFirmwareUpgradeCheckPresenter> presenter, DevicePtr device,
                                          std::function<void(bool)> succeeded);

    const ConnectionCenterConfiguration& configuration;
    Engine::RoutineHandle wait;
};

} // namespace Connection
