/*
 * Defines several small widgets, each as a view class with a template that builds its nodes and
 * fills the view's references. Values from the program reach a view through its channels or its
 * ValueWidget base; the view keeps its state and brings its images in line with it. The door and
 * the charge also send values back through their channels. Changes that take time run on a tweener
 * owned by the view, which starts from what is shown now, so a new command can take over halfway.
 * ModelKinds lists the templates with their numbers and sizes.
 */
#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

#include <random>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// What single models bring for their pads.
namespace {

constexpr Color lit = Hex(0xFFD500);

// The generator is seeded once, at the first call, and then shared by later calls.
float RandomBetween(float least, float most) {
    static std::minstd_rand random(std::random_device{}());
    return std::uniform_real_distribution(least, most)(random);
}

// A number picks one of the texts.
class MultiStateTextWidget final : public ValueWidget<float> {
public:
    void ResetWidget() override { Show(0); }
};

Node DigitTemplate(MultiStateTextWidget&) {
    Ref<Text> text;
    // Rounds to the nearest number, so 2.6 shows as 3, while the door below cuts 2.6 to 2.
    Node digit{"Digit", Stretched(), Text("0", Digits(Place::Center), Paper) >> text,
               Follows<float>([=](float value) { text->SetText(std::to_string(StateOf(std::nearbyint(value), 10))); })};
    return WidgetPlate("Digit", InUnits("Screen", 64, 64, Piece(12, Ink), std::move(digit)));
}

// A tap brings its next state; the program says whether it can be tapped, and whether it is there at all.
class MultiStateToggleWidget final : public AbstractWidget {
public:
    // Values with StateKey go both ways: the program sets the state with it, and a tap reports the
    // new state with it.
    static constexpr int StateKey = 0, AvailabilityKey = 1;

    std::vector<Ref<Image>> states;
    Ref<Button> button;

    void Created() override {
        // The remainder leads from the last state back to the first: with two states, 1 becomes (1
        // + 1) % 2 = 0. The state is changed before it is reported, so the program gets the new
        // one.
        button->Clicked.Add(this, [this] {
            if (!isClickable)
                return;
            Show((currentState + 1) % states.size());
            channel.TriggerEvent(StateKey, float(currentState));
        });
        // Until the program sends a positive availability, the widget is visible but dimmed, and
        // taps do nothing.
        SetAvailability(0);
    }
    // The state goes back to 0, but the availability stays as it is.
    void ResetWidget() override { Show(0); }
    // All state images lie in the same place, so exactly the current one may be enabled.
    void InformListeners(bool /*instant*/) override {
        for (std::size_t i = 0; i < states.size(); ++i)
            states[i]->SetEnabled(i == currentState);
    }

private:
    void Show(std::size_t state) {
        currentState = state;
        InformListeners(true);
        MarkPreviewAsDirty();
    }
    // A negative value hides the parts, 0 shows them dimmed and dead to taps, and a positive value
    // makes them tappable. The channel rounds first, so 0.4 counts as 0.
    void SetAvailability(float availability) {
        // Hides the child that holds the parts; the widget's own object stays active.
        GetObject().FindChild(PartsName)->SetActive(availability >= 0);
        isClickable = availability > 0;
        for (auto& state : states)
            state->SetAlpha(isClickable ? 1 : 0.4f);
    }

    KeyChannel channel{channels, [this](int key, float value) {
                           if (IsGone())
                               return;
                           if (key == AvailabilityKey)
                               SetAvailability(std::nearbyint(value));
                           else if (key == StateKey)
                               Show(StateOf(std::trunc(value), states.size()));
                       }};
    std::size_t currentState = 0;
    bool isClickable = false;
};

Node DoorTemplate(MultiStateToggleWidget& view) {
    Node door{"Door", Stretched({8 * px, 8 * px, 8 * px, 8 * px}), Touched(), Button() >> view.button};
    // The order of the paths gives the state numbers: 0 is shut and 1 is open. The images let the
    // pointer through, so that the button on the door gets the tap.
    for (auto path : {"pad/scenes/door/shut.svg", "pad/scenes/door/open.svg"})
        door.Add(Node{"State", Stretched(),
                      Image({.sprite = path, .keepsAspect = true, .receivesPointer = false}) >> view.states});
    return WidgetPlate("Door", std::move(door));
}

// While the program holds it on, each lamp changes when it likes.
class RandomObserverStateWidget final : public ValueWidget<bool> {
public:
    struct Lamp {
        Ref<Image> light;
        // Seconds until this lamp changes next.
        float wait = 0;
    };
    std::vector<Lamp> lamps;

