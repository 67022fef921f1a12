/*
 * Runs the real device manager with a fake radio and fake firmware, so that the tests play the
 * part of the Bluetooth hardware. Events go in through the listener of the radio, and a test then
 * runs a frame so that they take effect. The results come out as requests noted by the radio,
 * calls noted by the firmware, and events of the manager that the fixture collects as texts. The
 * manager and the Bluetooth plugin are global, so the fixture sets them up and takes them down
 * again for each test.
 */
#include "devicesdk/device/VoxaDeviceManager.h"

#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/device/VoxaDevice.h"
#include "tests/engine/Stage.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

using namespace Voxa;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

using Texts = std::vector<std::string>;

// A radio whose events come from the test.
struct Radio : Ble::IRadio {
    // Null until `Start` is called. The tests call it directly to report what the hardware would
    // report.
    Ble::IRadioListener* listener = nullptr;
    Texts requests;
    std::vector<Ble::Bytes> packets;

    void Start(Ble::IRadioListener& newListener, const Ble::BleSettings::Filtering&) override {
        listener = &newListener;
    }
    void SetScanning(bool enabled) override { requests.push_back(enabled ? "scan" : "stop"); }
    void Connect(const std::string& id) override { requests.push_back("connect " + id); }
    // Confirms the disconnection within the request itself, so a test needs no further event for
    // it. `Connect` only notes the request, and the test calls `OnConnected` when it wants the
    // connection to be there.
    void Disconnect(const std::string& id) override {
        requests.push_back("disconnect " + id);
        listener->OnDisconnected(id, "");
    }
    // Reports success at once, so no test has to confirm a write.
    void Write(const std::string& id, const Ble::Characteristic&, Ble::ByteView data, bool) override {
        packets.emplace_back(data.begin(), data.end());
        listener->OnWritten(id, true);
    }
    void RequestMtu(const std::string&, int) override {}
};

struct Process : IFirmwareUpgradeProcess {
    DeviceFlashState state = DeviceFlashState::Idle;
    // Points to the list of the `Firmware` that made this process, so the calls of both end up in
    // one order. It must be set before the process is started or stopped.
    Texts* told = nullptr;
    IFirmware::OnCompletion onCompletion;

    DeviceFlashState FlashState() const override { return state; }
    void StartProcess() override {
        told->push_back("start");
        Become(DeviceFlashState::Flashing);
    }
    void StopProcess() override { told->push_back("stop"); }
    void Become(DeviceFlashState newState) {
        // The state is stored before the event is raised, so a handler that asks for
        // `FlashState()` already gets the new one.
        state = newState;
        OnDeviceFlashStateUpdated(*this, newState);
    }
};

// A client that transfers nothing. `TransferStats` throws because there is no object to which it
// could return a reference.
struct OADClient : IOADClient {
    std::uint32_t OADDeviceID() const override { return 0; }
    bool IsBootLoader() const override { return true; }
    void SetIsBootLoader(bool) override {}
    ::Firmware::OADTransferStats& TransferStats() override { throw std::logic_error("Nothing is transferred."); }
    void HandleInterrogationCompleted() override {}
    void StartOAD(std::shared_ptr<::Firmware::OADImageReader>, ::Firmware::ImageDataType) override {}
    void CancelOAD() override {}
};

struct Firmware : IFirmware {
    std::vector<std::shared_ptr<Process>> processes;
    Texts told;

    // Returns a `VoxaDevice`. The manager treats it as a hub in its bootloader, because the fake `OADClient` says so.
    std::shared_ptr<AbstractVoxaDevice> MakeBootloaderDevice(const std::shared_ptr<Ble::IBleDevice>& bleDevice,
                                                             IVoxaDeviceHost& host) override {
        return Engine::Make<VoxaDevice>(bleDevice, host);
    }
    std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>&) override {
        return std::make_shared<OADClient>();
    }
    std::shared_ptr<IFirmwareUpgradeProcess> MakeUpgradeProcess(IVoxaDevice& device, FirmwareImage image,
                                                                FlashCompletionAction, Engine::Component&,
                                                                OnCompletion onCompletion) override {
        // Notes the size of the image, so an image of three bytes for hub "a" gives "flash a with
        // 3".
        told.push_back("flash " + device.DeviceID() + " with " + std::to_string(image.Data.size()));
        return Make(std::move(onCompletion));
    }
    std::shared_ptr<IFirmwareUpgradeProcess> MakeOADUpgradeProcess(IVoxaDevice& device, std::shared_ptr<IOADClient>,
                                                                   std::vector<std::uint8_t>,
                                                                   OnCompletion onCompletion) override {
        told.push_back("flash " + device.DeviceID() + " over the air");
        return Make(std::move(onCompletion));
    }

