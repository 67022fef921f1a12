#pragma once

#include "devicesdk/protocol/DeviceType.h"
#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/VoxaRevision.h"

#include <optional>
#include <utility>
#include <vector>

namespace Voxa {

class IVoxaDevice;
class IVoxaService;

// The ports by the names that programs use. The port numbers in hub messages depend on the hub's type and firmware.
enum class DevicePort {
    Unknown = -1,
    A,
    B,
    C,
    D,
    Virtual1,
    Virtual2,
    Virtual3,
    Virtual4,
    Virtual5,
    Virtual6,
    InternalRGBLight,
    InternalColorSensor,
    InternalAccelerometer,
    InternalOrientationAngleSensor,
    InternalCurrentSensor,
    InternalVoltageSensor,
    InternalTemperatureSensor,
    InternalGyroscopeSensor,
    InternalGestureSensor
};

struct VirtualPortPair {
    DevicePort Port1, Port2;
};

struct DevicePortMap {
    DeviceType Type;
    VoxaRevision Version; // oldest firmware that uses these port numbers
    std::vector<std::pair<DevicePort, int>> PortMap;
    std::vector<VirtualPortPair> ValidVirtualPairs;
    std::vector<IOType> ValidVirtualCandidates;

    bool IsForDevice(const IVoxaDevice* device) const;
    DevicePort DevicePortFromNumber(int portNumber) const;
    int PortNumberFromDevicePort(DevicePort port) const; // -1 if unknown
};

// Returns the port map for the hub's type and firmware. Returns null for a null device, for a type of hub without a
// map, and while the firmware version is not known yet. The other functions that take a device then return `Unknown`,
// -1, false or an empty value.
const DevicePortMap* FindDevicePortMap(const IVoxaDevice* device);

DevicePort DevicePortByIndex(int portIndex);
DevicePort DevicePortFromNumber(int portNumber, const IVoxaDevice* device);
int PortNumber(DevicePort port, const IVoxaDevice* device); // -1 if unknown

// Some hubs can drive two motors of the same type as one, on a virtual port. `GetPotentialVirtualPair` returns the port
// numbers of `service` and of the motor with which it can be paired, if there is one.
bool IsCapableOfVirtualPairing(const IVoxaDevice* device);
bool IsValidVirtualCandidateTypeForHub(const IVoxaDevice* device, IOType ioType);
std::optional<std::pair<int, int>> GetPotentialVirtualPair(const IVoxaDevice* device, const IVoxaService& service);

} // namespace Voxa
