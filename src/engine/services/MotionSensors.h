#pragma once

#include "engine/core/Vectors.h"

#include <optional>

namespace Engine {

// Measures how the device is moved and held. Without a device or without motion sensors, all values are zero or null.
class MotionSensors {
public:
    virtual ~MotionSensors() = default;

    // The pull of gravity minus the acceleration of the device, in m/s². x points to the right, y to the upper edge, z
    // out of the screen. If the device lies flat on a table, gravity pulls towards -z.
    virtual Vector3 Acceleration() { return {}; }
    // Only the pull of gravity, as far as the device can tell it apart from its own acceleration.
    virtual Vector3 Gravity() { return Acceleration(); }
    // The rotation about the axis that points out of the screen, in degrees. Null if the device cannot measure it.
    virtual std::optional<float> Turn() { return std::nullopt; }

    // Call this when no values are needed for a while, so that the sensors can stop. The next request starts them
    // again.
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
