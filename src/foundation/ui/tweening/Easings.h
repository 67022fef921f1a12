#pragma once

#include "engine/scene/Curve.h"

namespace Tweening {

// Converts the elapsed part of a tween's duration, 0 to 1, into the progress of its value.
class EasingEquation {
public:
    using Formula = double (*)(double);
    // `In` uses the formula as it is, so most animations start slowly. `Out` reverses the formula, so they end slowly.
    // `InOut` uses `In` for the first half and `Out` for the second half.
    enum class Side { In, Out, InOut };

    EasingEquation(Formula newFormula, Side newSide) : formula(newFormula), side(newSide) {}
    explicit EasingEquation(Engine::Curve newCurve) : curve(std::move(newCurve)) {}

    float Evaluate(float step) const;

private:
    Formula formula = nullptr;
    Side side = Side::In;
    Engine::Curve curve;
};

// All easings except `AnimationCurve` begin at exactly 0 and end at exactly 1. Elastic and Back overshoot in between.
class Easings {
    using enum EasingEquation::Side;

public:
    static EasingEquation Linear() { return {Straight, In}; }
    static EasingEquation QuadraticIn() { return {Quadratic, In}; }
    static EasingEquation QuadraticOut() { return {Quadratic, Out}; }
    static EasingEquation QuadraticInOut() { return {Quadratic, InOut}; }
    static EasingEquation CubicIn() { return {Cubic, In}; }
    static EasingEquation CubicOut() { return {Cubic, Out}; }
    static EasingEquation CubicInOut() { return {Cubic, InOut}; }
    static EasingEquation QuarticIn() { return {Quartic, In}; }
    static EasingEquation QaurticOut() { return {Quartic, Out}; }
    static EasingEquation QuarticInOut() { return {Quartic, InOut}; }
    static EasingEquation QuinticIn() { return {Quintic, In}; }
    static EasingEquation QuinticOut() { return {Quintic, Out}; }
    static EasingEquation QuinticInOut() { return {Quintic, InOut}; }
    static EasingEquation SineIn() { return {Sine, In}; }
    static EasingEquation SineOut() { return {Sine, Out}; }
    static EasingEquation SineInOut() { return {Sine, InOut}; }
    static EasingEquation CircIn() { return {Circ, In}; }
    static EasingEquation CircOut() { return {Circ, Out}; }
    static EasingEquation CircInOut() { return {Circ, InOut}; }
    static EasingEquation ExpoIn() { return {Expo, In}; }
    static EasingEquation ExpoOut() { return {Expo, Out}; }
    static EasingEquation ExpoInOut() { return {Expo, InOut}; }
    static EasingEquation ElasticIn() { return {Elastic, In}; }
    static EasingEquation ElasticOut() { return {Elastic, Out}; }
    static EasingEquation ElasticInOut() { return {Elastic, InOut}; }
    static EasingEquation BackIn() { return {Back, In}; }
    static EasingEquation BackOut() { return {Back, Out}; }
    static EasingEquation BackInOut() { return {Back, InOut}; }
    static EasingEquation BounceIn() { return {Bounce, In}; }
    static EasingEquation BounceOut() { return {Bounce, Out}; }
    static EasingEquation BounceInOut() { return {Bounce, InOut}; }
    static EasingEquation AnimationCurve(Engine::Curve curve) { return EasingEquation(std::move(curve)); }

private:
    static double Straight(double p), Quadratic(double p), Cubic(double p), Quartic(double p), Quintic(double p),
        Sine(double p), Circ(double p), Expo(double p), Elastic(double p), Back(double p), Bounce(double p);
};

} // namespace Tweening
