#include "HardwareBlocks.h"

#include "HardwareFamily.h"
#include "devicesdk/ModeNumbers.h"
#include "devicesdk/commands/HubProgramCommands.h"
#include "devicesdk/commands/SensorCommands.h"
#include "engine/core/Clock.h"
#include "engine/services/MotionSensors.h"
#include "foundation/logging/Log.h"
#include "sensors/SensorController.h"
#include "sensors/SensorSources.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.SensorBlocks");

namespace {

using namespace Voxa::VoxaTiltSensorThreeAxis;
using namespace Voxa::VoxaZundraVM;
using VoxaDeviceServiceLocator::ReadyDevices;
using enum Voxa::DevicePort;
using enum Voxa::IOType;

class SensorReporter final : public OperandsValue {
public:
    SensorReporter(ParameterList parameters, const SensorRow& newRow) : OperandsValue(parameters), row(newRow) {}

protected:
    Value Compute(const Operands& read) override {
        auto number = Measure(row, read);
        if (!number && row.Otherwise == WhenUnknown::None)
            return {};
        return number.value_or(0);
    }

private:
    const SensorRow& row;
};

// Reports whether the hub was hit since the program last read this reporter. If the last read was more than 50 ms ago,
// the value is false, so that old hits do not count.
class ImpactEdge final : public OperandsValue {
public:
    ImpactEdge(ParameterList parameters, const SensorRow& newCount) : OperandsValue(parameters), count(newCount) {}

protected:
    Value Compute(const Operands& read) override {
        constexpr std::chrono::milliseconds longest{50};
        auto reading = Measure(count, read);
        if (!reading && !count.Find)
            return false;
        auto now = Engine::Clock::Current().Utc();
        bool isHit = previousValue < reading.value_or(0) && now - timestamp <= longest;
        previousValue = reading.value_or(0);
        timestamp = now;
        return isHit;
    }

private:
    const SensorRow& count;
    float previousValue = 0;
    Engine::UtcTime timestamp{};
};

constexpr SensorRow impactCounts[]{
    {"DrivebaseTiltGetImpactBool",
     nullptr,
     {{VQIOTypeInternalTiltSensorThreeAxis, Voxa::VQTiltSensorThreeAxisMode::Impact}}},
    {"DrivebaseTiltGetImpactBoolAddressablePort",
     OnPortOrIn<InternalAccelerometer>,
     {{VQIOTypeInternalTiltSensorThreeAxis, Voxa::VQTiltSensorThreeAxisMode::Impact}}},
};

template <class Reporter>
void AddReporters(std::span<const SensorRow> rows) {
    for (auto& row : rows)
        BlockImplementations::AddValue(row.TypeName, [&row](auto&, ParameterList parameters) {
            return std::make_shared<Reporter>(parameters, row);
        });
}

// The result of blocks that look for the port of a sensor, if there is no such sensor.
constexpr int UnknownHubPort = 254;

int PortIndexOf(const Voxa::IVoxaDevice& device, int ioType) {
    auto service = device.FindService(static_cast<Voxa::IOType>(ioType), false);
    return service ? static_cast<int>(Voxa::DevicePortFromNumber(service->ConnectInfo().PortID, &device))
                   : UnknownHubPort;
}

Value FindPortOnAnyHub(const Operands& read) {
    for (auto& device : ReadyDevices())
        if (int port = PortIndexOf(*device, read.Int(0)); port != UnknownHubPort)
            return port;
    return UnknownHubPort;
}

// Returns the port of a sensor or motor on the hub with the given address, even if the hub is not ready yet.
Value FindPortOnHub(const Operands& read) {
    auto& addresses = DeviceConnection::Current().DeviceAddressLookup;
    auto device = addresses ? addresses->GetVoxaDeviceForAddress(read.Int(0)) : nullptr;
    return device ? PortIndexOf(*device, read.Int(1)) : UnknownHubPort;
}

// The port only determines the type of sensor or motor. Returns the latest reading of any sensor or motor of that type,
// even if it is on another port or hub.
Value ReadAnything(const Operands& read) {
    auto port = Voxa::DevicePortByIndex(read.Int(0));
    for (auto& device : ReadyDevices())
        if (auto service = VoxaDeviceServiceLocator::GetService(port, *device)) {
            auto reading = SensorController::Instance->LatestReading(service->IoType(), read.Int(1));
            int index = read.Int(2);
            if (!reading || index < 0 || static_cast<std::size_t>(index) >= reading->RawValues.size())
                return -1;
            return reading->RawValues[static_cast<std::size_t>(index)];
        }
    return -1;
}

// Returns whether the color, distance or tilt on a port is known. If not, for example because the port has a motor, the
// reporters in this list return 0 or an old value.
Value IsReporting(const Operands& read) {
    constexpr std::string_view reporters[]{"ColorSensor", "GenericDistanceSensor",
                                           "DrivebaseTiltGetOrientationAddressablePort"};
    auto reporter = reporters[std::clamp<std::size_t>(read.Int(1), 0, std::size(reporters) - 1)];
    auto sensor = std::ranges::find(SensorRows(), reporter, &SensorRow::TypeName)->Find(read);
    return SensorController::Instance->IsReporting(sensor,
                                                   sensor ? ModesReadBy(reporter, sensor->IoType()) : std::set<int>());
}

constexpr SensorRow remoteButton{
    "ButtonSensor", OnPortOrIn<Unknown>, {{VQIOTypeRemoteControlButtonSensor, Voxa::VQButtonSensorMode::KEYA}}};

Value ReadButton(const Operands& read) {
    constexpr int power = 2;
    auto [address, portIndex] = DeviceAddressAndPort::From(read.Int(0));
    if (portIndex != -1)
        return Measure(remoteButton, read).value_or(0);
    auto device = VoxaDeviceServiceLocator::GetDevice(address);
    return device && device->ButtonPressed() ? power : 0;
}

// Converts the tilt of the tablet to a value from -100 to 100, as for a steering wheel. `share` is the percentage of
// gravity along one axis. At 50, the tablet is tilted by 30 degrees, and the value is already 100.
int Steer(float share) {
    return std::clamp(Engine::RoundHalfToEven(2 * share), -100, 100);
}

Engine::Vector3 Gravity() {
    auto pull = Engine::MotionSensors::Current().Acceleration();
    float length = std::hypot(pull.x, pull.y, pull.z);
    return length > 0.00001f ? pull * (1 / length) : Engine::Vector3();
}

Value ReadTurn(const Operands&) {
    auto turn = Engine::MotionSensors::Current().Turn();
    if (!turn)
        return {};
    float positive = *turn - 360 * std::floor(*turn / 360);
    return Engine::RoundHalfToEven(positive) - 180;
}

constexpr ReporterRow reporters[]{
    {"PortWithIOType", FindPortOnAnyHub},
    {"PortWithIOTypeAddressablePort", FindPortOnHub},
    {"ServiceAvailable",
     [](const Operands& read) -> Value {
         auto type = static_cast<Voxa::IOType>(read.Int(0));
         return static_cast<int>(SensorController::Instance->ServicesForIOType(type).size());
     }},
    {"GenericSensorData", ReadAnything},
    {"SensorIsReporting", IsReporting},
    {"ButtonSensor", ReadButton},
    {"AccelerometerX", [](const Operands&) -> Value { return Steer(100 * Gravity().x); }},
    // Adds 50, so that the value is 0 when the tablet is tilted up by 30 degrees. The value is also 0 as long as the
    // device has measured nothing. Otherwise, a vehicle that is steered by tilting would drive off at full speed.
    {"AccelerometerY",
     [](const Operands&) -> Value {
         auto pull = Gravity();
         return pull == Engine::Vector3() ? 0 : Steer(100 * pull.y + 50);
     }},
    {"AccelerometerZ", ReadTurn},
};

// Blocks that change the settings of the tilt sensor in a hub. The settings remain after the program has ended.

void SetImpact(ServiceCommands& sensor, int threshold, int holdOff) {
    ConfigureImpactThresholdHoldOffCommand configure;
    configure.Threshold = threshold;
    configure.HoldOff = holdOff;
    sensor.Send(configure, WhenInterrupted::GoOn);
}

// Converts `sensitivity`, from 0 to 10, to the threshold of the hub. Despite the name, the hub must be hit harder if
// the value is higher.
void SetSensitivity(ServiceCommands& sensor, float sensitivity) {
    double s = Engine::Truncate(std::clamp(sensitivity, 0.0f, 10.0f));
    SetImpact(sensor, Engine::Truncate(4.087 * s + (2.9021 * s * s - 0.2059 * s * s * s) + 2.6154), 30);
}

void SetOrientation(ServiceCommands& sensor, float orientation) {
    ConfigureOrientationCommand configure;
    configure.Orientation = static_cast<VQTiltSensorThreeAxisOrientationConfiguration>(
        Engine::Truncate(std::clamp(orientation, 0.0f, 6.0f)));
    sensor.Send(configure, WhenInterrupted::GoOn);
}

void SetImpactCount(ServiceCommands& sensor, float count) {
    PresetImpactCountCommand preset;
    preset.Count = Engine::Truncate(count);
    sensor.Send(preset, WhenInterrupted::GoOn);
}

const auto hubTilt = OnFirstHub(VQIOTypeInternalTiltSensorThreeAxis);

const HardwareRow hubTiltSettings[]{
    {"DrivebaseTiltConfigureImpact", hubTilt, [](auto& read, auto& to) { SetSensitivity(to, read.Number(0)); }},
    {"DrivebaseTiltConfigureImpactAddressablePort", OnPortOrIn<InternalAccelerometer>,
     [](auto& read, auto& to) { SetSensitivity(to, read.Number(1)); }},
    {"DrivebaseTiltConfigureImpactThresholdHoldOff", hubTilt,
     [](auto& read, auto& to) { SetImpact(to, Engine::Truncate(read.Number(0)), Engine::Truncate(read.Number(1))); }},
    {"DrivebaseTiltConfigureOrientation", hubTilt, [](auto& read, auto& to) { SetOrientation(to, read.Number(0)); }},
    {"DrivebaseTiltConfigureOrientationAddressablePort", OnPortOrIn<InternalOrientationAngleSensor>,
     [](auto& read, auto& to) { SetOrientation(to, read.Number(1)); }},
    {"DrivebaseTiltPresetImpactCount", hubTilt, [](auto& read, auto& to) { SetImpactCount(to, read.Number(0)); }},
    {"DrivebaseTiltPresetImpactCountAddressablePort", OnPortOrIn<InternalAccelerometer>,
     [](auto& read, auto& to) { SetImpactCount(to, read.Number(1)); }},
};

// Blocks that change the mode of a sensor until the program is stopped. They do not wait until the hub has confirmed
// the new mode.

void SetMode(Voxa::IVoxaService& sensor, int mode) {
    auto current = sensor.InputFormat();
    if (!current)
        return; // unknown while the sensor reports several modes at once, or none yet
    Voxa::VoxaInputFormat format{.PortID = sensor.ConnectInfo().PortID,
                                 .Type = sensor.IoType(),
                                 .Mode = mode,
                                 .DeltaInterval = 1,
                                 .Unit = current->Unit,
                                 .NotificationsEnabled = true};
    log.Debug("Sending new input format: ", format);
    SensorController::Instance->ChangeMode(sensor, format);
}

template <int Mode>
void SetModeOfTiltSensors(const Operands&, ExecutionThread&) {
    for (auto& device : ReadyDevices())
        for (auto& service : device->Services())
            if (service->IoType() == VQIOTypeTiltSensor)
                SetMode(*service, Mode);
}

void SetModeOfGlintSensor(const Operands& read, ExecutionThread&) {
    if (auto sensor = OnPort(read); sensor && sensor->IoType() == VQIOTypeGlintSensor)
        SetMode(*sensor, read.Int(1));
}

constexpr InstructionRow modes[]{
    {"TiltSensorSetModeAngle", SetModeOfTiltSensors<Voxa::VQTiltSensorMode::Angle>},
    {"TiltSensorSetModeTilt", SetModeOfTiltSensors<Voxa::VQTiltSensorMode::Tilt>},
    {"SetColorAndDistanceSensorMode", SetModeOfGlintSensor},
};

// Like `Sends`, but the command continues on the hub if the thread is interrupted.
template <class Command, class Fill>
auto Tells(Fill fill) {
    return [fill](const Operands& read, ServiceCommands& to) {
        Command command;
        fill(command, read);
        to.Send(command, WhenInterrupted::GoOn);
    };
}

std::uint8_t LowByte(int value) {
    return static_cast<std::uint8_t>(value);
}

ServicePointer HubProgram(const Operands& read) {
    static const auto find = OnAnyHub(VQIOTypeZundraVM);
    auto program = find(read);
    if (!program)
        log.Debug("Did not find a Zundra VM service");
    return program;
}

const HardwareRow hubPrograms[]{
    {"VMSelectCanvas", HubProgram,
     Tells<SelectCanvasCommand>([](auto& select, auto& read) { select.CanvasId = LowByte(read.Int(0)); })},
    {"VMSetVariable", HubProgram, Tells<SetVariableCommand>([](auto& set, auto& read) {
         set.Address = LowByte(read.Int(0));
         set.Data = Engine::Saturate(100.0 * read.Int(1));
     })},
    {"VMSubscribeToVariable", HubProgram,
     Tells<SubscribeToVariableCommand>([](auto& ask, auto& read) { ask.Address = LowByte(read.Int(0)); })},
    {"VMTriggerStrip", HubProgram,
     Tells<TriggerStripCommand>([](auto& trigger, auto& read) { trigger.StripId = LowByte(read.Int(0)); })},
};

} // namespace

void AddSensorBlocks() {
    AddReporters<SensorReporter>(SensorRows());
    AddReporters<ImpactEdge>(impactCounts);
    AddBlocks(reporters);
    AddBlocks(hubTiltSettings);
    AddBlocks(modes);
    AddBlocks(hubPrograms);
}

} // namespace Programming
