#include "NotificationViews.h"

#include "app/activities/DevelopmentSettings.h"
#include "app/agents/ParentalGate.h"
#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"
#include "engine/services/System.h"
#include "engine/ui/PointerTrigger.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Common::PlatformUtil;
using Tweening::Easings;

static Logging::ILog& log = Logging::LogFactory::Create("Kinetra.SmallNotificationView");

namespace {

constexpr float dialogWidth = 563, degreesUponEntry = 6, movementSpeed = 0.5f;

Text RichText(TextStyle style, Color color) {
    style.rich = true;
    style.wrap = true;
    return Text("", style, color);
}

Node Screen(std::string name, CardView& view, Node card) {
    return {std::move(name), OnScreen(Layer::Notification, dialogWidth + 24),
            Node{"Behind", Stretched(), Image({.color = Ink.WithAlpha(0)}) >> view.Background}, std::move(card)};
}

Node NotificationTemplate(NotificationView& view) {
    Ref<ScrollView> list;
    Node screen =
        Screen("Notification", view,
               PanelOfRows("Container", Stretched(), Beside(CloseDisc(view.closeButton)),
                           Node{"Header", RichText(Title(Place::Center), Ink) >> view.Header},
                           Scrolling(list, {.spacing = 16},
                                     Node{"Picture", LayoutElement({.preferredHeight = 264}), Hidden,
                                          Image({.sprite = "ui/bin.svg", .keepsAspect = true})} >>
                                         view.bin,
                                     Node{"Body", RichText(Sentence(Place::Top), SoftInk) >> view.Body}),
                           Answers(TextButton() >> view.CancelButton, TextButton({}, MainAction) >> view.OkButton)) >>
                   view.Container);
    view.ContentBackground = view.Container->FindChild("Paper")->Find<Image>();
    for (auto& button : {view.CancelButton, view.OkButton}) {
        auto style = button->label->Style();
        style.rich = true;
        button->label->SetStyle(style);
    }
    return screen;
}

Node SmallNotificationTemplate(SmallNotificationView& view) {
    // Lets taps through to the buttons behind the card, because the user cannot close the card.
    Group group;
    group.SetBlocksPointer(false);
    return {"Small notification", OnScreen(Layer::Notification), std::move(group),
            Node{"Container", Anchored(Place::Top, 0, 88, 0, 20),
                 Row({.spacing = 16, .padding = {20, 20, 28, 20}, .align = Place::Left}), SizeFitter({.width = true}),
                 Beside({"Shadow", Stretched({0, -8, 0, 8}), Piece(PanelRadius, Shadow)}),
                 // The card is dark, because a white one would not stand out from the white buttons behind it.
                 Beside({"Paper", Stretched(), Piece(PanelRadius, Ink)}),
                 Node{"Icon", LayoutElement({.preferredWidth = 48, .preferredHeight = 48}),
                      Image({.keepsAspect = true}) >> view.icon},
                 Words(view.bodyText, ButtonLabel(), Paper)} >>
                view.Container};
}

Node HardwareRequiredTemplate(HardwareRequiredNotificationView& view) {
    return Screen("Hardware required", view,
                  PanelOfRows("Container", Sized(dialogWidth, 368), Beside(CloseDisc(view.closeButton)),
                              Node{"Content", LayoutElement({.preferredHeight = 253}),
                                   Image({.keepsAspect = true}) >> view.content}) >>
                      view.Container);
}

Node LegalConsentTemplate(LegalConsentView& view) {
    Node controls{"Controls",
                  Row({.spacing = 12, .align = Place::Left}),
                  ToggleSwitch() >> view.consentToggle,
                  Node{"Consent", LayoutElement({.minimumHeight = ButtonHeight, .flexibleWidth = 1}),
                       RichText(ButtonLabel(Place::Left), Ink) >> view.consentText, Button() >> view.consentButton},
                  TextButton("kinetra/Exit") >> view.declineButton,
                  TextButton("kinetra/Next", MainAction) >> view.continueButton};
    constexpr float width = 860;
    CornerColors fade;
    fade.SetTopLeft(Paper.WithAlpha(0));
    fade.SetTopRight(Paper.WithAlpha(0));
    fade.SetBottomLeft(Paper);
    fade.SetBottomRight(Paper);
    // The arrow lies in front of the scrolling text. If it were a part of the text, a tap on it during the scrolling
    // would only stop the scrolling.
    Node more{"More", Docked(Place::Bottom, 120, {PanelPadding, 33, PanelPadding, 0}), Group(),
              Node{"Fade", Stretched(), Image({.receivesPointer = false}), std::move(fade)},
              Node{"Arrow", Anchored(Place::Bottom, 64, 64, 0, 4), Touched(), Button() >> view.arrow,
                   Icon("ui/icons/down.svg", 48, Ink)}};
    return {"LegalConsent", OnScreen(Layer::Notification, width + 24),
            PanelOfRows("Container", Sized(width, PlatformUtil::ScreenHeight() - 24),
                        Scrolling(view.scrollView, {.padding = {0, 8, 0, 0}}, std::move(controls) >> view.controls),
                        Beside(std::move(more) >> view.more),
                        Beside({"Bar", Docked(Place::Right, 12, {0, 33, 8, 82}), Hidden, Piece(6, Track),
                                Slider() >> view.scrollBar, Node{"Handle", Piece(6, Ink)}})) >>
                view.Container};
}

} // namespace

