#pragma once

#include "BlockDefinition.h"
#include "ExecutionStripID.h"
#include "qbe/snap/ISnapBlock.h"

#include <any>

namespace Programming {

class DataBlock;
class InstructionBlock;

// The reason why a block is shown as running: the ID of the running strip, and the instruction that is running. For a
// reporter, this is the instruction that reads the reporter.
struct HighlightingSource {
    ExecutionStripID StripID;
    Engine::Ref<Block> InstructionBlock;

    friend bool operator==(const HighlightingSource&, const HighlightingSource&) = default;
};

// A block of a program in memory; stored programs have `PBlock` records instead. A shared pointer to the first block
// keeps a whole strip alive. On a canvas, the view of each block keeps the block alive.
class Block : public ISnapBlock {
public:
    explicit Block(std::shared_ptr<BlockDefinition> definition);

    // Identifies the block. Unlike a memory address, this number is never reused while the app runs.
    const std::uint64_t Serial;

    const std::shared_ptr<BlockDefinition>& Definition() const { return definition; }
    const std::vector<std::unique_ptr<Parameter>>& Parameters() const { return parameters; }
    Parameter& FirstParameter() const { return *parameters.at(0); }
    std::vector<std::unique_ptr<Parameter>> AuxiliaryParameters;

    std::string Name() const override; // for example "WaitForTime#17"
    Engine::Object* RootObject() const;
    Engine::Object* ViewObject() const;

    const std::optional<HighlightingSource>& HighlightedBy() const { return highlightedBy; }
    // Shows the block, and all reporters plugged into it, as running. An empty `stripID` ends this.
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

// A block that can be part of a strip: an instruction or a trigger.
class InstructionBlock : public Block {
public:
    explicit InstructionBlock(std::shared_ptr<InstructionBlockDefinition> definition);

    const std::shared_ptr<InstructionBlockDefinition>& InstructionDefinition() const { return instructionDefinition; }
    // Returns the ID of the strip that begins with this block.
    ExecutionStripID StripID() const { return {ExecutionStripID::Kind::Strip, Serial}; }

    // Return the neighbours in the same strip or lane, or null at its ends.
    InstructionBlock* NextInstruction() const;
    InstructionBlock* PreviousInstruction() const;
    bool IsFirstInstructionInSequence() const;

    // Return the first block of one lane, or of all lanes. For an empty lane, the block is null.
    InstructionBlock* Inner(std::size_t innerIndex) const;
    std::vector<InstructionBlock*> Inners() const;
    std::size_t InnerCount() const { return innerCount; }
    // These two functions are only for a switch. `AddInner` inserts a lane before the last one. `RemoveInner` also
    // deletes the blocks in the lane.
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

// A reporter: a block that returns a value and can be plugged into an input of another block. Operators, such as "+",
// are reporters, too.
class DataBlock : public Block {
public:
    explicit DataBlock(std::shared_ptr<Programming::DataBlockDefinition> definition);

    const std::shared_ptr<Programming::DataBlockDefinition>& DataBlockDefinition() const { return dataDefinition; }
    ParameterValueType ValueType() const { return dataDefinition->ValueType(); }
    // Computes the value for the parameter that this block is plugged into. The value is empty if this type of block
    // has no implementation.
    const std::shared_ptr<IValueProvider>& ParameterValueProvider() const { return provider; }
    SnapPoint* GetTopSnapPoint() const { return GetSnapPointByName("output"); }
    bool IsRootOfExpression() const { return !GetTopSnapPoint()->IsConnected(); }

    Engine::Ref<IInternalOutputDisplay> OutputDisplay;

    void OnDeleteBlock() override;

private:
    const std::shared_ptr<Programming::DataBlockDefinition> dataDefinition;
    std::shared_ptr<IValueProvider> provider;
};

// A note on the canvas, which does not run.
class CommentBlock : public Block {
public:
    static constexpr std::string_view DEFAULT_COMMENT = "Tap to edit";

    CommentBlock(std::shared_ptr<BlockDefinition> definition, std::string identifier);

    std::string Identifier; // the key under which the text is stored
    std::string CommentContent{DEFAULT_COMMENT};
    void SetComment(std::string newComment);

protected:
    void SingleTapAction() override;
};

} // namespace Programming
