#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/DeviceAddressLookup.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "devicesdk/services/MotorCommands.h"
#include "engine/services/Storage.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/engine/Stage.h"

#include <gmock/gmock.h>
#include <random>
#include <unistd.h>

using namespace Voxa;
using HubSim::SimulatedHub;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// A child with hubs and a tablet.
class Playing : public Stage {
protected:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kinetra-playing-" + std::to_string(getpid()));
    std::map<std::string, std::shared_ptr<SimulatedHub>> hubs;
    VoxaDeviceManager* manager = nullptr;

    Playing() { Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"}); }
    ~Playing() override {
        VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
        std::filesystem::remove_all(folder);
    }

    void Start(std::span<const HubSim::HubModel> models) {
        std::vector<std::shared_ptr<SimulatedHub>> all;
        for (auto& model : models)
            all.push_back(hubs[model.name] = std::make_shared<SimulatedHub>(model.name, model));
        Ble::BleFactory::SetPlugin(
            Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, all), loop));
        manager = &VoxaDeviceManager::Initialize();
        manager->Scan();
        Frames(50);
    }
    std::shared_ptr<IVoxaDevice> Device(const std::string& name) { return manager->FindVoxaDevice(name); }
    void Connect(const std::string& name) { manager->ConnectToDevice(*Device(name)); }
    // False when it takes longer.
    bool Wait(double seconds, const std::function<bool()>& condition) {
        for (; !condition() && seconds > 0; seconds -= 0.02)
            Frame();
        return condition();
    }
    bool IsReady(const std::string& name) { return Device(name)->State() == DeviceState::InterrogationFinished; }
    double Angle(const std::string& name, int port) { return hubs[name]->At(port).Motors().front()->Position(); }
};

TEST_F(Playing, WithTwoHubsOfWhichOneIsLost) {
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    DeviceAddressLookup addresses(*manager, 4);

    // Both connect at once.
    Connect("Digger");
    Connect("Lookout");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Digger") && IsReady("Lookout"); }));
    EXPECT_EQ(addresses.TryGetAddressForVoxaDevice(*Device("Digger")), 0);
    EXPECT_EQ(addresses.TryGetAddressForVoxaDevice(*Device("Lookout")), 1);

    // The second one is held at an angle.
    auto tilt = Device("Lookout")->FindService(IOType::VQIOTypeTiltSensor, false);
    ASSERT_NE(tilt, nullptr);
    hubs["Lookout"]->At(1).SetReading(0, {10, -20});
    tilt->UpdateInputFormat(tilt->DefaultInputFormat());
    ASSERT_TRUE(Wait(1, [&] { return tilt->ValueForMode(0) != nullptr; }));
    EXPECT_THAT(tilt->ValueForMode(0)->SIValues, ElementsAre(10, -20));

    // A quarter turn of one motor, then a half turn of both together.
    std::vector<bool> done;
    auto tell = [&](bool isCompleted) { done.push_back(isCompleted); };
    VoxaTachoMotorCommon::SetSpeedDegreesCommand quarterTurn;
    quarterTurn.Speed = 50;
    quarterTurn.Degrees = 90;
    Device("Digger")->FindService(0)->SendCommand(quarterTurn, tell);
    ASSERT_TRUE(Wait(3, [&] { return !done.empty(); }));
    EXPECT_NEAR(Angle("Digger", 0), 90, 1);
    auto pair = Device("Digger")->FindVirtualService(0, 1);
    ASSERT_NE(pair, nullptr);
    VoxaDualMotorWithTacho::SetDualSpeedAndDegreesCommand halfTurn;
    halfTurn.Speed1 = halfTurn.Speed2 = 50;
    halfTurn.Degrees = 180;
    pair->SendCommand(halfTurn, tell);
    ASSERT_TRUE(Wait(3, [&] { return done.size() == 2; }));
    EXPECT_NEAR(Angle("Digger", 0), 270, 1);
    EXPECT_NEAR(Angle("Digger", 1), 180, 1);

    // It is carried out of the room while it drives. The other one stays.
    VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand drive;
    drive.Speed = 100;
    drive.MilliSeconds = 10000;
    Device("Digger")->FindService(0)->SendCommand(drive, tell);
    Frames(50);
    EXPECT_THAT(done, SizeIs(2));
    hubs["Digger"]->DropLink();
    ASSERT_TRUE(Wait(1, [&] { return done.size() == 3; }));
    EXPECT_THAT(done, ElementsAre(true, true, false));
    EXPECT_THAT(Device("Digger")->Services(), IsEmpty());
    EXPECT_TRUE(IsReady("Lookout"));

    // It comes back and is the first hub again.
    Connect("Digger");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Digger"); }));
    EXPECT_EQ(addresses.TryGetAddressForVoxaDevice(*Device("Digger")), 0);
    EXPECT_EQ(addresses.GetVoxaDeviceForAddress(0), Device("Digger"));
    Device("Digger")->FindService(0)->SendCommand(quarterTurn, tell);
    ASSERT_TRUE(Wait(3, [&] { return done.size() == 4; }));
    EXPECT_TRUE(done.back());
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Playing, WithEveryTypeOfHub) {
    Start(HubSim::HubModels());
    for (auto& model : HubSim::HubModels())
        Connect(model.name);
    Frames(400);
    for (auto& model : HubSim::HubModels()) {
        SCOPED_TRACE(model.name);
        EXPECT_TRUE(IsReady(model.name));
        for (auto [port, type] : model.attached) {
            auto service = Device(model.name)->FindService(port);
            ASSERT_NE(service, nullptr) << port;
            EXPECT_EQ(service->IoType(), type);
            EXPECT_THAT(service->ModeInformation().AttachedIOModeInformation,
                        SizeIs(HubSim::IOModelOf(type).modes.size()));
        }
    }
    EXPECT_THAT(errors, IsEmpty());
}

