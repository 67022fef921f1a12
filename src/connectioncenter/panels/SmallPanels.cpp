/*
 * Builds four panels from node templates and drives what they show. A factory from
 * `MakeViewFactories` instantiates a template, whose `>>` operators store the created parts in the
 * view's references, and then fills in the localized texts. After that, the callers drive the view
 * through its interface. The auto-connect view passes each change of state through `Become`, which
 * sets colors and badge at once and moves the two pieces with a tweener. The upgrade view instead
 * only stores the progress, and `Update` follows it in each frame.
 */
#include "SmallPanels.h"

#include "FlowTester.h"
#include "engine/core/Clock.h"
#include "engine/core/Numbers.h"
#include "engine/scene/World.h"

namespace Connection {

using namespace Engine;
using namespace Common::Kit;

// How the panel looks in one state. Its picture shows the tablet and the hub as two jigsaw pieces: `gap` is the
// distance between them, and `color` is the color of the hub's piece.
struct AutoConnectView::Look {
    float gap;
    Color color;
    const char* icon = nullptr; // null shows the spinner
    bool hasAdvice = false;     // what to do after a failure
};

namespace {

// The tablet's picture is 89 wide in the template, but the layout counts only 77. The remaining 12
// are the tab, which reaches over the hub's piece when the gap is 0.
constexpr float tabletWidth = 77, plateWidth = 120, panelWidth = 292, leastWidth = 584;

Node Waves() {
    return {"Waves", Anchored(Place::TopRight, 24, 40, -23, 37.5f), Image("connection/waves.svg")};
}

// Lies at the same place as the spinner, so `Become` must show only one of the two. The check mark
// and the green color are placeholders until `Become` sets those of the current look.
Node Badge(Ref<Object>& badge, Ref<Image>& color, Ref<Image>& icon) {
    return Node{"Badge", Anchored(Place::TopRight, 48, 48, -12, -18), Piece(24, Paper),
                Node{"Color", Sized(40, 40), Piece(20, Good) >> color},
                Node{"Icon", Sized(24, 24), Image({.sprite = "ui/icons/check.svg", .keepsAspect = true}) >> icon}} >>
           badge;
}

// The texts are empty here because the factory sets them. The positions of `Hub` and `Tablet` are
// provisional too: `Place` computes them from the gap.
Node AutoConnectTemplate(AutoConnectView& view) {
    return OverScreen(
        "Auto-connect", leastWidth, view,
        Panel("Panel", Anchored(Place::Center, panelWidth, 372), PanelRadius,
              Node{"Title", Anchored(Place::TopLeft, 180, 56, 28, 22), Text("", Heading(), Ink) >> view.header},
              CloseDisc(view.closeButton),
              // The hub comes before the tablet, so that the tab of the tablet's jigsaw piece is drawn over the hub.
              Node{"Hub", Anchored(Place::Left, plateWidth, 115),
                   Node{"Edge", Stretched({0, -4, 0, 4}),
                        Image({.sprite = "connection/plate.svg", .receivesPointer = false}) >> view.plateEdge},
                   Node{"Plate", Stretched(),
                        Image({.sprite = "connection/plate.svg", .receivesPointer = false}) >> view.plate},
                   Node{"Picture", Sized(73, 73), Image({.keepsAspect = true}) >> view.deviceImage},
                   Node{"Searching", Anchored(Place::TopRight, 48, 48, -12, -18), Piece(24, Paper),
                        Build(SpinnerTemplate, [](Object& spinner) { spinner.Rect().SetLocalScale(0.8f); })} >>
                       view.searching,
                   Badge(view.badge, view.badgeColor, view.badgeIcon)} >>
                  view.hub,
              Node{"Tablet", Anchored(Place::Left, 89, 115),
                   Image({.sprite = "connection/tablet.svg", .receivesPointer = false}), Waves() >> view.waves} >>
                  view.tablet,
              Node{"Error", Docked(Place::Bottom, 122, {28, 12, 28, 0}),
                   Node{"Headline", Docked(Place::Top, 27),
                        Text("", {.size = 18, .bold = true}, Ink) >> view.errorHeader},
                   Node{"Text", Stretched({0, 0, 0, 27}), Text("", Sentence(), SoftInk) >> view.errorBody}} >>
                  view.error));
}

// The text begins 150 from the left to clear the tablet, which ends at 28 + 89 = 117. Title and
// body stay empty until `ShowDefault` or `ShowMoreInfo` is called.
Node PermissionPrimingTemplate(PermissionPrimingView& view) {
    return OverScreen(
        "Permissions", leastWidth, view,
        Panel("Panel", Anchored(Place::Center, 560, 440), PanelRadius,
              Node{"Title", Anchored(Place::TopLeft, 390, 70, 28, 22),
                   Text("", {.size = 28, .bold = true, .align = Place::Left}, Ink) >> view.title},
              CloseDisc(view.closeButton),
              Node{"Tablet", Anchored(Place::TopLeft, 89, 115, 28, 116), Image("connection/tablet.svg"), Waves()},
              Node{"Text", Stretched({150, 100, 28, 104}), Text("", Sentence(Place::Left), SoftInk) >> view.body},
              TextButton({}, {}, Anchored(Place::BottomLeft, 240, ButtonHeight, 28, 33)) >> view.learnMoreButton,
              TextButton({}, MainAction, Anchored(Place::BottomRight, 200, ButtonHeight, 28, 33)) >> view.nextButton));
}

// This panel has no button of its own, so it stays open until its owner hides or destroys it.
Node PreFirmwareUpgradeCheckTemplate(PreFirmwareUpgradeCheckView& view) {
    // Both pictures have the same layout and differ in side, badge color and icon. The hub images
    // have no sprite until `SetSprites` is called.
    auto picture = [](Vector2 place, Ref<Image>& image, Color color, const char* icon) {
        return Node{"Picture", Anchored(place, 175, 212, 28, 28), Piece(24, Field),
                    Node{"Hub", Stretched({0, 16, 0, 16}), Image({.keepsAspect = true}) >> image},
                    Node{"Badge", Anchored(Place::TopRight, 48, 48, -12, -12), Piece(24, Paper),
                         Node{"Color", Sized(40, 40), Piece(20, color)}, Icon(icon, 24, Paper)}};
    };
    return OverScreen("Before the upgrade", leastWidth, view,
                      Panel("Panel", Anchored(Place::Center, 450, 352), PanelRadius,
                            picture(Place::TopLeft, view.notReadyImage, Wrong, "ui/icons/close.svg"),
                            Icon("ui/icons/next.svg", 32, Ink, Anchored(Place::Top, 32, 32, 0, 118)),
                            picture(Place::TopRight, view.readyImage, Good, "ui/icons/check.svg"),
                            Node{"Text", Docked(Place::Bottom, 84, {28, 10, 28, 0}),
                                 Text("", Sentence(), Ink) >> view.descriptionText}));
}

Node FirmwareUpgradeTemplate(FirmwareUpgradeView& view) {
    // Both numbers must have the same style and lie in areas of the same size, 236 by 56.
    // Otherwise the digits would not line up at the edge of the bar, where one color changes to
    // the other.
    auto number = [](Color color) { return Text("0%", ButtonLabel(), color); };
    return OverScreen(
        "Upgrade", leastWidth, view,
        Panel("Panel", Anchored(Place::Center, panelWidth, 352), PanelRadius,
              Node{"Hub", Anchored(Place::Top, 164, 164, 0, 58), Image({.keepsAspect = true}) >> view.hubImage},
              Node{"Track", Anchored(Place::Bottom, 236, 56, 0, 28), Piece(28, Track),
                   Node{"Number", Stretched(), number(Ink) >> view.text},
                   // A dark copy of the track with a white number. `Bar` clips it, so that only the part up to the
                   // progress is visible.
                   Node{"Bar", Stretched(), ClipRectangle(),
                        Node{"Full", Anchored(Place::Left, 236, 56), Piece(28, Ink),
                             Node{"Number", Stretched(), number(Paper) >> view.maskedText}}} >>
                       view.bar}));
}

// Adds the new panel to the scene of the world that is current at the time of the call, not at the
// time when the factories were made.
template <class View>
View& Open(Template<View> make) {
    return Instantiate(make, World::Current().Scene());
}

} // namespace

void AutoConnectView::Created() {
    closeButton->Clicked.Add(this, [this] { OnClosedClicked(); });
}

// Runs each time the panel is enabled. The gap is set before `Become`, so that the tweener runs
// from 38 to 38 and the pieces do not drift apart from where an earlier connection left them. The
// waves come last, because `Become` switches them off.
void AutoConnectView::Search() {
    gap = 38;
    Become({38, Track});
    waves->SetActive(true);
}

void AutoConnectView::Connecting() {
    // If a hub does not answer, the next attempt begins at once. The advice what to do stays visible during this
    // attempt, because otherwise nobody could read it.
    bool keepsAdvice = hasAdvice && Time().UnscaledTime() < failedAt + 1;
    // With a failure at 10.0 s, an attempt at 10.2 s keeps the advice and one at 11.5 s removes
    // it. `hasAdvice` is checked as well, because `failedAt` alone cannot tell whether there has
    // been a failure: it starts at 0.
    Become({15, Busy, nullptr, keepsAdvice});
}

void AutoConnectView::ConnectFailed() {
    failedAt = Time().UnscaledTime();
    Become({38, Wrong, "ui/icons/close.svg", true});
}

// Calls `onComplete` after the pieces have joined for 0.4 s and the result has stayed visible for
// 0.8 s, so about 1.2 s later. It is kept in a field rather than in the tweener's callback, so
// that `Disabled` can call it earlier.
void AutoConnectView::ConnectSucceeded(std::function<void()> onComplete) {
    onSucceededAnimationDone = std::move(onComplete);
    if (!IsRunning())
        return Finish();
    Become({0, Good, "ui/icons/check.svg"}, [this] { tweener.OverSeconds(0.8f).Wait(this, [this] { Finish(); }); });
}

// Empties the field before the call. The completion may close the panel, which leads back here
// through `Disabled`, and it must not run twice.
void AutoConnectView::Finish() {
    if (auto done = std::exchange(onSucceededAnimationDone, nullptr))
        done();
}

// Reads `look` only during the call, because callers pass temporaries. The step function therefore
// captures `this` and not the look.
void AutoConnectView::Become(const Look& look, std::function<void()> then) {
    hasAdvice = look.hasAdvice;
    error->SetActive(hasAdvice);
    plate->SetColor(look.color);
    // The same color at 76 % brightness, so that a component of 0.5 becomes 0.38. Alpha stays at
    // 1.
    plateEdge->SetColor({look.color.r * 0.76f, look.color.g * 0.76f, look.color.b * 0.76f, 1});
    waves->SetActive(false);
    badge->SetActive(look.icon);
    searching->SetActive(!look.icon);
    if (look.icon) {
        badgeColor->SetColor(look.color);
        badgeIcon->SetSprite(LoadSprite(look.icon));
    }
    // Starts at the current gap, so a change in mid-movement does not jump: a failure at a gap of
    // 20 moves the hub from 20 to 38. The duration is set each time, because `ConnectSucceeded`
    // uses the same tweener for its wait of 0.8 s.
    tweener.OverSeconds(0.4f).Start(
        gap, look.gap,
        [this](float newGap) {
            gap = newGap;
            Place();
        },
        std::move(then));
    // The height depends on `hasAdvice` and is not animated, so it is applied now instead of at
    // the tweener's next step.
    Place();
}

void AutoConnectView::Place() {
    if (!tablet)
        return; // the tweener may run its last step after the panel was closed
    // Centers both pieces with the gap between them. At a gap of 38, the tablet begins at (292 -
    // 77 - 38 - 120) / 2 = 28.5 and the hub at 143.5. At 0, they begin at 47.5 and 124.5. With
    // advice, the pieces move up to make room for the text at the bottom.
    float begin = (panelWidth - tabletWidth - gap - plateWidth) / 2, height = hasAdvice ? 24 : -48;
    tablet->Rect().SetAnchoredPosition({begin, height});
    hub->Rect().SetAnchoredPosition({begin + tabletWidth + gap, height});
}

void PermissionPrimingView::Created() {
    closeButton->Clicked.Add(this, [this] { CloseButtonClicked(); });
    nextButton->Clicked.Add(this, [this] { NextButtonClicked(); });
    learnMoreButton->Clicked.Add(this, [this] { LearnMoreButtonClicked(); });
}

// Sets the same three parts as `ShowMoreInfo`, so that the two can follow each other in either
// order. Both need `texts`, which the factory assigns only after the panel is created.
void PermissionPrimingView::ShowDefault() {
    title->SetText(texts->GetText("kinetra/AppPermissionTitle"));
    body->SetText(texts->GetText("kinetra/LearnMoreBlueTooth"));
    learnMoreButton->GetObject().SetActive(true);
}

void PermissionPrimingView::ShowMoreInfo() {
    title->SetText(texts->GetText("kinetra/LearnMoreTitle"));
    body->SetText(texts->GetText("kinetra/LearnMoreBlueTooth") + "\n\n" +
                  texts->GetText("kinetra/LearnMoreLocationServices"));
    learnMoreButton->GetObject().SetActive(false);
}

void PreFirmwareUpgradeCheckView::SetSprites(SpritePtr notReady, SpritePtr ready) {
    notReadyImage->SetSprite(std::move(notReady));
    readyImage->SetSprite(std::move(ready));
}

void FirmwareUpgradeView::Update() {
    // Covers a share of the remaining distance equal to the frame time in seconds: from 0 towards
    // 0.5, a frame of 0.1 s leads to 0.05. The limit of 1 keeps a long frame from overshooting the
    // target.
    fill += (progress - fill) * std::min(Time().DeltaTime(), 1.0f);
    // Shows the reported progress and not `fill`, so the number can be ahead of the bar.
    auto number = std::to_string(RoundHalfAwayFromZero(double(progress) * 100)) + "%";
    text->SetText(number);
    maskedText->SetText(number);
    // Pulls in the right edge of the clipping area. At a `fill` of 0.25, the offset is -177 and 59
    // of the 236 remain visible. The 236 must match the width of `Track` and `Full` in the
    // template.
    bar->Rect().SetOffsetMax({-(1 - fill) * 236, 0});
}

ViewFactories MakeViewFactories(const Common::ILocalizedTextProvider& texts) {
    return {
        .AutoConnect = [&texts]() -> IAutoConnectView* {
            auto& view = Open(AutoConnectTemplate);
            view.header->SetText(texts.GetText("kinetra/Connect"));
            view.errorHeader->SetText(texts.GetText("kinetra/SomethingWentWrong"));
            view.errorBody->SetText(texts.GetText("kinetra/RebootProcedure"));
            return &view;
        },
        .PermissionPriming = [&texts]() -> IPermissionPrimingView* {
            auto& view = Open(PermissionPrimingTemplate);
            // This panel keeps the provider, because its title and body change while it is open.
            // The others get their texts once, here.
            view.texts = &texts;
            view.nextButton->SetText(texts.GetText("kinetra/Next"));
            view.learnMoreButton->SetText(texts.GetText("kinetra/LearnMoreButton"));
            return &view;
        },
        .PreFirmwareUpgradeCheck = [&texts]() -> IPreFirmwareUpgradeCheckView* {
            auto& view = Open(PreFirmwareUpgradeCheckTemplate);
            view.descriptionText->SetText(texts.GetText("kinetra/UnplugWarning"));
            return &view;
        },
        .FirmwareUpgrade = []() -> IFirmwareUpgradeView* { return &Open(FirmwareUpgradeTemplate); },
        .Debugger = OpenConnectionCenterDebugger,
    };
}

} // namespace Connection
