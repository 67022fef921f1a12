#pragma once

#include "engine/core/Vectors.h"
#include "qbe/values/Value.h"

#include <span>

namespace Common {
class JsonMembers;
}

// A canvas with its blocks, as it is stored. A copy shares nothing with its original. What is optional here is left out
// of the text when it is none, but not when it is empty.
namespace Programming {

class PBlockVisitor;
struct PDataBlock;
struct PSequence;

struct PBlock {
    std::string operation;                                             // the name of its type
    std::optional<std::vector<Value>> literalParams;                   // for each parameter, in the form it was read in
    std::optional<std::vector<std::optional<PDataBlock>>> blockParams; // what is plugged into each input
    std::optional<std::vector<Value>> auxiliaryParams;                 // the cases of a switch

    PBlock& AddParameter(std::optional<PDataBlock> dataBlock);
    PBlock& AddAuxiliaryParameter(Value value);
    void AcceptBlockVisitor(std::span<PBlockVisitor* const> visitors);

    void Members(Common::JsonMembers& json);

protected:
    PBlock() = default;
    explicit PBlock(std::string newOperation, std::vector<Value> literals = {});
};

// Gives a value.
struct PDataBlock : PBlock {
    PDataBlock() = default;
    explicit PDataBlock(std::string newOperation, std::vector<Value> literals = {});
};

struct PInstruction : PBlock {
    std::optional<std::vector<PSequence>> innerSequences; // one for each lane, empty ones included

    PInstruction() = default;
    explicit PInstruction(std::string newOperation, std::vector<Value> literals = {});
    PInstruction& AddParameter(std::optional<PDataBlock> dataBlock);

    void Members(Common::JsonMembers& json);
};

struct PCommentBlock : PBlock {
    std::string identifier; // of its text, which is stored elsewhere

    PCommentBlock() = default;
    explicit PCommentBlock(std::string newOperation, std::string newIdentifier = {});

    void Members(Common::JsonMembers& json);
};

struct PSequence {
    std::vector<PInstruction> instructions;

    void Members(Common::JsonMembers& json);
};

// Where it lies in the world; a sequence lies where its first block does.
template <class T>
struct Positioned {
    T PositionedObject;
    Engine::Vector2 position;

    void Members(Common::JsonMembers& json);
};

// Where the camera stood.
struct PViewState {
    Engine::Vector2 position;
    float scale; // the platform's default zoom at first

    PViewState();
    void Members(Common::JsonMembers& json);
};

struct PCanvas {
    std::vector<Positioned<PSequence>> positionedSequences;
    std::vector<Positioned<PDataBlock>> positionedDataBlocks; // plugged in nowhere
    std::optional<std::vector<Positioned<PCommentBlock>>> positionedCommentBlocks;
    PViewState viewState;

    void Members(Common::JsonMembers& json);
};

} // namespace Programming
