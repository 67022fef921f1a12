/*
 * Walks the canvases of a stored program and checks that its blocks are known, snap together and
 * get suitable values. A `Validation` goes from sequences to instructions, and from there into
 * lanes and plugged reporters by recursion, resolving type names through `ProjectBlocks`. The
 * first error leaves as an exception, while warnings collect in the object until `Result` hands
 * them over. The public check methods first set `around`, which decides whether parameter and lane
 * blocks are available.
 */
#include "ProgramValidator.h"

#include "ProjectBlocks.h"
#include "foundation/logging/Log.h"
#include "qbe/persistence/library/LibraryBlockDefinition.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ProgramValidator");

namespace {

using Warnings = ProgramValidator::Warnings;

std::string Quoted(const std::string& name) {
    return "\"" + name + "\"";
}

// The fold starts with a `std::string`, so that the parts can begin with two string literals,
// which cannot be added directly.
template <class... Parts>
[[noreturn]] void Fail(const Parts&... parts) {
    throw ProgramValidationException((std::string() + ... + parts));
}

template <class T>
std::span<const T> ElementsOf(const std::optional<std::vector<T>>& list) {
    return list ? std::span<const T>(*list) : std::span<const T>();
}

bool IsOfType(const Value& literal, ParameterValueType type) {
    try {
        ProgramValue(type, literal);
        return true;
    } catch (const std::invalid_argument&) {
        return false;
    }
}

// Accepts two values for "GlobalVariableFetch" in old programs, although this block has only one parameter now.
bool IsAcceptedLegacyParameterCount(const std::string& typeName, std::size_t count) {
    return typeName == "GlobalVariableFetch" && count == 2;
}

class Validation {
public:
    explicit Validation(const ProjectBlocks::Definitions& definitions) : blocks(definitions) {}

    void CheckCanvas(const PCanvas& canvas, const PCompositeBlockDefinition* owner) {
        around = owner;
        for (auto& strip : canvas.positionedSequences) {
            // Only sequences directly on a canvas must have a block. `CheckSequence` accepts an
            // empty one, so lanes may be empty.
            if (strip.PositionedObject.instructions.empty())
                Fail("Sequence cannot be empty");
            CheckSequence(strip.PositionedObject, false);
        }
        for (auto& reporter : canvas.positionedDataBlocks)
            CheckExpression(reporter.PositionedObject);
    }

    // Checks one of the lists of block types in `PProgram` that run before the program or in parallel to it.
    void CheckSpecialSequence(const std::string& name, const std::optional<std::vector<std::string>>& typeNames) {
        // Static, because `around` still points to it after this method has returned.
        static const PCompositeBlockDefinition nothing;
        around = &nothing;
        std::string place = "In " + name + " sequence: ";
        for (auto& typeName : ElementsOf(typeNames)) {
            std::shared_ptr<InstructionBlockDefinition> instruction;
            try {
                instruction = ResolveInstruction(typeName);
            } catch (const ProgramValidationException& error) {
                Fail(place, error.what());
            }
            if (!HasFlowInSnapPoint(instruction->Shape()))
                Fail(place, "Not an instruction block: ", Quoted(typeName));
            // The list stores nothing but type names, so there are no values or lanes for a block
            // that needs them.
            if (!instruction->ParameterDefinitions().empty())
                Fail(place, "Block ", Quoted(typeName), " is not allowed because it takes parameters");
            if (instruction->NumberOfInnerSequences() > 0)
                Fail(place, "Block ", Quoted(typeName), " is not allowed because it has inner sequences");
        }
    }

