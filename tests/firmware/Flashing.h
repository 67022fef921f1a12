/*
 * Gives tests a device manager wired to simulated hubs. `Start` puts the hubs behind a radio
 * plugin, initializes the manager and begins a scan; `Connect` then brings one hub to the ready
 * state, and `Flash` sets an upgrade going. Results come back through callbacks that fill `told`,
 * `percent` and `completions`, which a test polls with `Wait`. A test has to call `Start` first,
 * since `manager` is null until then.
 */
#pragma once

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDevice.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "firmware/HubFirmware.h"
#include "hubsim/SimulatedRadio.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Voxa;
using HubSim::SimulatedHub;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// Flashes simulated hubs through `VoxaDeviceManager`, as the app does.
class Flashing : public Stage {
protected:
    const TemporaryFolder folder;
    Firmware::HubFirmware firmware;
    std::vector<std::shared_ptr<SimulatedHub>> hubs;
    VoxaDeviceManager* manager = nullptr;
    std::vector<std::string> told;
    float percent = 0;
    int completions = 0;

    Flashing() { Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"}); }
    ~Flashing() override {
        // The manager goes before the plugin it works through. Both go while `firmware`, to which
        // the manager was given a pointer, is still alive, because members are destroyed after
        // this body.
        VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
    }

    void Start(std::initializer_list<const char*> ids, const DeviceType& type = DeviceType::Hub128) {
        for (auto id : ids)
            hubs.push_back(std::make_shared<SimulatedHub>(id, HubSim::HubModelOf(type)));
        Ble::BleFactory::SetPlugin(
            Engine::Make<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, hubs), loop));
        Ble::BleFactory::Initialize({.Filter = {Ble::GattService::AllServices()}, .EnableSelfCheck = true}, {});
        manager = &VoxaDeviceManager::Initialize({}, &firmware);
        errors.clear(); // `BleFactory` warns that the manager initializes it a second time
        // State changes and failures share one list, so a test can check their order relative to
        // each other.
        manager->OnDeviceFlashStateUpdated.Add([this](auto state) { told.push_back(ToText(state)); });
        manager->OnDeviceFlashFailed.Add(
            [this](auto code, auto& text) { told.push_back("failed: " + ToText(code) + ", " + text); });
        manager->OnFlashProgressPercentageUpdated.Add([this](float newPercent) { percent = newPercent; });
        manager->Scan();
        // The condition is never true, so this lets the whole time pass and the scan find the
        // hubs.
        Wait(2, [] { return false; });
    }
    std::shared_ptr<IVoxaDevice> Device(const std::string& id) { return manager->FindVoxaDevice(id); }
    // Scans and connects until the hub is ready, as the app does.
    void Connect(const std::string& id) {
        manager->Scan();
        // Connecting is requested only while the hub advertises, so an attempt under way is not
        // disturbed, and a hub that falls back to advertising is tried again. A failed assertion
        // leaves this method but not the calling test.
        ASSERT_TRUE(Wait(100, [&] {
            auto device = Device(id);
            if (device && device->State() == DeviceState::DisconnectedAdvertising)
                manager->ConnectToDevice(*device);
            return device && device->State() == DeviceState::InterrogationFinished;
        }));
        manager->StopScanning();
    }
    std::string DescribeState() override {
        return HubStates() + "; " + ToText(manager->FlashState()) + " " + std::to_string(percent) + " %";
    }
    FirmwareImage Image(const VoxaRevision& revision, std::size_t size = 4096) {
        auto& type = DeviceType::Hub128;
        return {HubSim::MakeTestImage(revision, size), type.SystemType, type.SystemDeviceNumber};
    }
    void Flash(const std::string& id, FirmwareImage image,
               FlashCompletionAction action = FlashCompletionAction::AdvertiseAndAutoConnect) {
        // The argument is ignored, so `completions` counts failed runs as well as successful ones;
        // tests need `told` or the hub's contents to tell them apart.
        manager->FlashFirmware(id, action, std::move(image), [this](auto&) { ++completions; });
    }
    // Hands over the texts gathered so far and empties the list, so the next call returns just
    // what came later.
    std::vector<std::string> Told() { return std::exchange(told, {}); }
};

const VoxaRevision newRevision{2, 1, 0, 17};
