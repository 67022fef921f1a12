#pragma once

#include "devicesdk/protocol/BootloaderMessages.h"

#include <functional>
#include <optional>

namespace HubSim {

// Simulates a hub's flash memory and its bootloader. The bootloader receives new firmware (an image), writes it to the
// memory, and reports the image's length and checksum.
class Bootloader {
public:
    enum class Next { Stay, StartApp, SwitchOff };

    // `newHubType` is the type byte that hubs advertise.
    Bootloader(std::uint8_t newHubType, Voxa::VoxaRevision newFirmware)
        : hubType(newHubType), revision(std::move(newFirmware)) {}

    // Returns the version of the firmware in the memory, or null while the memory does not contain a complete image.
    const Voxa::VoxaRevision* Firmware() const { return isWhole ? &revision : nullptr; }
    // Returns the image that was written last, even if it is incomplete.
    const std::vector<std::uint8_t>& Image() const { return image; }

    // Replaces the firmware in the memory. If `newRevision` is invalid, the old version number remains.
    void Install(std::vector<std::uint8_t> newImage, std::span<const std::uint8_t> newRevision);

    Voxa::Bytes ManufacturerData() const;
    // Carries out a packet from the app, and returns what the hub does next. Throws `InvalidMessage` for an unknown
    // packet.
    Next Receive(std::span<const std::uint8_t> packet, const std::function<void(Voxa::Bytes)>& answer);

private:
    void Program(const Voxa::Bytes& payload);

    std::uint8_t hubType;
    Voxa::VoxaRevision revision;
    std::vector<std::uint8_t> image;
    std::uint32_t expected = 0;
    bool isWhole = true;
};

// Creates firmware for simulated hubs only. The image begins with its revision.
std::vector<std::uint8_t> MakeTestImage(const Voxa::VoxaRevision& revision, std::size_t size = 4096);

} // namespace HubSim
