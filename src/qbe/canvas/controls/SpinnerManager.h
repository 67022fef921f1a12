#pragma once

#include "engine/scene/Object.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Shows the progress of a long press as a ring around the finger.
class SpinnerManager final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<SpinnerManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { HideSpinner(); }

    // Shows a ring that is full after `longPressTime` seconds, and removes the previous ring. The ring becomes visible
    // after a short delay, so that short presses do not show it.
    void ShowSpinner(Engine::Vector2 centerScreenPosition, float longPressTime);
    void HideSpinner();

private:
    Engine::Ref<Engine::Object> spinner;
};

} // namespace Programming
