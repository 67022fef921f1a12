#pragma once

#include "Adorner.h"
#include "app/agents/Presentation.h"
#include "engine/ui/controls/Button.h"

namespace Kinetra {

// A panel beside a value, with one picker, or with two and a switch between them. The switch stays as it is from one
// value to the next.
class AdornerPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Object> containingPanel, place;
    Engine::Ref<Engine::Button> adornerSwitcher;
    Engine::Ref<Engine::Object> switcherKnob;
    Engine::Ref<Engine::Image> leftIcon, rightIcon;

    Engine::Event<const AdornerChange&> AdornerChanged;

    // An alternative is the left one of a pair. The attachment point is in pixels.
    void ShowAdornerPair(AdornerData primary, std::optional<AdornerData> alternative, Engine::Vector2 attachmentPoint);
    void DestroyAdorners();

    void Created() override;

private:
    // A hidden one is made when it is first shown.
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
