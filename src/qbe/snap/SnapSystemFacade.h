#pragma once

#include "SnapBlockWorld.h"
#include "SnapModelLogic.h"
#include "engine/core/Guard.h"

namespace Programming {

class IDropZone;

class ISnapSoundRepo {
public:
    virtual ~ISnapSoundRepo() = default;
    virtual void PlaySound(std::string_view key) = 0; // "Grab", "Snap", "Drop", "Delete" ...
};

struct SnapSystemConfiguration {
    std::shared_ptr<ISnapSoundRepo> SnapSoundRepo; // null for no sounds
    Engine::Ref<Engine::Object> ProgrammingParentTransform;
    std::uint32_t IgnoreLayerMask = 0; // drags that begin on these layers move no block
    Engine::Vector2 SnapDistanceLimit; // in world units
    bool DisallowMiddleSnap = false;
    bool DisallowAroundSnap = false;
    bool DisallowMiddleSnapWhenAroundSnappable = false;
    // The user can drop a loop on a strip, so that the loop encloses it. A trigger cannot be enclosed. If this flag is
    // true, the loop then encloses only the blocks after the trigger. If it is false, the loop cannot be dropped around
    // a strip with a trigger.
    bool SpecialCaseStripEndsWhenAroundSnapping = false;

    static SnapSystemConfiguration& Current();
};

// The interface of the snap system for the rest of the canvas.
class SnapSystemFacade final : public Common::IManager, public ISnapBlockWorldObserver {
public:
    static Engine::Ref<SnapSystemFacade> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<SnapBlockManager>();
    }

    static SnapBlockManager& RealSnapBlockWorld() { return *SnapBlockManager::Instance; }
    static std::unique_ptr<SnapBlockWorld> CreateSimpleSnapBlockWorld();

    // Connects two points without a drag. Logs an error if they do not fit.
    static void AttachSnapPoint(SnapPoint& toAttach, SnapPoint& placed);
    static ISnapBlock& GetLowestPositionedBlockInStrip(ISnapBlock& block);

    std::function<bool()> IsBlockDraggingAllowedCallback;
    std::function<bool()> IsSingleTappingAllowedCallback;
    std::function<bool(const ISnapBlock&)> IsBlockExcludedFromSnappingCallback;
    bool IsBlockDraggingAllowed() const { return !IsBlockDraggingAllowedCallback || IsBlockDraggingAllowedCallback(); }
    bool IsSingleTappingAllowed() const { return !IsSingleTappingAllowedCallback || IsSingleTappingAllowedCallback(); }
    bool IsBlockExcludedFromSnapping(const ISnapBlock& block) const {
        return IsBlockExcludedFromSnappingCallback && IsBlockExcludedFromSnappingCallback(block);
    }

    Engine::Event<ISnapBlock&> BlockAddedCallback;
    Engine::Event<ISnapBlock&> BlockRemovedCallback;
    Engine::Event<ISnapBlock&> BlockMovedCallback;
    Engine::Event<ISnapBlock&> BlockResizedCallback;

    Engine::Event<> BlockDraggingStartedCallback;
    Engine::Event<Engine::Vector2> BlockDraggingNewPosition; // the position of the finger, in pixels
    Engine::Event<IDropZone*, const ConnectedBlocks&> BlockDraggingEndedCallback;
    Engine::Event<const PickedUpBlocks&> BlocksPickedUp;
    Engine::Event<> AfterSnap;

    bool AnyBlockCurrentlyBeingDragged() const { return RealSnapBlockWorld().AnyBlocksDragged(); }
    void ForceEndCurrentDragProcesses();

    // While an object of this class exists, events about moved and resized blocks are delayed, because a subscriber
    // could end the current operation halfway.
    class ChangesHeldBack {
    public:
        ChangesHeldBack() { ++facade->heldBack; }
        ~ChangesHeldBack() {
            if (facade)
                facade->TellChanges();
        }
        ChangesHeldBack(const ChangesHeldBack&) = delete;

    private:
        Engine::Ref<SnapSystemFacade> facade = Instance;
    };

private:
    // Catches exceptions of subscribers, because they must not leave blocks halfway to their places.
    static void Raise(const Engine::Event<ISnapBlock&>& callback, ISnapBlock& block) {
        Engine::Guard("SnapSystemFacade", [&] { callback(block); });
    }
    void OnBlockAdded(ISnapBlock& block) override { Raise(BlockAddedCallback, block); }
    void OnBlockRemoved(ISnapBlock& block) override { Raise(BlockRemovedCallback, block); }
    void OnBlockMoved(ISnapBlock& block) override { RaiseChange(BlockMovedCallback, block); }
    void OnBlockResized(ISnapBlock& block) override { RaiseChange(BlockResizedCallback, block); }
    void RaiseChange(const Engine::Event<ISnapBlock&>& callback, ISnapBlock& block);
    void TellChanges();

    int heldBack = 0;
    std::vector<std::pair<const Engine::Event<ISnapBlock&>*, std::shared_ptr<ISnapBlock>>> changes;
};

} // namespace Programming
