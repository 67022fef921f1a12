/*
 * Turns the packets of a connected hub into stored values, events and calls to its services, and
 * turns requests of the application into messages to the hub. `ReceivedPacket` parses a packet and
 * `HandleMessage` passes it on by type: hub properties, alerts, actions and errors are handled
 * here, while port messages go to the interrogation or to the service on that port. The
 * interrogation lasts from `DidConnect` to `DidDisconnect`; it decides which state
 * `ComputeConnectedDeviceState` reports, and services are accepted only while it exists. Setters
 * such as `SetSpeakerVolume` just send a message; the stored value changes when the hub reports an
 * update.
 */
#include "VoxaDevice.h"

#include "devicesdk/DevicePort.h"
#include "devicesdk/interrogation/DeviceInterrogationState.h"
#include "devicesdk/protocol/BootModeGuard.h"
#include "devicesdk/services/VoxaService.h"
#include "devicesdk/services/VoxaVirtualServiceManager.h"
#include "engine/scene/Component.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <cstdio>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.VoxaDevice");

namespace {

using HubValue = std::variant<HubProperty, HubAlert>;

// The property or alert for each member of `ValueEnableUpdateType`, in the same order. `ValueUpdateType` has the same
// members except the first, so add 1 to its values to find their entries.
constexpr HubValue HubValues[]{HubProperty::NAME,
                               HubProperty::BUTTON,
                               HubProperty::RSSI,
                               HubProperty::BATTERY_VOLTAGE,
                               HubAlert::LOW_VOLTAGE,
                               HubAlert::HIGH_CURRENT,
                               HubAlert::LOW_SIGNAL_STRENGTH,
                               HubAlert::HIGH_POWER_USE};

// The index is cast from an enumeration value that a caller passes in, so an index past the table
// gives null instead of a read beyond its end. The callers must test for null.
const HubValue* FindHubValue(std::size_t index) {
    return index < std::size(HubValues) ? &HubValues[index] : nullptr;
}

void ReportProtocolError(std::string_view className) {
    log.Error("Protocol error: Received message of type ", className);
}

void ReportInvalid(const std::exception& error, Ble::ByteView packet) {
    log.Error("Invalid message from device: ", error.what(), "; message: ", HexDump{packet});
}

// The payload has no terminating zero, so the text is built from its pointer and its length.
std::string TextOf(const Bytes& payload) {
    return Engine::ValidUtf8({reinterpret_cast<const char*>(payload.data()), payload.size()});
}

// Returns how long to wait before disconnecting a hub that has announced that it will switch off, or 0 for hubs that
// disconnect by themselves.
double SecondsBeforeSwitchOff(const DeviceType& type) {
    if (type == DeviceType::Hub128)
        return 0.85;
    return type == DeviceType::Hub66 ? 1.5 : 0;
}

// The first parameter is not read. It is stored in the coroutine's frame and so holds what
// `HoldSelf` returned until the routine ends, which keeps the reference `device` valid during the
// wait. `connection` is a weak pointer, so that the routine can notice the end of the
// interrogation without prolonging its life.
Engine::Routine SwitchOffAfter(std::shared_ptr<void> /*keptAlive*/, VoxaDevice& device,
                               std::weak_ptr<DeviceInterrogationState> connection, double seconds) {
    co_await Engine::Seconds(seconds);
    // Each connection has its own interrogation object, so an expired pointer means that the
    // connection in which the hub announced the switch-off is over. If the hub has gone by itself
    // and is still away, the routine continues, and the subscribers still learn about the
    // switch-off.
    if (connection.expired() && device.ConnectionState() != Ble::DeviceConnectionState::Disconnected)
        co_return; // the hub has reconnected in the meantime
    device.Disconnect();
    device.OnDeviceWillSwitchOff(device);
}

} // namespace

VoxaDevice::VoxaDevice(std::shared_ptr<Ble::IBleDevice> newBleDevice, Engine::Ref<IVoxaDeviceHost> newHost)
    : AbstractVoxaDevice(std::move(newBleDevice), std::move(newHost)) {}

VoxaDevice::~VoxaDevice() = default;

