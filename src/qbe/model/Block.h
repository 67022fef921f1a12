#pragma once

#include "BlockDefinition.h"
#include "ExecutionStripID.h"
#include "qbe/snap/ISnapBlock.h"

#include <any>

namespace Programming {

class DataBlock;
class InstructionBlock;

// Which strip runs a block, and for which of its instructions.
struct HighlightingSource {
    ExecutionStripID StripID;
    Engine::Ref<Block> InstructionBlock;

    friend bool operator==(const HighlightingSource&, const HighlightingSource&) = default;
};

// One live element of a program. Whoever keeps the first block of a strip keeps the strip; on a canvas, each view keeps
// its block.
class Block : public ISnapBlock {
public:
    explicit Block(std::shared_ptr<BlockDefinition> definition);

    // Never given twice while the app runs, unlike an address.
    const std::uint64_t Serial;

    const std::shared_ptr<BlockDefinition>& Definition() const { return definition; }
    const std::vector<std::unique_ptr<Parameter>>& Parameters() const { return parameters; }
    Parameter& FirstParameter() const { return *parameters.at(0); }
    std::vector<std::unique_ptr<Parameter>> AuxiliaryParameters;

    std::string Name() const override; // "Wait#17"
    Engine::Object* RootObject() const;
    Engine::Object* ViewObject() const;

    const std::optional<HighlightingSource>& HighlightedBy() const { return highlightedBy; }
    // Shows that the block runs, with all reporters that are plugged into it; without a strip, that it does no more.
    void ShowAsExecuting(ExecutionStripID stripID, Block* instructionBlock);

    void OnPotentialDrag(Engine::Pointer& pointer) override;
    void OnSingleTap(Engine::Pointer& pointer) override;
    void OnDeleteBlock() override {}

protected:
    virtual void SingleTapAction() {}

private:
    void SignalExecution(bool executing);

    const std::shared_ptr<BlockDefinition> definition;
    std::vector<std::unique_ptr<Parameter>> parameters;
    std::optional<HighlightingSource> highlightedBy;
};

// A block of a strip.
class InstructionBlock : public Block {
public:
    explicit InstructionBlock(std::shared_ptr<InstructionBlockDefinition> definition);

    const std::shared_ptr<InstructionBlockDefinition>& InstructionDefinition() const { return instructionDefinition; }
    // Names the strip that begins here.
    ExecutionStripID StripID() const { return {ExecutionStripID::Kind::Strip, Serial}; }

    // Neighbours in the same strip or lane; none at its ends. They follow the snap points.
    InstructionBlock* NextInstruction() const;
    InstructionBlock* PreviousInstruction() const;
    bool IsFirstInstructionInSequence() const;

    // The lanes that the block encloses, each by its first block or none.
    InstructionBlock* Inner(std::size_t innerIndex) const;
    std::vector<InstructionBlock*> Inners() const;
    std::size_t InnerCount() const { return innerCount; }
    // Of a switch: a new lane before the last one, and one lane less, with all that is in it.
    void AddInner();
    void RemoveInner(std::size_t innerIndex);

    const std::any& InstructionState() const { return instructionState; }
    std::any& InstructionState() { return instructionState; }
    IBlockModelContext* BlockModelContext() const { return context.get(); }

    void OnDeleteBlock() override;

protected:
    void AfterConstruction() override;
    void SingleTapAction() override;

private:
    SnapPoint& InnerStart(std::size_t innerIndex) const;
    SnapPoint& InnerEnd(std::size_t innerIndex) const;
    void SetInnerIndex(std::size_t oldIndex, std::size_t newIndex);

    const std::shared_ptr<InstructionBlockDefinition> instructionDefinition;
    std::size_t innerCount;
    std::unique_ptr<IBlockModelContext> context;
    std::any instructionState;
};

class IInternalOutputDisplay {
public:
    virtual ~IInternalOutputDisplay() = default;
    virtual void SetSuspended(bool suspended) = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetDisplayedValue(const Value& value, ParameterValueType type, ValueFlavour flavour) = 0;
};

// A reporter or an operator.
class DataBlock : public Block {
public:
    explicit DataBlock(std::shared_ptr<Programming::DataBlockDefinition> definition);

    const std::shared_ptr<Programming::DataBlockDefinition>& DataBlockDefinition() const { return dataDefinition; }
    ParameterValueType ValueType() const { return dataDefinition->ValueType(); }
    // What a parameter reads when this block is plugged into it. A kind without an implementation gives nothing.
    const std::shared_ptr<IValueProvider>& ParameterValueProvider() const { return provider; }
    SnapPoint* GetTopSnapPoint() const { return GetSnapPointByName("output"); }
    bool IsRootOfExpression() const { return !GetTopSnapPoint()->IsConnected(); }

    Engine::Ref<IInternalOutputDisplay> OutputDisplay;

    void OnDeleteBlock() override;

private:
    const std::shared_ptr<Programming::DataBlockDefinition> dataDefinition;
    std::shared_ptr<IValueProvider> provider;
};

// A free text.
class CommentBlock : public Block {
public:
    static constexpr std::string_view DEFAULT_COMMENT = "Tap to edit";

    CommentBlock(std::shared_ptr<BlockDefinition> definition, std::string identifier);

    std::string Identifier; // under which its text is stored
    std::string CommentContent{DEFAULT_COMMENT};
    void SetComment(std::string newComment);

protected:
    void SingleTapAction() override;
};

} // namespace Programming
