#pragma once

#include "devicesdk/IVoxaService.h"

#include <span>
#include <string_view>

namespace Voxa {

struct ServiceDefaults {
    int Mode = 0, Delta = 1;
    bool Notifications = true;
    int KnownModes = 0;                     // number of known modes; values of others cause a warning; 0: no warning
    std::span<const int> InitialModes = {}; // requested from the hub when the service is created
};

// How a type of service differs from others.
struct ServiceKind {
    std::string_view ClassName = "VoxaService", ServiceName = "Undefined";
    ServiceDefaults Defaults = {};
    ServiceOutput Output = ServiceOutput::None;
};

const ServiceKind& ServiceKindOf(IOType type, bool virtualConnection);

} // namespace Voxa
