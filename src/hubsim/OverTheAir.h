#pragma once

#include "Bootloader.h"
#include "blebridge/Radio.h"

namespace HubSim {

// Simulates how a hub downloads new firmware (an image) over the air. The hub requests the image block by block.
class OverTheAir {
public:
    using Tell = std::function<void(const Ble::Characteristic&, Voxa::Bytes)>;

    OverTheAir(Bootloader& newFlash, Tell newTell) : flash(newFlash), tell(std::move(newTell)) {}

    static bool Has(const Ble::Characteristic& characteristic);
    void Receive(const Ble::Characteristic& characteristic, std::span<const std::uint8_t> packet, double now);
    // Requests a block again if it does not arrive. Returns true when the hub restarts with a new image.
    bool Update(double now);
    // Aborts the download. An image that the hub has already accepted is still installed.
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
    double askedAt = 0, restartAt = 0; // `restartAt` is 0 if no restart is planned
};

// Creates firmware for simulated hubs that are upgraded over the air.
std::vector<std::uint8_t> MakeOverTheAirImage(const Voxa::VoxaRevision& revision, std::size_t size = 4096);

} // namespace HubSim
