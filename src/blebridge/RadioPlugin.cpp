/*
 * Translates the app's text lines into calls on a radio, and the radio's events into lines for the
 * app. `HandleMessageFromOrvix` looks up each command in a table and runs its handler. Handlers
 * and radio events change the shared device list, each device's connection state and its packet
 * queue. What they have to tell collects in `lines`, which `RunFrame` delivers once per frame
 * after it has checked scanning, counted silence and pumped the queues. The radio may call back
 * inside a call to it, so state is updated before such calls. `closing` keeps an ended connection
 * apart from the next one to the same device.
 */
#include "RadioPlugin.h"

#include "blebridge/protocol/Message.h"
#include "engine/core/Guard.h"
#include "foundation/logging/Log.h"

#include <nlohmann/json.hpp>

namespace Ble {

namespace {

Logger::ILog& log = Logger::LogManager::GetLogger("Ble.RadioPlugin");

constexpr int smallestMtu = 23, largestMtu = 517;
// An ATT write spends one byte on the opcode and two on the handle, so an MTU of 23 leaves 20
// bytes for data.
constexpr int writeHeader = 3;

Guid ReadGuid(std::string_view text) {
    auto guid = Guid::Parse(text);
    if (!guid)
        throw MessageError("Not a valid GUID: '" + std::string(text) + "'");
    return *guid;
}

Characteristic ReadCharacteristic(const MessageReader& message) {
    return {ReadGuid(message.Token(2)), ReadGuid(message.Token(3))};
}

// Returns a copy, because a packet may wait in its queue long after the line has been handled.
// Missing data gives an empty packet.
Bytes ReadData(MessageReader& message) {
    auto data = message.Bytes(4).value_or(ByteView());
    return {data.begin(), data.end()};
}

// Reads the JSON that `ToText(const BleSettings::Filtering&)` writes. `at` throws if a key is
// missing, so no field is optional. `NotifyValue` is text, and anything but exactly "True" counts
// as false, even the JSON value `true`.
BleSettings::Filtering ReadFilter(std::string_view json) {
    BleSettings::Filtering filter;
    const auto root = nlohmann::json::parse(json);
    for (auto& service : root.at("GattServices")) {
        auto& read = filter.GattServices.emplace_back(GattService{service.at("Uuid"), {}});
        for (auto& characteristic : service.at("Characteristics"))
            read.Characteristics.push_back({characteristic.at("Uuid"), characteristic.at("NotifyValue") == "True"});
    }
    return filter;
}

// Returns whether a packet from a hub announces that it will switch off, disconnect, enter its bootloader or restart.
bool AnnouncesItsEnd(const Characteristic& characteristic, ByteView packet) {
    // The size is checked before bytes 2 and 3 are read. For example, 04 00 02 31 matches, because
    // byte 2 is 0x02 and byte 3 is one of `ends`.
    constexpr std::uint8_t hubAction = 0x02, ends[]{0x30, 0x31, 0x32, 0x34};
    return characteristic.Service == Guid::Parse(Constants::HUBKIT::V3_SERVICE) && packet.size() > 3 &&
           packet[2] == hubAction && std::ranges::count(ends, packet[3]) > 0;
}

// Returns whether a packet makes a hub leave its bootloader or disconnect. A bootloader does not announce this itself.
bool TellsToLeave(const Packet& packet) {
    constexpr std::uint8_t startApp = 0x33, disconnect = 0x88;
    return packet.characteristic.Service == Guid::Parse(Constants::HUBKIT::V3_BOOTLOADER_SERVICE) &&
           packet.data.size() == 1 && (packet.data[0] == startApp || packet.data[0] == disconnect);
}

// Starts a line with the three fields that packet messages share. The caller appends what is
// specific to its message, such as an ID or the data.
MessageWriter PacketMessage(std::string_view name, std::string_view deviceID, const Characteristic& characteristic) {
    MessageWriter message(name);
    message.ID(deviceID).ID(ToText(characteristic.Service)).ID(ToText(characteristic.Id));
    return message;
}

} // namespace

// `parameterCount` does not include the name, and parameter 1 is the first one after it:
// `SendPacket` has 7 and reads 1 to 7. A command without `run` is accepted and ignored.
struct RadioPlugin::Command {
    std::string_view name;
    std::size_t parameterCount;
    void (RadioPlugin::*run)(MessageReader&);
};

const RadioPlugin::Command RadioPlugin::commands[] = {
    {"Initialize", 1, &RadioPlugin::Initialize},
    {"SetScanState", 1, &RadioPlugin::SetScanState},
    {"ConnectToDevice", 2, &RadioPlugin::ConnectToDevice},
    {"DisconnectFromDevice", 1, &RadioPlugin::DisconnectFromDevice},
    {"SetNoAckParameters", 3, &RadioPlugin::SetNoAckParameters},
    {"GetWriteMTUSize", 3, &RadioPlugin::GetWriteMTUSize},
    {"SendPacket", 7, &RadioPlugin::SendPacket},
    {"SendPacketNotifyOnDataTransmitted", 6, &RadioPlugin::SendPacketNotifyOnDataTransmitted},
    {"RequestMtuSize", 2, &RadioPlugin::RequestMtuSize},
    // Does nothing, because this plugin writes to the app's own log and has no log level of its own.
    {"SetLogLevel", 1, nullptr},
};

RadioPlugin::RadioPlugin(std::unique_ptr<IRadio> newRadio, Engine::FrameLoop& newLoop)
    : loop(newLoop), frames(loop.Deliver.Connect([this] { RunFrame(); })), radio(std::move(newRadio)) {}

// An exception from a handler does not reach the caller. It becomes an `Error` line that quotes
// the command, such as "Unknown device in <...>".
void RadioPlugin::HandleMessageFromOrvix(std::string_view line) {
    try {
        MessageReader message(line, buffer);
        for (auto& command : commands)
            if (command.name == message.MessageType()) {
                // Checked before the handler runs, so handlers read their parameters by index
                // without checking how many there are.
                message.AssertParameterCount(command.parameterCount);
                if (command.run)
                    (this->*command.run)(message);
                return;
            }
        throw MessageError("Unknown message");
    } catch (const std::exception& error) {
        Tell(MessageWriter("Error").String(std::string(error.what()) + " in <" + std::string(line) + ">"));
    }
}

void RadioPlugin::Initialize(MessageReader& message) {
    auto filter = ReadFilter(message.Token(1));
    // The list must be complete before `Start`, because the radio may report events inside that
    // call and `OnAdvertisement` compares devices with it.
    for (auto& service : filter.GattServices)
        services.push_back(ReadGuid(service.Uuid));
    radio->Start(*this, filter);
}

void RadioPlugin::OnStateChanged(RadioState state) {
    // `radioState` begins as `Unavailable`. Without the second condition, a first report of
    // `Unavailable` would look like a repetition and the app would never hear of it.
    if (state == radioState && toldScanState)
        return;
    radioState = state;
    // The app may have asked for scanning while the adapter was off. That wish is kept in
    // `scanWanted` and carried out now.
    if (state == RadioState::On) {
        TellScanState(AdapterScanState::NotScanning);
        if (scanWanted)
            StartScanning();
        return;
    }
    scanning = false;
    // An ID left in here would keep `ConnectToDevice` waiting for an `OnDisconnected` that may not
    // come once the adapter is off.
    closing.clear();
    for (auto& device : std::vector(devices)) {
        EndConnection(device, "Bluetooth is off");
        device->visible = false;
        TellState(*device);
    }
    TellScanState(state == RadioState::Off ? AdapterScanState::BluetoothDisabled
                                           : AdapterScanState::BluetoothUnavailable);
}

void RadioPlugin::SetScanState(MessageReader& message) {
    bool enabled = message.Bool(1);
    if (enabled == scanWanted && toldScanState)
        // Reports the state again, because the caller may be waiting for an answer.
        return TellScanState(*std::exchange(toldScanState, std::nullopt));
    // Remembered even if the adapter is not on, so that `OnStateChanged` can start scanning later.
    scanWanted = enabled;
    if (radioState != RadioState::On)
        return;
    if (enabled) {
        StartScanning();
    } else {
        // The end of scanning is reported here at once. `OnScanningChanged` ignores the radio's
        // own report, because `scanWanted` is already false.
        radio->SetScanning(false);
        scanning = false;
        TellScanState(AdapterScanState::NotScanning);
    }
}

// Used for the first start and for retries. A device not heard for 12 seconds gets a silence of at
// least 12 - 3 = 9 seconds, so it becomes invisible after at most 3 more seconds of scanning.
// `max` keeps a longer silence as it is.
void RadioPlugin::StartScanning() {
    scanTried = Now();
    TellScanState(AdapterScanState::TurningOnScanning);
    // A device may have been switched off while the radio was not scanning. Trying to connect it would delay the
    // connection to others, so devices that were not heard for long become invisible after only `TimeToReturn`.
    for (auto& device : devices)
        if (scanTried - device->heard >= InvisibleAfter)
            device->silence = std::max<Time>(device->silence, InvisibleAfter - TimeToReturn);
    radio->SetScanning(true);
}

void RadioPlugin::OnScanningChanged(bool nowScanning) {
    if (!scanWanted || radioState != RadioState::On)
        return;
    scanning = nowScanning;
    scanTried = Now();
    // If scanning stops by itself, the app sees `TurningOnScanning` rather than `NotScanning`,
    // because `WatchScanning` starts it again one second after `scanTried`.
    TellScanState(scanning ? AdapterScanState::Scanning : AdapterScanState::TurningOnScanning);
}

void RadioPlugin::WatchScanning() {
    if (scanWanted && !scanning && radioState == RadioState::On && Now() - scanTried >= ScanRetryAfter)
        StartScanning();
}

// Adds the time since the previous call to the silence of devices. `RunFrame` and `OnDisconnected`
// both call this, and exchanging `silenceCounted` ensures that no time is counted twice. This
// clock differs from the one behind `Now`, so values of the two must not be mixed.
void RadioPlugin::CountSilence() {
    auto now = loop.GetClock().ExactUnscaledTime();
    auto passed = now - std::exchange(silenceCounted, now);
    // Iterates over a copy, because `Forget` removes devices from the list.
    for (auto& device : std::vector(devices)) {
        // While the app tries to connect a device, its silence counts only up to `InvisibleAfter`. Otherwise a long
        // attempt could make the device disappear.
        if (device->connection == DeviceConnectionState::Connecting)
            device->silence = std::min<Time>(device->silence + passed, InvisibleAfter);
        // Connected devices do not age, and disconnected ones age only during a scan, since
        // otherwise nothing could be heard from them.
        if (device->connection != DeviceConnectionState::Disconnected || !scanning)
            continue;
        device->silence += passed;
        if (device->silence >= GoneAfter) {
            Forget(device);
        } else if (device->silence >= InvisibleAfter && device->visible) {
            device->visible = false;
            TellState(*device);
        }
    }
}

void RadioPlugin::OnAdvertisement(const Advertisement& advertisement) {
    const std::string& id = advertisement.DeviceID;
    if (id.empty() || id.find('|') != std::string::npos) {
        log.Warn("Ignoring a device with the id '", id, "'");
        return;
    }
    // The order of `services` decides, not that of the advertisement: if the app wants A and B and
    // a device advertises B and A, the result is A.
    auto service = std::ranges::find_first_of(services, advertisement.Services);
    bool hasService = service != services.end();

    auto device = Find(id);
    // A hub advertises another service in its bootloader, and the app treats it as a different device. The old device
    // is therefore removed.
    if (device && hasService && device->service != *service) {
        Forget(device);
        device = nullptr;
    }
    // A new device must offer a wanted service. A known one is updated even by an advertisement
    // without any, because services may be left out as well.
    if (!device) {
        if (!hasService)
            return;
        device = std::make_shared<Device>();
        device->id = id;
        device->service = *service;
        devices.push_back(device);
    }

    // An advertisement may lack the name or the manufacturer data. The previous values then remain valid.
    if (advertisement.Name)
        device->name = advertisement.Name;
    if (advertisement.ManufacturerData)
        device->manufacturerData = advertisement.ManufacturerData;
    device->rssi = advertisement.Rssi;
    device->heard = Now();
    device->silence = {};
    // A late advertisement must not make a connected device visible again.
    device->visible = device->connection != DeviceConnectionState::Connected;
    TellState(*device);
}

// Ends the connection, then reports the device as invisible and as gone. Pass a separate pointer,
// not a reference to an element of `devices`, because `std::erase` changes the elements while it
// compares them with `device`.
void RadioPlugin::Forget(const DevicePointer& device) {
    CloseLink(device);
    device->visible = false;
    TellState(*device);
    Tell(MessageWriter("DeviceDisappeared").ID(device->id));
    std::erase(devices, device);
}

void RadioPlugin::ConnectToDevice(MessageReader& message) {
    auto device = Find(message.Token(1));
    if (!device)
        throw MessageError("Unknown device");
    // A repeated request starts no second attempt. It only gets the current state as its answer.
    if (device->connection != DeviceConnectionState::Disconnected)
        return TellConnection(*device, device->connection);

    // The strategy is recognized only at the very start of the options and with its semicolon.
    // Anything else leaves `SoftAck`.
    std::string_view options = message.String(2).value_or("");
    auto strategy = SendStrategy::SoftAck;
    for (auto other : {SendStrategy::NoAck, SendStrategy::HardAck})
        if (options.starts_with("sendStrategy=" + std::string(ToText(other)) + ";"))
            strategy = other;
    device->leaves = false;
    // The queue keeps a reference to the window. That is possible because elements of a `std::map`
    // do not move when others are added. The queue must exist before the state changes, because
    // `EndConnection` uses it for any device that is not disconnected.
    device->queue.emplace(strategy, noAckWindows[device->id]);

    // If the radio is still closing the previous connection, the attempt stays in `Connecting`,
    // and `OnDisconnected` calls `Connect` later.
    TellConnection(*device, DeviceConnectionState::Connecting);
    if (radioState != RadioState::On)
        EndConnection(device, "Bluetooth is off");
    else if (!closing.contains(device->id))
        radio->Connect(device->id);
}

void RadioPlugin::OnConnected(const std::string& deviceID, int mtu) {
    auto device = Find(deviceID);
    // While the ID is in `closing`, this report belongs to the connection that the app has already
    // given up.
    if (!device || device->connection != DeviceConnectionState::Connecting || closing.contains(deviceID))
        return;
    // The app must see `Connected` before any packet, so early packets follow it. Packets that the
    // app sent while connecting have waited in the queue until `Pump` below.
    TellConnection(*device, DeviceConnectionState::Connected);
    for (auto& packet : std::exchange(device->earlyPackets, {}))
        lines.push_back(std::move(packet));
    SetMtu(*device, mtu);
    // A connected hub does not advertise, so it is reported as invisible.
    device->visible = false;
    TellState(*device);
    Pump(device);
}

void RadioPlugin::DisconnectFromDevice(MessageReader& message) {
    auto device = Find(message.Token(1));
    if (device && device->connection == DeviceConnectionState::Disconnected)
        TellConnection(*device, device->connection);
    else if (device)
        CloseLink(device);
}

// Reports the end of the connection to the app at once, while the ID stays in `closing` until the
// radio confirms it.
void RadioPlugin::CloseLink(const DevicePointer& device) {
    if (device->connection == DeviceConnectionState::Disconnected)
        return;
    // The ID is already present if the app disconnects, reconnects and disconnects again before
    // the radio has finished. One call to `Disconnect` is then enough. Both the ID and the state
    // are set before that call, because the radio may answer inside it.
    bool linked = closing.insert(device->id).second;
    EndConnection(device, std::nullopt);
    if (linked)
        radio->Disconnect(device->id);
}

void RadioPlugin::OnDisconnected(const std::string& deviceID, const std::string& error) {
    bool expected = closing.erase(deviceID) > 0;
    // Brings the silence up to date for the decisions below. This can forget devices, so the
    // device is looked up only afterwards.
    CountSilence();
    auto device = Find(deviceID);
    if (!device || device->connection == DeviceConnectionState::Disconnected)
        return;
    // The radio has now ended the previous connection to this device, so the new connection can start.
    if (expected)
        return radio->Connect(deviceID);
    // A device that disconnects on purpose becomes invisible. Any other device stays visible until it has been silent
    // for too long. The visibility is reported first, because the app decides at the end of the connection whether to
    // connect the device again.
    if (device->connection == DeviceConnectionState::Connected) {
        device->visible = !device->leaves;
        device->heard = Now();
        device->silence = {};
    } else if (device->silence >= InvisibleAfter) {
        device->visible = false;
        // Other devices that were silent for almost as long have probably gone as well, so they also become invisible.
        // Trying to connect them one by one would delay the connection to devices that are still there.
        for (auto& other : devices)
            if (other->connection == DeviceConnectionState::Disconnected &&
                other->silence >= InvisibleAfter - TimeToReturn) {
                other->visible = false;
                TellState(*other);
            }
    }
    TellState(*device);
    EndConnection(device, error.empty() ? std::nullopt : std::optional<std::string_view>(error));
}

// Informs the app and discards the queue, but does not touch the radio. Does nothing if the device
// is already disconnected.
void RadioPlugin::EndConnection(const DevicePointer& device, std::optional<std::string_view> error) {
    if (device->connection == DeviceConnectionState::Disconnected)
        return;
    TellConnection(*device, DeviceConnectionState::Disconnected, error);
    device->earlyPackets.clear();
    // This includes the packet that is being written. A late `OnWritten` then finds no queue and
    // cannot report the packet a second time.
    for (auto& packet : device->queue->TakeAll())
        TellDropped(device->id, packet);
    device->queue.reset();
}

void RadioPlugin::OnMtuChanged(const std::string& deviceID, int mtu) {
    auto device = Find(deviceID);
    if (device && device->connection == DeviceConnectionState::Connected)
        SetMtu(*device, mtu);
}

void RadioPlugin::SetMtu(Device& device, int mtu) {
    device.mtu = std::max(mtu, smallestMtu);
    Tell(MessageWriter("MtuSizeChanged").ID(device.id).Int(device.mtu));
}

void RadioPlugin::RequestMtuSize(MessageReader& message) {
    auto device = Find(message.Token(1));
    // A request for 1000 becomes 517, and one for 10 becomes 23. The app gets its answer through
    // `OnMtuChanged`.
    if (device && device->connection == DeviceConnectionState::Connected)
        radio->RequestMtu(device->id, std::clamp(message.Int(2), smallestMtu, largestMtu));
}

void RadioPlugin::GetWriteMTUSize(MessageReader& message) {
    auto device = Find(message.Token(1));
    if (device && device->connection == DeviceConnectionState::Connected)
        Tell(PacketMessage("WriteMTUSize", device->id, ReadCharacteristic(message)).Int(device->mtu - writeHeader));
}

void RadioPlugin::SetNoAckParameters(MessageReader& message) {
    // The device need not be known yet. A queue that already exists refers to the same window, so
    // new limits apply to it at once.
    auto& window = noAckWindows[std::string(message.Token(1))];
    window.packetCount = std::max(1, message.Int(2));
    window.length = std::chrono::milliseconds(std::max(1, message.Int(3)));
}

void RadioPlugin::SendPacket(MessageReader& message) {
    // A packet of group 0 cannot be replaced, whatever its flags are. `NonOvertaking` alone still
    // allows a packet of another group to be replaced.
    int group = message.Int(5), flags = message.Int(6);
    Enqueue(message.Token(1), {.characteristic = ReadCharacteristic(message),
                               .data = ReadData(message),
                               .id = message.Int(7),
                               .group = group,
                               .mayBeReplaced = group > 0 && flags != int(SendFlags::NonReplaceable),
                               .isCondition = flags == int(SendFlags::NonOvertaking)});
}

// These packets keep the default group 0 and ID -1. They are therefore not overtaken, and
// `TellDropped` sends no line if they are lost.
void RadioPlugin::SendPacketNotifyOnDataTransmitted(MessageReader& message) {
    Enqueue(message.Token(1), {.characteristic = ReadCharacteristic(message),
                               .data = ReadData(message),
                               .sequenceNumber = message.Int(5),
                               .softAck = message.Bool(6)});
}

void RadioPlugin::Enqueue(std::string_view deviceID, Packet packet) {
    auto device = Find(deviceID);
    // The queue exists from `Connecting` on, so packets are accepted before the connection is
    // complete. Without a queue, the loss is reported immediately.
    if (!device || !device->queue) {
        TellDropped(deviceID, packet);
        return;
    }
    for (auto& replaced : device->queue->Add(std::move(packet)))
        TellDropped(deviceID, replaced);
    Pump(device);
}

// Sends the waiting packets. A radio may call `OnWritten` inside `Write`, and `OnWritten` calls this function again.
// The nested call then returns at once, and the loop of the outer call sends the next packet.
void RadioPlugin::Pump(const DevicePointer& device) {
    if (device->pumping)
        return;
    device->pumping = true;
    // Checked again after each write, because the radio may report a disconnection inside `Write`,
    // which removes the queue.
    while (device->connection == DeviceConnectionState::Connected) {
        auto write = device->queue->StartWriting(Now());
        if (!write)
            break;
        if (log.IsEnabled(Logger::LogLevel::VERBOSE))
            log.Verbose("Sending to ", device->id, ": ", ToText(write->packet.data));
        // Set before the write, so that a disconnection reported inside `Write` already counts as
        // intended.
        device->leaves |= TellsToLeave(write->packet);
        radio->Write(device->id, write->packet.characteristic, write->packet.data, write->acknowledged);
    }
    device->pumping = false;
}

void RadioPlugin::OnWritten(const std::string& deviceID, bool success) {
    auto device = Find(deviceID);
    // Frees the place of the current write, without which `StartWriting` would return nothing
    // more. An unexpected report finds no packet and is ignored.
    auto packet = device && device->queue ? device->queue->FinishWriting() : std::nullopt;
    if (!packet)
        return;
    if (!success)
        TellDropped(deviceID, *packet);
    else if (packet->sequenceNumber)
        Tell(PacketMessage("PacketTransmitted", deviceID, packet->characteristic).Int(*packet->sequenceNumber));
    else
        Tell(PacketMessage("PacketSent", deviceID, packet->characteristic));
    Pump(device);
}

void RadioPlugin::OnNotification(const std::string& deviceID, const Ble::Characteristic& characteristic,
                                 ByteView data) {
    auto device = Find(deviceID);
    // Notifications from a connection that is being closed must not appear to belong to the next
    // one.
    if (!device || device->connection == DeviceConnectionState::Disconnected || closing.contains(deviceID))
        return;
    device->leaves |= AnnouncesItsEnd(characteristic, data);
    auto message = PacketMessage("ReceivedPacket", deviceID, characteristic).Bytes(data);
    if (device->connection == DeviceConnectionState::Connected)
        Tell(message);
    else
        device->earlyPackets.push_back(message.Line());
}

RadioPlugin::DevicePointer RadioPlugin::Find(std::string_view id) const {
    auto found = std::find_if(devices.begin(), devices.end(), [&](auto& device) { return device->id == id; });
    return found == devices.end() ? nullptr : *found;
}

// Pumps each device in every frame, because a new time window for packets without acknowledgement
// opens without any event from the radio. Delivery comes last, so lines from the steps before it
// still go out in this frame.
void RadioPlugin::RunFrame() {
    auto self = HoldSelf();
    WatchScanning();
    CountSilence();
    for (auto& device : std::vector(devices))
        Pump(device);
    // Lines that are added in the meantime are delivered in the next frame.
    for (auto& line : std::exchange(lines, {}))
        Engine::Guard("a line from the Bluetooth plugin", [&] { MessageReceived(line); });
}

void RadioPlugin::Tell(const MessageWriter& message) {
    lines.push_back(message.Line());
}

void RadioPlugin::TellScanState(AdapterScanState state) {
    if (toldScanState == state)
        return;
    toldScanState = state;
    Tell(MessageWriter("ScanStateChanged").ID(ToText(state)));
}

// Compares the whole line with the last one told, so repeated advertisements stay silent, but a
// change of `rssi` alone is reported.
void RadioPlugin::TellState(Device& device) {
    MessageWriter message("DeviceStateChanged");
    message.ID(device.id)
        .ID(ToText(device.visible ? DeviceVisibilityState::Visible : DeviceVisibilityState::Invisible))
        .String(device.name)
        .ID(ToText(device.service))
        .Int(device.rssi)
        .Bytes(device.manufacturerData);
    if (message.Line() == device.toldState)
        return;
    device.toldState = message.Line();
    Tell(message);
}

// Unlike `TellState`, this does not suppress repetitions, so it also serves to answer a request
// that changes nothing.
void RadioPlugin::TellConnection(Device& device, DeviceConnectionState state, std::optional<std::string_view> error) {
    device.connection = state;
    Tell(MessageWriter("DeviceConnectionStateChanged").ID(device.id).ID(ToText(state)).String(error));
}

void RadioPlugin::TellDropped(std::string_view deviceID, const Packet& packet) {
    log.Debug("Dropped a packet for ", deviceID);
    // Only packets with a positive ID are reported to the app. The default of -1 leaves just the
    // log entry.
    if (packet.id > 0)
        Tell(PacketMessage("PacketDropped", deviceID, packet.characteristic).Int(packet.id));
}

} // namespace Ble
