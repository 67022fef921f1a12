#pragma once

#include "PacketQueue.h"
#include "Plugin.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"

#include <map>
#include <memory>
#include <set>

namespace Ble {

class MessageReader;
class MessageWriter;

// The plugin for any `IRadio`. It guarantees what the app relies on: a device's state is reported before its other
// events, packets that depend on each other keep their order, the loss of a packet with an ID is always reported, and a
// device that is `Connected` can receive packets.
class RadioPlugin final : public IPlugin, public Engine::SelfHolding, private IRadioListener {
public:
    // A device that has been silent for `InvisibleAfter` is reported as invisible. After `GoneAfter`, it is removed
    // from the list of devices. `InvisibleAfter` is longer than 10.24 seconds, because some adapters report each device
    // only once in this time.
    static constexpr std::chrono::seconds InvisibleAfter{12};
    static constexpr std::chrono::seconds GoneAfter{30};
    // At the start of a scan, devices that were not heard for long have this time to advertise before they become
    // invisible.
    static constexpr std::chrono::seconds TimeToReturn{3};
    // If scanning does not start, or stops by itself, it is started again after this time.
    static constexpr std::chrono::seconds ScanRetryAfter{1};

    RadioPlugin(std::unique_ptr<IRadio> newRadio, Engine::FrameLoop& loop);

    void HandleMessageFromOrvix(std::string_view line) override;

private:
    using Time = std::chrono::nanoseconds;

    struct Device {
        std::string id;
        std::optional<std::string> name;
        Guid service;
        int rssi = 0;
        std::optional<Bytes> manufacturerData;
        bool visible = false;
        std::string toldState;
        Time heard{};        // when the device was last heard
        Time silence{};      // time without advertisements, only counted while scanning or connecting
        bool leaves = false; // the device is about to disconnect on purpose

        DeviceConnectionState connection = DeviceConnectionState::Disconnected;
        int mtu = 0;
        std::vector<std::string> earlyPackets; // received while connecting, delivered after `Connected`
        std::optional<PacketQueue> queue;      // has no value while the device is disconnected
        bool pumping = false;
    };
    using DevicePointer = std::shared_ptr<Device>;

    struct Command;
    static const Command commands[];

    void Initialize(MessageReader& message);
    void SetScanState(MessageReader& message);
    void ConnectToDevice(MessageReader& message);
    void DisconnectFromDevice(MessageReader& message);
    void SetNoAckParameters(MessageReader& message);
    void GetWriteMTUSize(MessageReader& message);
    void SendPacket(MessageReader& message);
    void SendPacketNotifyOnDataTransmitted(MessageReader& message);
    void RequestMtuSize(MessageReader& message);

    void OnStateChanged(RadioState state) override;
    void OnScanningChanged(bool nowScanning) override;
    void OnAdvertisement(const Advertisement& advertisement) override;
    void OnConnected(const std::string& deviceID, int mtu) override;
    void OnDisconnected(const std::string& deviceID, const std::string& error) override;
    void OnMtuChanged(const std::string& deviceID, int mtu) override;
    void OnNotification(const std::string& deviceID, const Ble::Characteristic& characteristic, ByteView data) override;
    void OnWritten(const std::string& deviceID, bool success) override;

    void RunFrame();
    void WatchScanning();
    void CountSilence();
    void StartScanning();

    DevicePointer Find(std::string_view id) const;
    void Forget(const DevicePointer& device);
    void SetMtu(Device& device, int mtu);
    void Enqueue(std::string_view deviceID, Packet packet);
    void Pump(const DevicePointer& device);
    void CloseLink(const DevicePointer& device);
    void EndConnection(const DevicePointer& device, std::optional<std::string_view> error);

    void Tell(const MessageWriter& message);
    void TellScanState(AdapterScanState state);
    void TellState(Device& device);
    void TellConnection(Device& device, DeviceConnectionState state, std::optional<std::string_view> error = {});
    void TellDropped(std::string_view deviceID, const Packet& packet);

    Time Now() const { return loop.GetClock().Steady(); }

    Engine::FrameLoop& loop;
    std::string buffer;
    std::vector<std::string> lines; // messages to the app, delivered in the next frame
    std::vector<Guid> services;     // services that the app looks for; if a device offers several, the first one counts
    RadioState radioState = RadioState::Unavailable;
    std::optional<AdapterScanState> toldScanState;
    bool scanWanted = false;
    bool scanning = false;
    Time scanTried{};
    Time silenceCounted{};
    std::vector<DevicePointer> devices;
    std::set<std::string, std::less<>> closing; // IDs of devices that the radio is still disconnecting
    // The limits for packets without acknowledgement, by device ID. A device that reconnects keeps the limits that the
    // app has set with `SetNoAckParameters`.
    std::map<std::string, NoAckWindow, std::less<>> noAckWindows;
    Engine::Connection frames;
    std::unique_ptr<IRadio> radio; // destroyed first, because it may still report events
};

} // namespace Ble
