/*
 * Checks what AbstractVoxaDevice does for the hub classes built on it: following the Bluetooth
 * state, choosing how to connect, telling why a connection ended, and handing packets and news of
 * dropped packets to the right receiver. A small Hub subclass records the hooks that are called,
 * BleDeviceStub plays the Bluetooth side, and Host records what the hub reports upwards. Each hub
 * test subscribes the hub before it moves the stub. The last two tests need no hub and check the
 * state helpers and PacketDroppedMap on their own.
 */
#include "devicesdk/device/AbstractVoxaDevice.h"
#include "engine/scene/Component.h"
#include "tests/devicesdk/BleDeviceStub.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

#include <limits>

using namespace Voxa;
using Ble::DeviceConnectionState;
using Ble::DeviceVisibilityState;
using testing::ElementsAre;
using Texts = std::vector<std::string>;

namespace {

// The hooks that the tests depend on are written by hand. The mocks have no expectations set, so a
// call to one returns a default value.
struct Hub : AbstractVoxaDevice {
    using AbstractVoxaDevice::AbstractVoxaDevice;

    bool bootLoader = false;
    // A new value counts only when the hub next computes its state, so a test that changes it
    // calls UpdateDeviceState afterwards.
    DeviceState connectedState = DeviceState::Interrogating;
    Texts calls;

    bool IsBootLoader() const override { return bootLoader; }
    std::string_view BTServiceUUID() const override { return "service"; }
    std::string_view BTCharacteristicUUID() const override { return "characteristic"; }
    void ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) override {
        // The first byte is taken as the system type ID, so a test must not advertise an empty
        // list: front() needs at least one byte. Without data the type stays as it was.
        if (data)
            SetSystemTypeID(data->front());
    }
    void ReceivedPacket(Ble::ByteView data) override { calls.push_back("received " + Ble::ToText(data)); }
    void DidConnect() override { calls.push_back("did connect"); }
    void DidDisconnect() override { calls.push_back("did disconnect"); }
    DeviceState ComputeConnectedDeviceState() const override { return connectedState; }

    MOCK_METHOD(DeviceCompatibleProtocolSpecificationVersionType, CompatibleProtocolSpecification, (),
                (const, override));
    MOCK_METHOD(bool, IsAlertHigh, (HubAlertType), (const, override));
    MOCK_METHOD(bool, IsValidDeviceNameLength, (std::string_view), (const, override));
    MOCK_METHOD(void, UpdateDeviceName, (std::string_view), (override));
    MOCK_METHOD(void, SetConnectedNetworkID, (int), (override));
    MOCK_METHOD(void, EnableBusyIndication, (bool), (override));
    MOCK_METHOD(void, EnableValueUpdates, (bool, ValueEnableUpdateType), (override));
    MOCK_METHOD(void, UpdateValueForType, (ValueUpdateType), (override));
    MOCK_METHOD(void, ResetValueForType, (ValueResetType), (override));
    MOCK_METHOD(void, SetupVirtualMotorPair, (int, int), (override));
    MOCK_METHOD(void, DisconnectVirtualMotorPair, (int), (override));
    MOCK_METHOD(ServiceList, Services, (), (const, override));
    MOCK_METHOD(ServiceList, InterternalServices, (), (const, override));
    MOCK_METHOD(ServiceList, ExternalServices, (), (const, override));
    MOCK_METHOD(std::shared_ptr<IVoxaService>, FindService, (IOType, bool), (const, override));
    MOCK_METHOD(std::shared_ptr<IVoxaService>, FindService, (int), (const, override));
    MOCK_METHOD(std::shared_ptr<IVoxaService>, FindVirtualService, (int, int), (const, override));
};

struct FakeOADClient : IOADClient {
    std::uint32_t OADDeviceID() const override { return 0; }
    bool IsBootLoader() const override { return false; }
    void SetIsBootLoader(bool) override {}
    // There is no object to return a reference to, so an unexpected call ends in an exception.
    Firmware::OADTransferStats& TransferStats() override { throw std::logic_error("Nothing is transferred."); }
    void HandleInterrogationCompleted() override {}
    void StartOAD(std::shared_ptr<Firmware::OADImageReader>, Firmware::ImageDataType) override {}
    void CancelOAD() override {}
};

struct Host : IVoxaDeviceHost, Engine::Component {
    Texts told;
    VoxaDeviceConfig config;

