#pragma once

#include "ExecutionThread.h"
#include "qbe/model/OperatorValues.h"

// How to implement blocks. A family of blocks usually has one file in qbe/blocks or qbe/hardware. Its tables map the
// type name of a block, as in BlockCatalogue.cpp, to the function that runs it. A function such as `AddTimerBlocks`
// registers the tables; the app calls it before it creates the first block.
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
// A block that takes time calls `done` when it is finished. With `done.RegisterInterruptionListener` it says what to
// stop if the thread is interrupted before that. An exception ends only the block, not the program.
//
// If a function is not enough to run a block, derive a class from `IInstructionInterpreter`, and register the class
// with `BlockImplementations::AddInstruction`. Register a reporter that keeps state with `AddReporter`.
//
// To test blocks, run a program with tests/qbe/execution/ProgramRun.h, or with simulated hubs:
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

// Registers a reporter that keeps state. Each block gets its own `Reporter`, constructed from the parameters of the
// block.
template <class Reporter>
void AddReporter(std::string_view typeName) {
    BlockImplementations::AddValue(typeName, [](DataBlockDefinition&, ParameterList parameters) {
        return std::make_shared<Reporter>(parameters);
    });
}

} // namespace Programming
