#pragma once

#include "engine/core/Vectors.h"
#include "qbe/values/Value.h"

#include <span>

namespace Common {
class JsonMembers;
}

// The stored form of a canvas with its blocks. A copy shares nothing with its original. In the JSON text, optional
// members are left out if they are nullopt, but not if they are empty.
namespace Programming {

class PBlockVisitor;
struct PDataBlock;
struct PSequence;

struct PBlock {
    std::string operation;                                             // the type name of the block
    std::optional<std::vector<Value>> literalParams;                   // the value in each input
    std::optional<std::vector<std::optional<PDataBlock>>> blockParams; // what is plugged into each input
    std::optional<std::vector<Value>> auxiliaryParams;                 // the cases of a switch
    // Not stored. For each input, the value from before `FitUsesToDefinitions` last converted it to another type.
    std::vector<Value> literalsBeforeConversion;

    PBlock& AddParameter(std::optional<PDataBlock> dataBlock);
    PBlock& AddAuxiliaryParameter(Value value);
    void AcceptBlockVisitor(std::span<PBlockVisitor* const> visitors);

    void Members(Common::JsonMembers& json);

protected:
    PBlock() = default;
    explicit PBlock(std::string newOperation, std::vector<Value> literals = {});
};

// The record of a reporter, a block that returns a value.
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
    std::string identifier; // the key of the comment's text in "comments.json"

    PCommentBlock() = default;
    explicit PCommentBlock(std::string newOperation, std::string newIdentifier = {});

    void Members(Common::JsonMembers& json);
};

struct PSequence {
    std::vector<PInstruction> instructions;

    void Members(Common::JsonMembers& json);
};

// An object and its position in the world. The position of a sequence is that of its first block.
template <class T>
struct Positioned {
    T PositionedObject;
    Engine::Vector2 position;

    void Members(Common::JsonMembers& json);
};

// The position and zoom of the camera.
struct PViewState {
    Engine::Vector2 position;
    float scale; // initially the default zoom of the platform

    PViewState();
    void Members(Common::JsonMembers& json);
};

struct PCanvas {
    std::vector<Positioned<PSequence>> positionedSequences;
    std::vector<Positioned<PDataBlock>> positionedDataBlocks; // reporters that are not plugged in
    std::optional<std::vector<Positioned<PCommentBlock>>> positionedCommentBlocks;
    PViewState viewState;

    void Members(Common::JsonMembers& json);
};

} // namespace Programming
