#include "Motion.h"

namespace Platform {

namespace {

// None without such a sensor, and before its first reading. The axes are those of the screen as it is shown.
template <class Sensor>
auto Read(std::optional<Sensor>& sensor) {
    if (!sensor) {
        sensor.emplace();
        sensor->setAxesOrientationMode(QSensor::AutomaticOrientation);
        sensor->start();
    }
    bool isReal = sensor->isActive() && !sensor->identifier().startsWith("dummy"); // Qt makes one up
    return isReal ? sensor->reading() : nullptr;
}

} // namespace

// What is measured is the force that holds the device, against gravity.
Engine::Vector3 Motion::Acceleration() {
    auto force = Read(accelerometer);
    return force ? Engine::Vector3(float(-force->x()), float(-force->y()), float(-force->z())) : Engine::Vector3();
}

std::optional<float> Motion::Turn() {
    auto angles = Read(rotation);
    return angles && rotation->hasZ() ? std::optional(float(angles->z())) : std::nullopt;
}

} // namespace Platform
