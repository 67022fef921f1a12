#include "BlockDefinitionManager.h"

#include <cmath>
#include <initializer_list>
#include <limits>

// The table of all built-in blocks. Each row contains the type name, the category, the shape of an instruction or the
// type of value of a reporter, the inputs, and the hardware that a reporter reads its value from.
//
// Stored programs depend on the type names, on the shapes (which determine the lanes, and which blocks can follow), on
// the order of the inputs, and on which inputs and reporters are Boolean. Most of the rest can be changed.

namespace Programming {

namespace {

using enum BlockCategory;
using enum BlockShape;
using enum ValueFlavourType;
using enum Voxa::IOType;
using Voxa::IOTypes::TachoMotors;

constexpr float Infinity = std::numeric_limits<float>::infinity();

struct Input {
    const char* name;
    ParameterValueType type;
    ValueFlavourType flavour = Plain; // what the number means, such as a speed or an angle
    // The name of a rule that determines the flavour from the blocks around the input. Replaces `flavour`.
    const char* rule = nullptr;
    float initial = 0;
    float min = -Infinity, max = Infinity; // further restrict the numbers that the flavour allows
    bool inheritsLimits = false;

    constexpr Input Default(float newInitial) const {
        auto changed = *this;
        changed.initial = newInitial;
        return changed;
    }
    constexpr Input Within(float newMin, float newMax) const {
        auto changed = *this;
        changed.min = newMin;
        changed.max = newMax;
        return changed;
    }
    // For a reporter that returns a port. The user can only choose the ports that are allowed in the input into which
    // the reporter is plugged.
    constexpr Input WithinPlace() const {
        auto changed = *this;
        changed.inheritsLimits = true;
        return changed;
    }
};

constexpr Input Number(const char* name, ValueFlavourType flavour = Plain) {
    return {name, ParameterValueType::Decimal, flavour};
}

// An input into which the user can only enter whole numbers.
constexpr Input Whole(const char* name, ValueFlavourType flavour = Plain) {
    return {name, ParameterValueType::Integer, flavour};
}

constexpr Input Truth(const char* name) {
    return {name, ParameterValueType::Boolean};
}

// An input whose flavour depends on the blocks around it. `rule` names the rule that determines the flavour.
constexpr Input Adapting(const char* name, const char* rule, ParameterValueType type = ParameterValueType::Decimal) {
    return {name, type, Plain, rule};
}

// The shape of an instruction, or the type and flavour of the value that a reporter returns.
struct Form {
    BlockShape shape;
    ParameterValueType gives = ParameterValueType::Undefined;
    ValueFlavourType flavour = Plain;
    const char* rule = nullptr; // the name of a rule that replaces `flavour`
    bool isTrigger = false, isDeprecated = false;

