/*
 * Gets the app's missing access through a panel and reports one result. `Prime` answers at once if
 * nothing is missing; otherwise an access update or the close button ends the wait through
 * `Finish`.
 */
#include "PermissionPrimingPresenter.h"

namespace Connection {

void PermissionPrimingPresenter::Prime(IAccessHandler& accessHandler, std::function<void(bool)> success) {
    if (accessHandler.HasAccessToAll())
        return success(true);
    // Stored as a pointer, so the handler must outlive the panel, whose buttons use it.
    access = &accessHandler;
    onFinished = std::move(success);
    accessUpdates = accessHandler.AccessUpdated.Connect(this, [this](auto&) {
        if (access->HasAccessToAll())
            Finish(true);
    });
    Activate();
    Show();
}

IConnectionCenterView* PermissionPrimingPresenter::MakeView() {
    auto view =
        configuration.ViewFactories.PermissionPriming ? configuration.ViewFactories.PermissionPriming() : nullptr;
    if (!view)
        return nullptr;
    view->LearnMoreButtonClicked.Add(this, [view] { view->ShowMoreInfo(); });
    view->NextButtonClicked.Add(this, [this] { access->RequestAccess(); });
    view->CloseButtonClicked.Add(this, [this] { Finish(access->HasAccessToAll()); });
    view->ShowDefault();
    return view;
}

void PermissionPrimingPresenter::Finish(bool hasAccess) {
    accessUpdates.End();
    // Emptied before the call, so a second `Finish` reports nothing.
    if (auto finished = std::exchange(onFinished, {}))
        finished(hasAccess);
    Deactivate();
}

} // namespace Connection
