/*
 * Runs the bridge with its self check switched on and looks at the errors it reports when the
 * plugin breaks the expected order of messages or leaves a request unanswered. Lines go in through
 * the recording plugin, and time passes only as the test runs frames.
 */
#include "blebridge/BleFactory.h"
#include "tests/blebridge/Fixture.h"
#include "tests/engine/Stage.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::StartsWith;

namespace {

class BridgeCheckerTest : public Stage {
protected:
    std::shared_ptr<LinePlugin> plugin = std::make_shared<LinePlugin>();
    std::shared_ptr<Ble::IBleBridge> bridge;

    BridgeCheckerTest() {
        Ble::BleFactory::SetPlugin(plugin);
        Ble::BleFactory::Initialize({.Filter = {}, .EnableSelfCheck = true},
                                    [this](auto& args) { bridge = args.BleBridge; });
    }
    ~BridgeCheckerTest() override { Ble::BleFactory::SetPlugin(nullptr); }

    // Taking the errors out leaves the list empty, so each call returns only what has come up
    // since the last one.
    std::vector<std::string> Hear(std::initializer_list<const char*> lines) {
        for (auto line : lines)
            plugin->MessageReceived(line);
        return std::exchange(errors, {});
    }
};

TEST_F(BridgeCheckerTest, ReportsEveryBreach) {
    // There is no earlier state, which is why nothing stands before the arrow. One line can breach
    // two rules.
    EXPECT_THAT(Hear({"ScanStateChanged|Scanning"}),
                ElementsAre("Invalid AdapterScanState transition: ->Scanning", "Invalid initial scan state: Scanning"));
    EXPECT_THAT(Hear({"ScanStateChanged|Scanning"}), ElementsAre("Duplicate adapter scan state: Scanning"));
    EXPECT_THAT(Hear({"DeviceDisappeared|a"}), ElementsAre("Disappearance of unknown device: a"));
    constexpr auto state = "DeviceStateChanged|a|Visible|SHVi|%|-50|AQI=";
    EXPECT_THAT(Hear({state, state}), ElementsAre(StartsWith("Duplicate DeviceStateChanged event on device a")));
    EXPECT_THAT(Hear({"DeviceConnectionStateChanged|a|Connected|%", "DeviceDisappeared|a"}),
                ElementsAre("Device with ID a disappeared while in connection state Connected"));
}

TEST_F(BridgeCheckerTest, WaitsForAnswersOnlySoLong) {
    Frames(240);
    EXPECT_THAT(errors, ElementsAre());
    // The limit lies between 240 and 260 frames after the start.
    Frames(20);
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("Expectation timeout: Initialize->AdapterScanStateChanged"));
    // Errors from this late answer are discarded here and cannot disturb the next check.
    Hear({"ScanStateChanged|NotScanning"});
    bridge->SetScanState(true);
    EXPECT_THAT(Hear({"ScanStateChanged|TurningOnScanning"}), ElementsAre());
    Frames(100);
}

} // namespace