    void ResetWidget() override { Show(false); }
    // Darkens all lamps and clears their waits, so that after switching on each lamp gets a color
    // at the next Update instead of sitting out an old wait.
    void InformListeners(bool /*instant*/) override {
        for (auto& lamp : lamps) {
            lamp.wait = 0;
            lamp.light->SetColor(SoftInk);
        }
    }
    void Update() override {
        static constexpr Color colors[]{SoftInk, Good, lit, Wrong};
        if (!Value())
            return;
        for (auto& [light, wait] : lamps)
            if ((wait -= Time().DeltaTime()) <= 0) {
                // A number below 3.99 is cut to an index from 0 to 3, which stays inside `colors`.
                // The new color may be the same as the old one.
                light->SetColor(colors[int(RandomBetween(0, 3.99f))]);
                wait = RandomBetween(0.2f, 1);
            }
    }
};

Node RandomLampsTemplate(RandomObserverStateWidget& view) {
    auto screen = InUnits("Screen", 208, 64, Piece(12, Ink));
    for (int i = 0; i < 4; ++i)
        screen.Add(Node{"Lamp", Anchored(Place::Left, 32, 32, 16 + 48 * float(i)),
                        Piece(16, SoftInk) >> view.lamps.emplace_back().light});
    return WidgetPlate("Random lamps", std::move(screen));
}

// A charge that flames use up while the program says so, and that comes back. It reports how much is left.
class ChargeWidget final : public AbstractWidget {
public:
    // The order matters: InformListeners gives the first cell the highest threshold.
    std::vector<Ref<Image>> cells; // from the highest
    Ref<Object> flames;

    void Created() override { tweener.EvaluatedBy(Tweening::Easings::Linear()); }
    void ResetWidget() override { Drain(false); }
    void InformListeners(bool /*instant*/) override {
        // With five cells the thresholds are 100, 80, 60, 40 and 20 from the top. At a charge of
        // 50 the lowest two are lit; the top one needs the full 100.
        for (std::size_t i = 0; i < cells.size(); ++i)
            cells[i]->SetColor(100 / float(cells.size()) * float(cells.size() - i) <= charge ? lit : SoftInk);
        // Flames show while draining above a charge of 10. They are full size at 100, 0.1 + 0.9 *
        // 0.5 * 1.5 = 0.775 at 50, and shrink faster as the charge gets low.
        float share = charge / 100, size = isDraining && charge > 10 ? 0.1f + 0.9f * share * (2 - share) : 0;
        flames->Rect().SetLocalScale(size);
    }

private:
    // Programs wait for it on hidden pads too.
    void Drain(bool drain) {
        constexpr float aSecond = 60;
        isDraining = drain;
        float end = drain ? 0 : 100;
        // The time depends on the way left, so the speed is 60 a second in both directions: from
        // 40 it takes 0.67 s to empty and 1 s to fill.
        tweener.OverSeconds(std::abs(end - charge) / aSecond);
        tweener.Start(
            this, charge, end, [this](float now) { SetCharge(now); },
            [this] {
                // Once empty, it starts to fill without a command. When filling ends, `isDraining`
                // is false and the chain stops here.
                if (isDraining)
                    Drain(false);
            });
    }
    void SetCharge(float newCharge) {
        // Returns when nothing changed, so the program gets no repeated levels.
        if (std::exchange(charge, newCharge) == newCharge)
            return;
        InformListeners(false);
        MarkPreviewAsDirty();
        level.TriggerEvent(charge);
    }

