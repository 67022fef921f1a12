/*
 * Checks the interrogation, in which the app asks a newly connected hub for its alerts, its
 * properties and what is attached to its ports, before the hub counts as ready. The tests answer
 * for the hub, completely or in part, and run frames to let timeouts pass. An interrogation ends
 * as finished or failed, or it stops with the connection. A service appears at a port only when
 * all its values are known. These values are also kept in cache files, which spare the requests
 * the next time. The check list that keeps track of open questions is also tested on its own.
 */
#include "devicesdk/interrogation/CheckList.h"
#include "devicesdk/interrogation/ServiceInfoCache.h"
#include "devicesdk/services/VoxaService.h"
#include "tests/devicesdk/Hub.h"

using namespace Voxa;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class InterrogationTest : public HubStage {
protected:
    void TellAlerts() {
        for (int alert = 1; alert <= 4; ++alert)
            Hear(MessageHubAlert{
                .alert = static_cast<HubAlert>(alert), .operation = HubAlertOperation::UPDATE, .payload = {0}});
    }
    void TellProperties() {
        using enum HubProperty;
        for (auto property : {HARDWARE_VERSION, FIRMWARE_VERSION, RADIO_FIRMWARE_VERSION, MANUFACTURER_NAME,
                              BATTERY_TYPE, WIRELESS_PROTOCOL_VERSION, PRIMARY_MAC_ADDRESS})
            Hear(MessageHubProperty{
                .property = property, .operation = HubPropertyOperation::UPDATE, .payload = {0, 0, 0, 0x10}});
    }
    void AnswerForTheHub() {
        TellAlerts();
        TellProperties();
    }
    void Attach(int port, Protocol::IOType type = Protocol::IOType::IO_TYPE_MOTION_SENSOR) {
        Hear(MessageHubAttachedIOAttached{.portID = static_cast<std::uint8_t>(port),
                                          .ioType = type,
                                          .hardwareRevision = {1, 0, 0, 0},
                                          .firmwareRevision = {2, 0, 0, 0}});
    }
    // Sends the seven values that the app requests for a mode of port 1. If one of them is left
    // out, the mode stays incomplete.
    void AnswerForTheMode(int mode, std::string name = "DETECT") {
        std::uint8_t port = 1, number = static_cast<std::uint8_t>(mode);
        Hear(MessagePortModeInformationName{.portID = port, .mode = number, .name = std::move(name)});
        Hear(MessagePortModeInformationRaw{.portID = port, .mode = number, .minRaw = -12.5f, .maxRaw = 10});
        Hear(MessagePortModeInformationPct{.portID = port, .mode = number, .maxPct = 100});
        Hear(MessagePortModeInformationSI{.portID = port, .mode = number, .maxSI = 10});
        Hear(MessagePortModeInformationSymbol{.portID = port, .mode = number, .symbol = "cm"});
        Hear(MessagePortModeInformationMapping{.portID = port, .mode = number, .mappingInput = 8});
        Hear(MessagePortModeInformationValueFormat{
            .portID = port, .mode = number, .valueFormatCount = 1, .valueFormatFigures = 3});
    }
    // The file name ends with the firmware revision 2.0 and the hardware revision 1.0 that
    // `Attach` reports. A missing file gives an empty text.
    std::string CacheFile() {
        return Engine::ReadFileIfThere(folder / "cache/VoxaDeviceSDK/Services/35-2.0.00.0000-1.0.00.0000").value_or("");
    }
};

TEST_F(InterrogationTest, AsksEachKindOfHubForWhatItHas) {
    // This type of hub supports only two of the four alerts, so the app must not request the others.
    Connect(Hub66);
    // The second byte is the alert or the property. For an alert, 01 turns updates on and 03 asks
    // for the value, while for a property these are 02 and 05. Seven properties are only asked for
    // once, and the last four also get updates.
    EXPECT_THAT(Sent(),
                ElementsAre("03-01-01", "03-01-03", "03-03-01", "03-03-03",                                     //
                            "01-04-05", "01-03-05", "01-09-05", "01-08-05", "01-07-05", "01-0A-05", "01-0D-05", //
                            "01-02-02", "01-02-05", "01-05-02", "01-05-05", "01-06-02", "01-06-05", "01-01-02",
                            "01-01-05"));
}

