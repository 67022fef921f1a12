#pragma once

#include "BlockViewBackgroundHandler.h"
#include "engine/ui/Text.h"

// Backgrounds with a row of sockets. The sockets move apart to make room for the connected reporters.
namespace Programming {

// The background of one socket.
class InstructionParameterBackgroundHandler : public Engine::Component {
public:
    Engine::Ref<Engine::Object> AttachPoint;
    Engine::Ref<BlockSkinSetting> ParameterImage;
    // Fills the gap between the socket and its left neighbour.
    Engine::Ref<BlockSkinSetting> LeftStretchImage;
    Engine::Ref<Engine::Object> LeftNeighbour;

    // The snap point of the socket, and its size. The size is not `Valid` until it is known.
    Engine::Ref<const Programming::SnapPoint> SnapPoint;
    SnapPointDimension Dimension;

    void SetPosition(float center);
    float RightEnd() const;
};

class BackgroundHandlerWithParameters : public BlockViewBackgroundHandler {
public:
    // The pieces before the first and after the last socket.
    Engine::Ref<BlockSkinSetting> LeftImage, RightStretchImage;
    Engine::Ref<Engine::Object> ParameterOrigin;
    std::vector<Engine::Ref<InstructionParameterBackgroundHandler>> ParameterBackgroundHandlers;

    void AddParameter(InstructionParameterBackgroundHandler& parameter);

    void Initialize(ISnapBlock& block) override;
    // Returns the size of the whole view.
    virtual Engine::Vector2 BlockSize() const = 0;
    virtual float WidthOfParameters() const { return RowWidth(); }
    void UpdatePositionAndSize(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                               bool onlyVisual) override;
    void SetPaletteSize() override;

protected:
    void CollectGhostSources(GhostSources& sources) const override;
    // The measures for placing the sockets. `start` is the x position where the row begins. `halfWidth` is half the
    // width of a parameter whose size is not yet known. `shift` is added to the x position of each socket.
    struct Measures {
        float start, halfWidth, shift;
    };
    virtual Measures RowMeasures() const;
    virtual void UpdateStretch();
    // Returns the width of the parameters only. `WidthOfParameters` may also include lanes.
    float RowWidth() const;
};

class InstructionBackgroundHandler : public BackgroundHandlerWithParameters {
public:
    float GetHeightWithoutKnob() const override { return LeftImage->Rect().Height(); }
    Engine::Vector2 BlockSize() const override;
    // Returns the x position at which the lanes begin.
    virtual float InnerLeftOffset() const;
    // Returns the distance from the upper edge of the block to the connectors of the blocks in this lane.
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

// The background of a comment: a sheet of paper with text.
class CommentBlockBackgroundHandler : public BlockViewBackgroundHandler {
public:
    Engine::Ref<Engine::Text> Text;

    // Shows the text and returns the size that the paper needs.
    Engine::Vector2 SetText(std::string text);
    float GetHeightWithoutKnob() const override { return Rect().Height(); }
};

} // namespace Programming
