/*
 * Keeps the state of one port: it turns calls into messages for the device, and messages from the
 * hub into stored values and events. Outgoing formats and commands carry drop groups, so that a
 * newer one can replace one that still waits. Commands are also handed to `commandTracker`, which
 * matches feedback to them in order. The format that the hub reports decides how later value bytes
 * are read, so values without a matching format are refused. A single format and a combined one
 * exclude each other, and a report of either clears the stored values. Code that may run callbacks
 * calls `HoldSelf` first, because a callback may release the service.
 */
#include "VoxaService.h"

#include "devicesdk/commands/GenericCommands.h"
#include "devicesdk/device/VoxaDevice.h"
#include "foundation/logging/Log.h"

#include <limits>
#include <stdexcept>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.VoxaService");

namespace {

// The port number is added to these, so port 5 uses groups 105, 405 and 705. The ranges stay apart
// as long as port numbers are below 300.
constexpr int FirstDropGroup = 100, FirstFormatGroup = 400, FirstResetGroup = 700;

// Returns the group of a command for this port. While commands wait to be sent, a newer one can replace others of its
// group. A command for a pair of motors belongs to the groups of both ports, because it replaces commands for each of
// them.
int DropGroupOf(const VoxaConnectInfo& info) {
    // A single motor on port 1 gets group 101. A pair on ports 0 and 1 joins groups 100 and 101.
    return info.VirtualConnection ? Ble::JoinGroups(FirstDropGroup + info.PortID1, FirstDropGroup + info.PortID2)
                                  : FirstDropGroup + info.PortID;
}

float ReadValue(ByteReader& reader, VoxaModeInformationValueFormatType type) {
    using enum VoxaModeInformationValueFormatType;
    switch (type) {
    case VQModeInformationValueFormatType8BIT:
        return reader.Read<std::int8_t>();
    case VQModeInformationValueFormatType16BIT:
        return reader.Read<std::int16_t>();
    case VQModeInformationValueFormatType32BIT:
        // A float holds whole numbers exactly only up to 16777216. Larger ones may be rounded:
        // 16777217 becomes 16777216.
        return static_cast<float>(reader.Read<std::int32_t>());
    case VQModeInformationValueFormatTypeFloat:
        return reader.Read<float>();
    }
    // Reached only for a type outside the enumerators above. No bytes are consumed in this case,
    // and the NaN marks the value as unusable.
    log.Error("Value update error: Unknown value type: ", type);
    return std::numeric_limits<float>::quiet_NaN();
}

// Modes are later cast to an unsigned byte, where -1 would turn into mode 255.
void CheckMode(int mode) {
    if (mode < 0)
        throw std::invalid_argument("Negative mode number");
}

// The interval is later cast to 32 unsigned bits, where -1 would become 4294967295.
void CheckDeltaInterval(int deltaInterval) {
    if (deltaInterval < 0)
        throw std::invalid_argument("Negative delta interval");
}

} // namespace

// The later initializers read the members, because the parameters have been moved from by then.
// The class must therefore declare `connectInfo` before `kind`, and `kind` before `serviceName`.
VoxaService::VoxaService(VoxaDevice& newDevice, VoxaConnectInfo newConnectInfo,
                         VoxaAttachedIOModeInformation newModeInformation)
    : device(newDevice),
      connectInfo(std::move(newConnectInfo)),
      modeInformation(std::move(newModeInformation)),
      kind(ServiceKindOf(connectInfo.Type, connectInfo.VirtualConnection)),
      serviceName(kind.ServiceName) {}