    Warnings Result() {
        // Must happen before the move below, which takes the list away. `Result` is therefore the
        // last call on a `Validation`.
        if (!warnings.empty())
            log.Warn(ProgramValidator::ToText(warnings));
        return std::move(warnings);
    }

private:
    // Compares each block with the one before it: for A -> B, A needs a flow-out and B a flow-in
    // snap point. The last block may lack a flow-out. Errors inside a block's lanes are found
    // before its own snap is checked.
    void CheckSequence(const PSequence& sequence, bool isInner) {
        const PInstruction* previous = nullptr;
        std::shared_ptr<BlockDefinition> previousDefinition;
        for (auto& instruction : sequence.instructions) {
            auto definition = CheckInstruction(instruction);
            bool hasFlowIn = HasFlowInSnapPoint(definition->Shape());
            if (previous && !(hasFlowIn && HasFlowOutSnapPoint(previousDefinition->Shape())))
                Fail("Invalid snap: ", Quoted(previous->operation), " -> ", Quoted(instruction.operation));
            // A block without flow-in may start a sequence on the canvas, but not a lane, where it
            // has to attach to the parent block.
            if (!previous && isInner && !hasFlowIn)
                Fail("Invalid snap: <parent> -> ", Quoted(instruction.operation));
            previous = &instruction;
            previousDefinition = std::move(definition);
        }
    }

    // Returns the definition so that `CheckSequence` need not resolve the name again, which would
    // also add the warnings twice.
    std::shared_ptr<BlockDefinition> CheckInstruction(const PInstruction& instruction) {
        auto& typeName = instruction.operation;
        auto definition = ResolveInstruction(typeName);
        CheckParameters(instruction, *definition);

        auto lanes = ElementsOf(instruction.innerSequences);
        bool isSwitch = typeName == "SwitchCase";
        auto expected = static_cast<std::size_t>(definition->NumberOfInnerSequences());
        // The lanes of a "SwitchCase" are checked against a fixed range, whatever its definition
        // says: 2 and 10 pass, 1 and 11 fail. Other blocks need the exact number, where a missing
        // list counts as 0.
        if (isSwitch ? lanes.size() < 2 || lanes.size() > 10 : lanes.size() != expected)
            Fail("Block ", Quoted(typeName), " has wrong number of inner sequences (", std::to_string(lanes.size()),
                 " vs expected ", isSwitch ? "2-10" : std::to_string(expected), ")");
        for (auto& lane : lanes)
            CheckSequence(lane, true);
        return definition;
    }

    ParameterValueType CheckExpression(const PDataBlock& reporter) {
        auto definition = std::dynamic_pointer_cast<DataBlockDefinition>(Resolve(reporter.operation));
        if (!definition)
            Fail("Not a reporter block: ", Quoted(reporter.operation));
        CheckParameters(reporter, *definition);
        return definition->ValueType();
    }

    void CheckParameters(const PBlock& block, const BlockDefinition& definition) {
        auto& parameters = definition.ParameterDefinitions();
        // Values stored for a block without parameters are ignored, not reported.
        if (parameters.empty())
            return;
        auto literals = ElementsOf(block.literalParams);
        auto plugged = ElementsOf(block.blockParams);
        auto name = Quoted(block.operation);
        auto checkCount = [&](std::size_t count, const char* kind) {
            // Too few values are fine: with 3 parameters, 2 pass and 4 fail.
            if (count > parameters.size())
                Fail("Block ", name, " has wrong number of ", kind, " parameters (", std::to_string(count),
                     " vs expected ", std::to_string(parameters.size()), ")");
        };
        if (!IsAcceptedLegacyParameterCount(block.operation, literals.size()))
            checkCount(literals.size(), "literal");
        checkCount(plugged.size(), "block");
        // `std::min` is needed for the old "GlobalVariableFetch": of its 2 literals, only the
        // first has a parameter to compare with.
        for (std::size_t i = 0; i < std::min(literals.size(), parameters.size()); ++i)
            if (!IsOfType(literals[i], parameters[i]->ValueType))
                Fail("Block ", name, " has invalid literal parameter type for parameter #", std::to_string(i + 1));
        // `checkCount` has made sure that `parameters[i]` exists. A null entry is a parameter
        // without a plugged block. Unlike literals, reporters may have another type if it can be
        // converted.
        for (std::size_t i = 0; i < plugged.size(); ++i)
            if (plugged[i] && !TypeConversionIsLegal(CheckExpression(*plugged[i]), parameters[i]->ValueType))
                Fail("Block ", name, " has invalid block parameter type for parameter #", std::to_string(i + 1));
    }

