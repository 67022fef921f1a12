/*
 * Implements a single device as a thin layer over the plugin. Commands are forwarded together with
 * the device's identifier and do not change the stored values. These change only when the bridge
 * passes on a report or when WillShutDown is called. Property reports are handled in two steps:
 * OnPropertiesChanged stores the values and marks the differences, and FirePendingEvents then
 * raises the matching events.
 */
#include "BleDevice.h"

#include "engine/core/Guard.h"
#include "engine/core/Text.h"

namespace Ble {

namespace {
Logger::ILog& log = Logger::LogManager::GetLogger("Ble.BleDevice");
}

void BleDevice::Connect(std::optional<SendStrategy> sendStrategy) {
    orvixToNative->ConnectToDevice(id, sendStrategy);
}

void BleDevice::Disconnect() {
    orvixToNative->DisconnectFromDevice(id);
}

// Sends nothing to the plugin. It only stores the disconnected state and tells the listeners, as
// if the plugin had reported it.
void BleDevice::WillShutDown() {
    OnConnectionStateChanged(DeviceConnectionState::Disconnected);
}

void BleDevice::SetNoAckParameters(int packetCount, int windowLengthMs) {
    log.Debug("SetNoAckParameters(", packetCount, ", ", windowLengthMs, ")");
    orvixToNative->SetNoAckParameters(id, packetCount, windowLengthMs);
}

void BleDevice::GetWriteMTUSize(std::string_view service, std::string_view gattChar) {
    log.Debug("GetWriteMTUSize()");
    orvixToNative->GetWriteMTUSize(id, service, gattChar);
}

void BleDevice::RequestMTUSize(int newMtuSize) {
    log.Debug("RequestMTUSize(", newMtuSize, ")");
    orvixToNative->RequestMtuSize(id, newMtuSize);
}

void BleDevice::SendPacket(std::string_view service, std::string_view gattChar, ByteView data, int group,
                           SendFlags sendFlags, int packetID) {
    orvixToNative->SendPacket(id, service, gattChar, data, group, sendFlags, packetID);
}

void BleDevice::SendPacketNotifyOnDataTransmitted(std::string_view service, std::string_view gattChar, ByteView data,
                                                  int seqNr, bool softAck) {
    orvixToNative->SendPacketNotifyOnDataTransmitted(id, service, gattChar, data, seqNr, softAck);
}

// Compares each reported value with the stored one and marks only real differences. If the signal
// strength stays at -60 while the name changes, only NameProperty is marked. Marks from earlier
// reports remain set until their events are raised.
void BleDevice::OnPropertiesChanged(const DeviceStateChangedEventArgs& args) {
    auto update = [this](auto& property, auto&& value, DeviceProperty which) {
        if (property == value)
            return;
        property = std::move(value);
        changedProperties.set(which);
    };
    // Stays empty if the report has no manufacturer data. The update below then clears the stored
    // bytes, which counts as a change if there were some. The name is treated in the same way.
    std::optional<Bytes> data;
    if (args.ManufaturerData)
        data.emplace(args.ManufaturerData->begin(), args.ManufaturerData->end());
    // Advertisements have little room, so a long name may be cut off in the middle of its last character. `ValidUtf8`
    // replaces the incomplete character.
    std::optional<std::string> newName;
    if (args.DeviceName)
        newName = Engine::ValidUtf8(*args.DeviceName);

    update(manufacturerData, std::move(data), ManufacturerDataProperty);
    update(serviceGuid, std::optional(args.ServiceGuid), ServiceGuidProperty);
    update(visibility, DeviceVisibilityState(args.DeviceVisibilityState), VisibilityProperty);
    update(rssi, int(args.Rssi), RssiProperty);
    update(name, std::move(newName), NameProperty);
}

// The table fixes the order of the events, with visibility first and signal strength last. It
// refers to the events of this device instead of copying them, so the current listeners are
// called.
void BleDevice::FirePendingEvents() {
    const std::pair<DeviceProperty, const Engine::Event<>&> events[] = {
        {VisibilityProperty, VisibilityStateChanged},
        {NameProperty, NameChanged},
        {ServiceGuidProperty, ServiceGuidChanged},
        {ManufacturerDataProperty, ManufacturerDataChanged},
        {RssiProperty, RssiChanged},
    };
    try {
        for (auto& [property, changed] : events) {
            if (!changedProperties.test(property))
                continue;
            // Reset before the call, so that a listener that throws does not get the same change
            // again, and a new change made during the call keeps its mark.
            changedProperties.reset(property);
            changed();
        }
    } catch (const std::exception& error) {
        log.LogMessage("Exception occurred during callback: " + std::string(error.what()), std::current_exception(),
                       Logger::LogLevel::ERROR);
    }
}

// Raises the event even if the state is the same as before, unlike the property updates, so
// listeners must cope with repeated states.
void BleDevice::OnConnectionStateChanged(DeviceConnectionState state) {
    connectivity = state;
    ConnectionStateChanged();
}

void BleDevice::OnMtuSizeChanged(const MtuSizeChangedEventArgs& args) {
    log.Debug("BleDevice ", id, " MTUSizeChanged: ", args.MtuSize);
    // Stored first, so that MtuSize() already returns the new value while listeners run.
    mtuSize = args.MtuSize;
    MTUSizeChanged(args);
}

// Passes the answer to GetWriteMTUSize on to the listeners without storing it. MtuSize() changes
// only through OnMtuSizeChanged.
void BleDevice::OnWriteMTUSize(const WriteMTUSizeEventArgs& args) {
    Engine::Report(Engine::MessageKind::Log, "BleDevice:OnWriteMTUSize:" + ToText(args));
    WriteMTUSize(args);
}

} // namespace Ble
