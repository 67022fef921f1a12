#pragma once

#include "Types.h"

// The arguments of the plugin's events. Their texts and bytes are views, which are only valid while the event is being
// raised.
namespace Ble {

struct ErrorEventArgs {
    std::optional<std::string_view> Message;
};

struct AdapterScanStateChangedEventArgs {
    Ble::AdapterScanState AdapterScanState;
};

struct DeviceDisappearedEventArgs {
    std::string_view DeviceID;
};

struct DeviceStateChangedEventArgs {
    std::string_view DeviceID;
    Ble::DeviceVisibilityState DeviceVisibilityState;
    std::optional<std::string_view> DeviceName;
    std::optional<Guid> ServiceGuid;
    int Rssi;
    std::optional<ByteView> ManufaturerData; // the bytes after the company identifier
};

struct DeviceConnectionStateChangedEventArgs {
    std::string_view DeviceID;
    Ble::DeviceConnectionState DeviceConnectionState;
    std::optional<std::string_view> ErrorMessage;
};

struct MtuSizeChangedEventArgs {
    std::string_view DeviceID;
    int MtuSize;
};

// `Service` and `GattCharacteristic` are UUIDs in lower case.
struct PacketEventArgs {
    std::string_view DeviceID;
    std::string_view Service;
    std::string_view GattCharacteristic;
};

struct PacketReceivedEventArgs : PacketEventArgs {
    ByteView Data;
};

struct PacketTransmittedEventArgs : PacketEventArgs {
    int SequenceNumber = 0;
};

struct PacketDroppedEventArgs : PacketEventArgs {
    int PacketID;
};

struct WriteMTUSizeEventArgs : PacketEventArgs {
    int WriteMTUSize;
};

// Return a description of the event for the log.
std::string ToText(const ErrorEventArgs& args);
std::string ToText(const AdapterScanStateChangedEventArgs& args);
std::string ToText(const DeviceDisappearedEventArgs& args);
std::string ToText(const DeviceStateChangedEventArgs& args);
std::string ToText(const DeviceConnectionStateChangedEventArgs& args);
std::string ToText(const MtuSizeChangedEventArgs& args);
std::string ToText(const PacketReceivedEventArgs& args);
std::string ToText(const PacketTransmittedEventArgs& args);
std::string ToText(const PacketDroppedEventArgs& args);
std::string ToText(const WriteMTUSizeEventArgs& args);

} // namespace Ble
