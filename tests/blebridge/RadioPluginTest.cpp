/*
 * Drives a RadioPlugin from both ends and compares the text lines that come out. Commands enter
 * through `app`, which hands them to the plugin, and radio events enter through the listener that
 * FakeRadio keeps. The plugin holds its answers back until `loop` runs a frame, so a test acts,
 * calls `Hear` and checks the lines of that frame. The clock moves in `Hear` alone, which makes
 * timeouts and packet pacing repeatable. What the plugin asks of the radio shows up in `calls` and
 * `written` without waiting for a frame.
 */
#include "blebridge/RadioPlugin.h"

#include "Fixture.h"
#include "blebridge/BleFactory.h"
#include "blebridge/protocol/OrvixToNative.h"

using namespace Ble;

namespace {

using Texts = std::vector<std::string>;

const Guid hub = *Guid::Parse(Constants::HUBKIT::V3_SERVICE);
const Guid bootloader = *Guid::Parse(Constants::HUBKIT::V3_BOOTLOADER_SERVICE);
const Characteristic port{hub, *Guid::Parse(Constants::HUBKIT::V3_CHARACTERISTIC)};

class FakeRadio : public IRadio {
public:
    IRadioListener* listener = nullptr;
    Texts calls;
    Texts written; // the first byte of each packet, followed by "!" if it needs an acknowledgement
    // While true, `Write` reports success before it returns, so a queue of packets empties within
    // one call. Set it to false to keep a packet in flight and report its result by hand through
    // `OnWritten`.
    bool writesAtOnce = true;

    // Reports the state from inside `Start`, so the plugin must cope with a listener call before
    // its own call to the radio has returned.
    void Start(IRadioListener& newListener, const BleSettings::Filtering& filter) override {
        listener = &newListener;
        calls.push_back("start " + std::to_string(filter.GattServices.size()));
        listener->OnStateChanged(RadioState::On);
    }
    void SetScanning(bool enabled) override { calls.push_back(enabled ? "scan" : "stop"); }
    void Connect(const std::string& id) override { calls.push_back("connect " + id); }
    void Disconnect(const std::string& id) override { calls.push_back("disconnect " + id); }
    void Write(const std::string& id, const Characteristic&, ByteView data, bool acknowledged) override {
        written.push_back(std::to_string(data[0]) + (acknowledged ? "!" : ""));
        if (writesAtOnce)
            listener->OnWritten(id, true);
    }
    // Grants whatever is asked, so any limit on the size that a test sees comes from the plugin.
    void RequestMtu(const std::string& id, int mtu) override { listener->OnMtuChanged(id, mtu); }
};

class RadioPluginTest : public LoggedTest {
protected:
    // The order of these members matters: the loop refers to the clock and the plugin to the loop,
    // so the plugin must be destroyed first.
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    // The plugin owns the radio. This pointer is valid only as long as the plugin lives.
    FakeRadio* radio = new FakeRadio;
    std::shared_ptr<RadioPlugin> plugin = std::make_shared<RadioPlugin>(std::unique_ptr<IRadio>(radio), loop);
    OrvixToNative app{plugin};
    Texts lines;

    RadioPluginTest() {
        plugin->MessageReceived.Add([this](std::string_view line) { lines.emplace_back(line); });
        app.Initialize(ToText(BleSettings::Filtering{GattService::AllServices()}));
    }

