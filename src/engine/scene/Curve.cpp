/*
 * Interpolates between the two keys around a time with cubic Hermite polynomials, finding them by
 * a binary search that relies on the constructor's sorting.
 */
#include "Curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {

Curve::Curve(std::vector<Key> newKeys) : keys(std::move(newKeys)) {
    std::stable_sort(keys.begin(), keys.end(), [](auto& a, auto& b) { return a.time < b.time; });
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
    float slope = toTime == fromTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
    return Curve({{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}});
}

float Curve::Evaluate(float time) const {
    if (keys.empty())
        return 0;
    // Finds the first key later than `time`. Of several keys at the same time, the last one
    // therefore starts the segment.
    auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, auto& key) { return t < key.time; });
    if (next == keys.begin())
        return keys.front().value;
    if (next == keys.end())
        return keys.back().value;

    auto& from = next[-1];
    auto& to = *next;
    if (std::isinf(from.slopeOut) || std::isinf(to.slopeIn))
        return from.value;
    // Above zero, because `from.time <= time < to.time`. Slopes are per unit of time, so they are
    // multiplied by it below.
    float span = to.time - from.time;
    float t = (time - from.time) / span;
    float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * span * from.slopeOut +
           (3 * t2 - 2 * t3) * to.value + (t3 - t2) * span * to.slopeIn;
}

} // namespace Engine
