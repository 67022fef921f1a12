/*
 * Turns the stored record of a custom block into the definition from which such blocks are made.
 * `CreateCompositeBlockDefinition` picks a class by the block type. Its constructor derives and
 * checks the shape, converts the parameters and hands the result to the base class, so a record
 * that breaks one of these rules throws before a definition exists. The definition keeps a shared
 * pointer to the record, and the update functions later change that record or the parameter
 * definitions in place.
 */
#include "CompositeBlocks.h"

#include "foundation/logging/Log.h"
#include "qbe/files/Folders.h"

#include <algorithm>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.AbstractCompositeBlockDefinition");

namespace {

using Record = std::shared_ptr<PCompositeBlockDefinition>;

std::string Quoted(std::string_view text) {
    return "\"" + std::string(text) + "\"";
}

std::string FolderOf(const PCompositeBlockDefinition& record) {
    return Quoted(record.folder ? record.folder->LocalName() : record.typeName);
}

// Dereferences `record.shape` without a check, so it must be set. The callers ensure this: the
// shapes they assume for a missing override are ones they accept.
[[noreturn]] void FailWithUnsupported(std::string_view kind, const PCompositeBlockDefinition& record) {
    // `Comment` is reported as unknown, just like a number that has no enumerator name.
    bool known = *record.shape != BlockShape::Comment && !Engine::EnumName(*record.shape).empty();
    if (!known)
        throw ProgramValidationException("Unknown block shape: " + Quoted(ToText(*record.shape)) + " in " +
                                         FolderOf(record));
    throw ProgramValidationException("Unsupported " + std::string(kind) + " block shape override: " +
                                     Quoted(ToText(*record.shape)) + " in composite block: " + FolderOf(record));
}

BlockShape InstructionShape(const PCompositeBlockDefinition& record) {
    using enum BlockShape;
    int lanes = record.numberOfInnerSequences;
    // Without an override, the lanes decide: one lane gives `Loop`, or `Context` if the block is
    // colorable, two give `IfElse`, and any other number, such as 0 or 3, gives `Regular`.
    if (!record.shape) {
        if (lanes == 1)
            return record.colorable ? Context : Loop;
        return lanes == 2 ? IfElse : Regular;
    }
    // For example, `IfElse` with one lane throws, while `LoopForever` with one lane is returned
    // unchanged. The check matters because the constructor passes the number of lanes to the base
    // class separately from the shape.
    auto withLanes = [&](int needed) {
        if (lanes != needed)
            throw ProgramValidationException(
                "Block " + FolderOf(record) + " must have exactly " + std::to_string(needed) +
                " inner sequence to assume the the shape: " + Quoted(ToText(*record.shape)));
        return *record.shape;
    };
    switch (*record.shape) {
    case Regular:
    case End:
        return End;
    case Loop:
    case LoopForever:
    case Context:
        return withLanes(1);
    case IfElse:
        return withLanes(2);
    default:
        FailWithUnsupported("instruction", record);
    }
}

BlockShape TriggerShape(const PCompositeBlockDefinition& record) {
    auto shape = record.shape.value_or(BlockShape::Start);
    if (shape != BlockShape::Start && shape != BlockShape::Pill)
        FailWithUnsupported("trigger", record);
    return shape;
}

// An override can only repeat the one permitted shape; another one throws.
BlockShape ReporterShape(const PCompositeBlockDefinition& record) {
    if (record.shape.value_or(BlockShape::RegularData) != BlockShape::RegularData)
        FailWithUnsupported("reporter", record);
    return BlockShape::RegularData;
}

std::shared_ptr<ParameterDefinition> MakeParameter(const PFormalParameter& formal) {
    // A limit that is missing or not decimal leaves that side of the range open. The type is
    // tested first because `std::get<float>` throws if the value holds something else.
    auto limit = [](const std::optional<ProgramValue>& value) -> std::optional<float> {
        if (!value || value->Type() != ParameterValueType::Decimal)
            return std::nullopt;
        return std::get<float>(value->AsObjectValue());
    };
    // The constructor throws if the default value does not fit the type, so one bad default
    // prevents the definition of the whole block.
    return std::make_shared<ParameterDefinition>(formal.name.value_or(""), ParameterValueTypeFor(formal.type),
                                                 formal.EffectiveValueFlavour().value_or(ValueFlavour::Plain),
                                                 formal.defaultValue.value_or(ProgramValue()).AsObjectValue(),
                                                 limit(formal.minValue), limit(formal.maxValue),
                                                 formal.inheritMinMaxValues, formal.customFlavourIconPath.value_or(""));
}

// Takes the shape as an argument because `record.shape` is only an optional override, which the
// shape functions must resolve first.
BlockDefinitionRecord MakeRecord(const PCompositeBlockDefinition& record, BlockShape shape) {
    BlockDefinitionRecord definition{.TypeName = record.typeName,
                                     .Category = record.category,
                                     .Order = record.order,
                                     .Tags = record.tags.value_or(std::vector<std::string>()),
                                     .Shape = shape,
                                     .ShowSingleParameterIcon = record.showSingleParameterIcon};
    // Keeps the order of the record. `UpdateFormalParameterValueFlavours` relies on it, because it
    // matches flavours to parameters by index.
    if (record.parameters)
        std::ranges::transform(*record.parameters, std::back_inserter(definition.ParameterDefinitions), MakeParameter);
    return definition;
}

// Instructions and triggers share this class and differ only in the base class and in the function
// that chooses the shape.
template <class Base, BlockShape (*ShapeOf)(const PCompositeBlockDefinition&)>
class CompositeStripDefinition final : public Base, public ICompositeBlockDefinition {
public:
    // `Base` is constructed first, when `SerializableBlockDefinition` is not yet set. Its
    // arguments must therefore come from `record`.
    explicit CompositeStripDefinition(const Record& record)
        : Base(MakeRecord(*record, ShapeOf(*record)), record->numberOfInnerSequences),
          ICompositeBlockDefinition(record) {}

protected:
    std::string_view ImplementationName() const override { return "Composite"; }
    const ParameterDefinitions& FormalParameters() const override { return Base::ParameterDefinitions(); }
};

class CompositeReporterDefinition final : public DataBlockDefinition, public ICompositeBlockDefinition {
public:
    explicit CompositeReporterDefinition(const Record& record)
        : DataBlockDefinition(MakeRecord(*record, ReporterShape(*record)), OutputTypeOf(*record)),
          ICompositeBlockDefinition(record) {}

