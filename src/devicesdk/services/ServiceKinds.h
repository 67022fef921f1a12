#pragma once

#include "devicesdk/IVoxaService.h"

#include <span>
#include <string_view>

namespace Voxa {

struct ServiceDefaults {
    int Mode = 0, Delta = 1;
    bool Notifications = true;
    // The app knows the modes below this number. A value of any other mode causes a warning in the log. If the number
    // is 0, there are no such warnings.
    int KnownModes = 0;
    // The hub is asked for the values of these modes when the service is created.
    std::span<const int> InitialModes = {};
};

// How a type of service differs from others.
struct ServiceKind {
    std::string_view ClassName = "VoxaService", ServiceName = "Undefined";
    ServiceDefaults Defaults = {};
    ServiceOutput Output = ServiceOutput::None;
};

const ServiceKind& ServiceKindOf(IOType type, bool virtualConnection);

} // namespace Voxa
