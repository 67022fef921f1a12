#pragma once

#include "HubWatch.h"
#include "app/activities/UserSettings.h"
#include "connectioncenter/flow/ConnectionCenter.h"
#include "connectioncenter/flow/access/AccessHandler.h"
#include "foundation/util/LocalizedTexts.h"

namespace Kinetra {

// The hubs of the whole app, with the panels that they need and the user's choice. Whoever shows a screen with hubs
// begins to look for them.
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
