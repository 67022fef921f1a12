/*
 * Runs the platform's Bluetooth radio against a BlueZ service with simulated hubs and checks
 * scanning, connecting, writing and recovery from outages. The fixture is the radio's listener:
 * its callbacks record what they are told, and the tests wait for these records with Becomes,
 * which processes the Qt events. Do and Call bypass the radio, to change the simulated world or to
 * ask the system bus what is really the case. The simulated service outlives a single test, so
 * SetUp first waits until the previous scan has ended.
 */
#include "platform/bluetooth/BluetoothRadio.h"

#include "bluez/Hands.h"

#include <QCoreApplication>
#include <QDBusVariant>
#include <QElapsedTimer>
#include <QThread>

#include <gmock/gmock.h>

#include <map>
#include <set>

using namespace Ble::Constants::HUBKIT;

namespace {

// Tests the real radio with the simulated hubs of bluez/StandIn.cpp.
class BluetoothRadio : public testing::Test, protected Ble::IRadioListener {
protected:
    // The addresses serve as device ids. BlueZ uses them in its object paths too, with
    // underscores, as in dev_02_00_00_00_00_01 for the racer.
    const std::string robot = "02:00:00:00:00:00", racer = "02:00:00:00:00:01", lookout = "02:00:00:00:00:02",
                      tram = "02:00:00:00:00:04", tractor = "02:00:00:00:00:05";

    // QCoreApplication keeps a reference to this count, so it must be declared before the
    // application and outlive it.
    int argumentCount = 0;
    QCoreApplication application{argumentCount, nullptr};
    Ble::RadioState state{};
    bool hasBegunToScan = false;
    std::map<std::string, Ble::Advertisement> seen;
    std::set<std::string> connected;
    std::map<std::string, std::vector<Ble::Bytes>> heard;
    std::vector<bool> written;
    // Declared last and therefore destroyed first, while the application and the records that the
    // callbacks write to still exist.
    std::unique_ptr<Ble::IRadio> radio = Platform::MakeBluetoothRadio();

    void SetUp() override {
        ASSERT_TRUE(Becomes([] { return !IsScanning(); })) << "the scan of the previous test does not end";
        radio->Start(*this, {Ble::GattService::AllServices()});
        radio->SetScanning(true);
    }
    // Polls for up to 20 seconds and processes events between the checks, because otherwise no
    // callback would arrive. The condition is evaluated once more at the end, so it must bear
    // being called again after it has held.
    bool Becomes(const std::function<bool()>& condition) {
        QElapsedTimer time;
        for (time.start(); !condition() && time.elapsed() < 20000; QThread::msleep(1))
            QCoreApplication::processEvents();
        return condition();
    }
    void Connect(const std::string& id) {
        // IsReady counts the messages of the hub. Those of an earlier link would make a new one
        // look ready too soon.
        heard.erase(id);
        radio->Connect(id);
    }
    // Returns whether the hub has begun to report its ports.
    bool IsReady(const std::string& id) { return connected.contains(id) && heard[id].size() > 2; }

    void AskForBattery(const std::string& id, bool acknowledged) {
        // The fourth byte, 6, is what HearsOfBattery expects at the same position of the answer.
        const std::uint8_t question[]{5, 0, 1, 6, 5};
        radio->Write(id, {*Ble::Guid::Parse(V3_SERVICE), *Ble::Guid::Parse(V3_CHARACTERISTIC)}, question, acknowledged);
    }
    // Needs at least one message from the hub, as back() of an empty list is undefined. After
    // IsReady there are at least three.
    bool HearsOfBattery(const std::string& id) { return heard[id].back().size() == 6 && heard[id].back()[3] == 6; }

