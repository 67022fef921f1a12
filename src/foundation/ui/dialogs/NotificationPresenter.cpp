/*
 * Shows queued notification views one after another. Prepare hides a new view and listens for its
 * closing, and Enqueue shows it at once if no other is active. Closing the active view destroys it
 * and lets ShowNext take the next one. Views shown immediately never become active, so closing
 * them does not advance the queue.
 */
#include "NotificationPresenter.h"

#include "engine/ui/Canvas.h"

namespace Common {

void BaseNotificationView::Show(std::function<void()> onComplete) {
    GetCanvas()->SetEnabled(true);
    if (onComplete)
        onComplete();
}

void BaseNotificationView::Hide(std::function<void()> onComplete) {
    GetCanvas()->SetEnabled(false);
    if (onComplete)
        onComplete();
}

void BaseNotificationView::SetSortOrder(int sortOrder) {
    GetCanvas()->SetSortingOrder(sortOrder);
}

Engine::Ref<Engine::Canvas> BaseNotificationView::GetCanvas() const {
    return GetObject().FindInParents<Engine::Canvas>();
}

bool NotificationPresenter::IsKnown(const void* data) const {
    // An entry whose view is gone does not count, so its data can be shown again.
    auto shows = [data](auto& notification) { return notification.view && notification.data.get() == data; };
    return shows(activeNotification) || std::ranges::any_of(notificationQueue, shows);
}

void NotificationPresenter::Prepare(BaseNotificationView& newView) {
    newView.BaseNotificationView::Hide({}); // hides the view until its turn comes, without an animation
    newView.ViewClosed.Add(this, [this, view = Engine::Ref(newView)] {
        // A second tap during the closing animation must not close the view again.
        view->ViewClosed.RemoveAll(this);
        // An overridden Hide may finish much later, when the presenter or the view no longer
        // exists, so both are held as references that are checked.
        view->Hide([presenter = Engine::Ref(*this), view] {
            // Must be worked out before the view is destroyed, because it compares the view with
            // the active one.
            bool wasActive = presenter && view && presenter->activeNotification.view == view;
            if (view)
                view->GetObject().Destroy();
            if (wasActive)
                presenter->ShowNext();
        });
    });
}

void NotificationPresenter::Enqueue(Notification notification) {
    notificationQueue.push_back(std::move(notification));
    if (!activeNotification.view)
        ShowNext();
}

void NotificationPresenter::ShowImmediately(BaseNotificationView& view) {
    view.SetSortOrder(baseSortOrder + 1);
    view.Show({});
}

void NotificationPresenter::ShowNext() {
    activeNotification = {};
    // Skips entries whose views were destroyed while they waited.
    while (!activeNotification.view && !notificationQueue.empty()) {
        activeNotification = std::move(notificationQueue.front());
        notificationQueue.pop_front();
    }
    if (activeNotification.view)
        activeNotification.view->Show({});
}

} // namespace Common
