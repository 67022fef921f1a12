/*
 * Splits the screen for choosing an activity into a presentation with its template and a control.
 * The template fills the references of the presentation. `AddActivity`, `SetProduct` and the
 * control's `Start` use them without a check, so the template has to run first. Clicks come back
 * to the control through the `ActivitySelected` event.
 */
#pragma once

#include "ShellEvents.h"
#include "app/activities/ActivityPersistence.h"
#include "app/agents/AgentTable.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

class ActivityBrowserPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Image> background, logo;
    Engine::Ref<Engine::Button> backButton;
    Engine::Ref<Engine::Object> connectionCenterButtonParent, scrollViewContent;
    Engine::Ref<Engine::ScrollView> scrollView;

    Engine::Event<const Activity&> ActivitySelected;

    void AddActivity(const Activity& activity, const std::string& title);
    void SetProduct(const ActivityGroup& product);
};
Engine::Node ActivityBrowserTemplate(ActivityBrowserPresentation& view);

// Shows the ready-made activities of one product, so that the user can choose one.
class ActivityBrowserControl final : public Control<ActivityBrowserPresentation, ActivityGroup> {
public:
    ActivityBrowserControl(ActivityGroup newGroup, ActivityPersistence& newActivities)
        : group(std::move(newGroup)), activities(newActivities) {}

    void Start() override;

private:
    ActivityGroup group;
    // Kept as a reference, so it must outlive this control.
    ActivityPersistence& activities;
};

} // namespace Kinetra