    const VoxaDeviceConfig& Config() const override { return config; }
    Engine::Component& Runner() override { return *this; }
    void HandleDeviceStateUpdated(IVoxaDevice&, DeviceState oldState, DeviceState newState) override {
        // Both states are written down, so tests can check each transition and not just where the
        // hub ended up.
        told.push_back(ToText(oldState) + " to " + ToText(newState));
    }
    void DeviceDidDisconnect(IVoxaDevice&, DeviceDisconnectReason reason) override { told.push_back(ToText(reason)); }
    std::shared_ptr<IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>&) override {
        // A client is handed out on every request, so whether a hub has one depends on the hub
        // alone.
        return std::make_shared<FakeOADClient>();
    }
};

class HubTest : public testing::Test {
protected:
    LogRecorder log;
    Host host;
    std::shared_ptr<BleDeviceStub> ble = std::make_shared<BleDeviceStub>();
    // Declared after `host` and `ble`, so it is destroyed before them; the hub is given a plain
    // pointer to the host. It is not subscribed yet, which lets a test prepare it first.
    std::shared_ptr<Hub> hub = Engine::Make<Hub>(ble, &host);

    Texts Told() { return std::exchange(host.told, {}); }
    // The hub is not asked to disconnect in between, so this plays a connection that breaks by
    // itself.
    void ConnectAndLose() {
        ble->Become(DeviceConnectionState::Connected);
        ble->Become(DeviceConnectionState::Disconnected);
    }
};

TEST_F(HubTest, FollowsItsBluetoothDevice) {
    hub->Subscribe();
    // The stub was visible before the hub subscribed, so Subscribe has to pick up the present
    // state and not just later changes.
    EXPECT_EQ(Told(), Texts{"DisconnectedNotAdvertising to DisconnectedAdvertising"});
    EXPECT_EQ(hub->DeviceName(), "Hub");
    EXPECT_EQ(hub->RSSIValue(), -50);
    // An empty name must not replace the one already known.
    ble->Rename("");
    EXPECT_EQ(hub->DeviceName(), "Hub");

    ble->Become(DeviceConnectionState::Connecting);
    ble->Become(DeviceConnectionState::Connected);
    hub->connectedState = DeviceState::InterrogationFinished;
    // Bluetooth stays at Connected during this step, so the hub has to be told to compute its
    // state again.
    hub->UpdateDeviceState();
    // Going out of sight while connected is not reported by itself. It shows in the next step,
    // where the hub ends in DisconnectedNotAdvertising instead of DisconnectedAdvertising.
    ble->Become(DeviceVisibilityState::Invisible);
    ble->Become(DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told(), (Texts{"DisconnectedAdvertising to Connecting", "Connecting to Interrogating",
                             "Interrogating to InterrogationFinished",
                             "InterrogationFinished to DisconnectedNotAdvertising", "ConnectionLost"}));
    EXPECT_EQ(hub->calls, (Texts{"did connect", "did disconnect"}));

    hub->Unsubscribe();
    ble->Become(DeviceVisibilityState::Visible);
    EXPECT_EQ(Told(), Texts{});
}

TEST_F(HubTest, TellsAClosedConnectionFromALostOne) {
    hub->Subscribe();
    std::vector<DeviceDisconnectReason> reasons;
    hub->OnDisconnected.Add([&](auto&, auto reason) { reasons.push_back(reason); });

    hub->Connect();
    ble->Become(DeviceConnectionState::Connected);
    hub->Disconnect();
    hub->Connect(); // too early: the old connection is still being closed
    ble->Become(DeviceConnectionState::Disconnected);
    // The hub did not ask for this disconnect, so the `Closed` from the connection before must not
    // carry over.
    ConnectAndLose();
    hub->Disconnect(); // must have no effect, because the connection is already lost
    hub->Connect();
    ConnectAndLose();
    hub->Connect();
    hub->Disconnect(); // must count as `Closed`, although Bluetooth has not reported the attempt yet
    ble->Become(DeviceConnectionState::Connecting);
    ble->Become(DeviceConnectionState::Disconnected);
    using enum DeviceDisconnectReason;
    // One reason for each time the stub went to Disconnected: the requested close, the two calls
    // of ConnectAndLose, and the attempt that was cancelled before it was reported.
    EXPECT_THAT(reasons, ElementsAre(Closed, ConnectionLost, ConnectionLost, Closed));
}

