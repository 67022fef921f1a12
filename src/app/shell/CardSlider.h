#pragma once

#include "engine/ui/Template.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// A slider below a row of cards. Its handle follows the cards when they are scrolled. While the handle is at an end, or
// is held, its arrows point to the cards that are outside the screen.
class CardSlider final : public Engine::Slider {
public:
    static constexpr float HandleWidth = 50;

    Engine::Ref<Engine::Object> face, pin, leftArrow, rightArrow;

    // Connects the slider to the cards. If all cards fit on the screen, centres them and hides the slider.
    void Follow(Engine::ScrollView& newCards, float newPlace);
    void Update() override;
    void PointerDown(Engine::Pointer& pointer) override;
    void PointerUp(Engine::Pointer& pointer) override;

private:
    void PlaceCards();
    void ShapeHandle();

    Engine::Ref<Engine::ScrollView> cards;
    float place = 0; // distance from the lower edge of the screen while the slider is shown
    // The handle grows when it shows arrows. `side` is the point of the handle that stays in place: 0 is its left end,
    // 1 its right end.
    float width = HandleWidth, side = 0;
    std::optional<bool> isNeeded; // nullopt until the cards are placed
    bool isHeld = false;
    Tweening::FloatTweener tweener;
};
Engine::Node CardSliderTemplate(CardSlider& slider);

} // namespace Kinetra
