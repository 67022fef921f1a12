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

// A hub as the radio and a child's hands meet it. It lives by the time that `Update` tells.
class SimulatedHub {
public:
    // Somebody switches a hub that is off on again after so many seconds.
    static constexpr double SleepSeconds = 60;

    SimulatedHub(std::string newID, const HubModel& newModel);
    SimulatedHub(const SimulatedHub&) = delete;
    SimulatedHub& operator=(const SimulatedHub&) = delete;

    const std::string& ID() const { return id; }

    // What hands and bad luck do to a hub.

    // Switches it on, too.
    void PressButton(bool pressed);
    // It announces that and goes a second later.
    void SwitchOff();
    void Attach(int port, Voxa::IOType type);
    void Detach(int port);
    // What is there: to turn its motor by hand, set its readings, or see what was written to it.
    Port& At(int port);
    Port* Find(int port);
    void SetBatteryLevel(int percent) { batteryLevel = percent; }
    const Bootloader& Flash() const { return bootloader; }
    bool PortsHavePower() const { return portsHavePower; }
    void DropLink() { keepsLink = false; }
    // Sends the bytes as they are, whole or damaged.
    void Send(Voxa::Bytes packet) { Send(Characteristic(), std::move(packet)); }
    void Send(const Ble::Characteristic& characteristic, Voxa::Bytes packet);
    // How many seconds late each of its messages is; none loses it.
    std::function<std::optional<double>(const Voxa::VoxaMessage&)> delay;
    // Hears each packet that reaches it.
    std::function<void(std::span<const std::uint8_t>)> listener;
    // How many of the next packets get lost on the way to it.
    int packetsToLose = 0;

    // What the radio does with it.

    // Whether it advertises and takes a connection.
    bool IsOn() const { return isOn; }
    // What it advertises and speaks through: another one while its bootloader runs.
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
    // Those that are due.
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
    bool runsBootloader = false; // in place of its firmware
    bool isButtonPressed = false, portsHavePower = true;
    double batteryLevel = 90;
    std::uint8_t networkID = 0, speakerVolume = 100;

    // What the app wants to hear of when it changes, with what it was told last.
    std::map<Voxa::HubProperty, Voxa::Bytes> toldProperties;
    std::map<Voxa::HubAlert, bool> toldAlerts;

    double now = 0;
    std::vector<Timed<Packet>> packets;
    std::vector<Timed<std::function<void()>>> plans;
};

} // namespace HubSim
