#include "Motion.h"

#include <QGuiApplication>
#include <QScreen>

namespace Platform {

namespace {

// Starts the sensor if necessary, and returns its values. They are 0 until the sensor has measured something. Returns
// null if the device does not have the sensor. The axes follow the screen's orientation only if the sensor supports it.
template <class Sensor>
auto Read(std::optional<Sensor>& sensor, auto... accelerationMode) {
    if (!sensor) {
        sensor.emplace();
        (sensor->setAccelerationMode(accelerationMode), ...);
        sensor->setAxesOrientationMode(QSensor::AutomaticOrientation);
        sensor->setDataRate(50); // readings a second; Android's default of 5 is too slow for steering
        sensor->start();
    }
    // Ignores the dummy that Qt may provide if the device does not have the sensor.
    bool isReal = sensor->isActive() && !sensor->identifier().startsWith("dummy");
    return isReal ? sensor->reading() : nullptr;
}

// Returns the accelerometer's values with reversed signs. Accelerometers measure the force that holds the device up,
// but gravity pulls the opposite way.
Engine::Vector3 Pull(std::optional<QAccelerometer>& sensor, QAccelerometer::AccelerationMode mode) {
    auto force = Read(sensor, mode);
    if (!force)
        return {};
    Engine::Vector3 pull(float(-force->x()), float(-force->y()), float(-force->z()));
    auto screen = QGuiApplication::primaryScreen();
    if (!screen || sensor->isFeatureSupported(QSensor::AxesOrientation))
        return pull;
    return Motion::OnScreen(pull, screen->angleBetween(screen->orientation(), screen->nativeOrientation()));
}

} // namespace

Engine::Vector3 Motion::OnScreen(Engine::Vector3 pull, int angle) {
    for (; angle > 0; angle -= 90)
        pull = {-pull.y, pull.x, pull.z};
    return pull;
}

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
