#pragma once

#include "engine/scene/Component.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Common::Kit {

// Raises its panel above the on-screen keyboard while the user types in it. If the panel is too high, at least the text
// field stays visible.
class AboveKeyboard final : public Engine::Component {
public:
    void LateUpdate() override;

private:
    float Wanted() const;
    void Raise(float height);

    float raised = 0, target = 0; // how far the panel is raised now and after the animation, in canvas units
    Tweening::FloatTweener tweener;
};

} // namespace Common::Kit
