#pragma once

#include "PersistentHost.h"

namespace Common {

// Runs coroutines (`Engine::Routine`) for code that has no component to start them on.
class RoutineRunner : public Engine::Component {
public:
    static RoutineRunner& GetDefault() {
        static Engine::Ref<RoutineRunner> instance;
        return PersistentHost(instance, "Common.RoutineRunner");
    }
};

} // namespace Common
