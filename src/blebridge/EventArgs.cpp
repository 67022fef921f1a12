/*
 * Turns the plugin's events into one-line descriptions, as a list of field names and values. The
 * `Text` overloads convert single fields, `Packet` writes the part that packet events share, and
 * the `ToText` overloads put the line together. `BridgeChecker` uses the results in its error
 * messages, and also to compare events.
 */
#include "EventArgs.h"

namespace Ble {

namespace {

std::string Text(std::string_view text) {
    return std::string(text);
}

std::string Text(int number) {
    return std::to_string(number);
}

// A missing text looks the same as an empty one, unlike missing bytes, which are written as
// "null".
std::string Text(const std::optional<std::string_view>& text) {
    return std::string(text.value_or(""));
}

std::string Text(const std::optional<ByteView>& data) {
    return data ? ToText(*data) : "null";
}

// `service` is the label of the second field, not its value, because transmitted packets use
// another label.
std::string Packet(const PacketEventArgs& args, std::string_view service = "Service") {
    return "DeviceID: " + Text(args.DeviceID) + ", " + Text(service) + ": " + Text(args.Service) +
           ", GattCharacteristic: " + Text(args.GattCharacteristic);
}

} // namespace

std::string ToText(const ErrorEventArgs& args) {
    return "Message: " + Text(args.Message);
}

std::string ToText(const AdapterScanStateChangedEventArgs& args) {
    return "AdapterScanState: " + Text(ToText(args.AdapterScanState));
}

std::string ToText(const DeviceDisappearedEventArgs& args) {
    return "DeviceID: " + Text(args.DeviceID);
}

// `BridgeChecker` takes two events with equal texts for duplicates, so each field that may change
// must appear here. A new `Rssi` alone, such as -60 after -61, makes the text different.
std::string ToText(const DeviceStateChangedEventArgs& args) {
    return "DeviceID: " + Text(args.DeviceID) + ", DeviceVisibilityState: " + Text(ToText(args.DeviceVisibilityState)) +
           ", DeviceName: " + Text(args.DeviceName) +
           ", ServiceGuid: " + (args.ServiceGuid ? ToText(*args.ServiceGuid) : "") + ", Rssi: " + Text(args.Rssi) +
           ", ManufaturerData: " + Text(args.ManufaturerData);
}

std::string ToText(const DeviceConnectionStateChangedEventArgs& args) {
    return "DeviceID: " + Text(args.DeviceID) + ", DeviceConnectionState: " + Text(ToText(args.DeviceConnectionState)) +
           ", ErrorMessage: " + Text(args.ErrorMessage);
}

std::string ToText(const MtuSizeChangedEventArgs& args) {
    return "DeviceID: " + Text(args.DeviceID) + ", MtuSize: " + Text(args.MtuSize);
}

std::string ToText(const PacketReceivedEventArgs& args) {
    // `Data` is not optional, so a null pointer stands for missing bytes. An empty packet with a
    // valid pointer is not written as "null" here.
    return Packet(args) + ", Data: " + (args.Data.data() ? ToText(args.Data) : "null");
}

std::string ToText(const PacketTransmittedEventArgs& args) {
    return Packet(args, "ServiceInterface") + ", SequenceNumber: " + Text(args.SequenceNumber);
}

std::string ToText(const PacketDroppedEventArgs& args) {
    return Packet(args) + ", PacketID: " + Text(args.PacketID);
}

std::string ToText(const WriteMTUSizeEventArgs& args) {
    return Packet(args) + ", WriteMTUSize: " + Text(args.WriteMTUSize);
}

} // namespace Ble
