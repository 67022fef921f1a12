#pragma once

#include "qbe/values/ValueProvider.h"

#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>

// What the types of blocks do when a program runs. The implementation of a built-in block is registered under its type
// name, such as "WaitForTrue". If it is missing, the log calls it "Programming.AtomicBlocks.WaitForTrueInstruction".
namespace Programming {

class Completion;
class DataBlockDefinition;
class ExecutionThread;
class IValueAndEventScope;
class InstructionBlock;
class StripExecutionThread;

using Action = std::function<void()>;

// Lets an implementation react when a block is created (`Initialize`) and deleted (`Destroy`).
class IBlockModelContext {
public:
    virtual ~IBlockModelContext() = default;
    virtual void Initialize() = 0;
    virtual void Destroy() = 0;
};

// Runs the instruction blocks of one type. One interpreter serves all of them, so the state of a single block must be
// kept in its `InstructionState`.
class IInstructionInterpreter {
public:
    virtual ~IInstructionInterpreter() = default;

    // Calls `completionAction` when the block is done, immediately or later. An exception also ends the block.
    virtual void Execute(InstructionBlock& instruction, ExecutionThread& thread, Completion completionAction) = 0;

    // Create what a new block needs besides its parameters: its `InstructionState`, and an object that reacts when the
    // block is created and deleted. Most types of blocks need neither.
    virtual std::any CreateInstructionState(InstructionBlock& /*instruction*/) { return {}; }
    virtual std::unique_ptr<IBlockModelContext> CreateInstructionContext(InstructionBlock& /*instruction*/) {
        return nullptr;
    }
};

struct TriggerStart {
    std::shared_ptr<StripExecutionThread> Thread;
    bool IsSelfInterrupting = false; // if the trigger fires again, it interrupts this thread
};

class ITriggerInterpreter : public IInstructionInterpreter {
public:
    // Checks the condition of the trigger. Returns the thread to start, or null if the condition is not met.
    virtual std::optional<TriggerStart> CheckReadiness(InstructionBlock& instruction, IValueAndEventScope& scope) = 0;
};

using ParameterList = std::span<const std::unique_ptr<Parameter>>;

// The registry of all implementations. Each must be registered before the first block of its type is created.
namespace BlockImplementations {

using MakeInstruction = std::function<std::unique_ptr<IInstructionInterpreter>()>;
using MakeTrigger = std::function<std::unique_ptr<ITriggerInterpreter>()>;
using MakeValue = std::function<std::shared_ptr<IValueProvider>(DataBlockDefinition&, ParameterList)>;

void AddInstruction(std::string_view typeName, MakeInstruction make);
void AddTrigger(std::string_view typeName, MakeTrigger make);
void AddValue(std::string_view typeName, MakeValue make);

std::set<std::string> TypeNames();

// Create the implementation of this type of block. Return null and log an error if none is registered.
std::unique_ptr<IInstructionInterpreter> CreateInstruction(std::string_view typeName);
std::unique_ptr<ITriggerInterpreter> CreateTrigger(std::string_view typeName);
std::shared_ptr<IValueProvider> CreateValue(std::string_view typeName, DataBlockDefinition& definition,
                                            ParameterList parameters);

} // namespace BlockImplementations

} // namespace Programming
