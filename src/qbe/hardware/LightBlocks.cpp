/*
 * Registers the blocks for lights: the light of the hub itself, lights and LED matrices on ports,
 * and the colors and IR messages of Glint sensors. Each table row joins a function that finds the
 * service with one that fills in and sends a command. If the finder returns null, the block is
 * done at once. Hub lights and matrices are switched to the matching mode before their command
 * goes out. Pictures for matrices are kept in `BluetoothDeviceManager`, because several blocks can
 * draw on one picture before it is sent.
 */
#include "HardwareBlocks.h"

#include "BluetoothDeviceManager.h"
#include "HardwareFamily.h"
#include "devicesdk/ModeNumbers.h"
#include "devicesdk/commands/GenericCommands.h"
#include "devicesdk/commands/SensorCommands.h"
#include "foundation/util/HexStringUtil.h"

namespace Programming {

namespace {

using Common::HexStringUtil::ByteArrayToString;
using Voxa::VoxaRGBLight::SetColorCommand;
using Voxa::VoxaRGBLight::SetColorIndexCommand;
using enum Voxa::IOType;

// Finds the service on the port that the first parameter names, if it has this type.
FindService OnPortWith(Voxa::IOType type, Voxa::DevicePort hubItself = Voxa::DevicePort::Unknown) {
    return [=](const Operands& read) {
        auto service = VoxaDeviceServiceLocator::GetService(read.Int(0), hubItself);
        // Another type on this port gives null, so the block ends without sending a command that
        // the service was not meant to get.
        return service && service->IoType() == type ? service : nullptr;
    };
}

ServicePointer FirstHubLight(const Operands&) {
    // Goes on to the next hub if one has no such light, while `OnFirstHub` gives up after the
    // first.
    for (auto& device : VoxaDeviceServiceLocator::ReadyDevices())
        if (auto light = VoxaDeviceServiceLocator::GetService(Voxa::DevicePort::InternalRGBLight, *device);
            light && light->IoType() == VQIOTypeRGBLight)
            return light;
    return nullptr;
}

SetColorIndexCommand Indexed(int colorCode) {
    constexpr int black = 1, white = 10;
    SetColorIndexCommand command;
    // Code 1 becomes 0. Other codes are limited to the range from 0 to 10, so -3 becomes 0 and 12
    // becomes 10.
    command.ColorIndex = colorCode == black ? 0 : std::clamp(colorCode, 0, white); // black switches the light off
    return command;
}

SetColorCommand Mixed(const Operands& read, std::size_t first, float most) {
    auto part = [&](std::size_t index) {
        // Scales from 0 to `most` up to 0 to 255, in floating point. With `most` at 100, 50 gives
        // 127.5 and 150 gives 255. With `most` at 255, values in range stay the same.
        return std::clamp(static_cast<float>(read.Int(first + index)), 0.0f, most) * 255 / most;
    };
    SetColorCommand command;
    command.R = part(0);
    command.G = part(1);
    command.B = part(2);
    return command;
}

// Sends a color to the light. Always sets the matching mode first, because the last mode that the light has reported
// may be out of date.
template <class Command>
void Show(ServiceCommands& light, const Command& color, WhenInterrupted interrupted = WhenInterrupted::Rest) {
    using namespace Voxa::RGBLightMode;
    light.Service->UpdateCurrentInputFormatWithNewMode(std::is_same_v<Command, SetColorCommand> ? Absolute : Discrete);
    light.Send(color, interrupted);
}

// These finders must be defined above the tables: objects in one source file are initialized in
// order, and the rows copy them.
const auto hubLight = OnPortWith(VQIOTypeRGBLight, Voxa::DevicePort::InternalRGBLight);
const auto onlyHubLight = OnFirstHub(VQIOTypeRGBLight);

// The two drivebase rows use `GoOn`, so their color stays when the thread is interrupted. For the
// other rows, an interruption resets the light.
const HardwareRow hubLights[]{
    {"SetHubLightIndexColor", FirstHubLight, [](auto& read, auto& light) { Show(light, Indexed(read.Int(0))); }},
    {"SetHubLightRGBColor", FirstHubLight, [](auto& read, auto& light) { Show(light, Mixed(read, 0, 100)); }},
    {"SetHubLightIndexColorAddressablePort", hubLight,
     [](auto& read, auto& light) { Show(light, Indexed(read.Int(1))); }},
    {"SetHubLightRGBColorAddressablePort", hubLight, [](auto& read, auto& light) { Show(light, Mixed(read, 1, 100)); }},
    {"DrivebaseSetLEDColor", onlyHubLight,
     [](auto& read, auto& light) { Show(light, Indexed(read.Int(0)), WhenInterrupted::GoOn); }},
    {"DrivebaseRGBSetColor", onlyHubLight,
     [](auto& read, auto& light) { Show(light, Mixed(read, 0, 255), WhenInterrupted::GoOn); }},
};

void SetDistanceSensorLights(ServiceCommands& sensor, float first, float second, float third, float fourth) {
    Voxa::VoxaGantrixDistanceSensor::SetLightPercentageCommand command;
    command.Percentage0 = Engine::Truncate(first);
    command.Percentage1 = Engine::Truncate(second);
    command.Percentage2 = Engine::Truncate(third);
    command.Percentage3 = Engine::Truncate(fourth);
    sensor.Send(command);
}

// Changes one pixel of the picture. The picture is only sent if the last parameter is not 0.
void SetPixel(const Operands& read, ServiceCommands& matrix) {
    // A reference to the stored picture, so this pixel is still there when a later block draws the
    // next one. The first use creates the picture.
    auto& picture = BluetoothDeviceManager::Instance->LEDPicture(read.Int(0));
    auto& pixels = picture.intensityAndColorMatrix;
    int pixel = read.Int(1);
    // A pixel outside the picture is ignored, but the picture can still be sent below.
    if (pixel >= 0 && static_cast<std::size_t>(pixel) < pixels.size())
        pixels[static_cast<std::size_t>(pixel)] = {read.Int(2), read.Int(3)};
    // Nothing is sent, so the block completes at once. A program can set many pixels this way and
    // send them as one command.
    if (read.Int(4) == 0)
        return;
    matrix.Service->UpdateCurrentInputFormatWithNewMode(Voxa::VoxaLEDMatrixMode::Pixel);
    // `Send` takes a copy, so the adjustments made before sending do not change the stored
    // picture.
    matrix.Send(picture);
}

const HardwareRow lights[]{
    {"LightPercentage", OnPort,
     [](auto& read, auto& light) {
         float level = read.Number(1);
         Voxa::VoxaSingleColorLight::SetPercentCommand command;
         command.Percentage = Engine::Truncate(level);
         light.Send(command);
         // Offers the same level for all four lights of a distance sensor. This does nothing if
         // the command above was already sent.
         SetDistanceSensorLights(light, level, level, level, level);
     }},
    {"GantrixDistanceSensorLightPercentage", OnPort,
     [](auto& read, auto& light) {
         SetDistanceSensorLights(light, read.Number(1), read.Number(2), read.Number(3), read.Number(4));
     }},
    {"ZintleLEDMatrix", OnPortWith(VQIOTypeZintleLEDMatrix), SetPixel},
};

void Write(ServiceCommands& sensor, int mode, std::initializer_list<std::uint8_t> data) {
    sensor.Send(Voxa::WriteDataDirectForModeCommand(mode, ByteArrayToString(data)), WhenInterrupted::GoOn);
}

void SetColor(ServiceCommands& sensor, std::uint8_t color) {
    Write(sensor, Voxa::VQGlintSensorMode::Spec1, {0, 0, color, 0});
}

void SendIRMessage(const Operands& read, ServiceCommands& sensor) {
    auto low = [](int value) { return value & 0x0F; };
    int channel = read.Int(1), high = read.Int(2), data = read.Int(3);
    // Packs two values of four bits into the first byte. With channel 2, high 5 and data 3, the
    // bytes are 0x53 and 0x02. Larger values lose their upper bits, so 18 counts as 2.
    Write(sensor, Voxa::VQGlintSensorMode::IRTx,
          {static_cast<std::uint8_t>(low(high) << 4 | low(data)), static_cast<std::uint8_t>(low(channel))});
}

// The color is a template argument so that a row can name a plain function that needs no operands.
template <int Color>
void SetFixedColor(const Operands&, ServiceCommands& sensor) {
    SetColor(sensor, Color);
}

const auto firstGlintSensor = OnFirstHub(VQIOTypeGlintSensor);

const HardwareRow glintSensors[]{
    {"GlintSensorSetColorOff", firstGlintSensor, SetFixedColor<0>},
    {"GlintSensorSetColorBlue", firstGlintSensor, SetFixedColor<3>},
    {"GlintSensorSetColorGreen", firstGlintSensor, SetFixedColor<5>},
    {"GlintSensorSetColorRed", firstGlintSensor, SetFixedColor<9>},
    {"GlintSensorSetColorWhite", firstGlintSensor, SetFixedColor<10>},
    {"GlintSensorSetColor", firstGlintSensor,
     [](auto& read, auto& sensor) {
         // Goes through a signed byte, so -1 is written as 255.
         SetColor(sensor, static_cast<std::uint8_t>(Engine::RoundHalfToEven<std::int8_t>(read.Number(0))));
     }},
    {"GlintSensorSetColorAddressablePort", OnPortWith(VQIOTypeGlintSensor),
     [](auto& read, auto& sensor) { SetColor(sensor, Engine::RoundHalfToEven<std::uint8_t>(read.Number(1))); }},
    {"SendIRMessage", OnPortWith(VQIOTypeGlintSensor), SendIRMessage},
};

} // namespace

void AddLightBlocks() {
    AddBlocks(hubLights);
    AddBlocks(lights);
    AddBlocks(glintSensors);
}

} // namespace Programming
