/*
 * Feeds invented advertisements into the layers above the radio and runs 60 frames for each
 * simulated second. The benchmark calls the listener that the plugin passed to the radio, so the
 * data takes the way of real advertisements through the plugin to the device manager, with a
 * connection center on top. The plugin has to be set before the manager is initialized, and both
 * are taken down after the center.
 */
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "connectioncenter/flow/ConnectionCenter.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/scene/World.h"
#include "foundation/logging/Log.h"

#include <benchmark/benchmark.h>

// Measures one second of scanning in a classroom. The argument is the number of hubs. Each advertises five times a
// second.
namespace {

// A radio that is on as soon as it starts and confirms each change of scanning at once. Requests
// to connect or write have no effect, so only scanning is measured. SetScanning needs the
// listener, so Start has to come first.
struct Air : Ble::IRadio {
    Ble::IRadioListener* listener = nullptr;

    void Start(Ble::IRadioListener& newListener, const Ble::BleSettings::Filtering&) override {
        listener = &newListener;
        listener->OnStateChanged(Ble::RadioState::On);
    }
    void SetScanning(bool enabled) override { listener->OnScanningChanged(enabled); }
    void Connect(const std::string&) override {}
    void Disconnect(const std::string&) override {}
    void Write(const std::string&, const Ble::Characteristic&, Ble::ByteView, bool) override {}
    void RequestMtu(const std::string&, int) override {}
};

struct Allowed : Connection::IAccessHandler {
    void RequestAccess() override {}
    bool HasAccessToAll() const override { return true; }
};

void SecondOfSearching(benchmark::State& state) {
    constexpr int frames = 60, advertisements = 5;
    Logger::LogManager::SetRootLevel(Logger::LogLevel::WARN);
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Engine::World world(loop);
    auto made = std::make_unique<Air>();
    // Keeps access to the radio after the plugin has taken ownership. Not to be used once the
    // plugin is gone.
    auto& air = *made;
    Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(std::move(made), loop));
    auto& manager = Voxa::VoxaDeviceManager::Initialize();
    Allowed access;
    std::vector<Ble::Advertisement> hubs;
    for (int hub = 0; hub < state.range(0); ++hub)
        hubs.push_back({"hub " + std::to_string(hub),
                        "Hub",
                        {*Ble::Guid::Parse(Ble::Constants::HUBKIT::V3_SERVICE)},
                        0,
                        Ble::Bytes{0, 0x40, 2, 0, 0, 0}});
    {
        // The block ends the life of the center before the manager that it refers to is disposed
        // of.
        Connection::ConnectionCenter center(manager, access, {});
        center.Start(false);
        int count = 0;
        for (auto _ : state)
            for (int frame = 0; frame < frames; ++frame) {
                // 60 / 5 = 12, so all hubs advertise together in frames 0, 12, 24, 36 and 48.
                if (frame % (frames / advertisements) == 0)
                    for (auto& hub : hubs) {
                        // The remainder is taken first, so the values stay between -50 and -79: a
                        // count of 1 gives -51, 29 gives -79 and 30 gives -50.
                        hub.Rssi = -50 - ++count % 30;
                        air.listener->OnAdvertisement(hub);
                    }
                clock.Advance(1.0 / frames);
                loop.RunFrame();
            }
        if (manager.Devices().size() != hubs.size())
            state.SkipWithError("Some hubs were not seen");
    }
    Voxa::VoxaDeviceManager::Dispose();
    Ble::BleFactory::SetPlugin(nullptr);
}
BENCHMARK(SecondOfSearching)->Arg(0)->Arg(30)->Unit(benchmark::kMicrosecond);

} // namespace
