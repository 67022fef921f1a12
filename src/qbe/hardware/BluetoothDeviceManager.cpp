/*
 * Tracks what programs do to the motors on the hubs, and brings outputs back to rest when a run is
 * reset. `NoteCommand` sees a command before it is sent and updates the shared records: motors
 * that turn without an end, the latest movement number on a port, and motors with changed
 * acceleration times. `BringToRest` goes through `NoteMotors` too, so a stop counts as a newer
 * movement. A reset brakes first and collects motors in `braked`; `DelayedDrift` releases them a
 * second later, unless a program that starts in the meantime cancels this.
 */
#include "BluetoothDeviceManager.h"

#include "devicesdk/ModeNumbers.h"
#include "devicesdk/commands/HubProgramCommands.h"
#include "devicesdk/commands/MotorCommands.h"
#include "devicesdk/commands/SensorCommands.h"
#include "foundation/logging/Log.h"
#include "qbe/execution/control/ExecutionManager.h"
#include "sensors/SensorController.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.BluetoothDeviceManager");

using namespace Voxa;

Engine::Ref<BluetoothDeviceManager> BluetoothDeviceManager::Instance;

namespace {

// Whether the service is a motor that is released after braking. Other motors keep braking.
bool Drifts(const IVoxaService& motor) {
    // A pair counts whatever its type is, because `VirtualConnection` is tested first. A single
    // internal motor keeps braking.
    return motor.Output() == ServiceOutput::Motor ||
           (motor.Output() == ServiceOutput::MotorWithTacho &&
            (motor.ConnectInfo().VirtualConnection || motor.IoType() != IOType::VQIOTypeInternalMotorWithTacho));
}

void Drift(IVoxaService& motor) {
    if (motor.IsTachoMotor())
        motor.SendCommand(VoxaTachoMotorCommon::DriftCommand());
    else
        motor.SendCommand(VoxaMotor::DriftCommand());
}

} // namespace

void BringToRest(IVoxaService& service) {
    // Notes the stop before the command goes out. The motor gets a newer movement number, so a
    // late `EndMovement` for an older command no longer matches it.
    if (auto& manager = BluetoothDeviceManager::Instance)
        manager->NoteMotors(service, {});
    switch (service.Output()) {
    case ServiceOutput::Motor:
        return service.SendCommand(VoxaMotor::BrakeCommand());
    case ServiceOutput::MotorWithTacho:
    case ServiceOutput::GantrixMotor:
        return service.SendCommand(VoxaTachoMotorCommon::BrakeCommand());
    case ServiceOutput::RGBLight:
        if (service.IoType() == IOType::VQIOTypeGlintSensor)
            return service.SendCommand(VoxaGlintSensor::SwitchOffCommand());
        if (service.IoType() != IOType::VQIOTypeRGBLight)
            return; // a charging light, which programs do not control
        // A program may have left the light in `Absolute` mode by mixing a color, so the mode is
        // set before the default color is sent.
        service.UpdateCurrentInputFormatWithNewMode(RGBLightMode::Discrete);
        return service.SendCommand(VoxaRGBLight::SetDefaultColorCommand());
    case ServiceOutput::SingleColorLight:
        if (service.IoType() == IOType::VQIOTypeGantrixDistanceSensor)
            return service.SendCommand(VoxaGantrixDistanceSensor::SetLightPercentageCommand());
        return service.SendCommand(VoxaSingleColorLight::SetPercentCommand());
    case ServiceOutput::LEDMatrix:
        // Sends a new picture with default values. The pictures behind `LEDPicture` stay until the
        // execution environment is reset.
        return service.SendCommand(VoxaLEDMatrix::SetPixelCommand());
    case ServiceOutput::VM:
        return service.SendCommand(VoxaZundraVM::SelectCanvasCommand());
    case ServiceOutput::None:
        return;
    }
}

std::optional<Common::ManagerTypes> BluetoothDeviceManager::DependencyTypes() const {
    return Common::DependsOn<ExecutionEngine, ExecutionManager>();
}

void BluetoothDeviceManager::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    log.Debug("VoxaDeviceManager = ", VoxaDeviceServiceLocator::ReadyDevices().size(), " hubs that are ready");
    auto& runs = *managers->GetManager<ExecutionManager>();
    runs.ResetAllOutputs = Engine::IfExists(this, [this] { ResetAllOutputs(); });
    runs.ResetMaxPower = Engine::IfExists(this, [this] { maxPowerByPort.clear(); });
    auto& engine = *managers->GetManager<ExecutionEngine>();
    engine.RootScope()->IsMotorTurning = [] { return Instance && !Instance->turning.empty(); };
    engine.OnExecutionEnvironmentReset.Add(this, [this] {
        ledPictures.clear();
        if (auto& sensors = SensorController::Instance)
            sensors->RestoreModes();
    });
    engine.ExecutionStatusChanged.Add(this, [this](Execution&, bool isRunning) {
        // A release may still be pending from a stop less than a second ago. It must not reach
        // motors that the new program is about to use.
        if (isRunning)
            KeepBraked();
    });
    // If the last program has ended by itself, `ResetAllOutputs` was not called, and motors still have the acceleration
    // times of that program.
    engine.OnExecutionChanged.Add(this, [this](Execution*, Execution* now) {
        if (now)
            ResetRamps();
    });
}

