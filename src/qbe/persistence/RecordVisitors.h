#pragma once

#include "qbe/records/PBlockVisitor.h"
#include "qbe/records/PProject.h"

#include <functional>

// Walks over stored programs.
namespace Programming {

using CompositeBlockDefinitions = std::vector<std::shared_ptr<PCompositeBlockDefinition>>;
using BlockVisitors = std::span<PBlockVisitor* const>;

// Every block on the canvas and in its lanes and inputs, without what is inside user-made blocks.
template <class Canvas, class Action>
void ForEachBlock(Canvas& canvas, Action action);

// Everything that the program reaches, each canvas of a user-made block once. Comments are left out. Whoever calls this
// begins and ends the visitors.
void AcceptBlockVisitors(PCanvas& canvas, BlockVisitors visitors, const CompositeBlockDefinitions& definitions);
void AcceptBlockVisitors(PProject& project, BlockVisitors visitors);

// Who wants to know which blocks the open project has. Whoever opens projects lets them look after each change.
class BlockVisitorList {
public:
    static BlockVisitorList& Current() {
        static BlockVisitorList list;
        return list;
    }

    void AddBlockVisitor(PBlockVisitor& visitor) { visitors.push_back(&visitor); }
    void RemoveBlockVisitor(PBlockVisitor& visitor);
    // The canvas that is edited may be newer than what the project holds of it.
    void RunAllBlockVisitors(PCanvas& edited, PProject& project) const;

private:
    std::vector<PBlockVisitor*> visitors;
};

// Finds out whether a program reaches a block of that type.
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
// Looks also inside the project's own blocks that are used nowhere.
bool UsesOperationDefinition(PProject& project, const std::string& typeName);
bool IsLocalCompositeBlocksUsingOperation(PProject& project, const std::string& typeName);

// Before a project is shared: the user's own library blocks become blocks of the project.
void ReplacedUsedLibraryBlocksWithNewLocalBlocks(PProject& project);
// These delete what was recorded in its blocks, and all its pictures.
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
