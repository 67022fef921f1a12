#pragma once

#include <utility>

// Converts the position of a joystick into a speed and a steering, and these into the speeds of two motors. Speeds are
// percent of full speed. Steering 0 drives straight, -100 and 100 turn on the spot.
namespace Common::SpeedAndSteering {

// Return the speed and the steering for a position of a joystick, with x to the right and y forward.
float CalculateSpeed(float x, float y);
float CalculateSteering(float x, float y);

// Returns how fast the first and the second motor must run, so that a vehicle drives with this speed and steering.
std::pair<int, int> GetMotorSpeedsFromSpeedAndSteering(int speed, int steer);

} // namespace Common::SpeedAndSteering
