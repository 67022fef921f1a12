#include "Models.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

namespace HubSim {

namespace {

using enum Format;
using enum Direction;
using enum Voxa::IOType;

constexpr Range percent{-100, 100}, share{0, 100};

double MotorSpeed(const Situation& now) {
    return now.motor->Speed();
}

double MotorPosition(const Situation& now) {
    return now.motor->Position();
}

// The absolute angle of the axle, from -180 to 179 degrees.
double MotorMark(const Situation& now) {
    double position = std::round(now.motor->Position());
    return position - 360 * std::floor((position + 180) / 360);
}

// The value that the app has last written to the mode, for example the color of a light.
template <class Value>
double Written(const Situation& now) {
    auto start = sizeof(Value) * static_cast<std::size_t>(now.dataSet);
    if (now.written.size() < start + sizeof(Value))
        return 0;
    return Voxa::ByteReader(now.written.subspan(start)).Read<Value>();
}
constexpr Source Written8 = Written<std::int8_t>, Written16 = Written<std::int16_t>, Written32 = Written<std::int32_t>;

template <int Value>
double Still(const Situation&) {
    return Value;
}

// Simulates a reading that moves back and forth between two values. If the mode has several data sets, such as x, y and
// z, each one follows a little later than the one before.
template <int Low, int High, int Seconds>
double Swing(const Situation& now) {
    double turns = now.time / Seconds - now.dataSet / 8.0;
    return (Low + High) / 2.0 + (High - Low) / 2.0 * std::sin(2 * std::numbers::pi * turns);
}

// Simulates bricks that pass the sensor: blue, green, yellow, red, white, then none.
double Color(const Situation& now) {
    static constexpr double colors[] = {3, 5, 7, 9, 10, -1};
    return colors[static_cast<std::size_t>(now.time / 3) % std::size(colors)];
}

double ColorAndDistance(const Situation& now) {
    static constexpr Source parts[] = {Color, Swing<0, 10, 8>, Still<0>, Swing<0, 100, 12>};
    return parts[now.dataSet](now);
}

double Millivolts(const Situation& now) {
    return 6600 + 24 * now.batteryLevel - 150 * now.load;
}

double Milliamperes(const Situation& now) {
    return 35 + 220 * now.load;
}

std::vector<ModeModel> PlainMotorModes() {
    return {{"POWER", "PCT", TYPE_8BIT, 1, percent, percent, percent, Output, MotorSpeed}};
}

std::vector<ModeModel> TachoMotorModes() {
    auto modes = PlainMotorModes();
    modes.push_back({"SPEED", "PCT", TYPE_8BIT, 1, percent, percent, percent, Both, MotorSpeed});
    modes.push_back({"POSITION", "DEG", TYPE_32BIT, 1, {-1e6, 1e6}, percent, {-1e6, 1e6}, Both, MotorPosition});
    return modes;
}

std::vector<ModeModel> AngularMotorModes() {
    auto modes = TachoMotorModes();
    modes.push_back({"ABSOLUTE", "DEG", TYPE_16BIT, 1, {-180, 179}, percent, {-180, 179}, Both, MotorMark});
    return modes;
}

const std::vector<IOModel> models{
    {VQIOTypeMotor, PlainMotorModes(), {}, 1500},
    {VQIOTypeTrainMotor, PlainMotorModes(), {}, 2000},
    {VQIOTypeQXMotor, PlainMotorModes(), {}, 2000},
    {VQIOTypeMotorWithTacho, TachoMotorModes(), {0b0110}, 1400},
    {VQIOTypeInternalMotorWithTacho, TachoMotorModes(), {0b0110}, 1500},
    {VQIOTypeGantrixMotorL, AngularMotorModes(), {0b1110}, 1900},
    {VQIOTypeGantrixMotorXL, AngularMotorModes(), {0b1110}, 1900},
    {VQIOTypeGantrixAzureAngularMotorM, AngularMotorModes(), {0b1110}, 1100},
    {VQIOTypeGantrixAzureAngularMotorL, AngularMotorModes(), {0b1110}, 1050},
    {VQIOTypeGantrixAzureAngularMotorS, AngularMotorModes(), {0b1110}, 660},
    {VQIOTypeGantrixGreyAngularMotorM, AngularMotorModes(), {0b1110}, 1100},
    {VQIOTypeGantrixGreyAngularMotorL, AngularMotorModes(), {0b1110}, 1050},

    {VQIOTypeLight, {{"LIGHT", "PCT", TYPE_8BIT, 1, share, share, share, Output, Written8}}},
    {VQIOTypeRGBLight,
     {{"COLOR", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Output, Written8},
      {"RGB", "", TYPE_8BIT, 3, {0, 255}, share, {0, 255}, Output, Written8}}},
    {VQIOTypeChargingLight, {{"COLOR", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Both, Written8}}},
    {VQIOTypeZintleLEDMatrix,
     {{"LEVEL", "", TYPE_8BIT, 1, {-9, 9}, percent, {-9, 9}, Output, Written8},
      {"COLOR", "", TYPE_8BIT, 3, {0, 10}, share, {0, 10}, Output, Written8},
      {"PIXEL", "", TYPE_8BIT, 9, {0, 170}, share, {0, 170}, Output, Written8},
      {"TRANSITION", "", TYPE_8BIT, 1, {0, 2}, share, {0, 2}, Output, Written8}}},
    {VQIOTypeSoundPlayer,
     {{"TONE", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Output, Written8, 0.5},
      {"SOUND", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Output, Written8, 1.5}}},
    {VQIOTypePiezoTone, {{"TONE", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Output, Written8, 0.5}}},

    {VQIOTypeVoltage, {{"VOLTAGE", "mV", TYPE_16BIT, 1, {0, 9600}, share, {0, 9600}, Input, Millivolts}}},
    {VQIOTypeCurrent, {{"CURRENT", "mA", TYPE_16BIT, 1, {0, 2400}, share, {0, 2400}, Input, Milliamperes}}},
    {VQIOTypeInternalTiltSensorThreeAxis,
     {{"ANGLE", "DEG", TYPE_8BIT, 2, {-90, 90}, percent, {-90, 90}, Input, Swing<-20, 20, 10>},
      {"TILT", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Still<0>},
      {"ORIENTATION", "", TYPE_8BIT, 1, {0, 6}, share, {0, 6}, Input, Still<0>},
      {"IMPACT", "", TYPE_32BIT, 1, {0, 1e6}, share, {0, 1e6}, Both, Written32},
      {"ACCELERATION", "", TYPE_8BIT, 3, percent, percent, percent, Input, Swing<-30, 30, 10>},
      {"MOUNTING", "", TYPE_8BIT, 1, {0, 6}, share, {0, 6}, Output, Written8},
      {"KNOCKS", "", TYPE_8BIT, 2, {0, 127}, share, {0, 127}, Output, Written8}},
     {0b11101}},
    {VQIOTypeGantrixThreeAxisGestureSensor, {{"GESTURE", "", TYPE_8BIT, 1, {0, 4}, share, {0, 4}, Input, Still<0>}}},
    {VQIOTypeGantrix3AxisAccelerometer,
     {{"GRAVITY", "mG", TYPE_16BIT, 3, {-8000, 8000}, percent, {-8000, 8000}, Input, Swing<-300, 300, 10>}}},
    {VQIOTypeGantrix3AxisGyroSensor,
     {{"ROTATION", "DPS", TYPE_16BIT, 3, {-2000, 2000}, percent, {-2000, 2000}, Input, Swing<-12, 12, 10>}}},
    {VQIOTypeGantrix3AxisOrientationSensor,
     {{"ANGLE", "DEG", TYPE_16BIT, 3, {-180, 180}, percent, {-180, 180}, Input, Swing<-20, 20, 10>}}},
    {VQIOTypeGantrixTemperatureSensor,
     {{"TEMPERATURE", "DEG", TYPE_16BIT, 1, {-900, 900}, percent, {-90, 90}, Input, Still<245>}}},
    {VQIOTypeZundraVM,
     {{"STATUS", "", TYPE_8BIT, 1, {0, 127}, share, {0, 127}, Both, Written8},
      {"CANVAS", "", TYPE_8BIT, 1, {0, 127}, share, {0, 127}, Both, Written8},
      {"VARIABLE", "", TYPE_32BIT, 1, {-1e6, 1e6}, percent, {-1e6, 1e6}, Both, Still<0>}},
     {0b111}},

    {VQIOTypeORRINGameEngine,
     {{"CHAL", "", TYPE_16BIT, 2, {0, 32767}, share, {0, 32767}, Both, Written16},
      {"VERS", "", TYPE_32BIT, 1, {0, 1e6}, share, {0, 1e6}, Input, Still<1>},
      {"EVENTS", "", TYPE_16BIT, 2, {0, 32767}, share, {0, 32767}, Input, Still<0>}}},
    {VQIOTypeORRINFriendship, {{"EVENTS", "", TYPE_16BIT, 2, {0, 32767}, share, {0, 32767}, Both, Written16}}},
    {VQIOTypeORRINGesture, {{"GESTURE", "", TYPE_16BIT, 1, {0, 32767}, share, {0, 32767}, Input, Still<0>}}},
    {VQIOTypeORRINDisplay, {{"PICTURE", "", TYPE_8BIT, 2, {0, 127}, share, {0, 127}, Output, Written8}}},
    {VQIOTypeORRINTag, {{"TAG", "", TYPE_16BIT, 2, {0, 32767}, share, {0, 32767}, Input, Still<0>}}},
    {VQIOTypeORRINPants, {{"PANTS", "", TYPE_8BIT, 1, {0, 63}, share, {0, 63}, Input, Still<0>}}},

    {VQIOTypeTiltSensor,
     {{"ANGLE", "DEG", TYPE_8BIT, 2, {-45, 45}, percent, {-45, 45}, Input, Swing<-30, 30, 9>},
      {"TILT", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Still<0>},
      {"CRASH", "", TYPE_8BIT, 3, share, share, share, Input, Still<0>}}},
    {VQIOTypeMotionSensor,
     {{"DETECT", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Swing<0, 10, 7>},
      {"COUNT", "", TYPE_32BIT, 1, {0, 1e6}, share, {0, 1e6}, Input, Still<0>}}},
    {VQIOTypeMoveSensor, {{"SPEED", "", TYPE_8BIT, 1, percent, percent, percent, Input, Swing<-20, 20, 10>}}},
    {VQIOTypeRemoteControlButtonSensor,
     {{"RCKEY", "", TYPE_8BIT, 1, {-1, 1}, percent, {-1, 1}, Input, Still<0>},
      {"KEYA", "", TYPE_8BIT, 1, {-1, 1}, percent, {-1, 1}, Input, Still<0>}}},
    {VQIOTypeGlintSensor,
     {{"COLOR", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Color},
      {"DETECT", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Swing<0, 10, 8>},
      {"COUNT", "", TYPE_32BIT, 1, {0, 1e6}, share, {0, 1e6}, Both, Written32},
      {"REFLECTION", "PCT", TYPE_8BIT, 1, share, share, share, Input, Swing<0, 100, 12>},
      {"AMBIENT", "PCT", TYPE_8BIT, 1, share, share, share, Input, Still<40>},
      {"LIGHT", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Output, Written8},
      {"RGB", "", TYPE_16BIT, 3, {0, 1023}, share, {0, 1023}, Input, Swing<0, 1023, 9>},
      {"INFRARED", "", TYPE_16BIT, 1, {0, 32767}, share, {0, 32767}, Output, Still<0>},
      {"SPECIAL", "", TYPE_8BIT, 4, share, share, share, Both, ColorAndDistance},
      {"DEBUG", "", TYPE_16BIT, 2, {0, 1023}, share, {0, 1023}, Input, Still<0>},
      {"CALIBRATION", "", TYPE_16BIT, 8, {0, 32767}, share, {0, 32767}, Input, Still<0>}}},
    {VQIOTypePebbixTrainColorSensor,
     {{"COLOR", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Color},
      {"TAG", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Still<0>},
      {"REFLECTION", "PCT", TYPE_8BIT, 1, share, share, share, Input, Swing<0, 100, 12>},
      {"RGB", "", TYPE_16BIT, 3, {0, 1023}, share, {0, 1023}, Input, Swing<0, 1023, 9>}}},
    {VQIOTypeQwibColorSensor,
     {{"COLOR", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Color},
      {"REFLECTION", "PCT", TYPE_8BIT, 1, share, share, share, Input, Swing<0, 100, 12>}}},
    {VQIOTypeGantrixColorSensor,
     {{"COLOR", "", TYPE_8BIT, 1, {0, 10}, share, {0, 10}, Input, Color},
      {"REFLECTION", "PCT", TYPE_8BIT, 1, share, share, share, Input, Swing<0, 100, 12>},
      {"AMBIENT", "PCT", TYPE_8BIT, 1, share, share, share, Input, Still<40>},
      {"LIGHT", "PCT", TYPE_8BIT, 4, share, share, share, Output, Written8},
      {"RREFL", "", TYPE_16BIT, 2, {0, 1024}, share, {0, 1024}, Input, Swing<0, 1024, 12>},
      {"RGBI", "", TYPE_16BIT, 4, {0, 1024}, share, {0, 1024}, Input, Swing<0, 1024, 9>},
      {"HSV", "", TYPE_16BIT, 3, {0, 360}, share, {0, 360}, Input, Swing<0, 360, 9>}}},
    {VQIOTypeGantrixDistanceSensor,
     {{"DISTANCE", "CM", TYPE_16BIT, 1, {0, 250}, share, {0, 250}, Input, Swing<4, 80, 8>},
      {"NEAR", "CM", TYPE_16BIT, 1, {0, 32}, share, {0, 32}, Input, Swing<4, 30, 8>},
      {"LISTEN", "", TYPE_8BIT, 1, {0, 1}, share, {0, 1}, Input, Still<0>},
      {"TRAVEL", "", TYPE_16BIT, 1, {0, 14577}, share, {0, 14577}, Input, Swing<200, 4600, 8>},
      {"PING", "", TYPE_8BIT, 1, {0, 1}, share, {0, 1}, Output, Written8},
      {"LIGHT", "PCT", TYPE_8BIT, 4, share, share, share, Output, Written8}}},
    {VQIOTypeGantrixForceSensor,
     {{"FORCE", "N", TYPE_8BIT, 1, share, share, {0, 10}, Input, Still<0>},
      {"TOUCHED", "", TYPE_8BIT, 1, {0, 1}, share, {0, 1}, Input, Still<0>}}},
};

} // namespace

const IOModel& IOModelOf(Voxa::IOType type) {
    for (auto& model : models)
        if (model.type == type)
            return model;
    throw std::invalid_argument("Nothing simulates " + Engine::ToText(type));
}

} // namespace HubSim
