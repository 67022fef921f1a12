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

// Puts the blocks that are dropped on it into a custom block, without opening that block.
class CompositeBlockDropZone final : public Programming::AbstractBlockDropZone {
public:
    std::function<bool(const Blocks& blocks)> Accepts;
    // `place` is the position within the zone, from (0, 0) at the lower left to (1, 1).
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
    Engine::Ref<ViewBorderAnimator> viewBorderAnimator; // shows a frame around the screen while the preview expands

    // Shows the preview above the block's cell in the palette, or as close to the cell as the screen allows.
    void ShowCompositeBlockPreview(const Engine::Object& cell);
    void Expand(std::function<void()> onComplete);
    Engine::Vector2 PictureSize() const;

    // Stops the expansion when the preview is closed. Otherwise the block would open when the expansion ends.
    void Disabled() override { expandTweener.Stop(); }

private:
    static Engine::Vector2 Size();
    void SetFrame(float width);

    Tweening::FloatTweener expandTweener;
};

// A small preview above the palette that shows the inside of a custom block. Blocks can be dropped into the preview. A
// tap on the preview opens the custom block, and a button deletes the custom block.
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
