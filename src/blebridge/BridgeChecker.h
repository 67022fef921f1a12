#pragma once

#include "blebridge/protocol/NativeToOrvix.h"
#include "blebridge/protocol/OrvixToNative.h"
#include "engine/core/Routine.h"

#include <map>

namespace Ble {

// Watches whether the plugin keeps the rules, and reports every breach. It stands between the bridge and the plugin and
// changes nothing. It hears what the plugin says before those do who subscribe after it.
class BridgeChecker final : public IOrvixToNative, public Engine::Trackable {
public:
    BridgeChecker(NativeToOrvix& realN2O, std::shared_ptr<IOrvixToNative> newRealO2N);
    ~BridgeChecker() override;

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
    struct DeviceState {
        std::string text; // of all that was told
        DeviceConnectionState connectionState = DeviceConnectionState::Disconnected;
        int asked = 0; // requests: one that changes nothing is answered with the present state
    };
    // A scan state that has to come in time.
    struct Expectation {
        std::string description;
        std::function<bool(AdapterScanState)> isMetBy;
        Engine::RoutineHandle timer;
    };

    void CheckInitialized() const;
    void Expect(std::string description, double timeout, std::function<bool(AdapterScanState)> isMetBy);
    void OnScanState(AdapterScanState state);
    void OnDeviceState(const DeviceStateChangedEventArgs& args);
    void OnConnectionState(const DeviceConnectionStateChangedEventArgs& args);
    void OnDisappeared(const DeviceDisappearedEventArgs& args);
    template <class Args>
    void OnPacket(std::string_view kind, const Args& args) const;
    DeviceState* Find(std::string_view deviceID);

    const std::shared_ptr<IOrvixToNative> realO2N;
    std::vector<Expectation> pendingExpectations;
    std::map<std::string, DeviceState, std::less<>> knownDevices;
    std::optional<AdapterScanState> adapterState;
    int scanAsked = 0;
    bool isInitialized = false;
};

} // namespace Ble
