#pragma once

#include "InputBlocker.h"
#include "foundation/managers/IManager.h"

namespace Common {

// Keeps one blocker at most: making the next one ends the one before, without its callback.
class InputBlockerManager final : public Engine::Trackable, public IManager {
public:
    inline static Engine::Ref<InputBlockerManager> Instance;

    void Initialize(const ManagerBundle*) override { Instance = this; }
    void TearDown() override { RemoveInputBlocker(); }

    // Behind or above what else lies in the object, or in the canvas that it is on.
    void CreateInputBlocker(Engine::Object& toBlockFor, std::function<void()> closeCallback, bool setAsFirst,
                            bool attachToRoot);
    void RemoveInputBlocker();

private:
    Engine::Ref<InputBlocker> activeInputBlocker;
};

} // namespace Common
