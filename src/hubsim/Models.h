#pragma once

#include "Motor.h"
#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// What there is to simulate. A new kind of hub, or of thing to attach to one, is one more entry in the tables of
// HubModels.cpp or IOModels.cpp.
namespace HubSim {

struct Range {
    float min, max;
};

// What a reading depends on.
struct Situation {
    double time = 0; // seconds since the simulation began
    int dataSet = 0;
    const Motor* motor = nullptr;               // of the port, if it has one
    std::span<const std::uint8_t> written = {}; // what a command last wrote to the mode
    double load = 0;                            // how many motors run, counted by their speed
    int batteryLevel = 100;                     // percent
};

using Source = double (*)(const Situation&);
using Format = Voxa::ModeInformationValueFormatType;

enum class Direction { Input = 1, Output = 2, Both = 3 };

struct ModeModel {
    std::string_view name, symbol;
    Format format;
    int dataSets;
    Range raw, pct, si;
    Direction direction;
    Source value;
    double seconds = 0; // that a command to the mode takes, such as a sound
};

struct IOModel {
    Voxa::IOType type;
    std::vector<ModeModel> modes;
    std::vector<std::uint16_t> combinations = {}; // one bit for each mode
    double fullSpeed = 0;                         // of a motor, in degrees a second
};

struct HubModel {
    Voxa::DeviceType type;
    std::string name;
    Voxa::VoxaRevision firmware;
    struct Attached {
        int port;
        Voxa::IOType type;
    };
    std::vector<Attached> attached;
    int firstVirtualPort = 16;
};

// Fails for a type that nobody has described yet.
const IOModel& IOModelOf(Voxa::IOType type);

// Every type of hub; the first four are around when nobody says otherwise, as many as the app connects at once.
std::span<const HubModel> HubModels();
constexpr std::size_t UsualHubCount = 4;
// The first of that type.
const HubModel& HubModelOf(const Voxa::DeviceType& type);

} // namespace HubSim
