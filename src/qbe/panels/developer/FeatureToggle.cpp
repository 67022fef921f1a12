/*
 * Shows the state of a feature in a toggle and writes each later change of the toggle back to
 * `FeatureManager`.
 */
#include "FeatureToggle.h"

#include "engine/scene/Object.h"

namespace Programming {

void FeatureToggle::ConfigureToggle(Feature feature) {
    auto& toggle = GetObject().Get<Engine::Toggle>();
    // Sent without notice, because a handler from an earlier call would write the state back.
    toggle.SetOn(FeatureManager::Instance->FeatureIsEnabled(feature), Engine::Notify::No);
    changes = toggle.Changed.Connect(this, [feature](bool isOn) {
        auto& features = *FeatureManager::Instance;
        // On means enabled for the active mode, off means `Mode::None`.
        features.Enable(feature, isOn ? features.ActiveMode() : Mode::None);
    });
}

} // namespace Programming
