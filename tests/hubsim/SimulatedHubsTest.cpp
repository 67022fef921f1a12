/*
 * Runs protocol messages against a simulated hub on a clock that moves when a test moves it, so
 * seconds of motor travel or restarts pass without waiting. Start puts the hub behind a simulated
 * radio and finds it by scanning, and Connect adds the link. Send, Ask and Command pass messages
 * to the device, and Run then advances time in frames so that answers can arrive. Parsed answers
 * collect in one shared list, which Heard, Ask and Feedback empty when they read it, so the order
 * of these calls decides what each one sees.
 */
#include "blebridge/BleFactory.h"
#include "blebridge/RadioPlugin.h"
#include "devicesdk/protocol/BootModeGuard.h"
#include "hubsim/SimulatedRadio.h"

#include <gmock/gmock.h>

using namespace HubSim;
using namespace Voxa;
using namespace std::string_literals;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Ge;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Le;
using testing::SizeIs;
using testing::StartsWith;

using Sub = PortOutputCommandSubCommandTypeEnum;
using Combined = PortInputFormatSetupCombinedSubCommandTypeEnum;

// Tests exchange messages with one simulated hub, through the same Bluetooth bridge as the app.
class SimulatedHubs : public testing::Test {
protected:
    // The loop is built on the clock, so the clock has to be declared first.
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    std::shared_ptr<SimulatedHub> hub;
    std::shared_ptr<Ble::IBleBridge> bridge;
    std::shared_ptr<Ble::IBleDevice> device;
    std::vector<VoxaMessage> received;
    // Declared last and therefore destroyed first, while the device and the list that the
    // callbacks fill still exist.
    std::vector<Engine::Connection> connections;

    // The plugin is static state that outlives the fixture, yet it was built on this fixture's
    // loop. This body runs before the members are destroyed, so the plugin is taken out while the
    // loop still exists.
    ~SimulatedHubs() override { Ble::BleFactory::SetPlugin(nullptr); }

    // Leaves the device found but not connected. Its return type must stay void, because the
    // ASSERT macros return from the function without a value.
    void Start(const DeviceType& type) {
        hub = std::make_shared<SimulatedHub>("hub", HubModelOf(type));
        // The radio shares ownership of the hub with the fixture, so a test can press buttons,
        // attach devices or turn motors on the same object that the radio serves.
        Ble::BleFactory::SetPlugin(
            std::make_shared<Ble::RadioPlugin>(std::make_unique<SimulatedRadio>(loop, std::vector{hub}), loop));
        // The next statement already uses the bridge, so this callback has to have run by the time
        // Initialize returns.
        Ble::BleFactory::Initialize({{Ble::GattService::AllServices()}},
                                    [this](auto& args) { bridge = args.BleBridge; });
        bridge->SetScanState(true);
        Run(1);
        ASSERT_THAT(bridge->Devices(), SizeIs(1));
        device = bridge->Devices().front();
        // Packets are parsed on arrival and kept as typed messages. Heard turns them into text
        // later, while other readers take their fields directly.
        connections.push_back(device->PacketReceived.Connect(
            [this](const Ble::PacketReceivedEventArgs& args) { received.push_back(ParseMessage(args.Data)); }));
    }

    void Connect(const DeviceType& type) {
        Start(type);
        device->Connect();
        Run(1);
        ASSERT_EQ(device->Connectivity(), Ble::DeviceConnectionState::Connected);
    }

    // Steps through whole frames of 20 ms, so Run(0.04) is two frames and Run(1) is fifty.
    // Repeated subtraction can leave a tiny remainder above zero, and the limit of 0.0001 keeps
    // that from adding a frame. A duration between two steps is rounded up: 0.05 runs three
    // frames.
    void Run(double seconds) {
        for (; seconds > 0.0001; seconds -= 0.02) {
            clock.Advance(0.02);
            loop.RunFrame();
        }
    }

    // A packet ID matters to tests that watch for dropped packets, since the drop event names the
    // packet by it. The others leave it at -1.
    void Send(const VoxaMessage& message, int packetID = -1) {
        device->SendPacket(Ble::Constants::HUBKIT::V3_SERVICE, Ble::Constants::HUBKIT::V3_CHARACTERISTIC,
                           UnparseMessage(message), 0, Ble::SendFlags::None, packetID);
    }

