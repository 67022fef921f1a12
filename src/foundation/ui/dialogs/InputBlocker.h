#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"

#include <functional>

namespace Common {

// An invisible area that keeps touches away from everything behind a panel. A tap on this area, or the Enter key,
// removes the blocker and calls its callback.
class InputBlocker final : public Engine::Component, public Engine::IPointerDown, public Engine::IPointerClick {
public:
    static constexpr int InputDelay = 2; // in frames; ignores the tap that opened the panel

    // Creates a blocker for a panel, as the first child of the panel's canvas. It blocks the canvases behind this
    // canvas, but nothing on the canvas itself. With `attachToRoot` false, it is the first child of the panel and only
    // blocks what the panel covers. The blocker is removed when the panel is destroyed.
    static InputBlocker& Create(Engine::Object& toBlockFor, std::function<void()> callback, bool attachToRoot = true);

    std::function<void()> OnClickCallback;

    void Created() override;
    void Update() override;
    void PointerDown(Engine::Pointer&) override {}
    void PointerClick(Engine::Pointer&) override { Fire(); }

private:
    void Fire();

    Engine::Ref<Engine::Object> toBlockFor;
    std::int64_t instantiationFrame = 0;
};

} // namespace Common
