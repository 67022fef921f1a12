#pragma once

#include "engine/ui/Canvas.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Fades in and out what lies over a pad while it is edited. It stands beside a `Group`; what is hidden is switched off.
class Outline final : public Engine::Component {
public:
    Engine::Ref<Engine::Object> badge; // grows meanwhile

    void Show() { Fade(true, 0.15f); }
    // No finger feels it from now on.
    void Hide() { Fade(false, 0.075f); }
    void ShowImmediate() { SetShown(true); }
    void HideImmediate() { SetShown(false); }

private:
    void Fade(bool shown, float seconds);
    void SetShown(bool shown);
    void SetTransition(float progress);

    Tweening::FloatTweener tweener;
};

} // namespace Kinetra
