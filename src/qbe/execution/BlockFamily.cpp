/*
 * Registers the rows of block tables as factories in `BlockImplementations`. An instruction gets
 * an interpreter that calls the function in its row, and a reporter becomes an `OperatorValue`
 * around its function.
 */
#include "BlockFamily.h"

namespace Programming {

namespace {

class FunctionInstruction final : public IInstructionInterpreter {
public:
    explicit FunctionInstruction(const InstructionRow& newRow) : row(newRow) {}

    void Execute(InstructionBlock& instruction, ExecutionThread& thread, Completion completionAction) override {
        // A waiting function receives the completion and reports its own end, so it must not be
        // completed here as well.
        if (auto waiting = std::get_if<InstructionRow::Waiting>(&row.Execute)) {
            (*waiting)(instruction, thread, std::move(completionAction));
            return;
        }
        std::get<InstructionRow::Instant>(row.Execute)(Operands(instruction.Parameters(), thread.Scope()), thread);
        completionAction();
    }

private:
    const InstructionRow row;
};

} // namespace

void AddBlocks(std::span<const InstructionRow> rows) {
    // Each factory keeps a copy of its row, because it runs after this loop has ended.
    for (auto& row : rows)
        BlockImplementations::AddInstruction(row.TypeName,
                                             [row] { return std::make_unique<FunctionInstruction>(row); });
}

void AddBlocks(std::span<const ReporterRow> rows) {
    for (auto& row : rows)
        BlockImplementations::AddValue(row.TypeName, [function = row.Evaluate](auto&, ParameterList parameters) {
            return std::make_shared<OperatorValue>(parameters, function);
        });
}

} // namespace Programming
