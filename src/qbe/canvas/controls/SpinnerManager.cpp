/*
 * Draws a ring that fills while a finger stays down. `ShowSpinner` replaces the previous ring with
 * a new one at the finger, and a routine on the ring fills it frame by frame. The caller has to
 * remove the ring with `HideSpinner`, because a full ring stays visible.
 */
#include "SpinnerManager.h"

#include "engine/core/Clock.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

using namespace Engine;

namespace {

constexpr float thresholdTime = 0.2f;

struct LongPressSpinner : Component {
    Ref<Image> SpinnerImage;
    Ref<Object> Background;

    static Routine Fill(LongPressSpinner* self, float longPressTime) {
        co_await Seconds(thresholdTime);
        self->Background->SetActive(true);
        const double start = Time().Time();
        while (self->SpinnerImage->FillAmount() < 1) {
            // Counts from the end of the delay. For a press of 0.7 seconds, the ring fills during
            // the last 0.5 seconds, and is half full after 0.2 + 0.25 seconds. `longPressTime`
            // must be greater than `thresholdTime`.
            self->SpinnerImage->SetFillAmount(float(Time().Time() - start) / (longPressTime - thresholdTime));
            co_await NextFrame();
        }
    }
};

Node LongPressSpinnerTemplate(LongPressSpinner& spinner) {
    using namespace Common::Kit;
    // The ring lies above the blocks, and must not catch the pointer events that are meant for
    // them.
    auto ring = [](Color color, std::optional<Fill> fill = {}) {
        return Image({.sprite = "ui/ring.svg", .color = color, .fill = fill, .receivesPointer = false});
    };
    return {"LongPressSpinner", Anchored(Place::BottomLeft, 120, 120, 0, 0, Place::Center),
            Node{"Background", Hidden, Stretched(), ring(Track)} >> spinner.Background,
            Node{"Fill", Stretched(), ring(Ink, Fill{.from = Place::Top, .amount = 0}) >> spinner.SpinnerImage}};
}

} // namespace

void SpinnerManager::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    GetObject().Add<Canvas>(CanvasLook{.order = 19, .reference = {1280, 800}}); // above the blocks, below dialogs
    CanvasLinks::Current().HideSpinner = IfExists(this, [this] { HideSpinner(); });
}

void SpinnerManager::ShowSpinner(Vector2 centerScreenPosition, float longPressTime) {
    HideSpinner();
    auto& made = Instantiate(LongPressSpinnerTemplate, GetObject());
    made.Rect().SetWorldPosition({centerScreenPosition});
    made.Rect().SetLocalScale(Common::PlatformUtil::PlatformSettings->IsPhone() ? 2 : 1);
    made.StartRoutine(LongPressSpinner::Fill(&made, longPressTime));
    spinner = made.GetObject();
}

void SpinnerManager::HideSpinner() {
    if (spinner)
        spinner->Destroy();
}

} // namespace Programming
