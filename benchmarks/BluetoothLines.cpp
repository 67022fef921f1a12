#include "blebridge/BleFactory.h"
#include "foundation/logging/Log.h"

#include <benchmark/benchmark.h>

// Measures how long it takes to handle a text line from the Bluetooth plugin, and to send a line to the plugin. Four
// hubs with streaming sensors send about a thousand lines a second, in bursts.
namespace {

class SilentPlugin : public Ble::IPlugin {
public:
    void HandleMessageFromOrvix(std::string_view) override {}
};

class Lines : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        Logger::LogManager::SetRootLevel(Logger::LogLevel::WARN);
        Ble::BleFactory::SetPlugin(plugin);
        Ble::BleFactory::Initialize({}, [this](auto& args) { bridge = args.BleBridge; });
        for (auto id : {"90:84:2B:00:00:01", "90:84:2B:00:00:02", "90:84:2B:00:00:03", "90:84:2B:00:00:04"})
            plugin->MessageReceived("DeviceStateChanged|" + std::string(id) + "|Visible|SHVi|%|-60|%");
        bridge->Devices().back()->PacketReceived.Add([this](auto& args) { bytes += args.Data.size(); });
    }
    void TearDown(benchmark::State&) override { Ble::BleFactory::SetPlugin(nullptr); }

protected:
    std::shared_ptr<SilentPlugin> plugin = std::make_shared<SilentPlugin>();
    std::shared_ptr<Ble::IBleBridge> bridge;
    std::size_t bytes = 0;
};

BENCHMARK_F(Lines, ReceivedPacket)(benchmark::State& state) {
    for (auto _ : state)
        plugin->MessageReceived("ReceivedPacket|90:84:2B:00:00:04|00001623-1212-EFDE-1623-785FEABCD123|"
                                "00001624-1212-efde-1623-785feabcd123|CgBFAAECAwQFBg==");
    benchmark::DoNotOptimize(bytes);
}

BENCHMARK_F(Lines, SendPacket)(benchmark::State& state) {
    auto device = bridge->Devices().back();
    const Ble::Bytes data(14, 7);
    for (auto _ : state)
        device->SendPacket(Ble::Constants::HUBKIT::V3_SERVICE, Ble::Constants::HUBKIT::V3_CHARACTERISTIC, data, 101,
                           Ble::SendFlags::None, 5);
}

} // namespace
