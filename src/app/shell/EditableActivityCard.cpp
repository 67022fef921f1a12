/*
 * Runs the card of one activity: its labels, its preview, its edit menu, and the opening and
 * deleting of the activity. The presentation checks in each Update whether the card is near the
 * screen and reports changes through Visible, which makes the control start or stop its minute
 * updates and load the preview once. Button clicks lead either to another state of the menu,
 * through ShowGroup, or to events for the controls above. The new name comes back from a child
 * control through OnNotify.
 */
#include "EditableActivityCard.h"

#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "app/services/Dates.h"
#include "engine/core/Guard.h"
#include "engine/services/Screen.h"
#include "engine/ui/Pointers.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Tweening::Easings;

void EditableActivityCardPresentation::Update() {
    constexpr float margin = 50;
    Area area = Rect().WorldArea();
    // Only the horizontal position counts. On a screen 1000 wide, a card whose left edge is at
    // 1040 is near (990 <= 1000), but one at 1060 is not.
    bool isNear = area.Max().x + margin >= 0 && area.x - margin <= Screen::Current().size.x;
    // Listeners hear only of changes. A card that begins far from the screen sends nothing,
    // because `isShowing` starts as false.
    if (std::exchange(isShowing, isNear) != isNear)
        Visible(isNear);
}

void EditableActivityCardPresentation::ShowGroup(Ref<Object> group) {
    for (auto& other : {editGroup, confirmationGroup})
        if (other != group)
            other->SetActive(false);
    // While a menu is shown, a tap on the card must not open the activity. The edit button stays
    // during the edit menu, where it closes the menu, but gives way to the question about
    // deleting.
    openActivityButton->SetInteractable(!group);
    editButton->GetObject().SetActive(group != confirmationGroup);
    dynamic_cast<SinkingButton&>(*editButton).SetColors(group ? On(Ink) : ButtonColors());
    // The tint is grey, so the red channel alone tells how far an earlier change got. The new one
    // goes on from there without a jump.
    float tint = preview->GetColor().r, target = group ? 0.5f : 1;
    tintTweener.OverSeconds(0.25f).Start(this, tint, target, [this](float now) {
        preview->SetColor({now, now, now, 1});
        mat->SetColor({Mat.r * now, Mat.g * now, Mat.b * now, 1});
    });
    // A group that is already shown must not slide in again.
    if (!group || group->IsActive())
        return;
    group->SetActive(true);
    float height = group->Rect().Height();
    // At 1, the group is its own height below its final place, and at 0 it is there. With a height
    // of 80, it moves from -68 to 12.
    auto place = [group, height](float below) { group->Rect().SetAnchoredPosition({0, 12 - height * below}); };
    // Puts the group at its start before the first step of the tweener, so that it does not flash
    // at its final place.
    place(1);
    groupTweener.OverSeconds(0.3f).EvaluatedBy(Easings::BackOut()).Start(this, 1, 0, place);
    Pointers::Current().IgnoreSecondTap(); // it would press a button of the menu
}

void EditableActivityCardPresentation::Scale(float scale) {
    Rect().SetLocalScale(scale);
}

void EditableActivityCardPresentation::FadeIn() {
    Scale(0);
    scaleTweener.OverSeconds(0.25f).EvaluatedBy(Easings::BackOut());
    scaleTweener.Start(this, 0, 1, [this](float now) { Scale(now); });
}

void EditableActivityCardPresentation::Hide(std::function<void()> onComplete) {
    Pointers::Current().IgnoreSecondTap(); // it would press the next card, which moves here
    // The base class hides the card only after it has shrunk, so `onComplete` also waits for that.
    scaleTweener.OverSeconds(0.25f).EvaluatedBy(Easings::CircIn());
    scaleTweener.Start(
        this, 1, 0, [this](float now) { Scale(now); },
        [this, onComplete = std::move(onComplete)] { Presentation::Hide(onComplete); });
}

