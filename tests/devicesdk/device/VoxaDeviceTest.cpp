/*
 * Checks a single device object: what it takes from advertisements and messages, which bytes it
 * sends, and how it lets go of its connection. The tests speak for the hub with `Hear`, or with
 * `HearBytes` where the bytes themselves are damaged. They compare the messages of the app with
 * `Sent()`, which starts afresh after each call. Where a delay matters, they let the time pass in
 * frames of a tenth of a second.
 */
#include "devicesdk/services/VoxaService.h"
#include "tests/devicesdk/Hub.h"

using namespace Voxa;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class VoxaDeviceTest : public HubStage {
protected:
    void Report(HubProperty property, Bytes payload) {
        Hear(MessageHubProperty{
            .property = property, .operation = HubPropertyOperation::UPDATE, .payload = std::move(payload)});
    }
    void Report(HubAction action) { Hear(MessageHubAction{.action = action}); }
};

TEST_F(VoxaDeviceTest, KnowsWhatItsHubAdvertises) {
    // The bytes are, in this order, the button, the type, the capabilities, the last network, the
    // status and the option.
    ble->Advertise({1, Hub65, 2, 9, 4, 5});
    EXPECT_EQ(hub->Type(), DeviceType::Hub65);
    EXPECT_TRUE(hub->ButtonPressed());
    EXPECT_EQ(hub->LastConnectedNetworkId(), 9);
    ble->Advertise({0, Hub128}); // the other values stay as they were
    EXPECT_EQ(hub->Type(), DeviceType::Hub128);
    EXPECT_EQ(hub->ManufactureData(),
              (VoxaManufacturerData{
                  .SystemTypeAndDeviceNumber = Hub128, .Capabilities = 2, .LastNetwork = 9, .Status = 4, .Option = 5}));
}

TEST_F(VoxaDeviceTest, TakesInWhatItsHubReports) {
    Connect();
    Report(HubProperty::NAME, {'D', 'i', 'g'});
    Report(HubProperty::BUTTON, {1});
    // A button state has one byte. This one has two, so it is logged as an error and the button
    // still counts as pressed.
    Report(HubProperty::BUTTON, {0, 0});
    // Read as a signed byte: 0xD0 is 208, and 208 - 256 = -48.
    Report(HubProperty::RSSI, {0xD0});
    Report(HubProperty::BATTERY_VOLTAGE, {77});
    // An empty payload carries no value, so the level stays at 77.
    Report(HubProperty::BATTERY_VOLTAGE, {});
    // The last byte comes first in the version. 0x11 gives 1 and 1, the next byte gives 0, and the
    // two lowest bytes give the build 4.
    Report(HubProperty::FIRMWARE_VERSION, {0x04, 0, 0, 0x11});
    Report(HubProperty::HARDWARE_VERSION, {0xAB, 0, 0, 0x10}); // not a valid version, because 0xAB is not decimal
    // 0xFF cannot occur in UTF-8, so the replacement character takes its place and the rest of the
    // name is kept.
    Report(HubProperty::MANUFACTURER_NAME, {'M', 0xFF});
    Report(HubProperty::HARDWARE_NETWORK_ID, {3});
    Report(HubProperty::SPEAKER_VOLUME, {50});
    Hear(MessageHubAlert{.alert = HubAlert::LOW_VOLTAGE, .operation = HubAlertOperation::UPDATE, .payload = {255}});
    EXPECT_EQ(hub->DeviceName(), "Dig");
    EXPECT_TRUE(hub->ButtonPressed());
    EXPECT_EQ(hub->HubCalculatedRSSIValue(), -48);
    EXPECT_EQ(hub->BatteryLevel(), 77);
    EXPECT_EQ(hub->DeviceInfo().FirmwareRevision, (VoxaRevision{1, 1, 0, 4}));
    EXPECT_TRUE(hub->DeviceInfo().HardwareRevision.IsEmptyRevision());
    EXPECT_EQ(hub->DeviceInfo().ManufacturerName, "M\uFFFD");
    EXPECT_EQ(hub->LastConnectedNetworkId(), 3);
    EXPECT_EQ(hub->SpeakerVolumeValue(), 50);
    EXPECT_TRUE(hub->IsAlertHigh(HubAlertType::LowVoltage));
    EXPECT_FALSE(hub->IsAlertHigh(HubAlertType::HighCurrent));
    EXPECT_EQ(log.Count("ERROR Received bad button state: 00-00"), 1);

    std::string error;
    hub->OnDidExperienceError.Add(
        [&](auto&, MessageErrorType type, auto&, MessageType about) { error = ToText(type) + " " + ToText(about); });
    // The command ID names the type of message that the hub complains about, here a port output
    // command.
    Hear(MessageError{.commandID = 0x81, .errorType = ErrorType::INVALID_USE});
    EXPECT_EQ(error, "VQMessageErrorTypeInvalidUse VQMessageTypePortOutputCommand");

    // Among these are an empty message, an unknown type and messages that claim more bytes than
    // they have, such as 200 with only three. They must be dropped without an exception or a
    // change of state.
    for (auto& damaged :
         {Ble::Bytes{}, Ble::Bytes{9}, Ble::Bytes{4, 0, 0x99, 1}, Ble::Bytes{6, 0, 0x43, 0, 1}, Ble::Bytes{200, 0, 1}})
        HearBytes(damaged);
    EXPECT_EQ(hub->State(), DeviceState::Interrogating);
}