void VoxaDevice::AfterConstruction() {
    // Subscribes before anything else can, so that a hub whose interrogation has failed is disconnected before other
    // handlers learn about the failure.
    OnDeviceStateUpdated.Add(this, &VoxaDevice::HandleOwnState);
}

void VoxaDevice::HandleOwnState(IVoxaDevice&, DeviceState, DeviceState newState) {
    if (newState == DeviceState::InterrogationFailed) {
        log.Warn("Interrogation failed - disconnecting ", DeviceName(), ":", DeviceID());
        Disconnect();
    } else if (newState == DeviceState::InterrogationFinished && OADClient()) {
        OADClient()->HandleInterrogationCompleted();
    }
}

// The data may have fewer than the six bytes that are used here. `take` copies one byte if it
// exists and tells whether it did; for a missing byte, the field and the value derived from it
// stay as they were. With two bytes, for example, the button state and the system type are
// updated, while the capabilities, the network ID, the status and the option keep their earlier
// values.
void VoxaDevice::ManufacturerDataUpdated(const std::optional<Ble::Bytes>& data) {
    if (!data) {
        log.Debug("Got ManufacturerData=null for device ", DeviceID());
        return;
    }
    auto take = [&](std::size_t index, std::uint8_t& field) {
        if (index >= data->size())
            return false;
        field = (*data)[index];
        return true;
    };
    if (take(0, manufactureData.ButtonState))
        SetButtonPressed(manufactureData.ButtonState != 0);
    if (take(1, manufactureData.SystemTypeAndDeviceNumber))
        SetSystemTypeID(manufactureData.SystemTypeAndDeviceNumber);
    if (take(2, manufactureData.Capabilities))
        supportedFunctions = static_cast<DeviceFunction>(manufactureData.Capabilities);
    if (take(3, manufactureData.LastNetwork))
        lastConnectedNetworkId = manufactureData.LastNetwork;
    take(4, manufactureData.Status);
    take(5, manufactureData.Option);
}

// Without a host there is no interrogation, and the device state then stays at `Connecting`. The
// callback lets the interrogation have the device state computed again when its own status has
// changed.
void VoxaDevice::DidConnect() {
    if (Host())
        interrogationState = Engine::Make<DeviceInterrogationState>(*this, *Host(), [this] { UpdateDeviceState(); });
}

void VoxaDevice::DidDisconnect() {
    // Removes the services from the hub first. Otherwise callbacks that run here could still find services that no
    // longer work.
    for (auto& service : std::exchange(services, {}))
        service->ResetQuaDisconnect();
    // The member is null before the interrogation hears of the disconnect. Code that runs from
    // there therefore finds no interrogation, and `AddService` refuses further services. The local
    // pointer keeps the object alive during the call.
    if (auto interrogation = std::exchange(interrogationState, nullptr))
        interrogation->DidDisconnect();
}

// The state is derived from the interrogation each time and not stored here. Any status other than
// `Completed` and `Failed` counts as `Interrogating`, which would also hold for a status added
// later.
DeviceState VoxaDevice::ComputeConnectedDeviceState() const {
    if (!interrogationState)
        return DeviceState::Connecting;
    auto status = interrogationState->CurrentStatus();
    log.Debug("DeviceInterrogationState.Status.", status);
    switch (status) {
    case DeviceInterrogationState::Status::Completed:
        return DeviceState::InterrogationFinished;
    case DeviceInterrogationState::Status::Failed:
        return DeviceState::InterrogationFailed;
    default:
        return DeviceState::Interrogating;
    }
}

void VoxaDevice::SendMessage(const VoxaMessage& message, const std::optional<PacketDroppingInfo>& packetDroppingInfo) {
    SendPacket(UnparseMessage(message), packetDroppingInfo);
}

void VoxaDevice::ReceivedPacket(Ble::ByteView data) {
    // A packet that arrives in another connection state is logged but still handled.
    if (ConnectionState() != Ble::DeviceConnectionState::Connected)
        log.Warn(" Got packet while in state:", ConnectionState(), ": data:", HexDump{data});
    // A message that cannot be parsed or handled is logged and then ignored.
    try {
        // The `try` block covers the handling as well as the parsing. An exception from a handler
        // ends the work on this message, but changes that were made before it stay.
        HandleMessage(ParseMessage(data));
    } catch (const std::exception& error) {
        // If there is an OAD client, a packet that makes no sense here may belong to its protocol,
        // so it is not reported as invalid.
        if (OADClient())
            log.Warn("Let ORRIN protocol attempt to handle this message first");
        else
            ReportInvalid(error, data);
    }
}

