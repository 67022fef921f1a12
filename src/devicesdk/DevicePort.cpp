/*
 * Translates between port names and a hub's port numbers, and finds motors that can be paired. The
 * functions that take a device go through `FindDevicePortMap`, which picks the newest fitting
 * entry from a fixed table. The result depends on the firmware that the device reports at that
 * moment, so numbers should not be kept across a firmware upgrade. The pairing functions read the
 * permitted ports and motor types from the same entry.
 */
#include "DevicePort.h"

#include "IVoxaDevice.h"

#include <algorithm>

namespace Voxa {

namespace {

// All motors with a rotation sensor, except those that are built into a hub.
std::vector<IOType> PluggableTachoMotors() {
    // A copy, so that the shared list keeps the internal motor.
    std::vector<IOType> motors = IOTypes::TachoMotors;
    std::erase(motors, IOType::VQIOTypeInternalMotorWithTacho);
    return motors;
}

// Built at the first call and never changed afterwards, so pointers to its entries stay valid.
// Building it on demand also means that `IOTypes::TachoMotors` is not read while this file's
// globals are initialized.
const std::vector<DevicePortMap>& PortMaps() {
    using enum DevicePort;
    using enum IOType;
    // Each entry holds the hub type, the oldest firmware, the port numbers, the pairs and the
    // motor types that can be paired. A type may occur several times: on `Hub64`, port A is 55 at
    // first, and 0 from {1, 0, 0, 224} on.
    static const std::vector<DevicePortMap> maps{
        {DeviceType::Hub32, {0, 0, 0, 0}, {{A, 0}, {InternalRGBLight, 17}, {InternalColorSensor, 18}}, {}, {}},
        {DeviceType::Hub33,
         {0, 0, 0, 0},
         {{A, 0}, {B, 1}, {Virtual1, 16}, {InternalRGBLight, 50}, {InternalColorSensor, 63}},
         {{A, B}},
         {VQIOTypeMotorWithTacho, VQIOTypeInternalMotorWithTacho, VQIOTypeGantrixMotorL, VQIOTypeGantrixMotorXL,
          VQIOTypeGantrixAzureAngularMotorM, VQIOTypeGantrixAzureAngularMotorL, VQIOTypeGantrixAzureAngularMotorS}},
        {DeviceType::Hub64,
         {0, 0, 0, 0},
         {{A, 55},
          {B, 56},
          {C, 1},
          {D, 2},
          {InternalRGBLight, 50},
          {Virtual1, 57},
          {InternalAccelerometer, 58},
          {InternalOrientationAngleSensor, 58},
          {InternalCurrentSensor, 59},
          {InternalVoltageSensor, 60}},
         {{A, B}},
         {VQIOTypeInternalMotorWithTacho}},
        {DeviceType::Hub64,
         {1, 0, 0, 224},
         {{A, 0},
          {B, 1},
          {C, 2},
          {D, 3},
          {Virtual1, 16},
          {Virtual2, 17},
          {InternalRGBLight, 50},
          {InternalAccelerometer, 58},
          {InternalOrientationAngleSensor, 58},
          {InternalCurrentSensor, 59},
          {InternalVoltageSensor, 60}},
         {{A, B}},
         {VQIOTypeInternalMotorWithTacho, VQIOTypeMotorWithTacho, VQIOTypeMotor}},
        {DeviceType::Hub65,
         {0, 0, 0, 0},
         {{A, 0},
          {B, 1},
          {InternalRGBLight, 50},
          {Virtual1, 57},
          {InternalCurrentSensor, 59},
          {InternalVoltageSensor, 60}},
         {{A, B}},
         {VQIOTypeTrainMotor, VQIOTypeMotor, VQIOTypeMotorWithTacho}},
        {DeviceType::Hub65,
         {1, 1, 0, 0},
         {{A, 0},
          {B, 1},
          {InternalRGBLight, 50},
          {Virtual1, 16},
          {InternalCurrentSensor, 59},
          {InternalVoltageSensor, 60}},
         {{A, B}},
         {VQIOTypeTrainMotor, VQIOTypeMotor, VQIOTypeMotorWithTacho}},
        {DeviceType::Hub66,
         {0, 0, 0, 0},
         {{A, 0}, {B, 1}, {InternalRGBLight, 52}, {InternalVoltageSensor, 59}},
         {},
         {}},
        {DeviceType::Hub67, {0, 0, 0, 0}, {{A, 0}, {B, 1}, {C, 2}, {D, 3}, {InternalVoltageSensor, 6}}, {}, {}},
        {DeviceType::Hub68, {0, 0, 0, 0}, {{A, 0}, {B, 1}, {C, 2}, {D, 3}, {InternalVoltageSensor, 6}}, {}, {}},
        {DeviceType::Hub128,
         {0, 0, 0, 0},
         {{A, 0},
          {B, 1},
          {C, 2},
          {D, 3},
          {Virtual1, 16},
          {Virtual2, 17},
          {InternalRGBLight, 50},
          {InternalCurrentSensor, 59},
          {InternalVoltageSensor, 60},
          {InternalAccelerometer, 97},
          {InternalOrientationAngleSensor, 99}},
         {{A, B}, {C, D}},
         PluggableTachoMotors()},
        {DeviceType::Hub131,
         {0, 0, 0, 0},
         {{A, 0},
          {B, 1},
          {Virtual1, 16},
          {InternalRGBLight, 49},
          {InternalCurrentSensor, 59},
          {InternalVoltageSensor, 60},
          {InternalGestureSensor, 95},
          {InternalTemperatureSensor, 96},
          {InternalAccelerometer, 97},
          {InternalGyroscopeSensor, 98},
          {InternalOrientationAngleSensor, 99}},
         {{A, B}},
         PluggableTachoMotors()},
    };
    return maps;
}

} // namespace

// Accepts every firmware from `Version` on, so several maps can fit one device and
// `FindDevicePortMap` has to choose. An empty revision means that the version is not known yet,
// and no map is chosen on a guess.
bool DevicePortMap::IsForDevice(const IVoxaDevice* device) const {
    return device && device->Type() == Type && !device->DeviceInfo().FirmwareRevision.IsEmptyRevision() &&
           Version <= device->DeviceInfo().FirmwareRevision;
}

// The first entry with the number wins. On `Hub64`, 58 belongs to two sensors and gives
// `InternalAccelerometer`, so a name does not always survive the way to a number and back.
DevicePort DevicePortMap::DevicePortFromNumber(int portNumber) const {
    for (auto& [port, number] : PortMap)
        if (number == portNumber)
            return port;
    return DevicePort::Unknown;
}

int DevicePortMap::PortNumberFromDevicePort(DevicePort wanted) const {
    for (auto& [port, number] : PortMap)
        if (port == wanted)
            return number;
    return -1;
}

const DevicePortMap* FindDevicePortMap(const IVoxaDevice* device) {
    const DevicePortMap* newest = nullptr;
    // Compares versions, so the order of the table does not matter. A `Hub64` with firmware {1, 0,
    // 0, 224} fits both of its maps and gets the second.
    for (auto& map : PortMaps())
        if (map.IsForDevice(device) && (!newest || map.Version.CompareTo(newest->Version) > 0))
            newest = &map;
    return newest;
}

DevicePort DevicePortByIndex(int portIndex) {
    // The index is the enum's own value, from 0 for `A` to 18 for `InternalGestureSensor`. A port
    // added after the last one needs a new limit here.
    bool exists = portIndex >= 0 && portIndex <= static_cast<int>(DevicePort::InternalGestureSensor);
    return exists ? static_cast<DevicePort>(portIndex) : DevicePort::Unknown;
}

DevicePort DevicePortFromNumber(int portNumber, const IVoxaDevice* device) {
    auto map = FindDevicePortMap(device);
    return map ? map->DevicePortFromNumber(portNumber) : DevicePort::Unknown;
}

int PortNumber(DevicePort port, const IVoxaDevice* device) {
    auto map = FindDevicePortMap(device);
    return map ? map->PortNumberFromDevicePort(port) : -1;
}

// False also for hubs that have a map without candidates, such as `Hub32`.
bool IsCapableOfVirtualPairing(const IVoxaDevice* device) {
    auto map = FindDevicePortMap(device);
    return map && !map->ValidVirtualCandidates.empty();
}

bool IsValidVirtualCandidateTypeForHub(const IVoxaDevice* device, IOType ioType) {
    auto map = FindDevicePortMap(device);
    return map && IOTypes::Contains(map->ValidVirtualCandidates, ioType);
}

std::optional<std::pair<int, int>> GetPotentialVirtualPair(const IVoxaDevice* device, const IVoxaService& service) {
    // Also rules out a null device and a missing map, so `map` and `device` can be used below
    // without another check.
    if (!IsValidVirtualCandidateTypeForHub(device, service.IoType()))
        return std::nullopt;
    auto map = FindDevicePortMap(device);
    int port = service.ConnectInfo().PortID;
    // On a `Hub128`, a motor on port 3 is not part of {A, B}, which is 0 and 1, but of {C, D},
    // which is 2 and 3. The partner is then looked up on port 2.
    for (auto& pair : map->ValidVirtualPairs) {
        std::pair numbers(map->PortNumberFromDevicePort(pair.Port1), map->PortNumberFromDevicePort(pair.Port2));
        if (port != numbers.first && port != numbers.second)
            continue;
        auto partner = device->FindService(port == numbers.first ? numbers.second : numbers.first);
        // Two different motor types are not paired, even if each is a candidate. The numbers come
        // back in the order of the table, so the first one is not necessarily the port of
        // `service`.
        if (partner && partner->IoType() == service.IoType())
            return numbers;
    }
    return std::nullopt;
}

} // namespace Voxa
