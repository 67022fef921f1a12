#pragma once

#include "engine/services/MotionSensors.h"

#include <QAccelerometer>
#include <QRotationSensor>

namespace Platform {

// Reads the device's motion sensors. Each sensor starts when its value is first requested. `Rest` stops all of them.
class Motion : public Engine::MotionSensors {
public:
    Engine::Vector3 Acceleration() override;
    Engine::Vector3 Gravity() override;
    std::optional<float> Turn() override;
    void Rest() override;

private:
    std::optional<QAccelerometer> accelerometer, gravity;
    std::optional<QRotationSensor> rotation;
};

} // namespace Platform