void CardView::Show(std::function<void()> onComplete) {
    BaseNotificationView::Show({});
    // Lets the back key close the card. The key keeps this action until the card is destroyed. Otherwise a second
    // press, while the card moves away, would close the screen behind the card.
    if (wayBack)
        wayBack->Push(*this, [this] { Dismiss(); });
    Place(0);
    Fade(0.3f);
    tweener.OverSeconds(movementSpeed).EvaluatedBy(Easings::ExpoInOut());
    tweener.Start(
        this, 0, 1, [this](float progress) { Place(progress); }, std::move(onComplete));
}

void CardView::Hide(std::function<void()> onComplete) {
    tweener.OverSeconds(movementSpeed).EvaluatedBy(Easings::ExpoInOut());
    tweener.Start(
        this, 1, 0, [this](float progress) { Place(progress); },
        [this, onComplete = std::move(onComplete)] {
            Fade(0, [this, onComplete] { BaseNotificationView::Hide(onComplete); });
        });
}

void CardView::Place(float progress) {
    auto& card = Container->Rect();
    Vector2 rest = card.AnchorMax().y == 1 && card.AnchorMin().y == 1 ? Vector2{0, -20} : Vector2();
    card.SetAnchoredPosition(rest + Vector2{0, (1 - progress) * PlatformUtil::ScreenHeight()});
    card.SetLocalEulerAngles({0, 0, (1 - progress) * degreesUponEntry});
}

void CardView::Fade(float alpha, std::function<void()> onComplete) {
    if (Background)
        fade.OverSeconds(0.1f).Start(
            this, Background->Alpha(), alpha, [this](float now) { Background->SetAlpha(now); }, std::move(onComplete));
    else if (onComplete)
        onComplete();
}

void NotificationView::Created() {
    OkButton->Clicked.Add(this, [this] { Answer(true); });
    for (auto& button : {closeButton, Ref<Button>(*CancelButton)})
        button->Clicked.Add(this, [this] { Answer(false); });
}

void NotificationView::SetContent(const NotificationData& data) {
    struct Anchors {
        Vector2 min, max;
    };
    constexpr Anchors anchors[]{{{0.28f, 0.12f}, {0.72f, 0.88f}}, {{0.05f, 0.05f}, {0.95f, 0.95f}}, {{0, 0}, {1, 1}}};
    auto type = static_cast<std::size_t>(data.Type);
    if (type >= std::size(anchors))
        throw std::out_of_range("There is no such size of a notification: " + std::to_string(type));
    auto& card = Container->Rect();
    card.SetAnchors(anchors[type].min, anchors[type].max);
    if (data.Type == ViewType::Medium && (PlatformUtil::IsPhone() || Rect().Width() < LeastScreenWidth)) {
        // Uses a fixed width, and a height that fits the text. A card in proportion to the screen would be mostly empty
        // on a phone, and too narrow for its text in portrait orientation.
        card.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        card.SetSize({dialogWidth, 0});
        Container->Add<SizeFitter>(FittedAxes{.height = true, .highest = DialogHeight(608)});
    }
    if (data.Type == ViewType::XLarge)
        ContentBackground->SetSprite(nullptr);

    GetObject().SetName(data.HeaderText);
    responseAction = data.ResponseAction;
    asker = data.Asker;
    Header->SetText(data.HeaderText);
    Body->SetText(data.BodyText);
    CancelButton->SetText(data.CancelButtonText);
    OkButton->SetText(data.OkButtonText);
    closeButton->GetObject().SetActive(data.ShowCloseButton);
    bin->SetActive(data.IsDeleting && !PlatformUtil::IsPhone());
    // Makes the button dark if its text contains colors, because they are only readable on a dark background.
    if (data.OkButtonText.find("<color") != std::string::npos)
        OkButton->SetColors(On(Ink));
    else if (data.IsDeleting)
        OkButton->SetColors(Deleting);
}

