/*
 * Stores and fetches the variables of a program and controls its timer. Each function reaches its
 * data through the scope in `read`, so the same block can work on different variables in different
 * scopes.
 */
#include "CoreBlocks.h"

#include "qbe/execution/BlockFamily.h"

namespace Programming {

namespace {

VariableName Variable(const Operands& read) {
    return {VariableKind::Own, read.Int(0)};
}

constexpr InstructionRow instructions[]{
    {"GlobalVariableStore",
     [](const Operands& read, ExecutionThread&) {
         // The value is stored as `Raw` returns it, without being read as a number or a boolean
         // first.
         read.Scope.GlobalVariableScope().SetValue(Variable(read), read.Raw(1));
     }},
    {"LocalVariableStore",
     [](const Operands& read, ExecutionThread&) {
         read.Scope.LocalVariableScope().SetValue(Variable(read), read.Raw(1));
     }},
    {"TimerPreset", [](const Operands& read, ExecutionThread&) { read.Scope.Timer().StartTimer(read.Number(0)); }},
    {"TimerReset", [](const Operands& read, ExecutionThread&) { read.Scope.Timer().StartTimer(0); }},
    {"TimerStop", [](const Operands& read, ExecutionThread&) { read.Scope.Timer().StopTimer(); }},
};

constexpr ReporterRow reporters[]{
    {"GlobalVariableFetch",
     [](const Operands& read) { return read.Scope.GlobalVariableScope().GetValue(Variable(read)); }},
    {"LocalVariableFetch",
     [](const Operands& read) { return read.Scope.LocalVariableScope().GetValue(Variable(read)); }},
    {"ReportValueFromOutsideQBE",
     [](const Operands& read) {
         // The kind is part of the name, so value 3 from the app and the program's own variable 3
         // are separate. BlockHandling::SetReporterVariable writes these values.
         return read.Scope.GlobalVariableScope().GetValue({VariableKind::FromOutside, read.Int(0)});
     }},
    {"TimerRead", [](const Operands& read) -> Value { return read.Scope.Timer().GetTimerValue(); }},
};

} // namespace

void AddVariableBlocks() {
    AddBlocks(instructions);
    AddBlocks(reporters);
}

} // namespace Programming