    // Returns the hub's messages since the last call.
    std::vector<std::string> Heard() {
        std::vector<std::string> texts;
        // The exchange leaves an empty list behind, and the old one lives until the loop ends. A
        // message is therefore returned once.
        for (auto& message : std::exchange(received, {}))
            texts.push_back(ToText(message));
        return texts;
    }

    // Throws away what came earlier, then gives the hub three frames to answer. The result also
    // holds messages the hub sends by itself in that time, and an answer that takes longer turns
    // up in the next Heard.
    std::vector<std::string> Ask(const VoxaMessage& message) {
        Heard();
        Send(message);
        Run(0.06);
        return Heard();
    }

    // With the default 0x11 the command takes effect at once and displaces a running one. A
    // startup value of 0x01 makes it wait for the running command to end.
    void Command(int port, Sub command, Bytes payload, int startup = 0x11) {
        Send(MessagePortOutputCommand{.portID = std::uint8_t(port),
                                      .startupAndCompletion = std::uint8_t(startup),
                                      .subCommand = command,
                                      .payload = std::move(payload)});
    }

    // Returns the port's feedback since the last call.
    std::vector<int> Feedback(int port) {
        // Empties the whole list, so feedback of other ports and all other messages are lost too.
        // After Feedback(0), a call for port 1 finds nothing that arrived before.
        std::vector<int> feedback;
        for (auto& message : std::exchange(received, {}))
            if (auto own = std::get_if<MessagePortOutputCommandFeedback>(&message); own && own->portID == port)
                feedback.push_back(own->feedback);
        return feedback;
    }

    // Reads the first motor of the port. For a pair, ask for the port of each motor instead.
    double Position(int port) { return hub->At(port).Motors().front()->Position(); }
};

// The hub lists its attached devices on connecting, without being asked, and ElementsAre also
// fixes their order.
TEST_F(SimulatedHubs, AdvertiseAndTellWhatIsAttached) {
    Connect(DeviceType::Hub65);
    EXPECT_EQ(device->Name(), "Racer");
    EXPECT_EQ(device->ManufacturerData()->at(1), 65);
    EXPECT_THAT(Heard(), ElementsAre(StartsWith("MessageHubAttachedIOAttached portID=0 eventType=1 "
                                                "ioType=IO_TYPE_MOTOR_WITH_TACHO"),
                                     HasSubstr("portID=1"), HasSubstr("IO_TYPE_RGB_LIGHT"),
                                     HasSubstr("IO_TYPE_CURRENT"), HasSubstr("IO_TYPE_VOLTAGE")));

    // Both changes happen before a frame runs, and still each is told, the detaching first.
    hub->Detach(1);
    hub->Attach(1, IOType::VQIOTypeMotionSensor);
    Run(0.04);
    EXPECT_THAT(Heard(),
                ElementsAre("MessageHubAttachedIODetached portID=1 eventType=0", HasSubstr("IO_TYPE_MOTION_SENSOR")));
}

TEST_F(SimulatedHubs, AnswerForPropertiesAndAlerts) {
    Connect(DeviceType::Hub64);
    auto property = [](HubProperty which, HubPropertyOperation operation, Bytes payload = {}) {
        return MessageHubProperty{.property = which, .operation = operation, .payload = payload};
    };
    using enum HubPropertyOperation;
    EXPECT_THAT(Ask(property(HubProperty::FIRMWARE_VERSION, REQUEST_UPDATE)),
                ElementsAre("MessageHubProperty property=FIRMWARE_VERSION operation=UPDATE payload=17-00-00-20"));

    // Subscribing to the name brings no immediate answer. The write that follows is reported
    // because of this subscription, with 42-6F being the bytes of "Bo".
    EXPECT_THAT(Ask(property(HubProperty::NAME, ENABLE_UPDATES)), IsEmpty());
    EXPECT_THAT(Ask(property(HubProperty::NAME, SET, {'B', 'o'})),
                ElementsAre("MessageHubProperty property=NAME operation=UPDATE payload=42-6F"));
    Ask(property(HubProperty::BUTTON, ENABLE_UPDATES));
    hub->PressButton(true);
    Run(0.04);
    EXPECT_THAT(Heard(), ElementsAre("MessageHubProperty property=BUTTON operation=UPDATE payload=01"));

    // The alert is enabled while the battery is still good, so the single message below comes from
    // the drop to 5.
    Ask(MessageHubAlert{.alert = HubAlert::LOW_VOLTAGE, .operation = HubAlertOperation::ENABLE_UPDATES});
    hub->SetBatteryLevel(5);
    Run(0.04);
    EXPECT_THAT(Heard(), ElementsAre("MessageHubAlert alert=LOW_VOLTAGE operation=UPDATE payload=01"));

    // A write to the battery voltage, a property numbered 99 and a question to port 77 must each
    // bring one error instead of silence.
    for (const VoxaMessage& refused : std::initializer_list<VoxaMessage>{
             property(HubProperty::BATTERY_VOLTAGE, SET, {1}), property(HubProperty(99), REQUEST_UPDATE),
             MessagePortInformationRequest{.portID = 77, .information = PortInformationType::MODE_INFO}})
        EXPECT_THAT(Ask(refused), ElementsAre(HasSubstr("errorType=INVALID_USE"))) << ToText(refused);
}