std::shared_ptr<VoxaService> MakeService(VoxaDevice& device, VoxaConnectInfo connectInfo,
                                         VoxaAttachedIOModeInformation modeInformation) {
    // Must come before the next line, which moves `connectInfo` away.
    auto& kind = ServiceKindOf(connectInfo.Type, connectInfo.VirtualConnection);
    auto service = Engine::Make<VoxaService>(device, std::move(connectInfo), std::move(modeInformation));
    log.Debug("Did create service: ", service->IoType(), "    service: ", kind.ClassName);
    // Each initial mode gets its own format message. A ZundraVM service sends two, first for
    // `Status` and then for `Variable`.
    for (int mode : kind.Defaults.InitialModes) {
        auto format = service->DefaultInputFormat();
        format.Mode = mode;
        service->UpdateInputFormat(format);
    }
    return service;
}

IVoxaDevice& VoxaService::Device() const {
    return *device;
}

// Returns null if no value of this mode has arrived since the last format report. The map owns the
// value, so the pointer should not be kept: a newer value or a format report can release it.
const VoxaValue* VoxaService::ValueForMode(int mode) const {
    auto found = valueByMode.find(mode);
    return found == valueByMode.end() ? nullptr : found->second.get();
}

VoxaInputFormat VoxaService::DefaultInputFormat() const {
    return {.PortID = connectInfo.PortID,
            .Type = connectInfo.Type,
            .Mode = kind.Defaults.Mode,
            .DeltaInterval = kind.Defaults.Delta,
            .NotificationsEnabled = kind.Defaults.Notifications};
}

// Both checks come before sending, so a format that is refused with an exception has no effect on
// the port.
void VoxaService::UpdateInputFormat(const VoxaInputFormat& format) {
    log.Debug("Sending new input format for ", IoType(), " with connect ID: ", connectInfo.PortID);
    CheckMode(format.Mode);
    CheckDeltaInterval(format.DeltaInterval);
    SendInputFormat(format);
}

void VoxaService::UpdateCurrentInputFormatWithNewMode(int mode) {
    CheckMode(mode);
    // `inputFormat` holds what the hub last reported, not what was last sent. It is empty before
    // the first report and while modes are combined, and then the defaults are the starting point.
    auto format = inputFormat.value_or(DefaultInputFormat());
    format.Mode = mode;
    SendInputFormat(format);
}

void VoxaService::UpdateCurrentInputFormatWithNewDeltaInterval(int deltaInterval) {
    CheckDeltaInterval(deltaInterval);
    auto format = inputFormat.value_or(DefaultInputFormat());
    format.DeltaInterval = deltaInterval;
    SendInputFormat(format);
}

void VoxaService::Send(const VoxaMessage& message) {
    if (device) // the service may outlive the hub
        device->SendMessage(message);
}

void VoxaService::SendInputFormat(const VoxaInputFormat& format) {
    if (isCombining)
        SendCombinedReset();
    MessagePortInputFormatSetupSingle message{.portID = static_cast<std::uint8_t>(connectInfo.PortID),
                                              .mode = static_cast<std::uint8_t>(format.Mode),
                                              .deltaInterval = static_cast<std::uint32_t>(format.DeltaInterval),
                                              .notificationEnabled = format.NotificationsEnabled};
    // Port 2 gets group 402. If it is an RGB light, the message also joins group 102, the one that
    // its color commands use.
    int group = FirstFormatGroup + connectInfo.PortID;
    // This message may change the mode. An RGB light ignores a color that does not match its current mode, so no color
    // command may overtake the message.
    bool isLight = kind.Output == ServiceOutput::RGBLight;
    if (isLight)
        group = Ble::JoinGroups(group, DropGroupOf(connectInfo));
    // A new format replaces one that is still waiting to be sent. Initial formats are not replaced, because each of
    // them requests the value of a different mode.
    if (device && (inputFormat || kind.Defaults.InitialModes.empty()))
        device->SendMessage(message, PacketDroppingInfo{group, nullptr, true, isLight});
    else
        Send(message);
}

