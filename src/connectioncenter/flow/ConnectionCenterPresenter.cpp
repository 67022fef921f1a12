/*
 * Runs the life of a panel: a presenter is activated, creates its view when `Show` finds none, and
 * gives it up in `Deactivate`. Showing and hiding may take time, so the remaining work is in
 * `finish` callbacks, which hold the presenter through `HoldSelf`. The methods share `view`, which
 * is null while there is no panel.
 */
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
    // Set first, because a handler of `OnActivated` may call `Show`, which throws while this is
    // false.
    isActivated = true;
    OnActivated();
    Call(onActivated);
}

void ConnectionCenterPresenter::Deactivate(std::function<void()> onDeactivated) {
    // A repeated call runs its callback but raises no event.
    if (!std::exchange(isActivated, false))
        return Call(onDeactivated);
    // `view` becomes null now, so that `Show` creates a new view if it is called while the old one is still closing.
    auto closing = std::exchange(view, {});
    auto finish = [this, self = HoldSelf(), closing, onDeactivated] {
        log.Debug("Connection Center Presenter deactivated: ", kind);
        if (closing)
            closing->Destroy();
        OnDeactivated();
        Call(onDeactivated);
    };
    // Without an active view there is nothing to hide, so `OnHiding` is not raised.
    if (!closing || !closing->IsActive())
        return finish();
    closing->Hide([this, finish] {
        OnHiding(*this);
        finish();
    });
}

void ConnectionCenterPresenter::Show(std::function<void()> onShowing) {
    if (!isActivated)
        throw std::logic_error("Cannot show inactive presenter " + ToText(kind));
    // If the view cannot be created, the flow continues without it.
    if (!view)
        Engine::Guard("a connection panel", [&] {
            if (!(view = MakeView()))
                return;
            view->HideImmediate();
            log.Debug("Connection Center Presenter view created: ", kind);
        });
    // The callback still runs, but `OnShowing` is not raised, because no panel has opened.
    if (!view)
        return Call(onShowing);
    auto finish = [this, self = HoldSelf(), shown = view, onShowing] {
        if (view != shown)
            return; // the panel was closed or replaced in the meantime
        log.Debug("Connection Center Presenter showing: ", kind);
        Call(onShowing);
        OnShowing(*this);
    };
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
    // With no panel showing, the callback and `OnHiding` follow at once.
    if (!IsShowing())
        return finish();
    view->Hide(finish);
}

void ConnectionCenterPresenter::ConnectionCenterStateUpdated(State newState) {
    // `state` already holds the new value when `StateUpdated` runs with the old and the new one.
    StateUpdated(std::exchange(state, newState), newState);
}

} // namespace Connection
