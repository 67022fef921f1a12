#pragma once

#include "CameraManager.h"
#include "engine/ui/Pointer.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "qbe/canvas/ProgrammingCanvasView.h"

#include <array>
#include <set>

namespace Programming {

// Handles one finger on the empty canvas. A drag moves the canvas. A tap ends the current interaction, if it may be
// interrupted.
class PanInteractionHandler final : public Engine::Component,
                                    public Common::IManager,
                                    public Engine::IBeginDrag,
                                    public Engine::IDrag,
                                    public Engine::IEndDrag,
                                    public Engine::IPointerClick {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<CameraManager, ProgrammingCanvasView>();
    }

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;
    void PointerClick(Engine::Pointer& pointer) override;

private:
    Engine::Ref<ProgrammingCanvasView> programmingCanvasView;
};

// Turns off all pointer events while `InteractionLocker` is locked.
class EventSystemManager final : public Engine::Component, public Common::IManager {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { locks.End(); }
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<Common::InteractionLocker>();
    }

private:
    Engine::Connection locks;
};

// Zooms with the mouse wheel or two fingers, even if the fingers have pressed blocks. When one finger is lifted, the
// other one moves the canvas.
class ZoomInteractionHandler final : public Engine::Component, public Common::IManager, public Engine::IScroll {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<CameraManager, ProgrammingCanvasView>();
    }

    // Returns false if zooming is locked, and during interactions such as dragging blocks or choosing a value.
    bool CanZoom() const;

    void Scroll(Engine::Pointer& pointer) override;
    void Update() override;

private:
    using Fingers = std::vector<std::shared_ptr<Engine::Pointer>>;

    Fingers FingersOnCanvas() const;
    void TakeOver(Engine::Pointer& finger);
    void EndPinch(const Fingers& left);

    Engine::Ref<CameraManager> cameraManager;
    Engine::Ref<ProgrammingCanvasView> programmingCanvasView;
    std::optional<std::array<int, 2>> pinching; // IDs of the two fingers that zoom
    std::set<int> pressedElsewhere;             // IDs of the pointers that were last pressed outside the canvas
};

} // namespace Programming
