// Measures how long it takes to flash 256 KB through a simulated hub's bootloader, and the longest frame.
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/core/Clock.h"
#include "engine/scene/World.h"
#include "engine/services/Storage.h"
#include "firmware/HubFirmware.h"
#include "hubsim/SimulatedRadio.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

using namespace Voxa;

static void FlashHub(benchmark::State& state) {
    auto folder = std::filesystem::temp_directory_path() / ("kinetra-bench-" + std::to_string(getpid()));
    Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"});
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    Firmware::HubFirmware firmware;
    auto hub = std::make_shared<HubSim::SimulatedHub>("hub", HubSim::HubModelOf(DeviceType::Hub128));
    Ble::BleFactory::SetPlugin(
        Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, std::vector{hub}), loop));
    // The manager gets a pointer to the local `firmware`, so it has to be disposed of before this
    // function returns.
    auto& manager = VoxaDeviceManager::Initialize({}, &firmware);
    double longest = 0;
    // Runs frames until the condition holds. The manual clock jumps by 1/60 s before each frame,
    // so simulated waiting costs no real time. The steady clock is read just before and after
    // RunFrame, so `longest` holds real seconds of work.
    auto until = [&](auto condition) {
        while (!condition()) {
            clock.Advance(1.0 / 60);
            auto begin = std::chrono::steady_clock::now();
            loop.RunFrame();
            longest =
                std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
        }
    };
    for (auto _ : state) {
        state.PauseTiming();
        manager.Scan();
        // The device is null until the manager has found the hub. The request to connect is made
        // only in the state DisconnectedAdvertising, and the round goes on once the interrogation
        // has finished.
        until([&] {
            auto device = manager.FindVoxaDevice("hub");
            if (device && device->State() == DeviceState::DisconnectedAdvertising)
                manager.ConnectToDevice(*device);
            return device && device->State() == DeviceState::InterrogationFinished;
        });
        // Made anew in each round, because the call below moves it away.
        FirmwareImage image{HubSim::MakeTestImage({2, 0, 0, 1}, 256 * 1024), DeviceType::Hub128.SystemType,
                            DeviceType::Hub128.SystemDeviceNumber};
        bool isDone = false;
        // Forgets the frames of scanning and connecting, so that the counter covers flashing
        // alone.
        longest = 0;
        state.ResumeTiming();
        manager.FlashFirmware("hub", FlashCompletionAction::AdvertiseNewImage, std::move(image),
                              [&](auto&) { isDone = true; });
        until([&] { return isDone; });
    }
    state.counters["longest frame, ms"] = longest * 1000;
    // The manager goes before the radio plugin, and the storage is reset before its folder is
    // deleted.
    VoxaDeviceManager::Dispose();
    Ble::BleFactory::SetPlugin(nullptr);
    Engine::Storage::SetCurrent({});
    std::filesystem::remove_all(folder);
}
BENCHMARK(FlashHub)->Unit(benchmark::kMillisecond);