TEST_F(VoxaDeviceTest, AsksItsHub) {
    Connect();
    Sent();
    // Each case has a call and the exact messages it must send. A name is cut to 14 bytes, so 20
    // letters end at 0x4E. In the second name, A and seven letters of two bytes make 15 bytes. A
    // cut at 14 would split a letter, so only 1 + 6 * 2 = 13 bytes are sent. The volume 150 is
    // limited to 100, which is 0x64. Turning on updates for the battery also asks for its present
    // value, hence two messages.
    struct {
        std::function<void(VoxaDevice&)> ask;
        Texts sent;
    } cases[]{
        {[](auto& d) { d.UpdateDeviceName("ABCDEFGHIJKLMNOPQRST"); },
         {"01-01-01-41-42-43-44-45-46-47-48-49-4A-4B-4C-4D-4E"}},
        {[](auto& d) { d.UpdateDeviceName("A\u00E4\u00E4\u00E4\u00E4\u00E4\u00E4\u00E4"); },
         {"01-01-01-41-C3-A4-C3-A4-C3-A4-C3-A4-C3-A4-C3-A4"}},
        {[](auto& d) { d.SetConnectedNetworkID(255); }, {"01-0C-01-FF"}},
        {[](auto& d) { d.SetSpeakerVolume(150); }, {"01-12-01-64"}},
        {[](auto& d) { d.EnableValueUpdates(true, ValueEnableUpdateType::BatteryVoltage); }, {"01-06-02", "01-06-05"}},
        {[](auto& d) { d.EnableValueUpdates(false, ValueEnableUpdateType::HighCurrentAlert); }, {"03-02-02"}},
        {[](auto& d) { d.UpdateValueForType(ValueUpdateType::VQDeviceRequestUpdateButtonState); }, {"01-02-05"}},
        {[](auto& d) { d.UpdateValueForType(ValueUpdateType::VQDeviceRequestUpdateHighPowerUseAlert); }, {"03-04-03"}},
        {[](auto& d) { d.ResetValueForType(ValueResetType::VQDeviceResetTypeAdvName); }, {"01-01-04"}},
        {[](auto& d) { d.EnableBusyIndication(true); }, {"02-05"}},
        {[](auto& d) { d.SetupVirtualMotorPair(0, 1); }, {"61-01-00-01"}},
        {[](auto& d) { d.DisconnectVirtualMotorPair(16); }, {"61-00-10"}},
    };
    for (auto& [ask, sent] : cases) {
        ask(*hub);
        EXPECT_EQ(Sent(), sent);
    }
    // The ID is sent as one byte, so 255 is the largest. Other values must throw, because cutting
    // them off would turn 256 into 0 and -1 into 255.
    EXPECT_THROW(hub->SetConnectedNetworkID(256), std::invalid_argument);
    EXPECT_THROW(hub->SetConnectedNetworkID(-1), std::invalid_argument);
}

