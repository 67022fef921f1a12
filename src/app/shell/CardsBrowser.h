#pragma once

#include "app/agents/Presentation.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/kit/Shapes.h"

namespace Kinetra {

// A row of cards that slides in from below the screen, and out again.
class ScrollableCardsBrowserPresentation : public Presentation {
public:
    Engine::Ref<Engine::Object> scrollViewContent;
    Engine::Ref<Engine::ScrollView> scrollView;

    void Created() override { Place(0); }
    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;

private:
    void Place(float newVisibility);

    float visibility = 0;
    Tweening::FloatTweener tweener;
};

// Sets the picture of a card, and fades it in.
void ShowPreview(Common::Kit::RoundPicture& preview, const Engine::SpritePtr& picture);

// Creates a row of cards at the bottom of the screen. The space above the cards stays free, because the lobby has its
// switch between "Play" and "Create" there.
Engine::Node CardsBrowser(std::string name, ScrollableCardsBrowserPresentation& view);

} // namespace Kinetra
