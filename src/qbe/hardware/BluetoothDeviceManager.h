#pragma once

#include "VoxaDeviceServiceLocator.h"
#include "devicesdk/commands/OutputCommands.h"
#include "engine/scene/Component.h"
#include "foundation/managers/IManager.h"

#include <map>
#include <set>

namespace Programming {

// Resets what programs leave behind on the hubs. When a program is stopped, this class resets all outputs and the
// acceleration times of motors, restores the modes of sensors, and forgets power limits and LED pictures.
class BluetoothDeviceManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<BluetoothDeviceManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    // Forgets running motors that were unplugged or whose hub has disconnected.
    void Update() override;

    // Resets the outputs of all hubs, or only of this one. Motors brake. Some types of motors are released
    // a second later, unless a program is running by then.
    void ResetAllOutputs(const Voxa::IVoxaDevice* only = nullptr);

    // Raised with true when the first motor starts to run without an end, and with false when no such motor is left.
    Engine::Event<bool> OnMotorsTurning;
    // Records a command before it is sent. If the command moves motors for a limited time, returns a number for
    // `EndMovement`, otherwise 0.
    int NoteCommand(Voxa::IVoxaService& service, const Voxa::VoxaServiceCommand& command);
    // Stops the motors of a timed movement that the hub has discarded. Otherwise they would run without an end. Does
    // not stop motors that have received a newer command.
    void EndMovement(int movement);
    // Records whether a motor now runs without an end. For a pair of motors, `turn` has one value for each motor. For a
    // single motor, only the first value counts.
    void NoteMotors(Voxa::IVoxaService& service, std::array<bool, 2> turn);

    // Limits the power of motors on this port, on every hub. `maxPower` is in percent.
    void SetMaxPowerForPort(Voxa::DevicePort port, int maxPower);
    std::optional<int> MaxPowerForPort(Voxa::DevicePort port) const;

    // The picture that the program has drawn so far for an LED matrix. The hub may not have received the latest
    // changes. `hubAndPort` is a `DeviceAddressAndPort` as one number.
    Voxa::VoxaLEDMatrix::SetPixelCommand& LEDPicture(int hubAndPort) { return ledPictures[hubAndPort]; }

private:
    void SetTurning(std::vector<Engine::Ref<Voxa::IVoxaService>> services);
    void KeepBraked();
    void ResetRamps();
    static Engine::Routine DelayedDrift(BluetoothDeviceManager* manager);

    Engine::RoutineHandle driftRoutine;
    std::vector<Engine::Ref<Voxa::IVoxaService>> braked; // to be released by `DelayedDrift`
    std::vector<Engine::Ref<Voxa::IVoxaService>> turning;
    // The number of the latest command that moved or stopped each motor, by the ID of its hub and its port.
    std::map<std::pair<std::string, int>, int> movements;
    int lastMovement = 0;
    // Motors for which a program has set how long they take to speed up or slow down, by the ID of their hub and their
    // port. Hubs remember these times until they are switched off, even if the connection is lost.
    std::set<std::pair<std::string, int>> ramped;
    std::map<Voxa::DevicePort, int> maxPowerByPort;
    std::map<int, Voxa::VoxaLEDMatrix::SetPixelCommand> ledPictures;
};

// Resets an output to its idle state: motors brake, lights return to their default.
void BringToRest(Voxa::IVoxaService& service);

} // namespace Programming
