#pragma once

#include "Adorner.h"
#include "app/agents/Presentation.h"
#include "engine/ui/controls/Button.h"

namespace Kinetra {

// A panel beside a value, with one picker, or with two pickers and a switch between them. The switch keeps its position
// when the panel opens for another value.
class AdornerPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Object> containingPanel, place;
    Engine::Ref<Engine::Button> adornerSwitcher;
    Engine::Ref<Engine::Object> switcherKnob;
    Engine::Ref<Engine::Image> leftIcon, rightIcon;

    Engine::Event<const AdornerChange&> AdornerChanged;

    // Shows the panel to the right of `attachmentPoint`, which is a position on the screen in pixels. If there is an
    // alternative picker, a switch appears, with the icon of `alternative` on the left and of `primary` on the right.
    void ShowAdornerPair(AdornerData primary, std::optional<AdornerData> alternative, Engine::Vector2 attachmentPoint);
    void DestroyAdorners();

    void Created() override;

private:
    // One of the pickers. `adorner` is null until the picker is shown for the first time.
    struct Slot {
        AdornerData data;
        Engine::Ref<Adorner> adorner;
    };

    void ShowCurrent();
    void ShowSwitcher();
    void PlacePanel(Engine::Vector2 size);

    std::vector<Slot> slots;
    std::size_t currentAdornerIndex = 0;
    Programming::Value value;
    Engine::Vector2 lastAttachmentPoint;
};

Engine::Node AdornerTemplate(AdornerPresentation& view);

} // namespace Kinetra
