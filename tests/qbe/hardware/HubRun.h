#pragma once

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/DeviceAddressLookup.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "hubsim/SimulatedRadio.h"
#include "qbe/hardware/BluetoothDeviceManager.h"
#include "qbe/hardware/sensors/SensorController.h"
#include "qbe/records/FeatureManager.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/qbe/execution/ProgramRun.h"

namespace Programming {

// Runs programs with simulated hubs. All of them are connected, and their addresses start at 0.
class HubRun : public ProgramRun {
    const TemporaryFolder folder;
    std::optional<Voxa::DeviceAddressLookup> addresses;
    SensorController sensors;
    std::string told;

public:
    std::vector<std::shared_ptr<HubSim::SimulatedHub>> Hubs;
    FeatureManager Features;

    explicit HubRun(std::initializer_list<Voxa::DeviceType> types) {
        Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"});
        for (auto& type : types)
            Hubs.push_back(
                std::make_shared<HubSim::SimulatedHub>("hub " + std::to_string(Hubs.size()), HubSim::HubModelOf(type)));
        Ble::BleFactory::SetPlugin(
            Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, Hubs), loop));
        auto& manager = Voxa::VoxaDeviceManager::Initialize();
        addresses.emplace(manager, 4);
        DeviceConnection::Current() = {manager, *addresses};
        auto& outputs = world.Scene().AddChild("Outputs").Add<BluetoothDeviceManager>();
        Common::ManagerBundle managers({{typeid(ExecutionEngine), Runner}, {typeid(ExecutionManager), Manager}});
        outputs.Initialize(&managers);
        manager.Scan();
        Until([&] { return manager.Devices().size() == Hubs.size(); });
        for (auto& hub : Hubs) {
            auto device = manager.FindVoxaDevice(hub->ID());
            addresses->TryGetAddressForVoxaDevice(*device);
            manager.ConnectToDevice(*device);
            Until([&] { return device->State() == Voxa::DeviceState::InterrogationFinished; });
        }
        Common::ManagerBundle features({{typeid(FeatureManager), Features}});
        sensors.Initialize(&features);
        Frames(50);
        for (std::size_t i = 0; i < Hubs.size(); ++i)
            Hubs[i]->listener = [this, i](auto packet) { Note(i, packet); };
    }
    ~HubRun() {
        sensors.TearDown();
        Voxa::VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
    }

    // Returns the output commands and modes that were sent to the hubs since the last call. "1:0 07-32-64-03, " is a
    // command for port 0 of the hub with address 1. "0:50 mode 1, " switches port 50 of hub 0 to mode 1.
    std::string Told() { return std::exchange(told, {}); }

    // Runs these blocks and returns what they send to the hubs. Afterwards all outputs are reset.
    std::string Run(const std::string& blocks) {
        Write("Start " + blocks);
        Manager.GlobalStart();
        Frames(10);
        auto heard = Told();
        Manager.GlobalStop();
        Canvas.World.DeleteAllSnapBlocks();
        Frames(60);
        Told();
        return heard;
    }
    std::string Read(const std::string& reporter) {
        Write("Start Say(" + reporter + ")");
        Manager.GlobalStart();
        auto said = Frames(1);
        Canvas.World.DeleteAllSnapBlocks();
        return said;
    }

    void Reconnect(std::size_t hub) {
        auto& manager = *Voxa::VoxaDeviceManager::Instance();
        auto device = manager.FindVoxaDevice(Hubs[hub]->ID());
        Hubs[hub]->DropLink();
        Until([&] { return device->State() == Voxa::DeviceState::DisconnectedAdvertising; });
        manager.ConnectToDevice(*device);
        Until([&] { return device->State() == Voxa::DeviceState::InterrogationFinished; });
        Frames(50);
        Told();
    }

    // Runs frames until the condition holds, for at most a minute.
    void Until(const std::function<bool()>& holds) {
        for (int frame = 0; !holds(); ++frame) {
            if (frame == 3000)
                throw std::runtime_error("still not so after a minute: " + Voxa::HubStates());
            Frames(1);
        }
    }

private:
    // Records commands and modes for `Told`. In these packets, byte 2 is the type of the message, and byte 3 is the
    // port.
    void Note(std::size_t hub, std::span<const std::uint8_t> packet) {
        auto port = std::to_string(hub) + ":" + std::to_string(packet[3]) + " ";
        if (packet[2] == int(Voxa::MessageType::VQMessageTypePortOutputCommand))
            told += port + Ble::ToText(packet.subspan(5)) + ", ";
        else if (packet[2] == int(Voxa::MessageType::VQMessageTypePortInputFormatSetupSingle))
            told += port + "mode " + std::to_string(packet[4]) + ", ";
    }
};

} // namespace Programming