void VoxaDevice::HandleMessage(const VoxaMessage& message) {
    // For messages that concern exactly one port. If no service has that port, the message is
    // logged and dropped.
    auto tellService = [&](const auto& own) {
        if (auto service = FindOwnService(own.portID))
            service->HandleMessage(own);
        else
            log.Warn("Received ", own.ClassName, " from unknown service on port ", own.portID);
    };
    // Overload resolution picks the handler, not the order of the lambdas: an exact message type
    // wins over the two constrained groups, and these win over the unconstrained `auto` at the
    // end. A new message type without a handler of its own therefore still compiles and is
    // reported as a protocol error when it arrives.
    Visit(
        message, [&](const MessageHubProperty& own) { HandleHubProperty(own); },
        [&](const MessageHubAction& own) { HandleHubAction(own.action); },
        [&](const MessageHubAlert& own) { HandleHubAlert(own); }, [&](const MessageError& own) { HandleError(own); },
        [&](const PortConnectivityRelated auto& own) {
            if (interrogationState)
                interrogationState->HandleMessage(own);
        },
        [&](const PortMetadataRelated auto& own) {
            if (interrogationState)
                interrogationState->HandlePortMetadata(own.portID, message);
        },
        [](const MessagePortInformationRequest& own) { ReportProtocolError(own.ClassName); },
        [](const MessagePortModeInformationRequest& own) { ReportProtocolError(own.ClassName); },
        [&](const MessagePortInputFormatSingle& own) { tellService(own); },
        [&](const MessagePortInputFormatCombined& own) { tellService(own); },
        [&](const MessagePortValueCombined& own) { tellService(own); },
        [&](const MessagePortValueSingle& own) { HandlePortValue(own); },
        [&](const MessagePortOutputCommandFeedback& own) { HandleFeedback(own); },
        [](const auto& own) { ReportProtocolError(own.ClassName); }); // a hub must not send other messages
}

void VoxaDevice::HandleHubProperty(const MessageHubProperty& message) {
    if (message.operation != HubPropertyOperation::UPDATE) {
        log.Warn("Did not expect HubProperty message with operation=", message.operation);
        return;
    }
    StoreHubProperty(message.property, message.payload);
    // The value is stored first, so that the interrogation finds it when it hears that the
    // property has arrived. The interrogation is told even if the payload was refused, because
    // `StoreHubProperty` does not report that.
    if (interrogationState)
        interrogationState->HubPropertyReceived(message.property);
}

