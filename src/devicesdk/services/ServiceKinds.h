#pragma once

#include "devicesdk/IVoxaService.h"

#include <span>
#include <string_view>

namespace Voxa {

struct ServiceDefaults {
    int Mode = 0, Delta = 1;
    bool Notifications = true;
    int KnownModes = 0;                     // a value of another mode is worth a warning; 0 if none is
    std::span<const int> InitialModes = {}; // what the service asks its hub for when it is made
};

// What the services of different IO differ in.
struct ServiceKind {
    std::string_view ClassName = "VoxaService", ServiceName = "Undefined";
    ServiceDefaults Defaults = {};
    ServiceOutput Output = ServiceOutput::None;
};

const ServiceKind& ServiceKindOf(IOType type, bool virtualConnection);

} // namespace Voxa
