#pragma once

#include "connectioncenter/flow/ConnectionCenterPresenter.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Explains which permissions the app needs before the system asks for them.
class PermissionPrimingPresenter final : public ConnectionCenterPresenter {
public:
    explicit PermissionPrimingPresenter(const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::PermissionPrimingPresenter), configuration(newConfiguration) {}

    // Shows the panel if a permission or feature is missing. Calls `success` with true as soon as the app has all
    // access, or with the current result when the user closes the panel.
    void Prime(IAccessHandler& accessHandler, std::function<void(bool)> success);

private:
    IConnectionCenterView* MakeView() override;
    void Finish(bool hasAccess);

    const ConnectionCenterConfiguration& configuration;
    IAccessHandler* access = nullptr;
    std::function<void(bool)> onFinished;
    Engine::Connection accessUpdates;
};

} // namespace Connection