TEST_F(InterrogationTest, EndsWhenNothingNewComes) {
    Connect();
    AnswerForTheHub();
    EXPECT_EQ(hub->DeviceInfo().HardwareRevision, (VoxaRevision{1, 0, 0, 0}));
    // The hub has answered everything, but something might still be attached. The app therefore
    // waits for about 2.5 seconds of silence: 2.4 are too short, and 2.6 are enough.
    Frames(24, 0.1);
    EXPECT_EQ(hub->State(), DeviceState::Interrogating);
    Frames(2, 0.1);
    EXPECT_EQ(hub->State(), DeviceState::InterrogationFinished);
}

TEST_F(InterrogationTest, WaitsAsLongAsAnswersCome) {
    Connect();
    AnswerForTheHub();
    Attach(1);
    Hear(MessagePortInformationModeInfo{.portID = 1, .modeCount = 1});
    // Each pause of 2 seconds is shorter than the 2.5 seconds of silence that end an
    // interrogation, and each answer starts that time anew. So the hub is still being interrogated
    // after 6 seconds.
    Frames(20, 0.1);
    Hear(MessagePortModeInformationName{.portID = 1});
    Frames(20, 0.1);
    Hear(MessagePortModeInformationPct{.portID = 1});
    Frames(20, 0.1);
    EXPECT_EQ(hub->State(), DeviceState::Interrogating);
    AnswerForTheMode(0);
    // With the last missing value, the interrogation finishes at once, without waiting for
    // silence.
    EXPECT_EQ(hub->State(), DeviceState::InterrogationFinished);
    EXPECT_NE(hub->FindService(1), nullptr);
}

TEST_F(InterrogationTest, HasPatienceWithASlowHub) {
    using enum HubProperty;
    Connect();
    // The five pauses of 0.8 seconds add up to 4 seconds. A silent hub would have been given up
    // after about 3, but each new answer shows that this one is only slow.
    for (auto property :
         {HARDWARE_VERSION, FIRMWARE_VERSION, RADIO_FIRMWARE_VERSION, MANUFACTURER_NAME, BATTERY_TYPE}) {
        Frames(8, 0.1);
        Hear(MessageHubProperty{
            .property = property, .operation = HubPropertyOperation::UPDATE, .payload = {0, 0, 0, 0x10}});
    }
    EXPECT_EQ(hub->State(), DeviceState::Interrogating);
    AnswerForTheHub();
    EXPECT_EQ(hub->State(), DeviceState::InterrogationFinished);
}

TEST_F(InterrogationTest, GivesUpOnAHubThatDoesNotAnswer) {
    Connect();
    Told();
    Sent();
    // The limit for a silent hub lies at about 3 seconds: nothing happens in the first 2.9, and
    // after 3.1 the interrogation has failed.
    Frames(29, 0.1);
    EXPECT_THAT(Told(), IsEmpty());
    Frames(2, 0.1);
    EXPECT_EQ(log.Count("WARN Interrogation aborted: Hub alerts missing at global timeout"), 1);
    EXPECT_EQ(Told(), Texts{"InterrogationFailed"});
    // The app sends the hub a message and also requests the disconnection from the Bluetooth
    // layer. The state changes again only when that layer reports it.
    EXPECT_EQ(Sent(), Texts{"02-02"});
    EXPECT_THAT(ble->requests, ElementsAre("disconnect"));
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told(), (Texts{"DisconnectedAdvertising", "Closed"}));

    // With this setting, the hub is used even if its interrogation has failed.
    host.config.IgnoreFailedInterrogationEvents = true;
    ble->Become(Ble::DeviceConnectionState::Connected);
    Frames(31, 0.1);
    EXPECT_EQ(hub->State(), DeviceState::InterrogationFinished);
}

