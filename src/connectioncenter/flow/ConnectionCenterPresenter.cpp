#include "ConnectionCenterPresenter.h"

#include "foundation/logging/Log.h"

#include <stdexcept>

namespace Connection {

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.IConnectionCenterPresenter");

static void Call(const std::function<void()>& callback) {
    if (callback)
        callback();
}

void ConnectionCenterPresenter::Activate(std::function<void()> onActivated) {
    isActivated = true;
    OnActivated();
    Call(onActivated);
}

void ConnectionCenterPresenter::Deactivate(std::function<void()> onDeactivated) {
    if (!std::exchange(isActivated, false))
        return Call(onDeactivated);
    auto finish = [this, self = HoldSelf(), onDeactivated] {
        DeactivateImmediately();
        Call(onDeactivated);
    };
    if (!IsShowing())
        return finish();
    view->Hide([this, finish] {
        OnHiding(*this);
        finish();
    });
}

void ConnectionCenterPresenter::DeactivateImmediately() {
    isActivated = false;
    log.Debug("Connection Center Presenter deactivated: ", kind);
    if (auto closed = std::exchange(view, {}))
        closed->Destroy();
    OnDeactivated();
}

void ConnectionCenterPresenter::Show(std::function<void()> onShowing) {
    if (!isActivated)
        throw std::logic_error("Cannot show inactive presenter " + ToText(kind));
    auto finish = [this, self = HoldSelf(), onShowing] {
        log.Debug("Connection Center Presenter showing: ", kind);
        Call(onShowing);
        OnShowing(*this);
    };
    // A panel that cannot be made keeps nobody from his hubs.
    if (!view)
        Engine::Guard("a connection panel", [&] {
            if ((view = MakeView()))
                view->HideImmediate();
        });
    if (!view)
        return Call(onShowing);
    if (IsShowing())
        return finish();
    view->Show(finish);
}

void ConnectionCenterPresenter::Hide(std::function<void()> onHiding) {
    auto finish = [this, self = HoldSelf(), onHiding] {
        log.Debug("Connection Center Presenter hiding : ", kind);
        Call(onHiding);
        OnHiding(*this);
    };
    if (!IsShowing())
        return finish();
    view->Hide(finish);
}

void ConnectionCenterPresenter::ConnectionCenterStateUpdated(State newState) {
    StateUpdated(std::exchange(state, newState), newState);
}

} // namespace Connection
