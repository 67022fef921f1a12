#include "ProgramValidator.h"

#include "ProjectBlocks.h"

#include <algorithm>

namespace Programming {

namespace {

Value Converted(const Value& literal, ParameterValueType type) {
    switch (type) {
    case ParameterValueType::Boolean:
        return std::holds_alternative<bool>(literal) ? literal : AsBooleanValue(literal);
    case ParameterValueType::String:
        return std::holds_alternative<std::string>(literal) ? literal : Value();
    default:
        return FindNumber(literal) ? literal : AsNumberValue(literal);
    }
}

class Fitting {
public:
    explicit Fitting(const ProjectBlocks::Definitions& definitions) : blocks(definitions) {}

    void KeepLanesInUse(const PSequence& sequence) const {
        for (auto& instruction : sequence.instructions) {
            if (!instruction.innerSequences)
                continue;
            auto& lanes = *instruction.innerSequences;
            for (auto& lane : lanes)
                KeepLanesInUse(lane);
            auto definition = UserMade(blocks.Find(instruction.operation).get());
            if (!definition || definition->blockType == BlockType::Reporter ||
                BlockDefinition::TypeNameIsLibraryBlock(instruction.operation))
                continue;
            auto last =
                std::find_if(lanes.rbegin(), lanes.rend(), [](auto& lane) { return !lane.instructions.empty(); });
            auto used = std::min<std::ptrdiff_t>(lanes.rend() - last, PCompositeBlockDefinition::MostInnerSequences);
            definition->numberOfInnerSequences = std::max(definition->numberOfInnerSequences, static_cast<int>(used));
        }
    }

    void Fit(PCanvas& canvas, const PCompositeBlockDefinition* owner) {
        around = owner;
        std::vector<Positioned<PSequence>> looseStrips;
        std::vector<Positioned<PDataBlock>> looseReporters;
        auto dropLoose = [&](Engine::Vector2 place) {
            auto below = [&] { return place = place - Engine::Vector2{0, 2}; };
            for (auto& strip : strips)
                looseStrips.push_back({std::move(strip), below()});
            for (auto& reporter : reporters)
                looseReporters.push_back({std::move(reporter), below()});
            strips.clear();
            reporters.clear();
        };
        for (auto& strip : std::exchange(canvas.positionedSequences, {})) {
            // Only removes a strip that loses all its blocks here. If a file contains an empty strip, it is damaged.
            bool wasEmpty = strip.PositionedObject.instructions.empty();
            Fit(strip.PositionedObject);
            if (wasEmpty || !strip.PositionedObject.instructions.empty())
                canvas.positionedSequences.push_back(std::move(strip));
            dropLoose(strip.position);
        }
        for (auto& reporter : std::exchange(canvas.positionedDataBlocks, {})) {
            auto definition = Fit(reporter.PositionedObject);
            if (!definition && UserMade(reporter.PositionedObject))
                TakeOut(reporter.PositionedObject);
            else
                canvas.positionedDataBlocks.push_back(reporter);
            dropLoose(reporter.position);
        }
        std::ranges::move(looseStrips, std::back_inserter(canvas.positionedSequences));
        std::ranges::move(looseReporters, std::back_inserter(canvas.positionedDataBlocks));
    }

private:
    static PCompositeBlockDefinition* UserMade(const BlockDefinition* definition) {
        auto userMade = dynamic_cast<const ICompositeBlockDefinition*>(definition);
        return userMade ? userMade->SerializableBlockDefinition.get() : nullptr;
    }

    PCompositeBlockDefinition* UserMade(const PBlock& block) const {
        return UserMade(blocks.Find(block.operation).get());
    }
    static std::size_t LanesOf(const PCompositeBlockDefinition& userMade) {
        return userMade.blockType == BlockType::Reporter ? 0
                                                         : static_cast<std::size_t>(userMade.numberOfInnerSequences);
    }

    // Takes out custom blocks that have become reporters since, and those that have become triggers but are not first.
    void Fit(PSequence& sequence, bool isLane = false) {
        for (auto& instruction : std::exchange(sequence.instructions, {})) {
            auto definition = blocks.Find(instruction.operation);
            FitInputs(instruction, definition.get());
            auto userMade = UserMade(definition.get());
            if (userMade)
                FitLanes(instruction.innerSequences, LanesOf(*userMade));
            if (instruction.operation == "SwitchCase")
                FitCases(instruction);
            if (instruction.innerSequences)
                for (auto& lane : *instruction.innerSequences)
                    Fit(lane, true);
            auto type = userMade ? userMade->blockType : BlockType::Instruction;
            if (type == BlockType::Reporter)
                static_cast<PBlock&>(reporters.emplace_back()) = std::move(instruction);
            else if (type == BlockType::Trigger && (isLane || !sequence.instructions.empty()))
                strips.push_back({{std::move(instruction)}});
            else
                sequence.instructions.push_back(std::move(instruction));
        }
    }

    // Takes a reporter out of its input. A custom block may have become an instruction or a trigger since.
    void TakeOut(PDataBlock& reporter) {
        auto userMade = UserMade(reporter);
        if (!userMade || userMade->blockType == BlockType::Reporter)
            return reporters.push_back(std::move(reporter));
        auto& instruction = strips.emplace_back().instructions.emplace_back();
        static_cast<PBlock&>(instruction) = std::move(reporter);
        FitLanes(instruction.innerSequences, LanesOf(*userMade));
    }

