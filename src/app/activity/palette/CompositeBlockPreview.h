#pragma once

#include "app/agents/AgentTable.h"
#include "app/dialogs/ViewBorderAnimator.h"
#include "engine/ui/controls/Button.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/records/PCompositeBlockDefinition.h"

namespace Programming {
class QBEBridge;
}

namespace Kinetra {

// Blocks that are dropped there go into a user-made one, unopened.
class CompositeBlockDropZone final : public Programming::AbstractBlockDropZone {
public:
    std::function<bool(const Blocks& blocks)> Accepts;
    // Also tells the place within the zone, 0 to 1 from the lower left.
    std::function<void(const Blocks& blocks, Engine::Vector2 place)> OnBlocksDropped;

    int DropZonePriority() const override { return std::numeric_limits<int>::max(); }
    bool WillAccept(const Blocks& blocks) override { return Accepts(blocks); }
    void HandleDrop(const Blocks& blocks, Engine::Pointer& pointer) override;
};

class CompositeBlockPreviewPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Object> content, mat, tip, expandIcon, leftOfCell, rightOfCell;
    Engine::Ref<Engine::Image> thumbnail;
    Engine::Ref<Engine::Button> containerButton, paletteBlocker, deleteButton;
    Engine::Ref<CompositeBlockDropZone> dropZone;
    Engine::Ref<ViewBorderAnimator> viewBorderAnimator; // comes in while the bubble grows

    // Above the cell, or as near as the screen allows.
    void ShowCompositeBlockPreview(const Engine::Object& cell);
    void Expand(std::function<void()> onComplete);
    Engine::Vector2 PictureSize() const;

    // Whoever closes it while it grows wants nothing opened.
    void Disabled() override { expandTweener.Stop(); }

private:
    static Engine::Vector2 Size();
    void SetFrame(float width);

    Tweening::FloatTweener expandTweener;
};

// A bubble over the palette that shows the inside of a user-made block. It can be filled, opened and deleted there.
class CompositeBlockPreviewControl final : public Control<CompositeBlockPreviewPresentation> {
public:
    static constexpr bool BeginsHidden = true;

    explicit CompositeBlockPreviewControl(Programming::QBEBridge& newPrograms) : programs(newPrograms) {}

    Engine::Event<const std::string&> DeleteClicked; // with the block's type name

    void Start() override;
    void OpenCompositePreview(const Engine::Object& cell,
                              std::shared_ptr<Programming::PCompositeBlockDefinition> block);
    void CloseCompositePreview();

private:
    void ShowWhetherUsed();
    void UpdateThumbnail(std::function<void()> onShown = {});
    void HandleDrop(const Programming::IDropZone::Blocks& blocks, Engine::Vector2 place);
    void Enter();

    Engine::Ref<Programming::QBEBridge> programs;
    bool isOpen = false, isExpanding = false;
};

void AddCompositeBlockPreview(AgentTable& agents, Programming::QBEBridge& programs);

} // namespace Kinetra
