/*
 * Turns table rows into blocks that send commands to services of hubs. When a block runs,
 * `HardwareInstruction` calls the finders of its row, and hands each service found to the row's
 * `Send` function, wrapped in a `ServiceCommands`. `SendIfFirst` then adjusts the command, notes
 * it with `BluetoothDeviceManager`, and sends it. The block is completed by the hub's answer, or
 * right away if nothing was sent.
 */
#include "HardwareFamily.h"

#include "BluetoothDeviceManager.h"
#include "devicesdk/commands/MotorCommands.h"
#include "foundation/logging/Log.h"
#include "sensors/SensorController.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.HardwareFamily");

namespace {

// Applies the power limit of the port, and lets motors speed up and slow down gradually.
void SetUp(Voxa::VoxaServiceCommand& command, const Voxa::IVoxaService& service) {
    auto& manager = BluetoothDeviceManager::Instance;
    if (auto limited = dynamic_cast<Voxa::ITachoMotorCommandWithMaxPower*>(&command); limited && manager) {
        auto port = VoxaDeviceServiceLocator::PortOf(service);
        log.Debug("Getting max power for number, label: ", service.ConnectInfo().PortID, ", ", port);
        // Without a limit for this port, the command keeps the `MaxPower` that it came with.
        limited->MaxPower = manager->MaxPowerForPort(port).value_or(limited->MaxPower);
    }
    if (auto ramped = dynamic_cast<Voxa::ITachoMotorCommandWithProfileConfig*>(&command))
        ramped->ProfileConfig = Voxa::MotorWithTachoProfileConfiguration::Both;
}

// If the command sets the position counter of a motor, returns the new position. The second value is for the second
// motor of a pair.
std::optional<std::array<int, 2>> NewPositions(const Voxa::VoxaServiceCommand& command) {
    if (auto one = dynamic_cast<const Voxa::VoxaTachoMotorCommon::PresetEncoderCommand*>(&command))
        return {{one->Preset, one->Preset}};
    if (auto both = dynamic_cast<const Voxa::VoxaDualMotorWithTacho::SetDualPresetCommand*>(&command))
        return {{both->Preset1, both->Preset2}};
    return std::nullopt;
}

class HardwareInstruction final : public IInstructionInterpreter {
public:
    explicit HardwareInstruction(HardwareRow newRow) : row(std::move(newRow)) {}

    void Execute(InstructionBlock& instruction, ExecutionThread& thread, Completion completionAction) override {
        Operands read(instruction.Parameters(), thread.Scope());
        bool hasSent = false;
        // Each service gets its own `ServiceCommands`, so the rule of one command applies to each
        // service and not to the whole block.
        for (auto& service : {row.Find(read), row.FindSecond ? row.FindSecond(read) : nullptr})
            if (service) {
                ServiceCommands commands(service, completionAction);
                row.Send(read, commands);
                hasSent |= commands.HasSent();
            }
        // Once a command is sent, its callback completes the block. Without this call, a program
        // would wait forever at a block that finds no suitable service.
        if (!hasSent)
            completionAction();
    }

private:
    const HardwareRow row;
};

} // namespace

Value ReadingOf(const ServicePointer& service, int mode, std::size_t index) {
    auto reading = SensorController::Instance->LatestReading(service, mode);
    return reading && index < reading->RawValues.size() ? Value(reading->RawValues[index]) : Value();
}

void ServiceCommands::SendIfFirst(Voxa::VoxaServiceCommand& command, WhenInterrupted interrupted) {
    // A block may offer commands for several types of services in turn. The first one that fits is
    // sent, and the others do nothing.
    if (hasSent || !Voxa::IOTypes::Contains(command.SupportedIOTypes(), Service->IoType()))
        return;
    hasSent = true;
    SetUp(command, *Service);
    // Built after `SetUp`, so that the log shows the final values. The callbacks use this copy
    // because `command` no longer exists when the hub answers.
    auto message = command.AsMessage(Service->ConnectInfo().PortID);
    if (interrupted == WhenInterrupted::Rest)
        done.RegisterInterruptionListener([service = Engine::Ref(*Service)] {
            if (service)
                BringToRest(*service);
        });
    else if (Service->Output() == Voxa::ServiceOutput::VM)
        done.RegisterInterruptionListener([message] { log.Debug("VM command cancelled: ", message); });
    // Stays 0 if there is no manager or the command is not timed, and `EndMovement` then does
    // nothing.
    int movement = 0;
    if (auto& manager = BluetoothDeviceManager::Instance)
        movement = manager->NoteCommand(*Service, command);
    // The program continues even if the hub has refused the command.
    Service->SendCommand(command, [done = done, message, newPositions = NewPositions(command), movement,
                                   motor = Engine::Ref(*Service)](bool isCompleted) {
        log.Debug("Command complete: ", message);
        // The recorded positions only change once the hub has accepted the new ones. After a
        // refusal, the old ones still apply.
        if (newPositions && isCompleted && motor)
            SensorController::Instance->SetPositions(*motor, *newPositions);
        if (auto& manager = BluetoothDeviceManager::Instance; manager && !isCompleted)
            manager->EndMovement(movement);
        done();
    });
}

// The factory captures a copy of the row, so it does not depend on the lifetime of the table.
void AddBlocks(std::span<const HardwareRow> rows) {
    for (auto& row : rows)
        BlockImplementations::AddInstruction(row.TypeName,
                                             [row] { return std::make_unique<HardwareInstruction>(row); });
}

ServicePointer OnPort(const Operands& read) {
    return VoxaDeviceServiceLocator::GetService(read.Int(0));
}

// The search runs each time the block executes, so it also finds hubs that have connected since
// the block was registered.
FindService OnAnyHub(Voxa::IOType type) {
    return [type](const Operands&) -> ServicePointer {
        for (auto& device : VoxaDeviceServiceLocator::ReadyDevices())
            if (auto service = device->FindService(type, false))
                return service;
        return nullptr;
    };
}

FindService OnFirstHub(Voxa::IOType type) {
    return [type](const Operands&) -> ServicePointer {
        auto devices = VoxaDeviceServiceLocator::ReadyDevices();
        // Only warns. The first hub is used even if it lacks the service and another hub has it,
        // unlike in `OnAnyHub`.
        if (devices.size() > 1)
            log.Warn("Does not support being connected to more than one device at a time");
        return devices.empty() ? nullptr : devices.front()->FindService(type, false);
    };
}

} // namespace Programming
