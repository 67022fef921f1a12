#pragma once

#include "Block.h"

namespace Programming {

// One formal parameter of a user-made block, as it is stored.
struct PFormalParameter {
    PDataType type = PDataType::Bool;
    MaybeFlavour valueFlavour, configuredFlavour;
    ProgramValue defaultValue, minValue, maxValue;
    bool inheritMinMaxValues = false;
    std::string customFlavourIconPath, name;

    MaybeFlavour EffectiveValueFlavour() const { return configuredFlavour ? configuredFlavour : valueFlavour; }
};

// A user-made block, as it is stored.
struct PCompositeBlockDefinition {
    BlockType blockType = BlockType::Instruction;
    bool variant = false; // a tap on the trigger starts its strip
    std::optional<BlockShape> shape;
    bool colorable = false;
    std::int64_t order = 0;
    bool editable = false;
    BlockCategory category = BlockCategory::Composite;
    std::vector<std::string> tags;
    std::vector<PFormalParameter> parameters;
    int numberOfInnerSequences = 0;
    std::optional<PDataType> outputType;
    MaybeFlavour outputFlavour;
    bool showSingleParameterIcon = false;

    std::string typeName, folderName; // where it came from

    ValueFlavour OutputFlavour() const { return outputFlavour.value_or(ValueFlavour::Plain); }
};

// A record cannot be used as a program.
class ProgramValidationException : public std::runtime_error {
    using runtime_error::runtime_error;
};

// What the definitions of user-made instructions, triggers and reporters share.
class ICompositeBlockDefinition {
public:
    // The stored record.
    const std::shared_ptr<PCompositeBlockDefinition> SerializableBlockDefinition;

    // After the user edited the block's canvas.
    void UpdateFormalParameterValueFlavours(std::span<const ValueFlavour> newFlavours);
    void UpdateOutputType(std::optional<PDataType> dataType, bool blockIsInUse);
    void UpdateOutputFlavour(ValueFlavour newFlavour) { SerializableBlockDefinition->outputFlavour = newFlavour; }

protected:
    explicit ICompositeBlockDefinition(std::shared_ptr<PCompositeBlockDefinition> record)
        : SerializableBlockDefinition(std::move(record)) {}
    virtual ~ICompositeBlockDefinition() = default;
    virtual const ParameterDefinitions& FormalParameters() const = 0;
};

// Fails with what is wrong when the record makes no block.
std::shared_ptr<BlockDefinition> CreateCompositeBlockDefinition(std::shared_ptr<PCompositeBlockDefinition> record);

} // namespace Programming