    // Asks the record on each call instead of keeping a copy, so that a flavour set by
    // `UpdateOutputFlavour` is not missed.
    Programming::OutputValueFlavourRule OutputValueFlavourRule() const override {
        return SerializableBlockDefinition->OutputFlavour();
    }

protected:
    std::string_view ImplementationName() const override { return "CompositeReporter"; }
    const Programming::ParameterDefinitions& FormalParameters() const override { return ParameterDefinitions(); }

private:
    // Static because it runs while the arguments of the base class are computed, before the object
    // is usable.
    static ParameterValueType OutputTypeOf(const PCompositeBlockDefinition& record) {
        if (!record.outputType)
            throw ProgramValidationException("Reporter " + FolderOf(record) + " has no output type");
        return ParameterValueTypeFor(*record.outputType);
    }
};

} // namespace

// Matches by position. With three definitions, two flavours change the first two and leave the
// third as it was; four flavours log an error and change all three. Parameters that share a
// definition see its new rule, because the definition is not replaced.
void ICompositeBlockDefinition::UpdateFormalParameterValueFlavours(std::span<const ValueFlavour> newFlavours) {
    auto& definitions = FormalParameters();
    if (newFlavours.size() > definitions.size())
        log.Error("UpdateFormalParameterValueFlavours: Bad length ", newFlavours.size(), ", expected ",
                  definitions.size());
    for (std::size_t i = 0; i < std::min(newFlavours.size(), definitions.size()); ++i)
        if (definitions[i]) // null if the parameter was removed but a later one still exists
            definitions[i]->ValueFlavourRule = newFlavours[i];
}

// A block that is no reporter loses its output type, whatever `dataType` says. For a reporter, an
// empty `dataType` leaves the type as it was.
void ICompositeBlockDefinition::UpdateOutputType(std::optional<PDataType> dataType, bool blockIsInUse) {
    auto& record = *SerializableBlockDefinition;
    if (record.blockType != BlockType::Reporter) {
        record.outputType.reset();
        return;
    }
    // If the reporter is in use, only accepts a new type that fits into the parameters that the reporter is plugged
    // into.
    auto present = ParameterValueTypeFor(record.outputType.value_or(PDataType::Dec));
    if (dataType && (!blockIsInUse || TypeConversionIsLegal(ParameterValueTypeFor(*dataType), present)))
        record.outputType = dataType;
}

std::shared_ptr<BlockDefinition> CreateCompositeBlockDefinition(std::shared_ptr<PCompositeBlockDefinition> record) {
    switch (record->blockType) {
    case BlockType::Instruction:
        return std::make_shared<CompositeStripDefinition<InstructionBlockDefinition, InstructionShape>>(record);
    case BlockType::Trigger:
        return std::make_shared<CompositeStripDefinition<TriggerBlockDefinition, TriggerShape>>(record);
    case BlockType::Reporter:
        return std::make_shared<CompositeReporterDefinition>(record);
    default:
        // This is no `ProgramValidationException`, so a handler for that class alone does not
        // catch it.
        throw std::invalid_argument(ToText(record->blockType));
    }
}

} // namespace Programming
