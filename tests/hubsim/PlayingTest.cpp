/*
 * Plays whole sessions between the device manager and simulated hubs, from scanning to broken
 * connections. Commands go in through the manager, and results are read from the simulated motors,
 * so both ends of the connection are checked. Most tests call `Start`, then `Connect`, and wait
 * until a hub is ready before they use its services. The central rule is that a command's callback
 * runs exactly once, whether the command completes, the link drops or the manager is disposed. The
 * last test works without the manager and sends random requests to the Bluetooth bridge itself.
 */
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/DevicePort.h"
#include "devicesdk/commands/MotorCommands.h"
#include "devicesdk/device/DeviceAddressLookup.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <random>

// Returns how much memory is in use. Only builds with sanitizers have this function; elsewhere, its address is null.
extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();

using namespace Voxa;
using HubSim::SimulatedHub;
using testing::AnyOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Uses simulated hubs through `VoxaDeviceManager`, as a child with a tablet does.
class Playing : public Stage {
protected:
    // The storage points into this folder from the constructor until the destructor resets it.
    // Members are destroyed after the destructor's body, so the folder outlives its use.
    const TemporaryFolder folder;
    std::map<std::string, std::shared_ptr<SimulatedHub>> hubs;
    VoxaDeviceManager* manager = nullptr;

