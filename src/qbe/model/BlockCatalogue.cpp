#include "BlockDefinitionManager.h"

#include <limits>

namespace Programming {

namespace {

using enum PDataType;
using enum ValueFlavourType;
using enum BlockCategory;
using enum BlockShape;
using enum Voxa::IOType;

constexpr float Infinity = std::numeric_limits<float>::infinity();

// One parameter of a block. Stored programs name parameters by their place only.
struct Input {
    std::string_view name{};
    ParameterValueType type = ParameterValueType::Undefined;
    ValueFlavourType flavour = Plain;
    std::string_view rule{}; // instead of a flavour
    float initial = 0;
    float min = -Infinity, max = Infinity; // where those of the flavour are too wide
    bool inheritsLimits = false;

    constexpr Input From(float value) const {
        auto changed = *this;
        changed.initial = value;
        return changed;
    }
    constexpr Input Within(float lowest, float highest) const {
        auto changed = *this;
        changed.min = lowest;
        changed.max = highest;
        return changed;
    }
};

constexpr Input Number(std::string_view name, ValueFlavourType flavour = Plain) {
    return {name, ParameterValueType::Decimal, flavour};
}

// Fractions make no difference to the block.
constexpr Input Whole(std::string_view name, ValueFlavourType flavour = Plain) {
    return {name, ParameterValueType::Integer, flavour};
}

constexpr Input Truth(std::string_view name) {
    return {name, ParameterValueType::Boolean};
}

constexpr Input Ruled(std::string_view name, std::string_view rule) {
    return {name, ParameterValueType::Decimal, Plain, rule};
}

// A hub and one of its ports: 100 times the hub, plus the port. The limits are the ports that are offered.
constexpr Input Port = Whole("port", HubPort).Within(0, 3), PairPort = Whole("port", HubPort).Within(4, 5).From(4),
                PortOrHub = Whole("port", HubPort).Within(-1, 3).From(-1);

constexpr Input speed = Whole("speed", Speed).From(50), speed1 = Whole("speed 1", Speed).From(50),
                speed2 = Whole("speed 2", Speed).From(50), power = Whole("power", Power).From(50),
                power1 = Whole("power 1", Power).From(50), power2 = Whole("power 2", Power).From(50),
                steering = Whole("steering", Steering), maxPower = Whole("maximum", Percentage).From(100),
                degrees = Number("degrees", Rotation).From(360), position = Whole("position", RotationPosition),
                wholeSeconds = Whole("seconds", Time).From(1).Within(0, 65),
                seconds = Number("seconds", Time).From(1).Within(0, 65),
                rampSeconds = Whole("seconds", Time).Within(0, 10),
                stopKind = Whole("brake, float or hold", SmallInteger).Within(0, 2),
                endState = Whole("end", MotorEndState).From(1), wait = Truth("wait"),
                isAcceleration = Truth("acceleration"), profile = Whole("profile").Within(0, 255),
                rampMilliseconds = Whole("milliseconds").Within(0, 10000);
constexpr Input condition = Truth("condition"), value = Number("value"), variable = Whole("variable", VariableID),
                channel = Whole("channel", SmallInteger), eventID = Whole("event"), key = Whole("key");
constexpr Input sound = Whole("sound", SoundID), effectChannel = Whole("channel").Within(-1, Infinity),
                pitch = Number("pitch", SignedPercentage), amount = Number("amount", Percentage).From(50),
                volume = Number("volume", VolumeOut).From(100);
constexpr Input red = Whole("red", Percentage).From(100), green = Whole("green", Percentage),
                blue = Whole("blue", Percentage), color = Whole("color", HubColorOut).From(9),
                glintColor = Number("color", GlintColorOut).From(9), byte = Whole("value").Within(0, 255);
constexpr Input sensitivity = Number("sensitivity").From(5).Within(0, 10),
                orientation = Number("orientation", HubTiltOrientationConfig), count = Number("count"),
                dimension = Whole("dimension", Dimension),
                ioType = Whole("type", IOType).From(float(VQIOTypeMotorWithTacho)), hub = Whole("hub", HubAddress),
                mode = Whole("mode", SmallInteger);

struct Instruction {
    std::string_view name;
    std::array<Input, 6> inputs{};
    BlockShape shape = Regular;
    int lanes = 0;
};

struct Reporter {
    std::string_view name;
    PDataType type = Dec;
    ValueFlavourType flavour = Plain;
    std::array<Input, 4> inputs{};
    std::vector<Voxa::IOType> hardware{}; // that has to report for the block to have a value
    BlockShape shape = RegularData;
    std::string_view rule{}; // instead of a flavour
};

// Two values beside each other, with the sign of the operation between them.
Reporter Calculation(std::string_view name) {
    constexpr auto rule = "@additiveInput";
    return {name, Dec, Plain, {Ruled("first", rule), Ruled("second", rule)}, {}, BinaryInput, "@additiveOutput"};
}

Reporter Comparing(std::string_view name) {
    constexpr auto rule = "@comparisonInput";
    return {name, Bool, Plain, {Ruled("first", rule), Ruled("second", rule)}, {}, BinaryInput};
}

std::vector<Voxa::IOType> ListOf(Voxa::IOTypes::List types) {
    return {types.begin(), types.end()};
}

class Catalogue {
public:
    void Add(BlockCategory category, std::initializer_list<Instruction> rows, std::vector<std::string> tags = {}) {
        for (auto& row : rows)
            views.push_back(std::make_shared<InstructionBlockDefinition>(Record(category, row, tags), row.lanes));
    }

