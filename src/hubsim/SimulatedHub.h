#pragma once

#include "OverTheAir.h"
#include "Port.h"
#include "blebridge/Radio.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace HubSim {

// Simulates a hub, with everything that the radio or a user can do to it. Its time only advances in `Update`.
class SimulatedHub {
public:
    // After this time, a hub that was switched off is switched on again, as if by a user.
    static constexpr double SleepSeconds = 60;

    SimulatedHub(std::string newID, const HubModel& newModel);
    SimulatedHub(const SimulatedHub&) = delete;
    SimulatedHub& operator=(const SimulatedHub&) = delete;

    const std::string& ID() const { return id; }

    // The following functions imitate users and faults, and show how the hub reacts.

    // Presses or releases the hub's button. Pressing it also switches the hub on if it is off.
    void PressButton(bool pressed);
    // The hub announces that it will switch off, and disconnects a second later.
    void SwitchOff();
    void Attach(int port, Voxa::IOType type);
    void Detach(int port);
    // Return the device on a port, for example to turn its motor by hand, set its readings or check what was written to
    // it. If there is none, `At` throws and `Find` returns null.
    Port& At(int port);
    Port* Find(int port);
    void SetBatteryLevel(int percent) { batteryLevel = percent; }
    const Bootloader& Flash() const { return bootloader; }
    bool PortsHavePower() const { return portsHavePower; }
    void DropLink() { keepsLink = false; }
    // Sends these bytes to the app, even if they are no valid message.
    void Send(Voxa::Bytes packet) { Send(Characteristic(), std::move(packet)); }
    void Send(const Ble::Characteristic& characteristic, Voxa::Bytes packet);
    // Can be set to delay messages to the app. Returns the delay in seconds, or nothing if the message gets lost.
    std::function<std::optional<double>(const Voxa::VoxaMessage&)> delay;
    // Called for each packet that the hub receives.
    std::function<void(std::span<const std::uint8_t>)> listener;
    // How many of the next packets from the app get lost.
    int packetsToLose = 0;

    // The following functions connect the hub with the radio.

    // Returns whether the hub advertises and accepts a connection.
    bool IsOn() const { return isOn; }
    // Returns the characteristic for messages. The bootloader uses another one than the firmware.
    Ble::Characteristic Characteristic() const;
    bool Has(const Ble::Characteristic& characteristic) const;
    Ble::Advertisement Advertise() const;
    void Connect();
    void Disconnect();
    bool KeepsLink() const { return keepsLink; }
    void Receive(const Ble::Characteristic& characteristic, std::span<const std::uint8_t> packet);
    void Update(double now);
    struct Packet {
        Ble::Characteristic characteristic;
        Voxa::Bytes content;
    };
    // Returns the packets that are due, and removes them from the queue.
    std::vector<Packet> TakePackets();

private:
    template <class T>
    struct Timed {
        double due;
        T what;
    };

    template <class T>
    std::vector<T> TakeDue(std::vector<Timed<T>>& waiting) const;

    void Tell(const Voxa::VoxaMessage& message);
    void After(double seconds, std::function<void()> action);
    void Announce(const Port& port);
    void Remove(int port);
    Port* FindVirtualPort(const Port& member);
    void Restart(double secondsLeft, double secondsOff, bool intoBootloader = false);
    void ReceiveInBootloader(std::span<const std::uint8_t> packet);
    void ReceiveMessage(std::span<const std::uint8_t> packet);

    void Handle(const Voxa::MessageHubProperty& message);
    void Handle(const Voxa::MessageHubAlert& message);
    void Handle(const Voxa::MessageHubAction& message);
    void Handle(const Voxa::MessageFirmwareBootMode& message);
    void Handle(const Voxa::MessageVirtualPortSetupConnect& message);
    void Handle(const Voxa::MessageVirtualPortSetupDisconnect& message);

    Voxa::Bytes ValueOf(Voxa::HubProperty property) const;
    void TellProperty(Voxa::HubProperty property);
    bool IsHigh(Voxa::HubAlert alert) const;
    void TellAlert(Voxa::HubAlert alert);
    int Rssi() const;

    std::string id;
    const HubModel& model;
    std::string name;
    std::map<int, std::unique_ptr<Port>> ports;
    Bootloader bootloader;
    OverTheAir overTheAir{bootloader,
                          [this](auto& characteristic, auto packet) { Send(characteristic, std::move(packet)); }};

    bool isOn = true, isLinked = false, keepsLink = false;
    bool runsBootloader = false; // instead of the firmware
    bool isButtonPressed = false, portsHavePower = true;
    double batteryLevel = 90;
    std::uint8_t networkID = 0, speakerVolume = 100;

    // The properties and alerts that the app has subscribed to, with the values that were reported last.
    std::map<Voxa::HubProperty, Voxa::Bytes> toldProperties;
    std::map<Voxa::HubAlert, bool> toldAlerts;

    double now = 0;
    std::vector<Timed<Packet>> packets;
    std::vector<Timed<std::function<void()>>> plans;
};

} // namespace HubSim
