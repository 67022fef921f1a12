#pragma once

#include "BlockImplementation.h"
#include "Parameter.h"
#include "devicesdk/protocol/IOType.h"
#include "qbe/records/BlockKinds.h"

#include <cstdint>

namespace Programming {

BlockType CorrespondingBlockType(BlockShape shape);
// Whether a block of this shape can follow another block.
bool HasFlowInSnapPoint(BlockShape shape);
// Whether another block can follow a block of this shape.
bool HasFlowOutSnapPoint(BlockShape shape);

enum class PaletteVisibilityMode { Always, OnlyAtomic, OnlyCompositeEdit };

class BlockDefinition;

// What the palette needs to know about a block. A library block is only loaded when more than its name or category is
// needed.
class IBlockDefinitionMetadataView {
public:
    virtual ~IBlockDefinitionMetadataView() = default;
    virtual const std::string& TypeName() const = 0;
    virtual BlockCategory Category() const = 0;
    virtual std::int64_t Order() const = 0;
    virtual BlockShape Shape() const = 0;
    virtual const std::vector<std::string>& Tags() const = 0;
    virtual PaletteVisibilityMode PaletteVisibility() const = 0;
    virtual std::shared_ptr<BlockDefinition> GetBlockDefinition() = 0;
};

using ParameterDefinitions = std::vector<std::shared_ptr<ParameterDefinition>>;

struct BlockDefinitionRecord {
    std::string TypeName{};
    BlockCategory Category = BlockCategory::Undefined;
    std::int64_t Order = 0;
    std::vector<std::string> Tags{};
    BlockShape Shape = BlockShape::Regular;
    PaletteVisibilityMode PaletteVisibility = PaletteVisibilityMode::Always;
    Programming::ParameterDefinitions ParameterDefinitions{};
    Programming::ParameterDefinitions AuxiliaryParameterDefinitions{}; // the numbers of the cases of a switch
    bool ShowSingleParameterIcon = false;
    std::string ExtensionModuleName{};
};

// Describes a type of block: its name, appearance, parameters and implementation.
class BlockDefinition : public IBlockDefinitionMetadataView, public std::enable_shared_from_this<BlockDefinition> {
public:
    explicit BlockDefinition(BlockDefinitionRecord newRecord) : record(std::move(newRecord)) {}
    BlockDefinition(const BlockDefinition&) = delete;
    BlockDefinition& operator=(const BlockDefinition&) = delete;

    const std::string& TypeName() const override { return record.TypeName; }
    BlockCategory Category() const override { return record.Category; }
    std::int64_t Order() const override { return record.Order; }
    BlockShape Shape() const override { return record.Shape; }
    const std::vector<std::string>& Tags() const override { return record.Tags; }
    PaletteVisibilityMode PaletteVisibility() const override { return record.PaletteVisibility; }
    std::shared_ptr<BlockDefinition> GetBlockDefinition() override { return shared_from_this(); }

    const Programming::ParameterDefinitions& ParameterDefinitions() const { return record.ParameterDefinitions; }
    const Programming::ParameterDefinitions& AuxiliaryParameterDefinitions() const {
        return record.AuxiliaryParameterDefinitions;
    }
    bool ShowSingleParameterIcon() const { return record.ShowSingleParameterIcon; }
    const std::string& ExtensionModuleName() const { return record.ExtensionModuleName; }
    // Replaces the definition of one parameter. Null removes the parameter, and the others keep their indexes.
    void SetParameterDefinition(std::size_t index, std::shared_ptr<ParameterDefinition> definition);

    bool IsLibraryBlock() const { return TypeNameIsLibraryBlock(TypeName()); }
    static bool TypeNameIsLibraryBlock(std::string_view typeName) { return typeName.starts_with('/'); }

protected:
    // The name under which the implementation is registered in `BlockImplementations`.
    virtual std::string_view ImplementationName() const { return TypeName(); }

private:
    BlockDefinitionRecord record;
};

std::string ToText(const BlockDefinition& definition);

class InstructionBlockDefinition : public BlockDefinition {
public:
    explicit InstructionBlockDefinition(BlockDefinitionRecord newRecord, int numberOfInnerSequences = 0)
        : BlockDefinition(std::move(newRecord)), innerSequences(numberOfInnerSequences) {}

    int NumberOfInnerSequences() const { return innerSequences; }
    // Returns the interpreter that all blocks of this type share, or null if there is no implementation.
    virtual IInstructionInterpreter* Interpreter();

private:
    const int innerSequences;
    std::unique_ptr<IInstructionInterpreter> interpreter;
};

// Describes a trigger: a block that starts its strip when a condition is met.
class TriggerBlockDefinition : public InstructionBlockDefinition {
public:
    using InstructionBlockDefinition::InstructionBlockDefinition;

    IInstructionInterpreter* Interpreter() final { return TriggerInterpreter(); }
    virtual ITriggerInterpreter* TriggerInterpreter();

private:
    std::unique_ptr<ITriggerInterpreter> triggerInterpreter;
};

// Describes a reporter.
class DataBlockDefinition : public BlockDefinition {
public:
    DataBlockDefinition(BlockDefinitionRecord newRecord, ParameterValueType valueType,
                        Programming::OutputValueFlavourRule flavourRule = {},
                        std::vector<Voxa::IOType> hardwareTypes = {})
        : BlockDefinition(std::move(newRecord)),
          type(valueType),
          rule(flavourRule),
          hardware(std::move(hardwareTypes)) {}

    ParameterValueType ValueType() const { return type; }
    virtual Programming::OutputValueFlavourRule OutputValueFlavourRule() const { return rule; }
    // The types of services, such as sensors and motors, that the value is read from.
    const std::vector<Voxa::IOType>& HardwareTypeIds() const { return hardware; }
    // Creates the object that computes the value of one block from the parameters of that block. Returns null if there
    // is no implementation.
    virtual std::shared_ptr<IValueProvider> CreateValue(ParameterList parameters);

private:
    const ParameterValueType type;
    Programming::OutputValueFlavourRule rule;
    std::vector<Voxa::IOType> hardware;
};

class CommentBlockDefinition : public BlockDefinition {
public:
    using BlockDefinition::BlockDefinition;
};

// Two types of blocks that can only be used inside a custom block. `StripParameter` runs the lane of the custom block,
// and `Parameter` returns the value of a parameter of the custom block. Lanes and parameters are counted from 1.

class StripParameterBlockDefinition final : public InstructionBlockDefinition {
public:
    static constexpr int NumberOfStripsAllowed = 1;

    explicit StripParameterBlockDefinition(int parameterNr);
    static std::string TypeNameFor(int parameterNr);
    static bool OwnsTypeName(std::string_view typeName) { return typeName.starts_with("StripParameter-"); }

    int ParameterNr() const { return number; }

protected:
    std::string_view ImplementationName() const override { return "StripParameter"; }

private:
    const int number;
};

class ParameterDataBlockDefinition final : public DataBlockDefinition {
public:
    ParameterDataBlockDefinition(int parameterNr, ParameterValueType parameterType);
    static std::string TypeNameFor(int parameterNr, ParameterValueType parameterType);
    static bool OwnsTypeName(std::string_view typeName) { return typeName.starts_with("Parameter-"); }

    int ParameterNr() const { return number; }
    std::shared_ptr<IValueProvider> CreateValue(ParameterList parameters) override;

private:
    const int number;
};

} // namespace Programming
