/*
 * Maps an IO type to the fixed description of its service: names, default input format and kind of
 * output. One table holds all of this, so supporting a further type mostly means adding an entry.
 * `ServiceKindOf` searches the table from the top and falls back to a plain description, so
 * callers get a usable result for any type. `IVoxaService::Output` answers from the same table.
 */
#include "ServiceKinds.h"

#include "devicesdk/ModeNumbers.h"

namespace Voxa {

namespace {

using enum IOType;
using Output = ServiceOutput;

// An entry with only one description uses it for pairs as well, because `paired` defaults to
// `kind`. Only entries whose pairs need other names, such as the tacho motors, give a second one.
struct Entry {
    std::initializer_list<IOType> types;
    ServiceKind kind;
    ServiceKind paired = kind; // used instead of `kind` for two motors that the hub drives as one
};

// `InitialModes` is a span and owns nothing, so these arrays must live as long as the table. At
// namespace scope they do.
constexpr int StatusAndVariable[]{VoxaZundraVMMode::Status, VoxaZundraVMMode::Variable}, Events[]{0};

// Describes the service for each type of motor, sensor or light. If several entries contain a type, the first one
// counts.
const Entry Entries[]{
    {IOTypes::PowerOnlyMotors, {"VoxaMotor", "Motor", {.Notifications = false}, Output::Motor}},
    {{VQIOTypeMotorWithTacho, VQIOTypeInternalMotorWithTacho},
     {"VoxaSingleMotorWithTacho", "Single Motor With Tacho", {}, Output::MotorWithTacho},
     {"VoxaDualMotorWithTacho", "Virtual Motor With Tacho", {}, Output::MotorWithTacho}},
    {IOTypes::TachoMotors,
     {"VoxaSingleGantrixMotor", "Gantrix Tacho Motor", {}, Output::GantrixMotor},
     {"VoxaDualGantrixMotor", "Dual Gantrix Tacho Motor", {}, Output::GantrixMotor}},

    {{VQIOTypeVoltage}, {"VoxaVoltageSensor", "Voltage Sensor", {.Delta = 30}}},
    {{VQIOTypeCurrent}, {"VoxaCurrentSensor", "Current Sensor", {.Delta = 30}}},
    {{VQIOTypeTiltSensor}, {"VoxaTiltSensor", "Tilt Sensor", {.KnownModes = 3}}},
    {{VQIOTypeMotionSensor}, {"VoxaMotionSensor", "Motion Sensor", {.KnownModes = 2}}},
    {{VQIOTypeGlintSensor}, {"VoxaGlintSensor", "Glint Sensor", {.Mode = VQGlintSensorMode::Spec1}, Output::RGBLight}},
    {{VQIOTypeInternalTiltSensorThreeAxis}, {"VoxaTiltSensorThreeAxis", "Tilt Sensor Three Axis", {.KnownModes = 5}}},
    {{VQIOTypePebbixTrainColorSensor}, {"VoxaColorSensor", "Color Sensor"}},
    {{VQIOTypeMoveSensor}, {"VoxaMoveSensor", "Move Sensor"}},
    {{VQIOTypeRemoteControlButtonSensor}, {"VoxaButtonSensor", "Button Sensor", {.Mode = 1}}},
    {{VQIOTypeGantrixThreeAxisGestureSensor}, {"VoxaGantrix3AxisGestureSensor", "Gantrix Three Axis Gesture Sensor"}},
    {{VQIOTypeGantrix3AxisAccelerometer}, {"VoxaGantrix3AxisAccelerationSensor", "Gantrix 3-Axis Accelerometer"}},
    {{VQIOTypeGantrix3AxisGyroSensor}, {"VoxaGantrix3AxisGyroSensor", "Gantrix 3-Axis Gyro Sensor"}},
    {{VQIOTypeGantrix3AxisOrientationSensor},
     {"VoxaGantrix3AxisOrientationSensor", "Gantrix 3-Axis Orientation Sensor"}},
    {{VQIOTypeGantrixTemperatureSensor}, {"VoxaGantrixTemperatureSensor", "Gantrix Temperatur Sensor"}},
    {{VQIOTypeGantrixColorSensor}, {"VoxaGantrixColorSensor", "Gantrix Color Sensor"}},
    {{VQIOTypeGantrixDistanceSensor},
     {"VoxaGantrixDistanceSensor", "Gantrix Distance Sensor", {}, Output::SingleColorLight}},
    {{VQIOTypeGantrixForceSensor}, {"VoxaGantrixForceSensor", "Gantrix Force Sensor"}},

    {{VQIOTypeLight}, {"VoxaSingleColorLight", "Light", {}, Output::SingleColorLight}},
    {{VQIOTypeRGBLight}, {"VoxaRGBLight", "RGB Light", {}, Output::RGBLight}},
    {{VQIOTypeChargingLight}, {"VoxaChargingLight", "Charging Light", {}, Output::RGBLight}},
    {{VQIOTypeZintleLEDMatrix}, {"VoxaLEDMatrix", "LEDMatrix", {}, Output::LEDMatrix}},
    {{VQIOTypeSoundPlayer}, {"VoxaSoundPlayer", "Sound Player"}},
    {{VQIOTypePiezoTone}, {"VoxaPiezoTonePlayer", "Piezo Tone Player"}},

    {{VQIOTypeZundraVM}, {"VoxaZundraVM", "ZundraVM", {.InitialModes = StatusAndVariable}, Output::VM}},
    {{VQIOTypeORRINGameEngine}, {"VoxaORRINGameEngine", "ORRIN Game Engine", {.Mode = 1, .KnownModes = 3}}},
    {{VQIOTypeORRINFriendship},
     {"VoxaORRINFriendship", "ORRIN Friendship Service", {.KnownModes = 1, .InitialModes = Events}}},
};

} // namespace

// Returns a reference into static data, so it stays valid for as long as the program runs
// normally. For example, `VQIOTypeMotorWithTacho` gives "VoxaSingleMotorWithTacho", or
// "VoxaDualMotorWithTacho" with a virtual connection.
const ServiceKind& ServiceKindOf(IOType type, bool virtualConnection) {
    for (auto& entry : Entries)
        for (auto known : entry.types)
            if (known == type)
                return virtualConnection ? entry.paired : entry.kind;
    // Types that are not in the table get the member defaults: class name "VoxaService", mode 0,
    // delta 1, notifications on and no output.
    static const ServiceKind plain;
    return plain;
}

// The output does not follow from whether the type is a sensor. A Glint sensor, for example,
// reports `RGBLight`, and a Gantrix distance sensor reports `SingleColorLight`.
ServiceOutput IVoxaService::Output() const {
    return ServiceKindOf(IoType(), ConnectInfo().VirtualConnection).Output;
}

} // namespace Voxa