Node EditableActivityCardTemplate(EditableActivityCardPresentation& view) {
    bool isPhone = Common::PlatformUtil::IsPhone();
    // On a phone, the preview is higher up, so that the name fits above the menu.
    float top = isPhone ? 52 : 104, nameTop = top + (isPhone ? 145.0f : 162.0f);
    auto disc = [](const char* icon, Ref<Button>& button, const ButtonColors& colors = OnMat) {
        Node node = DiscButton(icon, 56, button, Sized(56, 56), colors);
        node.Add(LayoutElement({.minimumWidth = 56, .minimumHeight = 56}));
        return node;
    };
    auto pill = [](auto&&... parts) {
        return Node{"Menu",
                    Docked(Place::Bottom, 80, {12, 12, 12, 0}),
                    Hidden,
                    Piece(40, Field),
                    Row({.spacing = 12.5f, .padding = {12, 12, 12, 12}, .align = Place::Left}),
                    std::forward<decltype(parts)>(parts)...};
    };
    auto name = ButtonLabel(Place::TopLeft);
    name.wrap = true;
    // Mat and preview share one size and place, so the mat shows wherever there is no picture.
    // Below them, the name starts 7 units under the preview on a phone (52 + 145 against 52 +
    // 138), and 24 elsewhere.
    Node card = Card(
        "Activity", view.openActivityButton, OnMat,
        Node{"Mat", Anchored(Place::Top, view.PreviewSize.x, view.PreviewSize.y, 0, top), Piece(24, Mat) >> view.mat},
        Node{"Preview", Anchored(Place::Top, view.PreviewSize.x, view.PreviewSize.y, 0, top),
             RoundPicture(24, {.receivesPointer = false}) >> view.preview},
        Node{"Words", Anchored(Place::TopLeft, 254, 120, 28, nameTop), Column({.expandWidth = true}),
             Node{"Name", Text("", name, Ink) >> view.nameText, LayoutElement({.minimumHeight = 32})},
             Node{"Time", Text("", Sentence(), SoftInk) >> view.lastEditedText}},
        pill(disc("ui/icons/pencil.svg", view.renameButton), disc("ui/icons/copy.svg", view.duplicateButton),
             disc("ui/icons/trash.svg", view.deleteButton, Deleting)) >>
            view.editGroup,
        pill(disc("ui/icons/close.svg", view.cancellationButton),
             Node{"Question", LayoutElement({.flexibleWidth = 1}),
                  Words("kinetra/DeleteProject", Sentence(Place::Center))},
             disc("ui/icons/trash.svg", view.confirmationButton, Deleting)) >>
            view.confirmationGroup,
        DiscButton("ui/icons/dots.svg", 56, view.editButton, Anchored(Place::BottomRight, 56, 56, 24, 24)));
    // Stays off until LoadPreview has a real picture, so that the mat is visible until then.
    view.preview->SetEnabled(false);
    return card;
}

void EditableActivityCardControl::Start() {
    auto& view = View();
    view.Visible.Add(this, &EditableActivityCardControl::HandleVisible);
    view.openActivityButton->Clicked.Add(this, &EditableActivityCardControl::OpenActivity);
    view.editButton->Clicked.Add(this, [this] {
        if (View().editGroup->IsActive())
            return CloseEditMenu();
        View().ShowGroup(View().editGroup);
        // Opening adds one way back, and CloseEditMenu removes it. The steps to the question and
        // back to the menu leave it alone, so going back closes the menu from either.
        PushWayBack([this] { CloseEditMenu(); });
        Tell(EditableActivityCardEvents::EditMenuOpen(*this));
    });
    // The menu stays open during naming. OnNotify closes it once the new name is stored; after a
    // cancelled naming it is still there.
    view.renameButton->Clicked.Add(this, [this] {
        CreateChild<ActivityNamingControl>({}, {activity->GetName(), true});
    });
    view.duplicateButton->Clicked.Add(this, [this] {
        CloseEditMenu();
        Tell(EditableActivityCardEvents::DuplicateActivity(*activity));
        Tell(EventTrackingEventArgs("activity_duplicated"));
    });
    view.deleteButton->Clicked.Add(this, [this] { View().ShowGroup(View().confirmationGroup); });
    view.cancellationButton->Clicked.Add(this, [this] { View().ShowGroup(View().editGroup); });
    view.confirmationButton->Clicked.Add(this, &EditableActivityCardControl::Delete);
}

