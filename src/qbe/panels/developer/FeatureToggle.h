#pragma once

#include "engine/ui/controls/Toggle.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

// Lets the toggle on the same object switch a feature on and off.
class FeatureToggle : public Engine::Component {
public:
    void ConfigureToggle(Feature feature);

private:
    Engine::Connection changes;
};

} // namespace Programming
