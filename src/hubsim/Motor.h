#pragma once

namespace HubSim {

// Simulates a motor with a tacho, which accelerates and brakes gradually. It stops exactly at its target, unless an
// overshoot is set.
class Motor {
public:
    enum class End { Drifting = 0, Holding = 126, Braking = 127 };

    explicit Motor(double newFullSpeed) : fullSpeed(newFullSpeed) {}

    // `Run` turns the motor until the next command, `GoTo` until the motor has reached `target` (in degrees). Speeds
    // are percent of the full speed.
    void Run(double speed);
    void GoTo(double target, double speed);
    void Stop(End end);
    // Set how long the motor needs to reach full speed, and to brake from full speed.
    void SetSecondsUp(double seconds);
    void SetSecondsDown(double seconds);
    // Sets how far beyond its target the motor stops from now on. With a negative number, it stops before the target.
    void SetOvershoot(double degrees) { overshoot = degrees; }

    void Advance(double seconds);

    double Position() const { return position; } // degrees
    void SetPosition(double degrees) {
        zero += position - degrees;
        position = degrees;
    }
    double Zero() const { return zero; } // the real angle at which `Position` is 0
    double Speed() const { return 100 * velocity / fullSpeed; }
    bool HasArrived() const { return !travelling; }

    int drivenFrom = -1; // number of the port that received the motor's last command; -1 before the first

private:
    void Step(double seconds);

    double fullSpeed; // degrees a second
    double secondsUp = 0.15, secondsDown = 0.15;
    double position = 0, zero = 0, velocity = 0;
    double wanted = 0; // the speed to reach, in degrees a second
    double target = 0, overshoot = 0;
    bool travelling = false;
    bool drifting = false;
};

} // namespace HubSim
