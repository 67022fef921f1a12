/*
 * Creates the one shared event on its first use.
 */
#include "Saving.h"

namespace Engine {

Event<>& SavingFailed() {
    static Event<> failed;
    return failed;
}

} // namespace Engine
