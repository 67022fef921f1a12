#include "devicesdk/protocol/Messages.h"
#include "devicesdk/protocol/ProtocolUtils.h"

#include <gmock/gmock.h>

#include <random>

using namespace Voxa;
using testing::ElementsAre;

namespace {

std::vector<std::uint8_t> Packet(std::string hex) {
    std::erase(hex, ' ');
    return ProtocolUtils::HexstringToByteArray(hex);
}

std::string ErrorOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        return error.what();
    }
    return {};
}

} // namespace

// Checks one packet of each layout in both directions, against bytes that were written by hand.
TEST(Messages, AreTheirBytesInBothDirections) {
    struct Case {
        const char* hex;
        VoxaMessage message;
    };
    const Case cases[] = {
        {"08 00 01 01 01 48 75 62", MessageHubProperty{.property = HubProperty::NAME,
                                                       .operation = HubPropertyOperation::SET,
                                                       .payload = {'H', 'u', 'b'}}},
        {"04 00 02 07", MessageHubAction{.action = HubAction::REBOOT}},
        {"05 00 03 02 04", MessageHubAlert{.alert = HubAlert::HIGH_CURRENT, .operation = HubAlertOperation::UPDATE}},
        {"05 00 04 02 00", MessageHubAttachedIODetached{.portID = 2}},
        {"0F 00 04 01 01 26 00 00 00 00 10 20 00 00 10",
         MessageHubAttachedIOAttached{.portID = 1,
                                      .ioType = Protocol::IOType::IO_TYPE_MOTOR_WITH_TACHO,
                                      .hardwareRevision = {1, 0, 0, 0},
                                      .firmwareRevision = {1, 0, 0, 20}}},
        {"09 00 04 10 02 26 00 00 01",
         MessageHubAttachedIOVirtualAttached{
             .portID = 16, .ioType = Protocol::IOType::IO_TYPE_MOTOR_WITH_TACHO, .portA = 0, .portB = 1}},
        {"05 00 05 81 06", MessageError{.commandID = 0x81, .errorType = ErrorType::INVALID_USE}},
        {"05 00 10 41 42", MessageFirmwareBootMode{.rawInputValues = {'A', 'B'}}},
        {"06 00 61 01 00 01", MessageVirtualPortSetupConnect{.portA = 0, .portB = 1}},
        {"05 00 61 00 10", MessageVirtualPortSetupDisconnect{.portID = 16}},
        {"05 00 21 03 01", MessagePortInformationRequest{.portID = 3, .information = PortInformationType::MODE_INFO}},
        {"06 00 22 03 01 80", MessagePortModeInformationRequest{.portID = 3,
                                                                .mode = 1,
                                                                .information = PortModeInformationType::VALUE_FORMAT}},
        {"0B 00 43 00 01 07 03 06 00 01 00",
         MessagePortInformationModeInfo{
             .portID = 0, .capabilities = 7, .modeCount = 3, .inputModes = 6, .outputModes = 1}},
        {"09 00 43 00 02 03 00 0C 00", MessagePortInformationAllowedCombinations{.allowedCombinations = {3, 0, 12, 0}}},
        {"0B 00 44 01 00 00 50 4F 57 45 52", MessagePortModeInformationName{.portID = 1, .name = "POWER"}},
        {"0E 00 44 01 02 01 00 00 C8 C2 00 00 C8 42",
         MessagePortModeInformationRaw{.portID = 1, .mode = 2, .minRaw = -100, .maxRaw = 100}},
        {"0E 00 44 01 02 02 00 00 C8 C2 00 00 C8 42",
         MessagePortModeInformationPct{.portID = 1, .mode = 2, .minPct = -100, .maxPct = 100}},
        {"0E 00 44 01 02 03 00 00 C8 C2 00 00 C8 42",
         MessagePortModeInformationSI{.portID = 1, .mode = 2, .minSI = -100, .maxSI = 100}},
        {"09 00 44 01 02 04 50 43 54", MessagePortModeInformationSymbol{.portID = 1, .mode = 2, .symbol = "PCT"}},
        {"08 00 44 01 02 05 10 50",
         MessagePortModeInformationMapping{.portID = 1, .mode = 2, .mappingOutput = 0x10, .mappingInput = 0x50}},
        {"0A 00 44 01 00 80 01 02 03 01",
         MessagePortModeInformationValueFormat{.portID = 1,
                                               .valueFormatCount = 1,
                                               .valueFormatType = ModeInformationValueFormatType::TYPE_32BIT,
                                               .valueFormatFigures = 3,
                                               .valueFormatDecimals = 1}},
        {"0A 00 41 02 01 01 00 00 00 01",
         MessagePortInputFormatSetupSingle{.portID = 2, .mode = 1, .deltaInterval = 1, .notificationEnabled = true}},
        {"0A 00 47 02 01 04 03 02 01 00",
         MessagePortInputFormatSingle{.portID = 2, .mode = 1, .deltaInterval = 0x01020304}},
        {"08 00 42 02 01 00 10 20",
         MessagePortInputFormatSetupCombined{.portID = 2,
                                             .subCommand =
                                                 PortInputFormatSetupCombinedSubCommandTypeEnum::SET_MODE_AND_DATA,
                                             .rawInputValue = {0, 0x10, 0x20}}},
        {"07 00 48 02 81 03 00",
         MessagePortInputFormatCombined{.portID = 2, .combinedControlByte = 0x81, .dataSetPointer = 3}},
        {"05 00 45 00 2A", MessagePortValueSingle{.portID = 0, .rawInputValue = {42}}},
        {"08 00 46 00 00 03 01 02",
         MessagePortValueCombined{.portID = 0, .datasetBitmask = 0x0300, .rawInputValues = {1, 2}}},
        {"09 00 81 00 11 07 32 64 00",
         MessagePortOutputCommand{.portID = 0,
                                  .startupAndCompletion = 0x11,
                                  .subCommand = PortOutputCommandSubCommandTypeEnum::START_SPEED,
                                  .payload = {50, 100, 0}}},
        {"07 00 82 00 0A 01 02",
         MessagePortOutputCommandFeedback{.portID = 0, .feedback = 0x0A, .optionalFeedback = {1, 2}}},
    };
    std::set<std::size_t> covered;
    for (auto& [hex, message] : cases) {
        SCOPED_TRACE(hex);
        EXPECT_EQ(Bytes(Packet(hex)), UnparseMessage(message));
        EXPECT_EQ(ToText(ParseMessage(Packet(hex))), ToText(message));
        EXPECT_TRUE(ParseMessage(Packet(hex)) == message);
        covered.insert(message.index());
    }
    EXPECT_EQ(covered.size(), std::variant_size_v<VoxaMessage>);
}