void EditableActivityCardControl::CloseEditMenu() {
    View().ShowGroup({});
    PopWayBack();
}

// Updates the texts every minute while the card is near the screen, because they say how long ago the activity was
// changed. Loads the preview when the card comes near the screen for the first time.
void EditableActivityCardControl::HandleVisible(bool isVisible) {
    if (!isVisible)
        return minutes.Tick.RemoveAll(this);
    ShowLabels();
    minutes.Tick.Add(this, &EditableActivityCardControl::ShowLabels);
    // The flag is set before loading starts, so a card that leaves and returns in the meantime
    // does not ask for the picture twice.
    if (!std::exchange(hasPreview, true))
        LoadPreview();
}

void EditableActivityCardControl::ShowLabels() {
    auto info = activity->GetActivityDirectory()->LoadProjectInfo();
    // Without project info, the card keeps the texts it has.
    if (!info)
        return;
    View().nameText->SetText(info->Name());
    View().lastEditedText->SetText(TimePassedText(info->ModificationDate(), Common::ILocalizedTextProvider::Current()));
}

void EditableActivityCardControl::LoadPreview() {
    auto show = [this](const SpritePtr& picture) {
        View().preview->SetSprite(picture);
        // If the preview is missing, `picture` is a tiny white one. It is hidden, so that the mat behind it is visible.
        View().preview->SetEnabled(picture->size.x > 2);
    };
    // Asks for the picture in the size it has on the screen: at a scale of 2, that is 572 by 276.
    Vector2 size = View().PreviewSize * View().preview->GetObject().Rect().WorldScale().x;
    auto metaData = activity->GetMetaData();
    // An activity that starts with Play but does not allow editing of its controller also gets the
    // code picture.
    if (metaData.EntryCanvas == ActivityMetaData::Canvas::Play && metaData.IsControllerEditingAllowed)
        activity->GetPlayPreviewSpriteAsync(*this, size, show);
    else
        activity->GetCodePreviewSpriteAsync(*this, size, show);
}

void EditableActivityCardControl::OpenActivity() {
    try {
        // The result is not used. The call is here to find out, before anyone is told of the
        // selection, whether the project can be opened.
        activity->GetInternalQbeProjectHandle();
    } catch (const std::exception& error) {
        Report(MessageKind::Error,
               "The project with ID: " + ToText(activity->GetID()) + " can't be opened due to: " + error.what());
        Tell(EventTrackingEventArgs("Failed opening activity", {{"Thrown exception", std::string(error.what())}}));
        ShowFailure(notifications, TextOf("kinetra/LoadingFailed"));
        return;
    }
    // Comes only after the check, so that the card still takes input after a failure. From here
    // on, a second tap must not select the activity again.
    View().DisableInput();
    Tell(ActivityBrowserEvents::ActivitySelected(*activity));
}

void EditableActivityCardControl::Delete() {
    // A second tap while the card is closing must not count or send the deletion twice.
    if (IsLeaving())
        return;
    Tell(EventTrackingEventArgs("activity_deleted"));
    Close(EditableActivityCardEvents::DeleteActivity(*activity));
}

Climb EditableActivityCardControl::OnNotify(const EventPtr& event) {
    if (auto named = As<NamingEvents::NameSelected>(event)) {
        try {
            activity->SetName(named->Name);
        } catch (...) {
            // The error is thrown on after the message, so the labels stay as they were and the
            // menu stays open.
            ShowFailure(notifications, TextOf("kinetra/RenamingFailed"), 5);
            throw;
        }
        ShowLabels();
        Tell(EventTrackingEventArgs("activity_renamed"));
        CloseEditMenu();
    } else if (!As<ActivityCreationEvents::Cancelled>(event) && !As<ActivityCreationEvents::UpdateHeader>(event)) {
        return Climb::Continue;
    }
    // The events about cancelling and the header end here too, so that no control above the card
    // acts on them as if they were its own.
    return Climb::Break;
}

} // namespace Kinetra