// Closes the question if its asker has been destroyed. Otherwise it would cover the next screen, and the answer would
// do nothing.
void NotificationView::Update() {
    if (asker && !*asker && GetObject().Get<Canvas>().IsEnabled())
        Dismiss();
}

void NotificationView::Answer(bool yes) {
    auto respond = std::exchange(responseAction, nullptr);
    if (respond && (!asker || *asker))
        Guard("the answer to a question", [&] { respond(yes); });
    RequestClosingNotification();
}

void SmallNotificationView::SetContent(const SmallNotificationData& data) {
    GetObject().SetName(data.bodyText);
    lifeTimeInSeconds = data.lifeTimeInSeconds;
    bodyText->SetText(data.bodyText);
    auto sprite = data.notificationIcon.empty() ? nullptr : LoadSprite(data.notificationIcon);
    if (!sprite && !data.notificationIcon.empty())
        log.Warn("SmallNotificationView.SetContent silently caught: there is no ", data.notificationIcon);
    icon->GetObject().SetActive(sprite != nullptr);
    icon->SetSprite(std::move(sprite));
}

void Ask(Common::NotificationPresenter& notifications, const Trackable& asker, NotificationData question) {
    question.Asker = asker;
    question.ShowCloseButton = true;
    notifications.Show<NotificationView>(std::make_shared<NotificationData>(std::move(question)), false);
}

void ShowFailure(Common::NotificationPresenter& notifications, std::string text, int seconds) {
    // Shows no second message if the latest failure happens again while its message is still visible. For this, the
    // same data is used again, because `NotificationPresenter` ignores data that it already shows.
    static std::weak_ptr<SmallNotificationData> latest;
    auto failure = latest.lock();
    if (!failure || failure->bodyText != text)
        latest = failure = std::make_shared<SmallNotificationData>(
            SmallNotificationData{seconds, std::move(text), "blocks/icons/End.svg"});
    notifications.Show<SmallNotificationView>(failure);
}

void SmallNotificationView::Show(std::function<void()> onComplete) {
    timeOfCreation = Time().Time();
    CardView::Show(std::move(onComplete));
}

void SmallNotificationView::Update() {
    if (!timeOfCreation || Time().Time() <= *timeOfCreation + lifeTimeInSeconds)
        return;
    timeOfCreation.reset();
    RequestClosingNotification();
}

void HardwareRequiredNotificationView::Created() {
    closeButton->Clicked.Add(this, [this] { Dismiss(); });
}

void HardwareRequiredNotificationView::SetContent(const HardwareRequiredNotificationData& data) {
    content->SetSprite(LoadSprite(data.prefab));
}

void LegalConsentView::Created() {
    if (DevelopmentSettingsProvider::GetSettings().DevelopmentMode) {
        scrollBar->GetObject().SetActive(true);
        scrollView->SetVerticalBar(scrollBar.Get());
    }
    declineButton->Clicked.Add(this, [] { System::Current().Quit(0); });
    continueButton->Clicked.Add(this, [this] {
        if (auto action = std::exchange(onContinue, nullptr))
            action();
        RequestClosingNotification();
    });
    arrow->Clicked.Add(this, [this] { scrollView->SetVelocity({0, 1.6f * scrollView->Rect().Height()}); });
    // A swipe that begins on the arrow scrolls the text, too.
    AddEvent<IBeginDrag>(*arrow, this, [this](Pointer& pointer) {
        pointer.dragTarget = scrollView->GetObject();
        scrollView->PotentialDrag(pointer);
        scrollView->BeginDrag(pointer);
    });
    consentToggle->Changed.Add(this, [this](bool hasConsent) { OnConsentChanged(hasConsent); });
    consentButton->Clicked.Add(this, [this] { consentToggle->SetOn(!consentToggle->IsOn()); });
    OnConsentChanged(consentToggle->IsOn());
}

