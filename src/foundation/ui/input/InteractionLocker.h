#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

namespace Common {

// Disables user interaction for a while, for example during an animation:
//
//     InteractionLocker::Instance->LockInteraction(this, 0.3f);
//
// The locker only raises `InteractionStatusChanged`. The subscribers must ignore touches and keys themselves.
class InteractionLocker : public Engine::Component, public IManager {
public:
    inline static Engine::Ref<InteractionLocker> Instance;

    // The argument is true if interaction is allowed. The event may be raised several times with the same argument.
    Engine::Event<bool> InteractionStatusChanged;

    // Disables interaction for some seconds. `key` is the address of the caller, who can end the lock earlier with
    // `UnlockInteraction`. A null key locks nothing.
    void LockInteraction(const void* key, float seconds);
    // Ends all locks that were created with this key.
    void UnlockInteraction(const void* key);
    bool IsLocked() const { return !lockItems.empty(); }

    void Initialize(const ManagerBundle* managers) override;
    void TearDown() override;
    void Destroyed() override { InteractionStatusChanged(true); }

private:
    struct LockItem {
        double endTime;
        const void* key;
    };

    void EvaluateStatus();
    static Engine::Routine UnlockAfter(InteractionLocker* locker, double endTime);

    std::vector<LockItem> lockItems;
    Engine::RoutineHandle wait;
};

} // namespace Common
