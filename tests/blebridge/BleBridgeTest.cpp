/*
 * Plays the native side of the bridge: the tests feed text lines into a recording plugin and
 * compare the events that the bridge and its devices raise, mainly their order. The fixture
 * registers the plugin with the static factory before initializing, because the bridge talks
 * through it, and takes it back at the end. Handlers append to one shared list, which shows how
 * events of different objects interleave.
 */
#include "Fixture.h"
#include "blebridge/BleFactory.h"

using namespace Ble;

namespace {

class BridgeTest : public LoggedTest {
protected:
    std::shared_ptr<LinePlugin> plugin = std::make_shared<LinePlugin>();
    std::shared_ptr<IBleBridge> bridge;
    std::vector<std::string> events;

    BridgeTest() {
        BleFactory::SetPlugin(plugin);
        // The callback has to run before Initialize returns, since the tests use the bridge
        // without waiting for anything.
        BleFactory::Initialize({}, [this](const InitializationEventArgs& args) { bridge = args.BleBridge; });
        // Drops what starting up has sent, so that a test sees only the lines it causes itself.
        plugin->lines.clear();
    }
    ~BridgeTest() override { BleFactory::SetPlugin(nullptr); }

    void Receive(std::string_view line) { plugin->MessageReceived(line); }
    // The id must be new: the result is simply the last device in the list, which relies on new
    // devices being appended. A percent sign marks an absent value, so the device has an RSSI of
    // -60 but no name, service or manufacturer data.
    std::shared_ptr<IBleDevice> AddDevice(const std::string& id) {
        Receive("DeviceStateChanged|" + id + "|Visible|%|%|-60|%");
        return bridge->Devices().back();
    }
    // The handler takes no arguments, yet it also fits events that pass some. It is for tests in
    // which only the order counts.
    Engine::Event<>::Handler Note(std::string what) {
        return [this, what] { events.push_back(what); };
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
};

using Texts = std::vector<std::string>;

TEST_F(BridgeTest, StartsOnceAndGivesEveryoneTheSameBridge) {
    EXPECT_EQ(bridge->AdapterScanState(), AdapterScanState::BluetoothUnavailable);
    EXPECT_TRUE(bridge->Devices().empty());
    std::vector<AdapterScanState> states;
    bridge->AdapterScanStateChanged.Add([&](AdapterScanState state) { states.push_back(state); });
    BleFactory::Initialize({{GattService::AllServices()}},
                           [this](const InitializationEventArgs& args) { EXPECT_EQ(args.BleBridge, bridge); });
    // The second call sends nothing to the plugin, but the current scan state is told again
    // although it has not changed.
    EXPECT_TRUE(plugin->lines.empty());
    EXPECT_EQ(states, std::vector{AdapterScanState::BluetoothUnavailable});
    Logger::LogManager::SetRootLevel(Logger::LogLevel::WARN);
    EXPECT_EQ(plugin->lines, Texts{"SetLogLevel|3"});
}

TEST_F(BridgeTest, ADeviceIsAnnouncedBeforeItsChanges) {
    // The handlers are added while the device is being announced and still hear the values of the
    // line that created it. This works only if the announcement comes before the change events.
    bridge->DeviceAppeared.Add([this](const std::shared_ptr<IBleDevice>& device) {
        events.push_back("appeared " + device->Name().value());
        device->RssiChanged.Add(Note("rssi"));
        device->NameChanged.Add(Note("name"));
        device->VisibilityStateChanged.Add(Note("visibility"));
        device->ServiceGuidChanged.Add(Note("service"));
        device->ManufacturerDataChanged.Add(Note("data"));
    });
    Receive("DeviceStateChanged|a|Visible|SHVi|%|-60|%");
    // Service and data are absent in the line and were absent before, so they raise nothing.
    EXPECT_EQ(TakeEvents(), (Texts{"appeared Hub", "visibility", "name", "rssi"}));
    Receive("DeviceStateChanged|a|Visible|SHVi|%|-60|%");
    EXPECT_EQ(TakeEvents(), Texts{});
    // The empty last field means data of length zero, which differs from the absent data before it
    // and therefore counts as a change.
    Receive("DeviceStateChanged|a|Visible|SHVi|00001623-1212-EFDE-1623-785FEABCD123|-60|");
    EXPECT_EQ(TakeEvents(), (Texts{"service", "data"}));
    // Only the case of the letters differs. The identifiers are compared by value, so nothing has
    // changed.
    Receive("DeviceStateChanged|a|Visible|SHVi|00001623-1212-efde-1623-785feabcd123|-60|");
    EXPECT_EQ(TakeEvents(), Texts{});
    EXPECT_EQ(bridge->Devices()[0]->ServiceGuid(), Guid::Parse(Constants::HUBKIT::V3_SERVICE));
}

TEST_F(BridgeTest, ChangesAfterAFailedHandlerAreToldWithTheNextOne) {
    auto device = AddDevice("a");
    auto failing = device->NameChanged.Connect([] { throw std::runtime_error("no"); });
    device->RssiChanged.Add(Note("rssi"));
    Receive("DeviceStateChanged|a|Visible|SOKY|%|-50|%"); // the name ends in the middle of a character
    EXPECT_EQ(device->Name(), "H\uFFFD\uFFFD");
    EXPECT_EQ(TakeEvents(), Texts{});
    EXPECT_EQ(problems->texts, Texts{"Exception occurred during callback: no"});
    // The line repeats known values, but the RSSI change is still owed because the failed handler
    // cut the first round short. The name counts as told despite the exception. Otherwise its
    // handler would throw again and the RSSI would never get its turn.
    Receive("DeviceStateChanged|a|Visible|SOKY|%|-50|%");
    EXPECT_EQ(TakeEvents(), Texts{"rssi"});
}

TEST_F(BridgeTest, WithoutBluetoothEveryDeviceIsDisconnectedEvenWhenTheListChanges) {
    auto a = AddDevice("a"), b = AddDevice("b");
    Receive("DeviceConnectionStateChanged|b|Connected|%");
    bridge->AdapterScanStateChanged.Add([this](AdapterScanState) { events.push_back("adapter"); });
    // This handler changes the device list while the bridge is still going through it: it removes
    // its own device and adds twenty, enough to make a growing array move its elements. The bridge
    // must still reach b, and exactly once.
    a->ConnectionStateChanged.Add([this] {
        events.push_back("a");
        Receive("DeviceDisappeared|a");
        for (int i = 0; i < 20; ++i)
            AddDevice("new" + std::to_string(i));
    });
    b->ConnectionStateChanged.Add(Note("b"));
    Receive("ScanStateChanged|BluetoothDisabled");
    EXPECT_EQ(events, (Texts{"adapter", "a", "b"}));
    EXPECT_EQ(b->Connectivity(), DeviceConnectionState::Disconnected);
    // Two devices less the removed one plus twenty new ones make 21.
    EXPECT_EQ(bridge->Devices().size(), 21u);
}

TEST_F(BridgeTest, ADisappearedDeviceKeepsItsValuesAndItsSuccessorIsAnother) {
    auto device = AddDevice("a");
    device->Disappeared.Add(Note("device"));
    bridge->DeviceDisappeared.Add([this](const std::shared_ptr<IBleDevice>&) { events.push_back("bridge"); });
    Receive("DeviceDisappeared|unknown");
    Receive("DeviceDisappeared|a");
    EXPECT_EQ(events, (Texts{"device", "bridge"}));
    EXPECT_TRUE(bridge->Devices().empty());
    EXPECT_EQ(device->RSSI(), -60);
    // The old device is still held here, so the new one cannot have the same address by chance.
    EXPECT_NE(AddDevice("a"), device);
}

TEST_F(BridgeTest, PacketsReachTheBridgeAlwaysAndTheirDeviceIfKnown) {
    auto device = AddDevice("a");
    bridge->PacketReceived.Add(Note("received"));
    bridge->PacketSent.Add(Note("sent"));
    bridge->PacketDropped.Add(Note("dropped"));
    device->PacketReceived.Add([this](const PacketReceivedEventArgs& args) { events.push_back(ToText(args.Data)); });
    device->PacketTransmitted.Add(
        [this](const PacketTransmittedEventArgs& args) { events.push_back(std::to_string(args.SequenceNumber)); });
    device->PacketDropped.Add(
        [this](const PacketDroppedEventArgs& args) { events.push_back(std::to_string(args.PacketID)); });
    Receive("ReceivedPacket|a|s|c|AQI=");
    Receive("PacketSent|a|s|c");
    Receive("PacketTransmitted|a|s|c|7");
    Receive("PacketDropped|a|s|c|8");
    Receive("PacketDropped|b|s|c|9");
    // Where both are told, the bridge comes before the device. The last entry belongs to the
    // unknown device b, whose dropped packet only the bridge can report.
    EXPECT_EQ(events, (Texts{"received", "01-02", "sent", "7", "dropped", "8", "dropped"}));

    Receive("MtuSizeChanged|a|185");
    EXPECT_EQ(device->MtuSize(), 185);
    // Unlike a dropped packet, a size for an unknown device has no one to be told to and ends as a
    // warning.
    Receive("MtuSizeChanged|b|185");
    EXPECT_EQ(problems->texts, Texts{"Unable to find device with id: b"});
}

TEST_F(BridgeTest, ADeviceThatWillShutDownIsDisconnectedAtOnce) {
    auto device = AddDevice("a");
    Receive("DeviceConnectionStateChanged|a|Connected|%");
    device->ConnectionStateChanged.Add(Note("changed"));
    device->WillShutDown();
    EXPECT_EQ(device->Connectivity(), DeviceConnectionState::Disconnected);
    EXPECT_EQ(events, Texts{"changed"});
    // The state changes on the app's side alone, without a command to the plugin.
    EXPECT_TRUE(plugin->lines.empty());
}

} // namespace
