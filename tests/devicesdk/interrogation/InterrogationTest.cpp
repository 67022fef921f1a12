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
    void AnswerForTheHub() {
        for (int alert = 1; alert <= 4; ++alert)
            Hear(MessageHubAlert{
                .alert = static_cast<HubAlert>(alert), .operation = HubAlertOperation::UPDATE, .payload = {0}});
        using enum HubProperty;
        for (auto property : {HARDWARE_VERSION, FIRMWARE_VERSION, RADIO_FIRMWARE_VERSION, MANUFACTURER_NAME,
                              BATTERY_TYPE, WIRELESS_PROTOCOL_VERSION, PRIMARY_MAC_ADDRESS})
            Hear(MessageHubProperty{
                .property = property, .operation = HubPropertyOperation::UPDATE, .payload = {0, 0, 0, 0x10}});
    }
    void Attach(int port, Protocol::IOType type = Protocol::IOType::IO_TYPE_MOTION_SENSOR) {
        Hear(MessageHubAttachedIOAttached{.portID = static_cast<std::uint8_t>(port),
                                          .ioType = type,
                                          .hardwareRevision = {1, 0, 0, 0},
                                          .firmwareRevision = {2, 0, 0, 0}});
    }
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
    std::string CacheFile() {
        return Engine::ReadFile(folder / "cache/VoxaDeviceSDK/Services/35-2.0.00.0000-1.0.00.0000").value_or("");
    }
};

TEST_F(InterrogationTest, AsksEachKindOfHubForWhatItHas) {
    Connect(Hub66);
    auto sent = Sent();
    // It knows two alerts only.
    EXPECT_THAT(std::vector(sent.begin(), sent.begin() + 4),
                ElementsAre("03-01-01", "03-01-03", "03-03-01", "03-03-03"));
    EXPECT_EQ(sent.size(), 4u + 7 + 2 * 4);
}

TEST_F(InterrogationTest, EndsWhenNothingNewComes) {
    Connect();
    AnswerForTheHub();
    EXPECT_EQ(hub->DeviceInfo().HardwareRevision, (VoxaRevision{1, 0, 0, 0}));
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
    Frames(20, 0.1);
    Hear(MessagePortModeInformationName{.portID = 1});
    Frames(20, 0.1);
    Hear(MessagePortModeInformationPct{.portID = 1});
    Frames(20, 0.1);
    EXPECT_EQ(hub->State(), DeviceState::Interrogating);
    AnswerForTheMode(0);
    EXPECT_EQ(hub->State(), DeviceState::InterrogationFinished);
    EXPECT_NE(hub->FindService(1), nullptr);
}

TEST_F(InterrogationTest, GivesUpOnAHubThatDoesNotAnswer) {
    Connect();
    Told();
    Sent();
    Frames(29, 0.1);
    EXPECT_THAT(Told(), IsEmpty());
    Frames(2, 0.1);
    EXPECT_EQ(log.Count("WARN Interrogation aborted: Hub alerts missing at global timeout"), 1);
    EXPECT_EQ(Told(), Texts{"InterrogationFailed"});
    EXPECT_EQ(Sent(), Texts{"02-02"});
    EXPECT_THAT(ble->requests, ElementsAre("disconnect"));
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told(), (Texts{"DisconnectedAdvertising", "Closed"}));

    // Unless that does not matter.
    host.config.IgnoreFailedInterrogationEvents = true;
    ble->Become(Ble::DeviceConnectionState::Connected);
    Frames(31, 0.1);
    EXPECT_EQ(hub->State(), DeviceState::InterrogationFinished);
}

TEST_F(InterrogationTest, StopsWithTheConnection) {
    Connect();
    Attach(1);
    ble->Become(Ble::DeviceConnectionState::Disconnected);
    EXPECT_EQ(Told(), (Texts{"DisconnectedAdvertising", "Interrogating", "DisconnectedAdvertising", "ConnectionLost"}));
    Frames(100, 0.1);
    AnswerForTheHub(); // late
    EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(InterrogationTest, AsksAboutEachKindOfThingOnlyOnce) {
    Connect();
    Sent();
    Attach(1);
    EXPECT_EQ(Sent(), Texts{"21-01-01"});
    Hear(MessagePortInformationModeInfo{
        .portID = 1, .capabilities = 0x07, .modeCount = 2, .inputModes = 3, .outputModes = 2});
    EXPECT_EQ(Sent().size(), 1u + 2 * 7);
    AnswerForTheMode(1, "A:B");
    AnswerForTheMode(7); // that nobody asked for
    Hear(MessagePortInformationAllowedCombinations{.portID = 1, .allowedCombinations = {3, 0}});
    EXPECT_EQ(hub->FindService(1), nullptr);
    AnswerForTheMode(0);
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

    // The same on another port, then after a new connection: nothing is asked, and it is there at once.
    Hear(MessageHubAttachedIODetached{.portID = 1});
    EXPECT_EQ(hub->FindService(1), nullptr);
    Sent();
    Attach(1);
    expect();
    EXPECT_EQ(Sent(), Texts{});

    // A damaged file costs the questions that it no longer answers.
    auto path = folder / "cache/VoxaDeviceSDK/Services/35-2.0.00.0000-1.0.00.0000";
    auto damaged = file;
    damaged.replace(damaged.find("0/SYMBOL:cm"), 11, "x/SYMBOL:\r\n");
    damaged.replace(damaged.find("AwA="), 4, "****");
    Engine::ReplaceFile(path, damaged);
    Attach(1);
    EXPECT_EQ(Sent(), (Texts{"21-01-02", "22-01-00-04"}));
    Hear(MessagePortInformationAllowedCombinations{.portID = 1, .allowedCombinations = {3, 0}});
    Hear(MessagePortModeInformationSymbol{.portID = 1, .symbol = "cm"});
    expect();
    EXPECT_NE(CacheFile(), damaged);

    ServiceInfoCache::ClearCache();
    EXPECT_EQ(CacheFile(), "");
    ServiceInfoCache::ClearCache();
}

TEST_F(InterrogationTest, IgnoresNonsenseAboutPorts) {
    Connect();
    Attach(1);
    Hear(MessagePortInformationModeInfo{.portID = 1, .modeCount = 1});
    Hear(MessagePortInformationModeInfo{.portID = 1, .modeCount = 200}); // it was answered already
    Hear(MessagePortInformationAllowedCombinations{.portID = 1, .allowedCombinations = {1}});
    Hear(MessagePortModeInformationName{.portID = 2});
    AnswerForTheMode(0);
    EXPECT_THAT(hub->FindService(1)->ModeInformation().AttachedIOModeInformation, testing::SizeIs(1));
    Attach(2, Protocol::IOType::IO_TYPE_LIGHT);
    Hear(MessagePortInformationModeInfo{.portID = 2});
    EXPECT_EQ(hub->FindService(2)->ModeInformation().ModeCount, 0);
}

TEST(CheckList, IsCompleteOnlyAfterAllWasAsked) {
    std::string told;
    CheckList<int> list([&] { told += '.'; }, [&] { told += '!'; });
    list.Suspend();
    list.MarkAsPending(1);
    list.MarkAsPending(2);
    EXPECT_THROW(list.MarkAsPending(2), std::logic_error);
    list.CheckOff(1);
    list.CheckOff(2);
    list.CheckOff(3);
    list.Resume();
    EXPECT_EQ(told, "..!");
}

} // namespace
