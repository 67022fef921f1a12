/*
 * Sorts block shapes into triggers, reporters and instructions, and derives from that where blocks
 * can snap together in a flow. Block definitions turn their implementation name into interpreters
 * or value providers through BlockImplementations, while the numbered parameter placeholders at
 * the end build their own records and type names from a parameter number.
 */
#include "BlockDefinition.h"

#include "OperatorValues.h"

#include <stdexcept>

namespace Programming {

BlockType CorrespondingBlockType(BlockShape shape) {
    using enum BlockShape;
    switch (shape) {
    case Start:
    case Pill:
        return BlockType::Trigger;
    case BinaryInput:
    case RegularData:
        return BlockType::Reporter;
    case Regular:
    case End:
    case Loop:
    case IfElse:
    case LoopForever:
    case Context:
    case Comment:
    case SwitchCase:
        return BlockType::Instruction;
    }
    // Reached only when the value matches no case above, so both snap point checks below can throw
    // as well.
    throw std::invalid_argument("shape=" + ToText(shape));
}

bool HasFlowInSnapPoint(BlockShape shape) {
    return CorrespondingBlockType(shape) == BlockType::Instruction;
}

// Pill needs its own test because it counts as a trigger, as Start does, yet only Start lets a
// flow leave it. End and LoopForever are instructions that accept a flow but pass none on.
bool HasFlowOutSnapPoint(BlockShape shape) {
    return shape != BlockShape::End && shape != BlockShape::LoopForever && shape != BlockShape::Pill &&
           CorrespondingBlockType(shape) != BlockType::Reporter;
}

// Grows the list on demand: index 3 on a one-entry list resizes it to four, leaving slots 1 and 2
// null. Passing null clears a slot.
void BlockDefinition::SetParameterDefinition(std::size_t index, std::shared_ptr<ParameterDefinition> definition) {
    auto& definitions = record.ParameterDefinitions;
    if (index >= definitions.size())
        definitions.resize(index + 1);
    definitions[index] = std::move(definition);
    // Keeps the last entry non-null, so the size is the highest used index plus one. Gaps before
    // it stay null, and readers must expect them.
    while (!definitions.empty() && !definitions.back())
        definitions.pop_back();
}

std::string ToText(const BlockDefinition& definition) {
    return "Definition: " + definition.TypeName() + ", " + ToText(definition.Category()) + ", " +
           ToText(definition.Shape());
}

// Created on the first call and kept by the definition, which retains ownership of the returned
// pointer. A null result is not remembered, so the next call tries again.
IInstructionInterpreter* InstructionBlockDefinition::Interpreter() {
    if (!interpreter)
        interpreter = BlockImplementations::CreateInstruction(ImplementationName());
    return interpreter.get();
}

ITriggerInterpreter* TriggerBlockDefinition::TriggerInterpreter() {
    if (!triggerInterpreter)
        triggerInterpreter = BlockImplementations::CreateTrigger(ImplementationName());
    return triggerInterpreter.get();
}

std::shared_ptr<IValueProvider> DataBlockDefinition::CreateValue(ParameterList parameters) {
    return BlockImplementations::CreateValue(ImplementationName(), *this, parameters);
}

namespace {

BlockDefinitionRecord PlaceholderRecord(std::string typeName, int number, BlockShape shape) {
    return {.TypeName = std::move(typeName),
            .Category = BlockCategory::Composite,
            .Order = number,
            .Shape = shape,
            .PaletteVisibility = PaletteVisibilityMode::OnlyCompositeEdit};
}

} // namespace

StripParameterBlockDefinition::StripParameterBlockDefinition(int parameterNr)
    : InstructionBlockDefinition(PlaceholderRecord(TypeNameFor(parameterNr), parameterNr, BlockShape::Regular)),
      number(parameterNr) {}

std::string StripParameterBlockDefinition::TypeNameFor(int parameterNr) {
    return "StripParameter-" + std::to_string(parameterNr);
}

ParameterDataBlockDefinition::ParameterDataBlockDefinition(int parameterNr, ParameterValueType parameterType)
    : DataBlockDefinition(
          PlaceholderRecord(TypeNameFor(parameterNr, parameterType), parameterNr, BlockShape::RegularData),
          parameterType),
      number(parameterNr) {}

std::string ParameterDataBlockDefinition::TypeNameFor(int parameterNr, ParameterValueType parameterType) {
    // The enum's numeric value picks the letter, so its order must match this string. Value 2 with
    // parameter number 3 gives "Parameter-B3"; the blank fills index 0, which is rejected below.
    constexpr std::string_view letters = " NBSI";
    auto index = static_cast<std::size_t>(parameterType);
    if (index == 0 || index >= letters.size())
        throw std::invalid_argument(ToText(parameterType));
    return std::string("Parameter-") + letters[index] + std::to_string(parameterNr);
}

// Ignores the argument list and hands over just the number, bypassing the lookup by implementation
// name that the base class uses.
std::shared_ptr<IValueProvider> ParameterDataBlockDefinition::CreateValue(ParameterList) {
    return std::make_shared<ParameterValue>(number);
}

} // namespace Programming
