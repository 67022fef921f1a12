/*
 * Separates the app's commands to the Bluetooth plugin from the way they are sent. Callers use
 * `IOrvixToNative`; `OrvixToNative` implements it by writing text lines and giving them to an
 * `IPlugin`. It keeps no record of devices or packets, so callers have to match later events to
 * their commands themselves, for example by the device ID.
 */
#pragma once

#include "blebridge/Plugin.h"
#include "blebridge/Types.h"
#include "foundation/logging/Log.h"

#include <memory>

namespace Ble {

// A declaration is enough here, because `Send` takes a reference. The source file includes
// `Message.h`.
class MessageWriter;

// The commands from the app to the plugin. They have no results: answers follow later as events of `NativeToOrvix`.
class IOrvixToNative {
public:
    virtual ~IOrvixToNative() = default;

    // `OrvixToNative` also sends the current root log level, as a second line.
    virtual void Initialize(std::string_view services) = 0;
    virtual void SetScanState(bool enabled) = 0;
    // If `sendStrategy` is empty, the options sent to the plugin do not mention a strategy.
    virtual void ConnectToDevice(std::string_view deviceID, std::optional<SendStrategy> sendStrategy) = 0;
    virtual void DisconnectFromDevice(std::string_view deviceID) = 0;
    // `OrvixToNative` limits `packetCount` to 1 to 20 and `windowLengthMs` to 1 to 5000.
    virtual void SetNoAckParameters(std::string_view deviceID, int packetCount, int windowLengthMs) = 0;
    virtual void GetWriteMTUSize(std::string_view deviceID, std::string_view service, std::string_view gattChar) = 0;
    virtual void SendPacket(std::string_view deviceID, std::string_view service, std::string_view gattChar,
                            ByteView data, int group, SendFlags sendFlags, int packetID) = 0;
    virtual void SendPacketNotifyOnDataTransmitted(std::string_view deviceID, std::string_view service,
                                                   std::string_view gattChar, ByteView data, int seqNr,
                                                   bool softAck) = 0;
    virtual void SetLogLevel(Logger::LogLevel logLevel) = 0;
    virtual void RequestMtuSize(std::string_view deviceID, int mtuSize) = 0;
};

// Sends each command to the plugin as a text line.
class OrvixToNative final : public IOrvixToNative {
public:
    // `newPlugin` must not be null, because `Send` uses it without a check.
    explicit OrvixToNative(std::shared_ptr<IPlugin> newPlugin) : plugin(std::move(newPlugin)) {}

    void Initialize(std::string_view services) override;
    void SetScanState(bool enabled) override;
    void ConnectToDevice(std::string_view deviceID, std::optional<SendStrategy> sendStrategy) override;
    void DisconnectFromDevice(std::string_view deviceID) override;
    void SetNoAckParameters(std::string_view deviceID, int packetCount, int windowLengthMs) override;
    void GetWriteMTUSize(std::string_view deviceID, std::string_view service, std::string_view gattChar) override;
    void SendPacket(std::string_view deviceID, std::string_view service, std::string_view gattChar, ByteView data,
                    int group, SendFlags sendFlags, int packetID) override;
    void SendPacketNotifyOnDataTransmitted(std::string_view deviceID, std::string_view service,
                                           std::string_view gattChar, ByteView data, int seqNr, bool softAck) override;
    void SetLogLevel(Logger::LogLevel logLevel) override;
    void RequestMtuSize(std::string_view deviceID, int mtuSize) override;

private:
    void Send(const MessageWriter& message) const;

    // Shared, so the plugin lives at least as long as this object.
    std::shared_ptr<IPlugin> plugin;
};

} // namespace Ble
