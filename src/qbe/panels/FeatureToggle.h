#pragma once

#include "engine/ui/controls/Toggle.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

// Switches a feature with the toggle of its own object.
class FeatureToggle : public Engine::Component {
public:
    void ConfigureToggle(Feature newFeature);
    bool IsFeature(Feature other) const { return feature == other; }

private:
    Feature feature{};
    Engine::Connection changes;
};

} // namespace Programming
