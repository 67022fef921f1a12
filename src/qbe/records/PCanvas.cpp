/*
 * Builds the records of a canvas and maps them to JSON. `PCanvas::Members` leads down through
 * positioned objects and sequences to the blocks, whose inner sequences and plugged-in blocks
 * repeat the same pattern. The `Members` functions are not virtual, so those of derived blocks
 * call `PBlock::Members` themselves to keep the shared members.
 */
#include "PCanvas.h"

#include "PBlockVisitor.h"
#include "foundation/util/Json.h"
#include "foundation/util/PlatformSettings.h"

namespace Programming {

using Common::JsonMembers;

namespace {

template <class T>
void Append(std::optional<std::vector<T>>& list, T element) {
    // The list comes into being with its first element, so a block to which nothing was added
    // keeps nullopt.
    if (!list)
        list.emplace();
    list->push_back(std::move(element));
}

} // namespace

// An empty list becomes nullopt, so "literalParams" is left out of the JSON text.
PBlock::PBlock(std::string newOperation, std::vector<Value> literals) : operation(std::move(newOperation)) {
    if (!literals.empty())
        literalParams = std::move(literals);
}

// Inputs are matched by index, so an input with nothing plugged in needs a call with nullopt to
// keep the later ones in place.
PBlock& PBlock::AddParameter(std::optional<PDataBlock> dataBlock) {
    Append(blockParams, std::move(dataBlock));
    return *this;
}

PBlock& PBlock::AddAuxiliaryParameter(Value value) {
    Append(auxiliaryParams, std::move(value));
    return *this;
}

// Shows this one block to the visitors, in the order of the span. Blocks plugged into it or lying
// in its lanes are not reached from here.
void PBlock::AcceptBlockVisitor(std::span<PBlockVisitor* const> visitors) {
    for (auto visitor : visitors)
        visitor->VisitBlock(*this);
}

void PBlock::Members(JsonMembers& json) {
    json.Required("operation", operation);
    json("literalParams", literalParams);
    json("blockParams", blockParams);
    json("auxiliaryParams", auxiliaryParams);
}

PDataBlock::PDataBlock(std::string newOperation, std::vector<Value> literals)
    : PBlock(std::move(newOperation), std::move(literals)) {}

PInstruction::PInstruction(std::string newOperation, std::vector<Value> literals)
    : PBlock(std::move(newOperation), std::move(literals)) {}

// Hides the function of the base class to return the derived type, so that a chain of calls still
// ends in a `PInstruction`.
PInstruction& PInstruction::AddParameter(std::optional<PDataBlock> dataBlock) {
    PBlock::AddParameter(std::move(dataBlock));
    return *this;
}

void PInstruction::Members(JsonMembers& json) {
    PBlock::Members(json);
    json("innerSequences", innerSequences);
}

PCommentBlock::PCommentBlock(std::string newOperation, std::string newIdentifier)
    : PBlock(std::move(newOperation)), identifier(std::move(newIdentifier)) {}

void PCommentBlock::Members(JsonMembers& json) {
    PBlock::Members(json);
    json("identifier", identifier);
}

void PSequence::Members(JsonMembers& json) {
    json.Required("instructions", instructions);
}

template <class T>
void Positioned<T>::Members(JsonMembers& json) {
    json("position", position);
    json.Required("PositionedObject", PositionedObject);
}

// The scale is 0 if the platform settings are not set yet when the object is created.
PViewState::PViewState()
    : scale(Common::PlatformUtil::PlatformSettings ? Common::PlatformUtil::PlatformSettings->DefaultZoom() : 0) {}

void PViewState::Members(JsonMembers& json) {
    json("position", position);
    json("scale", scale);
}

void PCanvas::Members(JsonMembers& json) {
    json("positionedSequences", positionedSequences);
    json("positionedDataBlocks", positionedDataBlocks);
    json("positionedCommentBlocks", positionedCommentBlocks);
    json("viewState", viewState);
}

} // namespace Programming
