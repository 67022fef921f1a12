#pragma once

#include "devicesdk/protocol/BootloaderMessages.h"

#include <functional>
#include <optional>

namespace HubSim {

// A hub's flash memory, and what runs in the hub while that is written: it counts and sums up the image that it is
// sent.
class Bootloader {
public:
    enum class Next { Stay, StartApp, SwitchOff };

    // The type as hubs advertise it.
    Bootloader(std::uint8_t newHubType, Voxa::VoxaRevision newFirmware)
        : hubType(newHubType), revision(std::move(newFirmware)) {}

    // None once the memory was erased, until it holds a whole image.
    const Voxa::VoxaRevision* Firmware() const { return isWhole ? &revision : nullptr; }
    // What was written last.
    const std::vector<std::uint8_t>& Image() const { return image; }

    // A revision that is none leaves the old one.
    void Install(std::vector<std::uint8_t> newImage, std::span<const std::uint8_t> newRevision);

    Voxa::Bytes ManufacturerData() const;
    // Fails with `InvalidMessage` for what it does not know.
    Next Receive(std::span<const std::uint8_t> packet, const std::function<void(Voxa::Bytes)>& answer);

private:
    void Program(const Voxa::Bytes& payload);

    std::uint8_t hubType;
    Voxa::VoxaRevision revision;
    std::vector<std::uint8_t> image;
    std::uint32_t expected = 0;
    bool isWhole = true;
};

// Firmware for simulated hubs only. It begins with its revision.
std::vector<std::uint8_t> MakeTestImage(const Voxa::VoxaRevision& revision, std::size_t size = 4096);

} // namespace HubSim