void VoxaService::SendCombinedReset() {
    // Formats that follow need no further reset. It would wait behind the next format, and a newer format that takes
    // the place of that one would be reset, too.
    isCombining = false;
    if (!device)
        return;
    MessagePortInputFormatSetupCombined message{.portID = static_cast<std::uint8_t>(connectInfo.PortID),
                                                .subCommand = PortInputFormatSetupCombinedSubCommandTypeEnum::RESET};
    // Resets have a group of their own, so a newer reset can replace a waiting one, but a single
    // format, which uses the range from 400, cannot.
    device->SendMessage(message, PacketDroppingInfo{FirstResetGroup + connectInfo.PortID, nullptr, true});
}

void VoxaService::AddCombinedMode(int modeNumber, int deltaInterval) {
    if (!combinedModeBuilder)
        combinedModeBuilder.emplace(*this);
    // The trigger flag is set for every mode, so the first data set of the mode added last ends up
    // in front.
    combinedModeBuilder->AddMode(modeNumber, deltaInterval, true);
}

void VoxaService::ActivateCombinedModes() {
    if (device)
        log.Debug("Activating Combined Modes for DeviceID: ", device->DeviceID(),
                  " ConnectInfo.Port: ", connectInfo.PortID);
    if (!combinedModeBuilder) {
        log.Error("No combined modes have been built!");
        return;
    }
    // An empty sequence means that the port cannot combine these modes. The loop then does not
    // run, and `isCombining` keeps its value.
    for (auto& message : combinedModeBuilder->BuildMessageSequence()) {
        Send(message);
        isCombining = true;
    }
    // The order must be saved before the builder is destroyed. Once the hub confirms the combined
    // format, this list tells which data set each bit of a value message stands for.
    pendingModeDataSets = combinedModeBuilder->DataSetOrder();
    combinedModeBuilder.reset();
}

void VoxaService::ResetCombinedModesConfiguration() {
    SendCombinedReset();
    combinedModeBuilder.reset();
}

void VoxaService::SendReadValueRequest() {
    Send(MessagePortInformationRequest{.portID = static_cast<std::uint8_t>(connectInfo.PortID),
                                       .information = PortInformationType::VALUE});
}

void VoxaService::SendResetStateRequest() {
    SendCommand(WriteDataDirectCommand("4411AA"));
}

// The callback gets false at once if the port is disconnected or the queue is full. With
// `RequestFeedback` it otherwise waits for the tracker. Without it, it gets true as soon as the
// message is handed to the device, which says nothing about whether the hub ran the command.
void VoxaService::SendCommand(const VoxaServiceCommand& command, Completion completionAction) {
    auto self = HoldSelf();
    if (!completionAction)
        completionAction = [](bool) {};
    if (state == ServiceState::Disconnected || !device) {
        completionAction(false);
        return;
    }
    // With two commands waiting, a third is refused unless it executes immediately. Immediate
    // commands still enter the tracker, so it can hold more than two.
    if (!command.ExecuteImmediately && !commandTracker.HasRoomForMoreQueued()) {
        log.Error("Service command queue is full - will not send command");
        completionAction(false);
        OnSendBufferFull();
        return;
    }
    auto message = command.AsMessage(connectInfo.PortID);
    auto packet = std::make_shared<ObservablePacketDropFeedback>();
    // The callback captures a raw pointer. A shared one would make the packet own itself through
    // its own subscription, and it would never be freed.
    packet->Subscribe([this, packet = packet.get()] {
        auto held = HoldSelf();
        commandTracker.PacketDropped(*packet);
    });
    bool mayBeReplaced = command.MayBeReplaced() || !command.RequestFeedback;
    device->SendMessage(message, PacketDroppingInfo{DropGroupOf(connectInfo), packet, mayBeReplaced});
    if (command.RequestFeedback) {
        commandTracker.CommandSent(std::move(completionAction), std::move(packet));
        return;
    }
    // The hub sends feedback for this command, too, although nobody waits for it. If the tracker did not know the
    // command, it would assign the feedback to another one.
    commandTracker.CommandSent([](bool) {}, std::move(packet));
    completionAction(true);
}

