/*
 * Runs the debug blocks in small programs and checks what they do to simulated hubs, to the count
 * of web requests and to the log. Two of the tests go through `HubRun` and look at port modes or
 * at the commands that reached the hub. The third needs no hub, so it uses a plain `ProgramRun`.
 */
#include "HubRun.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/hardware/HardwareBlocks.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

using namespace Programming;

namespace {

TEST(DebugBlocks, ChangeTheModeOfSensors) {
    HubRun run{Voxa::DeviceType::Hub128, Voxa::DeviceType::Hub128};
    AddDebugBlocks();
    auto motorModes = [] {
        std::string modes;
        for (auto& device : Voxa::VoxaDeviceManager::Instance()->Devices())
            for (int port : {0, 1})
                modes += std::to_string(device->FindService(port)->InputFormat()->Mode);
        return modes;
    };
    // The cases build on each other, because the modes stay set between them. The second one moves
    // only port 1 of both hubs to mode 3, and mode -1 then leaves "1313" as it was.
    for (auto [block, modes] : {std::pair("DebugSetMode(46, 0, 1)", "1111"),
                                {"DebugSetMode(46, 1, 3)", "1313"},
                                {"DebugSetMode(46, 0, -1)", "1313"}}) {
        SCOPED_TRACE(block);
        run.Write(std::string("Start ") + block + " Say(1)");
        run.Manager.GlobalStart();
        EXPECT_EQ(run.Frames(1), "1");
        run.Frames(20);
        EXPECT_EQ(motorModes(), modes);
        run.Canvas.World.DeleteAllSnapBlocks();
    }
}

TEST(DebugBlocks, BrakeMotors) {
    HubRun run{Voxa::DeviceType::Hub64};
    AddDebugBlocks();
    // The pause makes 22 the last to send. Its command goes to port 16, which joins ports 0 and 1.
    run.Write("Start HaltAndCatchFire(20) HaltAndCatchFire(21) HaltAndCatchFire(23) Pause(5) HaltAndCatchFire(22)");
    run.Manager.GlobalStart();
    run.Frames(10);
    EXPECT_EQ(run.Told(), "0:0 51-00-7F, 0:1 51-00-7F, 0:3 51-00-7F, 0:16 51-00-7F, ");
}

TEST(DebugBlocks, BringAboutRareSituations) {
    ProgramRun run;
    AddDebugBlocks();
    LogRecorder log;
    // The counter outlives a single program, so only its growth is compared.
    auto requests = UrlUtil::counts.accWwwCount;
    run.Write("Start HaltAndCatchFire(10) HaltAndCatchFire(11) HaltAndCatchFire(99) Say(1) HaltAndCatchFire(0) Say(2)");
    run.Manager.GlobalStart();
    EXPECT_EQ(run.Frames(3), "1 | |");
    EXPECT_EQ(UrlUtil::counts.accWwwCount, requests + 2);
    EXPECT_EQ(log.Count("INFO HaltAndCatchFire/11: done=False"), 1);
    EXPECT_EQ(log.Count("WARN HaltAndCatchFire: Unknown tortureType 99"), 1);
    run.Manager.GlobalStop();
    EXPECT_EQ(run.Frames(1), "");
}

} // namespace
