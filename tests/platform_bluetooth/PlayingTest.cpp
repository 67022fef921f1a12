/*
 * Connects simulated hubs, drives their motors and replaces their firmware through the device
 * manager and the real Bluetooth radio. SetUp puts the layers together from the bottom: storage in
 * a temporary folder, the radio as plugin, then the manager, which starts to scan. TearDown takes
 * them apart in the opposite order. The tests advance by waiting in Becomes, which runs frames and
 * Qt events, while AreReady, used as its condition, also starts the connections.
 */
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "bluez/Hands.h"
#include "devicesdk/commands/MotorCommands.h"
#include "devicesdk/device/VoxaDeviceManager.h"
#include "engine/services/Storage.h"
#include "firmware/HubFirmware.h"
#include "hubsim/OverTheAir.h"
#include "platform/bluetooth/BluetoothRadio.h"
#include "tests/devicesdk/HubStates.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QTimer>

#include <gmock/gmock.h>

using namespace Voxa;

namespace {

// Tests everything from `VoxaDeviceManager` down to the simulated hubs of bluez/StandIn.cpp, in real time.
class PlayingOverBluetooth : public Stage {
protected:
    const std::string racer = "02:00:00:00:00:01", digger = "02:00:00:00:00:03", remote = "02:00:00:00:00:06",
                      knight = "02:00:00:00:00:07", rover = "02:00:00:00:00:09";

    int argumentCount = 0;
    QCoreApplication application{argumentCount, nullptr};
    const TemporaryFolder folder;
    Firmware::HubFirmware firmware;
    VoxaDeviceManager* manager = nullptr;
    QElapsedTimer time;

    void SetUp() override {
        Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"});
        // The plugin is set before the manager is initialized and removed only after its disposal,
        // so the manager has a radio all its life.
        Ble::BleFactory::SetPlugin(Engine::Make<Ble::RadioPlugin>(Platform::MakeBluetoothRadio(), loop));
        manager = &VoxaDeviceManager::Initialize({}, &firmware);
        manager->Scan();
        time.start();
    }
    void TearDown() override {
        VoxaDeviceManager::Dispose();
        Ble::BleFactory::SetPlugin(nullptr);
        Engine::Storage::SetCurrent({});
        Stage::TearDown();
    }
    // Runs frames until the condition holds, for at most 90 seconds. A timer starts each frame, so that events of the
    // radio are handled between frames, as in the app.
    testing::AssertionResult Becomes(const std::function<bool()>& condition) {
        constexpr int interval = 10, patience = 90000;
        QEventLoop waiting;
        QTimer frames;
        frames.callOnTimeout([&] {
            // Passes on the real time since the previous frame in seconds: 12 ms become 0.012. The
            // first frame of a wait also covers the time since the last wait.
            Frame(double(time.restart()) / 1000);
            if (condition())
                waiting.quit();
        });
        frames.start(interval);
        // The timer is bound to the loop object. If the condition holds earlier and the function
        // returns, the pending call is dropped with the loop.
        QTimer::singleShot(patience, &waiting, &QEventLoop::quit);
        waiting.exec();
        // Tells success from timeout by asking again, so a condition must still hold when it is
        // repeated.
        if (condition())
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "still not so after " << patience / 1000 << " s: " << HubStates();
    }
    std::shared_ptr<IVoxaDevice> Device(const std::string& id) { return manager->FindVoxaDevice(id); }
    // Returns whether all these hubs are ready. Connects those that are visible and not connected yet.
    bool AreReady(const std::vector<std::string>& ids) {
        bool areReady = true;
        // Does not stop at the first hub that is not ready, so that all of them can connect at the
        // same time. A hub that has not been found yet counts as not ready.
        for (auto& id : ids) {
            auto device = Device(id);
            if (device && device->State() == DeviceState::DisconnectedAdvertising)
                manager->ConnectToDevice(*device);
            areReady &= device && device->State() == DeviceState::InterrogationFinished;
        }
        return areReady;
    }
};

TEST_F(PlayingOverBluetooth, WithFourHubsWhileTheServiceIsRestarted) {
    // Leaves out the hubs with the most sensors and motors, because their first connection takes very long.
    std::vector<std::string> four{racer, digger, remote, rover};
    for (bool isRestarted : {false, true}) {
        if (isRestarted)
            Do("Restart");
        // In the first round this waits until all are ready. In the second it waits until they no
        // longer are, because otherwise the next line could pass with the old links before the
        // restart is noticed.
        ASSERT_TRUE(Becomes([&] { return isRestarted == !AreReady(four); }));
        ASSERT_TRUE(Becomes([&] { return AreReady(four); }));
        std::vector<bool> done;
        VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand drive;
        drive.Speed = 50;
        drive.MilliSeconds = 200;
        // The remote is not driven and only has to be connected beside the others, so three
        // answers are expected from four hubs.
        for (auto& id : {racer, digger, rover})
            Device(id)->FindService(0)->SendCommand(drive, [&](bool isCompleted) { done.push_back(isCompleted); });
        ASSERT_TRUE(Becomes([&] { return done.size() == 3; }));
        EXPECT_THAT(done, testing::Each(true));
    }
}

TEST_F(PlayingOverBluetooth, WithNewFirmware) {
    const VoxaRevision revision{9, 0, 0, 0};
    for (auto& id : {digger, knight}) {
        SCOPED_TRACE(id);
        ASSERT_TRUE(Becomes([&] { return AreReady({id}); }));
        // This is a copy, so it stays valid whatever flashing does to the device object.
        auto type = Device(id)->Type();
        // The type decides which kind of image the hub gets. Both kinds carry the same revision,
        // which is compared at the end.
        auto image = DeviceTypeGroup::OAD.Contains(type) ? HubSim::MakeOverTheAirImage(revision)
                                                         : HubSim::MakeTestImage(revision);
        bool hasEnded = false;
        manager->FlashFirmware(id, FlashCompletionAction::AdvertiseAndAutoConnect,
                               {std::move(image), type.SystemType, type.SystemDeviceNumber},
                               [&](auto&) { hasEnded = true; });
        ASSERT_TRUE(Becomes([&] { return hasEnded; }));
        // Scans again, so that AreReady can find and connect the hub if it only advertises after
        // the update.
        manager->Scan();
        ASSERT_TRUE(Becomes([&] { return AreReady({id}); }));
        // Looks the device up anew. As the hub has been interrogated again, its revision shows
        // that the new firmware is running.
        EXPECT_EQ(Device(id)->DeviceInfo().FirmwareRevision, revision);
    }
}

} // namespace
