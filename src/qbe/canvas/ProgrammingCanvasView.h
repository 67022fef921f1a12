#pragma once

#include "BackgroundHandler.h"
#include "engine/ui/Pointer.h"
#include "qbe/persistence/ProjectLinks.h"

namespace Programming {

// The blocks of one snap world on the screen.
class ProgrammingCanvasView : public Engine::Component, public Common::IManager, public ICanvasView {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<BackgroundHandler>();
    }

    Programming::SnapBlockWorld& SnapBlockWorld() override { return *world; }
    // Only once.
    void SetSnapBlockWorld(Programming::SnapBlockWorld& newWorld);

    void SetAsChild(ISnapBlockView& view) override;
    bool IsEmpty() const { return world->GetAllSnapBlocks().empty(); }
    void ClearCanvas() { world->DeleteAllSnapBlocks(); }
    // In the middle of the screen, to be tapped and written. Only where comments are switched on.
    void AddCommentBox();

    // Around all that is drawn of the blocks; nothing at the origin without any.
    Engine::Area CalculateCanvasContentWorldBounds() const;
    Engine::Area CalculateWorldBoundsForBlockStrip(ISnapBlock& block) const;

    // Whether one can tell a block there: half of its face is in that part of the world, or fills half of it.
    bool ShowsBlocksIn(const Engine::Area& area) const;
    // As the camera sees the blocks.
    bool ScreenPointOverViews(Engine::Vector2 pixels, const Engine::Camera& camera) const;
    // Not over a panel that lies above it.
    bool IsPointOverCanvas(const Engine::Pointer& pointer) const;

    // Together with the background.
    bool GetVisibility() const;
    void SetVisibility(bool visible);

private:
    Engine::Ref<BackgroundHandler> backgroundHandler;
    Engine::Ref<Programming::SnapBlockWorld> world;
};

// Where blocks lie while they are put into a user-made one.
class CompositePreviewCanvasView final : public ProgrammingCanvasView {};

// Gives both views their worlds.
class ProgrammingCanvasPropertyManager final : public Engine::Component, public Common::IManager {
public:
    static Engine::Ref<ProgrammingCanvasPropertyManager> Instance;

    Engine::Ref<ProgrammingCanvasView> MainCanvasView, PreviewCanvasView;
    // What hangs from a finger is drawn apart: the blocks below need not be drawn anew for each of its moves. It lies
    // above the app's panels, too, and lets a touch through to what is below it.
    Engine::Ref<Engine::Object> HeldBlocks;

    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

private:
    std::shared_ptr<SnapBlockWorld> previewWorld;
};

} // namespace Programming
