#pragma once

#include "Tweener.h"
#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Tweening {

// Updates all running tweeners of one `Edition` once per frame, in the order in which they were added.
class UpdateInvoker : public Engine::Component {
public:
    static constexpr int UpdateOrder = Engine::UpdateOrders::Tweens;

    static UpdateInvoker& GetDefault(Edition edition);

    // An added tweener is updated from the next `Update` on. Only tweeners that have been stopped may be removed.
    void Add(AnyTweener& tweener);
    void Remove(AnyTweener& tweener);

    void Update() override;
    void Destroyed() override;

private:
    Engine::Stopwatch stopwatch;
    // `addQueue` contains the tweeners that were started since the last update. The next update moves them to
    // `updatables`.
    std::vector<Engine::Ref<AnyTweener>> updatables, addQueue;
};

} // namespace Tweening
