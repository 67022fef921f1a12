#pragma once

#include "ParameterRow.h"
#include "engine/ui/controls/Button.h"

// Backgrounds with several lanes, one below the other. Each lane has a band of its own, with the line on which its
// blocks hang together in the same place above the band's lower edge.
namespace Programming {

class LiteralInput;

class InnerLane : public Engine::Component {
public:
    // What closes the lane at its right: a post, or where other lanes are longer a bar that leads to the post.
    Engine::Ref<Engine::Object> RightEnd, SimpleForm, ExtendedForm;
    Engine::Ref<BlockSkinSetting> LeftImage, SimpleImage, ExtendedImage;
    Engine::Ref<BlockSkinSetting> emptyInnerPlaceholder;

    // Of a switch: the number of the case, and the buttons that remove it and add another one.
    Engine::Ref<LiteralInput> laneInputParameter;
    Engine::Ref<Engine::Object> DefaultIcon;
    Engine::Ref<Engine::Button> removeLaneButton, addLaneButton;

    Engine::Ref<const SnapPoint> innerSnapPoint;
    SnapPointDimension innerDim;

    // The length of the bar.
    void SetLeftWidth(float leftWidth);
};

class LanesBackgroundHandler : public InstructionBackgroundHandler {
public:
    Engine::Ref<Engine::Object> LeftPart, PaletteInner;
    std::vector<Engine::Ref<InnerLane>> lanes;

    void Initialize(ISnapBlock& block) override;
    // After lanes came or went.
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
        float middle, right; // beside the lanes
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

// The last lane runs when no number matches.
class SwitchCaseInstructionBackgroundHandler : public LanesBackgroundHandler {
public:
    SwitchCaseInstructionBackgroundHandler();
    Engine::Ref<Engine::Object> laneParent;

    InnerLane& InsertLane(std::size_t index, const BlockDefinition& definition);
    void RemoveLane(std::size_t index);
    // Pictures and buttons by each lane's place.
    void ArrangeLanes();
};

} // namespace Programming