    constexpr Form(BlockShape newShape) : shape(newShape) {}
    constexpr Form(ParameterValueType newGives, ValueFlavourType newFlavour, const char* newRule = nullptr)
        : shape(RegularData), gives(newGives), flavour(newFlavour), rule(newRule) {}
};

constexpr Form Gives(ValueFlavourType flavour) {
    return {ParameterValueType::Decimal, flavour};
}

constexpr Form GivesTruth{ParameterValueType::Boolean, Plain};
constexpr Form GivesAlike{ParameterValueType::Decimal, Plain, "@additiveOutput"};
constexpr Form GivesChoice{ParameterValueType::Decimal, Plain, "@choiceOutput"};
constexpr Form GivesProduct{ParameterValueType::Decimal, Plain, "@multiplicationOutput"};
constexpr Form GivesQuotient{ParameterValueType::Decimal, Plain, "@quotientOutput"};

// A reporter with an operator sign between its two inputs.
constexpr Form Operator(Form form) {
    form.shape = BinaryInput;
    return form;
}

// A block that starts its strip by itself when its condition is met.
constexpr Form Trigger(Form form) {
    form.isTrigger = true;
    return form;
}

// A block that does nothing any more. It stays in the table so that old programs with this block can still be opened.
constexpr Form Deprecated(Form form) {
    form.isDeprecated = true;
    return form;
}

using IOTypeList = std::initializer_list<Voxa::IOType>;

struct Row {
    const char* name;
    BlockCategory category;
    Form form;
    std::initializer_list<Input> inputs{};
    IOTypeList hardware{};
};

constexpr auto value = Number("value");
constexpr auto truth = Truth("value");
constexpr auto alike = Adapting("value", "@additiveInput");
constexpr auto wholeAlike = Adapting("value", "@additiveInput", ParameterValueType::Integer);
constexpr auto choice = Adapting("value", "@choiceInput");
constexpr auto compared = Adapting("value", "@comparisonInput");
constexpr auto factor = Adapting("factor", "@multiplicationInputLeft");
constexpr auto otherFactor = Adapting("factor", "@multiplicationInputRight");
constexpr auto dividend = Adapting("dividend", "@dividendInput");
constexpr auto divisor = Adapting("divisor", "@divisorInput");
constexpr auto operation = Whole("operation", UnaryMathOperation);
constexpr auto variable = Whole("variable", VariableID);
constexpr auto channel = Whole("channel", SmallInteger);
constexpr auto eventID = Whole("event");
constexpr auto key = Whole("key");
constexpr auto count = Whole("count").Within(0, Infinity);
constexpr auto seconds = Number("seconds", Time);

// Inputs that select a port. Their limits determine which ports the user can choose. Their values usually contain the
// address of the hub, too (`DeviceAddressAndPort`).
constexpr auto port = Whole("port", HubPort).Within(0, 3); // A to D
constexpr auto pair = port.Within(4, 5).Default(4);        // A with B, C with D
constexpr auto portOrPair = port.Within(0, 5);
constexpr auto portOrHub = port.Within(-1, 3).Default(-1);
constexpr auto hubItself = port.Within(-1, -1).Default(-1);
constexpr auto hub = Whole("hub", HubAddress);
constexpr auto ioType = Whole("type", IOType).Default(float(VQIOTypeMotorWithTacho));

constexpr auto power = Whole("power", Power).Default(50);
constexpr auto speed = Whole("speed", Speed).Default(50);
constexpr auto steering = Whole("steering", Steering);
constexpr auto degrees = Whole("degrees", Rotation).Default(360);
constexpr auto position = Whole("position", RotationPosition);
constexpr auto target = position.Default(90); // not 0, because a motor that is already at 0 would not move
constexpr auto direction = Whole("direction", RotationDirection);
constexpr auto duration = Number("seconds", Time).Default(1).Within(0, 65); // hubs support up to 65 seconds
constexpr auto wholeDuration = Whole("seconds", Time).Default(1).Within(0, 65);
constexpr auto ramp = Whole("seconds", Time).Default(1).Within(0, 10);
constexpr auto maxPower = Whole("power", Percentage).Default(100);
constexpr auto stopKind = Whole("brake, float or hold", SmallInteger).Within(0, 2);
constexpr auto endState = Whole("end", MotorEndState).Default(1);
constexpr auto wait = Truth("wait").Default(true);
constexpr auto isAcceleration = Truth("acceleration");
constexpr auto profile = Whole("profile").Within(0, 255);
constexpr auto milliseconds = Whole("milliseconds").Within(0, 10000);
constexpr auto joystickX = Number("x", HorizontalSlider);
constexpr auto joystickY = Number("y", VerticalSlider);

constexpr auto axis = Whole("axis", Dimension);
constexpr auto mode = Whole("mode", SmallInteger);
constexpr auto mounting = Whole("orientation", HubTiltOrientationConfig);
constexpr auto sensitivity = Whole("sensitivity").Default(5).Within(0, 10);
constexpr auto threshold = Whole("threshold").Default(69).Within(0, 127);
constexpr auto holdOff = Whole("hold-off").Default(30).Within(1, 127);

constexpr auto color = Whole("color", HubColorOut).Default(9); // 9 is red
constexpr auto glintColor = Whole("color", GlintColorOut).Default(9);
constexpr auto red = Whole("red", Percentage).Default(100);
constexpr auto green = Whole("green", Percentage);
constexpr auto blue = Whole("blue", Percentage);
constexpr auto light = Whole("light", Percentage).Default(100);
constexpr auto pixel = Whole("pixel", ZintleLEDMatrix);
constexpr auto intensity = Whole("intensity").Default(10).Within(0, 10);
constexpr auto show = Whole("show", SendUpdate).Default(1);
constexpr auto digit = Whole("digit", Hexadecimal);
constexpr auto byte = Whole("number").Within(0, 255);

constexpr auto sound = Whole("sound", SoundID).Default(100); // 100 is the first sound
constexpr auto soundChannel = Whole("channel").Within(-1, 9);
constexpr auto volume = Number("volume", VolumeOut).Default(100);
constexpr auto pitch = Number("pitch", SignedPercentage);
constexpr auto amount = Number("amount", Percentage).Default(50);

constexpr IOTypeList hubMotor{VQIOTypeInternalMotorWithTacho};
constexpr IOTypeList encoderMotor{VQIOTypeMotorWithTacho};
constexpr IOTypeList hubTilt{VQIOTypeInternalTiltSensorThreeAxis};
constexpr IOTypeList tiltSensor{VQIOTypeTiltSensor};
constexpr IOTypeList angleSensors{VQIOTypeTiltSensor, VQIOTypeInternalTiltSensorThreeAxis,
                                  VQIOTypeGantrix3AxisOrientationSensor};
constexpr IOTypeList accelerometers{VQIOTypeInternalTiltSensorThreeAxis, VQIOTypeGantrix3AxisAccelerometer};
constexpr IOTypeList glintSensor{VQIOTypeGlintSensor};
constexpr IOTypeList colorSensors{VQIOTypeGlintSensor, VQIOTypePebbixTrainColorSensor, VQIOTypeQwibColorSensor,
                                  VQIOTypeGantrixColorSensor};
constexpr IOTypeList reflectionSensors{VQIOTypeGlintSensor, VQIOTypePebbixTrainColorSensor, VQIOTypeQwibColorSensor};
constexpr IOTypeList motionSensor{VQIOTypeMotionSensor};
constexpr IOTypeList distanceSensors{VQIOTypeGlintSensor, VQIOTypeGantrixDistanceSensor, VQIOTypeMotionSensor};
constexpr IOTypeList pluggedSensors{VQIOTypeTiltSensor,         VQIOTypeMotionSensor,
                                    VQIOTypeGlintSensor,        VQIOTypeMoveSensor,
                                    VQIOTypeGantrixColorSensor, VQIOTypeGantrixDistanceSensor,
                                    VQIOTypeGantrixForceSensor, VQIOTypeRemoteControlButtonSensor};

constexpr Row Rows[] = {
    {"Start", FlowControl, Start},
    {"StartOnTrue", FlowControl, Trigger(Start), {truth}},
    {"StartOnEdge", FlowControl, Trigger(Start), {truth}},
    {"EventStart", FlowControl, Start, {channel}},
    {"EventTrigger", FlowControl, Regular, {channel}},
    {"WaitForTime", FlowControl, Regular, {seconds.Default(1)}},
    {"WaitForTrue", FlowControl, Regular, {truth}},
    {"CountLoop", FlowControl, Loop, {count.Default(2)}},
    {"WhileLoop", FlowControl, Loop, {truth.Default(true)}},
    {"LoopForever", FlowControl, LoopForever},
    {"IfSwitch", FlowControl, IfElse, {truth.Default(true)}},
    {"ForkJoin", FlowControl, IfElse},
    {"SwitchCase", FlowControl, SwitchCase, {value}},
    {"InterruptOthers", FlowControl, Regular},
    {"End", FlowControl, End},
    {"TimerPreset", FlowControl, Regular, {seconds}},
    {"TimerRead", FlowControl, Gives(Time)},
    {"TimerReset", FlowControl, Regular},
    {"TimerStop", FlowControl, Regular},
    {"VariableScope", FlowControl, Context, {variable}},

    // Blocks that search the hubs for something of a given type, such as a motor or a sensor
    {"PortWithIOTypeAddressablePort", Hardware, Gives(HubPort), {hub, ioType}},
    {"PortWithIOType", Hardware, Gives(HubPort), {ioType}},
    {"ServiceAvailable", Hardware, Gives(Plain), {ioType}},

    // Motors on a port
    {"MotorPower", Hardware, Regular, {port, power}},
    {"MotorFloat", Hardware, Regular, {portOrPair}},
    {"MotorBrake", Hardware, Regular, {portOrPair}},
    {"TachoMotorGetSpeed", Hardware, Gives(Speed), {port}, TachoMotors},
    {"TachoMotorSpeed", Hardware, Regular, {port, speed}},
    {"TachoMotorSpeedDuration", Hardware, Regular, {port, speed, wholeDuration}},
    {"TachoMotorGetPosition", Hardware, Gives(RotationPosition), {port}, TachoMotors},
    {"TachoMotorGetAbsolutePosition", Hardware, Gives(RotationPosition), {port}, TachoMotors},
    {"TachoMotorSpeedDegrees", Hardware, Regular, {port, speed, degrees}},
    {"TachoMotorSpeedPosition", Hardware, Regular, {port, speed, target}},
    {"TachoMotorAdvancedSpeedPosition", Hardware, Regular, {port, speed, target, endState, wait}},
    {"TachoMotorSpeedAbsolutePosition", Hardware, Regular, {port, speed, position, direction, endState, wait}},
    {"TachoMotorPresetPosition", Hardware, Regular, {port, position}},
    {"TachoMotorHold", Hardware, Regular, {portOrPair}},
    // In `TachoMotorMaxPower`, the port does not contain the address of a hub. The power limit applies to this port on
    // every hub.
    {"TachoMotorMaxPower", Hardware, Regular, {portOrPair, maxPower}},
    {"TachoMotorAccelerationTime", Hardware, Regular, {portOrPair, ramp}},
    {"TachoMotorDecelerationTime", Hardware, Regular, {portOrPair, ramp}},

    // Two motors that act as one, and a converter from a joystick to their speed and steering
    {"SynchroMotorPower", Hardware, Regular, {pair, power, power}},
    {"SynchroTachoMotorSpeed", Hardware, Regular, {pair, speed, speed}},
    {"SynchroTachoMotorSpeedDuration", Hardware, Regular, {pair, speed, speed, wholeDuration}},
    {"SynchroTachoMotorSpeedPosition", Hardware, Regular, {pair, speed, speed, degrees}},
    {"SynchroTachoMotorSpeedSteering", Hardware, Regular, {pair, speed, steering}},
    {"SynchroTachoMotorSpeedSteeringDuration", Hardware, Regular, {pair, speed, steering, wholeDuration}},
    {"SynchroTachoMotorSpeedSteeringPosition", Hardware, Regular, {pair, speed, steering, degrees}},
    {"SpeedAndSteeringConverter", Hardware, Gives(Plain), {joystickX, joystickY, Whole("result", SpeedAndSteering)}},

    // The motors on ports A and B, which some hubs have built in. The blocks use the first hub with such motors.
    {"DrivebaseBothStop", Hardware, Regular, {stopKind}},
    {"DrivebaseBothBrake", Hardware, Regular},
    {"DrivebaseBothFloat", Hardware, Regular},
    {"DrivebaseBothHold", Hardware, Regular},
    {"DrivebaseBothSpeedSteering", Hardware, Regular, {speed, steering}},
    {"DrivebaseBothSpeedSteeringDegrees", Hardware, Regular, {speed, steering, degrees}},
    {"DrivebaseBothSpeedSteeringDuration", Hardware, Regular, {speed, steering, duration}},
    {"DrivebaseBothSpeedTank", Hardware, Regular, {speed, speed}},
    {"DrivebaseBothSpeedTankDegrees", Hardware, Regular, {speed, speed, degrees}},
    {"DrivebaseBothSpeedTankDuration", Hardware, Regular, {speed, speed, duration}},
    {"DrivebaseBothPresetEncoder", Hardware, Regular, {position}},
    {"DrivebaseBothPresetEncoderIndividually", Hardware, Regular, {position, position}},
    {"DrivebaseBothSetLinearAcceleration", Hardware, Regular, {ramp}},
    {"DrivebaseBothSetLinearDeceleration", Hardware, Regular, {ramp}},
    {"DrivebaseBothSetProfileConfig", Hardware, Regular, {isAcceleration, profile, milliseconds}},
    {"DrivebaseBothMaxPower", Hardware, Regular, {maxPower}},
    {"DrivebaseBothGetSpeed", Hardware, Gives(Speed), {}, hubMotor},
    {"DrivebaseBothGetPosition", Hardware, Gives(RotationPosition), {}, hubMotor},

    // A motor on port C or D. The block uses the first hub that has a motor there.
    {"EncMotorPowerPort", Hardware, Regular, {Whole("C or D", SmallInteger).Within(0, 1), power}},

    // Sensors on a port, or built into the hub
    {"ColorSensor", SensorReporter, Gives(GlintColorIn), {portOrHub.Default(0)}, colorSensors},
    {"GlintReflectionSensorAddressablePort", SensorReporter, Gives(Percentage), {port}, glintSensor},
    {"ReflectionSensor", SensorReporter, Gives(Percentage), {portOrHub.Default(0)}, reflectionSensors},
    {"ForceSensor", SensorReporter, Gives(Percentage), {port}, {VQIOTypeGantrixForceSensor}},
    {"GenericDistanceSensor", SensorReporter, Gives(Plain), {port}, distanceSensors},
    {"GlintProximitySensorAddressablePort", SensorReporter, Gives(Distance), {port}, glintSensor},
    {"DrivebaseTiltGetOrientationAddressablePort", SensorReporter, Gives(HubTiltOrientation), {hubItself}, hubTilt},
    {"DrivebaseTiltGetAngleXAddressablePort", SensorReporter, Gives(RotationPosition), {hubItself}, hubTilt},
    {"DrivebaseTiltGetAngleYAddressablePort", SensorReporter, Gives(RotationPosition), {hubItself}, hubTilt},
    {"DrivebaseTiltGetImpactAddressablePort", SensorReporter, Gives(Plain), {hub}, hubTilt},
    {"DrivebaseTiltGetImpactBoolAddressablePort", SensorReporter, GivesTruth, {hubItself}, hubTilt},
    {"OrientationAngle", SensorReporter, Gives(RotationPosition), {portOrHub, axis}, angleSensors},
    {"Accelerometer", SensorReporter, Gives(Plain), {hubItself, axis}, accelerometers},
    {"DistanceSensorAddressablePort", SensorReporter, Gives(Distance), {port}, motionSensor},
    {"TiltSensorXAddressablePort", SensorReporter, Gives(RotationPosition), {port}, tiltSensor},
    {"TiltSensorYAddressablePort", SensorReporter, Gives(RotationPosition), {port}, tiltSensor},
    {"TiltSensorLumoAddressablePort", SensorReporter, Gives(Plain), {port}, tiltSensor},
    {"ButtonSensor", SensorReporter, Gives(ButtonSensor), {portOrHub}, {VQIOTypeRemoteControlButtonSensor}},
    {"GestureSensor", SensorReporter, Gives(Plain), {hubItself}, {VQIOTypeGantrixThreeAxisGestureSensor}},
    {"CurrentAddressablePort", SensorReporter, Gives(Plain), {hubItself}, {VQIOTypeCurrent}},
    {"VoltageAddressablePort", SensorReporter, Gives(Plain), {hubItself}, {VQIOTypeVoltage}},
    // This block does not switch the sensor on. The program must also contain a reporter that reads the sensor.
    {"SensorIsReporting", SensorReporter, GivesTruth, {portOrHub, Whole("color, distance or tilt").Within(0, 2)}},
    {"GenericSensorData", SensorReporter, Gives(Plain), {port, mode, Whole("index", SmallInteger)}, pluggedSensors},

    // Sensors without a choice of port. These blocks return the latest reading from any hub.
    {"DistanceSensor", SensorReporter, Gives(Distance), {}, motionSensor},
    {"Current", SensorReporter, Gives(Plain), {}, {VQIOTypeCurrent}},
    {"Voltage", SensorReporter, Gives(Plain), {}, {VQIOTypeVoltage}},
    {"TiltSensorX", SensorReporter, Gives(RotationPosition), {}, tiltSensor},
    {"TiltSensorY", SensorReporter, Gives(RotationPosition), {}, tiltSensor},
    {"TiltSensorLumo", SensorReporter, Gives(Plain), {}, tiltSensor},
    {"DrivebaseTiltGetAngleX", SensorReporter, Gives(RotationPosition), {}, hubTilt},
    {"DrivebaseTiltGetAngleY", SensorReporter, Gives(RotationPosition), {}, hubTilt},
    {"DrivebaseTiltGetOrientation", SensorReporter, Gives(HubTiltOrientation), {}, hubTilt},
    {"DrivebaseTiltGetImpact", SensorReporter, Gives(Plain), {}, hubTilt},
    {"DrivebaseTiltGetImpactBool", SensorReporter, GivesTruth, {}, hubTilt},
    {"GlintColorIDSensor", SensorReporter, Gives(GlintColorIn), {}, glintSensor},
    {"GlintProximitySensor", SensorReporter, Gives(Distance), {}, glintSensor},
    {"GlintReflectionSensor", SensorReporter, Gives(Percentage), {}, glintSensor},
    {"ColorSensorColorID", SensorReporter, Gives(GlintColorIn), {}, {VQIOTypePebbixTrainColorSensor}},
    {"MoveSensorSpeed", SensorReporter, Gives(Speed), {}, {VQIOTypeMoveSensor}},

    // Sensors of the tablet itself
    {"AccelerometerX", SensorReporter, Gives(SignedPercentage)},
    {"AccelerometerY", SensorReporter, Gives(SignedPercentage)},
    {"AccelerometerZ", SensorReporter, Gives(RotationPosition)},
    {"MicrophoneLevel", SensorReporter, Gives(Volume)},
    {"MicrophonePitch", SensorReporter, Gives(Plain)},

    {"DrivebaseTiltConfigureOrientationAddressablePort", AdvSensor, Regular, {hubItself, mounting}},
    {"DrivebaseTiltConfigureOrientation", AdvSensor, Regular, {mounting}},
    {"DrivebaseTiltConfigureImpactAddressablePort", AdvSensor, Regular, {hubItself, sensitivity}},
    {"DrivebaseTiltConfigureImpact", AdvSensor, Regular, {sensitivity}},
    {"DrivebaseTiltConfigureImpactThresholdHoldOff", AdvSensor, Regular, {threshold, holdOff}},
    {"DrivebaseTiltPresetImpactCountAddressablePort", AdvSensor, Regular, {hubItself, count}},
    {"DrivebaseTiltPresetImpactCount", AdvSensor, Regular, {count}},
    {"TiltSensorSetModeAngle", AdvSensor, Regular},
    {"TiltSensorSetModeTilt", AdvSensor, Regular},

    // Lights, and other functions of the color sensor
    {"LightPercentage", Sound, Regular, {port, light}},
    {"SetHubLightIndexColorAddressablePort", Sound, Regular, {hubItself, color}},
    {"SetHubLightRGBColorAddressablePort", Sound, Regular, {hubItself, red, green, blue}},
    {"GantrixDistanceSensorLightPercentage", Sound, Regular, {port, light, light, light, light}},
    {"GlintSensorSetColorAddressablePort", Sound, Regular, {port, glintColor}},
    {"SendIRMessage", Sound, Regular, {port, digit, digit, digit}},
    // The reporters for this sensor need mode 8, which reports color, distance and reflection together.
    {"SetColorAndDistanceSensorMode", Sound, Regular, {port, mode.Default(8)}},
    {"ZintleLEDMatrix", Sound, Regular, {port, pixel, color, intensity, show}},
    {"SetHubLightIndexColor", Sound, Regular, {color}},
    {"SetHubLightRGBColor", Sound, Regular, {red, green, blue}},
    {"DrivebaseSetLEDColor", Sound, Regular, {color}},
    {"DrivebaseRGBSetColor", Sound, Regular, {byte.Default(255), byte, byte}},
    {"GlintSensorSetColor", Sound, Regular, {glintColor}},
    {"GlintSensorSetColorOff", Sound, Regular},
    {"GlintSensorSetColorBlue", Sound, Regular},
    {"GlintSensorSetColorGreen", Sound, Regular},
    {"GlintSensorSetColorRed", Sound, Regular},
    {"GlintSensorSetColorWhite", Sound, Regular},

    {"PlaySoundWithEffectsChannel", Sound, Regular, {sound, soundChannel}},
    {"PlaySoundNonBlockingEffectsChannel", Sound, Regular, {sound, soundChannel}},
    {"SoundEffectsPitchChannel", Sound, Regular, {pitch, soundChannel}},
    {"SoundEffectsDistortionChannel", Sound, Regular, {amount, soundChannel}},
    {"SoundEffectsEchoChannel", Sound, Regular, {amount, soundChannel}},
    {"SoundEffectsKaos", Sound, Regular, {amount, soundChannel}},
    {"SoundEffectsOffChannel", Sound, Regular, {soundChannel}},
    {"BlockSoundVolumeChannel", Sound, Regular, {volume, soundChannel}},
    {"StopSoundChannel", Sound, Regular, {soundChannel}},
    {"PlaySound", Sound, Regular, {sound}},
    {"PlaySoundWithoutEffects", Sound, Regular, {sound}},
    {"PlaySoundWithEffects", Sound, Regular, {sound}},
    {"PlaySoundLooping", Sound, Regular, {sound}},
    {"SoundEffectsPitch", Sound, Regular, {pitch}},
    {"SoundEffectsDistortion", Sound, Regular, {amount}},
    {"SoundEffectsEcho", Sound, Regular, {amount}},
    {"SoundEffectsOff", Sound, Regular},
    {"BlockSoundVolume", Sound, Regular, {volume}},
    {"PlayUserRecordedSound", UserSound, Regular, {sound.Default(-1), soundChannel}}, // -1 is the first recording
    {"PlaySoundIndex", Sound, Regular, {Whole("sound", SmallInteger)}},
    {"PlayToneIndex", Sound, Regular, {Whole("tone", SmallInteger)}},

    {"VoxaDeviceAddressAndPortSelection", Variable, Gives(HubPort), {hub, port.Within(-1, 5).WithinPlace()}},
    {"LocalVariableFetch", Variable, Gives(Plain), {variable}},
    {"LocalVariableStore", Variable, Regular, {variable, value}},
    {"GlobalVariableFetch", Variable, Gives(Plain), {variable}},
    {"GlobalVariableStore", Variable, Regular, {variable, value}},
    {"ReportValueFromOutsideQBE", Variable, Gives(Plain), {Whole("number")}},

    {"RandomOperator", Math, Operator(GivesAlike), {wholeAlike.Default(1), wholeAlike.Default(10)}},
    {"EqualOperator", Comparison, Operator(GivesTruth), {compared, compared}},
    {"LessThanOperator", Comparison, Operator(GivesTruth), {compared, compared}},
    {"GreaterThanOperator", Comparison, Operator(GivesTruth), {compared, compared}},
    {"NotEqualOperator", Comparison, Operator(GivesTruth), {compared, compared}},
    {"AndOperator", Comparison, Operator(GivesTruth), {truth, truth}},
    {"OrOperator", Comparison, Operator(GivesTruth), {truth, truth}},
    {"Negate", Comparison, GivesTruth, {truth}},
    {"Edge", Comparison, GivesTruth, {truth}},
    {"EdgeOperator", Comparison, GivesTruth, {truth}},
    {"IfBool", Comparison, GivesTruth, {truth, truth, truth}},
    {"IfNumber", Comparison, GivesChoice, {truth, choice, choice}},
    {"PlusOperator", Math, Operator(GivesAlike), {alike, alike}},
    {"MinusOperator", Math, Operator(GivesAlike), {alike, alike}},
    {"MultiplyOperator", Math, Operator(GivesProduct), {factor, otherFactor.Default(1)}},
    {"DivisionOperator", Math, Operator(GivesQuotient), {dividend, divisor.Default(1)}},
    {"AdvancedMath", Math, Gives(Plain), {operation, value}},
    {"UnaryMathOperator", Math, Gives(Plain), {operation, value}},
    {"Atan2", Math, Operator(Gives(Plain)), {Number("vertical"), Number("horizontal")}},
    {"Exponent", Math, Operator(Gives(Plain)), {value, Number("exponent").Default(1)}},
    {"Max", Math, Operator(GivesAlike), {alike, alike}},
    {"Min", Math, Operator(GivesAlike), {alike, alike}},
    {"Modulo", Math, Operator(Gives(Plain)), {value, Number("divisor").Default(1)}},
    {"Clamp", Math, GivesAlike, {alike, wholeAlike, wholeAlike.Default(100)}},

    // Blocks that exchange values with widgets and the app
    {"SendBooleanEvent", UIControl, Regular, {eventID, truth}},
    {"SendFloatEvent", UIControl, Regular, {eventID, value}},
    {"SendVector2FloatEvent", UIControl, Regular, {eventID, value, value}},
    {"SendFloatDictionaryEvent", UIControl, Regular, {eventID, key, value}},
    {"ReceiveBooleanEvent", UIControl, GivesTruth, {eventID}},
    {"ReceiveFloatEvent", UIControl, Gives(Plain), {eventID}},
    {"ReceiveVector2FloatEvent", UIControl, Gives(Plain), {eventID, Whole("axis", DimensionArrow)}},
    {"ReceiveFloatDictionaryEvent", UIControl, Gives(Plain), {eventID, key}},
    {"SendValueOutOfQBE", UIControl, Regular, {Whole("channel"), value}},

    // Sets the color of the custom block that contains this block
    {"SetBlockColor", Composite, Regular, {red, green, blue}},

    // Blocks that communicate with a program on the hub itself
    {"VMSelectCanvas", AdvHardware, Regular, {byte}},
    {"VMSetVariable", AdvHardware, Regular, {byte, Whole("value")}},
    {"VMSubscribeToVariable", AdvHardware, Regular, {byte}},
    {"VMTriggerStrip", AdvHardware, Regular, {byte}},
    {"VMInputTrigger", AdvHardware, Gives(Plain), {}, {VQIOTypeZundraVM}},
    {"VMCurrentCanvas", AdvHardware, Gives(Plain), {}, {VQIOTypeZundraVM}},
    {"VMGetVariable", AdvHardware, Gives(Plain), {}, {VQIOTypeZundraVM}},

    // For developers
    {"SetLanguage", Undefined, Regular, {Whole("language").Default(1033)}},
    {"DebugSetMode", Undefined, Regular, {Whole("type"), Whole("port"), Whole("mode")}},
    {"HaltAndCatchFire", Undefined, Regular, {Whole("kind")}},

    {"ShowButton", UIControl, Deprecated(Regular)},
    {"HideButton", UIControl, Deprecated(Regular)},
    {"ShowCounter", UIControl, Deprecated(Regular)},
    {"HideCounter", UIControl, Deprecated(Regular)},
    {"ShowJoystick", UIControl, Deprecated(Regular)},
    {"HideJoystick", UIControl, Deprecated(Regular)},
    {"JoystickCleanupDbg", UIControl, Deprecated(Regular)},
    {"ShowSlider", UIControl, Deprecated(Regular)},
    {"HideSlider", UIControl, Deprecated(Regular)},
    // Old programs may have plugged these reporters into any type of input. Boolean reporters fit into all of them.
    {"ButtonInput", UIControl, Deprecated(GivesTruth)},
    {"CounterInput", UIControl, Deprecated(GivesTruth)},
    {"JoystickHorizontal", UIControl, Deprecated(GivesTruth)},
    {"JoystickVertical", UIControl, Deprecated(GivesTruth)},
    {"JoystickSpeed", UIControl, Deprecated(GivesTruth)},
    {"JoystickSteering", UIControl, Deprecated(GivesTruth)},
    {"SliderInput", UIControl, Deprecated(GivesTruth)},

    {"Comment", Undefined, Comment},
};

// The blocks for a single motor. They use the first hub that has this motor.
constexpr Row OneMotor[] = {
    {"Stop", Hardware, Regular, {stopKind}},
    {"Brake", Hardware, Regular},
    {"Float", Hardware, Regular},
    {"Hold", Hardware, Regular},
    {"Power", Hardware, Regular, {power}},
    {"Speed", Hardware, Regular, {speed}},
    {"SpeedDegrees", Hardware, Regular, {speed, degrees}},
    {"SpeedDuration", Hardware, Regular, {speed, duration}},
    {"SpeedPosition", Hardware, Regular, {speed, target}},
    {"PresetEncoder", Hardware, Regular, {position}},
    {"SetLinearAcceleration", Hardware, Regular, {ramp}},
    {"SetLinearDeceleration", Hardware, Regular, {ramp}},
    {"SetProfileConfig", Hardware, Regular, {isAcceleration, profile, milliseconds}},
    {"SetMaxPower", Hardware, Regular, {maxPower}},
    {"GetSpeed", Hardware, Gives(Speed)},
    {"GetPosition", Hardware, Gives(RotationPosition)},
};

// The motors that have all blocks of `OneMotor`. The type name of such a block begins with the name of the motor.
const struct {
    std::string name;
    IOTypeList hardware;
} OneMotorFamilies[]{{"DrivebasePortA", hubMotor}, {"DrivebasePortB", hubMotor}, {"EncMotor", encoderMotor}};

int NumberOfLanes(BlockShape shape) {
    switch (shape) {
    case IfElse:
    case SwitchCase: // the user can add more lanes
        return 2;
    case Loop:
    case LoopForever:
    case Context:
        return 1;
    default:
        return 0;
    }
}

std::shared_ptr<ParameterDefinition> Define(const Input& input) {
    auto limit = [](float bound) { return std::isinf(bound) ? std::nullopt : std::optional(bound); };
    ParameterValueFlavourRule rule = input.flavour;
    if (input.rule)
        rule = ParameterValueFlavourRule::FromFlavourName(input.rule);
    auto initial = input.type == ParameterValueType::Boolean ? Value(input.initial != 0) : Value(input.initial);
    return std::make_shared<ParameterDefinition>(input.name, input.type, rule, initial, limit(input.min),
                                                 limit(input.max), input.inheritsLimits);
}

std::shared_ptr<BlockDefinition> Define(const Row& row, std::string name, std::size_t order, IOTypeList hardware) {
    auto& form = row.form;
    BlockDefinitionRecord record{.TypeName = std::move(name),
                                 .Category = row.category,
                                 .Order = static_cast<std::int64_t>(order),
                                 .Shape = form.shape};
    if (form.isDeprecated)
        record.Tags.push_back("deprecated");
    record.ParameterDefinitions.reserve(row.inputs.size());
    for (auto& input : row.inputs)
        record.ParameterDefinitions.push_back(Define(input));
    if (form.shape == SwitchCase)
        record.AuxiliaryParameterDefinitions = {Define(Number("center0"))};

    if (form.shape == Comment)
        return std::make_shared<CommentBlockDefinition>(std::move(record));
    if (form.isTrigger)
        return std::make_shared<TriggerBlockDefinition>(std::move(record));
    if (form.gives == ParameterValueType::Undefined)
        return std::make_shared<InstructionBlockDefinition>(std::move(record), NumberOfLanes(form.shape));
    OutputValueFlavourRule rule = form.flavour;
    if (form.rule)
        rule = OutputValueFlavourRule::FromFlavourName(form.rule);
    return std::make_shared<DataBlockDefinition>(std::move(record), form.gives, rule, hardware);
}

} // namespace

BlockDefinitionManager::MetadataViews BuiltinBlockDefinitions() {
    BlockDefinitionManager::MetadataViews definitions;
    definitions.reserve(std::size(Rows) + std::size(OneMotorFamilies) * std::size(OneMotor));
    for (auto& row : Rows)
        definitions.push_back(Define(row, row.name, definitions.size(), row.hardware));
    for (auto& motor : OneMotorFamilies)
        for (auto& row : OneMotor)
            definitions.push_back(Define(row, motor.name + row.name, definitions.size(), motor.hardware));
    return definitions;
}

} // namespace Programming
