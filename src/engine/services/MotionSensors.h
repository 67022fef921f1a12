#pragma once

#include "engine/core/Vectors.h"

#include <optional>

namespace Engine {

// How the device is held. Without a device, or in one that has no such sensors, nothing is known.
class MotionSensors {
public:
    virtual ~MotionSensors() = default;

    // Where gravity pulls: to the right (x), to the upper edge (y), out of the screen (z). Flat on a table that is -z.
    // In m/s², with what the hand does to the device.
    virtual Vector3 Acceleration() { return {}; }
    // The same without the hand, as far as the device can tell them apart.
    virtual Vector3 Gravity() { return Acceleration(); }
    // How far the screen is turned in its own plane, in degrees.
    virtual std::optional<float> Turn() { return std::nullopt; }

    // Nobody asks for a while: what measures can rest until the next question.
    virtual void Rest() {}

    static MotionSensors& Current() { return *current; }
    static void SetCurrent(MotionSensors* sensors) { current = sensors ? sensors : &none; }

private:
    static MotionSensors none;
    static MotionSensors* current;
};

inline MotionSensors MotionSensors::none;
inline MotionSensors* MotionSensors::current = &MotionSensors::none;

} // namespace Engine
