#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

#include <deque>
#include <functional>
#include <stdexcept>

namespace Engine {
class Canvas;
}

namespace Common {

// A notification on its own canvas. A derived view needs a function `SetContent(const Data&)` that fills its controls.
// It can override `Show` and `Hide` to add animations.
class BaseNotificationView : public Engine::Component {
public:
    Engine::Event<> ViewClosed;

    virtual void Show(std::function<void()> onComplete);
    virtual void Hide(std::function<void()> onComplete);
    void SetSortOrder(int sortOrder);

    // Asks the presenter to close this notification, for example after a tap on the close button.
    void RequestClosingNotification() { ViewClosed(); }

private:
    Engine::Ref<Engine::Canvas> GetCanvas() const;
};

class INotificationViewFactory {
public:
    virtual ~INotificationViewFactory() = default;

    // Creates a view of the given class. Returns null if the factory does not know the class.
    virtual BaseNotificationView* Create(std::type_index viewType) = 0;
};

class NotificationCenterException : public std::runtime_error {
    using runtime_error::runtime_error;
};

// Shows notifications one at a time, in order:
//
//     presenter.Show<NotificationView>(std::make_shared<NotificationData>(...));
class NotificationPresenter : public Engine::Trackable {
public:
    explicit NotificationPresenter(std::shared_ptr<INotificationViewFactory> viewFactory)
        : customViewFactory(std::move(viewFactory)) {}

    // From now on, `viewFactory` creates the views of new notifications.
    void SetViewFactory(std::shared_ptr<INotificationViewFactory> viewFactory) {
        customViewFactory = std::move(viewFactory);
    }

    int BaseSortOrder() const { return baseSortOrder; }
    void SetBaseSortOrder(int order) { baseSortOrder = order; }

    // Adds a notification to the queue, unless the queue contains the same `viewData` object or is showing it now. If
    // `enqueue` is false, the notification does not wait in the queue, but appears immediately, above the others.
    template <std::derived_from<BaseNotificationView> View, class Data>
    void Show(const std::shared_ptr<Data>& viewData, bool enqueue = true) {
        if (enqueue && IsKnown(viewData.get()))
            return;
        auto view = dynamic_cast<View*>(customViewFactory->Create(typeid(View)));
        if (!view)
            throw NotificationCenterException("Failed to match provided NotificationView of type " +
                                              FullName(typeid(View)) + " with NotificationData of type " +
                                              FullName(typeid(Data)));
        view->SetContent(*viewData);
        Prepare(*view);
        if (enqueue)
            Enqueue({view, viewData});
        else
            ShowImmediately(*view);
    }

private:
    struct Notification {
        Engine::Ref<BaseNotificationView> view;
        std::shared_ptr<const void> data;
    };

    bool IsKnown(const void* data) const;
    void Prepare(BaseNotificationView& view);
    void Enqueue(Notification notification);
    void ShowImmediately(BaseNotificationView& view);
    void ShowNext();

    std::shared_ptr<INotificationViewFactory> customViewFactory;
    Notification activeNotification;
    std::deque<Notification> notificationQueue;
    int baseSortOrder = 1000;
};

} // namespace Common
