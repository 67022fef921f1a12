#pragma once

#include "PersistentHost.h"

namespace Common {

// Runs the routines of code that has no component of its own.
class RoutineRunner : public Engine::Component {
public:
    static RoutineRunner& GetDefault() {
        static Engine::Ref<RoutineRunner> instance;
        return PersistentHost(instance, "Common.RoutineRunner");
    }
};

} // namespace Common
