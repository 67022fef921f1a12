/*
 * Keeps the index of one picture and shows it by enabling that picture and disabling the others.
 * Taps and values from the program both end in `Show`, but only the tap handler sends the new
 * index to the channel. `SetAvailability` works apart from the index, so a hidden or faded door
 * can still change its picture.
 */
#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// Shows one of several pictures, such as an open or a shut door. A tap shows the next picture. The program decides
// whether taps have an effect, and whether the widget is visible.
class MultiStateToggleWidget final : public AbstractWidget {
public:
    static constexpr int StateKey = 0, AvailabilityKey = 1;

    std::vector<Ref<Image>> states;
    Ref<Button> button;

    void Created() override {
        button->Clicked.Add(this, [this] {
            if (!isClickable)
                return;
            // With two pictures, the index goes 0, 1, 0. `states` must not be empty here, or the
            // remainder would divide by zero.
            Show((currentState + 1) % states.size());
            channel.TriggerEvent(StateKey, float(currentState));
        });
        // Until the program sends a positive availability, the door is visible but faded, and taps
        // do nothing.
        SetAvailability(0);
    }
    void ResetWidget() override { Show(0); }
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
    void SetAvailability(float availability) {
        // A negative value hides the parts, 0 shows them faded, and a positive value makes them
        // opaque and clickable.
        GetObject().FindChild(PartsName)->SetActive(availability >= 0);
        isClickable = availability > 0;
        for (auto& state : states)
            state->SetAlpha(isClickable ? 1 : 0.4f);
    }

    KeyChannel channel{channels, [this](int key, float value) {
                           if (IsGone())
                               return;
                           // Availability is rounded, so 0.4 counts as 0 and 0.6 as 1. A state
                           // loses its fraction and then wraps around: with two pictures, 3.7
                           // becomes 3 and shows picture 1.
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
    for (auto path : {"pad/scenes/door/shut.svg", "pad/scenes/door/open.svg"})
        door.Add(Node{"State", Stretched(),
                      Image({.sprite = path, .keepsAspect = true, .receivesPointer = false}) >> view.states});
    return WidgetPlate("Door", std::move(door));
}

} // namespace

std::span<const WidgetKind> DoorKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::Door, CategoryType::Button, {3, 3}, Made<DoorTemplate>}};
    return kinds;
}

} // namespace Kinetra
