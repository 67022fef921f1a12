#pragma once

#include "BlockViewBackgroundHandler.h"
#include "engine/ui/Text.h"

// Backgrounds with a row of sockets, which widen and move with what is plugged into them.
namespace Programming {

// One socket.
class InstructionParameterBackgroundHandler : public Engine::Component {
public:
    Engine::Ref<Engine::Object> AttachPoint;
    Engine::Ref<BlockSkinSetting> ParameterImage;
    // Between the socket and its left neighbour.
    Engine::Ref<BlockSkinSetting> LeftStretchImage;
    Engine::Ref<Engine::Object> LeftNeighbour;

    // Its snap point, and the size of that once it is known.
    Engine::Ref<const Programming::SnapPoint> SnapPoint;
    SnapPointDimension Dimension;

    void SetPosition(float center);
    float RightEnd() const;
};

class BackgroundHandlerWithParameters : public BlockViewBackgroundHandler {
public:
    // `RightStretchImage` begins where the last socket ends.
    Engine::Ref<BlockSkinSetting> LeftImage, RightStretchImage;
    Engine::Ref<Engine::Object> ParameterOrigin;
    std::vector<Engine::Ref<InstructionParameterBackgroundHandler>> ParameterBackgroundHandlers;

    void AddParameter(InstructionParameterBackgroundHandler& parameter);

    void Initialize(ISnapBlock& block) override;
    // Of the whole view.
    virtual Engine::Vector2 BlockSize() const = 0;
    virtual float WidthOfParameters() const { return RowWidth(); }
    void UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                               bool onlyVisual) override;
    void SetPaletteSize() override;

protected:
    void CollectGhostSources(GhostSources& sources) const override;
    // Where a value of normal size begins and how it lies on its socket.
    struct Measures {
        float start, halfWidth, shift;
    };
    virtual Measures RowMeasures() const;
    virtual void UpdateStretch();
    // Of the values alone, also where `WidthOfParameters` counts lanes.
    float RowWidth() const;
};

class InstructionBackgroundHandler : public BackgroundHandlerWithParameters {
public:
    float GetHeightWithoutKnob() const override { return LeftImage->Rect().Height(); }
    Engine::Vector2 BlockSize() const override;
    // Where the lanes begin.
    virtual float InnerLeftOffset() const;
    // From the upper edge of the block down to where the lane's blocks hang together.
    virtual float FlowOffset(std::size_t lane) const;
};

class RegularDataBlockBackgroundHandler : public BackgroundHandlerWithParameters {
public:
    Engine::Ref<BlockSkinSetting> OutputImage;

    float GetHeightWithoutKnob() const override { return BlockSize().y; }
    Engine::Vector2 BlockSize() const override { return {WidthOfParameters() - 6, 87}; }

protected:
    Measures RowMeasures() const override;
};

// Paper with words on it.
class CommentBlockBackgroundHandler : public BlockViewBackgroundHandler {
public:
    Engine::Ref<Engine::Text> Text;

    // How large the paper has to be.
    Engine::Vector2 SetText(std::string text);
    float GetHeightWithoutKnob() const override { return Rect().Height(); }
};

} // namespace Programming
