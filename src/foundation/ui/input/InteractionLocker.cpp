/*
 * Collects timed locks and reports whether interaction is allowed. Locking and unlocking both end
 * in EvaluateStatus, which restarts one wait for the latest end time; when that wait is over, the
 * whole list is emptied.
 */
#include "InteractionLocker.h"

#include "engine/core/Clock.h"

namespace Common {

void InteractionLocker::LockInteraction(const void* key, float seconds) {
    if (key)
        lockItems.push_back({Time().Time() + seconds, key});
    EvaluateStatus();
}

void InteractionLocker::UnlockInteraction(const void* key) {
    std::erase_if(lockItems, [key](auto& item) { return item.key == key; });
    EvaluateStatus();
}

void InteractionLocker::Initialize(const ManagerBundle*) {
    lockItems.clear();
    Instance = this;
}

void InteractionLocker::TearDown() {
    lockItems.clear();
    EvaluateStatus();
    Instance.Reset();
}

void InteractionLocker::EvaluateStatus() {
    StopRoutine(wait);
    if (!lockItems.empty()) {
        // Shorter locks stay in the list until the last one ends: with end times 5 and 8, IsLocked
        // stays true until after 8 unless the later lock is removed.
        auto last = std::ranges::max(lockItems, {}, &LockItem::endTime);
        wait = StartRoutine(UnlockAfter(this, last.endTime));
    }
    InteractionStatusChanged(lockItems.empty());
}

Engine::Routine InteractionLocker::UnlockAfter(InteractionLocker* locker, double endTime) {
    Engine::Until isOver{[endTime] { return Time().Time() > endTime; }};
    co_await isOver;
    locker->lockItems.clear();
    locker->InteractionStatusChanged(true);
}

} // namespace Common
