#include "VoxaVirtualServiceManager.h"

#include "devicesdk/DevicePort.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <set>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.VoxaVirtualServiceManager");

VoxaVirtualServiceManager::VoxaVirtualServiceManager(IVoxaDevice& newDevice) : device(newDevice) {
    std::set<std::pair<int, int>> newPairs;
    for (auto& service : device.Services()) {
        auto& info = service->ConnectInfo();
        if (info.VirtualConnection)
            TryAddMappedVirtualPortPair(info.PortID, {info.PortID1, info.PortID2});
        else if (auto pair = FindNewPair(*service))
            newPairs.insert(*pair);
    }
    for (auto [first, second] : newPairs)
        device.SetupVirtualMotorPair(first, second);
    services = device.OnServiceConnectionChanged.Connect([this](IVoxaDevice&, IVoxaService& service, bool connected) {
        if (!connected)
            return;
        if (auto pair = FindNewPair(service))
            device.SetupVirtualMotorPair(pair->first, pair->second);
    });
}

// Looks for a motor that the hub can pair with this service now. Returns the ports of both, the lower number first.
std::optional<std::pair<int, int>> VoxaVirtualServiceManager::FindNewPair(const IVoxaService& service) const {
    int port = service.ConnectInfo().PortID;
    bool isPaired = std::ranges::any_of(device.Services(), [&](auto& other) {
        auto& info = other->ConnectInfo();
        return info.VirtualConnection && (info.PortID == port || info.PortID1 == port || info.PortID2 == port);
    });
    if (isPaired || !IOTypes::Contains(IOTypes::AllMotors, service.IoType()))
        return std::nullopt;
    auto pair = GetPotentialVirtualPair(&device, service);
    if (pair)
        // The braces make `minmax` return copies. References would point to the values that this assignment overwrites.
        pair = std::minmax({pair->first, pair->second});
    return pair;
}

int VoxaVirtualServiceManager::ExpectedVirtualPortForPortPair(std::pair<int, int> ports) const {
    auto map = FindDevicePortMap(&device);
    if (!map)
        return -1;
    // Programs use a fixed virtual port for each possible pair of ports: the first one for the first pair, and so on.
    std::vector<int> virtualPorts;
    for (auto& [label, number] : map->PortMap)
        if (label >= DevicePort::Virtual1 && label <= DevicePort::Virtual6)
            virtualPorts.push_back(number);
    auto& pairs = map->ValidVirtualPairs;
    for (std::size_t i = 0; i < std::min(pairs.size(), virtualPorts.size()); ++i)
        if (map->PortNumberFromDevicePort(pairs[i].Port1) == ports.first &&
            map->PortNumberFromDevicePort(pairs[i].Port2) == ports.second)
            return virtualPorts[i];
    log.Warn("Could not find valid virtual pair index (portPair=", ports.first, ",", ports.second,
             " ) - could be old hub FW (", device.SystemType(), ",", device.SystemDeviceNumber(),
             ") FW=", device.DeviceInfo().FirmwareRevision);
    return -1;
}

int VoxaVirtualServiceManager::ActualConnectedVirtualPortForExpectedVirtualPort(int expectedVirtualPort) const {
    if (device.Type() == DeviceType::Hub64)
        return expectedVirtualPort; // this type of hub always uses the port that programs expect
    auto found = std::ranges::find(mappings, expectedVirtualPort, &VirtualMapping::ExpectedVirtualPort);
    return found == mappings.end() ? -1 : found->ActualVirtualPort;
}

void VoxaVirtualServiceManager::TryAddMappedVirtualPortPair(int virtualPort, std::pair<int, int> ports) {
    TryRemoveMappedVirtualPortPair(virtualPort);
    mappings.push_back({ExpectedVirtualPortForPortPair(ports), virtualPort});
}

void VoxaVirtualServiceManager::TryRemoveMappedVirtualPortPair(int virtualPort) {
    std::erase_if(mappings, [&](auto& mapping) { return mapping.ActualVirtualPort == virtualPort; });
}

} // namespace Voxa