TEST_F(InterrogationTest, TellsWhatIsMissing) {
    // Each case leaves out other answers. `reason` is the start of the warning in the log, and
    // `missing` is the exact list that follows it as a debug record, with its line breaks.
    struct Case {
        const char* reason;
        std::function<void()> answer;
        const char* missing;
    };
    for (auto& [reason, answer, missing] : {
             Case{"Hub alerts missing at global timeout",
                  [&] {
                      // With this behaviour set, the answers about alerts do not count, so all
                      // four are listed as missing although they have arrived. It is removed again
                      // for the later cases.
                      hub->SetDeviceBehaviours({BehaviourType::InterrogationFailure});
                      AnswerForTheHub();
                      hub->SetDeviceBehaviours({});
                  },
                  "Missing: {\n- HIGH_CURRENT\n- HIGH_POWER_USE\n- LOW_VOLTAGE\n- LOW_SIGNAL_STRENGTH\n}\n\n"},
             Case{"Hub properties missing at global timeout",
                  [&] {
                      TellAlerts();
                      // Even an answer without a payload counts, so `BATTERY_TYPE` is not in the
                      // list of missing properties.
                      Hear(MessageHubProperty{.property = HubProperty::BATTERY_TYPE,
                                              .operation = HubPropertyOperation::UPDATE});
                  },
                  "\nMissing: {\n- HARDWARE_VERSION\n- FIRMWARE_VERSION\n- RADIO_FIRMWARE_VERSION\n- "
                  "MANUFACTURER_NAME\n- WIRELESS_PROTOCOL_VERSION\n- PRIMARY_MAC_ADDRESS\n}\n"},
             Case{"Idle timeout.",
                  [&] {
                      AnswerForTheHub();
                      Attach(1);
                      // The capability 4 makes the app ask for the allowed mode combinations,
                      // which are never answered here. Mode 0 gets all its values, mode 1 only its
                      // name, so its other six are missing. Port 2 does not even get its mode
                      // information.
                      Hear(MessagePortInformationModeInfo{.portID = 1, .capabilities = 4, .modeCount = 2});
                      AnswerForTheMode(0);
                      Hear(MessagePortModeInformationName{.portID = 1, .mode = 1});
                      Attach(2);
                  },
                  "\n\nMissing: {\n- 1 [Missing: {\n- PI:ALLOWED_MODE_COMBINATIONS\n- PMI:1 [Missing: {\n- RAW\n- "
                  "PCT\n- SI\n- SYMBOL\n- MAPPING\n- VALUE_FORMAT\n} ]\n} ]\n- 2 [Missing: {\n- PI:MODE_INFO\n} "
                  "]\n}"},
         }) {
        SCOPED_TRACE(reason);
        Connect();
        Frames(10, 0.1);
        answer();
        // Long enough for both the limit on silence and the limit on the whole interrogation.
        Frames(50, 0.1);
        EXPECT_EQ(log.Count(std::string("WARN Interrogation aborted: ") + reason), 1);
        EXPECT_EQ(log.Count(std::string("DEBUG Missing in interrogation: ") + missing), 1);
        // Ends this connection, so that the next case starts a new interrogation with the same
        // hub.
        ble->Become(Ble::DeviceConnectionState::Disconnected);
    }
}

TEST_F(InterrogationTest, StopsWithTheConnection) {
    Connect();
    Attach(1);
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told(), (Texts{"DisconnectedAdvertising", "Interrogating", "DisconnectedAdvertising", "ConnectionLost"}));
    // Far beyond all the timeouts. None of them may report a failure for a connection that no
    // longer exists.
    Frames(100, 0.1);
    AnswerForTheHub(); // does not change the state, because the connection is lost
    EXPECT_THAT(Told(), IsEmpty());
}

// Event handlers may disconnect or delete the hub during its interrogation.
TEST_F(InterrogationTest, EndsInTheMiddleOfItsOwnCalls) {
    using Action = std::function<void()>;
    // Each entry connects an action to a different event of the interrogation. The handler holds
    // its own copy of the action, because the parameter is gone when the event comes.
    std::function<Engine::Connection(Action)> moments[]{
        [&](Action action) { return hub->OnDeviceInfoUpdated.Connect([=](auto&&...) { action(); }); },
        [&](Action action) { return hub->OnServiceConnectionChanged.Connect([=](auto&&...) { action(); }); },
        [&](Action action) {
            return hub->OnDeviceStateUpdated.Connect([=](auto&&, auto, auto state) {
                if (state == DeviceState::InterrogationFinished || state == DeviceState::InterrogationFailed)
                    action();
            });
        }};
    // Tries 2 * 2 * 3 = 12 combinations. Without the answers about alerts, the interrogation runs
    // into its timeout. `forgotten` means that the handler also releases the device object.
    for (bool answers : {true, false})
        for (bool forgotten : {false, true})
            for (auto& moment : moments) {
                SCOPED_TRACE(testing::Message()
                             << &moment - moments << (answers ? "" : " mute") << (forgotten ? " forgotten" : ""));
                // Does not keep the device alive, so it can show afterwards whether the object was
                // freed.
                std::weak_ptr<VoxaDevice> old = hub;
                Connect();
                {
                    // Ends with this block, so the handler is gone before the next hub is made.
                    auto connection = moment([&] {
                        ble->Become(Ble::DeviceConnectionState::Disconnected);
                        // The handler may be called more than once. After the first time the hub
                        // may already be released, and then nothing is left to do.
                        if (!forgotten || !hub)
                            return;
                        hub->Unsubscribe();
                        hub.reset();
                    });
                    TellProperties();
                    if (answers)
                        TellAlerts();
                    Attach(1, Protocol::IOType::IO_TYPE_LIGHT);
                    Hear(MessagePortInformationModeInfo{.portID = 1});
                    Frames(31, 0.1);
                }
                // The device must be gone exactly if the handler released it. The interrogation
                // must not keep it alive, and must not free it while the test still holds it.
                EXPECT_EQ(old.expired(), forgotten);
                if (hub)
                    EXPECT_EQ(hub->State(), DeviceState::DisconnectedAdvertising);
                else
                    MakeHub();
            }
}

