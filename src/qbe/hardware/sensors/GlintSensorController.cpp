#include "GlintSensorController.h"

#include "SensorController.h"

namespace Programming {

Engine::Ref<GlintSensorController> GlintSensorController::Instance;

void GlintSensorController::ChangeMode(int newMode, std::function<void()> onModeChanged) {
    auto sensors = SensorController::Instance->ServicesForIOType(Voxa::IOType::VQIOTypeGlintSensor);
    auto format = sensors.empty() ? nullptr : sensors.front()->InputFormat();
    if (sensors.empty() || (format && format->Mode == newMode))
        return onModeChanged();
    auto& sensor = *sensors.front();
    listeners.emplace(newMode, std::move(onModeChanged));
    sensor.OnValueDataUpdated.Remove(this, &GlintSensorController::DidUpdateValueData);
    sensor.OnValueDataUpdated.Add(this, &GlintSensorController::DidUpdateValueData);
    sensor.UpdateCurrentInputFormatWithNewMode(newMode);
}

void GlintSensorController::DidUpdateValueData(Voxa::IVoxaService&, const Voxa::VoxaValue*,
                                               const Voxa::VoxaValue& newValue) {
    while (auto listener = listeners.extract(newValue.Mode))
        listener.mapped()();
}

} // namespace Programming