// Ports are tested directly here, without hub, radio or clock, so Handle has to deliver its
// answers before it returns.
TEST_F(SimulatedHubs, DescribeEveryModeOfEverythingThatIsAttached) {
    for (auto& model : HubModels())
        for (auto [port, type] : model.attached) {
            std::vector<VoxaMessage> answers;
            // Each answer is turned into bytes and parsed again, so a message that does not
            // survive the trip over the wire fails here as well. Every port gets a motor, whatever
            // its type.
            Port attached(port, IOModelOf(type), {std::make_shared<Motor>(1000)},
                          [&](auto& answer) { answers.push_back(ParseMessage(UnparseMessage(answer))); });
            attached.Handle(MessagePortInformationRequest{.portID = std::uint8_t(port),
                                                          .information = PortInformationType::MODE_INFO});
            auto modeCount = std::get<MessagePortInformationModeInfo>(answers.at(0)).modeCount;
            ASSERT_GT(modeCount, 0);
            for (std::uint8_t mode = 0; mode < modeCount; ++mode) {
                answers.clear();
                // The answers are read by position below: index 1 belongs to information 1, the
                // raw range, and index 6 to 0x80, the value format. Keep the indexes in step with
                // this list.
                for (int information : {0, 1, 2, 3, 4, 5, 0x80})
                    attached.Handle(
                        MessagePortModeInformationRequest{.portID = std::uint8_t(port),
                                                          .mode = mode,
                                                          .information = PortModeInformationType(information)});
                ASSERT_EQ(answers.size(), 7u);
                auto raw = std::get<MessagePortModeInformationRaw>(answers[1]);
                EXPECT_LT(raw.minRaw, raw.maxRaw);
                EXPECT_GT(std::get<MessagePortModeInformationValueFormat>(answers[6]).valueFormatCount, 0);
            }
        }
}

TEST_F(SimulatedHubs, TellValuesThatHaveChangedEnough) {
    Connect(DeviceType::Hub65);
    auto format = MessagePortInputFormatSetupSingle{.mode = 2, .deltaInterval = 5, .notificationEnabled = true};
    // Setting up a format brings two messages: the format repeated, then the current value at
    // once, which becomes the base for measuring later changes.
    EXPECT_THAT(Ask(format), ElementsAre("MessagePortInputFormatSingle portID=0 mode=2 deltaInterval=5 "
                                         "notificationEnabled=true",
                                         "MessagePortValueSingle portID=0 rawInputValue=00-00-00-00"));
    auto& motor = *hub->At(0).Motors().front();
    // A change of 4 stays below the interval of 5, so nothing is told. The move to -6 is far
    // enough, and -6 as four bytes with the low byte first is FA-FF-FF-FF.
    motor.SetPosition(4);
    Run(0.04);
    EXPECT_THAT(Heard(), IsEmpty());
    motor.SetPosition(-6);
    Run(0.04);
    EXPECT_THAT(Heard(), ElementsAre(HasSubstr("rawInputValue=FA-FF-FF-FF")));

    format.notificationEnabled = false;
    EXPECT_THAT(Ask(format), SizeIs(1));
    // With notifications off, the value can still be requested, and it is still that of mode 2.
    EXPECT_THAT(Ask(MessagePortInformationRequest{.information = PortInformationType::VALUE}),
                ElementsAre("MessagePortValueSingle portID=0 rawInputValue=FA-FF-FF-FF"));
}

