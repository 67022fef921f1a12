#pragma once

#include "engine/scene/Object.h"
#include "foundation/managers/IManager.h"

namespace Programming {

// Shows around a finger how much of a long press is still to come.
class SpinnerManager final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<SpinnerManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { HideSpinner(); }

    // In the place of the last one. Short presses show none.
    void ShowSpinner(Engine::Vector2 centerScreenPosition, float longPressTime);
    void HideSpinner();

private:
    Engine::Ref<Engine::Object> spinner;
};

} // namespace Programming
