#pragma once

#include "engine/core/EnumText.h"

#include <initializer_list>
#include <span>

namespace Voxa {

using Engine::ToText;

// The type of a motor, sensor, light or other service on a port. Its value is the number that the hub reports.
// Hubs may also report numbers that have no name in this list.
enum class IOType {
    VQIOTypeGeneric = 0,
    VQIOTypeMotor = 1,
    VQIOTypeTrainMotor = 2,
    VQIOTypeLight = 8,
    VQIOTypeVoltage = 20,
    VQIOTypeCurrent = 21,
    VQIOTypePiezoTone = 22,
    VQIOTypeRGBLight = 23,
    VQIOTypeTiltSensor = 34,
    VQIOTypeMotionSensor = 35,
    VQIOTypeGlintSensor = 37,
    VQIOTypeMotorWithTacho = 38,
    VQIOTypeInternalMotorWithTacho = 39,
    VQIOTypeInternalTiltSensorThreeAxis = 40,
    VQIOTypeQXMotor = 41,
    VQIOTypeSoundPlayer = 42,
    VQIOTypePebbixTrainColorSensor = 43,
    VQIOTypeMoveSensor = 44,
    VQIOTypeGantrixMotorL = 46,
    VQIOTypeGantrixMotorXL = 47,
    VQIOTypeGantrixAzureAngularMotorM = 48,
    VQIOTypeGantrixAzureAngularMotorL = 49,
    VQIOTypeGantrixThreeAxisGestureSensor = 54,
    VQIOTypeRemoteControlButtonSensor = 55,
    VQIOTypeGantrix3AxisAccelerometer = 57,
    VQIOTypeGantrix3AxisGyroSensor = 58,
    VQIOTypeGantrix3AxisOrientationSensor = 59,
    VQIOTypeGantrixTemperatureSensor = 60,
    VQIOTypeGantrixColorSensor = 61,
    VQIOTypeGantrixDistanceSensor = 62,
    VQIOTypeGantrixForceSensor = 63,
    VQIOTypeZintleLEDMatrix = 64,
    VQIOTypeGantrixAzureAngularMotorS = 65,
    VQIOTypeZundraVM = 66,
    VQIOTypeQwibColorSensor = 68,
    VQIOTypeORRINGameEngine = 70,
    VQIOTypeORRINGesture = 71,
    VQIOTypeORRINDisplay = 72,
    VQIOTypeORRINTag = 73,
    VQIOTypeORRINPants = 74,
    VQIOTypeGantrixGreyAngularMotorM = 75,
    VQIOTypeGantrixGreyAngularMotorL = 76,
    VQIOTypeChargingLight = 78,
    VQIOTypeORRINFriendship = 85,
};

// Lists of IO types that have something in common, such as all motors.
namespace IOTypes {

using List = std::span<const IOType>;

// Each type of motor must be in one of these two lists. They determine its service, commands and blocks.
inline constexpr std::initializer_list<IOType> PowerOnlyMotors{IOType::VQIOTypeMotor, IOType::VQIOTypeTrainMotor,
                                                               IOType::VQIOTypeQXMotor};
inline constexpr std::initializer_list<IOType> TachoMotors{
    IOType::VQIOTypeMotorWithTacho,
    IOType::VQIOTypeInternalMotorWithTacho,
    // All motors from here on also know their absolute position (see `AbsolutePositionMotors`).
    IOType::VQIOTypeGantrixAzureAngularMotorS,
    IOType::VQIOTypeGantrixAzureAngularMotorM,
    IOType::VQIOTypeGantrixAzureAngularMotorL,
    IOType::VQIOTypeGantrixGreyAngularMotorM,
    IOType::VQIOTypeGantrixGreyAngularMotorL,
    IOType::VQIOTypeGantrixMotorL,
    IOType::VQIOTypeGantrixMotorXL,
};

extern const List PercentageSetableLights, ColorSensors, AbsolutePositionMotors, ExternalSensors, RGBLights,
    LEDMatrices, ORRINServices, AllMotors, HasUARTConnection, All, AllEvenUnknown;

bool Contains(List list, IOType type);

} // namespace IOTypes

} // namespace Voxa
