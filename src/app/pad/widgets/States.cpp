/*
 * Gives widgets with a few states their look, and lets a touch change the value of the toggles and
 * the sign button. A touch goes through `Write` to the value, and `InformListeners` draws from
 * `Value()`, whatever has changed it. The toggle moves its knob itself, the multi-state widgets
 * reduce the value to a state number for the `IObserver<int>` components below them, and the lit
 * sticker follows its value with a `Follows<float>`. Templates must set the references and
 * `statesCount` before the widgets use them.
 */
#include "WidgetKinds.h"
#include "WidgetPlate.h"
#include "engine/ui/controls/Toggle.h"
#include "foundation/util/Approximately.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// Widgets with a few states: switches, signs, lamps and decorations.
namespace {

class ToggleWidget final : public ValueWidget<bool> {
public:
    static constexpr float way = 34 * px; // how far the knob moves from the middle

    Ref<Toggle> toggle;
    Ref<Object> knob;
    bool touchCanEnable = true, touchCanDisable = true; // whether a touch can switch the toggle on and off

    void Created() override {
        ValueWidget::Created();
        tweener.OverSeconds(0.2f).EvaluatedBy(Tweening::Easings::BackOut());
        // `Aim` is read when the action runs, not when it is asked for, so several changes within
        // a frame start one animation, to the latest value. It starts from where the knob is, even
        // in the middle of a movement.
        mover = knob->Add<OnceAFrame>([this] {
            tweener.Start(this, knob->Rect().AnchoredPosition().x, Aim(), [this](float x) { MoveKnob(x); });
        });
        toggle->Changed.Add(this, [this](bool isOn) { Write(isOn); });
    }
    void InformListeners(bool instant) override {
        // Without `Notify::No`, the toggle would report this change, and the handler in `Created`
        // would write the value back.
        toggle->SetOn(Value(), Notify::No);
        // Chosen anew for each value. A latch that is on takes no touch, and takes touches again
        // once the program has switched it off.
        toggle->SetInteractable(Value() ? touchCanDisable : touchCanEnable);
        ValueWidget::InformListeners(instant);
        if (instant)
            MoveKnob(Aim());
        else
            mover->Ask();
    }

private:
    float Aim() const { return Value() ? way : -way; }
    void MoveKnob(float x) {
        knob->Rect().SetAnchoredPosition({x, 0});
        MarkPreviewAsDirty();
    }

    Ref<OnceAFrame> mover;
    Tweening::FloatTweener tweener;
};

Node ToggleTemplate(ToggleWidget& view) {
    // The knob is 44 units wide and moves 34 to either side, so it reaches 34 + 22 = 56 from the
    // middle. Half the track is 62, which leaves 6 at the end, the same as above and below the
    // knob.
    constexpr float radius = 22 * px;
    Node knob{
        "Knob", Sized(2 * radius, 2 * radius),
        Node{"Edge", Stretched({0, -5 * px, 0, 5 * px}), Piece(radius, Edge), ColorSetApplicator(ColorOf::Secondary)},
        Node{"Face", Stretched(), Piece(radius, Paper), BinaryColorSetApplicator(ColorOf::Plate, ColorOf::Primary)},
        Node{"Dot", Sized(12 * px, 12 * px), Piece(6 * px, Paper),
             BinaryColorSetApplicator(ColorOf::Primary, ColorOf::Plate)}};
    return WidgetPlate(
        "Toggle", Node{"Switch", Stretched({4 * px, 4 * px, 4 * px, 4 * px}), Touched(), Toggle() >> view.toggle,
                       [&](Object& object) { object.Add<ButtonRippleFeedback>().linkedToggle = view.toggle; },
                       Node{"Track", Sized(124 * px, 56 * px), Piece(28 * px, Track),
                            BinaryColorSetApplicator(ColorOf::Primary, ColorOf::Track), std::move(knob) >> view.knob}});
}

// A toggle that only the program can switch off.
Node LatchTemplate(ToggleWidget& view) {
    view.touchCanDisable = false;
    return ToggleTemplate(view);
}

// Shows one of several states. The value, without its fraction, is the number of the state. After the last state, the
// numbers begin again: with 3 states, 3 selects the same state as 0.
class MultiStateIndicatorWidget : public ValueWidget<float> {
public:
    // Must be at least 1, because `State` divides by it.
    int statesCount = 1;

    void Created() override {
        // Sets no limits for the channel. Otherwise, a lamp would answer 0 instead of -50 when a program asks for the
        // value, and a slider with the same address would move to 0.
        ValueWidget::Created();
        // Collected once, including inactive ones, so an observer that is added later hears
        // nothing.
        stateObservers = GetObject().FindAllInChildren<IObserver<int>>(Inactive::Include);
    }
    void InformListeners(bool /*instant*/) override {
        for (auto observer : stateObservers)
            observer->ValueChanged(State(), true);
    }
    // With 3 states, 4.7 becomes 4 and then 1, and -2 becomes 0. The remainder is taken before the
    // conversion, so that a value too large for `int` still gives a valid state.
    int State() const { return int(std::fmod(std::trunc(std::max(Value(), 0.0f)), float(statesCount))); }

private:
    std::vector<IObserver<int>*> stateObservers;
};

class LampWidget final : public MultiStateIndicatorWidget {
public:
    void ShowExample() override { Show(1); }
};

class MultiStateButtonWidget final : public MultiStateIndicatorWidget {
public:
    Ref<EventButton> button;

