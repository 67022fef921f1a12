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

// The ports as programs name them. Which number a hub gives to each depends on its type and firmware.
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
    VoxaRevision Version; // the lowest firmware that it applies to
    std::vector<std::pair<DevicePort, int>> PortMap;
    std::vector<VirtualPortPair> ValidVirtualPairs;
    std::vector<IOType> ValidVirtualCandidates;

    bool IsForDevice(const IVoxaDevice* device) const;
    DevicePort DevicePortFromNumber(int portNumber) const;
    int PortNumberFromDevicePort(DevicePort port) const; // -1 for none
};

// For no hub, and for one whose firmware is not known yet, there is no map; all answers are then empty.
const DevicePortMap* FindDevicePortMap(const IVoxaDevice* device);

DevicePort DevicePortByIndex(int portIndex);
DevicePort DevicePortFromNumber(int portNumber, const IVoxaDevice* device);
int PortNumber(DevicePort port, const IVoxaDevice* device); // -1 for none

// Whether the hub can drive two motors as one, and which ports the service could be joined over.
bool IsCapableOfVirtualPairing(const IVoxaDevice* device);
bool IsValidVirtualCandidateTypeForHub(const IVoxaDevice* device, IOType ioType);
std::optional<std::pair<int, int>> GetPotentialVirtualPair(const IVoxaDevice* device, const IVoxaService& service);

} // namespace Voxa
