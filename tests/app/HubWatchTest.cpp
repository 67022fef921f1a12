#include "app/HubWatch.h"

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(HubWatch, FindsHubsTalksToOneAndComesBackAfterTheLinkIsLost) {
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    auto run = [&](double seconds) {
        for (double end = clock.RealTime() + seconds; clock.RealTime() < end;) {
            clock.Advance(0.02);
            loop.RunFrame();
        }
    };
    auto hubs = HubSim::AllHubs();
    Ble::BleFactory::SetPlugin(
        std::make_shared<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, hubs), loop));
    std::shared_ptr<Ble::IBleBridge> bridge;
    Ble::BleFactory::Initialize({{Ble::GattService::AllServices()}}, [&](auto& args) { bridge = args.BleBridge; });

    {
        Kinetra::HubWatch watch(bridge);
        run(3);
        EXPECT_THAT(bridge->Devices(), SizeIs(Ge(3)));
        auto connected = [&] {
            auto devices = bridge->Devices();
            return std::ranges::count(devices, Ble::DeviceConnectionState::Connected, &Ble::IBleDevice::Connectivity);
        };
        EXPECT_EQ(connected(), 1);
        for (auto& hub : hubs)
            hub->DropLink();
        run(0.1);
        EXPECT_EQ(connected(), 0);
        run(5);
        EXPECT_EQ(connected(), 1);
    }
    Ble::BleFactory::SetPlugin(nullptr);
}
