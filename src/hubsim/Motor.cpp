/*
 * Moves a motor in small time steps towards a wanted speed or a target. Commands only record the
 * goal; the motion happens in `Advance`, which splits the elapsed time into steps and ends early
 * once the motor rests. While travelling, `wanted` has no sign, and `Step` takes the direction
 * from the target.
 */
#include "Motor.h"

#include <algorithm>
#include <cmath>

namespace HubSim {

namespace {

constexpr double shortestRamp = 0.02, driftSeconds = 0.6;
constexpr double longestStep = 0.002;

} // namespace

void Motor::Run(double speed) {
    wanted = fullSpeed * std::clamp(speed, -100.0, 100.0) / 100;
    travelling = drifting = false;
}

void Motor::GoTo(double newTarget, double speed) {
    double distance = newTarget - position;
    bool isNearEnough = std::abs(distance) <= std::abs(overshoot);
    // With an overshoot of 5, a motor at 0 sent to 90 aims at 95, and one at 180 aims at 85.
    target = isNearEnough ? position : newTarget + std::copysign(1, distance) * overshoot;
    Run(target == position ? 0 : std::abs(speed));
    travelling = wanted > 0;
}

void Motor::Stop(End end) {
    Run(0);
    drifting = end == End::Drifting;
}

void Motor::SetSecondsUp(double seconds) {
    secondsUp = std::max(shortestRamp, seconds);
}

void Motor::SetSecondsDown(double seconds) {
    secondsDown = std::max(shortestRamp, seconds);
}

void Motor::Advance(double seconds) {
    for (; seconds > 0 && (wanted != 0 || velocity != 0); seconds -= longestStep)
        Step(std::min(seconds, longestStep));
}

void Motor::Step(double seconds) {
    double goal = wanted;
    if (travelling) {
        double left = target - position;
        // Limits the speed so that the motor can still stop at its target.
        double braking = fullSpeed / secondsDown;
        // With a full speed of 1000 and a ramp of 0.15 s, 30 degrees left allow sqrt(2 * 6667 *
        // 30), about 632 degrees a second.
        goal = std::copysign(std::min(wanted, std::sqrt(2 * braking * std::abs(left))), left);
    }
    bool slowing = std::abs(goal) < std::abs(velocity) || goal * velocity < 0;
    double ramp = !slowing ? secondsUp : drifting ? driftSeconds : secondsDown;
    double change = fullSpeed / ramp * seconds;
    velocity += std::clamp(goal - velocity, -change, change);

    double moved = velocity * seconds;
    // Snaps to the target if this step would reach it or end within 0.05 degrees of it.
    if (travelling && moved * (target - position) > 0 && std::abs(moved) >= std::abs(target - position) - 0.05) {
        position = target;
        velocity = wanted = 0;
        travelling = false;
        return;
    }
    position += moved;
}

} // namespace HubSim