private:
    // Shared by both kinds of upgrade. The list keeps a process alive after the manager has let go
    // of it, so a test can still raise late events on it.
    std::shared_ptr<Process> Make(OnCompletion onCompletion) {
        processes.push_back(Engine::Make<Process>());
        processes.back()->told = &told;
        processes.back()->onCompletion = std::move(onCompletion);
        return processes.back();
    }
};

class ManagerTest : public Stage {
protected:
    LogRecorder log;
    Firmware firmware;
    // Not owned here. The plugin owns the radio, so this pointer is valid only as long as the
    // plugin lives.
    Radio* radio = nullptr;
    VoxaDeviceManager* manager = nullptr;
    Texts told;

    ManagerTest() {
        auto newRadio = std::make_unique<Radio>();
        // The pointer must be taken before the radio is moved into the plugin.
        radio = newRadio.get();
        // The plugin has to be in place before `Start` makes the manager, so that the manager
        // works with the fake radio.
        Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(std::move(newRadio), loop));
        Start();
    }
    ~ManagerTest() override {
        // The manager goes first, while the plugin is still set and `firmware`, to which it was
        // given a pointer, still exists.
        VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
    }

    // Also called in the middle of a test, after `Dispose`. The handlers are added here because a
    // new manager does not have those of the old one.
    void Start() {
        manager = &VoxaDeviceManager::Initialize({}, &firmware);
        manager->OnScanStateUpdated.Add([this](auto state) { told.push_back(ToText(state)); });
        manager->OnDeviceFlashFailed.Add([this](auto code, auto&) { told.push_back("failed: " + ToText(code)); });
        manager->OnDeviceFlashStateUpdated.Add([this](auto state) { told.push_back(ToText(state)); });
        Frame();
    }
    // Lets a hub advertise itself and first turns the radio on, so a test can begin with this
    // call. The second byte of the manufacturer data is the type of the hub.
    void Advertise(std::string id, int rssi = -50, std::uint8_t type = 0x80) {
        radio->listener->OnStateChanged(Ble::RadioState::On);
        radio->listener->OnAdvertisement({.DeviceID = std::move(id),
                                          .Name = "Hub",
                                          .Services = {*Ble::Guid::Parse(Ble::Constants::HUBKIT::V3_SERVICE)},
                                          .Rssi = rssi,
                                          .ManufacturerData = Ble::Bytes{0, type}});
        Frame();
    }
    // Empties the list as it returns it, so the next expectation covers only what has happened
    // since.
    Texts Told() { return std::exchange(told, {}); }
    Texts Requests() { return std::exchange(radio->requests, {}); }
    static Texts IDs(const VoxaDeviceManager::DeviceList& devices) {
        Texts ids;
        for (auto& device : devices)
            ids.push_back(device->DeviceID());
        return ids;
    }
};

TEST_F(ManagerTest, ScansOnceForEachRequest) {
    EXPECT_EQ(manager->BluetoothState(), BluetoothState::Off);
    radio->listener->OnStateChanged(Ble::RadioState::On);
    Frame();
    EXPECT_EQ(manager->BluetoothState(), BluetoothState::On);
    Told();
    manager->Scan();
    // The first request is still waiting here, and the second must not lead to another "scan" for
    // the radio.
    manager->Scan();
    EXPECT_EQ(manager->ScanState(), DeviceManagerState::ScanRequested);
    Frame();
    EXPECT_THAT(Requests(), ElementsAre("scan"));
    // The state becomes `Scanning` only when the radio confirms it. Until then it stays at
    // `ScanRequested`.
    radio->listener->OnScanningChanged(true);
    Frame();
    EXPECT_EQ(manager->ScanState(), DeviceManagerState::Scanning);
    manager->StopScanning();
    EXPECT_EQ(manager->ScanState(), DeviceManagerState::StopScanRequested);
    Frame();
    radio->listener->OnScanningChanged(false);
    Frame();
    EXPECT_EQ(manager->ScanState(), DeviceManagerState::NotScanning);
    EXPECT_THAT(Requests(), ElementsAre("stop"));
    auto states = Told();
    // A state may be announced several times in a row. Only the order of the changes matters, so
    // equal neighbours are merged.
    states.erase(std::unique(states.begin(), states.end()), states.end());
    EXPECT_THAT(states, ElementsAre("ScanRequested", "Scanning", "StopScanRequested", "NotScanning"));
}