    // This channel just reports; values that the program sends to it have no effect.
    ValueChannel<float> level{channels, [](float) {}};
    ValueChannel<bool> drains{channels, [this](bool drain) {
                                  if (TakesCommands())
                                      Drain(drain);
                              }};
    float charge = 100;
    bool isDraining = false;
    Tweening::FloatTweener tweener;
};

Node ChargeTemplate(ChargeWidget& view) {
    auto screen = InUnits("Screen", 64, 256, Piece(12, Ink));
    for (int i = 0; i < 5; ++i)
        screen.Add(Node{"Cell", Anchored(Place::Top, 40, 28, 0, 14 + 34 * float(i)), Piece(8, SoftInk) >> view.cells});
    screen.Add(Node{"Flames", Anchored(Place::Bottom, 56, 64, 0, 8),
                    Image({.sprite = "pad/scenes/charge/flame.svg", .keepsAspect = true, .receivesPointer = false})} >>
               view.flames);
    return WidgetPlate("Charge", std::move(screen));
}

// A cabin in a shaft with three floors.
class ElevatorWidget final : public ValueWidget<float> {
public:
    static constexpr int floors = 3;

    Ref<Object> cabin;
    Ref<Image> upArrow, downArrow;
    std::vector<Ref<Image>> glows; // from the lowest floor

    // Moves the cabin from its present height to the floor in Value() and lights the floor once
    // the cabin is there. An instant call goes through even if the floor is the same, so that it
    // can put everything in place without travel.
    void InformListeners(bool instant) override {
        // Going up is slow: from floor 0 to 1 takes 4 s, the way back 0.3 s.
        static constexpr float seconds[floors][floors]{{0, 4, 6}, {0.3f, 0, 2}, {0.6f, 0, 0}}; // from, to
        // Values outside the shaft are reduced to -1 for below and 3 for above. A value of 1.7
        // means floor 1.
        int next = int(std::clamp(std::floor(Value()), -1.0f, float(floors)));
        int previous = std::exchange(state, next);
        if (previous == next && !instant)
            return;
        bool isFloor = next >= 0 && next < floors;
        for (auto& glow : glows)
            glow->SetColor(SoftInk);
        upArrow->SetColor(next > previous ? lit : SoftInk);
        downArrow->SetColor(next < previous ? lit : SoftInk);
        // Outside the floors there is nowhere to go: the cabin stops where it is, no floor glows
        // and the arrow keeps showing the direction.
        if (!isFloor)
            return tweener.Stop();
        bool wasFloor = previous >= 0 && previous < floors;
        // Coming from -1 or 3 there is no row in the table, so `wasFloor` must be checked before
        // the table is read. The cabin then gets no travel time.
        tweener.OverSeconds(instant || !wasFloor ? 0 : seconds[previous][next]);
        tweener.Start(
            this, cabin->Rect().AnchoredPosition().y, FloorHeight * float(next),
            [this](float y) {
                cabin->Rect().SetAnchoredPosition({cabin->Rect().AnchoredPosition().x, y});
            },
            [this, next] {
                glows[std::size_t(next)]->SetColor(lit);
                upArrow->SetColor(SoftInk);
                downArrow->SetColor(SoftInk);
            });
    }
    // Distance between floors: the cabin stands at 0, 66 and 132.
    static constexpr float FloorHeight = 66;

private:
    int state = 0;
    Tweening::FloatTweener tweener;
};

Node ElevatorTemplate(ElevatorWidget& view) {
    Node shaft{"Shaft", Anchored(Place::Bottom, 64, 200, 0, 6)};
    for (int i = 0; i < ElevatorWidget::floors; ++i)
        shaft.Add(Node{"Glow", Anchored(Place::BottomLeft, 8, 40, 6, 10 + ElevatorWidget::FloorHeight * float(i)),
                       Piece(4, SoftInk) >> view.glows});
    shaft.Add(Node{"Cabin", Anchored(Place::BottomRight, 40, 60, 6), Piece(8, Paper)} >> view.cabin);
    auto arrow = [](float x, float angle, Ref<Image>& image) {
        Node node{"Arrow", Anchored(Place::TopLeft, 24, 24, x, 20, Place::Center),
                  Image({.sprite = "ui/icons/next.svg", .color = SoftInk, .receivesPointer = false}) >> image};
        // Both arrows use the same picture, turned a quarter to either side.
        node.Get().Rect().SetLocalEulerAngles({0, 0, angle});
        return node;
    };
    auto up = arrow(18, 90, view.upArrow), down = arrow(46, -90, view.downArrow);
    return WidgetPlate("Elevator",
                       InUnits("Screen", 64, 256, Piece(12, Ink), std::move(shaft), std::move(up), std::move(down)));
}

// Comes and goes as slowly as the program likes.
class UIBlurWidget final : public AbstractWidget {
public:
    static constexpr int BlurKey = 0, DurationKey = 1;
    // defaultBlurSpeed is a duration in seconds, so a larger number makes the fog slower.
    static constexpr float defaultBlurSpeed = 2, blurAmount = 0.5f;

