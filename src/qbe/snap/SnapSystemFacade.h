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

// What the canvas sets for all snapping.
struct SnapSystemConfiguration {
    std::shared_ptr<ISnapSoundRepo> SnapSoundRepo; // none means no sounds
    Engine::Ref<Engine::Object> ProgrammingParentTransform;
    std::uint32_t IgnoreLayerMask = 0; // drags that begin on these layers move no block
    Engine::Vector2 SnapDistanceLimit; // in world units
    bool DisallowMiddleSnap = false;
    bool DisallowAroundSnap = false;
    bool DisallowMiddleSnapWhenAroundSnappable = false;
    // A block that is put around a strip stops before an end that it cannot pass, instead of being refused.
    bool SpecialCaseStripEndsWhenAroundSnapping = false;

    static SnapSystemConfiguration& Current();
};

// The snap system, as the rest of the canvas sees it. Several parties may share an event; of the questions the last
// answer counts.
class SnapSystemFacade final : public Common::IManager, public ISnapBlockWorldObserver {
public:
    static Engine::Ref<SnapSystemFacade> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<SnapBlockManager>();
    }

    static SnapBlockManager& RealSnapBlockWorld() { return *SnapBlockManager::Instance; }
    static std::unique_ptr<SnapBlockWorld> CreateSimpleSnapBlockWorld();

    // Connects two points from code. Says so in the log when they do not fit.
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

    // Raised by whoever drags.
    Engine::Event<> BlockDraggingStartedCallback;
    Engine::Event<Engine::Vector2> BlockDraggingNewPosition; // on the screen
    Engine::Event<IDropZone*, const ConnectedBlocks&> BlockDraggingEndedCallback;
    Engine::Event<const PickedUpBlocks&> BlocksPickedUp;
    Engine::Event<> AfterSnap;

    bool AnyBlockCurrentlyBeingDragged() const { return RealSnapBlockWorld().AnyBlocksDragged(); }
    void ForceEndCurrentDragProcesses();

    // While one exists, moves and sizes are kept for later: who hears of them may end what is halfway done.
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
    // A listener that fails must not leave blocks halfway to their places.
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