// One-byte properties pass `isByte` before `payload[0]` is read. A payload of any other length,
// including an empty one, is logged and the old value stays. A revision that cannot be parsed is
// treated differently: it replaces the old one with a default `VoxaRevision`.
void VoxaDevice::StoreHubProperty(HubProperty property, const Bytes& payload) {
    auto isByte = [&](std::string_view what) {
        if (payload.size() != 1)
            log.Error("Received bad ", what, ": ", payload);
        return payload.size() == 1;
    };
    auto revision = [&]() -> VoxaRevision {
        try {
            return VoxaRevision::Parse(payload);
        } catch (const std::exception& error) {
            ReportInvalid(error, payload);
            return {};
        }
    };
    switch (property) {
    case HubProperty::NAME:
        return SetDeviceName(TextOf(payload));
    case HubProperty::BUTTON:
        if (isByte("button state"))
            SetButtonPressed(payload[0] != 0);
        return;
    case HubProperty::FIRMWARE_VERSION:
        deviceInfo.FirmwareRevision = revision();
        // Looks for pairs of motors again, because the firmware version decides which ports can be paired.
        if (IsCapableOfVirtualPairing(this)) {
            // Destroys the old manager before the new one is constructed. The assignment alone
            // would do this in the opposite order, and two managers would exist for the same
            // device for a moment.
            virtualServiceManger.reset();
            virtualServiceManger = std::make_unique<VoxaVirtualServiceManager>(*this);
        }
        return;
    case HubProperty::HARDWARE_VERSION:
        deviceInfo.HardwareRevision = revision();
        return;
    // The byte holds a signed number, so 0xC4, which is 196 without a sign, becomes -60.
    case HubProperty::RSSI:
        if (isByte("RSSI value"))
            SetHubCalculatedRSSIValue(static_cast<std::int8_t>(payload[0]));
        return;
    case HubProperty::BATTERY_VOLTAGE:
        if (isByte("battery level"))
            SetBatteryLevel(payload[0]);
        return;
    case HubProperty::MANUFACTURER_NAME:
        deviceInfo.ManufacturerName = TextOf(payload);
        return;
    case HubProperty::RADIO_FIRMWARE_VERSION:
        deviceInfo.RadioFirmwareVersion = TextOf(payload);
        return;
    case HubProperty::HARDWARE_NETWORK_ID:
        if (isByte("network ID"))
            lastConnectedNetworkId = payload[0];
        return;
    case HubProperty::SPEAKER_VOLUME:
        if (isByte("Speaker Volume value"))
            SetSpeakerVolumeValue(payload[0]);
        return;
    // These properties are known but not stored, so they cause no warning. `HandleHubProperty`
    // still tells the interrogation that they have arrived.
    case HubProperty::BATTERY_TYPE:
    case HubProperty::WIRELESS_PROTOCOL_VERSION:
    case HubProperty::HARDWARE_SYSTEM_TYPE:
    case HubProperty::PRIMARY_MAC_ADDRESS:
    case HubProperty::SECONDARY_MAC_ADDRESS:
    case HubProperty::BATTERY_CHARGING_STATUS:
    case HubProperty::BATTERY_CHARGE_VOLTAGE_PRESENT:
        return;
    default:
        log.Warn("Unhandled hub property: ", property);
    }
}

void VoxaDevice::HandleHubAlert(const MessageHubAlert& message) {
    if (message.operation != HubAlertOperation::UPDATE) {
        ReportProtocolError(message.ClassName);
        return;
    }
    // An empty payload counts as a low alert.
    bool high = !message.payload.empty() && message.payload[0] != 0;
    // Stored before anyone is told, so that a subscriber who calls `IsAlertHigh` gets the same
    // answer as the event gives.
    alerts[message.alert] = high;
    if (interrogationState)
        interrogationState->HubAlertReceived(message.alert);
    OnAlertStateUpdated(*this, static_cast<HubAlertType>(message.alert), high);
}

bool VoxaDevice::IsAlertHigh(HubAlertType type) const {
    // `HubAlertType` and `HubAlert` are cast into each other here and in `HandleHubAlert`, so
    // their members must keep equal numbers. An alert that the hub has not reported yet counts as
    // low.
    auto found = alerts.find(static_cast<HubAlert>(type));
    return found != alerts.end() && found->second;
}

void VoxaDevice::HandleHubAction(HubAction action) {
    switch (action) {
    case HubAction::WILL_SWITCH_OFF:
        if (auto seconds = SecondsBeforeSwitchOff(Type()); seconds > 0 && Host()) {
            // Marked before the wait begins, because the hub may close the connection before the
            // time is over.
            MarkAsExpectingConnectionToClose();
            Host()->Runner().StartRoutine(SwitchOffAfter(HoldSelf(), *this, interrogationState, seconds));
        } else {
            OnDeviceWillSwitchOff(*this);
        }
        return;
    case HubAction::WILL_DISCONNECT:
        Disconnect();
        OnDeviceWillDisconnect(*this);
        return;
    case HubAction::WILL_GO_INTO_BOOT_MODE:
        // A hub of the OAD group keeps its connection here. For other hubs the connection is ended
        // before the subscribers are told.
        if (!DeviceTypeGroup::OAD.Contains(Type()))
            Disconnect();
        OnDeviceWillGoIntoBootMode(*this);
        return;
    default:
        ReportProtocolError(MessageHubAction::ClassName);
    }
}

