/*
 * Runs a `VerifiableConnectionFlow` against one simulated hub with old firmware and checks how it
 * ends. `Run` turns both outcomes into the text `result`, which stays empty until one of them
 * arrives, so the tests wait for that and then compare it.
 */
#include "connectioncenter/panels/FlowTester.h"

#include "connectioncenter/panels/SmallPanels.h"
#include "engine/ui/Canvas.h"
#include "tests/connectioncenter/flow/Fixture.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"

using namespace Connection;
using testing::HasSubstr;
using Voxa::DeviceType;

namespace {

class FlowTester : public ConnectionStage {
protected:
    FixedWidthShaper shaper;
    PackagedPictures pictures;
    std::string result;

    // The image size sets how long the flashing takes: 200'000 makes it long, 4096 is for tests
    // that do not flash.
    void OpenWithOldFirmware(std::size_t imageSize) {
        const Voxa::VoxaRevision newRevision{9, 0, 0, 0};
        Surround({DeviceType::Hub128});
        NewObject("AudioRecorderCanvas").Add<Engine::Canvas>();
        auto configuration = WithPanels();
        configuration.FirmwareLibrary = {
            {DeviceType::Hub128, newRevision, HubSim::MakeTestImage(newRevision, imageSize)}};
        Open(configuration);
        center->Start(false);
        Frames(10);
    }
    void Run(ConnectionCenterFlowConfiguration flow) {
        auto& runner = NewObject("Flow").Add<VerifiableConnectionFlow>();
        runner.OnFlowCompleted.Add([this] { result = "completed"; });
        runner.OnFlowFailed.Add([this](FailReason reason) { result = ToText(reason); });
        runner.Run(*center, flow);
    }
    // Returns an empty text while no dialog is open, so it can be polled from the start.
    std::string Said() {
        auto dialog = Common::DialogController::CurrentPanel();
        return dialog ? dialog->BodyText->GetText() : "";
    }
};

TEST_F(FlowTester, WaitsForAnUpgradeHoweverLongItTakes) {
    OpenWithOldFirmware(200'000);
    Run(ConnectionCenterFlowConfiguration::HeadlessAndUpgradeFW);
    ASSERT_TRUE(Wait(12, [&] { return Said().ends_with("Flashing in progress..."); }));
    auto begin = clock.UnscaledTime();
    ASSERT_TRUE(Wait(300, [&] { return !result.empty(); }));
    EXPECT_EQ(result, "completed");
    // Guards the test itself: a shorter transfer would prove nothing about long ones.
    EXPECT_GT(clock.UnscaledTime() - begin, 8);
    EXPECT_THAT(Said(), HasSubstr("successfully completed"));
    // The flow must not leave its automatic settings behind in the center.
    EXPECT_FALSE(center->Configuration().ShouldAutoUpgradeFw);
    EXPECT_FALSE(center->Configuration().ShouldAutoConnect);
}

TEST_F(FlowTester, GivesUpWhenNoHubComes) {
    OpenWithOldFirmware(4096);
    hubs["hub 1"]->SwitchOff();
    // Lets the hub disappear before the flow begins to look for one.
    Frames(100);
    Run(ConnectionCenterFlowConfiguration::Headless);
    ASSERT_TRUE(Wait(20, [&] { return !result.empty(); }));
    EXPECT_EQ(result, "Timeout");
    EXPECT_FALSE(center->Configuration().ShouldAutoConnect);
}

} // namespace
