/*
 * Declares an activity card as a view and a control, with the events that the card sends upwards.
 * The view owns the widgets and their animations and reports when the card comes near the screen;
 * the control holds the activity and decides what happens. Duplicating and deleting are only
 * requested here: the events carry the activity to whoever handles them.
 */
#pragma once

#include "ShellEvents.h"
#include "app/agents/AgentTable.h"
#include "foundation/timers/RecurringTimer.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/kit/Shapes.h"

namespace Kinetra {

class EditableActivityCardControl;

namespace EditableActivityCardEvents {
// Carries the card itself, so that a listener can close this menu later, for example when another
// one opens. The reference is valid only as long as the card exists.
struct EditMenuOpen : EventArgs {
    explicit EditMenuOpen(EditableActivityCardControl& card) : Card(card) {}
    EditableActivityCardControl& Card;
};
struct DuplicateActivity : EventArgs {
    // The type needs its namespace here, because the member of the same name hides it inside the
    // struct.
    explicit DuplicateActivity(Kinetra::Activity activity) : Activity(std::move(activity)) {}
    Kinetra::Activity Activity;
};
struct DeleteActivity : EventArgs {
    explicit DeleteActivity(Kinetra::Activity activity) : Activity(std::move(activity)) {}
    Kinetra::Activity Activity;
};
} // namespace EditableActivityCardEvents

class EditableActivityCardPresentation final : public Presentation {
public:
    // Used for the layout and, multiplied by the scale on the screen, for the size of the
    // requested picture.
    static constexpr Engine::Vector2 PreviewSize{286, 138};

    Engine::Ref<Common::Kit::RoundPicture> preview;
    Engine::Ref<Engine::Image> mat; // behind the preview
    Engine::Ref<Engine::Text> nameText, lastEditedText;
    Engine::Ref<Engine::Button> openActivityButton, editButton, renameButton, duplicateButton, deleteButton;
    Engine::Ref<Engine::Button> confirmationButton, cancellationButton;
    Engine::Ref<Engine::Object> editGroup, confirmationGroup;

    Engine::Event<bool> Visible; // true when the card comes near the screen, false when it leaves

    // Shows either `editGroup` or `confirmationGroup`, and hides the other. Null hides both.
    void ShowGroup(Engine::Ref<Engine::Object> group);
    void FadeIn();

    void Hide(std::function<void()> onComplete) override;
    void Update() override;

private:
    void Scale(float scale);

    bool isShowing = false;
    // One for each kind of change, because the tint and the slide of a menu run at the same time.
    Tweening::FloatTweener groupTweener, tintTweener, scaleTweener;
};
Engine::Node EditableActivityCardTemplate(EditableActivityCardPresentation& view);

// The card of one of the user's activities. It loads its texts and picture only when it comes near the screen.
class EditableActivityCardControl final
    : public Control<EditableActivityCardPresentation, std::shared_ptr<Kinetra::Activity>> {
public:
    EditableActivityCardControl(std::shared_ptr<Activity> newActivity, Common::IRecurringTimer& newMinutes,
                                Common::NotificationPresenter& newNotifications)
        : activity(std::move(newActivity)), minutes(newMinutes), notifications(newNotifications) {}

    void Start() override;
    Climb OnNotify(const EventPtr& event) override;

    // Call this only while the menu is open, because it also removes the way back that opening
    // added.
    void CloseEditMenu();
    void FadeIn() { View().FadeIn(); }

private:
    void HandleVisible(bool isVisible);
    void ShowLabels();
    void LoadPreview();
    void OpenActivity();
    void Delete();

    std::shared_ptr<Activity> activity;
    // The timer and the notifications are not owned and must outlive the card.
    Common::IRecurringTimer& minutes;
    Common::NotificationPresenter& notifications;
    // Set at the first loading and not reset, so the picture is requested once per card.
    bool hasPreview = false;
};

} // namespace Kinetra
