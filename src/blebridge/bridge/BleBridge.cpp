/*
 * Receives the events of the native plugin and passes them on to the device objects and to the
 * bridge's own listeners. A device object is created when the plugin first reports its state and
 * is dropped when the plugin reports its disappearance. In between, the handlers look the device
 * up by its identifier, and events for an unknown identifier do not reach any device.
 */
#include "BleBridge.h"

namespace Ble {

namespace {
Logger::ILog& log = Logger::LogManager::GetLogger("Ble.BleBridge");
}

// Only subscribes to the plugin's events. Scanning does not start until SetScanState is called.
BleBridge::BleBridge(NativeToOrvix& nativeToOrvix, std::shared_ptr<IOrvixToNative> newOrvixToNative)
    : orvixToNative(std::move(newOrvixToNative)) {
    nativeToOrvix.AdapterScanStateChanged.Add(this, &BleBridge::OnAdapterScanStateChanged);
    nativeToOrvix.DeviceStateChanged.Add(this, &BleBridge::OnDeviceStateChanged);
    nativeToOrvix.DeviceConnectionStateChanged.Add(this, &BleBridge::OnDeviceConnectionStateChanged);
    nativeToOrvix.DeviceDisappeared.Add(this, &BleBridge::OnDeviceDisappeared);
    nativeToOrvix.Error.Add(this, &BleBridge::OnError);
    nativeToOrvix.Log.Add(this, &BleBridge::OnLog);
    nativeToOrvix.PacketSent.Add(this, &BleBridge::OnPacketSent);
    nativeToOrvix.PacketReceived.Add(this, &BleBridge::OnPacketReceived);
    nativeToOrvix.PacketTransmitted.Add(this, &BleBridge::OnPacketTransmitted);
    nativeToOrvix.PacketDropped.Add(this, &BleBridge::OnPacketDropped);
    nativeToOrvix.WriteMTUSize.Add(this, &BleBridge::OnWriteMTUSize);
    nativeToOrvix.MTUSizeChanged.Add(this, &BleBridge::OnMtuSizeChanged);
}

// Compares identifiers exactly, one device after the other, and returns null if none matches.
std::shared_ptr<BleDevice> BleBridge::Find(std::string_view id) const {
    auto found = std::find_if(devices.begin(), devices.end(), [&](auto& device) { return device->ID() == id; });
    return found == devices.end() ? nullptr : *found;
}

// Without a usable adapter no connection can persist, so the two Bluetooth states without one also
// mark each device as disconnected. The devices stay in the list and keep their last properties.
void BleBridge::OnAdapterScanStateChanged(const AdapterScanStateChangedEventArgs& args) {
    log.Debug("OnAdapterScanStateChanged: ", args);
    // Stored before the event is raised, so that a listener that asks the bridge for its state
    // gets the new one.
    adapterScanState = args.AdapterScanState;
    AdapterScanStateChanged(adapterScanState);
    if (args.AdapterScanState != AdapterScanState::BluetoothDisabled &&
        args.AdapterScanState != AdapterScanState::BluetoothUnavailable)
        return;
    // Iterates over a copy, because listeners may change the list.
    for (auto& device : std::vector(devices))
        OnDeviceConnectionStateChanged({device->ID(), DeviceConnectionState::Disconnected, std::nullopt});
}

// Handles both new and known devices. For a new device the order matters: its properties are
// filled in first, then it is announced, and only then are its change events raised. Listeners of
// DeviceAppeared thus see complete values, and handlers that they attach to the device still get
// the first change events.
void BleBridge::OnDeviceStateChanged(const DeviceStateChangedEventArgs& args) {
    auto device = Find(args.DeviceID);
    if (device) {
        device->OnPropertiesChanged(args);
    } else {
        device = std::make_shared<BleDevice>(args.DeviceID, orvixToNative);
        devices.push_back(device);
        device->OnPropertiesChanged(args);
        DeviceAppeared(device);
    }
    // Comes after DeviceAppeared, since events raised earlier would find no listeners on a new
    // device.
    device->FirePendingEvents();
}

void BleBridge::OnDeviceConnectionStateChanged(const DeviceConnectionStateChangedEventArgs& args) {
    log.Debug("OnDeviceConnectionStateChanged: ", args);
    if (auto device = Find(args.DeviceID))
        device->OnConnectionStateChanged(args.DeviceConnectionState);
}

void BleBridge::OnDeviceDisappeared(const DeviceDisappearedEventArgs& args) {
    log.Debug("OnDeviceDisappeared: ", args);
    auto device = Find(args.DeviceID);
    if (!device)
        return;
    // Removed before the events are raised, so Devices() no longer contains it when listeners run.
    // The local pointer keeps the object alive until both events are done.
    std::erase(devices, device);
    device->Disappeared();
    DeviceDisappeared(device);
}

void BleBridge::OnError(const ErrorEventArgs& args) {
    log.Error("OnError: ", args);
    // A missing message is reported as an empty text, so listeners are notified either way.
    ErrorOccurred(args.Message.value_or(""));
}

void BleBridge::OnLog(std::string_view message, Logger::LogLevel level) {
    log.LogMessage(message, level, Logger::ILog::DefaultLengthLimit);
}

void BleBridge::OnPacketReceived(const PacketReceivedEventArgs& args) {
    // Raised before the lookup, so packets of unknown devices count too.
    PacketReceived();
    log.Verbose("OnPacketReceived: ", args);
    if (auto device = Find(args.DeviceID))
        device->PacketReceived(args);
}

// Only notifies the bridge's listeners and the log. The device itself learns about its packets
// from OnPacketTransmitted and OnPacketDropped.
void BleBridge::OnPacketSent(const PacketTransmittedEventArgs& args) {
    PacketSent();
    log.Verbose("OnPacketSent: ", args);
}

void BleBridge::OnPacketTransmitted(const PacketTransmittedEventArgs& args) {
    log.Verbose("OnPacketTransmitted: ", args);
    if (auto device = Find(args.DeviceID))
        device->PacketTransmitted(args);
}

void BleBridge::OnPacketDropped(const PacketDroppedEventArgs& args) {
    PacketDropped();
    log.Verbose("OnPacketDropped: ", args);
    if (auto device = Find(args.DeviceID))
        device->PacketDropped(args);
}

void BleBridge::OnWriteMTUSize(const WriteMTUSizeEventArgs& args) {
    log.Verbose("WriteMTUSize: ", args);
    if (auto device = Find(args.DeviceID))
        device->OnWriteMTUSize(args);
}

void BleBridge::OnMtuSizeChanged(const MtuSizeChangedEventArgs& args) {
    log.Verbose("BleBridge.OnMtuSizeChanged: ", args);
    if (auto device = Find(args.DeviceID))
        device->OnMtuSizeChanged(args);
    else
        log.Warn("Unable to find device with id: ", args.DeviceID);
}

} // namespace Ble