// A port can report the values of several modes together. Hubs must allow all combinations that the app requests.
TEST_F(SimulatedHubs, TellSeveralModesAtOnce) {
    // All types in a case share one list of modes, whose order is also the order of the data sets
    // in the combined value.
    struct Case {
        std::vector<int> types, modes;
    };
    Connect(DeviceType::Hub65);
    for (auto& [types, modes] : {Case{{38, 39}, {2, 1}}, Case{{40}, {4, 3, 0, 2}},
                                 Case{{46, 47, 48, 49, 65, 75, 76}, {2, 1, 3}}, Case{{66}, {2, 1, 0}}})
        for (int type : types) {
            SCOPED_TRACE(type);
            auto& model = IOModelOf(IOType(type));
            hub->Attach(0, model.type);
            // The port stays locked while the modes are set up one by one and then combined.
            // Unlocking starts the combined reports.
            Ask(MessagePortInputFormatSetupCombined{.subCommand = Combined::LOCK});
            Bytes channels{0};
            int count = 0;
            for (int mode : modes) {
                Ask(MessagePortInputFormatSetupSingle{
                    .mode = std::uint8_t(mode), .deltaInterval = 1, .notificationEnabled = true});
                // One byte names each data set, with the mode in the upper four bits and the data
                // set in the lower four: data set 1 of mode 3 is 0x31. The count runs on across
                // the modes.
                for (int dataSet = 0; dataSet < model.modes[std::size_t(mode)].dataSets; ++dataSet, ++count)
                    channels.Append(std::uint8_t(mode << 4 | dataSet));
            }
            EXPECT_THAT(Ask(MessagePortInputFormatSetupCombined{.subCommand = Combined::SET_MODE_AND_DATA,
                                                                .rawInputValue = channels}),
                        IsEmpty());
            // Sent without Ask because the typed messages are examined below. The Ask before it
            // has already emptied the list, so index 0 is the format and index 1 the first value.
            Send(MessagePortInputFormatSetupCombined{.subCommand = Combined::UNLOCK_AND_START_MULTI_UPDATE_ENABLED});
            Run(0.04);
            ASSERT_THAT(received, SizeIs(Ge(2u)));
            auto format = std::get<MessagePortInputFormatCombined>(received[0]);
            EXPECT_TRUE(format.MultiUpdateEnabled());
            // One bit is set for each data set: three data sets give 7 here and 0x0700 in the
            // value message.
            EXPECT_EQ(format.dataSetPointer, (1 << count) - 1);
            // Hubs send the high byte of `datasetBitmask` first, so bit 8 stands for the first data set.
            auto values = std::get<MessagePortValueCombined>(received[1]);
            EXPECT_EQ(values.datasetBitmask, ((1 << count) - 1) << 8);
        }

    // This motor refuses to combine data set 0 of mode 0, so the error comes from the combination
    // and not from the lock.
    hub->Attach(0, IOType::VQIOTypeMotorWithTacho);
    Ask(MessagePortInputFormatSetupCombined{.subCommand = Combined::LOCK});
    EXPECT_THAT(
        Ask(MessagePortInputFormatSetupCombined{.subCommand = Combined::SET_MODE_AND_DATA, .rawInputValue = {0, 0x00}}),
        ElementsAre(HasSubstr("INVALID_USE")));
}

