/*
 * Declares the device object that is behind the IBleDevice interface. Users of the interface read
 * the last reported values and send commands, while the bridge calls the public handlers that
 * start with On. Those handlers store the values and either raise an event at once or leave a mark
 * for FirePendingEvents.
 */
#pragma once

#include "blebridge/IBleDevice.h"
#include "blebridge/protocol/OrvixToNative.h"

#include <bitset>

namespace Ble {

// A device whose values `BleBridge` updates when the plugin reports a change.
class BleDevice : public IBleDevice {
public:
    BleDevice(std::string_view newId, std::shared_ptr<IOrvixToNative> newOrvixToNative)
        : id(newId), orvixToNative(std::move(newOrvixToNative)) {}

    const std::string& ID() const override { return id; }
    DeviceVisibilityState Visibility() const override { return visibility; }
    DeviceConnectionState Connectivity() const override { return connectivity; }
    // Returns a reference to the stored value, which changes with later reports. Copy it to keep
    // the current name.
    const std::optional<std::string>& Name() const override { return name; }
    const std::optional<Guid>& ServiceGuid() const override { return serviceGuid; }
    const std::optional<Bytes>& ManufacturerData() const override { return manufacturerData; }
    int RSSI() const override { return rssi; }
    int MtuSize() const override { return mtuSize; }

    void Connect(std::optional<SendStrategy> sendStrategy) override;
    void Disconnect() override;
    void WillShutDown() override;
    void SetNoAckParameters(int packetCount, int windowLengthMs) override;
    void GetWriteMTUSize(std::string_view service, std::string_view gattChar) override;
    void RequestMTUSize(int newMtuSize) override;
    void SendPacket(std::string_view service, std::string_view gattChar, ByteView data, int group, SendFlags sendFlags,
                    int packetID) override;
    void SendPacketNotifyOnDataTransmitted(std::string_view service, std::string_view gattChar, ByteView data,
                                           int seqNr, bool softAck) override;

    // Raises no events itself. The caller has to call FirePendingEvents afterwards, which lets the
    // bridge announce a new device in between.
    void OnPropertiesChanged(const DeviceStateChangedEventArgs& args);
    // Raises the event of each changed property. If a listener throws, the remaining events are raised after the next
    // change.
    void FirePendingEvents();
    void OnConnectionStateChanged(DeviceConnectionState state);
    void OnMtuSizeChanged(const MtuSizeChangedEventArgs& args);
    void OnWriteMTUSize(const WriteMTUSizeEventArgs& args);

private:
    // The values are positions in changedProperties, so a further property needs a larger bitset
    // there and an entry in the table of FirePendingEvents.
    enum DeviceProperty {
        VisibilityProperty,
        NameProperty,
        ServiceGuidProperty,
        ManufacturerDataProperty,
        RssiProperty
    };

    // Set once by the constructor. The bridge finds the device by it, and each command carries it.
    std::string id;
    std::shared_ptr<IOrvixToNative> orvixToNative;
    DeviceVisibilityState visibility = DeviceVisibilityState::Invisible;
    DeviceConnectionState connectivity = DeviceConnectionState::Disconnected;
    std::optional<std::string> name;
    std::optional<Guid> serviceGuid;
    std::optional<Bytes> manufacturerData;
    int rssi = 0;
    // Zero until the plugin has reported a size, so zero means unknown and not a usable packet
    // length.
    int mtuSize = 0;
    // One bit for each DeviceProperty, set while a stored change still waits for its event.
    std::bitset<5> changedProperties;
};

} // namespace Ble