// Shows an arrow while there is more text below. On a tablet, the first page of the text ends with white space, so
// users could miss the switch and buttons further down.
void LegalConsentView::Update() {
    auto& texts = scrollView->Content()->Rect();
    float below = texts.Height() - scrollView->Rect().Height() - texts.AnchoredPosition().y;
    auto& group = more->Get<Group>();
    group.SetAlpha(std::clamp(below / 40, 0.0f, 1.0f));
    // The arrow catches taps until the text has been at its end for a second. The consent text lies behind the arrow
    // there, and a user who taps the arrow once too often would give consent by mistake.
    double now = Time().UnscaledTime();
    if (below > 1 || scrollView->Velocity().Length() > 0)
        lastScrolledAt = now;
    group.SetBlocksPointer(now < lastScrolledAt + 1);
}

void LegalConsentView::OnConsentChanged(bool hasConsent) {
    // Mixes the colors of the disabled button with white. If the button were transparent instead, its edge would be
    // visible through its face.
    auto pale = [hasConsent](Color color) { return Tweening::Interpolate(Paper, color, hasConsent ? 1 : 0.3f); };
    continueButton->SetInteractable(hasConsent);
    continueButton->SetColors({pale(MainAction.face), pale(MainAction.edge), MainAction.ink});
}

void LegalConsentView::SetContent(const LegalConsentData& data) {
    GetObject().SetName("LegalConsent");
    onContinue = data.OnConsentGiven;
    consentText->SetText(data.ConsentText);
    std::vector<Line> lines;
    Collect(data.Content, lines);
    StartRoutine(LayOut(this, std::move(lines)));
}

void LegalConsentView::Collect(const LegalContent& content, std::vector<Line>& lines) {
    if (!content.Header.empty())
        lines.push_back({content.Header, lines.empty() ? Line::Title : Line::Header});
    std::set<std::string> said;
    auto add = [&](const std::string& text) {
        if (said.insert(text).second)
            lines.push_back({text, Line::Paragraph});
    };
    for (auto& paragraph : content.PolicyBody)
        add(paragraph);
    if (!content.PolicyBody.empty())
        add("<br><br>");
    for (auto& section : content.SubSections)
        Collect(section, lines);
}

// Adds a few paragraphs per frame, so that a long text doesn't delay a frame.
Routine LegalConsentView::LayOut(Ref<LegalConsentView> view, std::vector<Line> lines) {
    constexpr std::size_t atOnce = 7;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (i > 0 && i % atOnce == 0)
            co_await NextFrame();
        auto& object = view->scrollView->Content()->AddChild("Paragraph");
        auto kind = lines[i].kind;
        TextStyle styles[]{Title(), Heading(), Sentence()};
        styles[Line::Title].lineSpacing = 1.4f;
        auto& text = object.Add<Text>(RichText(styles[kind], kind == Line::Paragraph ? SoftInk : Ink));
        text.SetText(lines[i].text);
        object.Add<ParentalGate::Links>();
        view->controls->SetAsLastSibling();
    }
}

Common::BaseNotificationView* KinetraNotificationViewFactory::Create(std::type_index viewType) {
    if (!notificationCenter)
        notificationCenter = World::Current().Scene().AddChild("NotificationCenter");
    auto& place = *notificationCenter;
    auto withWayBack = [this](CardView& view) {
        view.wayBack = &wayBack;
        return &view;
    };
    if (viewType == typeid(NotificationView))
        return withWayBack(Instantiate(NotificationTemplate, place));
    if (viewType == typeid(HardwareRequiredNotificationView))
        return withWayBack(Instantiate(HardwareRequiredTemplate, place));
    if (viewType == typeid(SmallNotificationView))
        return &Instantiate(SmallNotificationTemplate, place);
    if (viewType == typeid(LegalConsentView))
        return &Instantiate(LegalConsentTemplate, place);
    throw std::invalid_argument("Failed to match (" + NameOf(viewType) + ") with prefab");
}

} // namespace Kinetra