TEST_F(VoxaDeviceTest, LetsItsHubGo) {
    int announced = 0;
    hub->OnDeviceWillSwitchOff.Add([&](auto&) { ++announced; });
    Connect(Hub128);
    Report(HubAction::WILL_SWITCH_OFF);
    // After 0.8 seconds nothing is announced yet. The ninth frame reaches the end of the delay,
    // and only then does the app announce the event and disconnect.
    Frames(8, 0.1);
    EXPECT_EQ(announced, 0);
    Frame(0.1);
    EXPECT_EQ(announced, 1);
    EXPECT_THAT(ble->requests, ElementsAre("disconnect"));
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told().back(), "Closed");

    // The app disconnects almost a second after `WILL_SWITCH_OFF`. If the hub disconnects earlier and connects again
    // within this time, the new connection must stay open.
    Connect(Hub128);
    Report(HubAction::WILL_SWITCH_OFF);
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told().back(), "Closed");
    Connect(Hub128);
    // Goes beyond the delay that began on the earlier connection. The counts stay at one, so that
    // delay has ended with its connection.
    Frames(10, 0.1);
    EXPECT_EQ(announced, 1);
    EXPECT_THAT(ble->requests, ElementsAre("disconnect"));

    // The device object must also be freed if the app releases it soon after `WILL_SWITCH_OFF`.
    Report(HubAction::WILL_SWITCH_OFF);
    hub->Unsubscribe();
    // `exchange` gives up the last pointer that the test holds. A delayed action that owned the
    // device would keep it alive, and `expired()` would be false.
    std::weak_ptr<VoxaDevice> last = std::exchange(hub, nullptr);
    Frames(10, 0.1);
    EXPECT_TRUE(last.expired());
}

TEST_F(VoxaDeviceTest, MakesPairsOfEqualMotors) {
    Connect();
    Report(HubProperty::FIRMWARE_VERSION, {0, 0, 0, 0x10});
    // Attaches a motor and reports no modes for it, which completes what must be known about it.
    // Of the messages sent, only those that set up a pair, which start with 61, are returned.
    auto attach = [&](int port, Protocol::IOType type) {
        Hear(MessageHubAttachedIOAttached{.portID = static_cast<std::uint8_t>(port), .ioType = type});
        Hear(MessagePortInformationModeInfo{.portID = static_cast<std::uint8_t>(port)});
        Texts pairs;
        for (auto& message : Sent())
            if (message.starts_with("61"))
                pairs.push_back(message);
        return pairs;
    };
    using enum Protocol::IOType;
    EXPECT_THAT(attach(3, IO_TYPE_GANTRIX_MOTOR_LARGE), IsEmpty());
    EXPECT_THAT(attach(0, IO_TYPE_GANTRIX_MOTOR_LARGE), IsEmpty());
    // Ports 0 and 1 now both have a motor, but of different types, so they do not become a pair.
    // Port 2 then matches port 3, and the lower port is named first.
    EXPECT_THAT(attach(1, IO_TYPE_GANTRIX_MOTOR_EXTRA_LARGE), IsEmpty());
    EXPECT_THAT(attach(2, IO_TYPE_GANTRIX_MOTOR_LARGE), ElementsAre("61-01-02-03"));
    Hear(MessageHubAttachedIOVirtualAttached{
        .portID = 20, .ioType = IO_TYPE_GANTRIX_MOTOR_LARGE, .portA = 2, .portB = 3});
    Hear(MessagePortInformationModeInfo{.portID = 20});
    // The ports may be given in either order. The hub has reported them as 2 and 3.
    ASSERT_NE(hub->FindVirtualService(3, 2), nullptr);
    EXPECT_EQ(hub->FindVirtualService(3, 2)->ServiceName(), "Dual Gantrix Tacho Motor");
    auto actual = [&](int expected) {
        return hub->VirtualServiceManger()->ActualConnectedVirtualPortForExpectedVirtualPort(expected);
    };
    // The app expects the pair of ports 2 and 3 at port 17, but the hub has chosen 20. The result
    // is -1 if there is no such pair, as for 16.
    EXPECT_EQ(actual(17), 20);
    EXPECT_EQ(actual(16), -1);

    // When the hub reports its firmware version again, the pair of motors must stay and not be requested again.
    Sent();
    Report(HubProperty::FIRMWARE_VERSION, {0, 0, 0, 0x20});
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(actual(17), 20);
    // Detaching the pair removes both its service and the link from 17 to 20.
    Hear(MessageHubAttachedIODetached{.portID = 20});
    EXPECT_EQ(actual(17), -1);
    EXPECT_EQ(hub->FindVirtualService(3, 2), nullptr);
}

} // namespace