    std::shared_ptr<InstructionBlockDefinition> ResolveInstruction(const std::string& typeName) {
        auto definition = std::dynamic_pointer_cast<InstructionBlockDefinition>(Resolve(typeName));
        if (!definition)
            Fail("Not an instruction block: ", Quoted(typeName));
        return definition;
    }

    std::shared_ptr<BlockDefinition> Resolve(const std::string& typeName) {
        auto definition = blocks.Find(typeName);
        if (!definition)
            Fail("Unknown block: ", Quoted(typeName));
        // Must come before the casts in the callers, which would report a failed library block as
        // being of the wrong kind and hide the reason.
        if (auto erroneous = dynamic_cast<const ErroneousCompositeBlockDefinition*>(definition.get()))
            Fail("Library block ", Quoted(typeName), " had an error. \n", erroneous->Exception);
        if (!IsAvailable(*definition))
            Fail("Block is not available in this context: ", Quoted(typeName));
        // Runs for each use, so a block used 3 times adds 3 warnings. Two loops put "obsolete"
        // before "deprecated", whatever the order of the tags.
        for (auto& tag : definition->Tags())
            if (tag == "obsolete")
                warnings.push_back("Reference to obsolete block: '" + typeName + "'");
        for (auto& tag : definition->Tags())
            if (tag == "deprecated")
                warnings.push_back("Reference to deprecated block: '" + typeName +
                                   "'. It is not recommended to use this block.");
        return definition;
    }

    // The blocks for parameters and lanes are only available inside a custom block that has them.
    bool IsAvailable(const BlockDefinition& definition) const {
        // With 2 inner sequences, number 2 is available and number 3 is not. On the main canvas
        // `around` is null, so no such block is.
        if (auto strip = dynamic_cast<const StripParameterBlockDefinition*>(&definition))
            return around && strip->ParameterNr() <= around->numberOfInnerSequences;
        if (auto parameter = dynamic_cast<const ParameterDataBlockDefinition*>(&definition)) {
            auto formal = around ? ElementsOf(around->parameters) : std::span<const PFormalParameter>();
            // Parameter numbers start at 1. A 0 would wrap around to a huge index, which the
            // comparison with the size rejects.
            auto index = static_cast<std::size_t>(parameter->ParameterNr() - 1);
            return index < formal.size() && ParameterValueTypeFor(formal[index].type) == parameter->ValueType();
        }
        return true;
    }

    const ProjectBlocks blocks;
    const PCompositeBlockDefinition* around = nullptr; // the block whose inside is checked; null for the main canvas
    Warnings warnings;
};

} // namespace

Warnings ProgramValidator::ValidateProject(const PProject& project) {
    Validation validation(project.compositeBlockDefinitions);
    auto& program = *project.program;
    validation.CheckCanvas(program.mainCanvas, nullptr);
    validation.CheckSpecialSequence("calibration", program.calibration);
    validation.CheckSpecialSequence("initialization", program.initialization);
    validation.CheckSpecialSequence("backdrop", program.backdrops);
    for (auto& definition : project.compositeBlockDefinitions)
        validation.CheckCanvas(definition->canvas, definition.get());
    return validation.Result();
}

Warnings ProgramValidator::ValidateLibraryCompositeBlock(const PCompositeBlockDefinition& definition) {
    Validation validation({});
    validation.CheckCanvas(definition.canvas, &definition);
    return validation.Result();
}

std::string ProgramValidator::ToText(const Warnings& warnings) {
    std::string text = "Warnings: ";
    // Compares addresses to find the first entry, because the same text can occur more than once.
    for (auto& warning : warnings)
        text += (&warning == &warnings.front() ? "" : "\n") + warning;
    return text;
}

} // namespace Programming
