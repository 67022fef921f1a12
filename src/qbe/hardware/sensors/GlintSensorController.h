#pragma once

#include "devicesdk/IVoxaService.h"
#include "foundation/managers/IManager.h"

#include <map>

namespace Programming {

// Changes the mode of the first Glint sensor.
class GlintSensorController final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<GlintSensorController> Instance;

    void Initialize(const Common::ManagerBundle*) override { Instance = this; }

    // Switches the sensor to this mode, and calls back at the first reading in the new mode. Calls back immediately if
    // the sensor is already in this mode or there is no sensor.
    void ChangeMode(int newMode, std::function<void()> onModeChanged);

private:
    void DidUpdateValueData(Voxa::IVoxaService& service, const Voxa::VoxaValue*, const Voxa::VoxaValue& newValue);

    std::multimap<int, std::function<void()>> listeners; // by the mode that they wait for
};

} // namespace Programming
