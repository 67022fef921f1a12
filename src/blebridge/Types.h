#pragma once

#include "foundation/util/Guid.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Ble {

using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;

enum class AdapterScanState { NotScanning, TurningOnScanning, Scanning, BluetoothDisabled, BluetoothUnavailable };
enum class DeviceConnectionState { Disconnected, Connecting, Connected };
enum class DeviceVisibilityState { Invisible, Visible };
// How many of the packets on a connection the device acknowledges: none, only some, or all.
enum class SendStrategy { NoAck, SoftAck, HardAck };
enum class SendFlags { None, NonReplaceable, NonOvertaking };

// Packets that set the same value have the same group, so that a newer packet can replace an older one. Group 0 stands
// for no group. A packet can also set two values: `JoinGroups` combines their groups into one number.
constexpr int JoinGroups(int first, int second) {
    return second << 16 | first;
}
// Returns the two groups that `JoinGroups` has combined. If `group` is a single group, returns it twice.
constexpr std::pair<int, int> MembersOf(int group) {
    int first = group & 0xFFFF, second = group >> 16;
    return {first, second ? second : first};
}

// Return the name as declared, such as "BluetoothDisabled".
std::string_view ToText(AdapterScanState state);
std::string_view ToText(DeviceConnectionState state);
std::string_view ToText(DeviceVisibilityState state);
std::string_view ToText(SendStrategy strategy);

// Returns upper-case hexadecimal digits, such as "0A-FF".
std::string ToText(ByteView bytes);

// Identifies a service or a characteristic.
using Common::Guid;

namespace Constants {
namespace HUBKIT {
inline constexpr std::string_view V3_SERVICE = "00001623-1212-efde-1623-785feabcd123";
inline constexpr std::string_view V3_CHARACTERISTIC = "00001624-1212-efde-1623-785feabcd123";
inline constexpr std::string_view V3_BOOTLOADER_SERVICE = "00001625-1212-efde-1623-785feabcd123";
inline constexpr std::string_view V3_BOOTLOADER_CHARACTERISTIC = "00001626-1212-efde-1623-785feabcd123";
} // namespace HUBKIT
namespace OAD {
inline constexpr std::string_view SERVICE = "F000FFC0-0451-4000-B000-000000000000";
namespace Characteristics {
inline constexpr std::string_view IMAGE_NOTIFY = "F000FFC1-0451-4000-B000-000000000000";
inline constexpr std::string_view IMAGE_BLOCK_REQUEST = "F000FFC2-0451-4000-B000-000000000000";
inline constexpr std::string_view COUNT = "F000FFC3-0451-4000-B000-000000000000";
inline constexpr std::string_view STATUS = "F000FFC4-0451-4000-B000-000000000000";
inline constexpr std::string_view CONTROL = "F000FFC5-0451-4000-B000-000000000000";
} // namespace Characteristics
} // namespace OAD
} // namespace Constants

} // namespace Ble
