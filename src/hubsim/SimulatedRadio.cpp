#include "SimulatedRadio.h"

#include <algorithm>

namespace HubSim {

namespace {

constexpr double advertisingInterval = 0.25, connectSeconds = 0.4, connectTimeout = 5;
constexpr int usualMtu = 23, largestMtu = 512;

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

void SimulatedRadio::SetScanning(bool enabled) {
    scanning = enabled;
    listener->OnScanningChanged(enabled);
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
            hub.Connect();
            listener->OnConnected(hub.ID(), usualMtu);
        } else if (Now() >= link.asked + connectTimeout) {
            End(link, "The device does not answer");
        }
        return;
    case State::Connected:
        for (auto& packet : hub.TakePackets())
            listener->OnNotification(hub.ID(), hub.Characteristic(), packet);
        if (!hub.KeepsLink() && link.state == State::Connected)
            End(link, "The connection was lost");
    }
}

void SimulatedRadio::End(Link& link, const std::string& error) {
    if (link.state == State::Connected)
        link.hub->Disconnect();
    link.state = State::Alone;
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
                           bool) {
    auto link = Find(deviceID);
    bool arrives = link && link->state == State::Connected && characteristic == link->hub->Characteristic();
    if (arrives && link->hub->packetsToLose > 0) {
        --link->hub->packetsToLose;
        arrives = false;
    }
    if (arrives)
        link->hub->Receive(data);
    listener->OnWritten(deviceID, arrives);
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
