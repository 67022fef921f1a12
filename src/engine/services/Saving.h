#pragma once

#include "engine/core/Guard.h"

namespace Engine {

// Raised when something could not be saved, so that the app can tell the user.
Event<>& SavingFailed();

// Calls code that saves something. If it fails, the error is logged and `SavingFailed` is raised, but the caller
// continues. Returns whether it succeeded.
template <class Callback>
bool GuardSaving(const char* where, Callback&& save) noexcept {
    if (Guard(where, save))
        return true;
    Guard("telling that saving failed", [] { SavingFailed()(); });
    return false;
}

} // namespace Engine
