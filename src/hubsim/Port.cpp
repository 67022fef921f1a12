/*
 * Answers the app's questions about a device, executes output commands and reports values.
 * `Understand` turns a command into a `Task` without carrying it out; the task then begins at once
 * or waits behind the running one. `Update` stores the hub's situation, ends tasks and finally
 * reports changes. Reading values and timing tasks both use that stored situation, so time
 * advances for a port only with `Update`. Motors can be shared with another port, and `drivenFrom`
 * tells which port commanded them last.
 */
#include "Port.h"

#include "engine/core/Numbers.h"

namespace HubSim {

using namespace Voxa;

namespace {

// Flags are added up in one byte. For example, 10 (`Idle` and `Completed`) means that all work is
// done, and 3 that one command is completed while the next one is running.
enum FeedbackFlag { BusyEmpty = 1, Completed = 2, Discarded = 4, Idle = 8, BusyFull = 16 };

constexpr int executeImmediately = 0x10;
constexpr int rampUp = 1, rampDown = 2;
constexpr int powerMode = 0, positionMode = 2;
// A task of 0 seconds counts as instant and its end is never applied. A timed command of 0 ms
// would thus leave the motors running, so it gets this duration instead.
constexpr double shortestTask = 0.001;

std::uint8_t Byte(int value) {
    return static_cast<std::uint8_t>(value);
}

// 0 and 127 are ways to stop, not speeds. `Motor::Run` limits other values to 100 percent in
// either direction, so -128 runs at -100.
void SetPower(Motor& motor, int power) {
    constexpr int drift = 0, brake = 127;
    if (power == drift || power == brake)
        motor.Stop(power == brake ? Motor::End::Braking : Motor::End::Drifting);
    else
        motor.Run(power);
}

std::uint16_t SwapBytes(std::uint16_t value) {
    return static_cast<std::uint16_t>(value << 8 | value >> 8);
}

} // namespace

// Keeps only a reference to the model, which must outlive the port. Tasks capture `this`, so a
// port must stay at its address while it has any.
Port::Port(int newNumber, const IOModel& newModel, std::vector<std::shared_ptr<Motor>> newMotors, Send newSend)
    : number(newNumber), model(newModel), motors(std::move(newMotors)), send(std::move(newSend)) {}

// Also serves as the check of mode numbers that come from messages: its exception rejects the
// message.
const ModeModel& Port::ModeAt(int mode) const {
    if (mode < 0 || mode >= static_cast<int>(model.modes.size()))
        throw InvalidMessage("There is no mode " + std::to_string(mode) + " on port " + std::to_string(number));
    return model.modes[static_cast<std::size_t>(mode)];
}

void Port::Handle(const MessagePortInformationRequest& request) {
    switch (request.information) {
    case PortInformationType::VALUE:
        Report(true);
        return;
    case PortInformationType::MODE_INFO: {
        MessagePortInformationModeInfo info{.portID = Byte(number), .modeCount = Byte(int(model.modes.size()))};
        for (std::size_t mode = 0; mode < model.modes.size(); ++mode) {
            auto direction = static_cast<int>(model.modes[mode].direction);
            // The values of `Direction` are bits, so a mode with `Both` (3) is listed in both
            // masks. The masks have 16 bits, one for each mode from 0 to 15.
            if (direction & int(Direction::Input))
                info.inputModes = static_cast<std::uint16_t>(info.inputModes | 1 << mode);
            if (direction & int(Direction::Output))
                info.outputModes = static_cast<std::uint16_t>(info.outputModes | 1 << mode);
        }
        info.capabilities = Byte((info.outputModes ? 1 : 0) | (info.inputModes ? 2 : 0) |
                                 (model.combinations.empty() ? 0 : int(info.CombinableCapability)));
        send(info);
        return;
    }
    case PortInformationType::ALLOWED_MODE_COMBINATIONS: {
        Bytes masks;
        for (auto mask : model.combinations)
            masks.Append(mask);
        send(MessagePortInformationAllowedCombinations{.portID = Byte(number), .allowedCombinations = masks});
        return;
    }
    }
    throw InvalidMessage("Invalid value of information: " + ToText(request.information));
}

void Port::Handle(const MessagePortModeInformationRequest& request) {
    // Looked up before the switch, so that an unknown mode is rejected whatever information is
    // requested.
    auto& mode = ModeAt(request.mode);
    std::uint8_t port = request.portID, index = request.mode;
    auto supports = [&](Direction direction) -> std::uint8_t {
        return int(mode.direction) & int(direction) ? 0x10 : 0;
    };
    switch (request.information) {
    case PortModeInformationType::NAME:
        return send(MessagePortModeInformationName{.portID = port, .mode = index, .name = std::string(mode.name)});
    case PortModeInformationType::RAW:
        return send(MessagePortModeInformationRaw{
            .portID = port, .mode = index, .minRaw = mode.raw.min, .maxRaw = mode.raw.max});
    case PortModeInformationType::PCT:
        return send(MessagePortModeInformationPct{
            .portID = port, .mode = index, .minPct = mode.pct.min, .maxPct = mode.pct.max});
    case PortModeInformationType::SI:
        return send(
            MessagePortModeInformationSI{.portID = port, .mode = index, .minSI = mode.si.min, .maxSI = mode.si.max});
    case PortModeInformationType::SYMBOL:
        return send(
            MessagePortModeInformationSymbol{.portID = port, .mode = index, .symbol = std::string(mode.symbol)});
    case PortModeInformationType::MAPPING:
        return send(MessagePortModeInformationMapping{.portID = port,
                                                      .mode = index,
                                                      .mappingOutput = supports(Direction::Output),
                                                      .mappingInput = supports(Direction::Input)});
    // The number of figures is the length of the largest raw value written as an integer: 4 for
    // 1023.
    case PortModeInformationType::VALUE_FORMAT:
        return send(MessagePortModeInformationValueFormat{.portID = port,
                                                          .mode = index,
                                                          .valueFormatCount = Byte(mode.dataSets),
                                                          .valueFormatType = mode.format,
                                                          .valueFormatFigures =
                                                              Byte(int(std::to_string(int(mode.raw.max)).size())),
                                                          .valueFormatDecimals = 0});
    }
    throw InvalidMessage("Invalid value of information: " + ToText(request.information));
}

void Port::Handle(const MessagePortInputFormatSetupSingle& setup) {
    auto& mode = ModeAt(setup.mode);
    // Between locking and unlocking, this message only supplies the smallest change to report for
    // one mode of a later combination. The current format stays as it is, and no reply is sent.
    if (locked) {
        deltas[setup.mode] = setup.deltaInterval;
        return;
    }
    combined.clear();
    single.clear();
    notifies = setup.notificationEnabled;
    // Every data set of the mode gets a channel of its own. A new channel has no `told` value, so
    // it counts as changed in the next report.
    for (int dataSet = 0; dataSet < mode.dataSets; ++dataSet)
        single.push_back({setup.mode, dataSet, double(setup.deltaInterval)});
    send(MessagePortInputFormatSingle{.portID = Byte(number),
                                      .mode = setup.mode,
                                      .deltaInterval = setup.deltaInterval,
                                      .notificationEnabled = setup.notificationEnabled});
}

// Expects a sequence: lock, one single setup for each mode, the choice of modes and data sets,
// then unlock. Nothing is reported while the port is locked, so the app never receives values in a
// half-finished format. Only unlocking and resetting are answered.
void Port::Handle(const MessagePortInputFormatSetupCombined& setup) {
    using enum PortInputFormatSetupCombinedSubCommandTypeEnum;
    switch (setup.subCommand) {
    case LOCK:
        locked = true;
        // Forgets the intervals of an earlier setup. A mode without a new one gets 0 from
        // `deltas[mode]`, which means that any change of the rounded value is reported.
        deltas.clear();
        combined.clear();
        return;
    case SET_MODE_AND_DATA: {
        ByteReader reader(setup.rawInputValue);
        std::size_t index = reader.Read<std::uint8_t>();
        if (index >= model.combinations.size())
            throw InvalidMessage("There is no combination " + std::to_string(index));
        // Collected separately and stored only when all bytes are valid, so a rejected message
        // leaves `combined` unchanged.
        std::vector<Channel> channels;
        while (reader.Remaining()) {
            int both = reader.Read<std::uint8_t>();
            // One byte holds the mode in its upper half and the data set in its lower half: 0x21
            // is data set 1 of mode 2. That mode is allowed if bit 2 of the chosen combination is
            // set.
            int mode = both >> 4, dataSet = both & 0x0F;
            if (dataSet >= ModeAt(mode).dataSets || !(model.combinations[index] >> mode & 1))
                throw InvalidMessage("Mode " + std::to_string(mode) + " cannot be combined like that");
            channels.push_back({mode, dataSet, deltas[mode]});
        }
        combination = int(index);
        combined = std::move(channels);
        return;
    }
    case UNLOCK_AND_START_MULTI_UPDATE_ENABLED:
    case UNLOCK_AND_START_MULTI_UPDATE_DISABLED:
        locked = false;
        multiUpdate = setup.subCommand == UNLOCK_AND_START_MULTI_UPDATE_ENABLED;
        break;
    case RESET:
        locked = multiUpdate = false;
        combined.clear();
        break;
    default:
        throw InvalidMessage("Invalid value of subCommand: " + ToText(setup.subCommand));
    }
    single.clear();
    // Combination 1 with multi-update gives the control byte 0x81. The pointer has one bit for
    // each channel, so three channels give binary 111. Without channels, both are 0.
    send(MessagePortInputFormatCombined{.portID = Byte(number),
                                        .combinedControlByte =
                                            Byte(combined.empty() ? 0 : combination | (multiUpdate ? 0x80 : 0)),
                                        .dataSetPointer = static_cast<std::uint16_t>((1 << combined.size()) - 1)});
}

void Port::SetReading(int mode, std::vector<double> values) {
    // `Read` uses the data set as an index without checking it, so the number of values must be
    // right here.
    if (static_cast<int>(values.size()) != ModeAt(mode).dataSets)
        throw std::invalid_argument("The mode has another number of values");
    readings[mode] = std::move(values);
}

const Bytes& Port::Written(int mode) const {
    // Lets the method return a reference even if nothing was written, without adding an entry to
    // the map.
    static const Bytes nothing;
    auto found = written.find(mode);
    return found == written.end() ? nothing : found->second;
}

// A reading from `SetReading` takes precedence over the simulated source of the mode.
double Port::Read(int mode, int dataSet) const {
    auto reading = readings.find(mode);
    if (reading != readings.end())
        return reading->second[static_cast<std::size_t>(dataSet)];
    // The stored situation describes the whole hub. The copy adds what is specific to this port
    // and mode; a virtual port is represented by its first motor.
    auto now = situation;
    now.dataSet = dataSet;
    now.motor = motors.empty() ? nullptr : motors.front().get();
    now.written = Written(mode);
    return ModeAt(mode).value(now);
}

// Reads the value again instead of using `told`, which is rounded. A float mode thus sends its
// fraction, although only changes of the rounded value count.
void Port::Append(Bytes& values, const Channel& channel) const {
    double value = Read(channel.mode, channel.dataSet);
    switch (ModeAt(channel.mode).format) {
    case Format::TYPE_8BIT:
        return values.Append(Engine::RoundHalfToEven<std::int8_t>(value));
    case Format::TYPE_16BIT:
        return values.Append(Engine::RoundHalfToEven<std::int16_t>(value));
    case Format::TYPE_32BIT:
        return values.Append(Engine::RoundHalfToEven<std::int32_t>(value));
    case Format::TYPE_FLOAT:
        return values.Append(static_cast<float>(value));
    }
}

// Compares with the value last accepted, not with the previous reading, so slow changes add up:
// with a delta of 5 and 10 told, 14 is ignored but 15 is accepted. The equality test is needed for
// a delta of 0. Accepting a value records it as told, so call this once for each channel and
// report.
bool Port::TakeChange(Channel& channel) const {
    double value = std::nearbyint(Read(channel.mode, channel.dataSet));
    if (channel.told && (value == *channel.told || std::abs(value - *channel.told) < channel.delta))
        return false;
    channel.told = value;
    return true;
}

void Port::Report(bool everything) {
    if (locked)
        return;
    bool changed = false;
    for (auto& channel : single)
        changed = TakeChange(channel) || changed;
    // A single format sends all data sets of the mode as soon as one has changed, whereas a
    // combined format below sends only the changed ones and marks them in a mask.
    if (!single.empty() && (everything || (changed && notifies))) {
        Bytes values;
        for (auto& channel : single)
            Append(values, channel);
        send(MessagePortValueSingle{.portID = Byte(number), .rawInputValue = values});
    }

    std::uint16_t mask = 0;
    Bytes values;
    for (std::size_t i = 0; i < combined.size(); ++i) {
        // `TakeChange` is called even if everything is reported, so that the sent values are
        // recorded as told.
        if (!TakeChange(combined[i]) && !everything)
            continue;
        mask = static_cast<std::uint16_t>(mask | 1 << i);
        Append(values, combined[i]);
    }
    // If only the first two channels are sent, the mask 0x0003 goes out as 0x0300.
    if (mask)
        send(MessagePortValueCombined{
            .portID = Byte(number), .datasetBitmask = SwapBytes(mask), .rawInputValues = values});
}

void Port::Handle(const MessagePortOutputCommand& command) {
    Task task;
    try {
        // Reads and checks the whole command before any of it takes effect.
        task = Understand(command);
    } catch (const InvalidMessage&) {
        Refuse();
        throw;
    }
    // Without the immediate flag, a command queues behind the running one. There is room for just
    // one: a further command is dropped with an error, and the waiting one stays.
    if (running && !(command.startupAndCompletion & executeImmediately)) {
        if (waiting)
            return send(MessageError{.commandID = Byte(int(command.msgType)), .errorType = ErrorType::BUFFER_OVERFLOW});
        waiting = std::move(task);
        return Feedback(BusyFull);
    }
    // Must be determined before `running` is cleared. The replaced task does not stop the motors;
    // they keep moving until the new task changes that.
    int discarded = running ? Discarded : 0;
    running.reset();
    waiting.reset();
    Begin(task);
    // An instant task never becomes `running`, so one message reports its start and end: 10, or 14
    // if it replaced another task.
    if (task.IsInstant())
        return Feedback(Idle | Completed | discarded);
    running = std::move(task);
    Feedback(BusyEmpty | discarded);
}

// Rejects an invalid command: reports it as started, then as discarded. Without the first report, the app would ignore
// the second one.
void Port::Refuse() {
    int discarded = running ? Discarded : 0;
    running.reset();
    waiting.reset();
    for (auto& motor : motors)
        motor->Stop(Motor::End::Drifting);
    Feedback(BusyEmpty | discarded);
    Feedback(Idle | Discarded);
}

void Port::Begin(const Task& task) {
    // Claims the motors even if the task does not move them. Another port that shares them and has
    // a running task notices this in its next `Update` and discards the task.
    for (auto& motor : motors)
        motor->drivenFrom = number;
    // The time of the latest `Update`, the same clock that `IsOver` compares with.
    began = situation.time;
    task.begin();
}

void Port::Feedback(int feedback) {
    send(MessagePortOutputCommandFeedback{.portID = Byte(number), .feedback = Byte(feedback)});
}

bool Port::MotorsWereTaken() const {
    return std::any_of(motors.begin(), motors.end(), [this](auto& motor) { return motor->drivenFrom != number; });
}

bool Port::IsOver(const Task& task) const {
    if (task.untilArrival)
        return std::all_of(motors.begin(), motors.end(), [](auto& motor) { return motor->HasArrived(); });
    return situation.time >= began + task.seconds;
}

void Port::Update(const Situation& now) {
    situation = now;
    // Has to come before the check for finished tasks. Otherwise, the end of the old task would
    // stop motors that now obey another port.
    if (running && MotorsWereTaken()) {
        running.reset();
        waiting.reset();
        Feedback(Idle | Discarded);
    }
    if (running && IsOver(*running)) {
        // Stops the motors before the waiting task begins, since stopping them afterwards would
        // cancel its movement.
        for (auto& motor : motors)
            motor->Stop(running->end);
        running = std::exchange(waiting, std::nullopt);
        if (running)
            Begin(*running);
        // An instant task is finished as soon as it has begun. The port is then idle, and the
        // single message below covers both tasks.
        if (running && running->IsInstant())
            running.reset();
        Feedback(Completed | (running ? BusyEmpty : Idle));
    }
    Report(false);
}

// Sends no feedback. Written data, set readings and ramp times are kept. The lock must be
// released, because a locked port reports nothing.
void Port::Reset() {
    running.reset();
    waiting.reset();
    for (auto& motor : motors)
        motor->Stop(Motor::End::Drifting);
    single.clear();
    combined.clear();
    locked = false;
}

void Port::ForMotors(const std::function<void(Motor&, std::size_t)>& action) {
    for (std::size_t i = 0; i < motors.size(); ++i)
        action(*motors[i], i);
}

// Reads the payload now but acts only in `begin`, which may run much later for a waiting task. The
// tasks therefore capture copies of what they need and not the reader. The order of reading is the
// order of the bytes, so distances and times must be read before `ReadDrive` continues.
Port::Task Port::Understand(const MessagePortOutputCommand& command) {
    using enum PortOutputCommandSubCommandTypeEnum;
    ByteReader reader(command.payload);
    auto integer = [&] { return double(reader.Read<std::int32_t>()); };
    switch (command.subCommand) {
    case NO_OPERATION:
        return {};
    case START_POWER_MOTOR_ONE_AND_TWO: {
        std::array powers{reader.Read<std::int8_t>(), reader.Read<std::int8_t>()};
        return {[=, this] { ForMotors([&](Motor& motor, std::size_t i) { SetPower(motor, powers[i]); }); }};
    }
    case SET_ACC_TIME:
        // Milliseconds become seconds: 1500 is stored as 1.5. This only affects later commands
        // whose profile asks for it.
        return {[this, time = reader.Read<std::uint16_t>()] { secondsUp = time / 1000.0; }};
    case SET_DEC_TIME:
        return {[this, time = reader.Read<std::uint16_t>()] { secondsDown = time / 1000.0; }};

    case START_SPEED:
        // With 0 seconds, the task is instant: the motors run on until another command, and the
        // port is idle meanwhile.
        return Run(ReadDrive(reader, 1, false), 0);
    case START_SPEED_MOTOR_ONE_AND_TWO:
        return Run(ReadDrive(reader, 2, false), 0);
    case SPEED_FOR_TIME:
    case SPEED_FOR_TIME_MOTOR_ONE_AND_TWO: {
        double seconds = std::max(reader.Read<std::uint16_t>() / 1000.0, shortestTask);
        return Run(ReadDrive(reader, command.subCommand == SPEED_FOR_TIME ? 1 : 2, true), seconds);
    }
    case START_SPEED_FOR_DEGREES:
    case START_SPEED_FOR_DEGREES_MOTOR_ONE_AND_TWO: {
        double degrees = integer();
        auto drive = ReadDrive(reader, command.subCommand == START_SPEED_FOR_DEGREES ? 1 : 2, true);
        // The faster motor travels the whole distance, and the other one travels less in proportion.
        double fastest = 1;
        // Starting at 1 avoids a division by zero. It distorts nothing, because speeds are whole
        // numbers and those other than 0 are at least 1 in size.
        for (double speed : drive.speeds)
            fastest = std::max(fastest, std::abs(speed));
        // Calculated when the task begins, so a waiting command starts from where the previous one
        // ended. For 360 degrees at speeds 50 and -25, the motors travel 360 and -180 degrees.
        return Travel(drive, [=, this](std::size_t i) {
            return motors[i]->Position() + std::round(degrees * drive.speeds[i] / fastest);
        });
    }
    case START_SPEED_GOTO_ABSOLUTE_POSITION: {
        double position = integer();
        return Travel(ReadDrive(reader, 1, true), [=](std::size_t) { return position; });
    }
    case START_SPEED_GOTO_ABSOLUTE_POSITION_MOTOR_ONE_AND_TWO: {
        std::array positions{integer(), integer()};
        // Two targets but one speed, which both motors share.
        return Travel(ReadDrive(reader, 1, true), [=](std::size_t i) { return positions[i]; });
    }
    case PRESET_ENCODER_MOTOR_ONE_AND_TWO: {
        std::array positions{integer(), integer()};
        return {[=, this] { ForMotors([&](Motor& motor, std::size_t i) { motor.SetPosition(positions[i]); }); }};
    }

    case DIRECT_WRITE:
        // The app uses this command only to reset the device to the state that it has after switching on.
        return {[this] {
            readings.clear();
            written.clear();
            ForMotors([](Motor& motor, std::size_t) { motor.SetPosition(0); });
        }};
    case DIRECT_MODE_WRITE:
        return Write(reader);
    default:
        throw InvalidMessage("Invalid value of subCommand: " + ToText(command.subCommand));
    }
}

// Reads the common tail of the motor commands in this order: one or two speeds, the maximum power,
// the end state if `hasEnd`, and the profile.
Port::Drive Port::ReadDrive(ByteReader& reader, int speedCount, bool hasEnd) const {
    if (static_cast<int>(motors.size()) < speedCount)
        throw InvalidMessage("Port " + std::to_string(number) + " has too few motors");
    Drive drive;
    // A single speed applies to all motors of the port; a second speed replaces that of the second
    // motor. The check above ensures that this motor exists.
    drive.speeds.assign(motors.size(), reader.Read<std::int8_t>());
    if (speedCount == 2)
        drive.speeds[1] = reader.Read<std::int8_t>();
    double maxPower = reader.Read<std::uint8_t>();
    // The maximum limits both directions: with 50, a speed of -80 becomes -50.
    for (double& speed : drive.speeds)
        speed = std::clamp(speed, -maxPower, maxPower);
    if (hasEnd)
        drive.end = Motor::End(reader.Read<std::uint8_t>());
    drive.profile = reader.Read<std::uint8_t>();
    return drive;
}

// Always sets both ramps, so that a command without a profile does not inherit the times of the
// one before.
void Port::SetRamps(int profile) {
    for (auto& motor : motors) {
        motor->SetSecondsUp(profile & rampUp ? secondsUp : usualRamp);
        motor->SetSecondsDown(profile & rampDown ? secondsDown : usualRamp);
    }
}

Port::Task Port::Run(Drive drive, double seconds) {
    return {[=, this] {
                SetRamps(drive.profile);
                ForMotors([&](Motor& motor, std::size_t i) { motor.Run(drive.speeds[i]); });
            },
            seconds, false, drive.end};
}

// Ends by arrival and not by time. Even if the motors are already there, the task is not instant;
// the next `Update` completes it.
Port::Task Port::Travel(Drive drive, std::function<double(std::size_t)> target) {
    return {[=, this] {
                SetRamps(drive.profile);
                ForMotors([&](Motor& motor, std::size_t i) { motor.GoTo(target(i), drive.speeds[i]); });
            },
            0, true, drive.end};
}

// For motors, modes 0 and 2 act directly on the motor and leave `written` unchanged. Other data is
// stored for the source of the mode to use.
Port::Task Port::Write(ByteReader& reader) {
    int mode = reader.Read<std::uint8_t>();
    auto& modeModel = ModeAt(mode);
    if (!(int(modeModel.direction) & int(Direction::Output)))
        throw InvalidMessage("Mode " + std::to_string(mode) + " takes no data");
    // Copies the bytes, because a waiting task stores them only when it begins.
    Bytes data = reader.TakeRest();
    ByteReader values(data);
    if (!motors.empty() && mode == powerMode)
        return {[this, power = values.Read<std::int8_t>()] {
            ForMotors([&](Motor& motor, std::size_t) { SetPower(motor, power); });
        }};
    if (!motors.empty() && mode == positionMode)
        return {[this, position = values.Read<std::int32_t>()] {
            ForMotors([&](Motor& motor, std::size_t) { motor.SetPosition(position); });
        }};
    // No data or a leading 0 makes the task instant; otherwise, it lasts as long as the mode
    // states.
    bool isSilence = data.empty() || data[0] == 0;
    return {[=, this] {
                // Removes a reading set by `SetReading`, which would otherwise hide the effect of
                // the written data.
                readings.erase(mode);
                written[mode] = data;
            },
            isSilence ? 0 : modeModel.seconds};
}

} // namespace HubSim
