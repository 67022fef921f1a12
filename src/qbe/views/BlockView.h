#pragma once

#include "backgrounds/LaneBackgrounds.h"
#include "backgrounds/OperatorBackground.h"
#include "qbe/model/Block.h"
#include "qbe/snap/ISnapBlockView.h"

// The views of the different kinds of blocks. A view contains the background and places the snap points on it.
namespace Programming {

// Adds an object that marks the position of a snap point. `place` is a corner or side of the parent.
Engine::Object& AddAttachPoint(Engine::Object& parent, Engine::Vector2 place, float x = 0, float y = 0);

class BlockView : public Engine::Component, public ISnapBlockContentView {
public:
    explicit BlockView(BlockViewBackgroundHandler& background) : backgroundHandler(background) {}

    Programming::Block& Block() const;
    ISnapBlockView& SnapBlockView() const { return *snapBlockView; }
    BlockViewBackgroundHandler& BackgroundHandler() const { return *backgroundHandler; }

    Engine::Rectangle& RectTransform() const override { return Rect(); }
    void Initialize(ISnapBlockView& view) override;

    Engine::Vector2 VisualPosition() const override { return Rect().WorldPosition().Flat(); }
    void SetVisualPosition(Engine::Vector2 position) override;
    void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                bool onlyVisual) override;

    void SetGhostAtCurrentPosition(Engine::Object& ghostParent) override {
        backgroundHandler->SetGhostAtCurrentPosition(ghostParent);
    }
    void RemoveGhost(bool cleanup) override { backgroundHandler->RemoveGhost(cleanup); }

    // Shows a new block at the size that it had in the palette. When the block is over the canvas or is dropped, it
    // grows to its normal size.
    void StartSizeAnimation(float paletteSize, std::function<bool()> isOverCanvas);

protected:
    void SetSnapBlockView(ISnapBlockView& view) { snapBlockView = &view; }
    void SetSize(Engine::Vector2 size);

private:
    static Engine::Routine GrowToCanvasSize(BlockView* self, float begin, std::function<bool()> isOverCanvas);
    void SetBackgroundScale(float scale);

    Engine::Ref<BlockViewBackgroundHandler> backgroundHandler;
    Engine::Ref<ISnapBlockView> snapBlockView;
};

// An instruction or a reporter, with a row of parameters.
class BlockViewWithParameters : public BlockView {
public:
    explicit BlockViewWithParameters(BackgroundHandlerWithParameters& background) : BlockView(background) {}

    void Initialize(ISnapBlockView& view) override;
    void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                bool onlyVisual) override;

protected:
    BackgroundHandlerWithParameters& Background() const {
        return static_cast<BackgroundHandlerWithParameters&>(BackgroundHandler());
    }
    virtual void UpdateSizeOfBlock();
};

class InstructionBlockView : public BlockViewWithParameters {
public:
    explicit InstructionBlockView(InstructionBackgroundHandler& background) : BlockViewWithParameters(background) {}

    void Initialize(ISnapBlockView& view) override;

protected:
    // Creates an attach point for each lane, where the first block of the lane connects.
    void ConnectLanes();
    void UpdateSizeOfBlock() override;

private:
    std::vector<Engine::Ref<Engine::Object>> innerAttachPoints;
};

class OperatorBlockView : public BlockView {
public:
    explicit OperatorBlockView(OperatorBackgroundHandler& background) : BlockView(background) {}

    Engine::Ref<Engine::Object> OutputAttachPoint;

    void Initialize(ISnapBlockView& view) override;
    void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                bool onlyVisual) override;

private:
    void UpdateVisualDimensions();

    SnapPointDimension inLeftDims, inRightDims;
};

class CommentBlockView : public BlockView {
public:
    using BlockView::BlockView;

    void Initialize(ISnapBlockView& view) override;
    void UpdateContent(const std::string& text);
};

} // namespace Programming
