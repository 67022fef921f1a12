/*
 * Runs `HubWatch` against simulated hubs, and checks that it keeps one hub fully interrogated and
 * gets one back after the links are dropped.
 */
#include "app/HubWatch.h"

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/engine/Stage.h"

#include <gmock/gmock.h>
#include <unistd.h>

using namespace testing;
using Voxa::DeviceState;

struct HubWatchTest : Stage {
    // The process ID keeps test processes that run at the same time out of each other's folders.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kinetra-watch-" + std::to_string(getpid()));

    HubWatchTest() { Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"}); }
    ~HubWatchTest() override {
        Engine::Storage::SetCurrent({});
        std::filesystem::remove_all(folder);
    }
};

TEST_F(HubWatchTest, FindsHubsKeepsOneAndComesBackAfterTheLinkIsLost) {
    auto hubs = HubSim::UsualHubs();
    Ble::BleFactory::SetPlugin(
        std::make_shared<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, hubs), loop));
    auto& manager = Voxa::VoxaDeviceManager::Initialize();
    {
        // The inner scope ends the watch before the manager that it was given is disposed of.
        Kinetra::HubWatch watch(manager);
        Frames(400);
        EXPECT_THAT(manager.Devices(), SizeIs(Ge(3u)));
        EXPECT_THAT(manager.DevicesInState(DeviceState::InterrogationFinished, false), SizeIs(1));
        // Drops every link, because the test does not know which hub was chosen.
        for (auto& hub : hubs)
            hub->DropLink();
        // Few enough frames to see the loss before the watch has a hub again.
        Frames(3);
        EXPECT_THAT(manager.DevicesInState(DeviceState::InterrogationFinished, false), IsEmpty());
        Frames(400);
        EXPECT_THAT(manager.DevicesInState(DeviceState::InterrogationFinished, false), SizeIs(1));
    }
    Voxa::VoxaDeviceManager::Dispose();
    Ble::BleFactory::SetPlugin(nullptr);
}
