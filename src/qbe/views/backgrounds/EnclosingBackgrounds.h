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
    // The length of the lane (`x`) and the height that its blocks need (`y`), from the lower edge of a plain block to
    // the upper edge of the highest block.
    Engine::Vector2 innerDimensions{0, 0};
};

// The background of loops. The roof is the part above the lane. It rises if there are high blocks in the lane.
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

// The background of endless loops. They end with a round piece that contains the icon and keeps its height. If the roof
// has risen, a post connects it to this piece.
class LoopForeverInstructionBackgroundHandler : public StretchableEnclosingInstructionBackgroundHandler {
public:
    Engine::Ref<Engine::Object> TopInnerRight, RightPart, RightVerticalStretch;

    float LeftPartWidth() const override;
    float InnerLeftOffset() const override;

protected:
    void UpdateStretch() override;
};

// The background of blocks with the shape `Context`: a frame around the lane, and a light area (the track) behind the
// blocks in the lane. Both grow up and down with these blocks.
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
