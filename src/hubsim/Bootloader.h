#pragma once

#include "devicesdk/protocol/Bytes.h"

#include <cstdint>
#include <functional>

namespace HubSim {

// What runs in a hub while it takes new firmware: it counts and sums up the image that it is sent.
class Bootloader {
public:
    enum class Next { Stay, StartApp, SwitchOff };

    // The type as hubs advertise it.
    explicit Bootloader(std::uint8_t newHubType) : hubType(newHubType) {}

    Voxa::Bytes ManufacturerData() const;
    // Fails with `InvalidMessage` for what it does not know.
    Next Receive(std::span<const std::uint8_t> packet, const std::function<void(Voxa::Bytes)>& answer);

private:
    std::uint8_t hubType;
    std::uint32_t expected = 0, received = 0;
    std::uint8_t checksum = 0;
};

} // namespace HubSim
