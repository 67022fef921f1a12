#pragma once

#include "SimulatedHub.h"
#include "blebridge/Radio.h"
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"

#include <memory>
#include <vector>

namespace HubSim {

// Simulates a Bluetooth adapter with hubs around it:
//
//     auto hubs = HubSim::UsualHubs();
//     auto plugin = std::make_shared<Ble::RadioPlugin>(std::make_unique<HubSim::SimulatedRadio>(loop, hubs), loop);
//
// Time is that of the loop's clock. Keep the hubs to simulate what users do to them, such as pressing a button.
class SimulatedRadio final : public Ble::IRadio {
public:
    SimulatedRadio(Engine::FrameLoop& newLoop, const std::vector<std::shared_ptr<SimulatedHub>>& hubs);

    // Simulates a user who switches Bluetooth on or off.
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
        double asked = 0;      // when the connection was requested
        double advertised = 0; // when the hub last advertised
        double time = 0;       // when the current write began, or the current time while nothing is written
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

// Returns the hubs that are simulated by default.
std::vector<std::shared_ptr<SimulatedHub>> UsualHubs();

} // namespace HubSim
