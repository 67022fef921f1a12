/*
 * Checks a service from both ends of a simulated connection: the messages that its methods send to
 * the hub, and the values, input formats and command answers that result from messages of the hub.
 * `Add` attaches a service to a port and starts recording its value updates. Tests then call the
 * service or let it hear messages, and compare `Sent` and `Values`. The last tests cover lifetime:
 * a service without its hub, and callbacks that send commands or destroy the hub.
 */
#include "devicesdk/services/VoxaService.h"

#include "devicesdk/commands/GenericCommands.h"
#include "devicesdk/commands/MotorCommands.h"
#include "tests/devicesdk/Hub.h"

using namespace Voxa;
using testing::ElementsAre;

namespace {

using enum VoxaModeInformationValueFormatType;

// The ranges make conversions easy to predict: a raw value of 50 is 50 percent and 5 in SI units.
VoxaModeInformation Mode(int number, std::uint32_t dataSets, VoxaModeInformationValueFormatType type) {
    return {.Name = "M" + std::to_string(number),
            .Number = number,
            .MinRaw = -100,
            .MaxRaw = 100,
            .MinPct = -100,
            .MaxPct = 100,
            .MinSI = -10,
            .MaxSI = 10,
            .ValueFormatDataSetCount = dataSets,
            .ValueFormatDataSetType = type};
}

class ServiceTest : public HubStage {
protected:
    std::shared_ptr<VoxaService> Add(int port, IOType type, VoxaAttachedIOModeInformation modes = {}) {
        // A test may add several services, but only the first call has to connect.
        if (ble->Connectivity() != Ble::DeviceConnectionState::Connected)
            Connect();
        auto service = MakeService(*hub, {.PortID = port, .Type = type}, std::move(modes));
        hub->AddService(service);
        service->OnValueDataUpdated.Add([this](auto& sender, auto* old, auto& value) {
            values.push_back(std::to_string(sender.ConnectInfo().PortID) + "/" + value.ModeName + " " +
                             (old ? testing::PrintToString(old->RawValues) + " to " : "") +
                             testing::PrintToString(value.RawValues));
        });
        // Discards what was sent while connecting and attaching, so that a test only sees the
        // messages it causes itself.
        Sent();
        return service;
    }
    // Empties the record, so each check covers only the updates since the previous one.
    Texts Values() { return std::exchange(values, {}); }

private:
    Texts values;
};

TEST_F(ServiceTest, GivesValuesInTheUnitsThatTheirMakerMeant) {
    auto sensor = Add(0, IOType::VQIOTypeTiltSensor,
                      {.AttachedIOModeInformation = {Mode(0, 2, VQModeInformationValueFormatType8BIT),
                                                     Mode(1, 1, VQModeInformationValueFormatType16BIT)}});
    auto other = Add(1, IOType::VQIOTypeMotionSensor,
                     {.AttachedIOModeInformation = {Mode(0, 1, VQModeInformationValueFormatTypeFloat)}});
    HearBytes(Ble::Bytes{6, 0, 0x45, 0, 50, 0xCE}); // ignored, because the port's mode is not known yet
    EXPECT_EQ(sensor->ValueForMode(0), nullptr);

    for (auto port : {std::uint8_t{0}, std::uint8_t{1}})
        Hear(MessagePortInputFormatSingle{.portID = port, .deltaInterval = 1, .notificationEnabled = true});
    // One message contains the values of both ports.
    HearBytes(Ble::Bytes{11, 0, 0x45, 0, 50, 0xCE, 1, 0, 0, 0xA0, 0x40});
    // 0xCE is -50 as a signed byte, and the bytes 0, 0, 0xA0, 0x40 are the float 5 in
    // little-endian order. The format of port 0 tells where its two values end and port 1 begins.
    EXPECT_EQ(Values(), (Texts{"0/M0 { 50, -50 }", "1/M0 { 5 }"}));
    EXPECT_THAT(sensor->ValueForMode(0)->PctValues, ElementsAre(50, -50));
    EXPECT_THAT(sensor->ValueForMode(0)->SIValues, ElementsAre(5, -5));
    HearBytes(Ble::Bytes{5, 0, 0x45, 0, 50}); // ignored, because the second value is missing
    // Port 0 gets 1 and 2. Port 7 has no service, so the length of its value is unknown and
    // reading stops there, but the values of port 0 still count.
    HearBytes(Ble::Bytes{8, 0, 0x45, 0, 1, 2, 7, 1});
    EXPECT_EQ(Values(), Texts{"0/M0 { 50, -50 } to { 1, 2 }"});
    EXPECT_EQ(log.Count("WARN Service not found on port 7. Cannot parse the rest of PortValueSingle message."), 1);

    Hear(MessagePortInputFormatSingle{.portID = 0, .mode = 1});
    // Values of the previous mode are gone as soon as the port reports another mode.
    EXPECT_EQ(sensor->ValueForMode(0), nullptr);
    EXPECT_EQ(sensor->InputFormat()->Mode, 1);
    HearBytes(Ble::Bytes{6, 0, 0x45, 0, 0x18, 0xFC});
    EXPECT_EQ(Values(), Texts{"0/M1 { -1000 }"});
    // The raw value -1000 (0xFC18) lies far below `MinRaw`, so the percentage stops at -100.
    EXPECT_THAT(sensor->ValueForMode(1)->PctValues, ElementsAre(-100));
}

TEST_F(ServiceTest, AsksForAnotherModeAsItWasAskedBefore) {
    auto sensor = Add(0, IOType::VQIOTypeTiltSensor);
    sensor->UpdateCurrentInputFormatWithNewMode(2);
    // The port has not reported a format yet, so the request uses interval 1 with notifications
    // on.
    EXPECT_EQ(Sent(), Texts{"41-00-02-01-00-00-00-01"});
    Hear(MessagePortInputFormatSingle{.portID = 0, .mode = 2, .deltaInterval = 0xFFFFFFFE});
    sensor->UpdateCurrentInputFormatWithNewMode(1);
    // The interval and the disabled notifications come from the format that the port reported
    // last. Only the mode changes.
    EXPECT_EQ(Sent(), Texts{"41-00-01-FE-FF-FF-FF-00"});
    EXPECT_THROW(sensor->UpdateCurrentInputFormatWithNewMode(-1), std::invalid_argument);
    EXPECT_THROW(sensor->UpdateInputFormat({.DeltaInterval = -1}), std::invalid_argument);
    EXPECT_EQ(Sent(), Texts{});
}

TEST_F(ServiceTest, CombinesModes) {
    VoxaAttachedIOModeInformation modes{
        .AllowedModeCombinations = {{0, 1}, {0, 2}},
        .AllowedModeCombinationMasks = {3, 5},
        .AttachedIOModeInformation = {Mode(0, 2, VQModeInformationValueFormatType8BIT), Mode(1, 1, {}),
                                      Mode(2, 1, VQModeInformationValueFormatType16BIT)}};
    auto motor = Add(2, IOType::VQIOTypeMotorWithTacho, modes);
    motor->AddCombinedMode(2, 1);
    motor->AddCombinedMode(0, 5);
    motor->ActivateCombinedModes();
    // There is one "41" message for each data set, so mode 0 appears twice. In
    // "42-02-01-01-00-20-01", the second 01 is the index of mask 5, and each byte after it holds a
    // mode and a data set: 00, 20 and 01. Value messages follow this order.
    EXPECT_EQ(Sent(), (Texts{"42-02-02", "41-02-00-05-00-00-00-01", "41-02-02-01-00-00-00-01",
                             "41-02-00-05-00-00-00-01", "42-02-01-01-00-20-01", "42-02-03"}));
    Hear(MessagePortInputFormatCombined{.portID = 2, .combinedControlByte = 0x11, .dataSetPointer = 7});
    EXPECT_EQ(motor->InputFormatCombined()->CombinationIndex, 1);

    // The first message contains all three values, the next message only the second value of mode 0.
    HearBytes(Ble::Bytes{10, 0, 0x46, 2, 0, 7, 1, 0x10, 0, 2});
    // Bit 2 selects the third entry, data set 1 of mode 0. The update keeps the 1 that is already
    // known for data set 0.
    HearBytes(Ble::Bytes{7, 0, 0x46, 2, 0, 4, 9});
    EXPECT_EQ(Values(), (Texts{"2/M0 { 1, 2 }", "2/M2 { 16 }", "2/M0 { 1, 2 } to { 1, 9 }"}));
    // The first message announces three values but contains a single byte. The second selects a
    // fourth entry, which this combination does not have. Neither may change a value, not even in
    // part.
    for (auto& damaged : {Ble::Bytes{7, 0, 0x46, 2, 0, 7, 1}, Ble::Bytes{7, 0, 0x46, 2, 0, 8, 1}})
        HearBytes(damaged);
    EXPECT_EQ(Values(), Texts{});
    HearBytes(Ble::Bytes{8, 0, 0x46, 2, 0, 4, 8, 1}); // the last byte is one too many, so it is ignored
    EXPECT_EQ(Values(), Texts{"2/M0 { 1, 9 } to { 1, 8 }"});
    EXPECT_EQ(log.Count("ERROR Invalid PortValueCombined data on port 2: Extra data in PortValueCombined message: 1 "
                        "bytes on data: 08-01 bitmask=1024"),
              1);

    // Selecting a single mode ends the combination.
    motor->UpdateCurrentInputFormatWithNewMode(0);
    EXPECT_EQ(Sent(), (Texts{"42-02-06", "41-02-00-01-00-00-00-01"}));
    Hear(MessagePortInputFormatSingle{.portID = 2});
    EXPECT_EQ(motor->InputFormatCombined(), nullptr);
    motor->AddCombinedMode(1, 1);
    motor->AddCombinedMode(2, 1);
    // Together they would need mask 6, which neither 3 nor 5 covers, so nothing is sent.
    motor->ActivateCombinedModes(); // modes 1 and 2 cannot be combined
    EXPECT_EQ(Sent(), Texts{});
}

TEST_F(ServiceTest, CombinesNoMoreThanAPortCanReport) {
    auto sensor = Add(0, IOType::VQIOTypeTiltSensor,
                      {.AllowedModeCombinationMasks = {0xFFFF},
                       .AttachedIOModeInformation = {Mode(1, 3, VQModeInformationValueFormatType8BIT),
                                                     Mode(2, 14, VQModeInformationValueFormatType8BIT),
                                                     Mode(16, 1, VQModeInformationValueFormatType8BIT)}});
    for (int mode : {1, 16, 7, 1, 2}) // ignores 16 (too high), 7 (does not exist) and the second 1
        sensor->AddCombinedMode(mode, 1);
    sensor->ActivateCombinedModes();
    auto sent = Sent();
    // One message to begin, one for each of 16 data sets, and two to finish. Modes 1 and 2 have 17
    // data sets together, so the last one of mode 2 (2D) is left out.
    ASSERT_EQ(sent.size(), 19u);
    EXPECT_EQ(sent[17], "42-00-01-00-20-10-11-12-21-22-23-24-25-26-27-28-29-2A-2B-2C");
}

TEST_F(ServiceTest, OutlivesItsHub) {
    auto motor = Add(0, IOType::VQIOTypeMotor);
    hub->Unsubscribe();
    hub.reset();
    motor->UpdateCurrentInputFormatWithNewMode(1);
    motor->SendReadValueRequest();
    motor->AddCombinedMode(0, 1);
    motor->ActivateCombinedModes();
    std::vector<bool> done;
    motor->SendCommand(VoxaMotor::BrakeCommand(), [&](bool isCompleted) { done.push_back(isCompleted); });
    // Even without a hub the callback must run, or the caller would wait forever.
    EXPECT_THAT(done, ElementsAre(false));
    EXPECT_EQ(Sent(), Texts{});
}

TEST_F(ServiceTest, CompletesEachCommandOnce) {
    auto motor = Add(0, IOType::VQIOTypeMotor);
    std::string done;
    auto tell = [&](std::string name) {
        return [&done, name](bool isCompleted) { done += name + (isCompleted ? '+' : '-'); };
    };
    VoxaMotor::SetPowerCommand run;
    run.Power = 50;
    motor->SendCommand(run, tell("a"));
    EXPECT_EQ(Sent(), Texts{"81-00-11-51-00-32"});
    Hear(MessagePortOutputCommandFeedback{.portID = 0, .feedback = 0x01});
    EXPECT_EQ(done, "");
    // One message contains invalid feedback for port 1 and valid feedback for port 0. The command on port 0 must still
    // be completed.
    auto other = Add(1, IOType::VQIOTypeMotor);
    Hear(MessagePortOutputCommandFeedback{.portID = 1, .feedback = 0x02, .optionalFeedback = {0, 0x0A, 1}});
    EXPECT_EQ(done, "a+");

    run.RequestFeedback = false;
    motor->SendCommand(run, tell("b"));
    // Without a request for feedback, the command counts as completed as soon as it is sent.
    EXPECT_EQ(done, "a+b+");
    Hear(MessagePortOutputCommandFeedback{.portID = 0, .feedback = 0x0A});

    run.RequestFeedback = true;
    done.clear();
    motor->SendCommand(run, tell("c"));
    motor->SendCommand(run, tell("d"));
    run.ExecuteImmediately = false;
    motor->SendCommand(run, tell("e")); // the port has no room for a third command
    EXPECT_EQ(done, "e-");
    // Command e was refused before it became a packet, so the last packet is that of command d.
    ble->Drop(ble->packets.back().id);
    EXPECT_EQ(done, "e-d-");
    // When the hub disconnects, waiting commands fail. So does a command that is sent from their callbacks.
    motor->SendCommand(VoxaMotor::BrakeCommand(), [&](bool) { motor->SendCommand(run, tell("f")); });
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    // The callback of the brake command adds no letter of its own. Command f, which it sends
    // during the disconnection, fails too instead of waiting.
    EXPECT_EQ(done, "e-d-c-f-");
    EXPECT_EQ(motor->State(), ServiceState::Disconnected);
}

TEST_F(ServiceTest, ACompletionMayEndEverything) {
    auto motor = Add(0, IOType::VQIOTypeMotor);
    int ended = 0;
    motor->SendCommand(VoxaMotor::BrakeCommand(), [&](bool) {
        ++ended;
        hub->Unsubscribe();
        hub.reset();
        motor.reset();
    });
    // This callback must still run although the first one has already destroyed the hub and
    // released the motor.
    motor->SendCommand(VoxaMotor::BrakeCommand(), [&](bool) { ++ended; });
    Hear(MessageHubAttachedIODetached{.portID = 0});
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(hub, nullptr);
}

TEST_F(ServiceTest, KindsDifferInNamesAndFirstQuestions) {
    Connect();
    Sent();
    struct {
        IOType type;
        std::string name;
        Texts sent;
    } cases[]{
        {IOType::VQIOTypeGlintSensor, "Glint Sensor", {}},
        {IOType::VQIOTypeGantrixTemperatureSensor, "Gantrix Temperatur Sensor", {}},
        {IOType::VQIOTypeQwibColorSensor, "Undefined", {}},
        {IOType::VQIOTypeZundraVM, "ZundraVM", {"41-05-00-01-00-00-00-01", "41-05-02-01-00-00-00-01"}},
    };
    for (auto& [type, name, sent] : cases) {
        // The service is gone after this line, so the messages checked next were sent while it was
        // being made.
        EXPECT_EQ(MakeService(*hub, {.PortID = 5, .Type = type}, {})->ServiceName(), name);
        EXPECT_EQ(Sent(), sent);
    }
    EXPECT_EQ(MakeService(*hub, {.Type = IOType::VQIOTypeGlintSensor}, {})->DefaultInputFormat().Mode, 8);
}

} // namespace
