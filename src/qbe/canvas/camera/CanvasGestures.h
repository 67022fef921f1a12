#pragma once

#include "CameraManager.h"
#include "engine/ui/Pointer.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "qbe/canvas/ProgrammingCanvasView.h"

#include <array>

namespace Programming {

// One finger on the empty canvas: moves it, or ends with a tap what may be ended.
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

// While interaction is locked, nobody hears of fingers.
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

// The wheel, and two fingers. Whatever they were pressed on, they zoom; the one that stays longer moves the canvas on.
class ZoomInteractionHandler final : public Engine::Component, public Common::IManager, public Engine::IScroll {
public:
    void Initialize(const Common::ManagerBundle* managers) override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<CameraManager, ProgrammingCanvasView>();
    }

    // Not while blocks are dragged or a value is chosen.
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
    std::optional<std::array<int, 2>> pinching; // the fingers that do
};

} // namespace Programming
