#pragma once

#include "engine/scene/Component.h"

#include <functional>

namespace Voxa {

// Runs queued actions on the main thread, in order, once per frame. An action that is added while others run waits for
// the next frame.
class MainThreadDispatcher : public Engine::Component {
public:
    static constexpr int UpdateOrder = Engine::UpdateOrders::MainThreadDispatcher;

    static void Initialize();
    // Any thread may call this.
    static void Enqueue(std::function<void()> action);

    void Update() override;
    void Destroyed() override;
};

} // namespace Voxa