TEST_F(ManagerTest, ListsHubsInTheirOrder) {
    Advertise("a", -70);
    Advertise("b", -40);
    Advertise("c", -55);
    EXPECT_THAT(IDs(manager->Devices()), ElementsAre("a", "b", "c"));
    // Sorted by signal strength, the strongest first: -40, -55, -70. `Devices()` keeps the order
    // in which the hubs were found until the list is refreshed.
    EXPECT_THAT(IDs(manager->DevicesConnected(false)), ElementsAre("b", "c", "a"));
    manager->RefreshDeviceList();
    EXPECT_THAT(IDs(manager->Devices()), ElementsAre("b", "c", "a"));
    // Despite the strongest signal, a new hub goes to the end, so the places of the others do not
    // change before the next refresh.
    Advertise("d", -10);
    EXPECT_THAT(IDs(manager->Devices()), ElementsAre("b", "c", "a", "d"));

    manager->ConnectToDevice(*manager->FindVoxaDevice("c"));
    Frame();
    radio->listener->OnConnected("c", 23);
    Frame();
    EXPECT_THAT(IDs(manager->DevicesConnected(true)), ElementsAre("c"));
    EXPECT_THAT(IDs(manager->DevicesInState(DeviceState::Interrogating, false)), ElementsAre("c"));
    EXPECT_EQ(manager->FindVoxaDevice("x"), nullptr);
}

TEST_F(ManagerTest, KnowsAHubWhenItHasToldEnough) {
    using namespace Ble::Constants::HUBKIT;
    radio->listener->OnStateChanged(Ble::RadioState::On);
    auto advertise = [&](std::string id, std::string_view service, std::optional<Ble::Bytes> data) {
        radio->listener->OnAdvertisement({.DeviceID = std::move(id),
                                          .Name = "Hub",
                                          .Services = {*Ble::Guid::Parse(service)},
                                          .ManufacturerData = std::move(data)});
        Frame();
    };
    // Without manufacturer data the type of the hub is unknown, so it is not listed yet.
    advertise("a", V3_SERVICE, std::nullopt);
    EXPECT_THAT(manager->Devices(), IsEmpty());
    advertise("a", V3_SERVICE, Ble::Bytes{0, 0x80});
    // The same ID again updates the hub "a" and does not add a second one.
    advertise("a", V3_SERVICE, Ble::Bytes{1, 0x80});
    advertise("b", V3_BOOTLOADER_SERVICE, Ble::Bytes{0, 0x43});
    EXPECT_THAT(IDs(manager->Devices()), ElementsAre("a", "b"));
    EXPECT_THAT(IDs(manager->DevicesInState(DeviceState::DisconnectedAdvertising, false)), ElementsAre("a"));
    // The second argument decides whether hubs in their bootloader are included. Hub "b" is one of
    // them, as its service shows.
    EXPECT_THAT(IDs(manager->DevicesInState(DeviceState::DisconnectedAdvertising, true)), ElementsAre("a", "b"));

    // Without an `IFirmware`, the manager ignores hubs in their bootloader.
    VoxaDeviceManager::Dispose();
    EXPECT_THAT(IDs(VoxaDeviceManager::Initialize().Devices()), ElementsAre("a"));
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u); // `BleFactory` reports that it was already initialized
}

