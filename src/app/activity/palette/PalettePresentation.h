#pragma once

#include "app/activities/PaletteDefinition.h"
#include "app/agents/Presentation.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/views/DisplayBlock.h"

namespace Kinetra {

// Deletes the blocks that are dropped on it.
class DeleteDropZone final : public Programming::AbstractBlockDropZone {
public:
    int DropZonePriority() const override { return 10; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer& pointer) override;
};

// The tab of a group of blocks. Its icon is animated when the group is chosen.
class GroupToggle final : public Engine::Button {
public:
    PaletteGroup group = PaletteGroup::Flow;
    Engine::Ref<Engine::Image> face, icon;

    bool IsOn() const { return isOn; }
    void SetOn(bool on);
    void Update() override;

private:
    static constexpr float framesPerSecond = 16;
    static constexpr int frameCount = 8; // the last frame is the icon at rest

    void ShowFrame(int number);

    bool isOn = false;
    double began = -1; // when the animation began; negative if it is not running
    Tweening::ColorTweener tint;
};

// Shows the name of a group for a moment above its tab, after the group was chosen.
class GroupToggleTooltip final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> text;

    void UpdateTooltip(const std::string& name, const Engine::Object& tab);

private:
    void MoveTo(Engine::Vector2 place);

    Tweening::FloatTweener fade, wait;
    Tweening::Vector2Tweener way;
};

struct PaletteCell {
    std::string name;
    std::optional<int> count{}; // how many of a consumable block may be on the canvas

    friend bool operator==(const PaletteCell&, const PaletteCell&) = default;
};

// The palette below the program: a row of blocks, and above this row the tabs of the groups. Dragging a block upwards
// takes it out of the palette. Any other drag scrolls.
class PalettePresentation final : public Presentation {
public:
    float DragThreshold = 20;

    Engine::Ref<Engine::Object> groupToggleContainer, tooltipPlace;
    Engine::Ref<Engine::Object> paletteContainer;
    Engine::Ref<Engine::ScrollView> paletteScrollView;
    Engine::Ref<Engine::Button> createCompositeBlockButton;
    Engine::Ref<GroupToggleTooltip> tooltip;

    // Creates a block on the canvas when the user pulls it out of the palette. Returns whether the finger now drags the
    // new block.
    using PullOut = std::function<bool(Engine::Pointer& pointer, Programming::DisplayBlock& block)>;
    PullOut OnDisplayBlockDragged;
    Engine::Event<> OnDragBegan;
    Engine::Event<Programming::DisplayBlock&> OnCompositeBlockClicked;
    Engine::Event<PaletteGroup> OnGroupToggleClicked;

    void ShowGroups(const std::vector<PaletteGroup>& groups);
    void ChooseGroup(PaletteGroup chosen);
    // Replaces all blocks and scrolls to the left end.
    void Fill(const std::vector<PaletteCell>& cells, bool withCreateButton);
    // Scrolls the block to the middle, as far as possible.
    void ScrollTo(Programming::DisplayBlock& block, std::function<void()> onComplete);
    // Scrolls to the block if it is not completely visible at the left end of the palette.
    void Reveal(const std::string& name);
    // Ends `ScrollTo` early. Its callback is then not called.
    void StopScrolling() { scrollTweener.Stop(); }
    // Dims a consumable block while no more of it can be taken.
    void SetConsumed(const std::string& name, bool isConsumed);

private:
    void ListenTo(Programming::DisplayBlock& block);
    bool IsPulledOut(const Engine::Pointer& pointer) const;

    std::vector<Engine::Ref<GroupToggle>> toggles;
    Tweening::FloatTweener scrollTweener;
};
Engine::Node PaletteTemplate(PalettePresentation& view);
// Returns the height of the palette without its tabs.
float PaletteHeight();

} // namespace Kinetra
