/*
 * Creates the connection center with its configuration and keeps the two in step with the app
 * while it runs. The constructor hands the firmware library through `Configure` to the connection
 * center, then subscribes to two events. One carries later changes of the auto-connect setting
 * into the configuration, the other reacts to searches that start.
 */
#include "Hubs.h"

#include "ConnectionCenterButton.h"
#include "connectioncenter/panels/DeviceOverviewPresenter.h"
#include "connectioncenter/panels/DeviceSprites.h"
#include "connectioncenter/panels/SmallPanels.h"
#include "engine/scene/World.h"

namespace Kinetra {

using Voxa::DeviceType;

static Connection::ConnectionCenterConfiguration Configure(const SettingsProvider& settings,
                                                           const Common::ILocalizedTextProvider& texts,
                                                           std::vector<Connection::DeviceFirmware> firmwareLibrary) {
    Connection::ConnectionCenterConfiguration configuration;
    // This is only the value at startup. The handler in the constructor passes on later changes.
    configuration.ShouldAutoConnect = settings.GetIsAutoConnectEnabled();
    configuration.HideAutoConnectViewWhenSucceeded = true;
    configuration.ShouldAutoUpgradeFw = true;
    configuration.AllowedDevices = {DeviceType::Hub64, DeviceType::Hub65, DeviceType::Hub66, DeviceType::Hub128};
    configuration.FirmwareLibrary = std::move(firmwareLibrary);
    configuration.ViewFactories = Connection::MakeViewFactories(texts);
    configuration.DeviceSpriteProvider = std::make_shared<Connection::DeviceSpriteProvider>();
    return configuration;
}

// Members are initialized in the order of their declaration in the class, so `accessHandler` must
// stay declared before `connectionCenter`, which receives it.
Hubs::Hubs(Voxa::IVoxaDeviceManager& manager, SettingsProvider& settings, const Common::ILocalizedTextProvider& texts,
           std::vector<Connection::DeviceFirmware> firmwareLibrary)
    : watch(manager),
      accessHandler(Ble::PermissionsBridge::Instance(), Ble::PermissionsBridge::Instance(),
                    Common::ApplicationEventObserver::GetApplicationEventObserver(), manager),
      connectionCenter(manager, accessHandler, Configure(settings, texts, std::move(firmwareLibrary)),
                       Engine::Make<Connection::DeviceOverviewPresenter>(
                           texts, std::make_shared<Connection::DeviceSpriteProvider>())) {
    settings.OnAutoConnectSettingsChanged.Add(this, [this](bool isOn) {
        // `auto` makes a copy here, so the firmware library, the allowed devices and the other
        // fields keep their values when the changed copy is set.
        auto configuration = connectionCenter.Configuration();
        configuration.ShouldAutoConnect = isOn;
        connectionCenter.SetConfiguration(std::move(configuration));
    });
    // Stops a search that starts while no screen has a connection button. The connection center continues to search
    // after it has connected a hub, and without the button, nothing else would stop this search.
    connectionCenter.OnEvent.Add(this, [this](auto& event) {
        // Inactive buttons count as well, so a search may go on while the button of a screen is
        // hidden.
        if (std::holds_alternative<Connection::ScanningStartedEvent>(event) &&
            !Engine::World::Current().Find<ConnectionCenterButtonPresentation>(Engine::Inactive::Include))
            connectionCenter.ConnectionHandler().StopScanning();
    });
}

} // namespace Kinetra
