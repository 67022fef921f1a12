#pragma once

#include "engine/core/Guard.h"

namespace Engine {

// Something is not on the disk. Whoever can show that to the user listens here.
Event<>& SavingFailed();

// Storing never ends what the user does: an error is in the log, and the user is told. Answers whether there was none.
template <class Callback>
bool GuardSaving(const char* where, Callback&& save) noexcept {
    if (Guard(where, save))
        return true;
    Guard("telling that saving failed", [] { SavingFailed()(); });
    return false;
}

} // namespace Engine
