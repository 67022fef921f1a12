#pragma once

#include "CardsBrowser.h"
#include "EditableActivityCard.h"
#include "app/activities/ActivityPersistence.h"

namespace Kinetra {

class FreeplayBrowserPresentation final : public ScrollableCardsBrowserPresentation {
public:
    Engine::Ref<Engine::Button> createButton;
};
Engine::Node FreeplayBrowserTemplate(FreeplayBrowserPresentation& view);

// The Create side of the lobby: a button for a new activity, then the user's activities, the latest first.
class FreeplayBrowserControl final : public Control<FreeplayBrowserPresentation> {
public:
    // Scrolls to the activity `newClosedActivity`, unless its card is visible anyway.
    FreeplayBrowserControl(ActivityPersistence& newActivities, Common::NotificationPresenter& newNotifications,
                           const Guid& newClosedActivity)
        : activities(newActivities), notifications(newNotifications), closedActivity(newClosedActivity) {}

    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

private:
    static Engine::Routine CreateCards(FreeplayBrowserControl* self, std::vector<Activity> own);
    void CreateCard(const Activity& activity, bool isDuplicate);
    void ScrollTo(const Engine::Object& card);
    static Engine::Routine Rest(FreeplayBrowserControl* self);
    void Duplicate(const Activity& activity);
    void Delete(const Activity& activity);

    ActivityPersistence& activities;
    Common::NotificationPresenter& notifications;
    const Guid closedActivity;
    std::vector<Engine::Ref<EditableActivityCardControl>> cards;
};

} // namespace Kinetra
