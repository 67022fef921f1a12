#pragma once

#include "BackgroundHandler.h"
#include "engine/ui/Pointer.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

// Shows a set of blocks that can snap to each other (a `SnapBlockWorld`).
class ProgrammingCanvasView : public Engine::Component, public Common::IManager, public ICanvasView {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<BackgroundHandler>();
    }

    Programming::SnapBlockWorld& SnapBlockWorld() override { return *world; }
    // Sets which blocks this view shows. May be called only once.
    void SetSnapBlockWorld(Programming::SnapBlockWorld& newWorld);

    void SetAsChild(ISnapBlockView& view) override;
    bool IsEmpty() const { return world->GetAllSnapBlocks().empty(); }
    void ClearCanvas() { world->DeleteAllSnapBlocks(); }
    // Adds a comment in the middle of the screen. Does nothing if comments are switched off (`Feature::CommentBlocks`).
    void AddCommentBox();

    // Returns the area that contains everything drawn for the blocks. Without blocks, it is empty and at the origin.
    Engine::Area CalculateCanvasContentWorldBounds() const;
    Engine::Area CalculateWorldBoundsForBlockStrip(ISnapBlock& block) const;

    // Returns whether this area of the world shows enough of a block to recognise it: more than half of the part with
    // the icon, in width and in height. If that part is larger than the area, it must fill more than half of the area.
    bool ShowsBlocksIn(const Engine::Area& area) const;
    // Returns whether a block is at this point of the screen when seen through `camera`.
    bool ScreenPointOverViews(Engine::Vector2 pixels, const Engine::Camera& camera) const;
    // Returns false if the pointer is over a panel that lies above the canvas.
    bool IsPointOverCanvas(const Engine::Pointer& pointer) const;

    bool GetVisibility() const;
    // Shows or hides the blocks together with the background.
    void SetVisibility(bool visible);

private:
    Engine::Ref<BackgroundHandler> backgroundHandler;
    Engine::Ref<Programming::SnapBlockWorld> world;
};

// Shows a preview of the inside of a custom block. The user can drop blocks into this preview.
class CompositePreviewCanvasView final : public ProgrammingCanvasView {};

// Gives the main view and the preview view their blocks: each view has its own `SnapBlockWorld`.
class ProgrammingCanvasPropertyManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<ProgrammingCanvasPropertyManager> Instance;

    Engine::Ref<ProgrammingCanvasView> MainCanvasView, PreviewCanvasView;
    // The parent of blocks that a finger drags. It is a separate canvas, so that the other blocks need not be rendered
    // again for each movement. It lies above the app's panels, and touches pass through it.
    Engine::Ref<Engine::Object> HeldBlocks;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

private:
    std::shared_ptr<SnapBlockWorld> previewWorld;
};

} // namespace Programming
