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

    // Converts a pull that was measured along the device's own axes to those of the screen. On phones, the own axes are
    // those of a device held upright. `angle` tells how far the device is turned to the left from there, in steps of 90
    // degrees.
    static Engine::Vector3 OnScreen(Engine::Vector3 pull, int angle);

private:
    std::optional<QAccelerometer> accelerometer, gravity;
    std::optional<QRotationSensor> rotation;
};

} // namespace Platform