    Playing() { Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"}); }
    ~Playing() override {
        // The manager goes first, since `Dispose` still answers running commands and disconnects
        // hubs, for which it needs the plugin.
        VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
    }

    // Creates one hub for each model and shares it between `hubs` and the radio, so that a test
    // can act on the hub's side too. The plugin must be set before the manager is initialized. The
    // frames at the end give the scan time to find the hubs.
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
    // Gives null for a hub that has not been found. `Connect` and `IsReady` use the result without
    // a check, so they need a hub that the scan has already seen.
    std::shared_ptr<IVoxaDevice> Device(const std::string& name) { return manager->FindVoxaDevice(name); }
    void Connect(const std::string& name) { manager->ConnectToDevice(*Device(name)); }
    std::string DescribeState() override { return HubStates(); }
    bool IsReady(const std::string& name) { return Device(name)->State() == DeviceState::InterrogationFinished; }
    // Reads the position from the simulated motor and not from what the app was told, so it shows
    // that a command really had its effect.
    double Angle(const std::string& name, int port) { return hubs[name]->At(port).Motors().front()->Position(); }
};

TEST_F(Playing, WithTwoHubsOfWhichOneIsLost) {
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    DeviceAddressLookup addresses(*manager, 4);

    Connect("Digger");
    Connect("Lookout");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Digger") && IsReady("Lookout"); }));
    // The hubs become ready in either order, but addresses must follow the order of the two
    // `Connect` calls.
    EXPECT_EQ(addresses.TryGetAddressForVoxaDevice(*Device("Digger")), 0);
    EXPECT_EQ(addresses.TryGetAddressForVoxaDevice(*Device("Lookout")), 1);

    // The tilt sensor of the second hub must report its angles.
    auto tilt = Device("Lookout")->FindService(IOType::VQIOTypeTiltSensor, false);
    ASSERT_NE(tilt, nullptr);
    hubs["Lookout"]->At(1).SetReading(0, {10, -20});
    tilt->UpdateInputFormat(tilt->DefaultInputFormat());
    ASSERT_TRUE(Wait(1, [&] { return tilt->ValueForMode(0) != nullptr; }));
    EXPECT_THAT(tilt->ValueForMode(0)->SIValues, ElementsAre(10, -20));

    // Turns one motor by 90 degrees, then both motors together by 180 degrees.
    std::vector<bool> done;
    // Collects the answers in the order in which they arrive. The size of `done` tells the waits
    // below how many commands have been answered so far.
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
    // The first motor adds 180 to the 90 degrees of its quarter turn. The second one has only made
    // the half turn.
    EXPECT_NEAR(Angle("Digger", 0), 270, 1);
    EXPECT_NEAR(Angle("Digger", 1), 180, 1);

    // The connection to one hub breaks while its motor runs. The motor's command must fail, and the other hub must stay
    // connected.
    VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand drive;
    drive.Speed = 100;
    drive.MilliSeconds = 10000;
    Device("Digger")->FindService(0)->SendCommand(drive, tell);
    Frames(50);
    // The drive lasts ten seconds, so it must still be running here. The third answer can then
    // only come from the broken link.
    EXPECT_THAT(done, SizeIs(2));
    hubs["Digger"]->DropLink();
    ASSERT_TRUE(Wait(1, [&] { return done.size() == 3; }));
    EXPECT_THAT(done, ElementsAre(true, true, false));
    // The device object survives the loss, but its services do not. They have to be looked up
    // again after the next connection, as the code below does.
    EXPECT_THAT(Device("Digger")->Services(), IsEmpty());
    EXPECT_TRUE(IsReady("Lookout"));

    // After "Digger" is connected again, it must have the same address as before, and its motors must be a pair.
    Connect("Digger");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Digger"); }));
    EXPECT_EQ(addresses.TryGetAddressForVoxaDevice(*Device("Digger")), 0);
    EXPECT_EQ(addresses.GetVoxaDeviceForAddress(0), Device("Digger"));
    EXPECT_NE(Device("Digger")->FindVirtualService(0, 1), nullptr);
    Device("Digger")->FindService(0)->SendCommand(quarterTurn, tell);
    ASSERT_TRUE(Wait(3, [&] { return done.size() == 4; }));
    EXPECT_TRUE(done.back());
}

TEST_F(Playing, WhileEverythingStartsAnew) {
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    Connect("Digger");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Digger"); }));
    auto old = Device("Digger");
    auto motor = old->FindService(0);
    std::vector<bool> done;
    auto tell = [&](bool isCompleted) { done.push_back(isCompleted); };
    VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand drive;
    drive.Speed = 100;
    drive.MilliSeconds = 2000;

    // `Dispose` completes the running commands with false. Their callbacks may send new commands and initialize the
    // manager again.
    motor->SendCommand(drive, [&](bool isCompleted) {
        tell(isCompleted);
        motor->SendCommand(drive, tell);
        manager = &VoxaDeviceManager::Initialize();
    });
    Frames(10);
    VoxaDeviceManager::Dispose();
    EXPECT_THAT(done, ElementsAre(false, false));
    // The old device object is left in a final state without services. Only a device from the new
    // manager can be connected.
    EXPECT_EQ(old->State(), DeviceState::DisconnectedNotAdvertising);
    EXPECT_THAT(old->Services(), IsEmpty());

    // `Dispose` has disconnected the hub, so it can be connected again.
    ASSERT_TRUE(Wait(5, [&] { return Device("Digger")->State() == DeviceState::DisconnectedAdvertising; }));
    Connect("Digger");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Digger"); }));
    Device("Digger")->FindService(0)->SendCommand(drive, tell);
    ASSERT_TRUE(Wait(5, [&] { return done.size() == 3; }));
    EXPECT_TRUE(done.back());
    EXPECT_THAT(std::exchange(errors, {}), SizeIs(1)); // `BleFactory` warns about its second initialization
}

// Event handlers may end the connection or dispose the manager. Even then, all commands must be answered.
TEST_F(Playing, UntilSomebodyHasHeardEnough) {
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    auto restart = [&] {
        VoxaDeviceManager::Dispose();
        manager = &VoxaDeviceManager::Initialize();
    };
    // The four ways to end things in the middle of an event: dispose the manager, replace it,
    // disconnect the hub, or announce its shutdown.
    const std::function<void()> ends[]{
        [] { VoxaDeviceManager::Dispose(); },
        restart,
        [&] { manager->DisconnectDevice(*Device("Digger")); },
        [&] { Device("Digger")->SetWillShutdown(true); },
    };

    struct : Engine::Trackable {
    } listener;
    // `heard` counts events in the current pass, and `enough` is the number of the event at which
    // the end strikes. `asked` and `answered` count commands and their callbacks.
    int heard = 0, enough = 0, asked = 0, answered = 0;
    const std::function<void()>* end = nullptr;
    auto hear = [&](auto&&...) {
        // Tests for equality, so the end strikes once in a pass even though more events follow,
        // some of them caused by the end itself.
        if (++heard == enough)
            (*end)();
    };
    auto listen = [&](auto&... events) { (events.Add(&listener, hear), ...); };
    // Runs for each service that appears. It listens to the service's events, asks for its values,
    // and starts a drive if it is a single motor with a tacho. Pairs are skipped.
    auto use = [&](IVoxaDevice&, IVoxaService& service, bool connected) {
        if (!connected)
            return;
        listen(service.OnStateUpdated, service.OnInputFormatUpdated, service.OnValueDataUpdated);
        service.UpdateInputFormat(service.DefaultInputFormat());
        if (service.ConnectInfo().VirtualConnection || !IOTypes::Contains(IOTypes::TachoMotors, service.IoType()))
            return;
        VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand drive;
        drive.Speed = 10;
        // Odd commands take 0.1 seconds and even ones take 10. So some complete normally, while
        // others are still running when the end strikes.
        drive.MilliSeconds = ++asked % 2 ? 100 : 10000;
        service.SendCommand(drive, [&](bool) {
            ++answered;
            hear();
        });
    };

    for (auto& way : ends) {
        end = &way;
        // The ways start at events 1, 2, 3 and 4 and move on by 11, so they interrupt different
        // moments of the session. The loop ends with the first pass that has fewer events than
        // `enough`.
        for (enough = 1 + static_cast<int>(&way - ends);; enough += 11) {
            SCOPED_TRACE(testing::Message() << "way " << &way - ends << " after " << enough);
            restart();
            ASSERT_TRUE(Wait(5, [&] {
                auto device = Device("Digger");
                return device && device->State() == DeviceState::DisconnectedAdvertising;
            }));
            heard = asked = answered = 0;
            auto hub = Device("Digger");
            listen(manager->OnDeviceStateUpdated, manager->OnDeviceDisconnected, hub->OnDeviceStateUpdated,
                   hub->OnDeviceInfoUpdated, hub->OnNameUpdated, hub->OnBatteryLevelPercentageUpdated,
                   hub->OnAlertStateUpdated, hub->OnServiceConnectionChanged);
            hub->OnServiceConnectionChanged.Add(&listener, use);
            Connect("Digger");
            Frames(60, 0.1);
            // Six seconds have passed, so a drive of ten seconds may still be open. Breaking the
            // link forces its answer before the two counts are compared.
            hubs["Digger"]->DropLink();
            Frames(3, 0.1);
            EXPECT_EQ(answered, asked);
            if (heard < enough)
                break;
        }
        // Guards against a session that ends too early to prove anything. A value above 200 means
        // that each way struck at 18 or more different events.
        EXPECT_GT(enough, 200);
    }
    // Ignores the warnings that `BleFactory` logs at every initialization after the first one.
    std::erase_if(errors, [](auto& error) { return error.starts_with("BleFactory: "); });
}

// The motors must stop without delay when their speed is set to 0, even if the app has sent more commands than the hub
// can process. This happens when a user moves a slider.
TEST_F(Playing, WithMotorsThatStopAtOnce) {
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    Connect("Racer");
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Racer") && Device("Racer")->FindVirtualService(0, 1); }));
    // The pair has a port number of its own, which the cases below use like that of a single
    // motor.
    int pair = Device("Racer")->FindVirtualService(0, 1)->ConnectInfo().PortID;
    auto speed = [&](int port) { return hubs["Racer"]->At(port).Motors().front()->Speed(); };
    std::vector<int> answers; // number of callbacks for each command
    // Sends one speed command to a motor or to the pair, depending on the port. Each command gets
    // its own counter, and the callback keeps the index, because the vector may move its elements
    // as it grows.
    auto drive = [&](int port, int percent) {
        VoxaTachoMotorCommon::SetSpeedCommand one;
        VoxaDualMotorWithTacho::SetDualSpeedCommand both;
        one.Speed = both.Speed1 = both.Speed2 = percent;
        answers.push_back(0);
        Device("Racer")->FindService(port)->SendCommand(port == pair ? static_cast<VoxaServiceCommand&>(both) : one,
                                                        [&, number = answers.size() - 1](bool) { ++answers[number]; });
    };

    struct Case {
        std::vector<int> driven, stopped;
    };
    // Covers the four mixtures of driving and stopping through single motors and through the pair.
    // A stop on one must also overtake commands that wait for the other.
    for (auto& [driven, stopped] :
         {Case{{0, 1}, {0, 1}}, Case{{0, 1}, {pair}}, Case{{pair}, {0, 1}}, Case{{0, pair, 1}, {1, 0}}}) {
        SCOPED_TRACE(testing::Message() << driven.size() << " driven, " << stopped.size() << " stopped");
        for (int percent = 1; percent <= 100; ++percent, Frame())
            for (int port : driven)
                drive(port, percent);
        // Speeds rise to 100 with one step in each frame, and the hub may lag behind by up to ten
        // steps.
        EXPECT_NEAR(speed(0), 95, 5);
        EXPECT_NEAR(speed(1), 95, 5);
        for (int port : stopped)
            drive(port, 0);
        Frames(15); // time to brake
        EXPECT_EQ(speed(0), 0);
        EXPECT_EQ(speed(1), 0);
        // Checks again a little later, since an old speed command that was still waiting would
        // start the motors anew. Commands that were overtaken must also have had exactly one
        // callback.
        Frames(10);
        EXPECT_THAT(answers, Each(1));
        EXPECT_EQ(speed(0), 0);
    }
}

// The state of a hub must be right even while the app does not scan. The app then only learns from its connection
// attempts whether the hub is there.
TEST_F(Playing, WithAHubThatIsThereOrNot) {
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    manager->StopScanning();
    std::vector<DeviceState> states; // only the states without a connection
    // Connects the hub again each time that its state becomes `DisconnectedAdvertising`.
    Device("Racer")->OnDeviceStateUpdated.Add([&](IVoxaDevice& hub, DeviceState, DeviceState state) {
        if (state == DeviceState::DisconnectedAdvertising || state == DeviceState::DisconnectedNotAdvertising)
            states.push_back(state);
        if (state == DeviceState::DisconnectedAdvertising)
            manager->ConnectToDevice(hub);
    });
    Connect("Racer");
    ASSERT_TRUE(Wait(10, [&] { return Device("Racer")->State() == DeviceState::Interrogating; }));
    // Breaks the link before the hub is ready. The state must become advertising once, and the
    // handler above connects again from there.
    hubs["Racer"]->DropLink();
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Racer"); }));
    EXPECT_THAT(std::exchange(states, {}), ElementsAre(DeviceState::DisconnectedAdvertising));

    // The hub announces that it switches off, so the app goes straight to not advertising and
    // makes no further attempt.
    hubs["Racer"]->SwitchOff();
    Frames(100);
    EXPECT_THAT(std::exchange(states, {}), ElementsAre(DeviceState::DisconnectedNotAdvertising));
    hubs["Racer"]->PressButton(true);
    // Without a scan, the app could not notice that the hub is back on.
    manager->Scan();
    ASSERT_TRUE(Wait(10, [&] { return IsReady("Racer"); }));
    manager->StopScanning();
    states.clear();

    // The hub's message that it switches off gets lost. The app must find out through failed connection attempts.
    hubs["Racer"]->delay = [](auto&) { return std::nullopt; };
    hubs["Racer"]->SwitchOff();
    // The lost link first counts as advertising, so the handler connects. Two failed attempts lead
    // back to the same state, and the third failure ends in not advertising. That makes three
    // entries of the first kind and one of the second.
    Frames(900);
    EXPECT_THAT(states, ElementsAre(DeviceState::DisconnectedAdvertising, DeviceState::DisconnectedAdvertising,
                                    DeviceState::DisconnectedAdvertising, DeviceState::DisconnectedNotAdvertising));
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
        // Labels below `InternalRGBLight` may have nothing attached. From that label on, each port
        // of the map must have a service.
        for (auto [label, port] : FindDevicePortMap(Device(model.name).get())->PortMap)
            EXPECT_TRUE(label < DevicePort::InternalRGBLight || Device(model.name)->FindService(port)) << ToText(label);
    }
}