    void AddTriggers(BlockCategory category, std::initializer_list<Instruction> rows) {
        for (auto& row : rows)
            views.push_back(std::make_shared<TriggerBlockDefinition>(Record(category, row, {})));
    }

    void Add(BlockCategory category, std::initializer_list<Reporter> rows, std::vector<std::string> tags = {}) {
        for (auto& row : rows) {
            OutputValueFlavourRule rule = row.flavour;
            if (!row.rule.empty())
                rule = OutputValueFlavourRule::FromFlavourName(row.rule);
            views.push_back(std::make_shared<DataBlockDefinition>(Record(category, row, tags),
                                                                  ParameterValueTypeFor(row.type), rule, row.hardware));
        }
    }

    // The blocks for one motor are the same for several ports.
    void AddMotorFamily(std::string_view family, Voxa::IOType motor);

    void AddSwitch();
    void AddComment();

    BlockDefinitionManager::MetadataViews views;

private:
    static ParameterDefinitions Define(std::span<const Input> inputs) {
        ParameterDefinitions definitions;
        for (auto& input : inputs) {
            if (input.type == ParameterValueType::Undefined)
                break;
            auto limit = [](float bound) { return std::isinf(bound) ? std::nullopt : std::optional(bound); };
            ParameterValueFlavourRule rule = input.flavour;
            if (!input.rule.empty())
                rule = ParameterValueFlavourRule::FromFlavourName(input.rule);
            definitions.push_back(std::make_shared<ParameterDefinition>(
                std::string(input.name), input.type, rule,
                input.type == ParameterValueType::Boolean ? Value() : Value(input.initial), limit(input.min),
                limit(input.max), input.inheritsLimits));
        }
        return definitions;
    }