TEST_F(InterrogationTest, AsksAboutEachKindOfThingOnlyOnce) {
    Connect();
    Sent();
    Attach(1);
    EXPECT_EQ(Sent(), Texts{"21-01-01"});
    // Each bit stands for a mode: 3 means modes 0 and 1 for input, and 2 means only mode 1 for
    // output.
    Hear(MessagePortInformationModeInfo{
        .portID = 1, .capabilities = 0x07, .modeCount = 2, .inputModes = 3, .outputModes = 2});
    // One request for the allowed combinations and seven for each of the two modes, 15 in all.
    EXPECT_EQ(Sent().size(), 1u + 2 * 7);
    AnswerForTheMode(1, "A:B");
    AnswerForTheMode(7); // ignored, because this sensor only has modes 0 and 1
    // The two bytes form one mask with the low byte first, so a single mask with the value 3 is
    // expected.
    Hear(MessagePortInformationAllowedCombinations{.portID = 1, .allowedCombinations = {3, 0}});
    // Mode 0 has no values yet, so there is no service, although mode 1 and the combinations are
    // complete.
    EXPECT_EQ(hub->FindService(1), nullptr);
    AnswerForTheMode(0);
    // Used three times: after the answers of the hub, after reading the cache, and after repairing
    // a damaged cache. The result must be the same each time.
    auto expect = [&] {
        auto service = hub->FindService(1);
        ASSERT_NE(service, nullptr);
        auto& modes = service->ModeInformation();
        EXPECT_THAT(modes.InputModes, ElementsAre(0, 1));
        EXPECT_THAT(modes.OutputModes, ElementsAre(1));
        EXPECT_THAT(modes.AllowedModeCombinationMasks, ElementsAre(3));
        EXPECT_EQ(service->ModeInformationForModeName("A:B")->Number, 1);
        EXPECT_EQ(service->ModeInformationForModeNo(0)->MinRaw, -12.5f);
    };
    expect();
    auto file = CacheFile();
    EXPECT_THAT(file, testing::StartsWith("CAPABILITIES:7\nMODE_COUNT:2\nINPUT_MODES:3\nOUTPUT_MODES:2\nALLOWED_"
                                          "COMBINATIONS:AwA=\n0/NAME:DETECT\n0/MIN_RAW:-12.5\n"));

    // When the sensor is attached again, its data comes from the cache, so it is ready without any requests.
    Hear(MessageHubAttachedIODetached{.portID = 1});
    EXPECT_EQ(hub->FindService(1), nullptr);
    Sent();
    Attach(1);
    expect();
    EXPECT_EQ(Sent(), Texts{});

    // The pair on port 16 has the same type and revisions as the sensor on port 1. So its data comes from the same
    // cache file, and nothing is requested.
    Hear(MessageHubAttachedIOVirtualAttached{
        .portID = 16, .ioType = Protocol::IOType::IO_TYPE_MOTION_SENSOR, .portA = 7, .portB = 1});
    EXPECT_EQ(Sent(), Texts{});
    ASSERT_NE(hub->FindVirtualService(1, 7), nullptr);
    EXPECT_EQ(hub->FindVirtualService(1, 7)->ConnectInfo().PortID, 16);

    // If the cache file is damaged, only the unreadable values are requested again.
    auto path = folder / "cache/VoxaDeviceSDK/Services/35-2.0.00.0000-1.0.00.0000";
    auto damaged = file;
    // Damages three values in different ways. The symbol of mode 0 gets a key that names no mode,
    // the combinations can no longer be decoded, and 264 is too large for a byte. If it were
    // simply cut off, it would become 264 - 256 = 8 and look correct.
    damaged.replace(damaged.find("0/SYMBOL:cm"), 11, "x/SYMBOL:\r\n");
    damaged.replace(damaged.find("AwA="), 4, "****");
    damaged.replace(damaged.find("1/MAPPING_INPUT:8"), 17, "1/MAPPING_INPUT:264");
    Engine::ReplaceFile(path, damaged);
    Attach(1);
    EXPECT_EQ(Sent(), (Texts{"21-01-02", "22-01-00-04", "22-01-01-05"}));
    Hear(MessagePortInformationAllowedCombinations{.portID = 1, .allowedCombinations = {3, 0}});
    Hear(MessagePortModeInformationSymbol{.portID = 1, .symbol = "cm"});
    Hear(MessagePortModeInformationMapping{.portID = 1, .mode = 1, .mappingInput = 8});
    expect();
    // The new answers have been written back, so the cache file is complete again.
    EXPECT_THAT(CacheFile(), testing::HasSubstr("0/SYMBOL:cm\n"));

    ServiceInfoCache::ClearCache();
    EXPECT_EQ(CacheFile(), "");
    // Clearing a cache that is already empty must not fail.
    ServiceInfoCache::ClearCache();
}

