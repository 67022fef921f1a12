#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"

#include <functional>

namespace Common {

// Blocks touches on everything behind a panel. A tap on the blocker, or the return key, removes it and calls its
// callback.
class InputBlocker final : public Engine::Component, public Engine::IPointerDown, public Engine::IPointerClick {
public:
    static constexpr int InputDelay = 2; // in frames; ignores the tap that opened the panel

    // Creates a blocker for a panel. It lies behind everything else on the panel's canvas, or with `attachToRoot`
    // false, behind the panel's own content. It is removed when the panel is destroyed.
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
