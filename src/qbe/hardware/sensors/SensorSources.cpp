/*
 * Computes the values of sensor reporters from one table. `Measure` finds the sensor for a row,
 * chooses the source that fits the type of the sensor and the selected axis, asks
 * `SensorController` for the latest reading in that mode, and takes a single number from it,
 * negated or converted if the table says so. If a step finds nothing, there is no result.
 * `ModesReadBy` uses the same table, so the modes it names match those that `Measure` asks for.
 */
#include "SensorSources.h"

#include "SensorController.h"
#include "devicesdk/ModeNumbers.h"

namespace Programming {

namespace {

using enum Voxa::DevicePort;
using enum Voxa::IOType;
using enum WhenUnknown;
namespace HubTilt = Voxa::VQTiltSensorThreeAxisMode;
// One reading in this mode has several values: the table uses index 0 for color, 1 for distance
// and 3 for reflection. Reporters for all three can therefore share the mode.
constexpr int Special = Voxa::VQGlintSensorMode::Spec1;

constexpr auto SI = &Voxa::VoxaValue::SIValues;
constexpr auto Raw = &Voxa::VoxaValue::RawValues;

// Makes `Measure` ask for a type instead of a service. It takes the type from the first source, so
// sources of a second type in such a row would have no effect.
constexpr ServicePointer (*AnyHub)(const Operands&) = nullptr;
constexpr auto OnPort = OnPortOrIn<Unknown>;

// Finds the tilt sensor in a hub. The first parameter is the address of the hub, without a port.
ServicePointer HubTiltSensor(const Operands& read) {
    auto device = VoxaDeviceServiceLocator::GetDevice(read.Int(0));
    return device ? device->FindService(VQIOTypeInternalTiltSensorThreeAxis, false) : nullptr;
}

// Converts the color number of a sensor to that of programs. Sensors use -1 for no color and 0 for black, programs
// use 0 and 1. The other numbers are the same.
float ColorCode(float color) {
    // For example, -1 becomes 0, 0 becomes 1, and 9 stays 9.
    return color < 1 ? color + 1 : color;
}

float Hundredth(float value) {
    return value / 100;
}

constexpr SensorSource motionDistance{VQIOTypeMotionSensor, Voxa::VQMotionSensorMode::Detect, 0, SI};
constexpr SensorSource current{VQIOTypeCurrent, 0, 0, SI}, voltage{VQIOTypeVoltage, 0, 0, SI};
constexpr SensorSource tiltX{VQIOTypeTiltSensor, Voxa::VQTiltSensorMode::Angle, 0, SI};
constexpr SensorSource tiltY{VQIOTypeTiltSensor, Voxa::VQTiltSensorMode::Angle, 1, SI};
constexpr SensorSource tilt{VQIOTypeTiltSensor, Voxa::VQTiltSensorMode::Tilt, 0, SI};
constexpr SensorSource hubAngleX{VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Angle, 0};
constexpr SensorSource hubAngleY{VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Angle, 1};
constexpr SensorSource hubOrientation{VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Orientation};
constexpr SensorSource hubImpact{VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Impact};
constexpr SensorSource glintColor{VQIOTypeGlintSensor, Special, 0};
constexpr SensorSource glintDistance{VQIOTypeGlintSensor, Special, 1};
constexpr SensorSource glintReflection{VQIOTypeGlintSensor, Special, 3};

// Where a type occurs more than once in a row, the position among the sources of that type is the
// axis number, so their order matters. For `VQIOTypeGantrix3AxisOrientationSensor`, axis 0 reads
// index 2 and axis 2 reads index 0.
constexpr SensorRow rows[]{
    {"ColorSensor",
     OnPortOrIn<InternalColorSensor>,
     {glintColor, {VQIOTypePebbixTrainColorSensor}, {VQIOTypeQwibColorSensor}, {VQIOTypeGantrixColorSensor}},
     Zero,
     ColorCode},
    {"ReflectionSensor",
     OnPortOrIn<InternalColorSensor>,
     {glintReflection,
      {VQIOTypePebbixTrainColorSensor, Voxa::VQColorSensorMode::Reflection},
      {VQIOTypeQwibColorSensor, 1}}},
    {"GenericDistanceSensor", OnPort, {glintDistance, {VQIOTypeGantrixDistanceSensor}, {VQIOTypeMotionSensor}}},
    {"ForceSensor", OnPort, {{VQIOTypeGantrixForceSensor}}},
    {"GlintReflectionSensorAddressablePort", OnPort, {glintReflection}, None},
    {"GlintProximitySensorAddressablePort", OnPort, {glintDistance}, None},
    {"DistanceSensorAddressablePort", OnPort, {motionDistance}, None},
    {"TiltSensorXAddressablePort", OnPort, {tiltX}, None},
    {"TiltSensorYAddressablePort", OnPort, {tiltY}, None},
    {"TiltSensorLumoAddressablePort", OnPort, {tilt}, None},
    {"CurrentAddressablePort", OnPortOrIn<InternalCurrentSensor>, {current}, None},
    {"VoltageAddressablePort", OnPortOrIn<InternalVoltageSensor>, {voltage}, None},
    {"GestureSensor", OnPortOrIn<InternalGestureSensor>, {{VQIOTypeGantrixThreeAxisGestureSensor}}, None},
    {"DrivebaseTiltGetOrientationAddressablePort", OnPortOrIn<InternalOrientationAngleSensor>, {hubOrientation}},
    {"DrivebaseTiltGetAngleXAddressablePort", OnPortOrIn<InternalOrientationAngleSensor>, {hubAngleX}},
    {"DrivebaseTiltGetAngleYAddressablePort", OnPortOrIn<InternalOrientationAngleSensor>, {hubAngleY}},
    {"DrivebaseTiltGetImpactAddressablePort", HubTiltSensor, {hubImpact}, None},

    {"OrientationAngle",
     OnPortOrIn<InternalOrientationAngleSensor>,
     {{VQIOTypeTiltSensor, 0, 0},
      {VQIOTypeTiltSensor, 0, 1},
      {VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Angle, 0, Raw, true},
      {VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Angle, 1},
      {VQIOTypeGantrix3AxisOrientationSensor, 0, 2},
      {VQIOTypeGantrix3AxisOrientationSensor, 0, 1},
      {VQIOTypeGantrix3AxisOrientationSensor, 0, 0}}},
    {"Accelerometer",
     OnPortOrIn<InternalAccelerometer>,
     {{VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Acceleration, 1},
      {VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Acceleration, 0},
      {VQIOTypeInternalTiltSensorThreeAxis, HubTilt::Acceleration, 2},
      {VQIOTypeGantrix3AxisAccelerometer, 0, 0, Raw, true},
      {VQIOTypeGantrix3AxisAccelerometer, 0, 1},
      {VQIOTypeGantrix3AxisAccelerometer, 0, 2}}},

    {"DistanceSensor", AnyHub, {motionDistance}},
    {"Current", AnyHub, {current}},
    {"Voltage", AnyHub, {voltage}},
    {"TiltSensorX", AnyHub, {tiltX}},
    {"TiltSensorY", AnyHub, {tiltY}},
    {"TiltSensorLumo", AnyHub, {tilt}},
    {"DrivebaseTiltGetAngleX", AnyHub, {hubAngleX}},
    {"DrivebaseTiltGetAngleY", AnyHub, {hubAngleY}},
    {"DrivebaseTiltGetOrientation", AnyHub, {hubOrientation}},
    {"DrivebaseTiltGetImpact", AnyHub, {hubImpact}},
    {"GlintColorIDSensor", AnyHub, {glintColor}, Zero, ColorCode},
    {"GlintProximitySensor", AnyHub, {glintDistance}},
    {"GlintReflectionSensor", AnyHub, {glintReflection}},
    {"ColorSensorColorID", AnyHub, {{VQIOTypePebbixTrainColorSensor}}, Zero, ColorCode},
    {"MoveSensorSpeed", AnyHub, {{VQIOTypeMoveSensor}}},
    {"EncMotorGetSpeed", AnyHub, {{VQIOTypeMotorWithTacho, Voxa::MotorWithTachoMode::Speed}}},
    {"EncMotorGetPosition", AnyHub, {{VQIOTypeMotorWithTacho, Voxa::MotorWithTachoMode::Position}}},
    {"VMInputTrigger", AnyHub, {{VQIOTypeZundraVM, Voxa::VoxaZundraVMMode::Status, 0, SI}}},
    {"VMCurrentCanvas", AnyHub, {{VQIOTypeZundraVM, Voxa::VoxaZundraVMMode::Canvas, 0, SI}}},
    {"VMGetVariable", AnyHub, {{VQIOTypeZundraVM, Voxa::VoxaZundraVMMode::Variable}}, Zero, Hundredth},
};

} // namespace

std::span<const SensorRow> SensorRows() {
    return rows;
}

std::optional<float> Measure(const SensorRow& row, const Operands& read) {
    auto service = row.Find ? row.Find(read) : nullptr;
    // Without this check, a sensor that is not found would fall through to the lookup by type,
    // which may return a reading from another hub.
    if (row.Find && !service)
        return std::nullopt;
    auto type = service ? service->IoType() : row.Sources.begin()->Type;
    int axis = read.Count() > 1 ? read.Int(1) : 0;
    for (auto& source : row.Sources) {
        // `axis` counts down only at sources of the right type, because `||` skips the second test
        // for the others. For `OrientationAngle` with axis 1 on
        // `VQIOTypeInternalTiltSensorThreeAxis`, the first match lowers it to 0 and the second
        // match is taken. A negative axis selects nothing.
        if (source.Type != type || axis-- != 0)
            continue;
        auto& sensors = *SensorController::Instance;
        auto reading = service ? sensors.LatestReading(service, source.Mode) : sensors.LatestReading(type, source.Mode);
        // A reading may have fewer values than the source expects. Index 3, for example, needs at
        // least four.
        if (!reading || source.Index >= (reading->*source.Values).size())
            return std::nullopt;
        float value = (reading->*source.Values)[source.Index];
        // Subtracting from 0 keeps a zero reading at 0, where a minus sign would produce -0.
        if (source.IsNegated)
            value = 0 - value;
        return row.Convert ? row.Convert(value) : value;
    }
    // Reached if the row does not list this type of sensor, or has no source for the axis, such as
    // axis 2 of `VQIOTypeTiltSensor`.
    return std::nullopt;
}

// Ignores the axis and collects the modes of all sources for the type. A source without an
// explicit mode adds 0, so the result is empty only if no row with this name lists the type.
std::set<int> ModesReadBy(std::string_view typeName, Voxa::IOType type) {
    std::set<int> modes;
    for (auto& row : rows)
        if (row.TypeName == typeName)
            for (auto& source : row.Sources)
                if (source.Type == type)
                    modes.insert(source.Mode);
    return modes;
}

} // namespace Programming