TEST_F(SimulatedHubs, MoveTheirMotorsAsToldAndSaySo) {
    Connect(DeviceType::Hub65);
    Heard();

    // A turn and a half at half speed takes about three quarters of a second, and ends at exactly -540 degrees.
    Command(0, Sub::START_SPEED_FOR_DEGREES, Bytes::Of(540, std::int8_t(-50), std::uint8_t(100), '\x7F', '\0'));
    // At 540 degrees in about 0.75 seconds the motor covers at most some 360 degrees by now. The
    // range of 200 to 400 leaves room for speeding up.
    Run(0.5);
    EXPECT_THAT(Feedback(0), ElementsAre(0x01));
    EXPECT_THAT(Position(0), AllOf(Ge(-400), Le(-200)));
    Run(0.7);
    EXPECT_THAT(Feedback(0), ElementsAre(0x0A));
    EXPECT_EQ(Position(0), -540);

    // The target is absolute, so from -540 the motor turns 630 degrees forward. The argument types
    // matter in Bytes::Of, because they decide how many bytes each value takes.
    Command(0, Sub::START_SPEED_GOTO_ABSOLUTE_POSITION, Bytes::Of(90, '\x64', '\x64', '\x7F', '\0'));
    Run(2);
    EXPECT_EQ(Position(0), 90);
    EXPECT_THAT(Feedback(0), ElementsAre(0x01, 0x0A));

    // A command that has no end completes at once, and the motor keeps running.
    Command(0, Sub::START_SPEED, {50, 100, 0});
    Run(1);
    EXPECT_THAT(Feedback(0), ElementsAre(0x0A));
    EXPECT_NEAR(hub->At(0).Motors().front()->Speed(), 50, 0.1);
    // Writing to mode 0 takes the motor over from the endless command, and 127 brings it to a
    // stop.
    Command(0, Sub::DIRECT_MODE_WRITE, {0, 127});
    Run(1);
    EXPECT_EQ(hub->At(0).Motors().front()->Speed(), 0);
    // A write to mode 2 sets the position counter instead of turning the motor, which is why 1000
    // is reached within two frames.
    Command(0, Sub::DIRECT_MODE_WRITE, Bytes::Of('\x02', 1000));
    Run(0.04);
    EXPECT_EQ(Position(0), 1000);
}

// The feedback values are sums of bits: 0x01 a command is running, 0x02 one has completed, 0x04
// one was discarded, 0x08 the port is idle, 0x10 a command is waiting.
TEST_F(SimulatedHubs, SayWhatBecomesOfCommandsThatMeet) {
    Connect(DeviceType::Hub65);
    Heard();
    // The time must be a 16-bit value to take two bytes in the payload. Two runs of 400 ms one
    // after the other still fit into the second that each case waits.
    auto runFor = [](std::uint16_t milliseconds) { return Bytes::Of(milliseconds, '\x32', '\x64', '\x7F', '\0'); };
    auto first = [&] { Command(0, Sub::SPEED_FOR_TIME, runFor(400)); };
    constexpr int afterwards = 0x01;

    first();
    Command(0, Sub::SPEED_FOR_TIME, runFor(400)); // replaces the first command
    Run(1);
    // 0x05 is 0x04 + 0x01: the first command is discarded and the second starts, told in one
    // message.
    EXPECT_THAT(Feedback(0), ElementsAre(0x01, 0x05, 0x0A));

    first();
    Command(0, Sub::DIRECT_MODE_WRITE, {0, 0});
    Run(1);
    // The write completes at once, so a single 0x0E tells that the first command was discarded,
    // the write completed and the port is idle.
    EXPECT_THAT(Feedback(0), ElementsAre(0x01, 0x0E));

    first();
    Command(0, Sub::SPEED_FOR_TIME, runFor(400), afterwards);
    Run(1);
    // 0x10 tells that the second command waits, and 0x03 that the first has completed and the
    // second now runs.
    EXPECT_THAT(Feedback(0), ElementsAre(0x01, 0x10, 0x03, 0x0A));

    first();
    Command(0, Sub::DIRECT_MODE_WRITE, {0, 0}, afterwards);
    Run(1);
    // There is no 0x03 this time, because the waiting write is over as soon as it begins.
    EXPECT_THAT(Feedback(0), ElementsAre(0x01, 0x10, 0x0A));

    Command(0, Sub::DIRECT_MODE_WRITE, {9, 0}); // the motor has no mode 9
    Run(0.04);
    // The command is first reported as started and then as discarded, without the completed bit.
    EXPECT_THAT(Feedback(0), ElementsAre(0x01, 0x0C));
}

