#pragma once

#include "devicesdk/IVoxaService.h"

#include <span>
#include <string_view>

namespace Voxa {

struct ServiceDefaults {
    int Mode = 0, Delta = 1;
    bool Notifications = true;
    // How many modes this type should have. If a hub sends a value of a further mode, a warning is logged. 0 turns
    // these warnings off.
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
