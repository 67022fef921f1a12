#pragma once

#include "VoxaDeviceServiceLocator.h"
#include "devicesdk/commands/VoxaServiceCommand.h"
#include "qbe/execution/BlockFamily.h"

// How blocks are written that tell an attached IO what to do. A row says where the block works and what it sends; the
// block is done when the hub is, and at once if nothing is there that could do it:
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

// For reporters: the raw value that the service told last in that mode, none before it has told one.
Value ReadingOf(const ServicePointer& service, int mode, std::size_t index = 0);

// For each command: what becomes of it when the block's thread is interrupted before the hub is done.
enum class WhenInterrupted { Rest, GoOn };

// All that blocks send goes this way.
class ServiceCommands {
public:
    ServiceCommands(ServicePointer service, Completion newDone)
        : Service(std::move(service)), done(std::move(newDone)) {}

    const ServicePointer Service;

    // Only the first command that fits the service is sent.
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
};

// For a row that sends one command, which the given function fills in.
template <std::derived_from<Voxa::VoxaServiceCommand> Command, class Fill>
auto Sends(Fill fill) {
    return [fill](const Operands& read, ServiceCommands& to) {
        Command command;
        fill(command, read);
        to.Send(command);
    };
}

void AddBlocks(std::span<const HardwareRow> rows);

// The port that the first input names.
ServicePointer OnPort(const Operands& read);
// The first of its kind.
FindService OnAnyHub(Voxa::IOType type);
// For blocks that know one hub only: a warning if there are more.
FindService OnFirstHub(Voxa::IOType type);

} // namespace Programming
