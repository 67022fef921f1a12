#pragma once

#include "ExecutionThread.h"
#include "qbe/model/OperatorValues.h"

// How kinds of blocks are written: one file a family in qbe/blocks or qbe/hardware, with a table that says what each of
// them does, by its name in the catalogue. A function adds the table; the app calls it before it makes the first block.
//
//     const InstructionRow instructions[]{
//         {"TimerStop", [](const Operands& read, ExecutionThread&) { read.Scope.Timer().StopTimer(); }},
//         {"WaitForTrue", WaitForTrue}, // void WaitForTrue(InstructionBlock&, ExecutionThread&, Completion done)
//     };
//     const ReporterRow reporters[]{
//         {"PlusOperator", [](float a, float b) -> Value { return a + b; }},
//         {"TimerRead", [](const Operands& read) -> Value { return read.Scope.Timer().GetTimerValue(); }},
//     };
//
//     void AddTimerBlocks() {
//         AddBlocks(instructions);
//         AddBlocks(reporters);
//     }
//
// A block that waits calls `done` later, and says to it what ends the wait when the thread is interrupted. Errors end
// the block, never the program. A family whose rows hold more than a function has a class that takes the row, and adds
// it by `BlockImplementations::AddInstruction`; a reporter that remembers something is added by `AddReporter`.
// Tests write programs with the new blocks and let them run: tests/qbe/execution/ProgramRun.h, with simulated hubs
// tests/qbe/hardware/HubRun.h.
namespace Programming {

struct InstructionRow {
    using Instant = void (*)(const Operands& read, ExecutionThread& thread);
    using Waiting = void (*)(InstructionBlock& block, ExecutionThread& thread, Completion done);

    const char* TypeName;
    std::variant<Instant, Waiting> Execute;
};

struct ReporterRow {
    const char* TypeName;
    OperatorValue::Function Evaluate;
};

void AddBlocks(std::span<const InstructionRow> rows);
void AddBlocks(std::span<const ReporterRow> rows);

// Each block gets its own `Reporter`, made of its parameters.
template <class Reporter>
void AddReporter(std::string_view typeName) {
    BlockImplementations::AddValue(typeName, [](DataBlockDefinition&, ParameterList parameters) {
        return std::make_shared<Reporter>(parameters);
    });
}

} // namespace Programming