    BlockDefinitionRecord Record(BlockCategory category, const auto& row, const std::vector<std::string>& tags) const {
        return {.TypeName = std::string(row.name),
                .Category = category,
                .Order = static_cast<std::int64_t>(views.size()),
                .Tags = tags,
                .Shape = row.shape,
                .ParameterDefinitions = Define(row.inputs)};
    }
};

void Catalogue::AddMotorFamily(std::string_view family, Voxa::IOType motor) {
    auto named = [&](std::string_view operation) { return std::string(family) + std::string(operation); };
    static constexpr Instruction operations[]{
        {"Stop", {stopKind}},
        {"Brake"},
        {"Float"},
        {"Hold"},
        {"Power", {power}},
        {"Speed", {speed}},
        {"SpeedDegrees", {speed, degrees}},
        {"SpeedDuration", {speed, seconds}},
        {"SpeedPosition", {speed, Number("position", RotationPosition)}},
        {"PresetEncoder", {position}},
        {"SetLinearAcceleration", {rampSeconds}},
        {"SetLinearDeceleration", {rampSeconds}},
        {"SetProfileConfig", {isAcceleration, profile, rampMilliseconds}},
        {"SetMaxPower", {maxPower}},
    };
    for (auto& operation : operations) {
        auto name = named(operation.name);
        Add(Hardware, {{name, operation.inputs}});
    }
    auto speedName = named("GetSpeed"), positionName = named("GetPosition");
    Add(Hardware, {{speedName, Dec, Speed, {}, {motor}}, {positionName, Dec, RotationPosition, {}, {motor}}});
}

void Catalogue::AddSwitch() {
    auto record = Record(FlowControl, Instruction{"SwitchCase", {value}, SwitchCase}, {});
    // One lane for a value, one for all others; the user adds more.
    record.AuxiliaryParameterDefinitions = Define(std::array{Number("center")});
    views.push_back(std::make_shared<InstructionBlockDefinition>(std::move(record), 2));
}

void Catalogue::AddComment() {
    views.push_back(std::make_shared<CommentBlockDefinition>(
        Record(Undefined, Instruction{"Comment", {}, BlockShape::Comment}, {})));
}

void AddFlowControl(Catalogue& blocks) {
    blocks.Add(FlowControl, {{"Start", {}, Start}});
    blocks.AddTriggers(FlowControl, {{"StartOnTrue", {condition}, Start}, {"StartOnEdge", {condition}, Start}});
    blocks.Add(FlowControl, {
                                {"EventStart", {channel}, Start},
                                {"EventTrigger", {channel}},
                                {"WaitForTime", {Number("seconds", Time).From(1)}},
                                {"WaitForTrue", {condition}},
                                {"CountLoop", {Whole("count").From(2)}, Loop, 1},
                                {"WhileLoop", {condition}, Loop, 1},
                                {"LoopForever", {}, LoopForever, 1},
                                {"IfSwitch", {condition}, IfElse, 2},
                                {"ForkJoin", {}, IfElse, 2},
                            });
    blocks.AddSwitch();
    blocks.Add(FlowControl, {
                                {"InterruptOthers"},
                                {"End", {}, End},
                                {"TimerPreset", {Number("seconds", Time)}},
                                {"TimerReset"},
                                {"TimerStop"},
                                {"VariableScope", {variable}, Context, 1},
                            });
    blocks.Add(FlowControl, {{"TimerRead", Dec, Time}});
}

void AddMotors(Catalogue& blocks) {
    auto tachoMotors = ListOf(Voxa::IOTypes::TachoMotors);
    blocks.Add(Hardware, {{"PortWithIOType", Int, HubPort, {ioType}},
                          {"PortWithIOTypeAddressablePort", Int, HubPort, {hub, ioType}},
                          {"ServiceAvailable", Int, Plain, {ioType}}});
    blocks.Add(Hardware, {
                             {"MotorPower", {Port, power}},
                             {"MotorFloat", {Port}},
                             {"MotorBrake", {Port}},
                             {"TachoMotorSpeed", {Port, speed}},
                             {"TachoMotorSpeedDuration", {Port, speed, wholeSeconds}},
                             {"TachoMotorSpeedDegrees", {Port, speed, Whole("degrees", Rotation).From(360)}},
                             {"TachoMotorSpeedPosition", {Port, speed, position}},
                             {"TachoMotorAdvancedSpeedPosition", {Port, speed, position, endState, wait}},
                             {"TachoMotorSpeedAbsolutePosition",
                              {Port, speed, position, Whole("direction", RotationDirection), endState, wait}},
                             {"TachoMotorPresetPosition", {Port, position}},
                             {"TachoMotorHold", {Port}},
                             // The limit is for that port of every hub.
                             {"TachoMotorMaxPower", {Port, maxPower}},
                             {"TachoMotorAccelerationTime", {Port, rampSeconds}},
                             {"TachoMotorDecelerationTime", {Port, rampSeconds}},
                             {"SynchroMotorPower", {PairPort, power1, power2}},
                             {"SynchroTachoMotorSpeed", {PairPort, speed1, speed2}},
                             {"SynchroTachoMotorSpeedDuration", {PairPort, speed1, speed2, wholeSeconds}},
                             {"SynchroTachoMotorSpeedPosition", {PairPort, speed1, speed2, degrees}},
                             {"SynchroTachoMotorSpeedSteering", {PairPort, speed, steering}},
                             {"SynchroTachoMotorSpeedSteeringDuration", {PairPort, speed, steering, wholeSeconds}},
                             {"SynchroTachoMotorSpeedSteeringPosition", {PairPort, speed, steering, degrees}},
                         });
    blocks.Add(Hardware,
               {
                   {"TachoMotorGetSpeed", Dec, Speed, {Port}, tachoMotors},
                   {"TachoMotorGetPosition", Dec, RotationPosition, {Port}, tachoMotors},
                   {"TachoMotorGetAbsolutePosition", Dec, RotationPosition, {Port}, tachoMotors},
                   {"SpeedAndSteeringConverter",
                    Dec,
                    Plain,
                    {Number("x", HorizontalSlider), Number("y", VerticalSlider), Whole("result", SpeedAndSteering)}},
               });
}

// These find their motors themselves.
void AddDriveBase(Catalogue& blocks) {
    blocks.Add(Hardware, {
                             {"DrivebaseBothStop", {stopKind}},
                             {"DrivebaseBothBrake"},
                             {"DrivebaseBothFloat"},
                             {"DrivebaseBothHold"},
                             {"DrivebaseBothSpeedSteering", {speed, steering}},
                             {"DrivebaseBothSpeedSteeringDegrees", {speed, steering, degrees}},
                             {"DrivebaseBothSpeedSteeringDuration", {speed, steering, seconds}},
                             {"DrivebaseBothSpeedTank", {speed1, speed2}},
                             {"DrivebaseBothSpeedTankDegrees", {speed1, speed2, degrees}},
                             {"DrivebaseBothSpeedTankDuration", {speed1, speed2, seconds}},
                             {"DrivebaseBothPresetEncoder", {position}},
                             {"DrivebaseBothPresetEncoderIndividually", {position, position}},
                             {"DrivebaseBothSetLinearAcceleration", {rampSeconds}},
                             {"DrivebaseBothSetLinearDeceleration", {rampSeconds}},
                             {"DrivebaseBothSetProfileConfig", {isAcceleration, profile, rampMilliseconds}},
                             {"DrivebaseBothMaxPower", {maxPower}},
                         });
    blocks.Add(Hardware, {{"DrivebaseBothGetSpeed", Dec, Speed, {}, {VQIOTypeInternalMotorWithTacho}},
                          {"DrivebaseBothGetPosition", Dec, RotationPosition, {}, {VQIOTypeInternalMotorWithTacho}}});
    blocks.AddMotorFamily("DrivebasePortA", VQIOTypeInternalMotorWithTacho);
    blocks.AddMotorFamily("DrivebasePortB", VQIOTypeInternalMotorWithTacho);
    blocks.AddMotorFamily("EncMotor", VQIOTypeMotorWithTacho);
    blocks.Add(Hardware, {{"EncMotorPowerPort", {Whole("port", SmallInteger).Within(0, 1), power}}});
}

void AddSensors(Catalogue& blocks) {
    const std::vector colorSensors{VQIOTypeGlintSensor, VQIOTypePebbixTrainColorSensor, VQIOTypeQwibColorSensor,
                                   VQIOTypeGantrixColorSensor},
        distanceSensors{VQIOTypeGlintSensor, VQIOTypeGantrixDistanceSensor, VQIOTypeMotionSensor},
        reflectionSensors{VQIOTypeGlintSensor, VQIOTypePebbixTrainColorSensor, VQIOTypeQwibColorSensor},
        accelerometers{VQIOTypeInternalTiltSensorThreeAxis, VQIOTypeGantrix3AxisAccelerometer},
        angleSensors{VQIOTypeTiltSensor, VQIOTypeInternalTiltSensorThreeAxis, VQIOTypeGantrix3AxisOrientationSensor},
        hubTilt{VQIOTypeInternalTiltSensorThreeAxis};
    blocks.Add(SensorReporter,
               {
                   {"ColorSensor", Dec, GlintColorIn, {PortOrHub.From(0)}, colorSensors},
                   {"ReflectionSensor", Dec, ReflectedLight, {PortOrHub.From(0)}, reflectionSensors},
                   {"GlintReflectionSensorAddressablePort", Dec, ReflectedLight, {Port}, {VQIOTypeGlintSensor}},
                   {"GlintProximitySensorAddressablePort", Dec, Distance, {Port}, {VQIOTypeGlintSensor}},
                   {"ForceSensor", Dec, Percentage, {Port}, {VQIOTypeGantrixForceSensor}},
                   {"GenericDistanceSensor", Dec, Distance, {Port}, distanceSensors},
                   {"DistanceSensorAddressablePort", Dec, Distance, {Port}, {VQIOTypeMotionSensor}},
                   {"ButtonSensor", Dec, ButtonSensor, {PortOrHub}, {VQIOTypeRemoteControlButtonSensor}},
                   {"GestureSensor", Dec, Plain, {PortOrHub}, {VQIOTypeGantrixThreeAxisGestureSensor}},
                   {"Accelerometer", Dec, Plain, {PortOrHub, dimension}, accelerometers},
                   {"OrientationAngle", Dec, Plain, {PortOrHub, dimension}, angleSensors},
                   {"CurrentAddressablePort", Dec, Plain, {PortOrHub}, {VQIOTypeCurrent}},
                   {"VoltageAddressablePort", Dec, Plain, {PortOrHub}, {VQIOTypeVoltage}},
                   {"TiltSensorXAddressablePort", Dec, Plain, {Port}, {VQIOTypeTiltSensor}},
                   {"TiltSensorYAddressablePort", Dec, Plain, {Port}, {VQIOTypeTiltSensor}},
                   {"TiltSensorLumoAddressablePort", Dec, Plain, {Port}, {VQIOTypeTiltSensor}},
                   {"DrivebaseTiltGetAngleXAddressablePort", Dec, Plain, {PortOrHub}, hubTilt},
                   {"DrivebaseTiltGetAngleYAddressablePort", Dec, Plain, {PortOrHub}, hubTilt},
                   {"DrivebaseTiltGetOrientationAddressablePort", Dec, HubTiltOrientation, {PortOrHub}, hubTilt},
                   {"DrivebaseTiltGetImpactAddressablePort", Dec, Plain, {hub}, hubTilt},
                   {"DrivebaseTiltGetImpactBoolAddressablePort", Bool, Plain, {PortOrHub}, hubTilt},
                   {"GenericSensorData",
                    Dec,
                    Plain,
                    {Port, mode, Whole("index", SmallInteger)},
                    ListOf(Voxa::IOTypes::ExternalSensors)},
               });
    // These take the newest value of any hub.
    blocks.Add(SensorReporter, {
                                   {"DistanceSensor", Dec, Distance, {}, {VQIOTypeMotionSensor}},
                                   {"Current", Dec, Plain, {}, {VQIOTypeCurrent}},
                                   {"Voltage", Dec, Plain, {}, {VQIOTypeVoltage}},
                                   {"TiltSensorX", Dec, Plain, {}, {VQIOTypeTiltSensor}},
                                   {"TiltSensorY", Dec, Plain, {}, {VQIOTypeTiltSensor}},
                                   {"TiltSensorLumo", Dec, Plain, {}, {VQIOTypeTiltSensor}},
                                   {"DrivebaseTiltGetAngleX", Dec, Plain, {}, hubTilt},
                                   {"DrivebaseTiltGetAngleY", Dec, Plain, {}, hubTilt},
                                   {"DrivebaseTiltGetOrientation", Dec, HubTiltOrientation, {}, hubTilt},
                                   {"DrivebaseTiltGetImpact", Dec, Plain, {}, hubTilt},
                                   {"DrivebaseTiltGetImpactBool", Bool, Plain, {}, hubTilt},
                                   {"GlintColorIDSensor", Dec, GlintColorIn, {}, {VQIOTypeGlintSensor}},
                                   {"GlintProximitySensor", Dec, Distance, {}, {VQIOTypeGlintSensor}},
                                   {"GlintReflectionSensor", Dec, ReflectedLight, {}, {VQIOTypeGlintSensor}},
                                   {"ColorSensorColorID", Dec, GlintColorIn, {}, {VQIOTypePebbixTrainColorSensor}},
                                   {"MoveSensorSpeed", Dec, Speed, {}, {VQIOTypeMoveSensor}},
                               });
    // The tablet's own.
    blocks.Add(SensorReporter, {
                                   {"AccelerometerX", Int, SignedPercentage},
                                   {"AccelerometerY", Int, SignedPercentage},
                                   {"AccelerometerZ", Int},
                                   {"MicrophoneLevel", Dec, Volume},
                                   {"MicrophonePitch", Int},
                               });
    blocks.Add(AdvSensor,
               {
                   {"DrivebaseTiltConfigureImpact", {sensitivity}},
                   {"DrivebaseTiltConfigureImpactAddressablePort", {PortOrHub, sensitivity}},
                   {"DrivebaseTiltConfigureImpactThresholdHoldOff",
                    {Number("threshold").From(69).Within(0, 127), Number("hold-off").From(30).Within(1, 127)}},
                   {"DrivebaseTiltConfigureOrientation", {orientation}},
                   {"DrivebaseTiltConfigureOrientationAddressablePort", {PortOrHub, orientation}},
                   {"DrivebaseTiltPresetImpactCount", {count}},
                   {"DrivebaseTiltPresetImpactCountAddressablePort", {PortOrHub, count}},
                   {"TiltSensorSetModeAngle"},
                   {"TiltSensorSetModeTilt"},
                   {"SetColorAndDistanceSensorMode", {Port, mode}},
               });
}

void AddLightsAndSounds(Catalogue& blocks) {
    constexpr Input level = Number("level", Percentage).From(100);
    constexpr auto code = [](std::string_view name) { return Whole(name, Hexadecimal); };
    blocks.Add(Sound, {
                          {"LightPercentage", {Port, level}},
                          {"SetHubLightIndexColorAddressablePort", {PortOrHub, color}},
                          {"SetHubLightRGBColorAddressablePort", {PortOrHub, red, green, blue}},
                          {"GantrixDistanceSensorLightPercentage", {Port, level, level, level, level}},
                          {"GlintSensorSetColorAddressablePort", {Port, glintColor}},
                          {"SetHubLightIndexColor", {color}},
                          {"SetHubLightRGBColor", {red, green, blue}},
                          {"DrivebaseSetLEDColor", {color}},
                          {"DrivebaseRGBSetColor", {byte.From(255), byte, byte}},
                          {"GlintSensorSetColor", {glintColor}},
                          {"GlintSensorSetColorOff"},
                          {"GlintSensorSetColorBlue"},
                          {"GlintSensorSetColorGreen"},
                          {"GlintSensorSetColorRed"},
                          {"GlintSensorSetColorWhite"},
                          {"ZintleLEDMatrix",
                           {Port, Whole("pixel", ZintleLEDMatrix), color, Whole("intensity").From(10).Within(0, 10),
                            Whole("show", SendUpdate).From(1)}},
                          {"SendIRMessage", {Port, code("third digit"), code("second digit"), code("first digit")}},
                          {"PlaySound", {sound}},
                          {"PlaySoundWithoutEffects", {sound}},
                          {"PlaySoundLooping", {sound}},
                          {"PlaySoundWithEffects", {sound}},
                          {"PlaySoundWithEffectsChannel", {sound, effectChannel}},
                          {"PlaySoundNonBlockingEffectsChannel", {sound, effectChannel}},
                          {"StopSoundChannel", {effectChannel}},
                          {"BlockSoundVolume", {volume}},
                          {"BlockSoundVolumeChannel", {volume, effectChannel}},
                          {"SoundEffectsPitch", {pitch}},
                          {"SoundEffectsPitchChannel", {pitch, effectChannel}},
                          {"SoundEffectsEcho", {amount}},
                          {"SoundEffectsEchoChannel", {amount, effectChannel}},
                          {"SoundEffectsDistortion", {amount}},
                          {"SoundEffectsDistortionChannel", {amount, effectChannel}},
                          {"SoundEffectsKaos", {amount, effectChannel}},
                          {"SoundEffectsOff"},
                          {"SoundEffectsOffChannel", {effectChannel}},
                          {"PlaySoundIndex", {Whole("sound", SmallInteger)}},
                          {"PlayToneIndex", {Whole("tone", SmallInteger)}},
                      });
    blocks.Add(UserSound, {{"PlayUserRecordedSound", {sound.From(-1), effectChannel}}});
}

void AddVariablesAndMath(Catalogue& blocks) {
    auto hubPort = Whole("port", HubPort);
    hubPort.inheritsLimits = true; // of the parameter that the whole is plugged into
    blocks.Add(Variable, {{"VoxaDeviceAddressAndPortSelection", Int, HubPort, {hub, hubPort}},
                          {"LocalVariableFetch", Dec, Plain, {variable}},
                          {"GlobalVariableFetch", Dec, Plain, {variable}},
                          {"ReportValueFromOutsideQBE", Dec, Plain, {Whole("number")}}});
    blocks.Add(Variable, {{"LocalVariableStore", {variable, value}}, {"GlobalVariableStore", {variable, value}}});
    blocks.Add(Comparison, {
                               Comparing("EqualOperator"),
                               Comparing("LessThanOperator"),
                               Comparing("GreaterThanOperator"),
                               Comparing("NotEqualOperator"),
                               {"AndOperator", Bool, Plain, {Truth("first"), Truth("second")}, {}, BinaryInput},
                               {"OrOperator", Bool, Plain, {Truth("first"), Truth("second")}, {}, BinaryInput},
                               {"Negate", Bool, Plain, {condition}},
                               {"Edge", Bool, Plain, {condition}},
                               {"EdgeOperator", Bool, Plain, {condition}},
                               {"IfBool", Bool, Plain, {condition, Truth("then"), Truth("else")}},
                               {"IfNumber", Dec, Plain, {condition, Number("then"), Number("else")}},
                           });
    constexpr auto rule = "@additiveInput";
    blocks.Add(Math,
               {
                   Calculation("RandomOperator"),
                   Calculation("PlusOperator"),
                   Calculation("MinusOperator"),
                   {"MultiplyOperator",
                    Dec,
                    Plain,
                    {Ruled("first", "@multiplicationInputLeft"), Ruled("second", "@multiplicationInputRight").From(1)},
                    {},
                    BinaryInput,
                    "@multiplicationOutput"},
                   {"DivisionOperator",
                    Dec,
                    Plain,
                    {Ruled("first", "@dividendInput"), Ruled("second", "@divisorInput").From(1)},
                    {},
                    BinaryInput,
                    "@quotientOutput"},
                   Calculation("Max"),
                   Calculation("Min"),
                   {"Modulo", Dec, Plain, {value, Number("divisor").From(1)}, {}, BinaryInput},
                   {"Exponent", Dec, Plain, {value, Number("exponent").From(1)}, {}, BinaryInput},
                   {"Atan2", Dec, Plain, {Number("vertical"), Number("horizontal")}, {}, BinaryInput},
                   {"AdvancedMath", Dec, Plain, {Whole("operation", UnaryMathOperation), value}},
                   {"UnaryMathOperator", Dec, Plain, {Whole("operation", UnaryMathOperation), value}},
                   {"Clamp",
                    Dec,
                    Plain,
                    {Ruled("value", rule), Ruled("bound", rule), Ruled("other bound", rule).From(100)},
                    {},
                    RegularData,
                    "@additiveOutput"},
               });
}

void AddEvents(Catalogue& blocks) {
    blocks.Add(UIControl, {
                              {"SendBooleanEvent", {eventID, condition}},
                              {"SendFloatEvent", {eventID, value}},
                              {"SendVector2FloatEvent", {eventID, Number("x"), Number("y")}},
                              {"SendFloatDictionaryEvent", {eventID, key, value}},
                              {"SendValueOutOfQBE", {Whole("channel"), value}},
                              {"SetBlockColor",
                               {Number("red", Percentage), Number("green", Percentage), Number("blue", Percentage)}},
                          });
    blocks.Add(UIControl, {
                              {"ReceiveBooleanEvent", Bool, Plain, {eventID}},
                              {"ReceiveFloatEvent", Dec, Plain, {eventID}},
                              {"ReceiveVector2FloatEvent", Dec, Plain, {eventID, Whole("component", DimensionArrow)}},
                              {"ReceiveFloatDictionaryEvent", Dec, Plain, {eventID, key}},
                          });
}

// Programs that run on the hub itself.
void AddHubPrograms(Catalogue& blocks) {
    blocks.Add(AdvHardware, {
                                {"VMSelectCanvas", {byte}},
                                {"VMSetVariable", {byte, Whole("new value")}},
                                {"VMSubscribeToVariable", {byte}},
                                {"VMTriggerStrip", {byte}},
                            });
    blocks.Add(AdvHardware, {
                                {"VMInputTrigger", Dec, Plain, {}, {VQIOTypeZundraVM}},
                                {"VMCurrentCanvas", Dec, Plain, {}, {VQIOTypeZundraVM}},
                                {"VMGetVariable", Dec, Plain, {}, {VQIOTypeZundraVM}},
                            });
}

void AddForDevelopersAndOldPrograms(Catalogue& blocks) {
    blocks.Add(Undefined, {
                              {"SetLanguage", {Whole("language").From(1033)}},
                              {"DebugSetMode", {Whole("type"), Whole("port"), Whole("mode")}},
                              {"HaltAndCatchFire", {Whole("kind")}},
                          });
    // They do nothing any more.
    std::vector<std::string> tags{"deprecated"};
    blocks.Add(UIControl,
               std::initializer_list<Instruction>{{"ShowButton"},
                                                  {"HideButton"},
                                                  {"ShowCounter"},
                                                  {"HideCounter"},
                                                  {"ShowJoystick"},
                                                  {"HideJoystick"},
                                                  {"JoystickCleanupDbg"},
                                                  {"ShowSlider"},
                                                  {"HideSlider"}},
               tags);
    blocks.Add(UIControl,
               std::initializer_list<Reporter>{{"ButtonInput"},
                                               {"CounterInput"},
                                               {"JoystickHorizontal"},
                                               {"JoystickVertical"},
                                               {"JoystickSpeed"},
                                               {"JoystickSteering"},
                                               {"SliderInput"}},
               tags);
}

} // namespace

// Names and the order of parameters are what stored programs rely on: neither may change.
BlockDefinitionManager::MetadataViews BuiltinBlockDefinitions() {
    Catalogue blocks;
    AddFlowControl(blocks);
    AddMotors(blocks);
    AddDriveBase(blocks);
    AddSensors(blocks);
    AddLightsAndSounds(blocks);
    AddVariablesAndMath(blocks);
    AddEvents(blocks);
    AddHubPrograms(blocks);
    AddForDevelopersAndOldPrograms(blocks);
    blocks.AddComment();
    return std::move(blocks.views);
}

} // namespace Programming