    // Gives each lane of a switch a case, except the last lane, which runs if no case matches.
    static void FitCases(PInstruction& instruction) {
        auto lanes = instruction.innerSequences ? instruction.innerSequences->size() : 0;
        if (lanes == 0)
            return;
        auto cases = instruction.auxiliaryParams.value_or(std::vector<Value>());
        cases.resize(lanes - 1);
        int number = 0;
        auto isUsed = [&](auto& value) { return FindNumber(value) == number; };
        for (auto& value : cases)
            if (!FindNumber(value)) {
                do
                    ++number;
                while (std::ranges::any_of(cases, isUsed));
                value = static_cast<float>(number);
            }
        instruction.auxiliaryParams = std::move(cases);
    }

    void FitLanes(std::optional<std::vector<PSequence>>& lanes, std::size_t count) {
        if (!lanes && count == 0)
            return;
        if (!lanes)
            lanes.emplace();
        for (; lanes->size() > count; lanes->pop_back()) {
            Fit(lanes->back());
            if (!lanes->back().instructions.empty())
                strips.push_back(std::move(lanes->back()));
        }
        lanes->resize(count);
    }

    // Adapts the reporter and returns its definition. Inside a custom block, some reporters return the block's
    // parameters. If the type of such a parameter has changed, its reporter is replaced with the one for the new type.
    std::shared_ptr<DataBlockDefinition> Fit(PDataBlock& reporter) {
        auto definition = blocks.Find(reporter.operation);
        if (auto parameter = dynamic_cast<const ParameterDataBlockDefinition*>(definition.get())) {
            auto index = static_cast<std::size_t>(parameter->ParameterNr() - 1);
            if (around && around->parameters && index < around->parameters->size()) {
                auto type = ParameterValueTypeFor((*around->parameters)[index].type);
                auto name = ParameterDataBlockDefinition::TypeNameFor(parameter->ParameterNr(), type);
                if (auto fitting = blocks.Find(name)) {
                    reporter.operation = name;
                    definition = fitting;
                }
            }
        }
        FitInputs(reporter, definition.get());
        return std::dynamic_pointer_cast<DataBlockDefinition>(definition);
    }

    void FitInputs(PBlock& block, const BlockDefinition* definition) {
        bool isUserMade = UserMade(definition);
        static const ParameterDefinitions unknown;
        auto& parameters = definition ? definition->ParameterDefinitions() : unknown;
        if (isUserMade && block.literalParams) {
            auto& literals = *block.literalParams;
            literals.resize(std::min(literals.size(), parameters.size()));
            auto& before = block.literalsBeforeConversion;
            before.resize(literals.size());
            for (std::size_t i = 0; i < literals.size(); ++i) {
                auto type = parameters[i]->ValueType;
                auto fitting = Converted(literals[i], type);
                if (fitting == literals[i])
                    continue;
                // If an undo has changed the type back, restores the earlier value. Otherwise, 66 would become 1.
                if (Converted(before[i], type) == before[i])
                    fitting = before[i];
                before[i] = std::exchange(literals[i], fitting);
            }
        }
        if (!block.blockParams)
            return;
        auto& plugged = *block.blockParams;
        for (std::size_t i = 0; i < plugged.size(); ++i) {
            if (!plugged[i])
                continue;
            auto reporter = Fit(*plugged[i]);
            // Removes a reporter that does not fit if a changed custom block can be the reason, or if the block that it
            // is plugged into has no inputs any more. In all other cases, the file is damaged. The reporter then stays,
            // so that the validation reports it.
            bool mayHaveChanged = isUserMade || (definition && parameters.empty()) || UserMade(*plugged[i]) ||
                                  dynamic_cast<const ParameterDataBlockDefinition*>(reporter.get());
            bool fits = i < parameters.size() && reporter &&
                        TypeConversionIsLegal(reporter->ValueType(), parameters[i]->ValueType);
            if (mayHaveChanged && !fits) {
                TakeOut(*plugged[i]);
                plugged[i].reset();
            }
        }
        if (isUserMade)
            plugged.resize(std::min(plugged.size(), parameters.size()));
    }

    const ProjectBlocks blocks;
    // The custom block whose inside is adapted, or null for the main canvas.
    const PCompositeBlockDefinition* around = nullptr;
    // Blocks that no longer fit and were removed from the current strip. They are then placed below this strip.
    std::vector<PSequence> strips;
    std::vector<PDataBlock> reporters;
};

} // namespace

void FitUsesToDefinitions(PProject& project) {
    Fitting fitting(project.compositeBlockDefinitions);
    auto forEachCanvas = [&](auto action) {
        action(project.program->mainCanvas, nullptr);
        for (auto& definition : project.compositeBlockDefinitions)
            action(definition->canvas, definition.get());
    };
    forEachCanvas([&](PCanvas& canvas, auto) {
        for (auto& strip : canvas.positionedSequences)
            fitting.KeepLanesInUse(strip.PositionedObject);
    });
    forEachCanvas([&](PCanvas& canvas, const PCompositeBlockDefinition* owner) { fitting.Fit(canvas, owner); });
}

} // namespace Programming
