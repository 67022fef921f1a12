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

// What a kind of block does when a program runs. An implementation is found by its name: "Programming.AtomicBlocks.",
// the block's type name, and "Instruction", "TriggerInterpreter" or "Value".
namespace Programming {

class Completion;
class DataBlockDefinition;
class ExecutionThread;
class IValueAndEventScope;
class InstructionBlock;
class StripExecutionThread;

using Action = std::function<void()>;

// Lives as long as its block.
class IBlockModelContext {
public:
    virtual ~IBlockModelContext() = default;
    virtual void Initialize() = 0;
    virtual void Destroy() = 0;
};

// What an instruction does. It serves all blocks of its kind: what belongs to one stands in its `InstructionState`.
class IInstructionInterpreter {
public:
    virtual ~IInstructionInterpreter() = default;

    // Calls `completionAction` when the block is done, at once or later. An error counts as done.
    virtual void Execute(InstructionBlock& instruction, ExecutionThread& thread, Completion completionAction) = 0;

    // Called for each block when it is made; most need neither.
    virtual std::any CreateInstructionState(InstructionBlock& /*instruction*/) { return {}; }
    virtual std::unique_ptr<IBlockModelContext> CreateInstructionContext(InstructionBlock& /*instruction*/) {
        return nullptr;
    }
};

struct TriggerStart {
    std::shared_ptr<StripExecutionThread> Thread;
    bool IsSelfInterrupting = false; // the next start may end this thread
};

class ITriggerInterpreter : public IInstructionInterpreter {
public:
    // Asked once a frame; nothing while the condition does not hold.
    virtual std::optional<TriggerStart> CheckReadiness(InstructionBlock& instruction, IValueAndEventScope& scope) = 0;
};

using ParameterList = std::span<const std::unique_ptr<Parameter>>;

// All implementations by name. Each family of blocks adds its own before the first block is made.
namespace BlockImplementations {

using MakeInstruction = std::function<std::unique_ptr<IInstructionInterpreter>()>;
using MakeTrigger = std::function<std::unique_ptr<ITriggerInterpreter>()>;
using MakeValue = std::function<std::shared_ptr<IValueProvider>(DataBlockDefinition&, ParameterList)>;

void AddInstruction(std::string_view typeName, MakeInstruction make);
void AddTrigger(std::string_view typeName, MakeTrigger make);
void AddValue(std::string_view typeName, MakeValue make);

std::set<std::string> TypeNames();

// None, and an error in the log, when there is no such implementation.
std::unique_ptr<IInstructionInterpreter> CreateInstruction(std::string_view typeName);
std::unique_ptr<ITriggerInterpreter> CreateTrigger(std::string_view typeName);
std::shared_ptr<IValueProvider> CreateValue(std::string_view typeName, DataBlockDefinition& definition,
                                            ParameterList parameters);

} // namespace BlockImplementations

} // namespace Programming