void VoxaService::DidChangeState(ServiceState newState) {
    // The new state is set before the tracker is cleared. A callback that sends a command during a
    // disconnect is then refused instead of being queued again.
    auto oldState = std::exchange(state, newState);
    if (oldState == newState)
        return;
    auto self = HoldSelf();
    commandTracker.Clear();
    OnStateUpdated(*this, oldState, newState);
}

// Unlike `DidChangeState`, this does not call `OnStateUpdated`, and it clears the tracker even if
// the state was already `Disconnected`.
void VoxaService::ResetQuaDisconnect() {
    auto self = HoldSelf();
    state = ServiceState::Disconnected;
    commandTracker.Clear();
}

void VoxaService::DidReceiveFeedback(std::uint8_t feedback) {
    auto self = HoldSelf();
    // Throws if the feedback does not fit the tracker's state. The exception is passed on to the
    // caller.
    commandTracker.FeedbackReceived(feedback);
}

void VoxaService::HandleMessage(const MessagePortInputFormatSingle& message) {
    auto self = HoldSelf();
    // Old values were read in the previous format, so they are dropped before observers hear of
    // the new one.
    valueByMode.clear();
    inputFormatCombined.reset();
    auto old = std::exchange(inputFormat, VoxaInputFormat{.PortID = connectInfo.PortID,
                                                          .Type = connectInfo.Type,
                                                          .Mode = message.mode,
                                                          .DeltaInterval = static_cast<int>(message.deltaInterval),
                                                          .Unit = InputFormatUnit::VQInputFormatUnitRaw,
                                                          .NotificationsEnabled = message.notificationEnabled});
    OnInputFormatUpdated(*this, old ? &*old : nullptr, InputFormat());
}

void VoxaService::HandleMessage(const MessagePortInputFormatCombined& message) {
    auto self = HoldSelf();
    valueByMode.clear();
    inputFormat.reset();
    auto old = std::exchange(inputFormatCombined, std::nullopt);
    // Without a data set pointer both formats stay empty, and observers get the old combined
    // format as the previous one.
    if (message.dataSetPointer) {
        auto index = static_cast<std::size_t>(message.CombinationIndex());
        auto& combinations = modeInformation.AllowedModeCombinations;
        inputFormatCombined = {.PortID = message.portID,
                               .CombinationIndex = message.CombinationIndex(),
                               .MultiUpdateEnabled = message.MultiUpdateEnabled(),
                               .ModeDataSetCombinations =
                                   index < combinations.size() ? combinations[index] : std::vector<int>(),
                               .ModeDataSets = pendingModeDataSets};
    }
    OnInputFormatCombinedUpdated(*this, old ? &*old : nullptr, InputFormatCombined());
}

// Reads one value in the current single format and moves `reader` past it. Three data sets of 16
// bits take 6 bytes. On false, the reader has not moved.
bool VoxaService::DidUpdateValueData(ByteReader& reader) {
    if (!inputFormat) {
        log.Error("Value update error: No mode is set for service ", serviceName);
        return false;
    }
    auto mode = ModeInformationForModeNo(inputFormat->Mode);
    if (!mode) {
        log.Error("Value update error: Mode not known: ", inputFormat->Mode, " for service ", serviceName);
        return false;
    }
    if (reader.Remaining() < mode->ValueDataLength()) {
        log.Error("Value update error: Got only ", reader.Remaining(), " bytes of ", mode->ValueDataLength());
        return false;
    }
    // Works on a copy of the reader, so the bytes can be stored as they came and still be decoded
    // below.
    auto rawData = ByteReader(reader).TakeRest();
    std::vector<float> values(mode->ValueFormatDataSetCount);
    for (auto& value : values)
        value = ReadValue(reader, mode->ValueFormatDataSetType);
    Store(*mode, std::move(values), rawData);
    return true;
}

