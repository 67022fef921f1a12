/*
 * Implements how blocks in memory are built, linked, highlighted, tapped and deleted. The base
 * class creates the parameters and passes a tap on to `SingleTapAction` of the subclass, unless
 * `IBlockActions` has used it up. Instructions do not store their neighbours or lanes but look
 * them up through snap points by name, so the names must stay in step with `innerCount`.
 * `AfterConstruction` adds the context and state that an interpreter needs, and `OnDeleteBlock`
 * ends the context. Changes that others need to see go out through the shared `BlockEvents`.
 */
#include "Block.h"

#include "BlockEvents.h"
#include "BlockModelFactory.h"
#include "BlockSnapBehaviours.h"
#include "CompositeBlocks.h"
#include "IBlockActions.h"
#include "IRunControl.h"
#include "qbe/snap/SnapSystemFacade.h"

#include <algorithm>
#include <stdexcept>

namespace Programming {

namespace {

std::vector<std::unique_ptr<Parameter>> MakeParameters(const ParameterDefinitions& definitions, Block& block) {
    std::vector<std::unique_ptr<Parameter>> parameters;
    for (auto& definition : definitions)
        parameters.push_back(std::make_unique<Parameter>(definition, block, static_cast<int>(parameters.size())));
    return parameters;
}

std::uint64_t NextSerial() {
    static std::uint64_t last = 0;
    return ++last;
}

} // namespace

BlockEvents& BlockEvents::Instance() {
    static BlockEvents events;
    return events;
}

Engine::Ref<IBlockActions> IBlockActions::Current;
Engine::Ref<IRunControl> IRunControl::Current;

std::string ToText(const ExecutionStripID& id) {
    return std::string(Engine::EnumName(id.What)) + "#" + std::to_string(id.Serial);
}

Block::Block(std::shared_ptr<BlockDefinition> newDefinition)
    : Serial(NextSerial()), definition(std::move(newDefinition)) {
    // Subclasses rely on this check: their constructors run the base first, and then use the
    // definition without testing it again.
    if (!definition)
        throw std::invalid_argument("Definition must not be null");
    parameters = MakeParameters(definition->ParameterDefinitions(), *this);
    AuxiliaryParameters = MakeParameters(definition->AuxiliaryParameterDefinitions(), *this);
}

std::string Block::Name() const {
    return definition->TypeName() + "#" + std::to_string(Serial);
}

Engine::Object* Block::RootObject() const {
    return View ? View->RootObject() : nullptr;
}

Engine::Object* Block::ViewObject() const {
    return View ? View->ViewObject() : nullptr;
}

void Block::OnPotentialDrag(Engine::Pointer& pointer) {
    if (IBlockActions::Current)
        IBlockActions::Current->DuplicateUnderPointer(*this, pointer);
}

void Block::OnSingleTap(Engine::Pointer& pointer) {
    // Keeps the block alive until the end of this function, because the actions below may delete
    // it.
    auto held = HoldSelf();
    if (!IBlockActions::Current || IBlockActions::Current->DuplicateInPlace(*this, pointer))
        return;
    IBlockActions::Current->EndValuePicking();
    SingleTapAction();
}

void Block::ShowAsExecuting(ExecutionStripID stripID, Block* instructionBlock) {
    if (stripID) {
        // Must be set before the signal, which reads the strip and the instruction from it. For
        // the same reason, the other branch signals first and resets afterwards.
        highlightedBy = {stripID, instructionBlock};
        SignalExecution(true);
    } else if (highlightedBy) {
        SignalExecution(false);
        highlightedBy.reset();
    } else {
        // The block was not highlighted, so there is nothing to undo. The reporters plugged into
        // it are not visited either.
        return;
    }
    // Puts the neighbours in the strip under this block, so that they do not cover its edges. A
    // neighbour whose snap point is not on its outer surface is left as it is.
    if (View)
        for (auto name : {BlockModelFactory::FlowInSnapPointName, BlockModelFactory::FlowOutSnapPointName}) {
            auto point = GetSnapPointByName(name);
            auto peer = point && point->IsConnected() ? point->ConnectedTo() : nullptr;
            if (peer && peer->Attributes.Surface == SnapSurface::Outer && peer->SnapBlock.View)
                peer->SnapBlock.View->DrawUnder(*View);
        }
    // Passes the same instruction down through nested reporters, so that each of them names the
    // instruction that reads it, not the reporter directly above.
    for (auto& point : SnapPoints)
        if (point->Attributes.PhysicalDirection == PhysicalDirection::Down && point->IsConnected())
            static_cast<Block&>(point->ConnectedTo()->SnapBlock).ShowAsExecuting(stripID, instructionBlock);
}

void Block::SignalExecution(bool executing) {
    auto& shown = BlockEvents::Instance().ExecutionShown;
    if (shown.HasSubscribers())
        shown({executing, *this, highlightedBy->InstructionBlock.Get(), highlightedBy->StripID});
}

InstructionBlock::InstructionBlock(std::shared_ptr<InstructionBlockDefinition> newDefinition)
    : Block(newDefinition),
      instructionDefinition(std::move(newDefinition)),
      innerCount(static_cast<std::size_t>(instructionDefinition->NumberOfInnerSequences())) {}

void InstructionBlock::AfterConstruction() {
    auto interpreter = instructionDefinition->Interpreter();
    if (!interpreter)
        return;
    // The context is initialized before the state is created. Either step may be left without a
    // result: `context` can be null, and without an interpreter the state stays empty.
    context = interpreter->CreateInstructionContext(*this);
    if (context)
        context->Initialize();
    instructionState = interpreter->CreateInstructionState(*this);
}

InstructionBlock* InstructionBlock::NextInstruction() const {
    auto point = GetSnapPointByName(BlockModelFactory::FlowOutSnapPointName);
    return point ? InstructionBehind(point->ConnectedTo()) : nullptr;
}

InstructionBlock* InstructionBlock::PreviousInstruction() const {
    auto point = GetSnapPointByName(BlockModelFactory::FlowInSnapPointName);
    return point ? InstructionBehind(point->ConnectedTo()) : nullptr;
}

// Tests only the connection, so a block whose flow-in point is connected to the start of a lane
// does not count as first. A block without such a point does.
bool InstructionBlock::IsFirstInstructionInSequence() const {
    auto point = GetSnapPointByName(BlockModelFactory::FlowInSnapPointName);
    return !point || !point->IsConnected();
}

SnapPoint& InstructionBlock::InnerStart(std::size_t innerIndex) const {
    return *GetSnapPointByName(BlockModelFactory::GetInnerStartSnapPointName(innerIndex));
}

SnapPoint& InstructionBlock::InnerEnd(std::size_t innerIndex) const {
    return *GetSnapPointByName(BlockModelFactory::GetInnerEndSnapPointName(innerIndex));
}

InstructionBlock* InstructionBlock::Inner(std::size_t innerIndex) const {
    return InstructionBehind(InnerStart(innerIndex).ConnectedTo());
}

std::vector<InstructionBlock*> InstructionBlock::Inners() const {
    std::vector<InstructionBlock*> inners;
    for (std::size_t i = 0; i < innerCount; ++i)
        inners.push_back(Inner(i));
    return inners;
}

// Looks up both points before renaming them, because the lookup uses the old names. The names for
// `newIndex` must be free, or two lanes would share them.
void InstructionBlock::SetInnerIndex(std::size_t oldIndex, std::size_t newIndex) {
    auto &start = InnerStart(oldIndex), &end = InnerEnd(oldIndex);
    start.Name = BlockModelFactory::GetInnerStartSnapPointName(newIndex);
    end.Name = BlockModelFactory::GetInnerEndSnapPointName(newIndex);
    static_cast<FlowKnobBehaviour&>(*start.Behaviour).InnerNr = static_cast<int>(newIndex);
}

// Needs at least one lane. With two lanes, lane 1 is renamed to 2, which frees the number 1 for
// the new lane.
void InstructionBlock::AddInner() {
    auto last = innerCount - 1;
    SetInnerIndex(last, innerCount);
    ++innerCount;
    // Inserts the snap points of the new lane before the last three snap points of the block. These three are the start
    // and end of the last lane, and the point that connects to the previous block.
    BlockModelFactory::InsertInnerPair(*this, last, SnapPoints.size() - 3);
    BlockModelFactory::UpdateFlowInSnapPointDependency(*this);
}

void InstructionBlock::RemoveInner(std::size_t innerIndex) {
    auto &start = InnerStart(innerIndex), &end = InnerEnd(innerIndex);
    // The blocks have to go first, since they are found through the connection of the start point,
    // which is erased below.
    if (start.IsConnected())
        for (auto& entry : SnapModelLogic::PickUp(start.ConnectedTo()->SnapBlock).Blocks)
            if (entry.Block->View)
                entry.Block->View->DeleteBlock();
    std::erase_if(SnapPoints, [&](auto& point) { return point.get() == &start || point.get() == &end; });
    // Closes the gap in ascending order, so that each new number has just become free. If lane 1
    // of 4 is removed, 2 becomes 1, then 3 becomes 2.
    for (auto later = innerIndex + 1; later < innerCount; ++later)
        SetInnerIndex(later, later - 1);
    --innerCount;
    BlockModelFactory::UpdateFlowInSnapPointDependency(*this);
}

void InstructionBlock::OnDeleteBlock() {
    if (context)
        context->Destroy();
    context.reset();
    View.Reset();
}

void InstructionBlock::SingleTapAction() {
    auto shape = Definition()->Shape();
    auto& control = IRunControl::Current;
    if ((shape != BlockShape::Start && shape != BlockShape::Pill) || !control || !control->AllowExecuteOnSingleTap())
        return;
    auto composite = dynamic_cast<ICompositeBlockDefinition*>(Definition().get());
    auto& type = Definition()->TypeName();
    // For a composite block, its `variant` decides whether it starts directly, and the type name
    // is not considered. Blocks that fail this test can still be triggers, which are toggled
    // instead.
    if (composite ? composite->SerializableBlockDefinition->variant : type == "Start" || type == "EventStart") {
        control->StartRootExecutionThread(*this);
        return;
    }
    if (!dynamic_cast<TriggerBlockDefinition*>(Definition().get()))
        return;
    if (auto& sounds = SnapSystemConfiguration::Current().SnapSoundRepo)
        sounds->PlaySound("EnableTrigger");
    control->ToggleTriggerThread(*this);
}

DataBlock::DataBlock(std::shared_ptr<Programming::DataBlockDefinition> newDefinition)
    : Block(newDefinition),
      dataDefinition(std::move(newDefinition)),
      provider(dataDefinition->CreateValue(Parameters())) {
    // Replaces a missing implementation with an empty constant, so that `provider` is not null and
    // `OnDeleteBlock` can use it without a check.
    if (!provider)
        provider = std::make_shared<ConstantValue>(Value());
}

void DataBlock::OnDeleteBlock() {
    // Others may share the provider, so it is disposed of explicitly instead of when the last
    // pointer goes away.
    provider->Dispose();
}

CommentBlock::CommentBlock(std::shared_ptr<BlockDefinition> definition, std::string identifier)
    : Block(std::move(definition)), Identifier(std::move(identifier)) {}

void CommentBlock::SetComment(std::string newComment) {
    CommentContent = std::move(newComment);
    BlockEvents::Instance().CommentChanged(*this);
}

void CommentBlock::SingleTapAction() {
    // `OnSingleTap` has already checked that `Current` is set.
    IBlockActions::Current->EditComment(*this);
}

} // namespace Programming
