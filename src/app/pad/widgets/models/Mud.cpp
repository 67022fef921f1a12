/*
 * Plays a hand that digs in mud and brings up an object. A start value from the program leads to
 * Dig, which chains its steps through completion callbacks: the hand goes down, mud splashes and
 * the object appears, the hand waits, rises and reports 0. Other keys set the durations and choose
 * the object. While the object drips, TimedInstantiate keeps making Drip objects, which remove
 * themselves after their fall.
 */
#include "Arm.h"
#include "app/pad/widgets/WidgetKinds.h"

#include <random>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

using Tweening::Easings;

// While this component is active, it creates an object every `period` seconds, at the position of the component.
class TimedInstantiate final : public Component {
public:
    // `make` and `container` must be set before the first Update, which uses both without a check.
    Node (*make)() = nullptr;
    Ref<Object> container;
    float period = 0;

    // With no wait left, the first object comes at the first Update after each activation.
    void Enabled() override { wait = 0; }
    void Update() override {
        wait -= Time().DeltaTime();
        if (wait > 0)
            return;
        wait = period;
        // The container may have another parent and place than this component, so the position is
        // passed in world coordinates. What falls then stays independent of the moving hand.
        container->AddChild(make().Take()).Rect().SetWorldPosition(Rect().WorldPosition());
    }

private:
    float wait = 0;
};

// A drop that falls, fades and destroys itself.
class Drip final : public Component {
public:
    void Started() override {
        constexpr float way = 0.9f;
        tweener.OverSeconds(0.5f).EvaluatedBy(Easings::QuadraticIn());
        tweener.Start(
            this, 0, 1,
            [this, from = Rect().AnchoredPosition()](float fallen) {
                Rect().SetAnchoredPosition(from - Vector2{0, fallen * way});
                // The image is gone at the end of the fall, just before the object is destroyed.
                GetObject().Get<Image>().SetAlpha(1 - fallen);
            },
            [this] { GetObject().Destroy(); });
    }

private:
    Tweening::FloatTweener tweener;
};

// A hand that digs in the mud when the program starts it, and comes up with one of several objects.
class TumboHandEventWidget final : public AbstractWidget {
public:
    static constexpr int StartKey = 0, MovementKey = 1, EffectKey = 2, DelayKey = 3, PictureKey = 4, CountKey = 10;
    static constexpr Vector2 handStart{0, 0.5f}, handEnd{0.2f, -1.6f}; // hand positions, from the middle of the window

    Ref<Object> hand, dripping; // `dripping` lets drops fall from the found object
    Ref<Image> find;
    std::vector<SpritePtr> finds;
    std::vector<Ref<Image>> drops; // of mud

    void BindToChannel(std::optional<int> id) override {
        // The base class binds first, so that the number of finds goes out on the new channel. The
        // program can use it to pick a valid PictureKey value.
        AbstractWidget::BindToChannel(id);
        channel.TriggerEvent(CountKey, float(finds.size()));
    }
    // Stops all three tweeners, so that no step of a running dig moves the hand afterwards.
    // Durations and the chosen picture stay as the program set them.
    void ResetWidget() override {
        movement.Stop();
        wait.Stop();
        splash.Stop();
        // Without this, a reset in the middle of a dig would leave later start values ignored.
        isDigging = false;
        ShowFind(false);
        for (auto& drop : drops)
            drop->SetEnabled(false);
        hand->Rect().SetAnchoredPosition(handStart);
        MarkPreviewAsDirty();
    }
    void InformListeners(bool /*instant*/) override {}

private:
    // With the default durations a dig takes 0.6 + 0.4 + 0.6 = 1.6 s. The splash runs beside it
    // for 0.9 s, so mud still flies while the hand rises.
    void Dig() {
        isDigging = true;
        Move(handEnd, Easings::QaurticOut(), [this] {
            Splash();
            ShowFind(true);
            wait.OverSeconds(atEndPositionDelay).Wait(this, [this] {
                Move(handStart, Easings::QuarticIn(), [this] {
                    // Cleared before the report, so that the program can answer the report with a
                    // new start. The find stays visible at the top; just the dripping ends.
                    isDigging = false;
                    dripping->SetActive(false);
                    channel.TriggerEvent(StartKey, 0);
                });
            });
        });
        ShowFind(false);
    }
    void ShowFind(bool isFound) {
        find->SetEnabled(isFound);
        dripping->SetActive(isFound);
    }
    // Starts from where the hand is now. `onComplete` carries the next step of the dig.
    void Move(Vector2 to, Tweening::EasingEquation easing, std::function<void()> onComplete) {
        movement.OverSeconds(handMovementSpeed).EvaluatedBy(std::move(easing));
        movement.Start(
            this, hand->Rect().AnchoredPosition(), to,
            [this](Vector2 place) {
                hand->Rect().SetAnchoredPosition(place);
                MarkPreviewAsDirty();
            },
            std::move(onComplete));
    }
    // Lets drops of mud fly up, each in its own direction. They grow, turn and fade.
    void Splash() {
        struct Way {
            Vector2 from, by;
            float angle, turn;
        };
        static std::minstd_rand random(std::random_device{}());
        auto between = [](float least, float most) { return std::uniform_real_distribution(least, most)(random); };
        std::vector<Way> ways;
        for (std::size_t i = 0; i < drops.size(); ++i) {
            // Spreads the drops evenly: five of them get -1, -0.5, 0, 0.5 and 1. A single drop
            // gets 0, which also avoids a division by zero.
            float side = drops.size() > 1 ? float(i) / float(drops.size() - 1) * 2 - 1 : 0; // -1 is left, 1 is right
            // Drops start up to 0.7 to the side of the hand and fly further to that same side, so
            // the middle one goes straight up. The last value is a coin toss for the direction of
            // a full turn.
            ways.push_back({handEnd + Vector2{side * 0.7f, between(0.7f, 0.9f)},
                            {side * between(0.8f, 1.4f), between(0.6f, 1.6f)},
                            between(0, 360),
                            between(0, 1) < 0.5f ? -360.0f : 360.0f});
        }
        // Progress stays linear here because the callback applies its own curves: flight and
        // growth start fast, while fading and turning are even.
        splash.OverSeconds(effectTweenSpeed).EvaluatedBy(Easings::Linear());
        // `ways` is copied into the callback, since the local list is gone when the splash runs.
        // It has one entry for each drop.
        splash.Start(this, 0, 1, [this, ways](float progress) {
            float flown = Easings::ExpoOut().Evaluate(progress), grown = Easings::CubicOut().Evaluate(progress);
            for (std::size_t i = 0; i < drops.size(); ++i) {
                auto& [from, by, angle, turn] = ways[i];
                auto& drop = *drops[i];
                // The last step, with a progress of 1, switches the drops off.
                drop.SetEnabled(progress < 1);
                drop.SetAlpha(1 - progress);
                drop.Rect().SetAnchoredPosition(from + by * flown);
                drop.Rect().SetLocalScale(grown);
                drop.Rect().SetLocalEulerAngles({0, 0, angle + turn * progress});
            }
        });
    }

