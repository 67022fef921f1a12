#pragma once

#include "engine/scene/Component.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Common::Kit {

// Raises its panel above the on-screen keyboard while one types in it. Of a panel that is too high for that, at least
// the field is seen.
class AboveKeyboard final : public Engine::Component {
public:
    void LateUpdate() override;

private:
    float Wanted() const;
    void Raise(float height);

    float raised = 0, target = 0; // in the units around the panel
    Tweening::FloatTweener tweener;
};

} // namespace Common::Kit
