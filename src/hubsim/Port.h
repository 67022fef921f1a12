#pragma once

#include "Models.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace HubSim {

// Simulates a device that is attached to a hub: describes its modes, reports its values and executes commands. A
// virtual port controls the motors of the two ports that are joined in it.
class Port {
public:
    using Send = std::function<void(const Voxa::VoxaMessage&)>;

    Port(int newNumber, const IOModel& newModel, std::vector<std::shared_ptr<Motor>> newMotors, Send newSend);

    int Number() const { return number; }
    const IOModel& Model() const { return model; }
    const std::vector<std::shared_ptr<Motor>>& Motors() const { return motors; }

    // Handles a message to this port. Throws `InvalidMessage` if the hub has to reject it.
    void Handle(const Voxa::MessagePortInformationRequest& request);
    void Handle(const Voxa::MessagePortModeInformationRequest& request);
    void Handle(const Voxa::MessagePortInputFormatSetupSingle& setup);
    void Handle(const Voxa::MessagePortInputFormatSetupCombined& setup);
    void Handle(const Voxa::MessagePortOutputCommand& command);

    // Ends commands that are finished, and reports values that have changed. `now` is the situation of the whole hub.
    void Update(const Situation& now);
    // Stops all commands and reports, because the app has disconnected.
    void Reset();

    // Sets the readings of the mode, which replace the simulated ones until a command overwrites or resets them.
    void SetReading(int mode, std::vector<double> values);
    // The bytes that a command last wrote to the mode.
    const Voxa::Bytes& Written(int mode) const;

private:
    static constexpr double usualRamp = 0.15;

    // What a command does when it begins, and when it ends.
    struct Task {
        std::function<void()> begin = [] {};
        double seconds = 0;
        bool untilArrival = false;
        Motor::End end = Motor::End::Braking;

        bool IsInstant() const { return seconds == 0 && !untilArrival; }
    };
    // One of the numbers that the port reports. It comes from one data set of a mode.
    struct Channel {
        int mode, dataSet;
        double delta;
        std::optional<double> told = {};
    };

    const ModeModel& ModeAt(int mode) const;

    // How a command drives the motors of the port. `speeds` contains one speed for each motor.
    struct Drive {
        std::vector<double> speeds;
        Motor::End end = Motor::End::Braking;
        int profile = 0;
    };
    Drive ReadDrive(Voxa::ByteReader& reader, int speedCount, bool hasEnd) const;
    Task Understand(const Voxa::MessagePortOutputCommand& command);
    Task Run(Drive drive, double seconds);
    Task Travel(Drive drive, std::function<double(std::size_t)> target);
    Task Write(Voxa::ByteReader& reader);
    void ForMotors(const std::function<void(Motor&, std::size_t)>& action);
    void SetRamps(int profile);

    void Begin(const Task& task);
    void Refuse();
    void Feedback(int feedback);
    bool MotorsWereTaken() const;
    bool IsOver(const Task& task) const;

    double Read(int mode, int dataSet) const;
    void Append(Voxa::Bytes& values, const Channel& channel) const;
    bool TakeChange(Channel& channel) const;
    void Report(bool everything);

    int number;
    const IOModel& model;
    std::vector<std::shared_ptr<Motor>> motors;
    Send send;
    Situation situation;

    std::optional<Task> running, waiting;
    double began = 0;
    // How long the motors accelerate and brake, in seconds. The app sets these times, and each command states whether
    // it uses them.
    double secondsUp = usualRamp, secondsDown = usualRamp;

    std::vector<Channel> single, combined;
    // The smallest change to report, for each mode. The app sends these numbers first and then chooses the modes to
    // report together (`combined`), so the port keeps them until then.
    std::map<int, double> deltas;
    int combination = 0;
    bool notifies = false, locked = false, multiUpdate = false;

    std::map<int, std::vector<double>> readings;
    std::map<int, Voxa::Bytes> written;
};

} // namespace HubSim