TEST(Messages, AreReadLeniently) {
    // A wrong length byte is ignored. The hub's number may differ from 0.
    EXPECT_EQ(std::get<MessageHubAction>(ParseMessage(Packet("63 07 02 31"))),
              (MessageHubAction{.hubID = 7, .action = HubAction::WILL_DISCONNECT}));
    // Missing bytes of a revision count as 0. A type that has no name in `IOType` keeps its number.
    auto attached = std::get<MessageHubAttachedIOAttached>(ParseMessage(Packet("09 00 04 01 01 FA 00 24 02")));
    EXPECT_EQ(int(attached.ioType), 250);
    EXPECT_EQ(attached.hardwareRevision.RevisionString(), "0.0.00.0224");
    EXPECT_EQ(attached.firmwareRevision.RevisionString(), "0.0.00.0000");
    // Text is ASCII and ends at its first NUL.
    auto name = std::get<MessagePortModeInformationName>(ParseMessage(Packet("0C 00 44 01 00 00 50 C4 57 00 52")));
    EXPECT_EQ(name.name, "P?W");
    // A flag is set if its byte is not 0.
    EXPECT_TRUE(
        std::get<MessagePortInputFormatSetupSingle>(ParseMessage(Packet("0A0041020101000000 7F"))).notificationEnabled);
}

TEST(Messages, SayWhatIsWrongWithAPacket) {
    struct Case {
        const char *hex, *error;
    };
    for (auto [hex, error] : {
             Case{"", "Unable to read beyond the end of the message."},
             Case{"03 00 02", "Unable to read beyond the end of the message."},
             Case{"04 00 02 01 FF", "Extra bytes after message: 1"},
             Case{"06 00 04 02 00 00", "Extra bytes after message: 1"},
             Case{"03 00 99", "Invalid value of msgType: 153"},
             Case{"05 00 04 00 03", "Invalid value of eventType: 3"},
             Case{"05 00 43 00 00", "Invalid value of informationType: VALUE"},
             Case{"06 00 44 00 00 06", "Invalid value of information: 6"},
             Case{"05 00 61 02 00", "Invalid value of subCommand: 2"},
         })
        EXPECT_EQ(ErrorOf([&] { ParseMessage(Packet(hex)); }), error) << hex;
    EXPECT_NE(ErrorOf([&] { ParseMessage(Packet("0F 00 04 01 01 26 00 1A 00 00 00 00 00 00 00")); }), "");
}

