/*
 * Checks the bytes that the light blocks send to hub lights, lamps, an LED matrix and a Glint
 * sensor. `LightRun` plugs the lamp and the matrix into the second hub, and `HubRun::Run` plays
 * the blocks of a case and returns the packets. A hub light needs a mode packet before its color,
 * so the expected texts hold pairs of packets for port 50. The last two tests look at what a stop
 * does to a color and to a picture.
 */
#include "HubRun.h"
#include "qbe/hardware/HardwareBlocks.h"

#include <gtest/gtest.h>

using namespace Programming;
using Voxa::DeviceType;

namespace {

// Runs programs with two hubs: a robot with a Glint sensor on port C, and a digger with a light on port A, an LED
// matrix on port B, and sensors on ports C and D.
struct LightRun : HubRun {
    LightRun() : HubRun{DeviceType::Hub64, DeviceType::Hub128} {
        AddLightBlocks();
        for (auto [port, type] :
             {std::pair(0, Voxa::IOType::VQIOTypeLight), {1, Voxa::IOType::VQIOTypeZintleLEDMatrix}}) {
            Hubs[1]->Detach(port);
            Hubs[1]->Attach(port, type);
        }
        // Gives the hub time to report the new devices. The packets sent meanwhile are then
        // discarded, so that they don't appear in the first case.
        Frames(100);
        Told();
    }
};

// Values out of range are limited, not rejected. Color 12 becomes 10 (0A) and -3 becomes 0, while
// the Glint sensor takes up to 255, so 300 becomes FF. `SendIRMessage` instead keeps the lowest
// four bits of its values: 17, 20 and 23 give the same packet as 1, 4 and 7.
TEST(LightBlocks, LightUp) {
    LightRun run;
    // `DrivebaseRGBSetColor` takes values up to 255, but `SetHubLightRGBColor` takes percentages
    // and drops the fraction: 50 becomes 127 (7F) and 1 becomes 2. `GlintSensorSetColor` rounds
    // halves to the even number, so 9.5 gives 10 and 8.5 gives 8.
    for (auto [blocks, told] : std::initializer_list<std::pair<const char*, const char*>>{
             // Color 1 is black, which switches the light off.
             {"DrivebaseSetLEDColor(-3) DrivebaseSetLEDColor(1) DrivebaseSetLEDColor(2) DrivebaseSetLEDColor(12)",
              "0:50 mode 0, 0:50 51-00-00, 0:50 mode 0, 0:50 51-00-00, 0:50 mode 0, 0:50 51-00-02, 0:50 mode 0, "
              "0:50 51-00-0A, "},
             {"DrivebaseRGBSetColor(300, 128, -1) DrivebaseRGBSetColor(0, 0, 0)",
              "0:50 mode 1, 0:50 51-01-FF-80-00, 0:50 mode 1, 0:50 51-01-00-00-00, "},
             {"SetHubLightIndexColor(9) SetHubLightIndexColor(9)",
              "0:50 mode 0, 0:50 51-00-09, 0:50 mode 0, 0:50 51-00-09, "},
             // Two strips at once: each color is sent directly after its mode.
             {"SetHubLightRGBColor(100, 50, 150); Start SetHubLightIndexColor(9)",
              "0:50 mode 1, 0:50 51-01-FF-7F-FF, 0:50 mode 0, 0:50 51-00-09, "},
             {"SetHubLightRGBColor(100, 50, 150)", "0:50 mode 1, 0:50 51-01-FF-7F-FF, "},
             {"SetHubLightIndexColorAddressablePort(-101, 9)", "1:50 mode 0, 1:50 51-00-09, "},
             {"SetHubLightRGBColorAddressablePort(-101, -20, 100, 1)", "1:50 mode 1, 1:50 51-01-00-FF-02, "},

             {"LightPercentage(100, 50.9) LightPercentage(103, 50.9)", "1:0 51-00-32, 1:3 51-05-32-32-32-32, "},
             {"GantrixDistanceSensorLightPercentage(103, 100, 50.9, -5, 0)", "1:3 51-05-64-32-00-00, "},

             {"GlintSensorSetColorOff GlintSensorSetColorBlue GlintSensorSetColorGreen",
              "0:2 51-08-00-00-00-00, 0:2 51-08-00-00-03-00, 0:2 51-08-00-00-05-00, "},
             {"GlintSensorSetColorRed GlintSensorSetColorWhite", "0:2 51-08-00-00-09-00, 0:2 51-08-00-00-0A-00, "},
             {"GlintSensorSetColor(9.5) GlintSensorSetColor(8.5)", "0:2 51-08-00-00-0A-00, 0:2 51-08-00-00-08-00, "},
             {"GlintSensorSetColorAddressablePort(2, 300) GlintSensorSetColorAddressablePort(2, -4)",
              "0:2 51-08-00-00-FF-00, 0:2 51-08-00-00-00-00, "},
             {"SendIRMessage(2, 1, 4, 7) SendIRMessage(2, 17, 20, 23)", "0:2 51-07-47-01, 0:2 51-07-47-01, "},

             // Nothing that these blocks can control is attached to these ports.
             {"SetHubLightIndexColorAddressablePort(2, 9) LightPercentage(102, 50) LightPercentage(3, 50)", ""},
             {"GlintSensorSetColorAddressablePort(-1, 9) SendIRMessage(102, 1, 4, 7) ZintleLEDMatrix(100, 0, 9, 9, 1)",
              ""},
         })
        EXPECT_EQ(run.Run(blocks), told) << blocks;
}

TEST(LightBlocks, ShowTheirColorAfterAQuickRestart) {
    LightRun run;
    run.Write("Start DrivebaseRGBSetColor(300, 128, -1)");
    run.Manager.GlobalStart();
    run.Frames(10);
    run.Manager.GlobalStop();
    // No frame runs between the stop and this start, so the reset of the lights and the new
    // program fall together.
    run.Manager.GlobalStart();
    run.Told();
    run.Frames(10);
    auto told = run.Told();
    // Packets of the reset may come first, but the color of the program has to be the last one, or
    // the light would stay dark.
    EXPECT_TRUE(told.ends_with("0:50 mode 1, 0:50 51-01-FF-80-00, ")) << told;
}

TEST(LightBlocks, DrawAPictureUntilTheProgramEnds) {
    LightRun run;
    // With 0 as the last argument, a pixel is only remembered and nothing is sent.
    EXPECT_EQ(run.Run("ZintleLEDMatrix(101, 0, 9, 10, 0) ZintleLEDMatrix(101, 9, 9, 10, 0)"), "");
    // The 1 at the end sends the picture with both pixels: A9 at index 1 and 53 at index 8, each
    // with the brightness in the upper half. The pixel that the previous run set at index 0 is
    // gone, since the stop cleared the picture.
    EXPECT_EQ(run.Run("ZintleLEDMatrix(101, 1, 9, 10, 0) ZintleLEDMatrix(101, 8, 3, 5, 1)"),
              "1:1 mode 2, 1:1 51-02-00-A9-00-00-00-00-00-00-53-00-00, ");
}

} // namespace
