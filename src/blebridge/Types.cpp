/*
 * Turns the enumerations and byte sequences of the Bluetooth code into text. Each enumeration has
 * a table of names that NameOf indexes with the numeric value of the enumerator, so the tables
 * depend on the order of the declarations in the header.
 */
#include "Types.h"

namespace Ble {

namespace {

// Returns an empty name for an unknown value.
template <class Value, std::size_t Count>
std::string_view NameOf(const std::array<std::string_view, Count>& names, Value value) {
    // A negative value becomes a huge number here, so the single comparison below rejects it as
    // well.
    auto at = static_cast<std::size_t>(value);
    return at < Count ? names[at] : std::string_view();
}

// The names must stay in the order of the enumerators: Scanning has the value 2 and so selects the
// third name.
constexpr std::array<std::string_view, 5> adapterScanStates{"NotScanning", "TurningOnScanning", "Scanning",
                                                            "BluetoothDisabled", "BluetoothUnavailable"};
constexpr std::array<std::string_view, 3> connectionStates{"Disconnected", "Connecting", "Connected"};
constexpr std::array<std::string_view, 2> visibilityStates{"Invisible", "Visible"};
constexpr std::array<std::string_view, 3> sendStrategies{"NoAck", "SoftAck", "HardAck"};

} // namespace

std::string_view ToText(AdapterScanState state) {
    return NameOf(adapterScanStates, state);
}

std::string_view ToText(DeviceConnectionState state) {
    return NameOf(connectionStates, state);
}

std::string_view ToText(DeviceVisibilityState state) {
    return NameOf(visibilityStates, state);
}

std::string_view ToText(SendStrategy strategy) {
    return NameOf(sendStrategies, strategy);
}

std::string ToText(ByteView bytes) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    // Two digits and a separator per byte, one character more than needed: the bytes 0A and FF
    // reserve 6 and fill 5.
    text.reserve(3 * bytes.size());
    for (auto byte : bytes) {
        if (!text.empty())
            text += '-';
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

} // namespace Ble
