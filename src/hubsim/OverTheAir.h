#pragma once

#include "Bootloader.h"
#include "blebridge/Radio.h"

namespace HubSim {

// The hub's side of an over-the-air download: it asks for an image block by block.
class OverTheAir {
public:
    using Tell = std::function<void(const Ble::Characteristic&, Voxa::Bytes)>;

    OverTheAir(Bootloader& newFlash, Tell newTell) : flash(newFlash), tell(std::move(newTell)) {}

    static bool Has(const Ble::Characteristic& characteristic);
    void Receive(const Ble::Characteristic& characteristic, std::span<const std::uint8_t> packet, double now);
    // Asks again for a block that does not come. Answers whether the hub restarts now, into a new image.
    bool Update(double now);
    // What it has accepted it starts all the same.
    void Disconnect() {
        if (restartAt == 0)
            *this = OverTheAir(flash, std::move(tell));
    }
    OverTheAir& operator=(OverTheAir&& other) noexcept;

private:
    void Command(std::uint8_t command, double now);
    void Take(std::span<const std::uint8_t> packet, double now);
    void Ask(double now);

    Bootloader& flash;
    Tell tell;
    std::vector<std::uint8_t> image;
    Voxa::Bytes version;
    std::uint32_t length = 0;
    bool isReceiving = false;
    double askedAt = 0, restartAt = 0; // 0 for not at all
};

// Firmware for simulated hubs that take it over the air.
std::vector<std::uint8_t> MakeOverTheAirImage(const Voxa::VoxaRevision& revision, std::size_t size = 4096);

} // namespace HubSim
