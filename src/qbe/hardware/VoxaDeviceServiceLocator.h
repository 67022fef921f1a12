#pragma once

#include "DeviceConnection.h"
#include "devicesdk/DevicePort.h"
#include "engine/core/Numbers.h"

namespace Programming {

using ServicePointer = std::shared_ptr<Voxa::IVoxaService>;

// Where a block works, in one number: 203 is port D of the hub with address 2, -101 the inside of the hub with address
// 1. Addresses count from 0.
struct DeviceAddressAndPort {
    int Address, PortIndex; // -1 for the hub itself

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

// What programs mean by addresses and ports, as the hubs are now. All give none for what is not there.
namespace VoxaDeviceServiceLocator {

// Ready for use, in the order in which blocks without an address search them: that in which they were connected, so
// that another one changes nothing for a program that runs.
Voxa::IVoxaDeviceManager::DeviceList ReadyDevices();
// Where one hub is allowed at a time, it has every address.
std::shared_ptr<Voxa::IVoxaDevice> GetDevice(int voxaDeviceAddress);

// A hub numbers its pairs of motors as they come: `Virtual1` is A with B whatever else is joined.
ServicePointer GetService(Voxa::DevicePort port, const Voxa::IVoxaDevice& device);
Voxa::DevicePort PortOf(const Voxa::IVoxaService& service);
// The first on one of these ports; a hub is searched before the next one.
ServicePointer FindTachoMotor(std::span<const Voxa::DevicePort> ports);

// `hubItself` is the port that is meant by the inside of a hub.
ServicePointer GetService(int combinedDeviceAddressAndPortValue,
                          Voxa::DevicePort hubItself = Voxa::DevicePort::Unknown);

} // namespace VoxaDeviceServiceLocator

} // namespace Programming
