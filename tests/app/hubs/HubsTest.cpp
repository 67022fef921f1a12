#include "app/hubs/Hubs.h"

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/engine/Stage.h"

#include <gmock/gmock.h>
#include <unistd.h>

using namespace testing;

struct HubsTest : Stage {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kinetra-hubs-" + std::to_string(getpid()));

    HubsTest() { Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"}); }
    ~HubsTest() override {
        Engine::Storage::SetCurrent({});
        std::filesystem::remove_all(folder);
    }
};

TEST_F(HubsTest, TheFirstIsConnectedAndGetsANumberAlsoAfterItsLinkWasLost) {
    auto around = HubSim::UsualHubs();
    Ble::BleFactory::SetPlugin(
        Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, around), loop));
    auto& manager = Voxa::VoxaDeviceManager::Initialize();
    {
        Kinetra::Hubs hubs(manager, {});
        auto& handler = hubs.ConnectionCenter().ConnectionHandler();
        auto first = [&] { return handler.GetDeviceAddressLookup().GetVoxaDeviceForAddress(0); };
        Frames(400);
        EXPECT_THAT(manager.Devices(), SizeIs(Ge(3u)));
        EXPECT_THAT(hubs.ConnectionCenter().IsConnectedTo(), ElementsAre(first()));
        for (auto& hub : around)
            hub->DropLink();
        Frames(3);
        EXPECT_THAT(hubs.ConnectionCenter().IsConnectedTo(), IsEmpty());
        Frames(400);
        EXPECT_THAT(hubs.ConnectionCenter().IsConnectedTo(), ElementsAre(first()));
    }
    Voxa::VoxaDeviceManager::Dispose();
    Ble::BleFactory::SetPlugin(nullptr);
}
