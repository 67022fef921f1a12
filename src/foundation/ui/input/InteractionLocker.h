#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

namespace Common {

// Keeps people's hands off while something moves:
//
//     InteractionLocker::Instance->LockInteraction(this, 0.3f);
//
// It only tells; pointers and keys are switched off by those who listen.
class InteractionLocker : public Engine::Component, public IManager {
public:
    inline static Engine::Ref<InteractionLocker> Instance;

    // Whether people may interact. Also raised when that has not changed.
    Engine::Event<bool> InteractionStatusChanged;

    // The key is whoever locks, by identity; it may hold several locks. Without a key nothing is locked.
    void LockInteraction(const void* key, float seconds);
    // Ends all locks of the key.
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