    void Created() override {
        MultiStateIndicatorWidget::Created();
        // After the last state, this goes back to 0. With 3 states, a value of 7 is state 1, so a
        // click writes 2, not 8.
        button->Clicked.Add(this, [this] { Write(float((State() + 1) % statesCount)); });
    }
};

// Shows the icon of the current state. The configuration contains an icon for each state.
class StateIcons final : public Component, public IConfigurableComponent, public IObserver<int> {
public:
    void ApplyConfiguration(const WidgetConfiguration& configuration) override {
        sprites.clear();
        // Entries without a picture are skipped, so later icons move up: if the second of three is
        // missing, states 1 and 2 both show the third.
        for (auto& graphic : configuration.Graphics)
            if (auto sprite = graphic ? GetGraphic(*graphic, GraphicType::WidgetIcon) : nullptr)
                sprites.push_back(std::move(sprite));
        GetObject().Get<Image>().SetAlpha(sprites.empty() ? 0 : 1);
    }
    void ValueChanged(const int& state, bool /*instant*/) override {
        if (!sprites.empty())
            GetObject().Get<Image>().SetSprite(sprites[std::min(std::size_t(state), sprites.size() - 1)]);
    }

private:
    std::vector<SpritePtr> sprites;
};

Node SignsTemplate(MultiStateButtonWidget& view) {
    view.statesCount = 3;
    constexpr float side = 108 * px;
    return WidgetPlate("Signs", ColoredButton(Anchored(Place::Center, side, side, 0, 3 * px), 24 * px,
                                              Node{"Sign", Sized(57 * px, 57 * px),
                                                   Image({.keepsAspect = true, .receivesPointer = false}),
                                                   ReadableOnColorSet(), StateIcons()}) >>
                                    view.button);
}

Node LampTemplate(LampWidget& view) {
    struct Light {
        Color face, edge;
    };
    static constexpr Light lights[]{
        {Track, Edge}, {Good, Hex(0x016A2A)}, {Hex(0xFFD500), Hex(0xEDBA00)}, {Wrong, Hex(0x9B0600)}};
    // Taken from the table, so that each state has its entry in `lights`.
    view.statesCount = std::size(lights);
    constexpr float radius = 30 * px;
    Ref<Image> face, edge, dot;
    Node lamp{"Lamp",
              Anchored(Place::Center, 2 * radius, 2 * radius, 0, 2 * px),
              Node{"Edge", Stretched({0, -5 * px, 0, 5 * px}), Piece(radius, Edge) >> edge},
              Node{"Face", Stretched(), Piece(radius, Track) >> face},
              Node{"Dot", Sized(18 * px, 18 * px), Piece(9 * px, Paper) >> dot},
              Shows<int>([=, fade = std::make_shared<Tweening::FloatTweener>()](int state, bool) {
                  // The fade starts from the colors shown now, so a change during a fade causes no
                  // jump. Copies of the lambda share one tweener, and `lights` is static, so both
                  // still exist when a fade runs after this function has returned.
                  auto from = std::tuple(face->GetColor(), edge->GetColor(), dot->Alpha());
                  fade->OverSeconds(0.15f).Start(&*face, 0, 1, [=](float share) {
                      face->SetColor(Tweening::Interpolate(std::get<0>(from), lights[state].face, share));
                      edge->SetColor(Tweening::Interpolate(std::get<1>(from), lights[state].edge, share));
                      dot->SetAlpha(Tweening::Interpolate(std::get<2>(from), state ? 1.0f : 0.0f, share));
                  });
              })};
    return WidgetPlate("Lamp", std::move(lamp));
}

Node Sticker(std::size_t configurationIndex) {
    constexpr float side = 116 * px;
    return {"Sticker", Sized(side, side), Image({.keepsAspect = true, .receivesPointer = false}),
            SpriteApplicator(GraphicType::StickerSprite, configurationIndex)};
}

Node StickerTemplate(NonInteractableWidget&) {
    return WidgetPlate("Sticker", Sticker(0));
}

// A decoration that lights up while its value is not 0.
class DecorativeWidget final : public ValueWidget<float> {
public:
    void ShowExample() override { Show(1); }
};

Node LitStickerTemplate(DecorativeWidget&) {
    auto dark = Sticker(0), lit = Sticker(1);
    Ref<Image> darkPicture = dark.Get().Get<Image>(), litPicture = lit.Get().Get<Image>();
    // The last argument turns values other than 0 into 1, so `share` runs between 0 and 1. At 60
    // frames a second, each step covers 12 / 60 = 0.2 of the rest: 0.2, 0.36, 0.488 and so on.
    lit.Add(Follows<float>(
        [=](float share) {
            // The dark picture stays on until the lit one is opaque, since it shows through during
            // the fade.
            darkPicture->SetEnabled(share < 1);
            litPicture->SetEnabled(share > 0);
            litPicture->SetStateColor(Color().WithAlpha(share));
        },
        12, [](float value) { return Common::Approximately(value, 0) ? 0.0f : 1.0f; }));
    return WidgetPlate("Lit sticker", std::move(dark), std::move(lit));
}

} // namespace

std::span<const WidgetKind> StateKinds() {
    // Static, because the returned span refers to this array after the function has ended.
    static constexpr WidgetKind kinds[]{
        {WidgetId::Toggle, CategoryType::Button, {5, 2}, Made<ToggleTemplate>},
        {WidgetId::MultiStateButton, CategoryType::Button, {3, 3}, Made<SignsTemplate>},
        {WidgetId::Latch, CategoryType::Button, {5, 2}, Made<LatchTemplate>},
        {WidgetId::Lamp, CategoryType::Display, {2, 2}, Made<LampTemplate>},
        {WidgetId::Sticker, CategoryType::Decoration, {3, 3}, Made<StickerTemplate>},
        {WidgetId::LitSticker, CategoryType::Decoration, {3, 3}, Made<LitStickerTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
