/*
 * Pins down the text protocol between app and plugin in both directions. Commands are turned into
 * lines with fields separated by bars, and incoming lines are parsed and raised as events on a
 * hub. The tests for incoming lines turn each event back into text, which lets them compare parsed
 * values without looking at single fields. They also fix what happens to malformed lines: a log
 * entry, no event, and no effect on the next line.
 */
#include "Fixture.h"
#include "blebridge/Settings.h"
#include "blebridge/protocol/NativeMessageInterpreter.h"
#include "blebridge/protocol/OrvixToNative.h"

using namespace Ble;

namespace {

// The view does not own the bytes, so the text must outlive it. The literals used here do.
ByteView View(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

TEST(OrvixToNative, SaysEachThingInOneLine) {
    auto plugin = std::make_shared<LinePlugin>();
    OrvixToNative commands(plugin);
    // Set before Initialize, which sends the level directly after its own line, as the second
    // expected line shows.
    Logger::LogManager::SetRootLevel(Logger::LogLevel::WARN);
    commands.Initialize("{}");
    commands.SetScanState(true);
    commands.ConnectToDevice("a", std::nullopt);
    // Compared with the call before, the strategy puts more text in front of the same options: the
    // longer field ends with the whole shorter one.
    commands.ConnectToDevice("a", SendStrategy::SoftAck);
    // Both values are limited to their ranges, the first to 1 to 20 and the second to 1 to 5000.
    // So 100 and 0 become 20 and 1, while -5 and 10000 become 1 and 5000.
    commands.SetNoAckParameters("a", 100, 0);
    commands.SetNoAckParameters("a", -5, 10000);
    commands.SendPacket("a", "s", "c", View("foo"), 101, SendFlags::None, 7);
    // Data without bytes gives an empty field, which keeps the later fields in their places.
    commands.SendPacketNotifyOnDataTransmitted("a", "s", "c", {}, 3, false);
    commands.RequestMtuSize("a", 512);
    EXPECT_EQ(plugin->lines,
              (std::vector<std::string>{
                  "Initialize|{}", "SetLogLevel|3", "SetScanState|T", "ConnectToDevice|a|YXV0b0Nvbm5lY3Q9ZmFsc2U7",
                  "ConnectToDevice|a|c2VuZFN0cmF0ZWd5PVNvZnRBY2s7YXV0b0Nvbm5lY3Q9ZmFsc2U7", "SetNoAckParameters|a|20|1",
                  "SetNoAckParameters|a|1|5000", "SendPacket|a|s|c|Zm9v|101|0|7",
                  "SendPacketNotifyOnDataTransmitted|a|s|c||3|F", "RequestMtuSize|a|512"}));
}

TEST(Filtering, IsJsonWithFlagsAsTexts) {
    EXPECT_EQ(ToText(BleSettings::Filtering{}), R"({"GattServices":[]})");
    // The flags are written as quoted True and False, not as JSON booleans.
    EXPECT_EQ(ToText(BleSettings::Filtering{{{"a", {}}, {"b", {{"c", true}, {"d", false}}}}}),
              R"({"GattServices":[{"Uuid":"a","Characteristics":[]},{"Uuid":"b","Characteristics":[)"
              R"({"Uuid":"c","NotifyValue":"True"},{"Uuid":"d","NotifyValue":"False"}]}]})");
    auto all = ToText(BleSettings::Filtering{GattService::AllServices()});
    // Only the end of the long list is compared, which fixes the order of its last entries and
    // their differing flags.
    EXPECT_TRUE(all.ends_with(R"({"Uuid":"F000FFC4-0451-4000-B000-000000000000","NotifyValue":"False"},)"
                              R"({"Uuid":"F000FFC5-0451-4000-B000-000000000000","NotifyValue":"True"}]}]})"));
}

// Records all events as texts, in the format of the log.
class Interpreter : public LoggedTest {
protected:
    NativeToOrvix hub;
    // Keeps a reference to the hub, so it has to be declared after it.
    NativeMessageInterpreter interpreter{hub};
    std::vector<std::string> events;

    Interpreter() {
        Record(hub.Error);
        Record(hub.AdapterScanStateChanged);
        Record(hub.DeviceDisappeared);
        Record(hub.DeviceStateChanged);
        Record(hub.DeviceConnectionStateChanged);
        Record(hub.PacketSent);
        Record(hub.PacketReceived);
        Record(hub.PacketTransmitted);
        Record(hub.PacketDropped);
        Record(hub.WriteMTUSize);
        Record(hub.MTUSizeChanged);
        // This event passes two separate arguments instead of one object, so Record cannot take
        // it.
        hub.Log.Add([this](std::string_view text, Logger::LogLevel level) {
            events.push_back(std::string(ToText(level)) + ": " + std::string(text));
        });
    }
    template <class Args>
    void Record(Engine::Event<const Args&>& event) {
        // The type of the arguments selects the ToText overload, so one template serves all events
        // that pass a single object.
        event.Add([this](const Args& args) { events.push_back(ToText(args)); });
    }
};

TEST_F(Interpreter, TurnsEachLineIntoItsEvent) {
    const std::string service = "00001623-1212-EFDE-1623-785FEABCD123", lower = "00001623-1212-efde-1623-785feabcd123";
    // Some rules hide in these pairs. A state may be given by name or by number, as with 3.
    // Services and characteristics become lower case, but device ids keep theirs. A percent sign
    // for data gives null and an empty field gives zero bytes. PacketSent carries no number, so it
    // reports 0. An unknown line is not a parsing failure but raises the Error event with the
    // whole line in it.
    for (auto [line, event] : std::initializer_list<std::pair<std::string, std::string>>{
             {"ScanStateChanged|Scanning", "AdapterScanState: Scanning"},
             {"ScanStateChanged|3", "AdapterScanState: BluetoothDisabled"},
             {"DeviceStateChanged|Id|Visible|%|%|-60|%",
              "DeviceID: Id, DeviceVisibilityState: Visible, DeviceName: , ServiceGuid: , Rssi: -60, ManufaturerData: "
              "null"},
             {"DeviceStateChanged|Id|Invisible|SMO8Yg==|" + service + "|+5|AP8=",
              "DeviceID: Id, DeviceVisibilityState: Invisible, DeviceName: H\xC3\xBC"
              "b, ServiceGuid: " +
                  lower + ", Rssi: 5, ManufaturerData: 00-FF"},
             {"DeviceConnectionStateChanged|Id|Connected|Zm9v",
              "DeviceID: Id, DeviceConnectionState: Connected, ErrorMessage: foo"},
             {"DeviceDisappeared|Id", "DeviceID: Id"},
             {"ReceivedPacket|Id|S|C|", "DeviceID: Id, Service: s, GattCharacteristic: c, Data: "},
             {"ReceivedPacket|Id|S|C|%", "DeviceID: Id, Service: s, GattCharacteristic: c, Data: null"},
             {"PacketSent|Id|S|C", "DeviceID: Id, ServiceInterface: s, GattCharacteristic: c, SequenceNumber: 0"},
             {"PacketTransmitted|Id|S|C|9",
              "DeviceID: Id, ServiceInterface: s, GattCharacteristic: c, SequenceNumber: 9"},
             {"PacketDropped|Id|S|C|9", "DeviceID: Id, Service: s, GattCharacteristic: c, PacketID: 9"},
             {"WriteMTUSize|Id|S|C|20", "DeviceID: Id, Service: s, GattCharacteristic: c, WriteMTUSize: 20"},
             {"MtuSizeChanged|Id|185", "DeviceID: Id, MtuSize: 185"},
             {"Log|Zm9v|V0FSTg==", "WARN: foo"},
             {"Error|%", "Message: "},
             {"Foo|1", "Message: Unhandled message-from-native: <Foo|1>"},
             {"", "Message: Unhandled message-from-native: <>"}}) {
        events.clear();
        interpreter.HandleMessage(line);
        EXPECT_EQ(events, std::vector{event}) << line;
    }
    EXPECT_TRUE(problems->texts.empty()) << problems->texts[0];
}

TEST_F(Interpreter, ABadLineIsLoggedOnceAndTheNextOneWorks) {
    // Names are case sensitive here, and numbers outside the known states are refused, as are too
    // many or too few fields. Data needs valid characters and its padding. The packet number
    // 4294967296 is two to the power of 32, one more than 32 bits can hold.
    for (std::string line :
         {"ScanStateChanged|Scanning|x", "ScanStateChanged", "ScanStateChanged|scanning", "ScanStateChanged|5",
          "ScanStateChanged|-1", "ScanStateChanged|", "DeviceConnectionStateChanged|id|connected|%",
          "ReceivedPacket|id|s|c|AA*=", "ReceivedPacket|id|s|c|AA", "PacketDropped|id|s|c|x",
          "PacketDropped|id|s|c|4294967296", "PacketDropped|id|s|c|", "DeviceStateChanged|1|2|3|4|5|6|7|8|9|10"}) {
        problems->texts.clear();
        interpreter.HandleMessage(line);
        EXPECT_EQ(problems->texts, std::vector{"Interpreting failed for the N2O message <" + line + ">"});
    }
    // A line is refused as a whole, so no event with half of its values may get out.
    EXPECT_TRUE(events.empty());
    interpreter.HandleMessage("DeviceDisappeared|a");
    EXPECT_EQ(events.size(), 1u);
}

TEST_F(Interpreter, WarnsOfWhatItReadsAsAbsent) {
    // An empty service field counts as absent without a warning, whereas one that cannot be read
    // is absent with a warning. The event is raised in both cases.
    interpreter.HandleMessage("DeviceStateChanged|Id|Visible|%||0|%");
    EXPECT_TRUE(problems->texts.empty());
    interpreter.HandleMessage("DeviceStateChanged|Id|Visible|%|zz|0|%");
    interpreter.HandleMessage("Log|Zm9v|dHJhY2U=");
    EXPECT_EQ(problems->texts, (std::vector<std::string>{"Not a valid GUID: 'zz'",
                                                         "trace is not a recognized log category (check the names of "
                                                         "log-categories send from the native side)"}));
    EXPECT_EQ(events.size(), 3u);
    // A message with an unknown category is not lost but falls back to DEBUG.
    EXPECT_EQ(events.back(), "DEBUG: foo");
}

TEST_F(Interpreter, AHandlerMayLetTheNextLineInOrFail) {
    hub.PacketReceived.Add([this](const PacketReceivedEventArgs& args) {
        // The inner line below carries six bytes, so this stops the handler from calling itself
        // without end.
        if (args.Data.size() != 3)
            return;
        interpreter.HandleMessage("ReceivedPacket|Id|S|C|AAAAAAAA");
        events.push_back(ToText(args));
        throw std::runtime_error("handler");
    });
    interpreter.HandleMessage("ReceivedPacket|Id|S|C|Zm9v");
    ASSERT_EQ(events.size(), 3u);
    // The fixture's recorder was added first and wrote the outer packet before this handler ran.
    // Equal texts mean that handling the inner line has not overwritten the data of the outer one.
    EXPECT_EQ(events[2], events[0]);
    // The exception ends as a single log entry and does not leave HandleMessage.
    EXPECT_EQ(problems->texts.size(), 1u);
}

} // namespace
