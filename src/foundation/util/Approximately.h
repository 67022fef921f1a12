#pragma once

#include "engine/core/Vectors.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Common {

// Whether two values are equal, apart from rounding errors.
inline bool Approximately(float a, float b) {
    constexpr float smallest = std::numeric_limits<float>::denorm_min();
    return std::abs(b - a) < std::max(0.000001f * std::max(std::abs(a), std::abs(b)), 8 * smallest);
}

inline bool Approximately(Engine::Vector3 a, Engine::Vector3 b) {
    return Approximately(a.x, b.x) && Approximately(a.y, b.y) && Approximately(a.z, b.z);
}

} // namespace Common