    // Asks BlueZ itself instead of the radio. The reply to Get wraps the value in a QDBusVariant,
    // which is taken off here.
    static QVariant Property(const QString& path, const QString& interface, const QString& name) {
        return Call(path, "org.freedesktop.DBus.Properties", "Get", {interface, name}).value<QDBusVariant>().variant();
    }
    static bool IsScanning() { return Property("/org/bluez/hci0", "org.bluez.Adapter1", "Discovering").toBool(); }

private:
    void OnStateChanged(Ble::RadioState newState) override { state = newState; }
    void OnScanningChanged(bool scanning) override { hasBegunToScan = scanning; }
    void OnAdvertisement(const Ble::Advertisement& advertisement) override {
        // BlueZ makes up an alias from the address, written with dashes, for a device without a
        // name.
        EXPECT_FALSE(advertisement.Name && advertisement.Name->starts_with("02-"))
            << "the address is reported as the name";
        // The newest advertisement replaces the older one, so a test can wait for a changed name
        // or service.
        seen[advertisement.DeviceID] = advertisement;
    }
    void OnConnected(const std::string& id, int) override { connected.insert(id); }
    void OnDisconnected(const std::string& id, const std::string&) override { connected.erase(id); }
    void OnMtuChanged(const std::string&, int) override {}
    void OnNotification(const std::string& id, const Ble::Characteristic&, Ble::ByteView data) override {
        heard[id].emplace_back(data.begin(), data.end());
    }
    void OnWritten(const std::string&, bool success) override { written.push_back(success); }
};

TEST_F(BluetoothRadio, HearsEveryHubAgainAfterItsLinkHasEnded) {
    // The size must be compared first, because seen[racer] adds an empty entry if the racer is
    // missing. The name is awaited too, as a hub can be seen before its name is known.
    ASSERT_TRUE(Becomes([&] { return seen.size() == 10 && seen[racer].Name == "Racer"; }));
    radio->SetScanning(false);
    for (auto& [id, advertisement] : seen)
        Connect(id);
    ASSERT_TRUE(Becomes([&] { return std::ranges::all_of(seen, [&](auto& hub) { return IsReady(hub.first); }); }));

    // One link is ended by the hub and the other by the radio. Both must be reported through
    // OnDisconnected, which removes the id from connected.
    Do("DropLink", {racer.c_str()});
    radio->Disconnect(robot);
    for (auto& id : {racer, robot}) {
        ASSERT_TRUE(Becomes([&] { return !connected.contains(id); }));
        Connect(id);
        ASSERT_TRUE(Becomes([&] { return IsReady(id); })) << id;

        // The racer is asked with acknowledgement and the robot without. Both ways must end in a
        // successful OnWritten.
        AskForBattery(id, id == racer);
        EXPECT_TRUE(Becomes([&] { return HearsOfBattery(id); }));
    }
    EXPECT_TRUE(Becomes([&] { return written == std::vector{true, true}; }));
}

TEST_F(BluetoothRadio, GoesOnWhenTheAdapterIsBack) {
    struct Case {
        const char *away, *back;
        Ble::RadioState state;
    };
    // A restarted service comes back by itself, so this case has no second command.
    for (auto& [away, back, stateMeanwhile] : {Case{"SwitchOff", "SwitchOn", Ble::RadioState::Off},
                                               Case{"RemoveAdapter", "InsertAdapter", Ble::RadioState::Unavailable},
                                               Case{"Restart", nullptr, Ble::RadioState::Unavailable}}) {
        SCOPED_TRACE(away);
        ASSERT_TRUE(Becomes([&] { return seen.contains(racer); }));
        // Each round starts with an open link, so that Bluetooth goes away while a hub is in use.
        Connect(racer);
        ASSERT_TRUE(Becomes([&] { return IsReady(racer); }));
        Do(away);
        EXPECT_TRUE(Becomes([&] { return state == stateMeanwhile; }));
        // An adapter that is switched off is still there, so Bluetooth counts as present. Without
        // adapter or service it does not.
        EXPECT_EQ(Platform::HasBluetooth(), state == Ble::RadioState::Off);
        if (back)
            Do(back);
        EXPECT_TRUE(Becomes([&] { return state == Ble::RadioState::On; }));
        // Without this, old entries would satisfy the wait in the next round, and the check after
        // the loop, before the new scan has found anything.
        seen.clear();
        connected.clear(); // the radio does not call `OnDisconnected` when Bluetooth goes off
        radio->SetScanning(true);
    }
    EXPECT_TRUE(Becomes([&] { return seen.contains(racer); }));
}

TEST_F(BluetoothRadio, TellsWhichPacketIsLost) {
    ASSERT_TRUE(Becomes([&] { return seen.contains(racer); }));
    Connect(racer);
    ASSERT_TRUE(Becomes([&] { return IsReady(racer); }));
    Do("RefuseWrite");
    AskForBattery(racer, false);
    // Waits for the first result before writing again, so that the order in written tells which
    // packet failed. The loss must be reported even though no acknowledgement was asked for.
    ASSERT_TRUE(Becomes([&] { return written.size() == 1; }));
    AskForBattery(racer, true);
    EXPECT_TRUE(Becomes([&] { return HearsOfBattery(racer); }));
    EXPECT_EQ(written, (std::vector{false, true}));
}

TEST_F(BluetoothRadio, ScansNoLongerThanItShould) {
    ASSERT_TRUE(Becomes(IsScanning));
    // No events are processed between these calls, so the radio gets them in one burst. Only the
    // last one, off, may count in the end.
    for (bool enabled : {false, true, false, true, false})
        radio->SetScanning(enabled);
    EXPECT_TRUE(Becomes([&] { return !IsScanning(); }));
    radio->SetScanning(true);
    radio->SetScanning(false);
    // Leaves time for a late request to start scanning, which a check made at once would miss.
    QThread::msleep(200);
    EXPECT_FALSE(IsScanning());

    radio->SetScanning(true);
    // The radio reports the scan before the adapter is really scanning. Switching off in this gap
    // must not be forgotten: the scan still starts and then has to be ended.
    ASSERT_TRUE(Becomes([&] { return hasBegunToScan; }));
    radio->SetScanning(false);
    ASSERT_TRUE(Becomes(IsScanning)) << "the request to scan was already sent";
    EXPECT_TRUE(Becomes([&] { return !IsScanning(); }));
}

TEST_F(BluetoothRadio, ScansAgainAfterTheAdapterWasOffForAMoment) {
    ASSERT_TRUE(Becomes([&] { return hasBegunToScan; }));
    Do("SwitchOff");
    ASSERT_TRUE(Becomes([&] { return state == Ble::RadioState::Off; }));
    Do("SwitchOn");
    ASSERT_TRUE(Becomes([&] { return state == Ble::RadioState::On; }));
    // The test has not switched scanning off since SetUp, so the radio gets the same value twice.
    // It must start a new scan all the same, because the old one ended with the adapter.
    radio->SetScanning(true);
    ASSERT_TRUE(Becomes(IsScanning));
    radio->SetScanning(false);
    EXPECT_TRUE(Becomes([] { return !IsScanning(); }));
}

// BlueZ forgets hubs that have not advertised for half a minute. The test does not wait, but calls `RemoveDevice`. The
// radio must connect the hub nevertheless.
TEST_F(BluetoothRadio, ConnectsAHubThatTheSystemHasForgotten) {
    ASSERT_TRUE(Becomes([&] { return seen.contains(racer); }));
    radio->SetScanning(false);
    ASSERT_TRUE(Becomes([] { return !IsScanning(); }));
    Call("/org/bluez/hci0", "org.bluez.Adapter1", "RemoveDevice",
         {QVariant::fromValue(QDBusObjectPath("/org/bluez/hci0/dev_02_00_00_00_00_01"))});
    // Scanning is off and BlueZ no longer knows the hub, so the radio has to look for it on its
    // own account and stop afterwards.
    Connect(racer);
    EXPECT_TRUE(Becomes([&] { return IsReady(racer); }));
    EXPECT_TRUE(Becomes([] { return !IsScanning(); })) << "scanning continues after the hub was found";
}

// When a hub starts its bootloader, BlueZ still reports the old services of the hub. The radio must report the service
// of the bootloader instead. For this, it may make BlueZ forget the hub, but only if the hub is not paired.
TEST_F(BluetoothRadio, SeesThatAHubRunsItsBootloader) {
    // Three situations: the lookout is never connected, the tram is connected, and the tractor is
    // connected and paired.
    for (auto& id : {lookout, tram, tractor}) {
        SCOPED_TRACE(id);
        auto offers = [&](std::string_view service) {
            // The service is captured by value, because the parameter of the outer lambda is gone
            // when Becomes calls the inner one.
            return [&, service] { return seen[id].Services == std::vector{*Ble::Guid::Parse(service)}; };
        };
        ASSERT_TRUE(Becomes(offers(V3_SERVICE)));
        if (id != lookout) {
            Connect(id);
            ASSERT_TRUE(Becomes([&] { return IsReady(id); }));
        }
        if (id == tractor)
            Do("Pair", {id.c_str()});
        Do("StartBootloader", {id.c_str()});
        EXPECT_TRUE(Becomes(offers(V3_BOOTLOADER_SERVICE)));
    }
}

TEST_F(BluetoothRadio, LeavesAloneWhatOthersNeed) {
    const QString path = "/org/bluez/hci0/dev_02_00_00_00_00_00", device = "org.bluez.Device1",
                  characteristic = "org.bluez.GattCharacteristic1";
    auto isConnected = [&] { return Property(path, device, "Connected").toBool(); };
    ASSERT_TRUE(Becomes([&] { return seen.contains(robot); }));
    radio->SetScanning(false);
    // A connection of its own makes this a different client for BlueZ, like a separate program
    // beside the radio.
    auto other = QDBusConnection::connectToBus(QDBusConnection::SystemBus, "another program");
    Call(path, device, "Connect", {}, other);
    ASSERT_TRUE(Becomes([&] { return Property(path, device, "ServicesResolved").toBool(); }));
    Call(path + "/service0001/char0002", characteristic, "StartNotify", {}, other);

    // Starts a fresh scan and waits for the racer. Once that is heard, the scan works, and the
    // absence of the robot means something.
    auto looksAgain = [&] {
        ASSERT_TRUE(Becomes([] { return !IsScanning(); }));
        seen.clear();
        radio->SetScanning(true);
        ASSERT_TRUE(Becomes([&] { return seen.contains(racer); }));
    };
    looksAgain();
    EXPECT_FALSE(seen.contains(robot));
    EXPECT_TRUE(isConnected()) << "a hub was disconnected that another program uses";

    // With the pairing, the final check can tell whether the radio merely ended the link or made
    // BlueZ forget the hub.
    Do("Pair", {robot.c_str()});
    // A bus connection closes only when its last QDBusConnection object is gone, so the variable
    // must let go of it as well.
    other = QDBusConnection("");
    QDBusConnection::disconnectFromBus("another program");
    radio->SetScanning(false);
    looksAgain();
    EXPECT_TRUE(Becomes([&] { return seen.contains(robot); }))
        << "the hub stays connected, although no program uses it any more";
    EXPECT_TRUE(Property(path, device, "Paired").toBool());
}

} // namespace
