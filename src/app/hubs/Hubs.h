#pragma once

#include "HubWatch.h"
#include "app/activities/UserSettings.h"
#include "connectioncenter/flow/ConnectionCenter.h"
#include "connectioncenter/flow/access/AccessHandler.h"
#include "foundation/util/LocalizedTexts.h"

namespace Kinetra {

// Sets up the connection center for the whole app, with its panels and the user's settings. It doesn't search by
// itself: the `ConnectionCenterButtonControl` of each screen starts the search.
class Hubs : public Engine::Trackable {
public:
    Hubs(Voxa::IVoxaDeviceManager& manager, SettingsProvider& settings, const Common::ILocalizedTextProvider& texts,
         std::vector<Connection::DeviceFirmware> firmwareLibrary);

    Connection::IConnectionCenter& ConnectionCenter() { return connectionCenter; }

private:
    HubWatch watch;
    Connection::AccessHandler accessHandler;
    Connection::ConnectionCenter connectionCenter;
};

} // namespace Kinetra
