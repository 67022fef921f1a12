/*
 * Computes the progress of a tween from its elapsed part. Each formula describes only the `In`
 * side, and `Evaluate` mirrors it for the other sides.
 */
#include "Easings.h"

#include <cmath>
#include <numbers>

namespace Tweening {

using std::numbers::pi;

float EasingEquation::Evaluate(float step) const {
    if (!formula)
        return curve.Evaluate(step);
    // Some formulas miss the ends slightly: `Expo(0)` is 1/1024, not 0. A curve has returned above
    // and keeps its own end values.
    if (step == 0 || step == 1)
        return step;

    double p = step;
    if (side == Side::In)
        return static_cast<float>(formula(p));
    if (side == Side::Out)
        return static_cast<float>(1 - formula(1 - p));
    // With `Quadratic`, step 0.25 gives 0.5 * 0.5 / 2 = 0.125, and step 0.75 gives 1 - 0.125 =
    // 0.875.
    return static_cast<float>(p < 0.5 ? formula(2 * p) / 2 : 1 - formula(2 - 2 * p) / 2);
}

double Easings::Straight(double p) {
    return p;
}

double Easings::Quadratic(double p) {
    return p * p;
}

double Easings::Cubic(double p) {
    return p * p * p;
}

double Easings::Quartic(double p) {
    return p * p * p * p;
}

double Easings::Quintic(double p) {
    return p * p * p * p * p;
}

double Easings::Sine(double p) {
    return 1 - std::cos(p * pi / 2);
}

double Easings::Circ(double p) {
    return 1 - std::sqrt(1 - p * p);
}

double Easings::Expo(double p) {
    return std::exp2(10 * (p - 1));
}

double Easings::Elastic(double p) {
    return std::sin(13 * pi / 2 * p) * std::exp2(10 * (p - 1));
}

// Dips below 0 on the way: at 0.5 the result is 0.125 - 0.5 = -0.375.
double Easings::Back(double p) {
    return p * p * p - p * std::sin(p * pi);
}

// Moves the value like a ball that falls and bounces three times, but backwards in time.
double Easings::Bounce(double p) {
    // The pieces below describe the bounce forwards in time, so both time and result are reversed.
    p = 1 - p;
    if (p < 4 / 11.0)
        return 1 - 121 / 16.0 * p * p;
    if (p < 8 / 11.0)
        return 1 - (363 / 40.0 * p * p - 99 / 10.0 * p + 17 / 5.0);
    if (p < 9 / 10.0)
        return 1 - (4356 / 361.0 * p * p - 35442 / 1805.0 * p + 16061 / 1805.0);
    return 1 - (54 / 5.0 * p * p - 513 / 25.0 * p + 268 / 25.0);
}

} // namespace Tweening
