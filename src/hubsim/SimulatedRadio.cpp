#include "SimulatedRadio.h"

#include <algorithm>

namespace HubSim {

namespace {

constexpr double advertisingInterval = 0.25, connectSeconds = 0.4, connectTimeout = 5, acknowledgeSeconds = 0.015;
constexpr int usualMtu = 23, largestMtu = 512;

// Passes a packet from the app to the hub. Returns false if the packet gets lost.
bool Deliver(SimulatedHub& hub, const Ble::Characteristic& characteristic, Ble::ByteView packet) {
    if (hub.packetsToLose > 0) {
        --hub.packetsToLose;
        return false;
    }
    hub.Receive(characteristic, packet);
    return true;
}

} // namespace

SimulatedRadio::SimulatedRadio(Engine::FrameLoop& newLoop, const std::vector<std::shared_ptr<SimulatedHub>>& hubs)
    : loop(newLoop), frames(loop.Deliver.Connect([this] { RunFrame(); })) {
    for (auto& hub : hubs)
        links.push_back({hub});
}

void SimulatedRadio::Start(Ble::IRadioListener& newListener, const Ble::BleSettings::Filtering&) {
    listener = &newListener;
    listener->OnStateChanged(Ble::RadioState::On);
}

void SimulatedRadio::SwitchBluetooth(bool on) {
    isOn = on;
    scanning = false;
    for (auto& link : links)
        if (link.state != State::Alone)
            End(link, "Bluetooth is off");
    listener->OnStateChanged(isOn ? Ble::RadioState::On : Ble::RadioState::Off);
}

void SimulatedRadio::SetScanning(bool enabled) {
    scanning = enabled && isOn;
    listener->OnScanningChanged(scanning);
}

void SimulatedRadio::RunFrame() {
    for (auto& link : links)
        Step(link);
}

void SimulatedRadio::Step(Link& link) {
    auto& hub = *link.hub;
    hub.Update(Now());
    if (!listener)
        return;
    switch (link.state) {
    case State::Alone:
        if (!scanning || !hub.IsOn() || Now() < link.advertised + advertisingInterval)
            return;
        link.advertised = Now();
        return listener->OnAdvertisement(hub.Advertise());
    case State::Connecting:
        if (hub.IsOn() && Now() >= link.asked + connectSeconds) {
            link.state = State::Connected;
            link.time = Now();
            hub.Connect();
            listener->OnConnected(hub.ID(), usualMtu);
        } else if (Now() >= link.asked + connectTimeout) {
            End(link, "The device does not answer");
        }
        return;
    case State::Connected:
        // Several writes can end in one frame, because each one begins as soon as the previous one has ended.
        while (link.writing && hub.KeepsLink() && Now() >= link.time + acknowledgeSeconds) {
            link.time += acknowledgeSeconds;
            auto packet = *std::exchange(link.writing, std::nullopt);
            listener->OnWritten(hub.ID(), Deliver(hub, packet.characteristic, packet.content));
        }
        if (!link.writing)
            link.time = Now();
        for (auto& packet : hub.TakePackets())
            listener->OnNotification(hub.ID(), packet.characteristic, packet.content);
        if (!hub.KeepsLink() && link.state == State::Connected)
            End(link, "The connection was lost");
    }
}

void SimulatedRadio::End(Link& link, const std::string& error) {
    if (link.state == State::Connected)
        link.hub->Disconnect();
    link.state = State::Alone;
    link.writing.reset();
    listener->OnDisconnected(link.hub->ID(), error);
}

void SimulatedRadio::Connect(const std::string& deviceID) {
    if (auto link = Find(deviceID)) {
        link->state = State::Connecting;
        link->asked = Now();
    }
}

void SimulatedRadio::Disconnect(const std::string& deviceID) {
    if (auto link = Find(deviceID))
        End(*link, {});
}

void SimulatedRadio::Write(const std::string& deviceID, const Ble::Characteristic& characteristic, Ble::ByteView data,
                           bool acknowledged) {
    auto link = Find(deviceID);
    if (!link || link->state != State::Connected || !link->hub->Has(characteristic))
        listener->OnWritten(deviceID, false);
    else if (acknowledged)
        link->writing = {characteristic, data};
    else
        listener->OnWritten(deviceID, Deliver(*link->hub, characteristic, data));
}

void SimulatedRadio::RequestMtu(const std::string& deviceID, int mtu) {
    listener->OnMtuChanged(deviceID, std::min(mtu, largestMtu));
}

SimulatedRadio::Link* SimulatedRadio::Find(const std::string& deviceID) {
    auto found = std::ranges::find_if(links, [&](auto& link) { return link.hub->ID() == deviceID; });
    return found == links.end() ? nullptr : &*found;
}

std::vector<std::shared_ptr<SimulatedHub>> UsualHubs() {
    std::vector<std::shared_ptr<SimulatedHub>> hubs;
    for (auto& model : HubModels().first(UsualHubCount))
        hubs.push_back(std::make_shared<SimulatedHub>("simulated-" + model.name, model));
    return hubs;
}

} // namespace HubSim
