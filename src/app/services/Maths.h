#pragma once

#include <cmath>

namespace Kinetra {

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

// Never negative for a positive `m`. For a negative one, a positive remainder is raised by its size.
inline float EuclideanModulo(float x, float m) {
    float remainder = std::fmod(x, m);
    return (m >= 0 && remainder < 0) || (m < 0 && remainder > 0) ? remainder + std::abs(m) : remainder;
}

} // namespace Kinetra