TEST_F(HubTest, LetsGoAtOnceWhenTheHubSwitchesOff) {
    hub->Subscribe();
    ble->Become(DeviceConnectionState::Connected);
    // Throws away the messages about connecting, so the check below sees only the shutdown.
    Told();
    // The test sends no Disconnected event, so this call alone has to end the connection. The hub
    // is still visible, hence DisconnectedAdvertising, and Disconnect was not called, hence
    // ConnectionLost.
    hub->SetWillShutdown(true);
    EXPECT_EQ(Told(), (Texts{"Interrogating to DisconnectedAdvertising", "ConnectionLost"}));
}

TEST_F(HubTest, MayBeForgottenByItsOwnEvents) {
    hub->Subscribe();
    // The handler gives up the test's only pointer to the hub while the hub is still raising the
    // event, so the hub must stay alive until the event is over.
    hub->OnDeviceStateUpdated.Add([this](auto&&...) {
        hub->Unsubscribe();
        hub.reset();
    });
    ble->Become(DeviceConnectionState::Connected);
    EXPECT_EQ(hub, nullptr);
    // The host must still hear of the change during which the hub was let go.
    EXPECT_EQ(Told().back(), "DisconnectedAdvertising to Interrogating");
    // The stub outlives the hub, and its next event must no longer reach the host.
    ble->Become(DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told(), Texts{});

    // If the first handler of an event deletes the hub, later handlers of the same event still get a valid object.
    hub = Engine::Make<Hub>(ble, &host);
    hub->Subscribe();
    hub->OnRSSIValueUpdated.Add([this](auto&&...) { hub.reset(); });
    hub->OnRSSIValueUpdated.Add([](IVoxaDevice& device, int) { EXPECT_EQ(device.DeviceName(), "Hub"); });
    // Raised by hand, because the stub has no helper for signal strength. The value itself stays
    // the same.
    ble->RssiChanged();
    EXPECT_EQ(hub, nullptr);
}

TEST_F(HubTest, ConnectsWithTheStrategyOfItsType) {
    struct Case {
        DeviceType type;
        bool bootLoader;
        Texts requests;
    };
    // Boot loader mode switches Hub64 from HardAck to SoftAck and Hub65 from HardAck to NoAck,
    // while Hub33 uses HardAck even there. Hub67 must also set its window after the connect
    // request.
    for (auto& [type, bootLoader, requests] : {
             Case{DeviceType::Hub64, false, {"connect HardAck"}},
             Case{DeviceType::Hub64, true, {"connect SoftAck"}},
             Case{DeviceType::Hub65, false, {"connect HardAck"}},
             Case{DeviceType::Hub65, true, {"connect NoAck"}},
             Case{DeviceType::Hub33, true, {"connect HardAck"}},
             Case{DeviceType::Hub67, false, {"connect NoAck", "window 1/50"}},
             Case{DeviceType::Hub128, false, {"connect SoftAck"}},
         }) {
        SCOPED_TRACE(ToText(type));
        // A new stub and hub for each row keep the requests and the type of one row out of the
        // next.
        ble = std::make_shared<BleDeviceStub>();
        hub = Engine::Make<Hub>(ble, &host);
        hub->bootLoader = bootLoader;
        hub->Subscribe();
        // Packs the type into the one byte that Hub reads: the system type in the upper three
        // bits, the device number in the lower five. System type 2 with number 1 gives 2 << 5 | 1
        // = 65. The hub is subscribed by now, so it learns its type before Connect picks a
        // strategy.
        ble->Advertise({static_cast<std::uint8_t>(static_cast<int>(type.SystemType) << 5 | type.SystemDeviceNumber)});
        hub->Connect();
        ble->Become(DeviceConnectionState::Connected);
        EXPECT_EQ(ble->requests, requests);
        // The client must exist exactly for the types in the OAD group, with or without boot
        // loader mode.
        EXPECT_EQ(hub->OADClient() != nullptr, DeviceTypeGroup::OAD.Contains(type));
    }
}