TEST_F(InterrogationTest, IgnoresNonsenseAboutPorts) {
    Connect();
    Attach(1);
    Hear(MessagePortInformationModeInfo{.portID = 1, .modeCount = 1});
    Hear(MessagePortInformationModeInfo{.portID = 1, .modeCount = 200}); // a second response is ignored
    Hear(MessagePortInformationAllowedCombinations{.portID = 1, .allowedCombinations = {1}});
    // Nothing is attached to port 2 yet, so this answer belongs to no open question.
    Hear(MessagePortModeInformationName{.portID = 2});
    AnswerForTheMode(0);
    EXPECT_THAT(hub->FindService(1)->ModeInformation().AttachedIOModeInformation, testing::SizeIs(1));
    Attach(2, Protocol::IOType::IO_TYPE_LIGHT);
    // A device without modes needs no further answers, so its service is there at once.
    Hear(MessagePortInformationModeInfo{.portID = 2});
    EXPECT_EQ(hub->FindService(2)->ModeInformation().ModeCount, 0);
}

TEST_F(InterrogationTest, AsksOnlyOnceAboutAPort) {
    Connect(Hub64);
    Sent();
    Attach(1, Protocol::IOType::IO_TYPE_GANTRIX_COLOR_SENSOR); // ignored, because Hub64 does not support this sensor
    EXPECT_EQ(Sent(), Texts{});
    Attach(1);
    Sent();
    // The first questions about port 1 are still open. A second message about the port is logged
    // as an error and must not start them again.
    Attach(1);
    EXPECT_EQ(Sent(), Texts{});
    EXPECT_THAT(log.records.back(), testing::StartsWith("ERROR Invalid message from device: Already waiting for 1;"));
    Hear(MessagePortInformationModeInfo{.portID = 1});
    EXPECT_NE(hub->FindService(1), nullptr);
    // If the hub attaches something to a port without detaching the old service first, the new one replaces it.
    Attach(1);
    EXPECT_EQ(hub->Services().size(), 1u);
}

TEST(CheckList, IsCompleteOnlyAfterAllWasAsked) {
    std::string told;
    // The first callback runs for each item that is checked off, the second when the list is
    // complete.
    CheckList<int> list([&] { told += '.'; }, [&] { told += '!'; });
    // Without this, a list whose first items are answered quickly would count as complete before
    // the others are added. `Resume` makes up for the completion held back until then.
    list.Suspend();
    list.MarkAsPending(1);
    list.MarkAsPending(2);
    // An item that is still open cannot be added a second time.
    EXPECT_THROW(list.MarkAsPending(2), std::logic_error);
    list.CheckOff(1);
    list.CheckOff(2);
    // The item 3 was never pending, so it adds no dot. The items 1 and 2 give "..", and only
    // `Resume` adds "!".
    list.CheckOff(3);
    list.Resume();
    EXPECT_EQ(told, "..!");
}

} // namespace
