#pragma once

#include "devicesdk/IVoxaService.h"
#include "foundation/managers/IManager.h"

#include <map>

namespace Programming {

// For whoever needs the Glint sensor to measure something else.
class GlintSensorController final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<GlintSensorController> Instance;

    void Initialize(const Common::ManagerBundle*) override { Instance = this; }

    // Calls back with the first reading in that mode; at once if the sensor is in it, or if there is no sensor.
    void ChangeMode(int newMode, std::function<void()> onModeChanged);

private:
    void DidUpdateValueData(Voxa::IVoxaService& service, const Voxa::VoxaValue*, const Voxa::VoxaValue& newValue);

    std::multimap<int, std::function<void()>> listeners; // by the mode that they wait for
};

} // namespace Programming
