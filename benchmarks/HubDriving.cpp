// Measures the code between the app and the radio with a hub that has four motors: how long it takes to connect the
// hub, with all requests and responses, and to drive its motors. The figures include the time of the simulated hub.
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/commands/MotorCommands.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/scene/World.h"
#include "engine/services/Storage.h"
#include "hubsim/SimulatedRadio.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

using namespace Voxa;

namespace {

class Room {
public:
    Room() {
        Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"});
        for (int port : {2, 3}) {
            hub->Detach(port);
            hub->Attach(port, IOType::VQIOTypeGantrixMotorL);
        }
        Ble::BleFactory::SetPlugin(
            Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, std::vector{hub}), loop));
        manager = &VoxaDeviceManager::Initialize();
        manager->Scan();
        Frames(50);
        device = manager->FindVoxaDevice("hub");
    }
    ~Room() {
        device.reset();
        VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
        std::filesystem::remove_all(folder);
    }

    void Frames(int count) {
        while (count-- > 0) {
            clock.Advance(1.0 / 60);
            loop.RunFrame();
        }
    }
    void Connect() {
        manager->ConnectToDevice(*device);
        while (device->State() != DeviceState::InterrogationFinished)
            Frames(1);
    }
    void Disconnect() {
        hub->DropLink();
        while (device->State() != DeviceState::DisconnectedAdvertising)
            Frames(1);
    }

    std::shared_ptr<IVoxaDevice> device;
    VoxaDeviceManager* manager = nullptr;

private:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kinetra-bench-" + std::to_string(getpid()));
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};
    std::shared_ptr<HubSim::SimulatedHub> hub =
        std::make_shared<HubSim::SimulatedHub>("hub", HubSim::HubModelOf(DeviceType::Hub128));
};

void ConnectHub(benchmark::State& state) {
    Room room;
    bool isKnown = state.range(0);
    for (auto _ : state) {
        room.Connect();
        state.PauseTiming();
        room.Disconnect();
        if (!isKnown)
            room.manager->ClearPersistedModeInformationCache();
        state.ResumeTiming();
    }
}
BENCHMARK(ConnectHub)->ArgName("known")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Measures a frame in which the app sends a command to each motor and receives the feedback. The argument is the number
// of motors.
void DriveMotors(benchmark::State& state) {
    Room room;
    room.Connect();
    VoxaTachoMotorCommon::SetSpeedCommand drive;
    int completed = 0;
    for (auto _ : state) {
        drive.Speed = drive.Speed % 100 + 1;
        for (int port = 0; port < state.range(0); ++port)
            room.device->FindService(port)->SendCommand(drive, [&](bool isCompleted) { completed += isCompleted; });
        room.Frames(1);
    }
    state.counters["completed"] = completed;
}
BENCHMARK(DriveMotors)->ArgName("motors")->Arg(0)->Arg(4)->Unit(benchmark::kMicrosecond);

} // namespace