// Links break, packets get lost, damaged and late, whenever they like.
TEST_F(Playing, AThousandTimesWithBadLuck) {
    constexpr unsigned seed = 4711;
    std::mt19937 random(seed);
    auto chance = [&](int percent) { return static_cast<int>(random() % 100) < percent; };
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    for (auto& [name, hub] : hubs)
        hub->delay = [&](auto&) -> std::optional<double> {
            if (chance(1))
                return std::nullopt;
            return chance(10) ? static_cast<double>(random() % 1000) / 1000 : 0;
        };

    int connects = 0, ready = 0, sent = 0, lost = 0, done = 0;
    std::map<int, int> answers;
    std::vector<std::weak_ptr<IVoxaService>> services;
    manager->OnDeviceStateUpdated.Add([&](IVoxaDevice&, DeviceState, DeviceState newState) {
        connects += newState == DeviceState::Connecting;
        ready += newState == DeviceState::InterrogationFinished;
    });
    VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand drive;
    while (connects < 1000) {
        for (auto& [name, hub] : hubs) {
            auto device = Device(name);
            if (!device)
                continue;
            auto state = device->State();
            if (state == DeviceState::DisconnectedAdvertising)
                manager->ConnectToDevice(*device);
            if (state != DeviceState::Interrogating && state != DeviceState::InterrogationFinished)
                continue;
            if (chance(5))
                hub->DropLink();
            else if (chance(5))
                manager->DisconnectDevice(*device);
            if (chance(1))
                hub->packetsToLose = static_cast<int>(random() % 3);
            if (chance(5)) {
                Ble::Bytes packet(random() % 12);
                for (auto& byte : packet)
                    byte = static_cast<std::uint8_t>(random());
                hub->Send(std::move(packet));
            }
            for (auto& service : device->Services()) {
                if (!IOTypes::Contains(IOTypes::TachoMotors, service->IoType()) || !chance(30))
                    continue;
                services.push_back(service);
                drive.Speed = static_cast<int>(random() % 200) - 100;
                drive.MilliSeconds = static_cast<int>(random() % 500);
                service->SendCommand(drive, [&, number = sent++](bool isCompleted) {
                    ++answers[number];
                    ++(isCompleted ? done : lost);
                });
            }
        }
        Frame(0.2);
    }

    // Afterwards everything is as if nothing had been.
    for (auto& [name, hub] : hubs) {
        hub->delay = {};
        hub->packetsToLose = 0;
        hub->DropLink();
    }
    Frames(20, 0.1);
    EXPECT_EQ(answers.size(), static_cast<std::size_t>(sent));
    for (auto& [number, count] : answers)
        ASSERT_EQ(count, 1) << number;
    EXPECT_TRUE(std::ranges::all_of(services, [](auto& service) { return service.expired(); }));
    for (auto& [name, hub] : hubs)
        Connect(name);
    EXPECT_TRUE(Wait(10, [&] { return std::ranges::all_of(hubs, [&](auto& entry) { return IsReady(entry.first); }); }));
    // That it was luck worth the name.
    EXPECT_GT(ready, 100);
    EXPECT_GT(done, 1000);
    EXPECT_GT(lost, 100);
}

} // namespace
