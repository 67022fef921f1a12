#pragma once

#include "Motor.h"
#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

// The models of simulated hubs, and of the motors, lights and sensors that can be attached to them. To add one, extend
// the table in HubModels.cpp or IOModels.cpp.
namespace HubSim {

struct Range {
    float min, max;
};

// The values on which a simulated reading can depend.
struct Situation {
    double time = 0;                            // seconds since the simulation began
    int dataSet = 0;                            // index of the number to read, if the mode has several
    const Motor* motor = nullptr;               // the port's motor, the first motor of a virtual port, or null
    std::span<const std::uint8_t> written = {}; // what a command last wrote to the mode
    double load = 0;                            // the speeds of all motors added up, 1 for full speed
    int batteryLevel = 100;                     // percent
};

using Source = double (*)(const Situation&);
using Format = Voxa::ModeInformationValueFormatType;

enum class Direction { Input = 1, Output = 2, Both = 3 };

struct ModeModel {
    std::string_view name, symbol;
    Format format;
    int dataSets; // number of values in a reading, such as 3 for x, y and z
    Range raw, pct, si;
    Direction direction;
    Source value;
    double seconds = 0; // how long a command to the mode takes, for example to play a sound
};

struct IOModel {
    Voxa::IOType type;
    std::vector<ModeModel> modes;
    std::vector<std::uint16_t> combinations = {}; // modes that can be reported together; one bit for each mode
    double fullSpeed = 0;                         // of a motor, in degrees per second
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

// Returns the model for a type of motor, light or sensor. Throws if there is none.
const IOModel& IOModelOf(Voxa::IOType type);

// Returns the models of all hubs. The first `UsualHubCount` of them are simulated by default, as many as the app
// connects at the same time.
std::span<const HubModel> HubModels();
constexpr std::size_t UsualHubCount = 4;
const HubModel& HubModelOf(const Voxa::DeviceType& type);

} // namespace HubSim
