#include "VoxaDeviceServiceLocator.h"

#include "devicesdk/IVoxaVirtualServiceManager.h"

namespace Programming::VoxaDeviceServiceLocator {

using Voxa::DevicePort;

namespace {

using enum DevicePort;

constexpr DevicePort virtualPorts[]{Virtual1, Virtual2, Virtual3, Virtual4, Virtual5, Virtual6};

// Returns the port number that the hub uses, or -1 if it does not have this port.
int ActualPortNumber(DevicePort port, const Voxa::IVoxaDevice& device) {
    int number = PortNumber(port, &device);
    auto pairs = port >= Virtual1 && port <= Virtual6 ? device.VirtualServiceManger() : nullptr;
    return number >= 0 && pairs ? pairs->ActualConnectedVirtualPortForExpectedVirtualPort(number) : number;
}

} // namespace

Voxa::IVoxaDeviceManager::DeviceList ReadyDevices() {
    auto& manager = DeviceConnection::Current().DeviceManager;
    return manager ? manager->ReadyDevices() : Voxa::IVoxaDeviceManager::DeviceList();
}

std::shared_ptr<Voxa::IVoxaDevice> GetDevice(int voxaDeviceAddress) {
    auto& addresses = DeviceConnection::Current().DeviceAddressLookup;
    if (addresses && addresses->GetMaxAllowedDevices() > 1) {
        auto device = addresses->GetVoxaDeviceForAddress(voxaDeviceAddress);
        return device && device->IsReady() ? device : nullptr;
    }
    auto devices = ReadyDevices();
    return devices.empty() ? nullptr : devices.front();
}

ServicePointer GetService(DevicePort port, const Voxa::IVoxaDevice& device) {
    int number = ActualPortNumber(port, device);
    return number < 0 ? nullptr : device.FindService(number);
}

DevicePort PortOf(const Voxa::IVoxaService& service) {
    auto& info = service.ConnectInfo();
    if (!info.VirtualConnection)
        return DevicePortFromNumber(info.PortID, &service.Device());
    for (auto port : virtualPorts)
        if (ActualPortNumber(port, service.Device()) == info.PortID)
            return port;
    return Unknown;
}

ServicePointer FindTachoMotor(std::span<const DevicePort> ports) {
    for (auto& device : ReadyDevices())
        for (auto port : ports)
            if (auto service = GetService(port, *device); service && service->IsTachoMotor())
                return service;
    return nullptr;
}

ServicePointer GetService(int combinedDeviceAddressAndPortValue, DevicePort hubItself) {
    auto [address, portIndex] = DeviceAddressAndPort::From(combinedDeviceAddressAndPortValue);
    auto device = GetDevice(address);
    auto port = portIndex == -1 ? hubItself : Voxa::DevicePortByIndex(portIndex);
    return device ? GetService(port, *device) : nullptr;
}

} // namespace Programming::VoxaDeviceServiceLocator
