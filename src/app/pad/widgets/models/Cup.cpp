/*
 * Runs a cycle of four flights in which the end of one step starts the next. `Fetch` begins it,
 * `FlyIn` swaps the cup between plate and hand, and `FlyOut` either waits and calls `FlyIn` again
 * or finishes with `End`. `hasCup` decides between these two, so the same pair of methods serves
 * for taking the cup away and for returning it.
 */
#include "Arm.h"
#include "app/pad/widgets/WidgetKinds.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

using Tweening::Easings;

// A cup. After a tap or a command from the program, a hand takes the cup away, and brings the cup back after a while.
// The program is notified when the hand has left again.
class TazzetCupWidget final : public AbstractWidget {
public:
    static constexpr int StartKey = 0, MovementKey = 1, DelayKey = 2;

    Ref<EventButton> button;
    Ref<Object> cup, hand, heldCup; // `cup` stands on the plate, `heldCup` is in the hand

    void Created() override {
        // A tap does not call `Fetch` itself. It sends true on the channel, whose handler checks
        // `TakesCommands` first.
        button->Pressed.Add(this, [this] { truth.TriggerEvent(true); });
    }
    void ResetWidget() override {
        // The tweeners stop first, because a pending step would otherwise bring the hand in or
        // swap the cup after the reset.
        flight.Stop();
        wait.Stop();
        Hold(false);
        End();
    }
    void InformListeners(bool /*instant*/) override {}

private:
    void Fetch() {
        // A request during a cycle is dropped, not queued, until `End` clears the flag.
        if (std::exchange(isFetching, true))
            return;
        hand->SetActive(true);
        FlyIn();
    }
    void End() {
        isFetching = false;
        hand->SetActive(false);
        truth.TriggerEvent(false);
    }
    void FlyIn() {
        Fly(1, 0, Easings::QuadraticOut(), [this] {
            // The first arrival changes `hasCup` from false to true, the second changes it back.
            Hold(!hasCup);
            FlyOut();
        });
    }
    void FlyOut() {
        Fly(0, 1, Easings::QuadraticIn(), [this] {
            if (!hasCup)
                return End();
            wait.OverSeconds(offScreenDelay).Wait(this, [this] { FlyIn(); });
        });
    }
    // Moves the leaning hand between the cup and a place below the pad.
    void Fly(float from, float to, Tweening::EasingEquation easing, std::function<void()> onComplete) {
        constexpr float endRotation = 10, radians = endRotation * std::numbers::pi_v<float> / 180;
        // `share` is 0 at the cup, where the hand is upright, and 1 at the far end, 2 units below
        // pixel row 0, where it leans by 10 degrees. The sideways part uses the tangent of the
        // same angle, so the path runs along the leaning arm: if `way` is 10, `away` is about
        // (-1.76, -10).
        float below = PixelsToLocal(GetObject(), {}).y, way = Rect().LocalArea().Center().y - below + 2;
        Vector2 away{-way * std::tan(radians), -way};
        flight.OverSeconds(handMovementDuration).EvaluatedBy(std::move(easing));
        flight.Start(
            this, from, to,
            [this, away](float share) {
                hand->Rect().SetAnchoredPosition(cup->Rect().AnchoredPosition() + away * share);
                hand->Rect().SetLocalEulerAngles({0, 0, -endRotation * share});
            },
            std::move(onComplete));
    }
    void Hold(bool holds) {
        hasCup = holds;
        heldCup->SetActive(holds);
        cup->SetActive(!holds);
        MarkPreviewAsDirty();
    }

    ValueChannel<bool> truth{channels, [this](bool start) {
                                 if (start && TakesCommands())
                                     Fetch();
                             }};
    KeyChannel keys{channels, [this](int key, float value) {
                        if (IsGone())
                            return;
                        // Only a start needs `TakesCommands`; the two durations are accepted
                        // without it, and negative ones become 0. A new delay counts from the next
                        // wait, because `FlyOut` reads it when a wait begins.
                        if (key == StartKey && value != 0 && TakesCommands())
                            Fetch();
                        else if (key == MovementKey)
                            flight.OverSeconds(handMovementDuration = std::max(value, 0.0f));
                        else if (key == DelayKey)
                            offScreenDelay = std::max(value, 0.0f);
                    }};
    float handMovementDuration = 0.8f, offScreenDelay = 1.5f;
    bool isFetching = false, hasCup = false;
    Tweening::FloatTweener flight, wait;
};

Node CupTemplate(TazzetCupWidget& view) {
    constexpr Vector2 size{96 * px, 110 * px};
    auto cup = [&] { return Picture("pad/scenes/cup/cup.svg", Sized(size.x, size.y)); };
    Node hand{"Hand",
              Sized(0, 0),
              Canvas({.order = int(Layer::Screen) - 1}), // above other widgets
              cup() >> view.heldCup,
              Arm(28 * px),
              Hidden};
    auto resting = cup() >> view.cup;
    auto plate = WidgetPlate("Cup",
                             Node{"Touch", Stretched({4 * px, 4 * px, 4 * px, 4 * px}), Touched(),
                                  EventButton() >> view.button, std::move(resting)},
                             std::move(hand) >> view.hand);
    // This has to come after the nodes are built, because building them sets `view.button` and
    // `view.cup`.
    view.button->face = view.cup;
    return plate;
}

} // namespace

std::span<const WidgetKind> CupKinds() {
    // The array is static because the returned span only points to it.
    static constexpr WidgetKind kinds[]{{WidgetId::Cup, CategoryType::Button, {5, 4}, Made<CupTemplate>}};
    return kinds;
}

} // namespace Kinetra