// Returns whether a motor runs after this command until another command stops it. The second value is for the second
// motor of a pair. Returns nothing for a command that neither starts nor stops motors.
static std::optional<std::array<bool, 2>> TurnWithoutEnd(const Voxa::VoxaServiceCommand& command) {
    using namespace Voxa;
    auto is = [&command]<class T>(std::type_identity<T>) { return dynamic_cast<const T*>(&command); };
    // A movement with an end state counts as false although the motor is moving, because it ends
    // without another command.
    if (is(std::type_identity<ITachoMotorCommandWithEndState>()))
        return {{false, false}};
    if (auto run = is(std::type_identity<VoxaMotor::SetPowerCommand>()))
        return {{run->Power != 0, run->Power != 0}};
    if (auto run = is(std::type_identity<VoxaTachoMotorCommon::SetPowerCommand>()))
        return {{run->Power != 0, run->Power != 0}};
    if (auto run = is(std::type_identity<VoxaTachoMotorCommon::SetSpeedCommand>()))
        return {{run->Speed != 0, run->Speed != 0}};
    // With `Speed1` 50 and `Speed2` 0 the result is true and false, so only the first motor of the
    // pair ends up in `turning`.
    if (auto run = is(std::type_identity<VoxaDualMotorWithTacho::SetDualSpeedCommand>()))
        return {{run->Speed1 != 0, run->Speed2 != 0}};
    if (auto run = is(std::type_identity<VoxaDualMotor::SetDualPowerCommand>()))
        return {{run->Power1 != 0, run->Power2 != 0}};
    if (auto run = is(std::type_identity<VoxaDualMotorWithTacho::SetDualPowerCommand>()))
        return {{run->Power1 != 0, run->Power2 != 0}};
    if (is(std::type_identity<VoxaMotor::BrakeCommand>()) || is(std::type_identity<VoxaMotor::DriftCommand>()) ||
        is(std::type_identity<VoxaTachoMotorCommon::BrakeCommand>()) ||
        is(std::type_identity<VoxaTachoMotorCommon::DriftCommand>()) ||
        is(std::type_identity<VoxaTachoMotorCommon::HoldCommand>()))
        return {{false, false}};
    // Not the same as two false values, which would take the motor out of `turning` and give it a
    // new movement number.
    return std::nullopt;
}

int BluetoothDeviceManager::NoteCommand(IVoxaService& service, const VoxaServiceCommand& command) {
    if (dynamic_cast<const VoxaTachoMotorCommon::SetAccProfileDurationCommand*>(&command))
        ramped.emplace(service.Device().DeviceID(), service.ConnectInfo().PortID);
    if (auto turn = TurnWithoutEnd(command))
        NoteMotors(service, *turn);
    bool isTimed = dynamic_cast<const VoxaTachoMotorCommon::SetSpeedMilliSecondsCommand*>(&command) ||
                   dynamic_cast<const VoxaDualMotorWithTacho::SetDualSpeedAndSecondsCommand*>(&command);
    // Must stay after `NoteMotors`, which raises `lastMovement`. Read earlier, the number would
    // belong to an older command.
    return isTimed ? lastMovement : 0;
}

void BluetoothDeviceManager::EndMovement(int movement) {
    // `NoteMotors` raises the counter before using it, so numbers start at 1 and 0 can mean that
    // there is nothing to end.
    if (movement == 0)
        return;
    for (auto& device : VoxaDeviceServiceLocator::ReadyDevices())
        for (auto& service : device->Services()) {
            // A pair is recorded under its two single ports, so its motors are found and braked
            // one by one. Braking the first changes the number of that motor only, and the second
            // still matches. If movement 7 was followed by movement 8 on a port, a call with 7
            // leaves that motor alone.
            auto latest = movements.find({device->DeviceID(), service->ConnectInfo().PortID});
            if (latest != movements.end() && latest->second == movement)
                BringToRest(*service);
        }
}

