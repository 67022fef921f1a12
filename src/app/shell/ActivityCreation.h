#pragma once

#include "CardsBrowser.h"
#include "ShellEvents.h"
#include "app/activities/ActivityPersistence.h"
#include "app/activities/UserSettings.h"
#include "app/agents/AgentTable.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"

namespace Kinetra {

namespace ActivityCreationEvents {
struct EntrySelected : EventArgs {
    explicit EntrySelected(ActivityMetaData::Canvas entry) : Entry(entry) {}
    ActivityMetaData::Canvas Entry;
};
struct ControllerSelected : EventArgs {
    explicit ControllerSelected(Activity controller) : Controller(std::move(controller)) {}
    Activity Controller;
};
} // namespace ActivityCreationEvents

class ActivityCreationPresentation final : public Presentation {
public:
    static constexpr int PageCount = 3;

    Engine::Ref<Engine::Object> content;
    Engine::Ref<Engine::Text> headerText, countText;
    Engine::Ref<Engine::Button> backButton, closeButton;

    void SetHeader(const std::string& text);
    void SetPage(int page);

private:
    Tweening::FloatTweener changeTweener;
};

// Shows two large cards. With them, the user chooses whether to begin with the program or with the control pad.
class EntryPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Object> centerLine;
    Engine::Ref<Engine::Button> codeButton, controllerButton;

    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;

private:
    void Place(float code, float controller);
    void Slide(float from, float to, float seconds, float delay, Tweening::EasingEquation easing,
               std::function<void()> onComplete);

    Tweening::FloatTweener centerLineTweener, buttonTweener;
};
class EntryControl final : public Control<EntryPresentation> {
public:
    void Start() override;
};

// Lets the user choose a control pad for the new activity.
class ControllerSelectionPresentation final : public ScrollableCardsBrowserPresentation {};
class ControllerSelectionControl final : public Control<ControllerSelectionPresentation> {
public:
    explicit ControllerSelectionControl(ActivityPersistence& newActivities) : activities(newActivities) {}
    void Start() override;

private:
    ActivityPersistence& activities;
};

// Creates a new activity in up to three steps: its name, whether it begins with the program or the control pad, and
// which control pad it has.
class ActivityCreationControl final : public Control<ActivityCreationPresentation> {
public:
    ActivityCreationControl(ActivityPersistence& newActivities, const SettingsProvider& newSettings,
                            Common::NotificationPresenter& newNotifications)
        : activities(newActivities), settings(newSettings), notifications(newNotifications) {}

    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

private:
    void GoTo(int page);
    void GoBack();
    // Creates the activity with the chosen control pad. If none was chosen, the activity gets an empty control pad.
    void Create(ActivityMetaData::Canvas entry, const std::optional<Activity>& chosen);

    ActivityPersistence& activities;
    const SettingsProvider& settings;
    Common::NotificationPresenter& notifications;
    int currentPage = 0;
    Engine::Ref<AnyControl> currentPageControl;
    std::string name;
};

void AddActivityCreation(AgentTable& agents, ActivityPersistence& activities, const SettingsProvider& settings,
                         Common::NotificationPresenter& notifications);

} // namespace Kinetra