    // Runs a frame and returns the lines that the app receives. Removes the IDs of the service and the characteristic
    // from these lines.
    Texts Hear(double seconds = 0.02) {
        clock.Advance(seconds);
        loop.RunFrame();
        for (auto& line : lines)
            for (auto& guid : {"|" + ToText(port.Service), "|" + ToText(port.Id)})
                if (auto at = line.find(guid); at != std::string::npos)
                    line.erase(at, guid.size());
        // Leaves `lines` empty, so each call returns just what arrived since the previous one.
        return std::exchange(lines, {});
    }
    void Advertise(const std::string& id, Guid service = hub, int rssi = -60) {
        // The name and the bytes reach the app in Base64: "Hub" becomes SHVi and the bytes 1, 2
        // become AQI=. A missing value becomes "%".
        radio->listener->OnAdvertisement({id, "Hub", {service}, rssi, Bytes{1, 2}});
    }
    // With an ID above zero, a lost packet is reported by that ID. With -1 or 0 it vanishes
    // without a line.
    void Send(std::uint8_t byte, int packetID = -1) {
        app.SendPacket("a", ToText(port.Service), ToText(port.Id), Bytes{byte}, 0, SendFlags::None, packetID);
    }
    // Advertises first, because the plugin must know the device before it can connect. The lines
    // of the whole process are thrown away, so tests start from a quiet, connected device.
    void Connect(SendStrategy strategy = SendStrategy::SoftAck) {
        Advertise("a");
        app.ConnectToDevice("a", strategy);
        radio->listener->OnConnected("a", 185);
        Hear();
    }
};

TEST_F(RadioPluginTest, AnswersFromTheMainLoopOnly) {
    // The constructor has already initialized the plugin and the radio has reported its state, yet
    // nothing may arrive before the first frame.
    EXPECT_TRUE(lines.empty());
    EXPECT_EQ(Hear(), Texts{"ScanStateChanged|NotScanning"});
    bool asked = false;
    plugin->MessageReceived.Add([&](std::string_view) {
        if (std::exchange(asked, true))
            return;
        app.SetScanState(true);
        // The fixture's handler was added first and has stored the current line. A second line
        // here would mean that the command was answered from inside the handler. `asked` keeps the
        // handler from reacting to its own answer.
        EXPECT_EQ(lines.size(), 1u);
    });
    Advertise("a");
    EXPECT_EQ(Hear().size(), 1u);
    EXPECT_EQ(Hear(), Texts{"ScanStateChanged|TurningOnScanning"});
}

TEST_F(RadioPluginTest, ScanningGoesOnUntilTheAppStopsIt) {
    Hear();
    app.SetScanState(true);
    app.SetScanState(true);
    radio->listener->OnScanningChanged(true);
    app.SetScanState(true);
    EXPECT_EQ(Hear(), (Texts{"ScanStateChanged|TurningOnScanning", "ScanStateChanged|TurningOnScanning",
                             "ScanStateChanged|Scanning", "ScanStateChanged|Scanning"}));
    // The radio stopped by itself, but the app still wants to scan. The state therefore falls back
    // to TurningOnScanning, and the plugin tries again after a pause of up to a second.
    radio->listener->OnScanningChanged(false);
    EXPECT_EQ(Hear(), Texts{"ScanStateChanged|TurningOnScanning"});
    radio->calls.clear();
    Hear(1);
    EXPECT_EQ(radio->calls, Texts{"scan"});

    radio->listener->OnStateChanged(RadioState::Off);
    EXPECT_EQ(Hear(5), Texts{"ScanStateChanged|BluetoothDisabled"});
    radio->listener->OnStateChanged(RadioState::On);
    EXPECT_EQ(Hear(), (Texts{"ScanStateChanged|NotScanning", "ScanStateChanged|TurningOnScanning"}));
    app.SetScanState(false);
    radio->listener->OnScanningChanged(true); // arrives late, after scanning was stopped
    EXPECT_EQ(Hear(), Texts{"ScanStateChanged|NotScanning"});
    // The first "scan" is the retry and the second follows the return of Bluetooth. The five
    // seconds without Bluetooth add none.
    EXPECT_EQ(radio->calls, (Texts{"scan", "scan", "stop"}));
}

TEST_F(RadioPluginTest, TellsOfDevicesWithAKnownServiceWhenSomethingChanged) {
    Hear();
    Advertise("a");
    Advertise("a");
    // An ID that contains the separator "|" would break the line format, and an empty ID names no
    // device, so neither may reach the app.
    Advertise("b|c");
    Advertise("");
    radio->listener->OnAdvertisement({"other", "Lamp", {Guid()}, -20, std::nullopt});
    // Leaves out name, service and data. The plugin keeps the values it knew and changes only the
    // signal strength, from -60 to -50.
    radio->listener->OnAdvertisement({"a", std::nullopt, {}, -50, std::nullopt});
    EXPECT_EQ(Hear(),
              (Texts{"DeviceStateChanged|a|Visible|SHVi|-60|AQI=", "DeviceStateChanged|a|Visible|SHVi|-50|AQI="}));
    EXPECT_EQ(problems->texts.size(), 2u);
}

// Some hubs advertise two services, in any order: the service `hub`, and the service for over-the-air updates.
TEST_F(RadioPluginTest, AHubThatOffersMoreIsStillAHub) {
    Hear();
    const Guid download = *Guid::Parse(Constants::OAD::SERVICE);
    radio->listener->OnAdvertisement({"a", "Hub", {download, hub}, -60, std::nullopt});
    radio->listener->OnAdvertisement({"a", "Hub", {hub, download}, -60, std::nullopt});
    EXPECT_EQ(Hear(), Texts{"DeviceStateChanged|a|Visible|SHVi|-60|%"});
}

TEST_F(RadioPluginTest, ASilentDeviceTurnsInvisibleAndDisappearsWhileSomebodyListens) {
    Advertise("a");
    Hear();
    // Silence does not count while the app is not scanning, since nobody could have heard the hub.
    EXPECT_EQ(Hear(100), Texts{});
    app.SetScanState(true);
    radio->listener->OnScanningChanged(true);
    // Once scanning starts, a hub that was known before gets about three seconds to show itself:
    // still nothing after two, invisible after the third.
    Hear(2);
    EXPECT_EQ(Hear(1), Texts{"DeviceStateChanged|a|Invisible|SHVi|-60|AQI="})
        << "the hub went away while the app was not scanning";
    Advertise("a");
    EXPECT_EQ(Hear(), Texts{"DeviceStateChanged|a|Visible|SHVi|-60|AQI="});
    // A hub heard during the scan gets longer: it turns invisible between 11 and 12 seconds after
    // its last advertisement and disappears by about 30, which is 12 + 18.
    Hear(11);
    EXPECT_EQ(Hear(1), Texts{"DeviceStateChanged|a|Invisible|SHVi|-60|AQI="});
    EXPECT_EQ(Hear(18), Texts{"DeviceDisappeared|a"});
}

TEST_F(RadioPluginTest, AHubThatReturnsWithAnotherServiceIsAnotherDevice) {
    Connect();
    Send(1, 5);
    radio->calls.clear();
    // Packet 5 has already been written, while packet 6 stays in flight. Only 6 may be reported as
    // dropped when the device is replaced.
    radio->writesAtOnce = false;
    Send(2, 6);
    Hear();
    Advertise("a", bootloader);
    EXPECT_EQ(Hear(),
              (Texts{"DeviceConnectionStateChanged|a|Disconnected|%", "PacketDropped|a|6", "DeviceDisappeared|a",
                     "DeviceStateChanged|a|Visible|SHVi|" + ToText(bootloader) + "|-60|AQI="}));

    // A new connection must wait until the old connection has ended.
    app.ConnectToDevice("a", SendStrategy::NoAck);
    EXPECT_EQ(radio->calls, Texts{"disconnect a"});
    radio->listener->OnDisconnected("a", "");
    EXPECT_EQ(radio->calls, (Texts{"disconnect a", "connect a"}));
    EXPECT_EQ(Hear(), Texts{"DeviceConnectionStateChanged|a|Connecting|%"});
}

TEST_F(RadioPluginTest, PacketsOfBothDirectionsWaitForConnected) {
    Advertise("a");
    Hear();
    // No connection has been requested yet, so this packet is dropped at once instead of being
    // queued.
    Send(9, 9);
    app.ConnectToDevice("a", SendStrategy::HardAck);
    // More than 256 packets, so the byte wraps around: packet 300 carries 44. The order is then
    // checked against `i % 256`.
    for (int i = 0; i < 450; ++i)
        Send(static_cast<std::uint8_t>(i), i);
    radio->listener->OnNotification("a", port, Bytes{7});
    EXPECT_EQ(Hear(), (Texts{"PacketDropped|a|9", "DeviceConnectionStateChanged|a|Connecting|%"}));
    EXPECT_TRUE(radio->written.empty());

    radio->listener->OnConnected("a", 185);
    auto heard = Hear();
    // Four lines about the connection and one PacketSent for each of the 450 packets. The
    // notification that came early follows the Connected line, so the app never gets data from a
    // device that it believes to be still connecting.
    ASSERT_EQ(heard.size(), 454u);
    EXPECT_EQ(Texts(heard.begin(), heard.begin() + 5),
              (Texts{"DeviceConnectionStateChanged|a|Connected|%", "ReceivedPacket|a|Bw==", "MtuSizeChanged|a|185",
                     "DeviceStateChanged|a|Invisible|SHVi|-60|AQI=", "PacketSent|a"}));
    ASSERT_EQ(radio->written.size(), 450u);
    for (int i = 0; i < 450; ++i)
        EXPECT_EQ(radio->written[i], std::to_string(i % 256) + "!");
}

TEST_F(RadioPluginTest, ALostConnectionReportsEveryPacketThatHasAnId) {
    Connect();
    radio->writesAtOnce = false;
    for (int id : {3, -1, 0, 4})
        Send(1, id);
    // One packet is in flight and the other three wait for its result. A failed write drops that
    // packet alone and keeps the connection.
    EXPECT_EQ(radio->written.size(), 1u);
    radio->listener->OnWritten("a", false);
    EXPECT_EQ(Hear(), Texts{"PacketDropped|a|3"});
    radio->listener->OnDisconnected("a", "gone");
    // This result belongs to a connection that has ended and must not be credited to a waiting
    // packet. Packet 5 is sent after the loss and is dropped right away.
    radio->listener->OnWritten("a", true);
    Send(1, 5);
    EXPECT_EQ(Hear(), (Texts{"DeviceStateChanged|a|Visible|SHVi|-60|AQI=",
                             "DeviceConnectionStateChanged|a|Disconnected|Z29uZQ==", "PacketDropped|a|4",
                             "PacketDropped|a|5"}));
}

TEST_F(RadioPluginTest, ALostHubIsThereUntilAttemptsHaveFailedForLong) {
    Connect();
    radio->listener->OnDisconnected("a", "");
    Hear(100);
    // Each attempt lasts eight seconds. One failure is not enough to give the hub up, but after
    // the second, with about 16 seconds of failed attempts, it turns invisible.
    for (bool last : {false, true}) {
        app.ConnectToDevice("a", std::nullopt);
        Hear(8);
        radio->listener->OnDisconnected("a", "");
        auto heard = Hear();
        EXPECT_EQ(heard.front() == "DeviceStateChanged|a|Invisible|SHVi|-60|AQI=", last) << heard.front();
        EXPECT_EQ(heard.back(), "DeviceConnectionStateChanged|a|Disconnected|%");
    }
    Advertise("a");
    EXPECT_EQ(Hear(), Texts{"DeviceStateChanged|a|Visible|SHVi|-60|AQI="});
}

TEST_F(RadioPluginTest, AnAttemptInVainShowsThatAllSilentHubsHaveGone) {
    for (auto& id : {"a", "b", "c"})
        Advertise(id);
    Hear(100);
    app.SetScanState(true);
    app.ConnectToDevice("a", SendStrategy::SoftAck);
    // Hub c is heard after the attempt began, so it stays visible. Hub b has been silent as long
    // as a, so the failure counts against it too. The scan ends before any time passes and cannot
    // cause this by itself.
    Advertise("c");
    app.SetScanState(false);
    Hear(4);
    radio->listener->OnDisconnected("a", "");
    EXPECT_EQ(Hear(),
              (Texts{"DeviceStateChanged|b|Invisible|SHVi|-60|AQI=", "DeviceStateChanged|a|Invisible|SHVi|-60|AQI=",
                     "DeviceConnectionStateChanged|a|Disconnected|%"}));
}

TEST_F(RadioPluginTest, AHubThatSaidThatItLeavesIsGoneUntilItAdvertises) {
    Connect();
    // After this notification, losing the connection brings no Visible line, unlike an ordinary
    // loss. An advertisement is then needed to bring the hub back.
    radio->listener->OnNotification("a", port, Bytes{4, 0, 2, 0x30});
    Hear();
    radio->listener->OnDisconnected("a", "");
    EXPECT_EQ(Hear(), Texts{"DeviceConnectionStateChanged|a|Disconnected|%"});
    Advertise("a");
    EXPECT_EQ(Hear(), Texts{"DeviceStateChanged|a|Visible|SHVi|-60|AQI="});
}

TEST_F(RadioPluginTest, ANewerCommandReplacesOneThatWaits) {
    Connect(SendStrategy::HardAck);
    radio->writesAtOnce = false;
    auto send = [this](int number, int group, SendFlags flags) {
        Bytes data{static_cast<std::uint8_t>(number)};
        app.SendPacket("a", ToText(port.Service), ToText(port.Id), data, group, flags, number);
    };
    for (int number : {1, 2, 3})
        send(number, 100, SendFlags::None);
    for (int number : {4, 5})
        send(number, 101, SendFlags::NonReplaceable);
    for (int number : {6, 7})
        send(number, 0, SendFlags::None);
    // Packet 1 is already in flight, so 3 can replace only 2, which waits in the same group.
    // Packets 4 and 5 share a group but are not replaceable, and group 0 never replaces anything,
    // so 6 and 7 both stay.
    EXPECT_EQ(Hear(), Texts{"PacketDropped|a|2"});
    for (int i = 0; i < 6; ++i)
        radio->listener->OnWritten("a", true);
    EXPECT_EQ(radio->written, (Texts{"1!", "3!", "4!", "5!", "6!", "7!"}));
}

TEST_F(RadioPluginTest, ARequestThatChangesNothingIsAnswered) {
    Connect();
    app.ConnectToDevice("a", std::nullopt);
    EXPECT_EQ(Hear(), Texts{"DeviceConnectionStateChanged|a|Connected|%"});
    app.DisconnectFromDevice("a");
    Hear();
    app.DisconnectFromDevice("a");
    app.SetScanState(false);
    EXPECT_EQ(Hear(), (Texts{"DeviceConnectionStateChanged|a|Disconnected|%", "ScanStateChanged|NotScanning"}));
}

TEST_F(RadioPluginTest, DisconnectingWhileConnectingEndsTheAttempt) {
    Advertise("a");
    app.ConnectToDevice("a", std::nullopt);
    app.DisconnectFromDevice("a");
    // The radio succeeds after the app gave up. The plugin must not report Connected for it.
    radio->listener->OnConnected("a", 23);
    Hear();
    // The old connection has not ended yet, so this attempt has to wait. It is withdrawn before
    // `OnDisconnected`, and the radio never hears of it: `calls` holds a single "connect a".
    app.ConnectToDevice("a", std::nullopt);
    app.DisconnectFromDevice("a");
    radio->listener->OnDisconnected("a", "");
    EXPECT_EQ(Hear(),
              (Texts{"DeviceConnectionStateChanged|a|Connecting|%", "DeviceConnectionStateChanged|a|Disconnected|%"}));
    EXPECT_EQ(radio->calls, (Texts{"start 3", "connect a", "disconnect a"}));
}

TEST_F(RadioPluginTest, WithoutAcknowledgementTheWindowPacesThePackets) {
    Hear(1);
    Connect(SendStrategy::NoAck);
    for (std::uint8_t i = 0; i < 100; ++i)
        Send(i);
    EXPECT_EQ(radio->written.size(), 1u);
    for (int frame = 0; frame < 60; ++frame)
        Hear(1 / 60.);
    // One packet leaves at once and the rest are spread over the second, about 20 in total. The
    // tolerance allows for rounding at the frame boundaries.
    EXPECT_NEAR(static_cast<double>(radio->written.size()), 20, 1);

    // The limits that `SetNoAckParameters` sets must still apply when the hub returns from its bootloader.
    app.SetNoAckParameters("a", 10, 100);
    Advertise("a", bootloader);
    radio->listener->OnDisconnected("a", "");
    Connect(SendStrategy::NoAck);
    Hear(0.1);
    radio->written.clear();
    for (std::uint8_t i = 0; i < 25; ++i)
        Send(i);
    // Ten packets per 100 ms: of the 25, ten leave at once, ten more after the next 0.1 seconds,
    // and five still wait.
    EXPECT_EQ(radio->written.size(), 10u);
    Hear(0.1);
    EXPECT_EQ(radio->written.size(), 20u);
}

TEST_F(RadioPluginTest, APacketWithANumberIsReportedAndChoosesItsAcknowledgement) {
    Connect();
    auto send = [this](std::uint8_t byte, bool softAck) {
        // The byte serves as the packet's number too. The flag overrides the SoftAck strategy of
        // the connection, so packet 2 is written with an acknowledgement.
        app.SendPacketNotifyOnDataTransmitted("a", ToText(port.Service), ToText(port.Id), Bytes{byte}, byte, softAck);
    };
    send(1, true);
    send(2, false);
    EXPECT_EQ(radio->written, (Texts{"1", "2!"}));
    EXPECT_EQ(Hear(), (Texts{"PacketTransmitted|a|1", "PacketTransmitted|a|2"}));
}

TEST_F(RadioPluginTest, AStreamWithoutAcknowledgementAsksForOneNowAndThen) {
    Connect(SendStrategy::SoftAck);
    for (int i = 0; i < 120; ++i)
        Send(1);
    Texts expected(120, "1");
    // Every 50th packet asks for an acknowledgement, here those at index 49 and 99. The last 20 do
    // not fill another round.
    expected[49] = expected[99] = "1!";
    EXPECT_EQ(radio->written, expected);
}

TEST_F(RadioPluginTest, AnswersWhatTheConnectionCarries) {
    Connect();
    app.GetWriteMTUSize("a", ToText(port.Service), ToText(port.Id));
    app.RequestMtuSize("a", 5000);
    // A write spends three bytes of the MTU on its header, so 185 leaves 182. The request for 5000
    // is lowered to 517 before it reaches the radio.
    EXPECT_EQ(Hear(), (Texts{"WriteMTUSize|a|182", "MtuSizeChanged|a|517"}));
}

TEST_F(RadioPluginTest, WithoutBluetoothNothingIsConnectedOrVisible) {
    Connect();
    Advertise("b");
    Hear();
    radio->listener->OnStateChanged(RadioState::Off);
    // The plugin ends the connection itself, without waiting for `OnDisconnected`. Device a gets
    // no Invisible line because it already turned invisible when it connected.
    EXPECT_EQ(Hear(), (Texts{"DeviceConnectionStateChanged|a|Disconnected|Qmx1ZXRvb3RoIGlzIG9mZg==",
                             "DeviceStateChanged|b|Invisible|SHVi|-60|AQI=", "ScanStateChanged|BluetoothDisabled"}));
    app.ConnectToDevice("b", std::nullopt);
    EXPECT_EQ(Hear(), (Texts{"DeviceConnectionStateChanged|b|Connecting|%",
                             "DeviceConnectionStateChanged|b|Disconnected|Qmx1ZXRvb3RoIGlzIG9mZg=="}));
}

TEST_F(RadioPluginTest, WhoeverHearsOfADeviceMayDropThePluginAndTheBridge) {
    auto appeared = [](const std::shared_ptr<IBleDevice>&) { BleFactory::SetPlugin(nullptr); };
    // The fixture gives up its own references here and below, so the handler can destroy the
    // plugin while the plugin is still delivering its news.
    BleFactory::SetPlugin(std::exchange(plugin, nullptr));
    BleFactory::Initialize({}, [&](auto& args) { args.BleBridge->DeviceAppeared.Add(appeared); });
    app = OrvixToNative(nullptr);
    Advertise("a");
    // Must come before the frame, since `radio` dies with the plugin. It also leaves a second
    // device to tell of after the first handler has dropped everything.
    Advertise("b");
    Hear();
    EXPECT_EQ(Hear(), Texts{});
}

TEST_F(RadioPluginTest, ACommandThatCannotBeReadIsAnError) {
    Hear();
    for (auto line :
         {"Foo", "SetScanState|yes", "SetScanState", "SendPacket|a|x|y||0|0|1", "ConnectToDevice|a|", "Initialize|{"}) {
        // Passes raw lines to the plugin, because `app` would build well-formed ones. Each bad
        // line must give exactly one error and must not disturb the next.
        plugin->HandleMessageFromOrvix(line);
        auto heard = Hear();
        ASSERT_EQ(heard.size(), 1u) << line;
        EXPECT_TRUE(heard[0].starts_with("Error|")) << heard[0];
    }
}

} // namespace
