/*
 * Leads the user through up to three pages to a new activity: a name, a choice between code and a
 * control pad, and for the latter the choice of a pad. `ActivityCreationControl` hosts the current
 * page in its content node. The pages send results and header texts up as events, and `OnNotify`
 * stores the name, opens the next page or calls `Create`. `Create` duplicates the chosen pad, or
 * the custom one if none was chosen, and closes with the copy.
 */
#include "ActivityCreation.h"

#include "CardSlider.h"
#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Tweening::Easings;
using StartCanvas = ActivityMetaData::Canvas;

// Fades the old header out, swaps the text while it is invisible, and fades the new one in. The
// fade starts at the current opacity, so a header that is still partly transparent doesn't jump to
// full strength first.
void ActivityCreationPresentation::SetHeader(const std::string& text) {
    auto show = [this](float alpha) { headerText->SetColor(Paper.WithAlpha(alpha)); };
    changeTweener.OverSeconds(0.2f).EvaluatedBy(Easings::Linear());
    changeTweener.Start(this, headerText->GetColor().a, 0, show, [this, show, text] {
        headerText->SetText(Capitals(text));
        changeTweener.Start(this, 0, 1, show);
    });
}

void ActivityCreationPresentation::SetPage(int page) {
    countText->SetText("0" + std::to_string(page) + " — 0" + std::to_string(PageCount));
}

static Node ActivityCreationTemplate(ActivityCreationPresentation& view) {
    float side = Common::PlatformUtil::ScreenMargin();
    return {
        "New activity",
        OnScreen(Layer::Screen),
        MatWithMarks(CreateMat),
        Node{"Content", Stretched()} >> view.content,
        Node{"Header", Docked(Place::Top, 48, {120, 0, 120, 26}),
             Text("", Heading(Place::Center), Paper) >> view.headerText},
        Node{"Count", Docked(Place::Top, 27, {120, 0, 120, 76}),
             Text("", Sentence(Place::Center), Paper) >> view.countText},
        DiscButton("ui/icons/arrow-left.svg", 64, view.backButton, Anchored(Place::TopLeft, 64, 64, side, 18), OnMat),
        DiscButton("ui/icons/close.svg", 64, view.closeButton, Anchored(Place::TopRight, 64, 64, side, 18), OnMat)};
}

// Takes each card's distance from its resting place, in widths of the page. With 0 the anchors are
// at a quarter and three quarters of the width. With 1 they are outside the page, at -0.75 and
// 1.75.
void EntryPresentation::Place(float code, float controller) {
    // Uses anchors, so that the cards stay in their halves of the page when the size of the window changes.
    auto place = [](const Button& button, float x) { button.Rect().SetAnchors({x, 0.5f}, {x, 0.5f}); };
    place(*codeButton, 0.25f - code);
    place(*controllerButton, 0.75f + controller);
}

// Moves both cards in or out. The card for the control pad moves first.
void EntryPresentation::Slide(float from, float to, float seconds, float delay, Tweening::EasingEquation easing,
                              std::function<void()> onComplete) {
    // Runs linearly, so that the animated value is the elapsed time in seconds. The easing is
    // applied to each card separately below.
    buttonTweener.OverSeconds(seconds + delay).EvaluatedBy(Easings::Linear());
    buttonTweener.Start(
        this, 0, seconds + delay,
        [=, this](float time) {
            // Gives a card's distance `since` seconds after its own start. The clamp holds it at
            // `from` before that and at `to` when it is done. With the values from `Show`, 0.25
            // seconds and a delay of 0.075, the pad's card has used 40 percent of its time after
            // 0.1 seconds, and the code card 10 percent.
            auto away = [&](float since) {
                return Lerp(from, to, easing.Evaluate(std::clamp(since / seconds, 0.0f, 1.0f)));
            };
            Place(away(time - delay), away(time));
        },
        std::move(onComplete));
}

void EntryPresentation::Show(std::function<void()> onComplete) {
    ShowImmediate();
    // Puts the cards outside the page before the line grows. Otherwise they could be seen at their
    // resting places until `Slide` begins.
    Place(1, 1);
    auto grow = [this](float height) { centerLine->Rect().SetLocalScale({1, height, 1}); };
    grow(0);
    centerLineTweener.OverSeconds(0.1f).EvaluatedBy(Easings::CircOut());
    centerLineTweener.Start(this, 0, 1, grow, [this, onComplete = std::move(onComplete)] {
        Slide(1, 0, 0.25f, 0.075f, Easings::CircOut(), onComplete);
    });
}