    KeyChannel channel{channels, [this](int key, float value) {
                           if (IsGone())
                               return;
                           // A start during a dig is dropped, not queued. The other keys work
                           // during a dig too, and negative durations count as 0.
                           if (key == StartKey && value != 0 && !isDigging && TakesCommands())
                               Dig();
                           else if (key == MovementKey)
                               movement.OverSeconds(handMovementSpeed = std::max(value, 0.0f));
                           else if (key == EffectKey)
                               splash.OverSeconds(effectTweenSpeed = std::max(value, 0.0f));
                           else if (key == DelayKey)
                               atEndPositionDelay = std::max(value, 0.0f);
                           else if (key == PictureKey)
                               find->SetSprite(finds[StateOf(std::trunc(value), finds.size())]);
                       }};
    // All three are durations in seconds, so a larger "speed" is slower.
    float handMovementSpeed = 0.6f, atEndPositionDelay = 0.4f, effectTweenSpeed = 0.9f;
    bool isDigging = false;
    Tweening::Vector2Tweener movement;
    Tweening::FloatTweener wait, splash;
};

Node DripTemplate() {
    return {"Drip", Sized(14 * px, 18 * px), Image({.sprite = "pad/scenes/mud/splash.svg", .receivesPointer = false}),
            Drip()};
}

Node MudTemplate(TumboHandEventWidget& view) {
    constexpr Color sky = Hex(0xBFE3F2);
    for (auto path :
         {"pad/scenes/mud/key.svg", "pad/scenes/mud/bone.svg", "pad/scenes/mud/gem.svg", "pad/scenes/mud/boot.svg"})
        view.finds.push_back(LoadSprite(path));
    // The hand reaches down, so the arm is upside down.
    auto arm = Arm(12 * px);
    arm.Get().Rect().SetLocalEulerAngles({0, 0, 180});
    Node drips{"Drips", Stretched()};
    TimedInstantiate dripping;
    dripping.make = DripTemplate;
    // The drips hang in their own node beside the hand. The reference is taken before that node is
    // moved into the window.
    dripping.container = drips.Get();
    dripping.period = 0.15f;
    // The dripping part starts hidden, so nothing falls until ShowFind activates it. The finds
    // must be loaded by now, since the first one is the initial picture.
    Node hand{
        "Hand", Sized(0, 0), Node{"Dripping", Sized(0, 0), std::move(dripping), Hidden} >> view.dripping,
        Node{"Find", Sized(72 * px, 72 * px), Image({.sprite = view.finds[0], .receivesPointer = false}) >> view.find},
        std::move(arm)};
    hand.Get().Rect().SetAnchoredPosition(TumboHandEventWidget::handStart);
    view.find->SetEnabled(false);
    Node drops{"Drops", Stretched()};
    for (int i = 0; i < 5; ++i) {
        drops.Add(Node{"Drop", Sized(28 * px, 36 * px),
                       Image({.sprite = "pad/scenes/mud/splash.svg", .receivesPointer = false}) >> view.drops});
        // Drops stay invisible until Splash switches them on.
        view.drops.back()->SetEnabled(false);
    }
    return WidgetPlate(
        "Mud", Window(sky, std::move(drips), std::move(hand) >> view.hand,
                      Picture("pad/scenes/mud/mud.svg", Anchored(Place::Bottom, 288 * px, 110 * px, 0, -8 * px)),
                      std::move(drops)));
}

} // namespace

std::span<const WidgetKind> MudKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::Mud, CategoryType::Display, {6, 6}, Made<MudTemplate>}};
    return kinds;
}

} // namespace Kinetra
