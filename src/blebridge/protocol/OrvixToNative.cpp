/*
 * Turns each command into text and hands it to the plugin. A command builds its line with
 * `MessageWriter`, and `Send` passes it on before the command returns, so nothing is queued here.
 * The order of the calls on the writer is the order of the parameters, so changing it changes the
 * protocol.
 */
#include "OrvixToNative.h"

#include "Message.h"

namespace Ble {

namespace {
Logger::ILog& log = Logger::LogManager::GetLogger("Ble.OrvixToNative");
}

void OrvixToNative::Initialize(std::string_view services) {
    Send(MessageWriter("Initialize").ID(services));
    // Gives the plugin the app's current log level at once. A later change of the level needs
    // another call of `SetLogLevel`.
    SetLogLevel(Logger::LogManager::RootLevel());
}

void OrvixToNative::SetScanState(bool enabled) {
    Send(MessageWriter("SetScanState").Bool(enabled));
}

void OrvixToNative::ConnectToDevice(std::string_view deviceID, std::optional<SendStrategy> sendStrategy) {
    // Each option ends in ";". A strategy goes in front, as in
    // `sendStrategy=X;autoConnect=false;`, where X is its name. Without one, the text is just
    // `autoConnect=false;`.
    std::string options = "autoConnect=false;";
    if (sendStrategy)
        options = "sendStrategy=" + std::string(ToText(*sendStrategy)) + ";" + options;
    Send(MessageWriter("ConnectToDevice").ID(deviceID).String(options));
}

void OrvixToNative::DisconnectFromDevice(std::string_view deviceID) {
    Send(MessageWriter("DisconnectFromDevice").ID(deviceID));
}

void OrvixToNative::SetNoAckParameters(std::string_view deviceID, int packetCount, int windowLengthMs) {
    // Values out of range are moved to the nearest limit: 0 packets becomes 1, 25 becomes 20, and
    // 7000 ms becomes 5000.
    Send(MessageWriter("SetNoAckParameters")
             .ID(deviceID)
             .Int(std::clamp(packetCount, 1, 20))
             .Int(std::clamp(windowLengthMs, 1, 5000)));
}

void OrvixToNative::GetWriteMTUSize(std::string_view deviceID, std::string_view service, std::string_view gattChar) {
    Send(MessageWriter("GetWriteMTUSize").ID(deviceID).ID(service).ID(gattChar));
}

void OrvixToNative::SendPacket(std::string_view deviceID, std::string_view service, std::string_view gattChar,
                               ByteView data, int group, SendFlags sendFlags, int packetID) {
    // Empty data is sent as an empty part and not as "%", because a `ByteView` counts as a value
    // even if it is empty.
    Send(MessageWriter("SendPacket")
             .ID(deviceID)
             .ID(service)
             .ID(gattChar)
             .Bytes(data)
             .Int(group)
             .Int(static_cast<int>(sendFlags))
             .Int(packetID));
}

void OrvixToNative::SendPacketNotifyOnDataTransmitted(std::string_view deviceID, std::string_view service,
                                                      std::string_view gattChar, ByteView data, int seqNr,
                                                      bool softAck) {
    Send(MessageWriter("SendPacketNotifyOnDataTransmitted")
             .ID(deviceID)
             .ID(service)
             .ID(gattChar)
             .Bytes(data)
             .Int(seqNr)
             .Bool(softAck));
}

void OrvixToNative::SetLogLevel(Logger::LogLevel logLevel) {
    log.Debug("SetLogLevel(", static_cast<int>(logLevel), ")");
    // The level goes out as its number, while `Log` lines from the plugin carry a name.
    Send(MessageWriter("SetLogLevel").Int(static_cast<int>(logLevel)));
}

void OrvixToNative::RequestMtuSize(std::string_view deviceID, int mtuSize) {
    log.Debug("RequestMtuSize(deviceID: ", deviceID, ", mtuSize: ", mtuSize, ")");
    Send(MessageWriter("RequestMtuSize").ID(deviceID).Int(mtuSize));
}

void OrvixToNative::Send(const MessageWriter& message) const {
    plugin->HandleMessageFromOrvix(message.Line());
}

} // namespace Ble
