#pragma once

#include "engine/ui/Template.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Below cards that are wider than the screen. Its handle follows them, and tells where there are more.
class CardSlider final : public Engine::Slider {
public:
    static constexpr float HandleWidth = 50;

    Engine::Ref<Engine::Object> face, pin, leftArrow, rightArrow;

    // Also centres cards that fit the screen, which need no slider.
    void Follow(Engine::ScrollView& newCards, float newPlace);
    void Update() override;
    void PointerDown(Engine::Pointer& pointer) override;
    void PointerUp(Engine::Pointer& pointer) override;

private:
    void PlaceCards();
    void ShapeHandle();

    Engine::Ref<Engine::ScrollView> cards;
    float place = 0;                     // above the lower edge of the screen
    float width = HandleWidth, side = 0; // of the handle's face; 0: it grows to the right, 1: to the left
    std::optional<bool> isNeeded;        // none before the cards are placed
    bool isHeld = false;
    Tweening::FloatTweener tweener;
};
Engine::Node CardSliderTemplate(CardSlider& slider);

} // namespace Kinetra