// Each packet is either refused with an error, or parsed into a message that can be written again.
TEST(Messages, SurviveAnyPacket) {
    std::mt19937 random(7);
    const std::uint8_t types[] = {1,    2,    3,    4,    5,    0x10, 0x21, 0x22, 0x41, 0x42,
                                  0x43, 0x44, 0x45, 0x46, 0x47, 0x48, 0x61, 0x81, 0x82, 0x99};
    int understood = 0;
    for (int i = 0; i < 20'000; ++i) {
        std::vector<std::uint8_t> packet(random() % 24 + (i % 100 == 0 ? 500 : 0));
        for (auto& byte : packet)
            byte = static_cast<std::uint8_t>(random() % 3 ? random() % 4 : random());
        if (packet.size() > 2)
            packet[2] = types[random() % std::size(types)];
        try {
            auto message = ParseMessage(packet);
            auto again = ParseMessage(UnparseMessage(message));
            ASSERT_EQ(ToText(again), ToText(message)) << ToText(HexDump{packet});
            ++understood;
        } catch (const std::invalid_argument&) {
        }
    }
    EXPECT_GT(understood, 1000);
}

TEST(Messages, ReachTheHandlerOfTheirTypeOrFamily) {
    std::vector<std::string> calls;
    for (const char* hex :
         {"05 00 45 05 2A", "05 00 04 02 00", "05 00 21 03 01", "0A0047020101000000 01", "04 00 02 07"})
        Visit(
            ParseMessage(Packet(hex)),
            [&](const MessagePortValueSingle& value) { calls.push_back("value " + std::to_string(value.portID)); },
            [&](const PortConnectivityRelated auto& io) { calls.push_back("io " + std::to_string(io.portID)); },
            [&](const PortMetadataRelated auto& port) { calls.push_back("port " + std::to_string(port.portID)); },
            [&](const PortDynamicsRelated auto& port) { calls.push_back(std::string(port.ClassName)); });
    EXPECT_THAT(calls, ElementsAre("value 5", "io 2", "port 3", "MessagePortInputFormatSingle"));
}

TEST(Messages, PrintTheirFieldsButNeverTheGuardText) {
    EXPECT_EQ(ToText(ParseMessage(Packet("0F 00 04 01 01 26 00 00 00 00 10 20 00 00 10"))),
              "MessageHubAttachedIOAttached portID=1 eventType=1 ioType=IO_TYPE_MOTOR_WITH_TACHO "
              "hardwareRevision=1.0.00.0000 firmwareRevision=1.0.00.0020");
    EXPECT_EQ(ToText(ParseMessage(Packet("08 00 01 01 01 48 75 62"))),
              "MessageHubProperty property=NAME operation=SET payload=48-75-62");
    EXPECT_EQ(ToText(ParseMessage(Packet("05 00 10 41 42"))), "MessageFirmwareBootMode");
}

TEST(Messages, CombinationsAreSetsOfModes) {
    EXPECT_THAT(ParseAllowedCombinations({.allowedCombinations = {3, 0, 12, 0}}),
                ElementsAre(ElementsAre(0, 1), ElementsAre(2, 3)));
    EXPECT_THROW(ParseAllowedCombinations({.allowedCombinations = {3, 0, 12}}), InvalidMessage);
}

TEST(Messages, HubsSupportAlerts) {
    EXPECT_FALSE(IsSupportedByHub(HubAlert::HIGH_CURRENT, DeviceType::Hub66));
    EXPECT_TRUE(IsSupportedByHub(HubAlert::LOW_VOLTAGE, DeviceType::Hub66));
    EXPECT_FALSE(IsSupportedByHub(HubAlert(5), DeviceType::Hub65));
}

TEST(ProtocolUtils, ReadHexAndBits) {
    using namespace ProtocolUtils;
    EXPECT_THAT(HexstringToByteArray("0aFF", 1, 2), ElementsAre(0, 0x0A, 0xFF, 0, 0));
    EXPECT_EQ(ErrorOf([] { HexstringToByteArray("0aF"); }), "The hexstring must have an even number of digits");
    EXPECT_EQ(ErrorOf([] { HexstringToByteArray("0g"); }), "Bad hex character: 'g'");
    EXPECT_THAT(IntegerListFromBitSet(0x80000005), ElementsAre(0, 2, 31));
}
