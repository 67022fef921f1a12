#pragma once

#include "EventArgs.h"
#include "engine/core/Event.h"

namespace Ble {

// A Bluetooth device that was found. After it disappears, the object keeps its last values.
class IBleDevice {
public:
    virtual ~IBleDevice() = default;

    Engine::Event<> Disappeared;
    Engine::Event<> VisibilityStateChanged;
    Engine::Event<> ConnectionStateChanged;
    Engine::Event<> NameChanged;
    Engine::Event<> ServiceGuidChanged;
    Engine::Event<> ManufacturerDataChanged;
    Engine::Event<> RssiChanged;
    Engine::Event<const PacketReceivedEventArgs&> PacketReceived;
    Engine::Event<const PacketTransmittedEventArgs&> PacketTransmitted;
    Engine::Event<const PacketDroppedEventArgs&> PacketDropped;
    Engine::Event<const WriteMTUSizeEventArgs&> WriteMTUSize;
    Engine::Event<const MtuSizeChangedEventArgs&> MTUSizeChanged;

    virtual const std::string& ID() const = 0;
    virtual DeviceVisibilityState Visibility() const = 0;
    virtual DeviceConnectionState Connectivity() const = 0;
    virtual const std::optional<std::string>& Name() const = 0;
    virtual const std::optional<Guid>& ServiceGuid() const = 0; // the advertised service
    virtual const std::optional<Bytes>& ManufacturerData() const = 0;
    virtual int RSSI() const = 0;
    virtual int MtuSize() const = 0;

    // These functions return at once. The events above report the results.
    virtual void Connect(std::optional<SendStrategy> sendStrategy = {}) = 0;
    virtual void Disconnect() = 0;
    // Marks the device as disconnected at once. Call this when the device has announced that it will switch off.
    virtual void WillShutDown() = 0;
    virtual void SetNoAckParameters(int packetCount, int windowLengthMs) = 0;
    virtual void GetWriteMTUSize(std::string_view service, std::string_view gattChar) = 0;
    virtual void RequestMTUSize(int mtuSize) = 0;
    // Sends a packet. If `packetID` is above 0, `PacketDropped` reports if the packet is lost, or is replaced by a
    // newer packet before it is sent.
    virtual void SendPacket(std::string_view service, std::string_view gattChar, ByteView data, int group,
                            SendFlags sendFlags, int packetID) = 0;
    virtual void SendPacketNotifyOnDataTransmitted(std::string_view service, std::string_view gattChar, ByteView data,
                                                   int seqNr, bool softAck) = 0;
};

} // namespace Ble
