#pragma once

#include "VoxaDeviceServiceLocator.h"
#include "devicesdk/commands/VoxaServiceCommand.h"
#include "qbe/execution/BlockFamily.h"

// How to implement blocks that send a command to a motor, a light or another service of a hub. Each row has the type
// name of the block, a function that finds the service, and a function that sends the command. The block is done when
// the hub has completed or refused the command, or immediately if there is no suitable service:
//
//     const HardwareRow rows[]{
//         {"TachoMotorSpeed", OnPort,
//          Sends<SetSpeedCommand>([](auto& run, auto& read) { run.Speed = read.Int(1); })},
//         {"VMTriggerStrip", OnAnyHub(IOType::VQIOTypeZundraVM), TriggerStrip},
//     };
//
//     void AddMotorBlocks() {
//         AddBlocks(rows);
//     }
namespace Programming {

// Returns the latest raw value that the service has reported in this mode, or an empty value.
Value ReadingOf(const ServicePointer& service, int mode, std::size_t index = 0);

// What happens if the thread is interrupted before the hub has carried out a command: `Rest` resets the output, `GoOn`
// lets the command continue.
enum class WhenInterrupted { Rest, GoOn };

// Sends the command of a block, and reports that the block is done when the hub has completed or refused the command.
class ServiceCommands {
public:
    ServiceCommands(ServicePointer service, Completion newDone)
        : Service(std::move(service)), done(std::move(newDone)) {}

    const ServicePointer Service;

    // Sends the command if the service supports it and no other command was sent before. A block for several types of
    // services calls this once for each type, with the command for that type.
    template <std::derived_from<Voxa::VoxaServiceCommand> Command>
    void Send(Command command, WhenInterrupted interrupted = WhenInterrupted::Rest) {
        SendIfFirst(command, interrupted);
    }
    bool HasSent() const { return hasSent; }

private:
    void SendIfFirst(Voxa::VoxaServiceCommand& command, WhenInterrupted interrupted);

    const Completion done;
    bool hasSent = false;
};

using FindService = std::function<ServicePointer(const Operands& read)>;

struct HardwareRow {
    std::string TypeName;
    FindService Find;
    std::function<void(const Operands& read, ServiceCommands& to)> Send;
    FindService FindSecond = {}; // can find another service that gets the same command
};

// Returns a function for `HardwareRow::Send` that sends one command. `fill` sets the values of the command.
template <std::derived_from<Voxa::VoxaServiceCommand> Command, class Fill>
auto Sends(Fill fill) {
    return [fill](const Operands& read, ServiceCommands& to) {
        Command command;
        fill(command, read);
        to.Send(command);
    };
}

void AddBlocks(std::span<const HardwareRow> rows);

// Finds the service on the port that the first parameter names.
ServicePointer OnPort(const Operands& read);
// Finds the first service of this type on any hub.
FindService OnAnyHub(Voxa::IOType type);
// Finds a service of this type on the first hub. Logs a warning if there are several hubs.
FindService OnFirstHub(Voxa::IOType type);

} // namespace Programming
