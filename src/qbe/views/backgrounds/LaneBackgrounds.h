#pragma once

#include "ParameterRow.h"
#include "engine/ui/controls/Button.h"

// Backgrounds with several lanes. The rectangles of the lanes lie directly below each other. A rectangle grows upwards
// to make room for high blocks, so pieces that are anchored to its lower edge stay beside the blocks in the lane.
namespace Programming {

class LiteralInput;

class InnerLane : public Engine::Component {
public:
    // The right end of the lane. Usually it is only an upright post (`SimpleForm`). If another lane is longer,
    // `ExtendedForm` is shown instead: a bar that fills the remaining length, with a post at its end.
    Engine::Ref<Engine::Object> RightEnd, SimpleForm, ExtendedForm;
    Engine::Ref<BlockSkinSetting> LeftImage, SimpleImage, ExtendedImage;
    Engine::Ref<BlockSkinSetting> emptyInnerPlaceholder;

    // Only in a switch: the number of the case, the icon of the last lane, and the buttons that remove this lane or add
    // a new one.
    Engine::Ref<LiteralInput> laneInputParameter;
    Engine::Ref<Engine::Object> DefaultIcon;
    Engine::Ref<Engine::Button> removeLaneButton, addLaneButton;

    Engine::Ref<const SnapPoint> innerSnapPoint;
    SnapPointDimension innerDim;

    // Sets the length of the bar in `ExtendedForm`. If the length is 0, shows `SimpleForm`.
    void SetLeftWidth(float leftWidth);
};

class LanesBackgroundHandler : public InstructionBackgroundHandler {
public:
    Engine::Ref<Engine::Object> LeftPart, PaletteInner;
    std::vector<Engine::Ref<InnerLane>> lanes;

    void Initialize(ISnapBlock& block) override;
    // Assigns each lane its snap point. Call this again after lanes were added or removed.
    void ConnectLanes(const ISnapBlock& block);
    void UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                               bool onlyVisual) override;
    void SetPaletteSize() override;

    float GetHeightWithoutKnob() const override { return BlockHeight(); }
    float InnerLeftOffset() const override { return RowWidth() + measures.middle; }
    Engine::Vector2 BlockSize() const override { return {BlockWidth(), BlockHeight()}; }
    float BlockWidth() const;
    float BlockHeight() const;
    float FlowOffset(std::size_t lane) const override;

protected:
    struct Measures {
        float middle, right; // widths of the parts between head and lanes, and after the lanes
    };
    explicit LanesBackgroundHandler(const Measures& newMeasures) : measures(newMeasures) {}
    void UpdateStretch() override;
    void CollectGhostSources(GhostSources& sources) const override;

private:
    float InnerWidth() const;

    Measures measures;
};

class IfElseInstructionBackgroundHandler : public LanesBackgroundHandler {
public:
    IfElseInstructionBackgroundHandler();
    Engine::Ref<Engine::Object> TopInnerIconOverlay, BottomInnerIconOverlays;
};

// The background of a switch. Each lane except the last has a number. The last lane runs if the value of the switch
// equals none of these numbers.
class SwitchCaseInstructionBackgroundHandler : public LanesBackgroundHandler {
public:
    SwitchCaseInstructionBackgroundHandler();
    Engine::Ref<Engine::Object> laneParent;

    InnerLane& InsertLane(std::size_t index, const BlockDefinition& definition);
    void RemoveLane(std::size_t index);
    // Sets the pictures and buttons of each lane according to its position.
    void ArrangeLanes();
};

} // namespace Programming