// The text is built only if somebody listens, because nothing else uses it.
void VoxaDevice::HandleError(const MessageError& message) {
    if (!OnDidExperienceError.HasSubscribers())
        return;
    // The format needs at most 2 + 8 + 8 + 8 characters and a terminating zero, together 27 bytes.
    // Command 0x81 of hub 0 gives "0x00000081 HubID: 0".
    char codes[48];
    std::snprintf(codes, sizeof codes, "0x%08X HubID: %X", message.commandID, message.hubID);
    auto text = std::string("Received error message: Type: ") + codes + " ErrorType: " + ToText(message.errorType) +
                " Payload: " + ToText(message.payload);
    OnDidExperienceError(*this, static_cast<MessageErrorType>(message.errorType), text,
                         static_cast<MessageType>(message.commandID));
}

void VoxaDevice::HandlePortValue(const MessagePortValueSingle& message) {
    // The message may contain values of several ports. Each further value follows the number of its port.
    ByteReader reader(message.rawInputValue);
    // All services read from the same reader, and only a service knows how long its value is. Each
    // must therefore consume exactly its own bytes, or the next byte would be mistaken for a port
    // number. Suppose the message is for port 1, the raw bytes are 5, 2, 7, and both services use
    // one byte: port 1 takes 5, then 2 is read as the next port, and port 2 takes 7.
    for (int port = message.portID;; port = reader.Read<std::uint8_t>()) {
        auto service = FindOwnService(port);
        // Without a service the length of the value is unknown, and after a refusal the position
        // of the reader cannot be relied on. Both end the parsing, but values that were already
        // delivered stay.
        if (!service || !service->DidUpdateValueData(reader)) {
            log.Warn("Service not found on port ", port, ". Cannot parse the rest of PortValueSingle message.");
            return;
        }
        // Tested after each value and not in the loop header, because the first value belongs to
        // `message.portID` and is handed over even if it is empty.
        if (!reader.Remaining())
            return;
    }
}

void VoxaDevice::HandleFeedback(const MessagePortOutputCommandFeedback& message) {
    // Invalid feedback for one port must not affect the others.
    auto tell = [&](int port, std::uint8_t feedback) {
        auto service = FindOwnService(port);
        if (!service) {
            log.Warn("Received ", message.ClassName, " from unknown service on port ", port);
            return;
        }
        try {
            service->DidReceiveFeedback(feedback);
        } catch (const std::exception& error) {
            // The received bytes are not available here, so the message is converted back to a
            // packet for the log.
            ReportInvalid(error, UnparseMessage(message));
        }
    };
    tell(message.portID, message.feedback);
    auto& others = message.optionalFeedback;
    // The bytes are pairs of port and feedback. A single byte left at the end is ignored: 1, 10, 2
    // gives one call for port 1 with feedback 10. Writing `i + 1 < size()` also works for an empty
    // list, where `size() - 1` would wrap around to a huge number.
    for (std::size_t i = 0; i + 1 < others.size(); i += 2)
        tell(others[i], others[i + 1]);
}

void VoxaDevice::Ask(HubProperty property, HubPropertyOperation operation, Bytes payload) {
    SendMessage(MessageHubProperty{.property = property, .operation = operation, .payload = std::move(payload)});
}

void VoxaDevice::Ask(HubAlert alert, HubAlertOperation operation) {
    SendMessage(MessageHubAlert{.alert = alert, .operation = operation});
}

// The hub answers these messages by closing the connection, so the coming disconnect is marked as
// expected as soon as the message has been handed over.
void VoxaDevice::AskToLeave(const VoxaMessage& message) {
    SendMessage(message);
    MarkAsExpectingConnectionToClose();
}

void VoxaDevice::RequestToSwitchOff() {
    AskToLeave(MessageHubAction{.action = HubAction::SWITCH_OFF});
}

void VoxaDevice::RequestToDisconnect() {
    AskToLeave(MessageHubAction{.action = HubAction::DISCONNECT});
}

void VoxaDevice::RequestReboot() {
    AskToLeave(MessageHubAction{.action = HubAction::REBOOT});
}

void VoxaDevice::RequestToGoIntoFlashLoaderMode() {
    AskToLeave(MessageFirmwareBootMode{.rawInputValues = BootModeGuard()});
}

void VoxaDevice::EnableBusyIndication(bool enable) {
    SendMessage(MessageHubAction{.action = enable ? HubAction::ACTIVATE_BUSY_INDICATION
                                                  : HubAction::DEACTIVATE_BUSY_INDICATION});
}

