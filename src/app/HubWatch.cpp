#include "HubWatch.h"

#include "devicesdk/protocol/Messages.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

namespace {

Logging::ILog& log = Logging::LogFactory::Create("Kinetra.HubWatch");

std::string_view NameOf(const Ble::IBleDevice& device) {
    return device.Name() ? std::string_view(*device.Name()) : device.ID();
}

} // namespace

HubWatch::HubWatch(std::shared_ptr<Ble::IBleBridge> newBridge) : bridge(std::move(newBridge)) {
    bridge->AdapterScanStateChanged.Add(this, [](Ble::AdapterScanState state) { log.Info("Bluetooth: ", state); });
    bridge->DeviceAppeared.Add(this, &HubWatch::Meet);
    bridge->DeviceDisappeared.Add(this, [](auto& device) { log.Info(NameOf(*device), " is gone"); });
    bridge->SetScanState(true);
}

void HubWatch::Meet(const std::shared_ptr<Ble::IBleDevice>& device) {
    log.Info("Found ", NameOf(*device), ", signal ", device->RSSI(), " dBm");
    auto& hub = *device;
    hub.ConnectionStateChanged.Add(this, [this, &hub] { Follow(hub); });
    hub.VisibilityStateChanged.Add(this, [this] { ConnectToSomebody(); });
    hub.PacketReceived.Add(this, [&hub](const Ble::PacketReceivedEventArgs& args) {
        if (log.IsEnabled(Logger::LogLevel::DEBUG))
            log.Debug(NameOf(hub), ": ", ToText(Voxa::ParseMessage(args.Data)));
    });
    ConnectToSomebody();
}

void HubWatch::Follow(Ble::IBleDevice& device) {
    log.Info(NameOf(device), ": ", device.Connectivity());
    if (device.Connectivity() == Ble::DeviceConnectionState::Connected)
        Greet(device);
    else
        ConnectToSomebody();
}

void HubWatch::Greet(Ble::IBleDevice& device) {
    using enum Voxa::HubProperty;
    for (auto property : {FIRMWARE_VERSION, BATTERY_VOLTAGE}) {
        Voxa::MessageHubProperty question{.property = property,
                                          .operation = Voxa::HubPropertyOperation::REQUEST_UPDATE};
        device.SendPacket(Ble::Constants::HUBKIT::V3_SERVICE, Ble::Constants::HUBKIT::V3_CHARACTERISTIC,
                          Voxa::UnparseMessage(question), 0, Ble::SendFlags::None, 0);
    }
}

void HubWatch::ConnectToSomebody() {
    auto devices = bridge->Devices();
    auto isFree = [](auto& device) { return device->Connectivity() == Ble::DeviceConnectionState::Disconnected; };
    if (!std::ranges::all_of(devices, isFree))
        return;
    for (auto& device : devices)
        if (device->Visibility() == Ble::DeviceVisibilityState::Visible) {
            device->Connect();
            return;
        }
}

} // namespace Kinetra
