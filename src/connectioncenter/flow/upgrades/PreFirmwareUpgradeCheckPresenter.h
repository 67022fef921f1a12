#pragma once

#include "connectioncenter/flow/ConnectionCenterPresenter.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Shows what to unplug before a hub can get new firmware.
class PreFirmwareUpgradeCheckPresenter final : public ConnectionCenterPresenter {
public:
    explicit PreFirmwareUpgradeCheckPresenter(const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::PreFirmwareUpgradeCheckPresenter), configuration(newConfiguration) {}

    // Answers when the hub is ready, and with false when it goes or nobody sees the panel. A deactivation ends the wait
    // without an answer.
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
