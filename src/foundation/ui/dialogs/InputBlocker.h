#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"

#include <functional>

namespace Common {

// Keeps touches from all that lies behind something, and takes one (or the return key) as an answer.
class InputBlocker final : public Engine::Component, public Engine::IPointerDown, public Engine::IPointerClick {
public:
    static constexpr int InputDelay = 2; // frames; what opened it is no answer

    // Behind all else in what it guards, or in the canvas around that, and no longer there than what it guards.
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
