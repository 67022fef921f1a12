#pragma once

#include "app/agents/Presentation.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// A view that slides in from the right over a dimmed screen. Its template is a `Kit::Shelf`.
class ShelfPresentation : public Presentation, public Common::Kit::ShelfParts {
public:
    explicit ShelfPresentation(float newDimming = 0.75f) : dimming(newDimming) {}

    // Raised when the user taps the close button or the screen beside the panel. Taps beside the panel are ignored for
    // half a second after the shelf has opened.
    Engine::Event<> CloseButtonClicked;

    void Created() override;
    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;

protected:
    void UpdatePanelPosition(float progress);
    void UpdateOverlayAlpha(float alpha);

    Tweening::FloatTweener TransitionTweener, AlphaTweener;

private:
    float OverlayAlpha() const;

    float dimming;
    double openedAt = 0;
};

// A shelf that contains only a list. Rows that scroll sideways are cut off at the edges of the panel, not at its
// padding.
Engine::Node ShelfList(std::string name, ShelfPresentation& view, Engine::Ref<Engine::ScrollView>& scrollView,
                       float below, Engine::Node rows);

// The title of a shelf, to the left of its close button.
Engine::Node ShelfTitle(Engine::Ref<Engine::Text>& title);

} // namespace Kinetra
