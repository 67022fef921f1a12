#include "CardsBrowser.h"

#include "foundation/ui/tweening/TweenerExtensions.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Common::PlatformUtil;

void ScrollableCardsBrowserPresentation::Show(std::function<void()> onComplete) {
    ShowImmediate();
    // Moves the view to its start position at once, because the tweener may take its first step a frame later.
    Place(visibility);
    tweener.Start(
        this, visibility, 1, [this](float now) { Place(now); }, std::move(onComplete));
}

void ScrollableCardsBrowserPresentation::Hide(std::function<void()> onComplete) {
    if (!IsActive())
        return Presentation::Hide(std::move(onComplete));
    tweener.Start(
        this, visibility, 0, [this](float now) { Place(now); },
        [this, onComplete = std::move(onComplete)] { Presentation::Hide(onComplete); });
}

// Moves the view: 1 is its normal place, and 0 is one screen height below, where the view is hidden.
void ScrollableCardsBrowserPresentation::Place(float newVisibility) {
    visibility = newVisibility;
    Rect().SetAnchors({0, visibility - 1}, {1, visibility});
}

void ShowPreview(RoundPicture& preview, const SpritePtr& picture) {
    preview.SetSprite(picture);
    preview.SetColor({1, 1, 1, 0});
    Tweening::TweenerExtensions::TweenFade(preview, 0, 1, 0.3f, Tweening::ActiveState::Keep);
}

// Returns the space between two cards: about 28, and such that the right edge of the screen cuts through a card.
// Otherwise, users of some screens would not notice that there are more cards.
static float CardSpacing(float side) {
    constexpr float usual = 28, leastPart = 32;
    float width = CardSize().x, room = ScreenUnits().x - side;
    for (float change = 0; change <= 20; change += 2)
        for (float spacing : {usual - change, usual + change})
            if (float part = std::fmod(room, width + spacing); part >= leastPart && part <= width - leastPart)
                return spacing;
    return usual;
}

Node CardsBrowser(std::string name, ScrollableCardsBrowserPresentation& view) {
    float side = PlatformUtil::ScreenMargin() + 28, height = CardSize().y + 40;
    bool isPhone = PlatformUtil::IsPhone();
    return {std::move(name), Stretched(),
            Node{"Cards", Docked(Place::Bottom, height, {0, isPhone ? 20.0f : 104.0f, 0, 0}), Touched(),
                 ScrollView({.vertical = false}) >> view.scrollView,
                 Node{"Content", Anchored(Place::Left, 0, height),
                      Row({.spacing = CardSpacing(side), .padding = {side, 20, side, 20}, .align = Place::Left}),
                      SizeFitter({.width = true})} >>
                     view.scrollViewContent}};
}

} // namespace Kinetra
