#pragma once

#include "qbe/hardware/VoxaDeviceServiceLocator.h"
#include "qbe/model/OperatorValues.h"

#include <set>

// Defines which values the reporters for sensors read: the type of sensor, its mode, and the index of the value in that
// mode.
namespace Programming {

// One value that a type of sensor reports. Most sensors report only one mode at a time. If a program reads several
// modes of such a sensor, only the default mode has values.
struct SensorSource {
    Voxa::IOType Type;
    int Mode = 0;
    std::size_t Index = 0;
    std::vector<float> Voxa::VoxaValue::*Values = &Voxa::VoxaValue::RawValues;
    bool IsNegated = false;
};

enum class WhenUnknown { Zero, None };

struct SensorRow {
    const char* TypeName;
    ServicePointer (*Find)(const Operands& read); // finds the sensor; if null, the latest reading from any hub is used
    // Contains one `SensorSource` for each supported type of sensor. If the second parameter of the block selects an
    // axis, contains one `SensorSource` for each axis instead.
    std::initializer_list<SensorSource> Sources;
    WhenUnknown Otherwise = WhenUnknown::Zero;
    float (*Convert)(float) = nullptr;
};

std::span<const SensorRow> SensorRows();

// Returns the current value of the reporter, or nothing if there is no reading.
std::optional<float> Measure(const SensorRow& row, const Operands& read);

std::set<int> ModesReadBy(std::string_view typeName, Voxa::IOType type);

// Finds the service on the port that the first parameter names. If the parameter names a hub without a port, finds the
// service on the port `HubItself`.
template <Voxa::DevicePort HubItself>
ServicePointer OnPortOrIn(const Operands& read) {
    return VoxaDeviceServiceLocator::GetService(read.Int(0), HubItself);
}

} // namespace Programming
