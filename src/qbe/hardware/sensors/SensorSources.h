#pragma once

#include "qbe/hardware/VoxaDeviceServiceLocator.h"
#include "qbe/model/OperatorValues.h"

#include <set>

// Where reporters find their number: in which sensor, in which of its modes, and at which place among its values.
namespace Programming {

// Most sensors tell one mode at a time. Of several that a program reads, only the usual one is known then.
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
    ServicePointer (*Find)(const Operands& read); // none for the newest reading of any hub
    // One for each type of sensor that will do. Where the second input names an axis: for x, y and z.
    std::initializer_list<SensorSource> Sources;
    WhenUnknown Otherwise = WhenUnknown::Zero;
    float (*Convert)(float) = nullptr;
};

std::span<const SensorRow> SensorRows();

// What the reporter says now, or nothing.
std::optional<float> Measure(const SensorRow& row, const Operands& read);

std::set<int> ModesReadBy(std::string_view typeName, Voxa::IOType type);

// The port that the first input names; `HubItself` is the one that is meant by the inside of a hub.
template <Voxa::DevicePort HubItself>
ServicePointer OnPortOrIn(const Operands& read) {
    return VoxaDeviceServiceLocator::GetService(read.Int(0), HubItself);
}

} // namespace Programming
