#pragma once

#include "DeviceConnection.h"
#include "devicesdk/DevicePort.h"
#include "engine/core/Numbers.h"

namespace Programming {

using ServicePointer = std::shared_ptr<Voxa::IVoxaService>;

// A hub and a port as one number: 203 is port D of the hub with address 2, and -101 is the hub with address 1 itself.
// Addresses start at 0.
struct DeviceAddressAndPort {
    int Address;
    int PortIndex; // -1 for the hub itself

    static constexpr int ADDRESS_ENCODE_OFFSET = 100;

    static constexpr DeviceAddressAndPort From(int value) {
        int address = value / ADDRESS_ENCODE_OFFSET;
        return {address < 0 ? -address : address, value % ADDRESS_ENCODE_OFFSET};
    }
    int Combined() const {
        double hub = static_cast<double>(ADDRESS_ENCODE_OFFSET) * Address;
        return Engine::Saturate(PortIndex == -1 ? PortIndex - hub : PortIndex + hub);
    }
};

// Finds the hubs and services that programs name by address and port. The functions return null if there is no such hub
// or service.
namespace VoxaDeviceServiceLocator {

// Returns the hubs that are ready for use; the one that has been ready for longest comes first. Most blocks without an
// address use the first suitable hub, so another hub that connects later does not affect a running program.
Voxa::IVoxaDeviceManager::DeviceList ReadyDevices();
// Returns the hub with this address. If only one hub is allowed at a time, every address means this hub.
std::shared_ptr<Voxa::IVoxaDevice> GetDevice(int voxaDeviceAddress);

// Returns the service on this port. `Virtual1` always means the motor pair on ports A and B, even if the hub itself
// numbers pairs in the order in which they are connected.
ServicePointer GetService(Voxa::DevicePort port, const Voxa::IVoxaDevice& device);
Voxa::DevicePort PortOf(const Voxa::IVoxaService& service);
// Returns the first motor with a rotation sensor on one of these ports. Checks all ports of a hub before the next hub.
ServicePointer FindTachoMotor(std::span<const Voxa::DevicePort> ports);

// Returns the service on the port that a program names with a `DeviceAddressAndPort` number. If the number names a hub
// without a port, returns the service on the port `hubItself`.
ServicePointer GetService(int combinedDeviceAddressAndPortValue,
                          Voxa::DevicePort hubItself = Voxa::DevicePort::Unknown);

} // namespace VoxaDeviceServiceLocator

} // namespace Programming
