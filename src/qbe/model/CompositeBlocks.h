#pragma once

#include "Block.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming {

// Thrown when a stored program or custom block is not valid.
class ProgramValidationException : public std::runtime_error {
    using runtime_error::runtime_error;
};

// The common base of the definitions of custom instructions, triggers and reporters.
class ICompositeBlockDefinition {
public:
    const std::shared_ptr<PCompositeBlockDefinition> SerializableBlockDefinition;

    // Update the definition after the user has edited the inside of the block.
    void UpdateFormalParameterValueFlavours(std::span<const ValueFlavour> newFlavours);
    void UpdateOutputType(std::optional<PDataType> dataType, bool blockIsInUse);
    void UpdateOutputFlavour(ValueFlavour newFlavour) { SerializableBlockDefinition->outputFlavour = newFlavour; }

protected:
    explicit ICompositeBlockDefinition(std::shared_ptr<PCompositeBlockDefinition> record)
        : SerializableBlockDefinition(std::move(record)) {}
    virtual ~ICompositeBlockDefinition() = default;
    virtual const ParameterDefinitions& FormalParameters() const = 0;
};

// Creates the definition of a custom block from its record. Throws an exception with the reason if the record does not
// describe a valid block.
std::shared_ptr<BlockDefinition> CreateCompositeBlockDefinition(std::shared_ptr<PCompositeBlockDefinition> record);

} // namespace Programming
