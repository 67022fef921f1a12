#pragma once

#include "Tweener.h"
#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Tweening {

// Steps all running tweeners of an edition once a frame, in the order in which they joined.
class UpdateInvoker : public Engine::Component {
public:
    static constexpr int UpdateOrder = Engine::UpdateOrders::Tweens;

    static UpdateInvoker& GetDefault(Edition edition);

    // Both count from the next pass on.
    void Add(AnyTweener& tweener);
    void Remove(AnyTweener& tweener);

    void Update() override;
    void Destroyed() override;

private:
    // Wall-clock time, which loses the fraction of a millisecond at every pass.
    Engine::Stopwatch stopwatch;
    // One that was stopped keeps its place until the next pass, in case it is started again.
    std::vector<Engine::Ref<AnyTweener>> updatables, addQueue;
};

} // namespace Tweening
