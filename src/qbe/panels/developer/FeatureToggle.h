#pragma once

#include "engine/ui/controls/Toggle.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

// Switches a feature with the toggle of its own object.
class FeatureToggle : public Engine::Component {
public:
    void ConfigureToggle(Feature feature);

private:
    Engine::Connection changes;
};

} // namespace Programming