// Counts the bytes of the UTF-8 text and not its characters: seven two-byte letters fit into the
// 14 bytes, eight do not.
bool VoxaDevice::IsValidDeviceNameLength(std::string_view name) const {
    return !name.empty() && name.size() <= maxDeviceNameBytes;
}

// Shortens the name to 14 bytes without splitting a UTF-8 character. The second and later bytes of
// a character have the form 10xxxxxx, so the cut moves back while the first byte after it has this
// form. For 13 ASCII letters and a two-byte letter, the cut starts at 14, where `name[14]` is such
// a byte, and moves to 13, where `name[13]` begins the letter; 13 bytes are sent. A blank name is
// sent as an empty payload, while other names keep their outer spaces.
void VoxaDevice::UpdateDeviceName(std::string_view name) {
    auto kept = Engine::Trim(name).empty() ? std::string_view() : name.substr(0, maxDeviceNameBytes);
    auto isInsideCharacter = [&] { return kept.size() < name.size() && (name[kept.size()] & 0xC0) == 0x80; };
    while (!kept.empty() && isInsideCharacter())
        kept.remove_suffix(1);
    Ask(HubProperty::NAME, HubPropertyOperation::SET,
        std::span(reinterpret_cast<const std::uint8_t*>(kept.data()), kept.size()));
}

// The ID travels as one byte. Without the check, 256 would be sent as 0.
void VoxaDevice::SetConnectedNetworkID(int networkID) {
    if (networkID < 0 || networkID > 255)
        throw std::invalid_argument("Network ID out of range: " + std::to_string(networkID));
    Ask(HubProperty::HARDWARE_NETWORK_ID, HubPropertyOperation::SET, {static_cast<std::uint8_t>(networkID)});
}

// Unlike the network ID, a volume out of range is not refused but moved to the nearest limit: 150
// is sent as 100 and -5 as 0. This must happen before the cast to one byte.
void VoxaDevice::SetSpeakerVolume(int volume) {
    Ask(HubProperty::SPEAKER_VOLUME, HubPropertyOperation::SET,
        {static_cast<std::uint8_t>(std::clamp(volume, 0, 100))});
}

void VoxaDevice::RequestSpeakerVolume() {
    Ask(HubProperty::SPEAKER_VOLUME, HubPropertyOperation::REQUEST_UPDATE);
}

void VoxaDevice::EnableValueUpdates(bool enable, ValueEnableUpdateType type) {
    auto value = FindHubValue(static_cast<std::size_t>(type));
    if (!value) {
        log.Error("Invalid update type: ", type);
        return;
    }
    // The unnamed second parameter only supplies the type `Operation`. Properties and alerts have
    // different enumerations for their operations, but both have the members used here, so one
    // lambda serves both.
    auto ask = [&]<class Operation>(auto what, Operation) {
        Ask(what, enable ? Operation::ENABLE_UPDATES : Operation::DISABLE_UPDATES);
        // Also asks for the value once, so that the current value is requested at once and does
        // not have to wait for the next update.
        if (enable)
            Ask(what, Operation::REQUEST_UPDATE);
    };
    Visit(
        *value, [&](HubProperty property) { ask(property, HubPropertyOperation()); },
        [&](HubAlert alert) { ask(alert, HubAlertOperation()); });
}

void VoxaDevice::UpdateValueForType(ValueUpdateType type) {
    // For example, 0 leads to entry 1, `BUTTON`, and 6 to the last entry, `HIGH_POWER_USE`. 7
    // becomes 8, which lies past the table and is refused.
    auto value = FindHubValue(static_cast<std::size_t>(type) + 1);
    if (!value) {
        log.Error("Invalid update type: ", type);
        return;
    }
    Visit(
        *value, [&](HubProperty property) { Ask(property, HubPropertyOperation::REQUEST_UPDATE); },
        [&](HubAlert alert) { Ask(alert, HubAlertOperation::REQUEST_UPDATE); });
}

void VoxaDevice::ResetValueForType(ValueResetType type) {
    if (type == ValueResetType::VQDeviceResetTypeAdvName)
        Ask(HubProperty::NAME, HubPropertyOperation::RESET);
    else if (type == ValueResetType::VQDeviceResetTypeHardwareNetworkID)
        Ask(HubProperty::HARDWARE_NETWORK_ID, HubPropertyOperation::RESET);
    else
        log.Error("Invalid reset type: ", type);
}

