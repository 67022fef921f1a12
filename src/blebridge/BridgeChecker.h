#pragma once

#include "blebridge/protocol/NativeToOrvix.h"
#include "blebridge/protocol/OrvixToNative.h"
#include "engine/core/Routine.h"

#include <map>

namespace Ble {

// Checks that the bridge and the plugin follow the rules of the protocol, and reports violations as errors. It passes
// the commands of the bridge on to the plugin unchanged, and listens to the plugin's events. It must be created before
// other listeners subscribe to `NativeToOrvix`, so that it receives each event first.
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
        std::string text; // the last `DeviceStateChanged` event, to notice repeated ones
        DeviceConnectionState connectionState = DeviceConnectionState::Disconnected;
        // How many requests to connect or disconnect have not been answered yet. A request that changes nothing is
        // answered by repeating the current state, so a repeated state is only an error if this number is 0.
        int asked = 0;
    };
    // A scan state that the plugin must report before a timeout.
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
