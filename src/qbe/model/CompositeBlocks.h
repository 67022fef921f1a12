#pragma once

#include "Block.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming {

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