TEST_F(SimulatedHubs, JoinTwoMotorsInAVirtualPort) {
    Connect(DeviceType::Hub65);
    EXPECT_THAT(Ask(MessageVirtualPortSetupConnect{.portA = 0, .portB = 1}),
                ElementsAre("MessageHubAttachedIOVirtualAttached portID=16 eventType=2 "
                            "ioType=IO_TYPE_MOTOR_WITH_TACHO portA=0 portB=1"));
    // The motors are already joined, so joining them again is refused.
    EXPECT_THAT(Ask(MessageVirtualPortSetupConnect{.portA = 0, .portB = 1}), ElementsAre(HasSubstr("INVALID_USE")));

    // The motor with half the speed turns half as far.
    Command(16, Sub::START_SPEED_FOR_DEGREES_MOTOR_ONE_AND_TWO,
            Bytes::Of(360u, std::int8_t(80), std::int8_t(-40), '\x64', '\x7F', '\0'));
    // The degrees apply to the faster motor. The other turns by the ratio of the speeds, -40 / 80
    // * 360 = -180, and the pair reports once for both.
    Run(2);
    EXPECT_THAT(Feedback(16), ElementsAre(0x01, 0x0A));
    EXPECT_EQ(Position(0), 360);
    EXPECT_EQ(Position(1), -180);

    // A command to one of the motors cancels the command to the pair.
    Command(16, Sub::SPEED_FOR_TIME_MOTOR_ONE_AND_TWO,
            Bytes::Of(std::uint16_t(5000), '\x32', '\x32', '\x64', '\x7F', '\0'));
    Command(1, Sub::START_SPEED, {0, 100, 0});
    // The pair was told to run for 5 seconds, so an end within 0.1 seconds can come from the
    // cancellation alone.
    Run(0.1);
    EXPECT_THAT(Feedback(16), ElementsAre(0x01, 0x0C));

    // Taking away one motor dissolves the pair as well, and the virtual port is reported before
    // the real one.
    hub->Detach(1);
    Run(0.04);
    EXPECT_THAT(Heard(), ElementsAre("MessageHubAttachedIODetached portID=16 eventType=0",
                                     "MessageHubAttachedIODetached portID=1 eventType=0"));
}

TEST_F(SimulatedHubs, KeepWhatIsWrittenToLightsAndTakeTimeForSounds) {
    Connect(DeviceType::Hub65);
    hub->Attach(1, IOType::VQIOTypeSoundPlayer);
    Run(0.04);
    Heard();
    Command(50, Sub::DIRECT_MODE_WRITE, {1, 255, 0, 127});
    Run(0.04);
    // The first byte of the payload chooses the mode and is not kept with the values.
    EXPECT_EQ(hub->At(50).Written(1), (Bytes{255, 0, 127}));
    EXPECT_THAT(Feedback(50), ElementsAre(0x0A));
    // The sound is still playing after one second and over after two, unlike the light, which
    // completes at once.
    Command(1, Sub::DIRECT_MODE_WRITE, {1, 7});
    Run(1);
    EXPECT_THAT(Feedback(1), ElementsAre(0x01));
    Run(1);
    EXPECT_THAT(Feedback(1), ElementsAre(0x0A));

    // Values are reported as they were written, also if they have more than one byte.
    hub->Attach(1, IOType::VQIOTypeORRINFriendship);
    Ask(MessagePortInputFormatSetupSingle{.portID = 1, .mode = 0, .deltaInterval = 1, .notificationEnabled = true});
    // The leading zero chooses the mode. As 16-bit values with the low byte first, -1 becomes
    // FF-FF and 300, which is 0x012C, becomes 2C-01.
    Command(1, Sub::DIRECT_MODE_WRITE, Bytes::Of('\0', std::int16_t(-1), std::int16_t(300)));
    Run(0.04);
    EXPECT_THAT(Heard(), Contains("MessagePortValueSingle portID=1 rawInputValue=FF-FF-2C-01"));
}

TEST_F(SimulatedHubs, AnnounceThatTheySwitchOffAndDisappear) {
    Connect(DeviceType::Hub128);
    EXPECT_THAT(Ask(MessageHubAction{.action = HubAction::SWITCH_OFF}),
                ElementsAre("MessageHubAction action=WILL_SWITCH_OFF"));
    Run(1);
    EXPECT_EQ(device->Connectivity(), Ble::DeviceConnectionState::Disconnected);
    // The link is gone within a second, but the bridge gets 35 seconds to drop the silent device
    // from its list. Pressing the button switches the hub on and brings it back.
    Run(35);
    EXPECT_THAT(bridge->Devices(), IsEmpty());
    hub->PressButton(true);
    Run(1);
    EXPECT_THAT(bridge->Devices(), SizeIs(1));
}