void VoxaDevice::SetupVirtualMotorPair(int portID1, int portID2) {
    SendMessage(MessageVirtualPortSetupConnect{.portA = static_cast<std::uint8_t>(portID1),
                                               .portB = static_cast<std::uint8_t>(portID2)});
}

void VoxaDevice::DisconnectVirtualMotorPair(int portID) {
    SendMessage(MessageVirtualPortSetupDisconnect{.portID = static_cast<std::uint8_t>(portID)});
}

bool VoxaDevice::IsServiceSupported(IOType type) const {
    return Type() != DeviceType::Hub64 ||
           (type != IOType::VQIOTypeGantrixColorSensor && type != IOType::VQIOTypeGantrixDistanceSensor);
}

// The service must be in the list and connected before the virtual service manager and the
// subscribers come into play, so that they can find it through the device. The caller must not add
// a second service for a port in use, because `FindOwnService` returns just the first one.
void VoxaDevice::AddService(const std::shared_ptr<VoxaService>& service) {
    if (!interrogationState)
        return; // the hub has disconnected in the meantime
    services.push_back(service);
    service->DidChangeState(ServiceState::Connected);
    // Made with the first service, unless a firmware revision has already led to one in
    // `StoreHubProperty`.
    if (!virtualServiceManger)
        virtualServiceManger = std::make_unique<VoxaVirtualServiceManager>(*this);
    OnServiceConnectionChanged(*this, *service, true);
}

void VoxaDevice::RemoveService(int portID) {
    auto service = FindOwnService(portID);
    if (!service)
        return;
    service->DidChangeState(ServiceState::Disconnected);
    // The state change above may run callbacks that remove the service themselves. `std::erase`
    // then finds nothing, and the event is not raised a second time. The local pointer keeps the
    // service alive for the event although it has left the list.
    if (std::erase(services, service))
        OnServiceConnectionChanged(*this, *service, false);
}

// Returns a shared pointer, so that a caller can finish its work with the service even if a
// callback removes it from the list meanwhile. The result is null if no service has this port.
std::shared_ptr<VoxaService> VoxaDevice::FindOwnService(int portID) const {
    auto found = std::ranges::find_if(services, [&](auto& service) { return service->ConnectInfo().PortID == portID; });
    return found == services.end() ? nullptr : *found;
}

// The result is a separate list, so a caller may add or remove services while going through it.
IVoxaDevice::ServiceList VoxaDevice::ServicesWhere(const std::function<bool(const IVoxaService&)>& fits) const {
    ServiceList found;
    std::ranges::copy_if(services, std::back_inserter(found), [&](auto& service) { return fits(*service); });
    return found;
}

IVoxaDevice::ServiceList VoxaDevice::Services() const {
    return {services.begin(), services.end()};
}

IVoxaDevice::ServiceList VoxaDevice::InterternalServices() const {
    return ServicesWhere([](auto& service) { return service.IsInternalService(); });
}

IVoxaDevice::ServiceList VoxaDevice::ExternalServices() const {
    return ServicesWhere([](auto& service) { return !service.IsInternalService(); });
}

std::shared_ptr<IVoxaService> VoxaDevice::FindService(IOType type, bool virtualConnection) const {
    for (auto& service : services)
        if (service->IoType() == type && service->ConnectInfo().VirtualConnection == virtualConnection)
            return service;
    log.Debug("Could not find service for IOType: ", type);
    return nullptr;
}

std::shared_ptr<IVoxaService> VoxaDevice::FindService(int portID) const {
    return FindOwnService(portID);
}

std::shared_ptr<IVoxaService> VoxaDevice::FindVirtualService(int portID1, int portID2) const {
    for (auto& service : services) {
        auto& info = service->ConnectInfo();
        // `std::minmax` sorts both pairs, so the order of the ports does not matter: a pair set up
        // as 2 and 1 is also found with 1 and 2.
        if (info.VirtualConnection && std::minmax(info.PortID1, info.PortID2) == std::minmax(portID1, portID2))
            return service;
    }
    log.Debug("Could not find any virtual services");
    return nullptr;
}

} // namespace Voxa
