#pragma once

#include "engine/ui/Canvas.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Animates a border around its parent object. `AnimateIn` shrinks the border from its initial size, which is larger,
// until it fits the parent. `AnimateOut` enlarges the border again and hides it.
class ViewBorderAnimator final : public Engine::Component {
public:
    Engine::Ref<Engine::Canvas> canvas; // enabled while the border is visible

    float AnimationDuration() const { return animationDuration; }
    void SetAnimationDuration(float seconds) { animationDuration = std::max(0.0f, seconds); }

    void AnimateIn(bool instant = false) { Animate(1, instant); }
    void AnimateOut(bool instant = false) { Animate(0, instant); }

    void Created() override { initialSizeDelta = Rect().SizeDelta(); }

private:
    void Animate(float target, bool instant);
    void Place(float newProgress);

    float animationDuration = 1, progress = 0;
    Engine::Vector2 initialSizeDelta;
    Tweening::FloatTweener tweener;
};

} // namespace Kinetra
