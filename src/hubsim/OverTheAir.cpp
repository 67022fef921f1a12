/*
 * Plays the hub's side of a firmware download. The app first announces the image's length and
 * version, then sends commands, and each accepted block makes `Ask` request the next one. The size
 * of `image` is the only record of progress: the expected block number is derived from it.
 * `Update` has to be called regularly, since it repeats unanswered requests and performs the
 * planned restart.
 */
#include "OverTheAir.h"

namespace HubSim {

using Voxa::Bytes;
using namespace Ble::Constants::OAD::Characteristics;

namespace {

constexpr std::uint8_t getBlockSize = 0x01, start = 0x03, enable = 0x04, cancel = 0x05, getDeviceType = 0x10,
                       blockRequest = 0x12, success = 0, notComplete = 6, invalidFile = 10, complete = 14;
constexpr std::uint16_t blockLength = 244; // in bytes; the first 4 are the block's number
constexpr std::size_t blockSize = blockLength - 4;
constexpr double patience = 1, restartDelay = 0.5;

constexpr Ble::Characteristic Of(std::string_view id) {
    return {*Ble::Guid::Parse(Ble::Constants::OAD::SERVICE), *Ble::Guid::Parse(id)};
}
constexpr auto control = Of(CONTROL), identify = Of(IMAGE_NOTIFY), blocks = Of(IMAGE_BLOCK_REQUEST);

} // namespace

// Leaves out `flash`, a reference that cannot be bound again. `Disconnect` relies on this to reset
// all other members to their defaults while the bootloader stays the same.
OverTheAir& OverTheAir::operator=(OverTheAir&& other) noexcept {
    tell = std::move(other.tell);
    image = std::move(other.image);
    version = other.version;
    length = other.length;
    isReceiving = other.isReceiving;
    askedAt = other.askedAt;
    restartAt = other.restartAt;
    return *this;
}

bool OverTheAir::Has(const Ble::Characteristic& characteristic) {
    return characteristic == control || characteristic == identify || characteristic == blocks;
}

// The last branch takes any other characteristic for `identify`, so pass only those that `Has`
// accepts.
void OverTheAir::Receive(const Ble::Characteristic& characteristic, std::span<const std::uint8_t> packet, double now) {
    Voxa::ByteReader reader(packet);
    if (characteristic == control) {
        Command(reader.Read<std::uint8_t>(), now);
    } else if (characteristic == blocks) {
        Take(packet, now);
    } else {
        reader.TakeUpTo(14); // skips 14 bytes that the simulation does not need
        length = reader.Read<std::uint32_t>();
        version = reader.TakeUpTo(4);
        tell(identify, Bytes::Of(length > 0 ? success : invalidFile));
    }
}

void OverTheAir::Command(std::uint8_t command, double now) {
    switch (command) {
    case getDeviceType:
        return tell(control, Bytes{getDeviceType, 0x12, 0x34, 0x56, 0x78});
    case getBlockSize:
        return tell(control, Bytes::Of(getBlockSize, blockLength));
    case start:
        image.clear();
        isReceiving = true;
        return Ask(now);
    case enable:
        // The size must match the announced length exactly, so an image with missing or surplus
        // bytes is not installed.
        if (length == 0 || image.size() != length)
            return tell(control, Bytes::Of(enable, notComplete));
        restartAt = now + restartDelay;
        return tell(control, Bytes::Of(enable, success));
    case cancel:
        isReceiving = false;
        restartAt = 0;
        return;
    default:
        throw Voxa::InvalidMessage("Unknown command " + std::to_string(command));
    }
}

void OverTheAir::Take(std::span<const std::uint8_t> packet, double now) {
    Voxa::ByteReader reader(packet);
    auto number = reader.Read<std::uint32_t>();
    // After 480 bytes, only block 480 / 240 = 2 is accepted. This works only if each block except
    // the last carries the full 240 bytes.
    if (!isReceiving || number != image.size() / blockSize)
        return; // ignores all blocks except the expected one, for example a repeated block
    auto content = reader.TakeRest();
    image.insert(image.end(), content.begin(), content.end());
    Ask(now);
}

void OverTheAir::Ask(double now) {
    askedAt = now;
    // Decided before the message is built, so that the same message either requests a block or
    // reports the end. If no length was announced, the download is complete at once.
    isReceiving = image.size() < length;
    auto next = static_cast<std::uint32_t>(image.size() / blockSize);
    tell(control, Bytes::Of(blockRequest, isReceiving ? success : complete, next));
}

bool OverTheAir::Update(double now) {
    if (isReceiving && now > askedAt + patience)
        Ask(now);
    if (restartAt == 0 || now < restartAt)
        return false;
    restartAt = 0;
    flash.Install(std::move(image), version);
    return true;
}

std::vector<std::uint8_t> MakeOverTheAirImage(const Voxa::VoxaRevision& revision, std::size_t size) {
    constexpr std::size_t lengthPlace = 24, versionPlace = 32, tablePlace = 156, tableEntries = 13;
    // The table below ends at byte 156 + 4 * 13 = 208, and `write` does not enlarge the image.
    // Hence the minimum of 256 bytes.
    auto image = MakeTestImage(revision, std::max<std::size_t>(size, 256));
    auto write = [&](std::size_t place, const Bytes& content) { std::ranges::copy(content, image.begin() + place); };
    write(lengthPlace, Bytes::Of(static_cast<std::uint32_t>(image.size())));
    write(versionPlace, std::span<const std::uint8_t>(revision.Unparse()));
    // Writes a table of addresses, as in the firmware of real hubs. Without this table, the app would treat the image
    // as an asset pack (sounds and pictures for the hub).
    for (std::size_t i = 0; i < tableEntries; ++i)
        write(tablePlace + 4 * i, Bytes{0x39, 0xFB, 0x02, 0x10});
    // Replaces the last two entries, the 8 bytes from 156 + 4 * 11 = 200 on.
    write(tablePlace + 4 * (tableEntries - 2), Bytes{0x11, 0xFB, 0x02, 0x10, 0xFF, 0xFF, 0xFF, 0xFF});
    return image;
}

} // namespace HubSim
