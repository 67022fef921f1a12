#pragma once

#include "app/activities/PaletteDefinition.h"
#include "app/agents/Presentation.h"
#include "engine/ui/controls/ScrollView.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/canvas/drag/DropZones.h"
#include "qbe/views/DisplayBlock.h"

namespace Kinetra {

// Blocks that are dropped there go.
class DeleteDropZone final : public Programming::AbstractBlockDropZone {
public:
    int DropZonePriority() const override { return 10; }
    void HandleDrop(const Blocks& blocks, Engine::Pointer& pointer) override;
};

// A group of the palette. Its icon moves when it is chosen.
class GroupToggle final : public Engine::Button {
public:
    PaletteGroup group = PaletteGroup::Flow;
    Engine::Ref<Engine::Image> face, icon;

    bool IsOn() const { return isOn; }
    void SetOn(bool on);
    void Update() override;

private:
    static constexpr float framesPerSecond = 16;
    static constexpr int frameCount = 8; // in the last one it rests

    void ShowFrame(int number);

    bool isOn = false;
    double began = -1; // none while it rests
    Tweening::ColorTweener tint;
};

// The name of a group that was just chosen, above its tab.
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
    std::optional<int> count{}; // of consumable blocks

    friend bool operator==(const PaletteCell&, const PaletteCell&) = default;
};

// The strip of blocks below the program, and the tabs on it. A block that is pulled upwards comes out; any other way
// scrolls the strip.
class PalettePresentation final : public Presentation {
public:
    float DragThreshold = 20;

    Engine::Ref<Engine::Object> groupToggleContainer, tooltipPlace;
    Engine::Ref<Engine::Object> paletteContainer;
    Engine::Ref<Engine::ScrollView> paletteScrollView;
    Engine::Ref<Engine::Button> createCompositeBlockButton;
    Engine::Ref<GroupToggleTooltip> tooltip;

    // Whether the program went on with the finger.
    using PullOut = std::function<bool(Engine::Pointer& pointer, Programming::DisplayBlock& block)>;
    PullOut OnDisplayBlockDragged;
    Engine::Event<> OnDragBegan;
    Engine::Event<Programming::DisplayBlock&> OnCompositeBlockClicked;
    Engine::Event<PaletteGroup> OnGroupToggleClicked;

    void ShowGroups(const std::vector<PaletteGroup>& groups);
    void ChooseGroup(PaletteGroup chosen);
    // Begins at its left end.
    void Fill(const std::vector<PaletteCell>& cells, bool withCreateButton);
    // Brings a cell into the middle, as far as the strip reaches.
    void ScrollTo(Programming::DisplayBlock& block, std::function<void()> onComplete);
    // Shows whether another one can be had of a block that is counted.
    void SetConsumed(const std::string& name, bool isConsumed);

private:
    void ListenTo(Programming::DisplayBlock& block);
    bool IsPulledOut(const Engine::Pointer& pointer) const;

    std::vector<Engine::Ref<GroupToggle>> toggles;
    bool isScrolling = false;
    Tweening::FloatTweener scrollTweener;
};
Engine::Node PaletteTemplate(PalettePresentation& view);
// How high the strip is without its tabs.
float PaletteHeight();

} // namespace Kinetra
