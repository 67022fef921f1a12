#pragma once

#include "SimulatedHub.h"
#include "blebridge/Radio.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"

#include <memory>
#include <vector>

namespace HubSim {

// A Bluetooth adapter with hubs around it:
//
//     auto hubs = HubSim::UsualHubs();
//     auto plugin = std::make_shared<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, hubs), loop);
//
// Time is that of the loop's clock. Whoever keeps the hubs can do to them what a child would.
class SimulatedRadio final : public Ble::IRadio {
public:
    SimulatedRadio(Engine::FrameLoop& newLoop, const std::vector<std::shared_ptr<SimulatedHub>>& hubs);

    // Somebody switches Bluetooth off or on.
    void SwitchBluetooth(bool on);

    void Start(Ble::IRadioListener& newListener, const Ble::BleSettings::Filtering& filter) override;
    void SetScanning(bool enabled) override;
    void Connect(const std::string& deviceID) override;
    void Disconnect(const std::string& deviceID) override;
    void Write(const std::string& deviceID, const Ble::Characteristic& characteristic, Ble::ByteView data,
               bool acknowledged) override;
    void RequestMtu(const std::string& deviceID, int mtu) override;

private:
    enum class State { Alone, Connecting, Connected };
    struct Link {
        std::shared_ptr<SimulatedHub> hub;
        State state = State::Alone;
        double asked = 0;      // when the connection was
        double advertised = 0; // when the hub was heard last
        double time = 0;       // up to which the connection was used
        std::optional<SimulatedHub::Packet> writing{};
    };

    void RunFrame();
    void Step(Link& link);
    void End(Link& link, const std::string& error);
    Link* Find(const std::string& deviceID);
    double Now() const { return loop.GetClock().RealTime(); }

    Engine::FrameLoop& loop;
    std::vector<Link> links;
    Ble::IRadioListener* listener = nullptr;
    bool isOn = true, scanning = false;
    Engine::Connection frames;
};

// Those that are around when nobody says otherwise.
std::vector<std::shared_ptr<SimulatedHub>> UsualHubs();

} // namespace HubSim
