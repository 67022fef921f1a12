#pragma once

#include "connectioncenter/flow/ConnectionCenterPresenter.h"
#include "connectioncenter/flow/IConnectionCenter.h"

namespace Connection {

// Explains what the app needs before the system asks for it.
class PermissionPrimingPresenter final : public ConnectionCenterPresenter {
public:
    explicit PermissionPrimingPresenter(const ConnectionCenterConfiguration& newConfiguration)
        : ConnectionCenterPresenter(PresenterKind::PermissionPrimingPresenter), configuration(newConfiguration) {}

    // Answers once everything is allowed, or when the panel is closed.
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
