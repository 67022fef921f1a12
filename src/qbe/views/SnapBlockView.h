#pragma once

#include "engine/ui/Canvas.h"
#include "foundation/ui/tweening/Tweener.h"
#include "qbe/snap/ISnapBlock.h"
#include "qbe/snap/SnapBlockWorld.h"

namespace Programming {

// The outer view of a block, which the snap system moves and sizes. Its child, the content view, draws the block.
class SnapBlockView final : public Engine::Component, public ISnapBlockView {
public:
    explicit SnapBlockView(std::shared_ptr<ISnapBlock> newBlock) : block(std::move(newBlock)) {}

    // Connects this view with the block and the content view, and adds it to the world. The content view must already
    // be a child of this view's object.
    void Initialize(Programming::SnapBlockWorld& newWorld);

    ISnapBlock& SnapBlock() const override { return *block; }
    Programming::SnapBlockWorld* SnapBlockWorld() const override { return world.Get(); }
    void SetSnapBlockWorld(Programming::SnapBlockWorld* newWorld) override { world = newWorld; }
    ISnapBlockContentView* ContentView() const override { return contentView.Get(); }
    Engine::Object* RootObject() const override { return &GetObject(); }
    Engine::Object* ViewObject() const override;

    Engine::Vector2 GetWorldPosition() const override { return Rect().WorldPosition().Flat(); }
    void SetWorldPosition(Engine::Vector2 position) override { SetPositionInstantly(position, false); }
    Engine::Vector2 VisualPosition() const override { return GetWorldPosition() + localOffset; }
    std::function<void()> ActionToResetToCurrentPosition() override;
    void UpdatePositionRelativeTo(const SnapPoint& cause, const SnapPoint& own, bool onlyVisual) override;
    void UpdateSizeForSnapPoint(const SnapPoint& point, const SnapPointDimension& dimension, bool connected,
                                bool onlyVisual) override;
    Engine::Vector2 NonPreviewAttachPointPosition(const SnapPoint& point) const override;
    void OnBlockResized(float width, float height) override { Rect().SetSizeDelta({width, height}); }

    void DrawOnTop() override { GetObject().SetAsLastSibling(); }
    void DrawOver(ISnapBlockView& other) override;
    void DrawUnder(ISnapBlockView& other) override;
    void Fade(bool fadeOut) override;
    void SetAlphaForBlock(float alpha);
    // Moves the block back to the canvas after a drag, and makes it opaque again.
    void ResetBlockView();

    void SetGhostAtCurrentPosition(Engine::Object& ghostParent) override {
        contentView->SetGhostAtCurrentPosition(ghostParent);
    }
    void RemoveGhost(bool cleanup) override { contentView->RemoveGhost(cleanup); }

    void DeleteBlock() override;
    // Removes the view from its world and destroys it. Unlike `DeleteBlock`, does not notify the block.
    void Destroy();

private:
    void SetPositionInstantly(Engine::Vector2 position, bool onlyVisual);

    std::shared_ptr<ISnapBlock> block;
    Engine::Ref<ISnapBlockContentView> contentView;
    Engine::Ref<Programming::SnapBlockWorld> world;
    Engine::Vector2 localOffset; // how far a preview has moved the content away from this view
    // Where the attach points were before a preview changed sizes.
    std::vector<std::pair<const SnapPoint*, Engine::Vector2>> nonPreviewPositions;
    float targetAlpha = 1;
    Tweening::FloatTweener fade;
};

namespace SnapSystemViewFactory {

// Creates a view around the content and adds it to the canvas. If there is no canvas, adds it to `World::Scene`.
SnapBlockView& CreateSnapBlockView(std::unique_ptr<Engine::Object> content, std::shared_ptr<ISnapBlock> block,
                                   SnapBlockWorld& world);

} // namespace SnapSystemViewFactory

} // namespace Programming
