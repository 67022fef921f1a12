#pragma once

#include "ParameterRow.h"

// Backgrounds that grow around one lane.
namespace Programming {

class EnclosingBackgroundHandler : public InstructionBackgroundHandler {
public:
    Engine::Ref<BlockSkinSetting> emptyInnerPlaceholderImage;

    void UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                               bool onlyVisual) override;
    void SetPaletteSize() override;
    float GetHeightWithoutKnob() const override { return BlockSize().y; }
    Engine::Vector2 BlockSize() const override;
    float FlowOffset(std::size_t lane) const override;

protected:
    void CollectGhostSources(GhostSources& sources) const override;
    // The length and height of the lane. The height ignores how far blocks extend downwards.
    Engine::Vector2 innerDimensions{0, 0};
};

// The background of loops. High blocks in the lane raise the roof.
class StretchableEnclosingInstructionBackgroundHandler : public EnclosingBackgroundHandler {
public:
    Engine::Ref<Engine::Object> LeftPart, InnerPart; // the part before the lane, and the part around it

    float WidthOfParameters() const override;
    virtual float LeftPartWidth() const;
    float InnerLeftOffset() const override { return RowWidth(); }

protected:
    void UpdateStretch() override;
    void LiftRoof();
};

// The background of endless loops. The round end keeps its height, and a post connects it to the raised roof.
class LoopForeverInstructionBackgroundHandler : public StretchableEnclosingInstructionBackgroundHandler {
public:
    Engine::Ref<Engine::Object> TopInnerRight, RightPart, RightVerticalStretch;

    float LeftPartWidth() const override;
    float InnerLeftOffset() const override;

protected:
    void UpdateStretch() override;
};

// A frame around the lane, which grows up and down, with a track behind the enclosed blocks.
class ContextVariantInstructionBackgroundHandler : public EnclosingBackgroundHandler {
public:
    Engine::Ref<Engine::Object> LeftPart, TopLeft, BottomLeft;
    Engine::Ref<Engine::Object> InnerPart, TopInner, BottomInner;
    Engine::Ref<Engine::Object> ContextTrack;
    Engine::Ref<BlockSkinSetting> MiddleTopTrackStretch, MiddleBottomTrackStretch;

    float WidthOfParameters() const override;
    float LeftPartWidth() const;
    float InnerLeftOffset() const override;

    void UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                               bool onlyVisual) override;
    void SetPaletteSize() override;

protected:
    void UpdateStretch() override;

private:
    bool inPalette = false;
};

} // namespace Programming