TEST_F(SimulatedHubs, TakeFirmwareInTheirBootloader) {
    EXPECT_THAT(BootModeGuard(), SizeIs(9));
    Connect(DeviceType::Hub64);
    // Boot mode needs the exact guard bytes; other bytes are refused and the hub stays as it is.
    EXPECT_THAT(Ask(MessageFirmwareBootMode{.rawInputValues = {'o', 'p', 'e', 'n'}}),
                ElementsAre(HasSubstr("commandID=16 errorType=INVALID_USE")));
    EXPECT_THAT(Ask(MessageFirmwareBootMode{.rawInputValues = BootModeGuard()}),
                ElementsAre("MessageHubAction action=WILL_GO_INTO_BOOT_MODE"));
    Run(3);

    // While the hub runs its bootloader, the app sees it as another device.
    using namespace Ble::Constants::HUBKIT;
    ASSERT_THAT(bridge->Devices(), SizeIs(1));
    ASSERT_NE(bridge->Devices().front(), device);
    // Later packets must go to the new device. Send and Ask are of no use here, since they address
    // the normal service.
    device = bridge->Devices().front();
    EXPECT_EQ(device->ServiceGuid(), Ble::Guid::Parse(V3_BOOTLOADER_SERVICE));
    std::vector<std::string> answers;
    connections.push_back(device->PacketReceived.Connect(
        [&](const Ble::PacketReceivedEventArgs& args) { answers.push_back(Ble::ToText(args.Data)); }));
    device->Connect();
    Run(1);
    // The 0x44 packet announces 3 bytes in total. The two 0x22 packets bring 2 bytes and 1 byte,
    // the second at an address 2 higher than the first, and the last answer counts 3 again.
    for (Ble::Bytes packet : std::initializer_list<Ble::Bytes>{{0x55},
                                                               {0x11},
                                                               {0x44, 3, 0, 0, 0},
                                                               {0x22, 7, 0, 0x50, 0, 8, 0x0F, 0xF0},
                                                               {0x22, 6, 2, 0x50, 0, 8, 0x01},
                                                               {0x33}})
        device->SendPacket(V3_BOOTLOADER_SERVICE, V3_BOOTLOADER_CHARACTERISTIC, packet, 0, Ble::SendFlags::None, -1);
    Run(3);
    // Six packets bring four answers: the first 0x22 packet and the final 0x33 get none. After
    // 0x33 the hub returns with its normal service.
    EXPECT_THAT(answers,
                ElementsAre("55-00-00-00-10-00-50-00-08-FF-FF-05-08-40", "11-00", "44-00", "22-01-03-00-00-00"));
    ASSERT_THAT(bridge->Devices(), SizeIs(1));
    EXPECT_EQ(bridge->Devices().front()->ServiceGuid(), Ble::Guid::Parse(V3_SERVICE));
}

TEST_F(SimulatedHubs, FailWhenATestWantsIt) {
    Connect(DeviceType::Hub64);
    auto question = MessagePortInformationRequest{.information = PortInformationType::MODE_INFO};
    // Half a second is longer than the 60 ms that Ask waits, so the answer is missing at first and
    // comes during the next Run. Returning nullopt instead suppresses the answer for good.
    hub->delay = [](const VoxaMessage&) { return std::optional(0.5); };
    EXPECT_THAT(Ask(question), IsEmpty());
    Run(0.5);
    EXPECT_THAT(Heard(), SizeIs(1));
    hub->delay = [](const VoxaMessage&) { return std::nullopt; };
    Ask(question);
    Run(10);
    EXPECT_THAT(Heard(), IsEmpty());
    hub->delay = nullptr;

    std::vector<int> dropped;
    connections.push_back(device->PacketDropped.Connect([&](auto& args) { dropped.push_back(args.PacketID); }));
    // Only the next packet is lost: number 7 is reported as dropped, and number 8 gets its answer.
    hub->packetsToLose = 1;
    Send(question, 7);
    Send(question, 8);
    Run(0.06);
    EXPECT_THAT(dropped, ElementsAre(7));
    EXPECT_THAT(Heard(), SizeIs(1));

    // A lost link does not switch the hub off, so the device can be seen again within about a
    // second.
    hub->DropLink();
    Run(0.06);
    EXPECT_EQ(device->Connectivity(), Ble::DeviceConnectionState::Disconnected);
    Run(1);
    EXPECT_EQ(device->Visibility(), Ble::DeviceVisibilityState::Visible);
}
