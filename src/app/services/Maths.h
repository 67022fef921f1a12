#pragma once

#include "engine/core/Vectors.h"

namespace Kinetra {

// These functions round each coordinate separately. `Round` rounds halves to the nearest even number: 2.5 becomes 2.
inline Engine::Vector2 Round(Engine::Vector2 v) {
    return {std::nearbyint(v.x), std::nearbyint(v.y)};
}
inline Engine::Vector2 Ceil(Engine::Vector2 v) {
    return {std::ceil(v.x), std::ceil(v.y)};
}
inline Engine::Vector2 Floor(Engine::Vector2 v) {
    return {std::floor(v.x), std::floor(v.y)};
}
inline Engine::Vector2 Abs(Engine::Vector2 v) {
    return {std::abs(v.x), std::abs(v.y)};
}

// A straight line through two points.
class Line {
public:
    Line(float newStartTime, float newStartValue, float endTime, float endValue)
        : startTime(newStartTime),
          startValue(newStartValue),
          slope(endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime)) {}

    float Evaluate(float time) const { return startValue + slope * (time - startTime); }

private:
    float startTime, startValue, slope;
};

// Returns the remainder of `x` / `m`. If `m` is positive, the remainder is never negative, unlike with `std::fmod`: -1
// modulo 3 is 2.
inline float EuclideanModulo(float x, float m) {
    float remainder = std::fmod(x, m);
    return (m >= 0 && remainder < 0) || (m < 0 && remainder > 0) ? remainder + std::abs(m) : remainder;
}

} // namespace Kinetra