void EntryPresentation::Hide(std::function<void()> onComplete) {
    // A page that isn't active has nothing to animate, so the callback goes straight to the base
    // class.
    if (!IsActive())
        return Presentation::Hide(std::move(onComplete));
    centerLineTweener.Stop(); // its callback would show the cards again
    // Plays the steps of `Show` backwards: first the cards leave, then the line shrinks. The base
    // class hides the page last, since hiding it earlier would cut off the animation.
    Slide(0, 1, 0.2f, 0.06f, Easings::CircIn(), [this, onComplete = std::move(onComplete)] {
        centerLineTweener.OverSeconds(0.1f).EvaluatedBy(Easings::CircIn());
        centerLineTweener.Start(
            this, 1, 0,
            [this](float height) {
                centerLine->Rect().SetLocalScale({1, height, 1});
            },
            [this, onComplete] { Presentation::Hide(onComplete); });
    });
}

static Node EntryTemplate(EntryPresentation& view) {
    auto card = [](const char* picture, const char* key, Ref<Button>& button) {
        constexpr float size = 320;
        return Pressable<SinkingButton>("Card", Sized(size, size), 34, 9, OnMat,
                                        Node{"Picture", Anchored(Place::Top, 240, 200, 0, 130, Place::Center),
                                             Image({.sprite = picture, .keepsAspect = true, .receivesPointer = false})},
                                        Node{"Label", Docked(Place::Bottom, 80), Words(key, Heading(Place::Center))}) >>
               button;
    };
    return {"Entry", Stretched({0, 0, 0, 80}),
            Node{"Line", Sized(4, Common::PlatformUtil::IsPhone() ? 320 : 360), Piece(2, Paper)} >> view.centerLine,
            card("shell/coding.svg", "kinetra/Coding", view.codeButton),
            card("shell/controller.svg", "kinetra/Controller", view.controllerButton)};
}

void EntryControl::Start() {
    // Climbs to `ActivityCreationControl::OnNotify`, which shows the text in the header that the
    // pages share.
    Tell(ActivityCreationEvents::UpdateHeader(Common::Kit::TextOf("kinetra/ChooseProjectType")));
    // The cards differ only in the canvas they report: `Code` leads to `Create` at once, and
    // `Play` to the choice of a pad.
    View().codeButton->Clicked.Add(this, [this] { Close(ActivityCreationEvents::EntrySelected(StartCanvas::Code)); });
    View().controllerButton->Clicked.Add(this,
                                         [this] { Close(ActivityCreationEvents::EntrySelected(StartCanvas::Play)); });
}

static Node ControllerSelectionTemplate(ControllerSelectionPresentation& view) {
    return CardsBrowser("Control pads", view);
}

void ControllerSelectionControl::Start() {
    Tell(ActivityCreationEvents::UpdateHeader(Common::Kit::TextOf("kinetra/ChooseController")));
    std::vector<std::pair<int, Activity>> ordered;
    for (auto& controller : activities.GetControllers())
        ordered.emplace_back(controller.GetMetaData().Order, controller);
    std::ranges::stable_sort(ordered, {}, &std::pair<int, Activity>::first);
    for (auto& [order, controller] : ordered) {
        constexpr Vector2 previewSize{286, 138};
        Ref<Button> button;
        Ref<RoundPicture> preview;
        View().scrollViewContent->AddChild(
            Card("Control pad", button, OnMat,
                 Node{"Preview", Sized(previewSize.x, previewSize.y),
                      RoundPicture(24, {.color = Nothing, .receivesPointer = false}) >> preview})
                .Take());
        // Copies the pad, because `ordered` ends with this method and the click comes later.
        button->Clicked.Add(this, [this, pad = controller] { Close(ActivityCreationEvents::ControllerSelected(pad)); });
        controller.GetPlayPreviewSpriteAsync(*preview, previewSize * 2,
                                             [preview](const SpritePtr& picture) { ShowPreview(*preview, picture); });
    }
    Instantiate(CardSliderTemplate, GetObject()).Follow(*View().scrollView, Common::PlatformUtil::IsPhone() ? 2 : 50);
}

