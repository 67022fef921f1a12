#include "Lobby.h"

#include "engine/core/Clock.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Side = LobbyPresentation::Side;

void LobbyPresentation::Created() {
    productLobbyButton->Clicked.Add(this, [this] { SideChosen(Side::Play); });
    freeplayLobbyButton->Clicked.Add(this, [this] { SideChosen(Side::Create); });
    Place(0);
    Paint(0);
}

void LobbyPresentation::SwitchTo(Side side, bool isImmediate) {
    float target = side == Side::Create ? 1 : 0;
    tweener.Stop();
    colorTweener.Stop();
    if (isImmediate) {
        Place(target);
        Paint(target);
        return;
    }
    // Changes the color after the switch has moved, when the new cards appear.
    tweener.Start(
        this, value, target, [this](float now) { Place(now); },
        [this, target] { colorTweener.Start(this, color, target, [this](float now) { Paint(now); }); });
}

// Moves the knob of the switch. The words on the knob move in the opposite direction, so that they stay in the same
// place on the screen.
void LobbyPresentation::Place(float newValue) {
    value = std::clamp(newValue, 0.0f, 1.0f);
    auto& rect = slide->Rect();
    rect.SetAnchors({value / 2, 0}, {value / 2 + 0.5f, 1});
    float width = slideArea->Rect().Width();
    slideContent->Rect().SetAnchoredPosition({-value * width / 2, 0});
}

void LobbyPresentation::Paint(float progress) {
    color = progress;
    Color now = Tweening::Interpolate(Mat, CreateMat, progress);
    backgroundPanel->SetColor(now);
    sliderImage->SetColor(now);
    marks->SetColor({now.r * 0.91f, now.g * 0.91f, now.b * 0.91f, 1});
}

float LobbyPresentation::ValueAt(const Pointer& pointer) const {
    auto area = slideArea->Rect().LocalArea();
    return (PixelsToLocal(*slideArea, pointer.position).x - area.Min().x) / (area.Size().x / 2);
}

void LobbyPresentation::BeginDrag(Pointer& pointer) {
    Vector2 place = PixelsToLocal(*slideArea, pointer.pressPosition);
    auto area = slideArea->Rect().LocalArea();
    if (place.x < area.Min().x || place.x > area.Max().x || place.y < area.Min().y || place.y > area.Max().y)
        return;
    tweener.Stop();
    finger = ValueAt(pointer);
    grip = finger - value;
}

void LobbyPresentation::Drag(Pointer& pointer) {
    if (!grip)
        return;
    float before = std::exchange(finger, ValueAt(pointer));
    Place(finger - *grip);
    speed = (finger - before) / 2 / std::max(float(Time().UnscaledDeltaTime()), 0.001f);
}

void LobbyPresentation::EndDrag(Pointer& pointer) {
    if (!std::exchange(grip, std::nullopt))
        return;
    // After a quick flick, the direction of the flick chooses the side. After a slow drag, the finger's position does.
    bool creates = std::abs(speed) > 0.2f ? speed > 0 : ValueAt(pointer) > 1;
    SideChosen(creates ? Side::Create : Side::Play);
    SwitchTo(creates ? Side::Create : Side::Play, false);
}

Node LobbyTemplate(LobbyPresentation& view) {
    bool isPhone = Common::PlatformUtil::IsPhone();
    constexpr Vector2 size{420, 80};
    auto title = [](const char* key, Vector2 side, Color ink) {
        auto style = Heading(Place::Center);
        auto words = Words(key, style, ink);
        words.Add(Docked(side, (size.x - 14) / 2));
        return words;
    };
    auto half = [](Vector2 side, Ref<Button>& button) {
        return Node{"Half", Docked(side, size.x / 2), Touched(), Button() >> button};
    };
    Node ground = MatWithMarks();
    view.backgroundPanel = ground.Get().Get<Image>();
    view.marks = ground.Get().FindChild("Marks")->Get<Image>();
    Node knob{"Knob", Stretched(), Piece(33, Mat) >> view.sliderImage, ClipRectangle(),
              Node{"Words", Docked(Place::Left, size.x - 14), title("kinetra/Play", Place::Left, Paper),
                   title("kinetra/Create", Place::Right, Paper)} >>
                  view.slideContent};
    return {
        "Lobby",
        OnScreen(Layer::Screen),
        std::move(ground),
        Node{"Content", Stretched()} >> view.content,
        Node{"Switch", Anchored(Place::Top, size.x, size.y, 0, isPhone ? 20.0f : 52.0f),
             Node{"Edge", Stretched({0, -5, 0, 5}), Piece(size.y / 2, Edge)},
             Node{"Paper", Stretched(), Piece(size.y / 2, Paper)},
             Node{"Area", Stretched({7, 7, 7, 7}), title("kinetra/Play", Place::Left, Ink),
                  title("kinetra/Create", Place::Right, Ink), std::move(knob) >> view.slide} >>
                 view.slideArea,
             half(Place::Left, view.productLobbyButton), half(Place::Right, view.freeplayLobbyButton)},
        DiscButton("ui/icons/info.svg", 64, view.infoButton,
                   Anchored(Place::TopRight, 64, 64, Common::PlatformUtil::ScreenMargin() + 8, isPhone ? 28.0f : 60.0f),
                   OnMat)};
}

void LobbyControl::Start() {
    View().SideChosen.Add(this, [this](Side side) { SetBrowser(side, false); });
    StartRoutine(OfferSettings(this));
}

// Enables the button for the settings after half a second. The previous screen may have had its close button in the
// same place, and a double tap on the close button must not open the settings.
Routine LobbyControl::OfferSettings(LobbyControl* self) {
    co_await Seconds(0.5f);
    self->View().infoButton->Clicked.Add(self, [self] { self->Close(OpenSettingsScreenEventArgs()); });
}

void LobbyControl::SetBrowser(Side side, bool isImmediate) {
    if (IsLeaving() || side == shownSide)
        return;
    shownSide = side;
    View().SwitchTo(side, isImmediate);
    if (!activeBrowser)
        return CreateBrowser(side);
    if (isImmediate) {
        activeBrowser->Dispose();
        return CreateBrowser(side);
    }
    // Creates the new browser when the old browser has closed. Each tap on the switch adds such a callback, so several
    // may run then. Only the first one for the side that is shown now creates a browser.
    activeBrowser->DisposeAsync([this, side] {
        if (shownSide == side && !activeBrowser && !IsLeaving())
            CreateBrowser(side);
    });
}

void LobbyControl::CreateBrowser(Side side) {
    if (side == Side::Play)
        activeBrowser = CreateChild<ProductBrowserControl>(View().content);
    else
        activeBrowser = CreateChild<FreeplayBrowserControl>(View().content);
}

// Closes the lobby when a browser has sent one of these events. `Main` then receives the event and opens the next
// screen.
Climb LobbyControl::OnNotify(const EventPtr& event) {
    if (!As<ProductSelectedEventArgs>(event) && !As<OpenCreationScreenEventArgs>(event) &&
        !As<ActivityBrowserEvents::ActivitySelected>(event))
        return Climb::Continue;
    Close(event);
    return Climb::Break;
}

} // namespace Kinetra
