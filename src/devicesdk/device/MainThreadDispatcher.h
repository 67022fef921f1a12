#pragma once

#include "engine/scene/Component.h"

#include <functional>

namespace Voxa {

// Runs what other threads hand over, once per frame in order. An action that is added meanwhile waits for the next one.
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
