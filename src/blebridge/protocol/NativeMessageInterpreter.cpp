/*
 * Turns a line from the plugin into an event of `NativeToOrvix`. `HandleMessage` lends a buffer to
 * `DecodeAndInvoke`, which looks up the name in `knownMessages`, checks the parameter count and
 * calls the entry's `raise`; that reads the parts and raises the event. The reader's texts and
 * bytes point into the line or the buffer, so a handler that keeps such a view must copy it.
 * Exceptions end in `HandleMessage`, so a bad line does not stop later ones.
 */
#include "NativeMessageInterpreter.h"

#include "Message.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"

namespace Ble {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Ble.NativeMessageInterpreter");

// Compares in upper case, so "info" and "INFO" are treated alike. An unknown name is logged and
// counts as DEBUG, so the plugin's text is still passed on.
Logger::LogLevel LogLevelFromString(std::string_view name) {
    using enum Logger::LogLevel;
    std::string upper = Engine::ToUpperAscii(name);
    for (auto level : {VERBOSE, DEBUG, INFO, WARN, ERROR, FATAL})
        if (upper == ToText(level))
            return level;
    log.Warn(name, " is not a recognized log category (check the names of log-categories send from the native side)");
    return DEBUG;
}

// Reads parts 1 to 3, which the packet messages and `WriteMTUSize` have in common. The UUIDs come
// out in lower case, whatever the plugin's spelling.
PacketEventArgs Packet(MessageReader& message) {
    return {message.Token(1), message.UUID(2), message.UUID(3)};
}

// `parameterCount` excludes the name and must cover the highest part that `raise` reads. It must
// also stay below `MaxParts`: 8 parts leave room for 7 parameters.
struct Known {
    std::string_view name;
    std::size_t parameterCount;
    void (*raise)(MessageReader& message, NativeToOrvix& to);
};

constexpr Known knownMessages[] = {
    {"ReceivedPacket", 4,
     [](auto& message, auto& to) {
         // Missing data becomes an empty view, so handlers cannot tell it from an empty packet.
         to.PacketReceived({Packet(message), message.Bytes(4).value_or(ByteView())});
     }},
    {"PacketSent", 3, [](auto& message, auto& to) { to.PacketSent({Packet(message)}); }},
    {"PacketTransmitted", 4,
     [](auto& message, auto& to) {
         to.PacketTransmitted({Packet(message), message.Int(4)});
     }},
    {"PacketDropped", 4,
     [](auto& message, auto& to) {
         to.PacketDropped({Packet(message), message.Int(4)});
     }},
    {"DeviceStateChanged", 6,
     [](auto& message, auto& to) {
         to.DeviceStateChanged({message.Token(1), message.template Enumeration<DeviceVisibilityState>(2),
                                message.String(3), message.OptionalGuid(4), message.Int(5), message.Bytes(6)});
     }},
    {"DeviceConnectionStateChanged", 3,
     [](auto& message, auto& to) {
         to.DeviceConnectionStateChanged(
             {message.Token(1), message.template Enumeration<DeviceConnectionState>(2), message.String(3)});
     }},
    {"DeviceDisappeared", 1, [](auto& message, auto& to) { to.DeviceDisappeared({message.Token(1)}); }},
    {"ScanStateChanged", 1,
     [](auto& message, auto& to) { to.AdapterScanStateChanged({message.template Enumeration<AdapterScanState>(1)}); }},
    {"WriteMTUSize", 4,
     [](auto& message, auto& to) {
         WriteMTUSizeEventArgs args{Packet(message), message.Int(4)};
         Engine::Report(Engine::MessageKind::Log,
                        "NativeToOrvix:OnWriteMTUSize: WriteMTUSize rxd:" + std::to_string(args.WriteMTUSize));
         to.WriteMTUSize(args);
     }},
    {"MtuSizeChanged", 2,
     [](auto& message, auto& to) {
         to.MTUSizeChanged({message.Token(1), message.Int(2)});
     }},
    {"Log", 2,
     [](auto& message, auto& to) {
         auto text = message.String(1);
         to.Log(text.value_or(""), LogLevelFromString(message.String(2).value_or("")));
     }},
    {"Error", 1, [](auto& message, auto& to) { to.Error({message.String(1)}); }},
};

} // namespace

void NativeMessageInterpreter::HandleMessage(std::string_view message) {
    // A handler may cause another line to be handled before this call ends. This call therefore takes `spareBuffer` for
    // itself, and the nested call uses a new buffer.
    std::string buffer = std::exchange(spareBuffer, {});
    try {
        DecodeAndInvoke(message, buffer);
    } catch (...) {
        log.LogMessage("Interpreting failed for the N2O message <" + std::string(message) + ">",
                       std::current_exception(), Logger::LogLevel::ERROR);
    }
    // Hands the memory back for the next line. A buffer left here by a nested call is replaced.
    spareBuffer = std::move(buffer);
}

void NativeMessageInterpreter::DecodeAndInvoke(std::string_view message, std::string& buffer) {
    MessageReader reader(message, buffer);
    for (auto& known : knownMessages)
        if (known.name == reader.MessageType()) {
            // Checked before a parameter is read, because parts that the line lacks would look
            // like empty texts.
            reader.AssertParameterCount(known.parameterCount);
            known.raise(reader, toOrvix);
            return;
        }
    std::string text = "Unhandled message-from-native: <" + std::string(message) + ">";
    toOrvix.Error({text});
}

} // namespace Ble