    Ref<Image> fog;

    void Created() override {
        tweener.OverSeconds(defaultBlurSpeed).EvaluatedBy(Tweening::Easings::Linear());
        Show(0);
    }
    // `isComing` must be cleared here. If it stayed true after a stopped tween, the channel would
    // go on ignoring blur values.
    void ResetWidget() override {
        tweener.Stop();
        isComing = false;
        Show(0);
    }
    void InformListeners(bool /*instant*/) override {}

private:
    // At an alpha of 0 the image is switched off altogether; Blur relies on this when it looks for
    // the alpha to start from.
    void Show(float alpha) {
        fog->SetEnabled(alpha > 0);
        fog->SetAlpha(alpha);
        MarkPreviewAsDirty();
    }
    // Fades from the present alpha to 0.5 or 0. The duration is the same however short the way is.
    void Blur(bool on) {
        isComing = on;
        tweener.Start(
            this, fog->IsEnabled() ? fog->Alpha() : 0, on ? blurAmount : 0, [this](float alpha) { Show(alpha); },
            [this] { isComing = false; });
    }

    // While the fog is coming, further blur values are ignored, even 0. While it is going, a new
    // one takes over at once. A duration is accepted at any time, and a negative one counts as 0.
    KeyChannel channel{channels, [this](int key, float value) {
                           if (IsGone())
                               return;
                           if (key == DurationKey)
                               tweener.OverSeconds(std::max(value, 0.0f));
                           else if (key == BlurKey && !isComing)
                               Blur(value != 0);
                       }};
    bool isComing = false;
    Tweening::FloatTweener tweener;
};

Node FogTemplate(UIBlurWidget& view) {
    // The child named PartsName is made by hand here, as this template does not use WidgetPlate.
    return {"Fog", Anchored(Place::BottomLeft, 1, 1), Group(),
            Node{AbstractWidget::PartsName, Stretched(), Canvas(),
                 Node{"Fog", Stretched(),
                      Image({.sprite = "pad/scenes/fog/fog.svg", .receivesPointer = false}) >> view.fog}}};
}

} // namespace

// The array is static, so the returned span stays valid after the call.
std::span<const WidgetKind> ModelKinds() {
    static constexpr WidgetKind kinds[]{
        {527, CategoryType::Display, {2, 2}, Made<DigitTemplate>},
        {528, CategoryType::Button, {3, 3}, Made<DoorTemplate>},
        {529, CategoryType::Display, {5, 2}, Made<RandomLampsTemplate>},
        {530, CategoryType::Display, {2, 6}, Made<ChargeTemplate>},
        {531, CategoryType::Display, {2, 6}, Made<ElevatorTemplate>},
        {534, CategoryType::Display, {16, 7}, Made<FogTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
