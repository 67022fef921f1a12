#include "SimulatedHub.h"

#include "devicesdk/protocol/BootModeGuard.h"
#include "foundation/logging/Log.h"

namespace HubSim {

using namespace Voxa;

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("HubSim.SimulatedHub");

constexpr int lowBattery = 10;
constexpr std::uint8_t ioPortsCapability = 2;
const VoxaRevision attachedRevision{1, 0, 0, 0};

Bytes Text(std::string_view text) {
    return std::span(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
}

std::uint8_t AdvertisedByte(const DeviceType& type) {
    return static_cast<std::uint8_t>(int(type.SystemType) << 5 | type.SystemDeviceNumber);
}

} // namespace

SimulatedHub::SimulatedHub(std::string newID, const HubModel& newModel)
    : id(std::move(newID)),
      model(newModel),
      name(newModel.name),
      bootloader(AdvertisedByte(newModel.type), newModel.firmware) {
    for (auto& attached : model.attached)
        Attach(attached.port, attached.type);
}

Port* SimulatedHub::Find(int port) {
    auto found = ports.find(port);
    return found == ports.end() ? nullptr : found->second.get();
}

Port& SimulatedHub::At(int port) {
    if (auto found = Find(port))
        return *found;
    throw InvalidMessage("Nothing is attached to port " + std::to_string(port));
}

void SimulatedHub::Attach(int port, IOType type) {
    if (ports.contains(port))
        Detach(port);
    auto& io = IOModelOf(type);
    std::vector<std::shared_ptr<Motor>> motors;
    if (io.fullSpeed > 0)
        motors.push_back(std::make_shared<Motor>(io.fullSpeed));
    auto& made = ports[port];
    made = std::make_unique<Port>(port, io, std::move(motors), [this](auto& message) { Tell(message); });
    Announce(*made);
}

void SimulatedHub::Announce(const Port& port) {
    Tell(MessageHubAttachedIOAttached{.portID = static_cast<std::uint8_t>(port.Number()),
                                      .ioType = Protocol::IOType(port.Model().type),
                                      .hardwareRevision = attachedRevision,
                                      .firmwareRevision = attachedRevision});
}

Port* SimulatedHub::FindVirtualPort(const Port& member) {
    for (auto& [number, port] : ports)
        if (port->Motors().size() > 1 && std::ranges::count(port->Motors(), member.Motors().front()))
            return port.get();
    return nullptr;
}

void SimulatedHub::Detach(int port) {
    auto& detached = At(port);
    auto joined = detached.Motors().size() == 1 ? FindVirtualPort(detached) : nullptr;
    if (joined)
        Remove(joined->Number());
    Remove(port);
}

void SimulatedHub::Remove(int port) {
    ports.erase(port);
    Tell(MessageHubAttachedIODetached{.portID = static_cast<std::uint8_t>(port)});
}

void SimulatedHub::PressButton(bool pressed) {
    isButtonPressed = pressed;
    if (pressed && !isOn) {
        plans.clear();
        isOn = true;
    }
}

void SimulatedHub::SwitchOff() {
    Tell(MessageHubAction{.action = HubAction::WILL_SWITCH_OFF});
    Restart(1, SleepSeconds);
}

void SimulatedHub::Restart(double secondsLeft, double secondsOff, bool intoBootloader) {
    plans.clear(); // cancels everything else that was planned
    isOn = false;  // does not advertise any more, but stays connected for now
    After(secondsLeft, [=, this] {
        portsHavePower = true;
        keepsLink = false;
        runsBootloader = intoBootloader || !bootloader.Firmware();
        After(secondsOff, [this] { isOn = true; });
    });
}

int SimulatedHub::Rssi() const {
    return -52 + static_cast<int>(now / 2) * 7 % 9;
}

Ble::Characteristic SimulatedHub::Characteristic() const {
    using namespace Ble::Constants::HUBKIT;
    static constexpr Ble::Characteristic hub{*Ble::Guid::Parse(V3_SERVICE), *Ble::Guid::Parse(V3_CHARACTERISTIC)};
    static constexpr Ble::Characteristic boot{*Ble::Guid::Parse(V3_BOOTLOADER_SERVICE),
                                              *Ble::Guid::Parse(V3_BOOTLOADER_CHARACTERISTIC)};
    return runsBootloader ? boot : hub;
}

bool SimulatedHub::Has(const Ble::Characteristic& characteristic) const {
    bool takesImages = !runsBootloader && DeviceTypeGroup::OAD.Contains(model.type);
    return characteristic == Characteristic() || (takesImages && OverTheAir::Has(characteristic));
}

Ble::Advertisement SimulatedHub::Advertise() const {
    Bytes data = runsBootloader
                     ? bootloader.ManufacturerData()
                     : Bytes{isButtonPressed, AdvertisedByte(model.type), ioPortsCapability, networkID, 0, 0};
    return {id, name, {Characteristic().Service}, Rssi(), Ble::Bytes(data.begin(), data.end())};
}

void SimulatedHub::Connect() {
    isLinked = keepsLink = true;
    if (runsBootloader)
        return;
    for (auto& [number, port] : ports)
        Announce(*port);
}

void SimulatedHub::Disconnect() {
    isLinked = keepsLink = false;
    std::exchange(packets, {}); // empties the list and frees its memory, which `clear` would keep
    toldProperties.clear();
    toldAlerts.clear();
    overTheAir.Disconnect();
    std::erase_if(ports, [](auto& port) { return port.second->Motors().size() > 1; });
    for (auto& [number, port] : ports)
        port->Reset();
}

void SimulatedHub::Send(const Ble::Characteristic& characteristic, Bytes packet) {
    if (isLinked)
        packets.push_back({now, {characteristic, std::move(packet)}});
}

void SimulatedHub::Tell(const VoxaMessage& message) {
    auto late = delay ? delay(message) : 0;
    if (isLinked && late)
        packets.push_back({now + *late, {Characteristic(), UnparseMessage(message)}});
}

std::vector<SimulatedHub::Packet> SimulatedHub::TakePackets() {
    return TakeDue(packets);
}

template <class T>
std::vector<T> SimulatedHub::TakeDue(std::vector<Timed<T>>& waiting) const {
    std::vector<T> due;
    std::erase_if(waiting, [&](auto& one) {
        if (one.due > now)
            return false;
        due.push_back(std::move(one.what));
        return true;
    });
    return due;
}

void SimulatedHub::After(double seconds, std::function<void()> action) {
    plans.push_back({now + seconds, std::move(action)});
}

void SimulatedHub::Update(double newNow) {
    double seconds = newNow - now;
    now = newNow;
    for (auto& action : TakeDue(plans))
        action();

    Situation situation{.time = now, .batteryLevel = static_cast<int>(batteryLevel)};
    for (auto& [number, port] : ports)
        if (port->Motors().size() == 1) {
            port->Motors().front()->Advance(seconds);
            situation.load += std::abs(port->Motors().front()->Speed()) / 100;
        }
    batteryLevel = std::max(1.0, batteryLevel - seconds * (0.001 + 0.01 * situation.load));
    if (overTheAir.Update(now))
        Restart(0, 2);
    if (!isLinked || runsBootloader)
        return;
    for (auto& [number, port] : ports)
        port->Update(situation);
    for (auto& [property, told] : toldProperties)
        if (ValueOf(property) != told)
            TellProperty(property);
    for (auto& [alert, told] : toldAlerts)
        if (IsHigh(alert) != told)
            TellAlert(alert);
}

void SimulatedHub::Receive(const Ble::Characteristic& characteristic, std::span<const std::uint8_t> packet) {
    if (listener)
        listener(packet);
    if (characteristic != Characteristic())
        overTheAir.Receive(characteristic, packet, now);
    else if (runsBootloader)
        ReceiveInBootloader(packet);
    else
        ReceiveMessage(packet);
}

void SimulatedHub::ReceiveInBootloader(std::span<const std::uint8_t> packet) {
    try {
        auto next = bootloader.Receive(packet, [this](Bytes answer) { Send(std::move(answer)); });
        if (next != Bootloader::Next::Stay)
            Restart(0.1, next == Bootloader::Next::StartApp ? 2 : SleepSeconds);
    } catch (const InvalidMessage& error) {
        log.Warn(name, "'s bootloader refuses a message: ", error.what());
    }
}

void SimulatedHub::ReceiveMessage(std::span<const std::uint8_t> packet) {
    auto type = packet.size() > 2 ? packet[2] : std::uint8_t(0);
    try {
        auto message = ParseMessage(packet);
        bool understood = false;
        std::visit(
            [&](const auto& own) {
                if constexpr (requires { Handle(own); }) {
                    understood = true;
                    Handle(own);
                } else if constexpr (requires(Port & port) { port.Handle(own); }) {
                    understood = true;
                    At(own.portID).Handle(own);
                }
            },
            message);
        if (!understood)
            Tell(MessageError{.commandID = type, .errorType = ErrorType::COMMAND_NOT_RECOGNIZED});
    } catch (const std::exception& error) {
        log.Warn(name, " refuses a message: ", error.what());
        Tell(MessageError{.commandID = type, .errorType = ErrorType::INVALID_USE});
    }
}

Bytes SimulatedHub::ValueOf(HubProperty property) const {
    switch (property) {
    case HubProperty::NAME:
        return Text(name);
    case HubProperty::BUTTON:
        return Bytes::Of(isButtonPressed);
    case HubProperty::FIRMWARE_VERSION:
        return std::span<const std::uint8_t>(bootloader.Firmware()->Unparse());
    case HubProperty::HARDWARE_VERSION:
        return std::span<const std::uint8_t>(attachedRevision.Unparse());
    case HubProperty::RSSI:
        return Bytes::Of(static_cast<std::int8_t>(Rssi()));
    case HubProperty::BATTERY_VOLTAGE:
        return Bytes::Of(static_cast<std::uint8_t>(batteryLevel));
    case HubProperty::MANUFACTURER_NAME:
        return Text("Simulated");
    case HubProperty::RADIO_FIRMWARE_VERSION:
        return Text("1.0");
    case HubProperty::WIRELESS_PROTOCOL_VERSION:
        return {0, 3};
    case HubProperty::HARDWARE_SYSTEM_TYPE:
        return {AdvertisedByte(model.type)};
    case HubProperty::HARDWARE_NETWORK_ID:
        return {networkID};
    case HubProperty::SPEAKER_VOLUME:
        return {speakerVolume};
    case HubProperty::PRIMARY_MAC_ADDRESS:
    case HubProperty::SECONDARY_MAC_ADDRESS:
        return {2, 0, 0, 0, 0, AdvertisedByte(model.type)};
    case HubProperty::BATTERY_TYPE:
    case HubProperty::HARDWARE_NETWORK_FAMILY:
    case HubProperty::BATTERY_CHARGING_STATUS:
    case HubProperty::BATTERY_CHARGE_VOLTAGE_PRESENT:
        return {0};
    }
    throw InvalidMessage("Invalid value of property: " + ToText(property));
}

void SimulatedHub::TellProperty(HubProperty property) {
    auto value = ValueOf(property);
    if (toldProperties.contains(property))
        toldProperties[property] = value;
    Tell(MessageHubProperty{.property = property, .operation = HubPropertyOperation::UPDATE, .payload = value});
}

void SimulatedHub::Handle(const MessageHubProperty& message) {
    auto property = message.property;
    auto refuse = [&] { throw InvalidMessage("No " + ToText(message.operation) + " for " + ToText(property)); };
    switch (message.operation) {
    case HubPropertyOperation::ENABLE_UPDATES:
        if (!CanBeSubscribedTo(property))
            refuse();
        toldProperties[property] = ValueOf(property);
        return;
    case HubPropertyOperation::DISABLE_UPDATES:
        toldProperties.erase(property);
        return;
    case HubPropertyOperation::REQUEST_UPDATE:
        return TellProperty(property);
    case HubPropertyOperation::SET:
        if (!CanBeSet(property) || (property != HubProperty::NAME && message.payload.size() != 1))
            refuse();
        if (property == HubProperty::NAME)
            name.assign(message.payload.begin(), message.payload.end());
        else
            (property == HubProperty::SPEAKER_VOLUME ? speakerVolume : networkID) = message.payload[0];
        return;
    case HubPropertyOperation::RESET:
        if (property == HubProperty::NAME)
            name = model.name;
        else if (property == HubProperty::HARDWARE_NETWORK_ID)
            networkID = 0;
        else
            refuse();
        return;
    default:
        refuse();
    }
}

bool SimulatedHub::IsHigh(HubAlert alert) const {
    return alert == HubAlert::LOW_VOLTAGE && batteryLevel < lowBattery;
}

void SimulatedHub::TellAlert(HubAlert alert) {
    if (toldAlerts.contains(alert))
        toldAlerts[alert] = IsHigh(alert);
    Tell(MessageHubAlert{.alert = alert, .operation = HubAlertOperation::UPDATE, .payload = Bytes::Of(IsHigh(alert))});
}

void SimulatedHub::Handle(const MessageHubAlert& message) {
    if (!IsSupportedByHub(message.alert, model.type))
        throw InvalidMessage("Invalid value of alert: " + ToText(message.alert));
    switch (message.operation) {
    case HubAlertOperation::ENABLE_UPDATES:
        toldAlerts[message.alert] = IsHigh(message.alert);
        return;
    case HubAlertOperation::DISABLE_UPDATES:
        toldAlerts.erase(message.alert);
        return;
    case HubAlertOperation::REQUEST_UPDATE:
        return TellAlert(message.alert);
    default:
        throw InvalidMessage("Invalid value of operation: " + ToText(message.operation));
    }
}

void SimulatedHub::Handle(const MessageHubAction& message) {
    switch (message.action) {
    case HubAction::SWITCH_OFF:
        return SwitchOff();
    case HubAction::DISCONNECT:
        Tell(MessageHubAction{.action = HubAction::WILL_DISCONNECT});
        return After(0.1, [this] { keepsLink = false; });
    case HubAction::REBOOT:
        return Restart(0.1, 2);
    case HubAction::VCC_PORT_CONTROL_ON:
    case HubAction::VCC_PORT_CONTROL_OFF:
        portsHavePower = message.action == HubAction::VCC_PORT_CONTROL_ON;
        return;
    case HubAction::ACTIVATE_BUSY_INDICATION:
    case HubAction::DEACTIVATE_BUSY_INDICATION:
        return;
    default:
        throw InvalidMessage("Invalid value of action: " + ToText(message.action));
    }
}

void SimulatedHub::Handle(const MessageFirmwareBootMode& message) {
    if (message.rawInputValues != BootModeGuard())
        throw InvalidMessage("Wrong guard text");
    Tell(MessageHubAction{.action = HubAction::WILL_GO_INTO_BOOT_MODE});
    Restart(0.1, 2, true);
}

void SimulatedHub::Handle(const MessageVirtualPortSetupConnect& message) {
    auto &a = At(message.portA), &b = At(message.portB);
    if (&a == &b || a.Motors().size() != 1 || &a.Model() != &b.Model() || FindVirtualPort(a) || FindVirtualPort(b))
        throw InvalidMessage("These ports cannot be joined");
    int number = model.firstVirtualPort;
    while (ports.contains(number))
        ++number;
    ports[number] = std::make_unique<Port>(number, a.Model(), std::vector{a.Motors().front(), b.Motors().front()},
                                           [this](auto& answer) { Tell(answer); });
    Tell(MessageHubAttachedIOVirtualAttached{.portID = static_cast<std::uint8_t>(number),
                                             .ioType = Protocol::IOType(a.Model().type),
                                             .portA = message.portA,
                                             .portB = message.portB});
}

void SimulatedHub::Handle(const MessageVirtualPortSetupDisconnect& message) {
    if (At(message.portID).Motors().size() < 2)
        throw InvalidMessage("Not a virtual port");
    Remove(message.portID);
}

} // namespace HubSim
