#pragma once

#include "VoxaDeviceServiceLocator.h"
#include "devicesdk/commands/OutputCommands.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

#include <map>

namespace Programming {

// What programs leave behind on the hubs: after a run every output comes to rest, and limits are forgotten. So are
// pictures when the next one starts.
class BluetoothDeviceManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<BluetoothDeviceManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // Motors can go while they turn, alone or with their hub.
    void Update() override;

    // Of all hubs, or only of this one. Motors brake and are let go a second later, unless a program runs by then.
    void ResetAllOutputs(const Voxa::IVoxaDevice* only = nullptr);

    // Whether a motor still turns that a block told to, without an end.
    Engine::Event<bool> OnMotorsTurning;
    void NoteCommand(Voxa::IVoxaService& service, const Voxa::VoxaServiceCommand& command);
    // A pair has two, anything else only the first.
    void NoteMotors(Voxa::IVoxaService& service, std::array<bool, 2> turn);

    // In percent, for that port of every hub.
    void SetMaxPowerForPort(Voxa::DevicePort port, int maxPower);
    std::optional<int> MaxPowerForPort(Voxa::DevicePort port) const;

    // What the program has drawn so far, shown or not, by the number with which it names the LED matrix.
    Voxa::VoxaLEDMatrix::SetPixelCommand& LEDPicture(int hubAndPort) { return ledPictures[hubAndPort]; }

private:
    void SetTurning(std::vector<Engine::Ref<Voxa::IVoxaService>> services);
    void KeepBraked();
    static Engine::Routine DelayedDrift(BluetoothDeviceManager* manager);

    Engine::RoutineHandle driftRoutine;
    std::vector<Engine::Ref<Voxa::IVoxaService>> braked; // to be let go
    std::vector<Engine::Ref<Voxa::IVoxaService>> turning;
    std::map<Voxa::DevicePort, int> maxPowerByPort;
    std::map<int, Voxa::VoxaLEDMatrix::SetPixelCommand> ledPictures;
};

// Ends what the service does, as after a run.
void BringToRest(Voxa::IVoxaService& service);

} // namespace Programming
