/*
 * Passes events of the real block world on to the rest of the canvas. Moves and resizes are queued
 * while a ChangesHeldBack object exists and are raised when the last such object ends; additions
 * and removals are raised at once. Other functions connect points without a drag, find the lowest
 * block of a strip and end running drags.
 */
#include "SnapSystemFacade.h"

#include "foundation/logging/Log.h"

#include <algorithm>
#include <random>

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Modules.SnapSystem.SnapSystemFacade");

SnapSystemConfiguration& SnapSystemConfiguration::Current() {
    static SnapSystemConfiguration configuration;
    return configuration;
}

Engine::Ref<SnapSystemFacade> SnapSystemFacade::Instance;

void SnapSystemFacade::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    RealSnapBlockWorld().SetObserver(*this);
}

void SnapSystemFacade::RaiseChange(const Engine::Event<ISnapBlock&>& callback, ISnapBlock& block) {
    if (heldBack)
        changes.emplace_back(&callback, block.Share());
    else
        Raise(callback, block);
}

// Holds can nest, so only the end of the outermost one raises the queued events. The queue is
// emptied before the first call, so a subscriber that causes further changes does not alter the
// list being walked. Blocks that have lost their View by then are skipped.
void SnapSystemFacade::TellChanges() {
    if (--heldBack)
        return;
    for (auto& [callback, block] : std::exchange(changes, {}))
        if (block->View)
            Raise(*callback, *block);
}

std::unique_ptr<SnapBlockWorld> SnapSystemFacade::CreateSimpleSnapBlockWorld() {
    static std::minstd_rand random(std::random_device{}());
    return std::make_unique<SnapBlockWorld>("Temporary-" +
                                            std::to_string(std::uniform_int_distribution(0, 9998)(random)));
}

void SnapSystemFacade::AttachSnapPoint(SnapPoint& toAttach, SnapPoint& placed) {
    if (auto candidate = SnapModelLogic::ValidateSnapCandidate(toAttach, placed, false))
        candidate->Apply();
    else
        log.Error("Failed to create a SnapCandidate from ", toAttach.FullName(), " to ", placed.FullName());
}

ISnapBlock& SnapSystemFacade::GetLowestPositionedBlockInStrip(ISnapBlock& block) {
    // Blocks side by side count as equally low, even if their positions differ by a rounding error.
    constexpr float tolerance = 0.001f;
    // The given block wins a tie: a block 0.0005 below it does not replace it, but one 0.01 below
    // does.
    auto lowest = &block;
    for (auto& entry : BlockSetCalculator::ConnectedBlockSetFromBlock(block))
        if (entry.Block->View->GetWorldPosition().y < lowest->View->GetWorldPosition().y - tolerance)
            lowest = entry.Block.get();
    return *lowest;
}

void SnapSystemFacade::ForceEndCurrentDragProcesses() {
    auto& active = RealSnapBlockWorld().ActiveDragProcesses;
    // Ending one drag may also end others, so this checks whether each drag is still active.
    for (auto drags = active; !drags.empty(); drags.pop_back())
        if (std::ranges::find(active, drags.back()) != active.end())
            drags.back()->ForceEndDrag();
}

} // namespace Programming