TEST_F(HubTest, TellsTheSenderOfADroppedPacket) {
    hub->Subscribe();
    auto feedback = std::make_shared<ObservablePacketDropFeedback>();
    int dropped = 0;
    // The handler unsubscribes itself on the first drop, so the direct OnDropped call further down
    // finds no observer.
    feedback->Subscribe([&] {
        ++dropped;
        feedback->Unsubscribe();
    });
    Ble::Bytes data{1, 2};
    hub->SendPacket(data);
    hub->SendPacket(data, PacketDroppingInfo{101, feedback});
    // The feedback is a temporary, so its sender is gone as soon as the call returns.
    hub->SendPacket(data, PacketDroppingInfo{101, std::make_shared<ObservablePacketDropFeedback>()});
    ASSERT_EQ(ble->packets.size(), 3u);
    // A packet without feedback goes out with ID -1, as there is no one to tell about its loss.
    EXPECT_EQ(ble->packets[0].id, -1);
    EXPECT_EQ(ble->packets[1].id, 2);
    EXPECT_EQ(ble->packets[1].group, 101);
    EXPECT_EQ(ble->packets[1].data, data);
    // Only the first 2 reaches the handler. That drop uses up the entry, so the second 2 finds
    // nothing; the third packet's sender no longer exists, and 99 was not given out.
    for (int id : {2, 2, 3, 99})
        ble->Drop(id);
    EXPECT_EQ(dropped, 1);
    feedback->OnDropped();
    // The count of one also shows that none of the drops above reached a feedback without an
    // observer.
    EXPECT_EQ(log.Count("ERROR Packet OnDropped is lost - no observer!"), 1);

    // With this behaviour the hub swallows its packets, so the count stays at 3.
    hub->SetDeviceBehaviours({BehaviourType::PacketLoss});
    hub->SendPacket(data);
    EXPECT_EQ(ble->packets.size(), 3u);
}

TEST_F(HubTest, HearsOnlyItsOwnCharacteristic) {
    hub->Subscribe();
    ble->Receive("service", "characteristic", Ble::Bytes{0x0A, 0xFF});
    ble->Receive("service", "other", Ble::Bytes{1});
    EXPECT_EQ(hub->calls, Texts{"received 0A-FF"});
    Ble::PacketTransmittedEventArgs args;
    args.Service = "service";
    args.GattCharacteristic = "other";
    ble->PacketTransmitted(args);
    // Two events named the foreign characteristic, one received and one transmitted packet, but
    // the error must appear just once in all.
    EXPECT_EQ(log.Count("ERROR Received packet on unknown service/characteristic: service/other from device hub"), 1);
}

// A link counts from Connecting onwards, before the connection is up. Getting ready ends with the
// interrogation, whether it succeeds or fails, and a failed one still leaves the link in place.
TEST(DeviceStates, TellWhetherAHubHasALinkAndIsGettingReady) {
    struct {
        DeviceState state;
        bool hasLink, isGettingReady;
    } rows[]{
        {DeviceState::DisconnectedAdvertising, false, false},
        {DeviceState::DisconnectedNotAdvertising, false, false},
        {DeviceState::Connecting, true, true},
        {DeviceState::Interrogating, true, true},
        {DeviceState::InterrogationFinished, true, false},
        {DeviceState::InterrogationFailed, true, false},
    };
    for (auto& row : rows) {
        EXPECT_EQ(HasLink(row.state), row.hasLink) << ToText(row.state);
        EXPECT_EQ(IsGettingReady(row.state), row.isGettingReady) << ToText(row.state);
    }
}

TEST(PacketDroppedMap, SkipsIDsInUseAndForgetsSendersThatAreGone) {
    // Starting one below the largest int makes that int the first ID, so the next one has to wrap
    // around to 1 instead of overflowing.
    PacketDroppedMap map(std::numeric_limits<int>::max() - 1);
    auto kept = std::make_shared<ObservablePacketDropFeedback>();
    EXPECT_EQ(map.Add(kept), std::numeric_limits<int>::max());
    // Each of these fifteen senders is gone right after its call, but its entry stays for now: 1 +
    // 15 = 16.
    for (int id = 1; id < 16; ++id)
        EXPECT_EQ(map.Add(std::make_shared<ObservablePacketDropFeedback>()), id);
    EXPECT_EQ(map.Size(), 16u);
    // This call clears out the fifteen entries without a sender. `kept` remains under its first ID
    // and is added under a new one, which makes 2.
    map.Add(kept);
    EXPECT_EQ(map.Size(), 2u);
    EXPECT_EQ(map.TryGetAndRemoveValue(std::numeric_limits<int>::max()), kept);
    // The lookup before removed the entry, so the same ID now finds nothing, although `kept` is
    // still alive.
    EXPECT_EQ(map.TryGetAndRemoveValue(std::numeric_limits<int>::max()), nullptr);
}

} // namespace