void ActivityCreationControl::Start() {
    View().backButton->Clicked.Add(this, &ActivityCreationControl::GoBack);
    View().closeButton->Clicked.Add(this, [this] { Close(ActivityCreationEvents::Cancelled()); });
    PushWayBack([this] { GoBack(); });
    GoTo(1);
}

// Opens a page and remembers its number for `GoBack`. Page 0 lies before the first one and cancels
// the creation. Page 3 is reached only from page 2, by choosing the control pad.
void ActivityCreationControl::GoTo(int page) {
    if (page == 0)
        return Close(ActivityCreationEvents::Cancelled());
    currentPage = page;
    View().SetPage(page);
    if (page == 1) {
        currentPageControl = CreateChild<ActivityNamingControl>(View().content);
        Tell(NavigationTrackingEventArgs("creation_select_name"));
    } else if (page == 2) {
        currentPageControl = CreateChild<EntryControl>(View().content);
        Tell(NavigationTrackingEventArgs("creation_select_entry"));
    } else {
        currentPageControl = CreateChild<ControllerSelectionControl>(View().content);
        Tell(NavigationTrackingEventArgs("creation_select_controller"));
    }
}

// Returns to the previous page. Does nothing while a page closes, because the next page doesn't exist yet.
void ActivityCreationControl::GoBack() {
    if (!currentPageControl || currentPageControl->IsLeaving())
        return;
    // The new page opens only after the old one has closed. From page 3 this leads to page 2, and
    // from page 1 to page 0, which cancels.
    currentPageControl->DisposeAsync([this] { GoTo(currentPage - 1); });
}

// Handles the events of the pages and stops them here. Events of other types climb on.
Climb ActivityCreationControl::OnNotify(const EventPtr& event) {
    if (auto header = As<ActivityCreationEvents::UpdateHeader>(event)) {
        View().SetHeader(header->Text);
    } else if (auto named = As<NamingEvents::NameSelected>(event)) {
        // Kept in the control, because the activity is created only after a later page.
        name = named->Name;
        GoTo(2);
    } else if (auto entry = As<ActivityCreationEvents::EntrySelected>(event)) {
        if (entry->Entry == StartCanvas::Play)
            GoTo(3);
        else
            Create(StartCanvas::Code, {});
    } else if (auto controller = As<ActivityCreationEvents::ControllerSelected>(event)) {
        Create(StartCanvas::Play, controller->Controller);
    } else {
        return Climb::Continue;
    }
    return Climb::Break;
}

// Code projects come without a chosen pad, so the custom controller is duplicated for them
// instead.
void ActivityCreationControl::Create(StartCanvas entry, const std::optional<Activity>& chosen) {
    Tell(EventTrackingEventArgs("activity_created",
                                {{"entry", std::string(entry == StartCanvas::Code ? "code" : "play")}}));
    try {
        auto controller = chosen ? *chosen : activities.GetCustomController();
        auto pad = controller.GetMetaData();
        // The callback edits the metadata of the copy. It records the ID of the source pad and
        // carries over the pad's color scheme and background.
        auto made = activities.DuplicateActivity(controller, name, [&](ActivityMetaData& metaData) {
            metaData.ExpertiseLevel = settings.GetDefaultExpertiseLevel();
            metaData.Controller = controller.GetID();
            metaData.EntryCanvas = entry;
            metaData.ColorScheme = pad.ColorScheme;
            metaData.Background = pad.Background;
        });
        Close(ActivityBrowserEvents::ActivitySelected(made));
    } catch (...) {
        // Returns to the lobby if the activity cannot be created, for example because the disk is full.
        ShowFailure(notifications, TextOf("kinetra/CreatingFailed"), 5);
        Close(ActivityCreationEvents::Cancelled());
        throw;
    }
}

// Pairs each control with its template and a function that constructs it. The functions hold
// references to the arguments, which must therefore outlive the table's entries.
void AddActivityCreation(AgentTable& agents, ActivityPersistence& activities, const SettingsProvider& settings,
                         Common::NotificationPresenter& notifications) {
    agents.Add<EntryControl>(EntryTemplate, [] { return EntryControl(); });
    agents.Add<ControllerSelectionControl>(ControllerSelectionTemplate,
                                           [&activities] { return ControllerSelectionControl(activities); });
    agents.Add<ActivityCreationControl>(ActivityCreationTemplate, [&activities, &settings, &notifications] {
        return ActivityCreationControl(activities, settings, notifications);
    });
}

} // namespace Kinetra
