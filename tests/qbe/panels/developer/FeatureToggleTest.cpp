/*
 * Checks that a row takes its starting state from its feature and that flipping the toggle
 * switches the feature off and on.
 */
#include "qbe/panels/developer/FeatureToggle.h"

#include "engine/services/Preferences.h"
#include "tests/engine/Stage.h"

using namespace Programming;

namespace {

TEST_F(Stage, AFeatureFollowsItsToggle) {
    Engine::Preferences preferences;
    Engine::Preferences::SetCurrent(&preferences);
    Engine::SetDebugBuild(true);
    FeatureManager features;
    features.Initialize(nullptr);

    auto& object = NewObject();
    auto& toggle = object.Add<Engine::Toggle>();
    auto& row = object.Add<FeatureToggle>();
    row.ConfigureToggle(Feature::DebugZoom);
    EXPECT_TRUE(toggle.IsOn());
    toggle.SetOn(false);
    EXPECT_FALSE(features.FeatureIsEnabled(Feature::DebugZoom));
    toggle.SetOn(true);
    EXPECT_TRUE(features.FeatureIsEnabled(Feature::DebugZoom));
    // The key joins feature and mode. Flipping the toggle must not leave a saved choice under it.
    EXPECT_FALSE(preferences.Has("feature.DebugZoom.Daily"));

    Engine::SetDebugBuild(false);
    Engine::Preferences::SetCurrent(nullptr);
}

} // namespace
