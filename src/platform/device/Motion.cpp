#include "Motion.h"

namespace Platform {

namespace {

// None without such a sensor, and before its first reading. The axes are those of the screen as it is shown.
template <class Sensor>
auto Read(std::optional<Sensor>& sensor, auto... accelerationMode) {
    if (!sensor) {
        sensor.emplace();
        (sensor->setAccelerationMode(accelerationMode), ...);
        sensor->setAxesOrientationMode(QSensor::AutomaticOrientation);
        sensor->start();
    }
    bool isReal = sensor->isActive() && !sensor->identifier().startsWith("dummy"); // Qt makes one up
    return isReal ? sensor->reading() : nullptr;
}

// What is measured is the force that holds the device, against gravity.
Engine::Vector3 Pull(std::optional<QAccelerometer>& sensor, QAccelerometer::AccelerationMode mode) {
    auto force = Read(sensor, mode);
    return force ? Engine::Vector3(float(-force->x()), float(-force->y()), float(-force->z())) : Engine::Vector3();
}

} // namespace

Engine::Vector3 Motion::Acceleration() {
    return Pull(accelerometer, QAccelerometer::Combined);
}

Engine::Vector3 Motion::Gravity() {
    return Pull(gravity, QAccelerometer::Gravity);
}

std::optional<float> Motion::Turn() {
    auto angles = Read(rotation);
    return angles && rotation->hasZ() ? std::optional(float(angles->z())) : std::nullopt;
}

void Motion::Rest() {
    accelerometer.reset();
    gravity.reset();
    rotation.reset();
}

} // namespace Platform
