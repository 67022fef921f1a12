#pragma once

#include "HubWatch.h"
#include "connectioncenter/flow/ConnectionCenter.h"
#include "connectioncenter/flow/access/AccessHandler.h"

namespace Kinetra {

// The hubs of the whole app: looks for them from the beginning on.
class Hubs {
public:
    Hubs(Voxa::IVoxaDeviceManager& manager, std::vector<Connection::DeviceFirmware> firmwareLibrary);

    Connection::IConnectionCenter& ConnectionCenter() { return connectionCenter; }

private:
    HubWatch watch;
    Connection::AccessHandler accessHandler;
    Connection::ConnectionCenter connectionCenter;
};

} // namespace Kinetra
