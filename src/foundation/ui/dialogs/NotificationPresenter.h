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

// A dialog on a canvas of its own. A derived view fills its controls in a `SetContent(const Data&)`, and may animate
// how it comes and goes.
class BaseNotificationView : public Engine::Component {
public:
    Engine::Event<> ViewClosed;

    virtual void Show(std::function<void()> onComplete);
    virtual void Hide(std::function<void()> onComplete);
    void SetSortOrder(int sortOrder);

    // What the view's close button does.
    void RequestClosingNotification() { ViewClosed(); }

private:
    Engine::Ref<Engine::Canvas> GetCanvas() const;
};

class INotificationViewFactory {
public:
    virtual ~INotificationViewFactory() = default;

    // A new view of that class, or none when it knows no such view.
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

    // For later views.
    void SetViewFactory(std::shared_ptr<INotificationViewFactory> viewFactory) {
        customViewFactory = std::move(viewFactory);
    }

    int BaseSortOrder() const { return baseSortOrder; }
    void SetBaseSortOrder(int order) { baseSortOrder = order; }

    // An object that is shown or waits already is left out. Without queueing it comes at once, above the others.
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
