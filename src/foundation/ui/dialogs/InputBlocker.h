#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"

#include <functional>

namespace Common {

// An invisible area that keeps touches away from everything behind a panel. A tap on this area, or the Enter key,
// removes the blocker and calls its callback.
class InputBlocker final : public Engine::Component, public Engine::IPointerDown, public Engine::IPointerClick {
public:
    // A new blocker ignores taps and keys for this number of frames. Otherwise the tap that opened the panel would
    // remove the blocker at once.
    static constexpr int InputDelay = 2;

    // Creates a blocker for a panel. It fills the panel's canvas, but lies behind everything else there. So the other
    // objects on this canvas can still be touched, but not the canvases behind it. If `attachToRoot` is false, the
    // blocker lies inside the panel and only blocks what the panel covers. It is removed when the panel is destroyed.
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
