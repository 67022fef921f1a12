#pragma once

#include "EventArgs.h"
#include "engine/core/Event.h"

namespace Ble {

// A Bluetooth device that was seen. It keeps its last values when it disappears.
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

    // None of these has a result: what comes of them is told by the events.
    virtual void Connect(std::optional<SendStrategy> sendStrategy = {}) = 0;
    virtual void Disconnect() = 0;
    // The device is about to switch off: it counts as disconnected from now on.
    virtual void WillShutDown() = 0;
    virtual void SetNoAckParameters(int packetCount, int windowLengthMs) = 0;
    virtual void GetWriteMTUSize(std::string_view service, std::string_view gattChar) = 0;
    virtual void RequestMTUSize(int mtuSize) = 0;
    // With a packet ID above 0 the loss of the packet is reported.
    virtual void SendPacket(std::string_view service, std::string_view gattChar, ByteView data, int group,
                            SendFlags sendFlags, int packetID) = 0;
    virtual void SendPacketNotifyOnDataTransmitted(std::string_view service, std::string_view gattChar, ByteView data,
                                                   int seqNr, bool softAck) = 0;
};

} // namespace Ble