// Makes a command, lets `set` fill in its fields and returns it as the common base type, so that
// one list can hold all kinds. Without `set`, the command keeps its default values.
template <class Command>
std::shared_ptr<VoxaServiceCommand> Order(void (*set)(Command&) = [](Command&) {}) {
    auto command = std::make_shared<Command>();
    set(*command);
    return command;
}

// Sends the commands one after the other. One second after each command has completed, its motors must have the right
// positions and speeds.
TEST_F(Playing, WithEveryMotorInEveryWay) {
    // What the motors must show after a command. An empty angle is not checked. `speed1` must be
    // given, because it is read without a check. An empty `speed2` means that there is no second
    // motor to look at, so `angle2` is ignored as well.
    struct Step {
        std::shared_ptr<VoxaServiceCommand> command;
        std::optional<double> angle1, speed1, angle2 = {}, speed2 = {};
    };
    using namespace VoxaTachoMotorCommon;
    using namespace VoxaDualMotorWithTacho;
    const std::vector<Step> plain{
        {Order<VoxaMotor::SetPowerCommand>([](auto& c) { c.Power = -60; }), {}, -60},
        {Order<VoxaMotor::BrakeCommand>(), {}, 0},
        {Order<VoxaMotor::SetPowerCommand>([](auto& c) { c.Power = 100; }), {}, 100},
        {Order<VoxaMotor::DriftCommand>(), {}, 0},
    };
    // The steps build on each other, so their order matters. From the preset of 1000, turning back
    // by 360 degrees gives 640, and -90 is then an absolute position. The acceleration time of 5
    // seconds lets the speed reach only a fifth of 100 after one second, hence 20. The next
    // command names no profile and reaches -30 in full.
    const std::vector<Step> tacho{
        {Order<PresetEncoderCommand>([](auto& c) { c.Preset = 1000; }), 1000, 0},
        {Order<SetSpeedDegreesCommand>([](auto& c) { c.Speed = -80, c.Degrees = 360; }), 640, 0},
        {Order<SetSpeedPositionCommand>([](auto& c) { c.Speed = 80, c.Position = -90; }), -90, 0},
        {Order<SetSpeedMilliSecondsCommand>([](auto& c) { c.Speed = 50, c.MilliSeconds = 300; }), {}, 0},
        {Order<SetAccProfileDurationCommand>([](auto& c) { c.Duration = 5000; }), {}, 0},
        {Order<SetSpeedCommand>(
             [](auto& c) { c.Speed = 100, c.ProfileConfig = MotorWithTachoProfileConfiguration::Start; }),
         {},
         20},
        {Order<SetSpeedCommand>([](auto& c) { c.Speed = -30; }), {}, -30},
        {Order<HoldCommand>(), {}, 0},
        {Order<VoxaTachoMotorCommon::SetPowerCommand>([](auto& c) { c.Power = 40; }), {}, 40},
        {Order<VoxaTachoMotorCommon::BrakeCommand>(), {}, 0},
        {Order<VoxaTachoMotorCommon::DriftCommand>(), {}, 0},
    };
    // These steps also continue from one another: 10 + 90 = 100 and 20 - 90 = -70. Fields that are
    // not set stay at their defaults, so the timed drive leaves the second motor at 5, and the
    // last command stops both.
    const std::vector<Step> pair{
        {Order<SetDualPresetCommand>([](auto& c) { c.Preset1 = 10, c.Preset2 = 20; }), 10, 0, 20, 0},
        {Order<SetDualSpeedAndDegreesCommand>([](auto& c) { c.Speed1 = 60, c.Speed2 = -60, c.Degrees = 90; }), 100, 0,
         -70, 0},
        {Order<SetDualSpeedPositionCommand>([](auto& c) { c.Speed1 = 60, c.Position1 = -5, c.Position2 = 5; }), -5, 0,
         5, 0},
        {Order<SetDualSpeedAndSecondsCommand>([](auto& c) { c.Speed1 = 50, c.MilliSeconds = 300; }), {}, 0, 5, 0},
        {Order<SetDualSpeedCommand>([](auto& c) { c.Speed1 = 50, c.Speed2 = -20; }), {}, 50, {}, -20},
        {Order<SetDualPowerCommand>([](auto& c) { c.Power1 = -10, c.Power2 = 30; }), {}, -10, {}, 30},
        {Order<SetDualPowerCommand>(), {}, 0, {}, 0},
    };

    Start(HubSim::HubModels());
    int driven = 0;
    for (auto& model : HubSim::HubModels()) {
        SCOPED_TRACE(model.name);
        Connect(model.name);
        ASSERT_TRUE(Wait(10, [&] { return IsReady(model.name); }));
        Frames(10); // gives the hub time to pair its motors
        auto device = Device(model.name);
        auto drive = [&](const std::shared_ptr<IVoxaService>& service, const std::vector<Step>& steps) {
            ++driven;
            // For a pair, this list holds both motors. The second one is only read where a step
            // gives `speed2`.
            auto& motors = hubs[model.name]->At(service->ConnectInfo().PortID).Motors();
            for (auto& step : steps) {
                SCOPED_TRACE(&step - steps.data());
                std::optional<bool> done;
                service->SendCommand(*step.command, [&](bool isCompleted) { done = isCompleted; });
                ASSERT_TRUE(Wait(5, [&] { return done.has_value(); }));
                EXPECT_TRUE(*done);
                Frames(50);
                // A missing angle is replaced by the current position, so the comparison then
                // holds without checking anything.
                EXPECT_NEAR(motors[0]->Position(), step.angle1.value_or(motors[0]->Position()), 0.5);
                EXPECT_NEAR(motors[0]->Speed(), *step.speed1, 0.5);
                if (!step.speed2)
                    continue;
                EXPECT_NEAR(motors[1]->Position(), step.angle2.value_or(motors[1]->Position()), 0.5);
                EXPECT_NEAR(motors[1]->Speed(), *step.speed2, 0.5);
            }
        };
        // Pairs are picked out first, because their steps expect two motors. Services that are not
        // motors are passed over.
        for (auto& service : device->Services())
            if (service->ConnectInfo().VirtualConnection)
                drive(service, pair);
            else if (IOTypes::Contains(IOTypes::TachoMotors, service->IoType()))
                drive(service, tacho);
            else if (IOTypes::Contains(IOTypes::PowerOnlyMotors, service->IoType()))
                drive(service, plain);
        manager->DisconnectDevice(*device);
    }
    EXPECT_EQ(driven, 12 + 5); // 12 motors and 5 pairs of motors
}

