/*
 * Ties the device manager, the connection handler, the state handler and the presenters together
 * behind `IConnectionCenter`. Simple calls are passed straight on to one of them; steps that
 * involve several are in the source file. The manager is held by reference and must outlive this
 * object.
 */
#pragma once

#include "connecting/ConnectionHandler.h"
#include "connecting/StateHandler.h"

namespace Connection {

class ConnectionCenter final : public IConnectionCenter, public Engine::Trackable {
public:
    // `deviceOverview` controls the list of hubs, and is implemented in `connectioncenter/panels`. If it is null, there
    // is no list of hubs.
    ConnectionCenter(Voxa::IVoxaDeviceManager& newManager, IAccessHandler& accessHandler,
                     ConnectionCenterConfiguration initialConfiguration,
                     std::shared_ptr<IDeviceOverviewPresenter> deviceOverview = {});
    ~ConnectionCenter() override;

    const ConnectionCenterConfiguration& Configuration() const override { return configuration; }
    void SetConfiguration(ConnectionCenterConfiguration newConfiguration) override;

    bool Start(bool shouldOpenViewOnNextScanning) override { return stateHandler.Start(shouldOpenViewOnNextScanning); }
    void OpenAutoConnect() override;
    void OpenDeviceOverview() override;
    void CloseDeviceOverview();
    void Close() override { presenters.Close(); }
    // Does nothing unless the configuration has a factory for the debugger.
    void OpenConnectionCenterDebugger() override {
        if (configuration.ViewFactories.Debugger)
            configuration.ViewFactories.Debugger(*this);
    }

    // Leaves out hubs whose interrogation has not finished.
    std::vector<DevicePtr> IsConnectedTo() const override;
    IConnectionHandler& ConnectionHandler() override { return connectionHandler; }
    bool GetShouldUpgradeFirmware(Voxa::IVoxaDevice& device) const override {
        return presenters.FirmwareUpgrade->ShouldUpgradeFirmware(device);
    }

private:
    void Follow(ConnectionCenterPresenter& presenter);
    void Disconnect(const DevicePtr& device);
    void LookForHubs();

    Voxa::IVoxaDeviceManager& manager;
    // The order of these members matters: `connectionHandler` and the presenters receive
    // `configuration`, and `stateHandler` receives `connectionHandler` and the presenters, so each
    // must be constructed after what it uses.
    ConnectionCenterConfiguration configuration;
    Connection::ConnectionHandler connectionHandler;
    const Presenters presenters;
    StateHandler stateHandler;
};

} // namespace Connection
