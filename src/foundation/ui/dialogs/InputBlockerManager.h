#pragma once

#include "InputBlocker.h"
#include "foundation/managers/IManager.h"

namespace Common {

// Creates the input blocker of the open panel: an invisible area that keeps touches away from what lies behind the
// panel. A new blocker replaces the previous one, whose `closeCallback` is not called.
class InputBlockerManager final : public Engine::Trackable, public IManager {
public:
    inline static Engine::Ref<InputBlockerManager> Instance;

    void Initialize(const ManagerBundle*) override { Instance = this; }
    void TearDown() override { RemoveInputBlocker(); }

    // Creates a blocker on the canvas of `toBlockFor` or, if `attachToRoot` is false, inside `toBlockFor`. With
    // `setAsFirst`, the blocker lies behind its siblings, otherwise in front of them.
    void CreateInputBlocker(Engine::Object& toBlockFor, std::function<void()> closeCallback, bool setAsFirst,
                            bool attachToRoot);
    void RemoveInputBlocker();

private:
    Engine::Ref<InputBlocker> activeInputBlocker;
};

} // namespace Common
