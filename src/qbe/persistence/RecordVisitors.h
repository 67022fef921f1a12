#pragma once

#include "qbe/records/PBlockVisitor.h"
#include "qbe/records/PProject.h"

#include <functional>

// Functions that visit the blocks of stored programs.
namespace Programming {

using CompositeBlockDefinitions = std::vector<std::shared_ptr<PCompositeBlockDefinition>>;
using BlockVisitors = std::span<PBlockVisitor* const>;

// Calls the action for every block on the canvas, also for those in the lanes and inputs of other blocks. Leaves out
// comments, and does not look inside custom blocks.
template <class Canvas, class Action>
void ForEachBlock(Canvas& canvas, Action action);

// Visit all blocks of a canvas or a project except comments, and once the inside of each custom block that is used
// there. A visitor remembers which custom blocks it has seen, and skips their inside from then on. To use it again,
// call its `BeforeVisitingAllBlocks` first.
void AcceptBlockVisitors(PCanvas& canvas, BlockVisitors visitors, const CompositeBlockDefinitions& definitions);
void AcceptBlockVisitors(PProject& project, BlockVisitors visitors);

// The visitors that need to know which blocks the open project uses. `CanvasHandler` runs them after each change.
class BlockVisitorList {
public:
    static BlockVisitorList& Current() {
        static BlockVisitorList list;
        return list;
    }

    void AddBlockVisitor(PBlockVisitor& visitor) { visitors.push_back(&visitor); }
    void RemoveBlockVisitor(PBlockVisitor& visitor);
    // Visits the blocks of the project and of the edited canvas. This canvas may belong to a custom block that is not
    // in the project yet.
    void RunAllBlockVisitors(PCanvas& edited, PProject& project) const;

private:
    std::vector<PBlockVisitor*> visitors;
};

// Checks whether a program uses a block of this type, either directly or inside the custom blocks that it uses.
class IsOperationInUseBlockVisitor final : public PBlockVisitor {
public:
    explicit IsOperationInUseBlockVisitor(std::string newTypeName, std::function<void(bool)> searchComplete = {})
        : typeName(std::move(newTypeName)), onSearchComplete(std::move(searchComplete)) {}

    bool IsOperationInUse = false;

    void OnVisitingBegins() override { IsOperationInUse = false; }
    void VisitBlock(PBlock& block) override { IsOperationInUse = IsOperationInUse || block.operation == typeName; }
    void OnVisitingEnded() override {
        if (onSearchComplete)
            onSearchComplete(IsOperationInUse);
    }

private:
    const std::string typeName;
    const std::function<void(bool)> onSearchComplete;
};

bool UsesOperationInstance(PCanvas& canvas, const std::string& typeName, const CompositeBlockDefinitions& definitions);
bool UsesOperationInstance(PProject& project, const std::string& typeName);
// Returns whether the project contains a block of this type anywhere, even inside a custom block that is not used.
// `UsesOperationInstance` does not search unused custom blocks.
bool UsesOperationDefinition(PProject& project, const std::string& typeName);
bool IsLocalCompositeBlocksUsingOperation(PProject& project, const std::string& typeName);

// Replaces the user's own library blocks with copies in the project, so that the project can be shared.
void ReplacedUsedLibraryBlocksWithNewLocalBlocks(PProject& project);
// Delete all sounds that were recorded in blocks of the project, and all PNG pictures of the project.
void ClearUserSounds(const PProject& project);
void RemoveAllPNGs(const PProject& project);

namespace RecordWalk {

template <class Block, class Action>
void ForEachReporter(Block& block, Action& action) {
    if (block.blockParams)
        for (auto& reporter : *block.blockParams)
            if (reporter) {
                action(*reporter);
                ForEachReporter(*reporter, action);
            }
}

template <class Sequence, class Action>
void ForEachInstruction(Sequence& sequence, Action& action) {
    for (auto& instruction : sequence.instructions) {
        action(instruction);
        if (instruction.innerSequences)
            for (auto& lane : *instruction.innerSequences)
                ForEachInstruction(lane, action);
        ForEachReporter(instruction, action);
    }
}

} // namespace RecordWalk

template <class Canvas, class Action>
void ForEachBlock(Canvas& canvas, Action action) {
    for (auto& strip : canvas.positionedSequences)
        RecordWalk::ForEachInstruction(strip.PositionedObject, action);
    for (auto& reporter : canvas.positionedDataBlocks) {
        action(reporter.PositionedObject);
        RecordWalk::ForEachReporter(reporter.PositionedObject, action);
    }
}

} // namespace Programming
