/*
 * Walks the live blocks of a canvas and builds records from them, noting on the way which flavours
 * the parameters of a custom block are used with. Each strip is followed block by block, with
 * recursion into inner lanes and plugged-in reporters. `Save` sends all strips and loose reporters
 * through one `Saving`, then moves the finished lists into the destination. The two functions at
 * the end record a single strip or reporter and drop the collected flavours.
 */
#include "ProjectSerializer.h"

#include "ValueFlavours.h"
#include "qbe/persistence/ProjectLinks.h"
#include "qbe/records/FeatureManager.h"

#include <algorithm>

namespace Programming {

namespace {

// The flavours of the parameters of a custom block, in order. A parameter that is not used has the flavour nullopt.
using ParameterFlavours = std::vector<MaybeFlavour>;

class Saving {
public:
    // A null `start` gives an empty sequence, so a lane whose first block is null still keeps its
    // place among the lanes.
    PSequence Record(const InstructionBlock* start) {
        PSequence sequence;
        for (auto block = start; block; block = block->NextInstruction())
            sequence.instructions.push_back(Record(*block));
        return sequence;
    }

    PDataBlock Record(const DataBlock& reporter) {
        PDataBlock record;
        RecordParameters(reporter, record);
        // Plugged-in reporters also come through here, by way of `RecordParameters`, so uses deep
        // inside an expression are counted too.
        if (auto parameter = dynamic_cast<const ParameterDataBlockDefinition*>(reporter.Definition().get()))
            RegisterUse(reporter, static_cast<std::size_t>(parameter->ParameterNr()));
        return record;
    }

    // Grows while blocks are recorded, so it is complete only after the last `Record` call.
    // Parameter 1 is at index 0.
    ParameterFlavours parameterValueFlavours;

private:
    PInstruction Record(const InstructionBlock& block) {
        PInstruction record;
        RecordParameters(block, record);
        for (auto& parameter : block.AuxiliaryParameters)
            record.AddAuxiliaryParameter(parameter->DefaultValueProvider->Value());
        if (block.InnerCount() > 0) {
            auto& lanes = record.innerSequences.emplace();
            for (auto first : block.Inners())
                lanes.push_back(Record(first));
        }
        return record;
    }

    void RecordParameters(const Block& block, PBlock& record) {
        record.operation = block.Definition()->TypeName();
        std::vector<Value> literals;
        std::vector<std::optional<PDataBlock>> plugged;
        for (auto& parameter : block.Parameters()) {
            // The literal is kept even if a reporter covers the input. Both lists get one entry
            // per parameter, so an index means the same input in each.
            literals.push_back(parameter->DefaultValueProvider->Value());
            auto reporter = parameter->Reporter();
            plugged.push_back(reporter ? std::optional(Record(*reporter)) : std::nullopt);
        }
        // If one literal is set, the empty ones are stored with it to keep the positions. A block
        // without parameters stores neither list.
        if (!std::ranges::all_of(literals, IsNone))
            record.literalParams = std::move(literals);
        if (std::ranges::any_of(plugged, [](auto& reporter) { return reporter.has_value(); }))
            record.blockParams = std::move(plugged);
    }

    // Inside a custom block, `reporter` returns the parameter with this number. The parameter gets the flavour of the
    // input into which the reporter is plugged. A parameter with several different flavours becomes a plain number.
    void RegisterUse(const DataBlock& reporter, std::size_t number) {
        // Only ever grows. If parameter 3 is met first, the size becomes 3 and entries 1 and 2
        // stay nullopt.
        parameterValueFlavours.resize(std::max(parameterValueFlavours.size(), number));
        auto place = ValueFlavourCalculator::TopIsConnected(reporter);
        // A loose reporter has extended the list but gives no flavour.
        if (!place)
            return;
        auto flavour = ValueFlavourCalculator::CalculateValueFlavour(*place);
        auto& known = parameterValueFlavours[number - 1];
        // Once two flavours have clashed, the entry stays `Plain`, because any other flavour
        // differs from it again.
        known = known && known != flavour ? ValueFlavour::Plain : flavour;
    }
};

// The block must have a view, since the position is read from it.
template <class Record>
Positioned<Record> At(const Block& block, Record record) {
    return {std::move(record), block.View->GetWorldPosition()};
}

} // namespace

ProjectSerializer::Interface ProjectSerializer::Save(const SnapBlockWorld& source, PCanvas& destination) {
    Saving saving;
    std::vector<Positioned<PSequence>> sequences;
    for (auto& start : GetSequences(source))
        sequences.push_back(At(*start, saving.Record(start.get())));

    Interface result;
    std::vector<Positioned<PDataBlock>> reporters;
    for (auto& reporter : GetExpressionRoots(source)) {
        // Only true before the first `push_back` below, so later reporters do not change the
        // output type or flavour.
        if (reporters.empty()) {
            result.OutputType = PDataTypeFor(reporter->ValueType());
            result.OutputValueFlavour = ValueFlavourCalculator::CalculateOutputValueFlavour(*reporter);
        }
        reporters.push_back(At(*reporter, saving.Record(*reporter)));
    }

    std::vector<Positioned<PCommentBlock>> comments;
    for (auto& comment : GetCommentBlocks(source))
        comments.push_back(At(*comment, PCommentBlock(comment->Definition()->TypeName(), comment->Identifier)));

    destination.positionedSequences = std::move(sequences);
    destination.positionedDataBlocks = std::move(reporters);
    // If comments are switched off, the canvas has none, and the stored ones must be kept.
    if (auto& features = FeatureManager::Instance; !features || features->FeatureIsEnabled(Feature::CommentBlocks))
        destination.positionedCommentBlocks = std::move(comments);
    for (auto flavour : saving.parameterValueFlavours)
        result.ParameterValueFlavours.push_back(flavour.value_or(ValueFlavour::Plain));
    return result;
}

Positioned<PSequence> ProjectSerializer::CreateSerializablePositionedSequence(const InstructionBlock& start) {
    return At(start, Saving().Record(&start));
}

Positioned<PDataBlock> ProjectSerializer::CreateSerializablePositionedDataBlock(const DataBlock& reporter) {
    return At(reporter, Saving().Record(reporter));
}

} // namespace Programming