// Connections break, hubs switch off, and packets get lost, damaged or delayed at random. Nevertheless, each command
// must be answered exactly once, and all hubs must be ready at the end.
TEST_F(Playing, AThousandTimesWithBadLuck) {
    constexpr unsigned seed = 4711;
    // The seed is fixed, so a failure can be repeated. An added or removed call of `random`
    // changes everything that follows.
    std::mt19937 random(seed);
    // Gives a number from 0 to `limit` - 1, so `limit` must be positive. `chance(30)` is true for
    // 30 of the 100 numbers.
    auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    auto chance = [&](int percent) { return below(100) < percent; };
    Start(HubSim::HubModels().first(HubSim::UsualHubCount));
    for (auto& [name, hub] : hubs)
        hub->delay = [&, hub = hub.get()](auto& message) -> std::optional<double> {
            if (chance(1)) {
                auto packet = UnparseMessage(message);
                packet.data()[random() % packet.size()] = static_cast<std::uint8_t>(random());
                hub->Send(std::move(packet));
                return std::nullopt;
            }
            if (chance(1))
                return std::nullopt;
            return chance(10) ? below(1000) / 1000.0 : 0;
        };

    int connects = 0, ready = 0, done = 0, lost = 0;
    manager->OnDeviceStateUpdated.Add([&](IVoxaDevice& device, DeviceState, DeviceState newState) {
        connects += newState == DeviceState::Connecting;
        ready += newState == DeviceState::InterrogationFinished;
        // A device passes through `Connecting` again and again. The check keeps it from collecting
        // another subscriber each time.
        if (newState == DeviceState::Connecting && !device.OnDeviceWillSwitchOff.HasSubscribers())
            device.OnDeviceWillSwitchOff.Add([](IVoxaDevice& sleepy) { sleepy.SetWillShutdown(true); });
    });

    std::vector<int> answers; // number of callbacks for each command
    // Weak references, so that the end of a round can check that the services were really freed.
    std::vector<std::weak_ptr<IVoxaService>> services;
    // Starts a drive with a speed from -100 to 99 for less than half a second. Its callback
    // sometimes starts the next drive or disconnects the hub, so both also happen while the
    // manager is handling an answer. This is a `std::function` because it calls itself.
    std::function<void(const std::shared_ptr<IVoxaService>&)> drive = [&](auto& motor) {
        VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand command;
        command.Speed = below(200) - 100;
        command.MilliSeconds = below(500);
        services.push_back(motor);
        answers.push_back(0);
        // The callback holds the service weakly and does nothing more if it is gone. It still
        // counts the answer first, since lost commands must be answered too.
        motor->SendCommand(command, [&, number = answers.size() - 1, weak = services.back()](bool isCompleted) {
            ++answers[number];
            ++(isCompleted ? done : lost);
            auto driven = weak.lock();
            if (driven && chance(30))
                drive(driven);
            else if (driven && chance(3))
                manager->DisconnectDevice(driven->Device());
        });
    };
    auto play = [&](const std::shared_ptr<IVoxaDevice>& device, SimulatedHub& hub) {
        // The state is read once, before `ConnectToDevice` can change it. A hub that is connected
        // in this call therefore gets no further action until a later one.
        auto state = device->State();
        if (state == DeviceState::DisconnectedAdvertising)
            manager->ConnectToDevice(*device);
        if (state != DeviceState::Interrogating && state != DeviceState::InterrogationFinished)
            return;
        // At most one of these three ends the connection in a call. The actions below are drawn
        // independently and may follow even then.
        if (chance(4))
            hub.DropLink();
        else if (chance(2))
            manager->DisconnectDevice(*device);
        else if (chance(1))
            manager->RequestDeviceToSwitchOff(*device);
        if (chance(1))
            hub.packetsToLose = below(3);
        if (chance(1))
            hub.Attach(0, IOType::VQIOTypeMotorWithTacho);
        for (auto& service : device->Services())
            if (IOTypes::Contains(IOTypes::TachoMotors, service->IoType()) && chance(30))
                drive(service);
    };

    std::vector<std::size_t> bytes; // memory in use after each round
    for (int round = 1; round <= 10; ++round) {
        // Each round adds another 100 connection attempts, which makes 1000 after ten rounds.
        for (; connects < 100 * round; Frame(0.2))
            for (auto& [name, hub] : hubs)
                if (auto device = Device(name))
                    play(device, *hub);

        // Clears the stored modes of sensors and motors, so that hubs must report them again, and connects all hubs.
        // Without further actions of the test, each hub must end up ready or disconnected.
        manager->ClearPersistedModeInformationCache();
        for (auto& [name, hub] : hubs)
            if (auto device = Device(name))
                manager->ConnectToDevice(*device);
        // Seventy seconds without interference let pending attempts and commands run out. Messages
        // are still lost and damaged during this time, so a hub may also have ended up
        // disconnected.
        Frames(350, 0.2);
        for (auto& [name, hub] : hubs) {
            ASSERT_NE(Device(name), nullptr) << name;
            EXPECT_THAT(Device(name)->State(),
                        AnyOf(DeviceState::DisconnectedAdvertising, DeviceState::InterrogationFinished));
            // Ends the remaining connections, so that afterwards each command must have its one
            // answer and no service may still exist.
            hub->DropLink();
        }
        Frames(20, 0.1);
        EXPECT_THAT(std::exchange(answers, {}), Each(1));
        for (auto& service : std::exchange(services, {}))
            ASSERT_TRUE(service.expired());
        bytes.push_back(__sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0);
    }

    // The first round is the baseline, so memory that is taken once and kept does not count. Only
    // growth over the later rounds fails here. Without a sanitizer, both values are 0 and the
    // check passes.
    EXPECT_LT(bytes.back(), bytes.front() + 20'000);

    for (auto& [name, hub] : hubs) {
        // Ends the bad luck, so that the last connections have no excuse to fail.
        hub->delay = {};
        hub->packetsToLose = 0;
        Connect(name);
    }
    EXPECT_TRUE(Wait(10, [&] { return std::ranges::all_of(hubs, [&](auto& entry) { return IsReady(entry.first); }); }));
    EXPECT_THAT(errors, IsEmpty());
    // Makes sure that many hubs became ready, many commands completed, and many commands failed.
    EXPECT_GT(ready, 100);
    EXPECT_GT(done, 1000);
    EXPECT_GT(lost, 100);
}

// The `BridgeChecker` reports an error if the Bluetooth plugin breaks the rules of its protocol. That must not happen,
// whatever the app requests.
TEST_F(Playing, UnderTheEyesOfTheBridgeChecker) {
    std::vector<std::shared_ptr<SimulatedHub>> all = HubSim::UsualHubs();
    Ble::BleFactory::SetPlugin(
        Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, all), loop));
    std::shared_ptr<Ble::IBleBridge> bridge;
    // Initializes the Bluetooth layer directly and asks for its self-check. `manager` stays null
    // in this test, so the helpers that use it must not be called.
    Ble::BleFactory::Initialize({.Filter = {Ble::GattService::AllServices()}, .EnableSelfCheck = true},
                                [&](auto& args) { bridge = args.BleBridge; });
    std::minstd_rand random(3);
    for (int step = 0; step < 3000; ++step) {
        auto devices = bridge->Devices();
        auto device = devices.empty() ? nullptr : devices[random() % devices.size()];
        // Three of the eight numbers let 20 frames pass. The others act without any time in
        // between, so requests pile up while earlier ones are still in progress. Link losses and
        // switching off are drawn again to make them rarer.
        switch (random() % 8) {
        case 0:
            bridge->SetScanState(random() % 4 != 0);
            break;
        case 1:
            if (device)
                device->Connect();
            break;
        case 2:
            if (device && random() % 4 == 0)
                device->Disconnect();
            break;
        case 3:
            if (random() % 8 == 0)
                all[random() % all.size()]->DropLink();
            break;
        case 4:
            if (random() % 16 == 0)
                all[random() % all.size()]->SwitchOff();
            break;
        default:
            Frames(20);
        }
        // Checks after each step, so that a failure names the step that first broke a rule.
        ASSERT_THAT(errors, IsEmpty()) << step;
    }
    bridge.reset();
}

} // namespace
