#pragma once

#include "engine/ui/Canvas.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Fades its object in and out, for example the outline of a widget while the control pad is edited. The object needs a
// `Group`, and is inactive while hidden.
class Outline final : public Engine::Component {
public:
    Engine::Ref<Engine::Object> badge; // grows while the outline fades in

    void Show() { Fade(true, 0.15f); }
    // The object ignores touches as soon as it begins to fade out.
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
