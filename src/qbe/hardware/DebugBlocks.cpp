#include "HardwareBlocks.h"

#include "VoxaDeviceServiceLocator.h"
#include "devicesdk/commands/MotorCommands.h"
#include "foundation/logging/Log.h"
#include "qbe/execution/BlockFamily.h"
#include "qbe/execution/control/ExecutionEngine.h"
#include "qbe/files/UrlUtil.h"

// Blocks for developers: they change sensor modes and create situations that are hard to reproduce.
namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.DebugBlocks");

namespace {

void DebugSetMode(const Operands& read, ExecutionThread&) {
    int ioType = read.Int(0), port = read.Int(1), mode = read.Int(2);
    for (auto& device : VoxaDeviceServiceLocator::ReadyDevices())
        for (auto& service : device->Services()) {
            auto& info = service->ConnectInfo();
            if (static_cast<int>(info.Type) != ioType || (port != 0 && info.PortID != port))
                continue;
            Voxa::VoxaInputFormat format{.PortID = info.PortID, .Type = info.Type, .Mode = mode};
            if (auto current = service->InputFormat())
                format.Unit = current->Unit;
            log.Debug("Sending new input format: ", format);
            service->UpdateInputFormat(format);
        }
}

// Makes the first motor on these ports brake. Does not wait until the hub has carried out the command.
void TestBrake(std::initializer_list<Voxa::DevicePort> ports) {
    if (auto motor = VoxaDeviceServiceLocator::FindTachoMotor({ports.begin(), ports.end()}))
        motor->SendCommand(Voxa::VoxaTachoMotorCommon::BrakeCommand());
}

// Simulates a web request that takes longer than a frame. The request is only counted, not sent.
Engine::Routine KeepRequestForAFrame() {
    UrlUtil::BumpWWWCount();
    co_await Engine::NextFrame();
    log.Info("HaltAndCatchFire/11: done=False");
}

void HaltAndCatchFire(InstructionBlock& block, ExecutionThread& thread, Completion done) {
    using enum Voxa::DevicePort;
    int tortureType = block.FirstParameter().IntValue(thread.Scope());
    switch (tortureType) {
    case 0:
        return;
    case 10:
        UrlUtil::BumpWWWCount();
        break;
    case 11:
        ExecutionEngine::Instance->StartRoutine(KeepRequestForAFrame());
        break;
    case 20:
        TestBrake({A});
        break;
    case 21:
        TestBrake({B});
        break;
    case 22:
        TestBrake({Virtual1});
        break;
    case 23:
        TestBrake({C, D});
        break;
    default:
        log.Warn("HaltAndCatchFire: Unknown tortureType ", tortureType);
    }
    done();
}

constexpr InstructionRow instructions[]{{"DebugSetMode", DebugSetMode}, {"HaltAndCatchFire", HaltAndCatchFire}};

} // namespace

void AddDebugBlocks() {
    AddBlocks(instructions);
}

} // namespace Programming
