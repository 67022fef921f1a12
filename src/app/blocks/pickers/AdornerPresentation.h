#pragma once

#include "Adorner.h"
#include "app/agents/Presentation.h"
#include "engine/ui/controls/Button.h"

namespace Kinetra {

// A panel beside a value, with one picker, or with two pickers and a switch between them. The position of the switch is
// kept for the next value.
class AdornerPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Object> containingPanel, place;
    Engine::Ref<Engine::Button> adornerSwitcher;
    Engine::Ref<Engine::Object> switcherKnob;
    Engine::Ref<Engine::Image> leftIcon, rightIcon;

    Engine::Event<const AdornerChange&> AdornerChanged;

    // The switch shows the alternative on its left side. `attachmentPoint` is in pixels.
    void ShowAdornerPair(AdornerData primary, std::optional<AdornerData> alternative, Engine::Vector2 attachmentPoint);
    void DestroyAdorners();

    void Created() override;

private:
    // A picker is only created when it is first shown.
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