TEST_F(ManagerTest, StartsAnewWithTheHubsThatAreThere) {
    Advertise("a");
    manager->ConnectToDevice(*manager->FindVoxaDevice("a"));
    Frame();
    radio->listener->OnConnected("a", 23);
    Frame();
    auto old = manager->FindVoxaDevice("a");
    EXPECT_EQ(old->State(), DeviceState::Interrogating);
    // While a manager exists, a further call returns the same one and does not start anew.
    EXPECT_EQ(&VoxaDeviceManager::Initialize(), manager);
    Requests();
    VoxaDeviceManager::Dispose();
    EXPECT_FALSE(VoxaDeviceManager::Instance());
    // The test still holds the old device object, which must not look connected once its manager
    // is gone.
    EXPECT_EQ(old->State(), DeviceState::DisconnectedNotAdvertising);

    // A new manager starts while the old connection is still being closed. It must not reuse the old device object.
    Start();
    EXPECT_NE(manager->FindVoxaDevice("a"), old);
    Frames(2);
    // The hub is disconnected exactly once, although two managers have dealt with it.
    EXPECT_THAT(Requests(), ElementsAre("disconnect a"));
    Advertise("a");
    EXPECT_EQ(manager->FindVoxaDevice("a")->State(), DeviceState::DisconnectedAdvertising);
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u); // `BleFactory` reports that it was already initialized
}

TEST_F(ManagerTest, FlashesOneHubAtATime) {
    Advertise("a");
    Advertise("b", -50, 0x43); // a type of hub that is upgraded by over-the-air download (OAD)
    Told();
    FirmwareImage image{.Data = {1, 2, 3}};
    int completed = 0;
    auto flash = [&](const std::string& id) {
        manager->FlashFirmware(id, FlashCompletionAction::TurnOff, image, [&](auto&) { ++completed; });
    };
    // Both requests fail at once, without a frame: the hub "x" is unknown, and the second request
    // has an empty image.
    flash("x");
    manager->FlashFirmware("a", FlashCompletionAction::TurnOff, {});
    EXPECT_THAT(Told(), ElementsAre("failed: General", "failed: General"));

    // The upgrade only starts after a second, because the app first switches off the ports of the hub.
    flash("a");
    // These 45 frames take less than a second, and the 10 frames after them go beyond it.
    Frames(45);
    EXPECT_THAT(firmware.told, IsEmpty());
    Frames(10);
    EXPECT_THAT(firmware.told, ElementsAre("flash a with 3", "start"));
    EXPECT_EQ(manager->FlashState(), DeviceFlashState::Flashing);
    EXPECT_THAT(Told(), ElementsAre("Flashing"));
    auto& first = *firmware.processes[0];
    // After the failure, the change to `Idle` is not announced any more, but the completion
    // handler is still called.
    first.OnDeviceFlashFailed(first, FlashErrorCode::TransferFailed, "");
    first.Become(DeviceFlashState::Idle);
    first.onCompletion(first);
    EXPECT_THAT(Told(), ElementsAre("failed: TransferFailed"));
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(manager->GetFlashProcess(), nullptr);

    flash("b");
    // No frame has run since the request, so this kind of hub does not wait for a second first.
    // The entries 0 and 1 come from the upgrade of "a".
    EXPECT_EQ(firmware.told[2], "flash b over the air");
    Told();
    flash("a"); // cancels the running upgrade and does not start another one
    EXPECT_THAT(Told(), ElementsAre("failed: TransferCancelled", "failed: TransferCancelled"));
    EXPECT_EQ(firmware.told.back(), "stop");
    EXPECT_EQ(manager->GetFlashProcess(), nullptr);
    firmware.processes[1]->Become(DeviceFlashState::Flashing); // too late, so it is ignored
    EXPECT_THAT(Told(), IsEmpty());

    // After a failed transfer, the connection returns to its usual speed.
    flash("b");
    // Removes the earlier records, so that only what is logged after the failure is counted.
    log.records.clear();
    auto& last = *firmware.processes.back();
    last.OnDeviceFlashFailed(last, FlashErrorCode::TransferFailed, "");
    EXPECT_EQ(log.Count("DEBUG SetNoAckParameters(1, 50)"), 1);

    // A handler of `OnSizeOfFlashFileUpdated` may cancel the upgrade before it begins.
    auto size = manager->OnSizeOfFlashFileUpdated.Connect([&](auto&&...) { manager->StopFirmwareUpgradeProcess(); });
    flash("b");
    EXPECT_EQ(firmware.told.back(), "stop");
    // Without this, the handler would stay connected and could cancel the next upgrade too.
    size.End();
    flash("a");
    manager->StopFirmwareUpgradeProcess();
    Frames(100);
    // One process was made for "a" and three for "b". The last upgrade of "a" was stopped within
    // its first second, so even 100 frames later there is no fifth process.
    EXPECT_THAT(firmware.processes, SizeIs(4));
}

} // namespace