// Decodes the whole message into `values` before anything is stored. An invalid data set or
// missing bytes therefore leave the earlier values untouched.
void VoxaService::HandleMessage(const MessagePortValueCombined& message) {
    if (!inputFormatCombined) {
        log.Error("Received PortValueCombined on port ", connectInfo.PortID, " while not in a combined mode.");
        return;
    }
    auto refuse = [&](std::string_view why) {
        log.Error("Invalid PortValueCombined data on port ", connectInfo.PortID, ": ", why,
                  " on data: ", message.rawInputValues, " bitmask=", message.datasetBitmask);
    };
    ByteReader reader(message.rawInputValues);
    std::map<int, std::vector<float>> values;
    try {
        auto& dataSets = inputFormatCombined->ModeDataSets;
        // Swaps the two bytes of the mask. A bitmask of 0x0300 becomes 0x0003, which selects data
        // sets 0 and 1.
        auto mask = static_cast<std::uint16_t>(message.datasetBitmask << 8 | message.datasetBitmask >> 8);
        // Stops once no higher bit is set. The values follow in the order of the bits, so a
        // skipped bit must not consume any bytes.
        for (std::size_t i = 0; mask >> i; ++i) {
            if (!(mask >> i & 1))
                continue;
            auto mode = i < dataSets.size() ? ModeInformationForModeNo(dataSets[i].mode) : nullptr;
            // A mode is found only if `i` is within the list, so `dataSets[i]` is not read out of
            // range here.
            if (!mode || dataSets[i].dataSet >= mode->ValueFormatDataSetCount)
                throw InvalidMessage("Unknown data set: " + std::to_string(i));
            // Data sets that are not in this message keep their last values.
            auto [entry, isNew] = values.try_emplace(mode->Number);
            if (isNew) {
                if (auto last = ValueForMode(mode->Number))
                    entry->second = last->RawValues;
                // Data sets that have never been received become 0. If the first message for a
                // mode with three sets brings only set 1 with value 7, the result is 0, 7, 0.
                entry->second.resize(mode->ValueFormatDataSetCount);
            }
            entry->second[dataSets[i].dataSet] = ReadValue(reader, mode->ValueFormatDataSetType);
        }
    } catch (const InvalidMessage& error) {
        refuse(error.what());
        return;
    }
    auto self = HoldSelf();
    for (auto& [number, rawValues] : values)
        Store(*ModeInformationForModeNo(number), std::move(rawValues), message.rawInputValues);
    // Surplus bytes are only logged. The values before them have been decoded and stored.
    if (reader.Remaining())
        refuse("Extra data in PortValueCombined message: " + std::to_string(reader.Remaining()) + " bytes");
}

void VoxaService::Store(const VoxaModeInformation& mode, std::vector<float> rawValues,
                        std::span<const std::uint8_t> rawData) {
    auto self = HoldSelf();
    auto value = std::make_shared<VoxaValue>();
    value->Mode = mode.Number;
    value->ModeName = mode.Name;
    value->PctValues = mode.ConvertRawToPct(rawValues);
    value->SIValues = mode.ConvertRawToSI(rawValues);
    // The conversions above need `rawValues`, so it is moved only after them.
    value->RawValues = std::move(rawValues);
    value->RawData.assign(rawData.begin(), rawData.end());
    // `old` and `value` keep both values alive during the event, even if an observer causes the
    // map to be cleared. The first value of a mode has no predecessor, so observers get null.
    auto old = std::exchange(valueByMode[mode.Number], value);
    OnValueDataUpdated(*this, old.get(), *value);
    // Mode numbers start at 0, so a tilt sensor with 3 known modes triggers the warning from mode
    // 3 on.
    if (mode.Number >= kind.Defaults.KnownModes && kind.Defaults.KnownModes)
        log.Warn("Received value update for unknown mode: ", mode.Number);
}

} // namespace Voxa