// Records the two motors of a pair separately, because programs can also control them one by one.
void BluetoothDeviceManager::NoteMotors(IVoxaService& service, std::array<bool, 2> turn) {
    if (service.State() == ServiceState::Disconnected)
        return; // `Device()` may no longer exist
    auto& info = service.ConnectInfo();
    // Changes a copy and hands it over once. If the only running motor gets a new speed, it is
    // removed and added again, and no event is raised for the moment in between.
    auto services = turning;
    ++lastMovement;
    auto note = [&](int port, bool turns) {
        movements[{service.Device().DeviceID(), port}] = lastMovement;
        auto motor = service.Device().FindService(port);
        std::erase_if(services, [&motor](auto& other) { return !other || other == motor.get(); });
        if (motor && turns)
            services.emplace_back(*motor);
    };
    note(info.VirtualConnection ? info.PortID1 : info.PortID, turn[0]);
    if (info.VirtualConnection)
        note(info.PortID2, turn[1]);
    SetTurning(std::move(services));
}

void BluetoothDeviceManager::Update() {
    // `SetTurning` compares the new list with the old one. Erasing from `turning` directly would
    // hide that the last motor has gone.
    auto services = turning;
    auto isGone = [](auto& motor) { return !motor || motor->State() == Voxa::ServiceState::Disconnected; };
    if (std::erase_if(services, isGone) > 0)
        SetTurning(std::move(services));
}

void BluetoothDeviceManager::SetTurning(std::vector<Engine::Ref<Voxa::IVoxaService>> services) {
    bool turned = !turning.empty();
    turning = std::move(services);
    // Equal values mean a change. When the last motor stops, `turned` is true and the list is
    // empty, so the event is raised with false. The list is replaced first, so listeners already
    // see the new state.
    if (turned == turning.empty())
        OnMotorsTurning(!turned);
}

void BluetoothDeviceManager::ResetAllOutputs(const IVoxaDevice* only) {
    // Emptying the list in one go also forgets motors on hubs that are not ready. For a single
    // hub, its motors leave the list through `BringToRest`.
    if (!only)
        SetTurning({});
    if (!only)
        braked.clear();
    for (auto& device : VoxaDeviceServiceLocator::ReadyDevices())
        for (auto& service : device->Services()) {
            if (only && device.get() != only)
                continue;
            BringToRest(*service);
            if (Drifts(*service))
                braked.emplace_back(*service);
        }
    if (!only)
        ResetRamps(); // after the motors have been told to stop, because each command takes time on a slow link
    StopRoutine(driftRoutine);
    // A program can still be executing here, for example when only one hub is reset. Its motors
    // must not be released a second later.
    if (auto run = ExecutionEngine::Instance->CurrentExecution(); run && run->IsExecuting())
        KeepBraked();
    else if (!braked.empty())
        driftRoutine = StartRoutine(DelayedDrift(this));
}

// Erasing in the condition tests and forgets a motor in one step, so it gets these commands once.
// Motors on hubs that are not ready stay in `ramped` for a later call.
void BluetoothDeviceManager::ResetRamps() {
    for (auto& device : VoxaDeviceServiceLocator::ReadyDevices())
        for (auto& service : device->Services())
            if (service->IsTachoMotor() && ramped.erase({device->DeviceID(), service->ConnectInfo().PortID}) > 0) {
                service->SendCommand(VoxaTachoMotorCommon::SetAccProfileDurationCommand());
                service->SendCommand(VoxaTachoMotorCommon::SetDecProfileDurationCommand());
            }
}

void BluetoothDeviceManager::KeepBraked() {
    StopRoutine(driftRoutine);
    braked.clear();
}

Engine::Routine BluetoothDeviceManager::DelayedDrift(BluetoothDeviceManager* manager) {
    co_await Engine::Seconds(1);
    // Empties the list before sending, so that no motor is released twice. References can be empty
    // if a service went away during the wait.
    for (auto& motor : std::exchange(manager->braked, {}))
        if (motor)
            Drift(*motor);
}

void BluetoothDeviceManager::SetMaxPowerForPort(DevicePort port, int maxPower) {
    auto& limit = maxPowerByPort[port];
    // The sign is dropped and the limit stays within 0 to 100: -40 becomes 40, and both 150 and
    // -100 become 100.
    limit = maxPower > -100 && maxPower < 100 ? std::abs(maxPower) : 100;
    log.Debug("Setting port:maxpower ", port, ":", limit);
}

std::optional<int> BluetoothDeviceManager::MaxPowerForPort(DevicePort port) const {
    // No entry means that no limit was set, which differs from a limit of 0. `SetUp` then keeps
    // the command's own value.
    auto found = maxPowerByPort.find(port);
    return found == maxPowerByPort.end() ? std::nullopt : std::optional(found->second);
}

} // namespace Programming
