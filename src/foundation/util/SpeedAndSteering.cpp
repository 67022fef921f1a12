#include "SpeedAndSteering.h"

#include "engine/core/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Common::SpeedAndSteering {

float CalculateSpeed(float x, float y) {
    float speed = std::min(std::hypot(x, y), 100.0f);
    return y < 0 ? -speed : speed;
}

float CalculateSteering(float x, float y) {
    if (y < 0) {
        x = -x;
        y = -y;
    }
    // How far the stick is turned away from straight ahead, or from straight back. 1 is a quarter turn.
    float turn = std::atan2(x, y) / 1.5707964f;
    return (turn + turn * turn * turn * turn * turn) * 50;
}

std::pair<int, int> GetMotorSpeedsFromSpeedAndSteering(int speed, int steer) {
    float factor = 1 - std::abs(static_cast<float>(steer) / 50);
    int outer = std::clamp(speed, -100, 100);
    int inner = std::clamp(Engine::RoundHalfToEven(factor * static_cast<float>(speed)), -100, 100);
    return steer > 0 ? std::pair(outer, inner) : std::pair(inner, outer);
}

} // namespace Common::SpeedAndSteering
