/*
 * Compares the traffic in both directions with a small model of the adapter and its devices.
 * Commands raise counters of open requests and may start a timer, and events lower the counters,
 * stop timers and update the model. The counters tell a repeated state that answers a request from
 * one that comes unasked. A violation is only reported: the command is still passed on, and the
 * model still takes over the reported state.
 */
#include "BridgeChecker.h"

#include "engine/core/Guard.h"
#include "foundation/util/RoutineRunner.h"

namespace Ble {

static Logger::ILog& log = Logger::LogManager::GetLogger("Ble.BridgeChecker");

namespace {

void ReportError(const std::string& message) {
    log.Error(message);
    Engine::Report(Engine::MessageKind::Error, message);
}

// Runs as the timer of an expectation, and reports unless it is stopped in time. The description
// is taken by value because the routine outlives the call that starts it.
Engine::Routine ReportLater(std::string description, double timeout) {
    co_await Engine::Seconds(timeout);
    ReportError("Expectation timeout: " + description);
}

} // namespace

BridgeChecker::BridgeChecker(NativeToOrvix& realN2O, std::shared_ptr<IOrvixToNative> newRealO2N)
    : realO2N(std::move(newRealO2N)) {
    realN2O.AdapterScanStateChanged.Add(this, [this](auto& args) { OnScanState(args.AdapterScanState); });
    realN2O.DeviceConnectionStateChanged.Add(this, &BridgeChecker::OnConnectionState);
    realN2O.DeviceDisappeared.Add(this, &BridgeChecker::OnDisappeared);
    realN2O.DeviceStateChanged.Add(this, &BridgeChecker::OnDeviceState);
    // Only a missing message is an error here. An empty text is accepted.
    realN2O.Error.Add(this, [](auto& args) {
        if (!args.Message)
            ReportError("Invalid null field in Error event: " + ToText(args));
    });
    realN2O.PacketSent.Add(this, [this](auto& args) { OnPacket("PacketSent", args); });
    realN2O.PacketReceived.Add(this, [this](auto& args) { OnPacket("PacketReceived", args); });
    realN2O.PacketTransmitted.Add(this, [this](auto& args) { OnPacket("PacketTransmitted", args); });
    realN2O.PacketDropped.Add(this, [this](auto& args) { OnPacket("PacketDropped", args); });
    realN2O.MTUSizeChanged.Add(this, [this](auto& args) {
        if (!Find(args.DeviceID))
            ReportError("MtuSizeChanged event on unknown device: " + ToText(args));
    });
}

// `BleFactory` keeps the checker in a static object, so this may run very late, when the engine's
// world is gone. While the world exists, timers must be stopped, or they would report timeouts for
// a checker that was released.
BridgeChecker::~BridgeChecker() {
    if (Engine::World::Exists())
        for (auto& expectation : pendingExpectations)
            Common::RoutineRunner::GetDefault().StopRoutine(expectation.timer);
}

// Returns null for an unknown device. The pointer stays valid while other devices are added or
// removed, because the map's nodes do not move, but not after this device is erased.
BridgeChecker::DeviceState* BridgeChecker::Find(std::string_view deviceID) {
    auto found = knownDevices.find(deviceID);
    return found == knownDevices.end() ? nullptr : &found->second;
}

void BridgeChecker::CheckInitialized() const {
    if (!isInitialized)
        ReportError("Bridge used before Initialize");
}

void BridgeChecker::Expect(std::string description, double timeout, std::function<bool(AdapterScanState)> isMetBy) {
    log.Debug("Expectation ", description, " timer started (", timeout, "s)");
    // The routine gets a copy of the description, so it must be started before the text is moved
    // into the list.
    auto timer = Common::RoutineRunner::GetDefault().StartRoutine(ReportLater(description, timeout));
    pendingExpectations.push_back({std::move(description), std::move(isMetBy), timer});
}

void BridgeChecker::Initialize(std::string_view services) {
    if (std::exchange(isInitialized, true))
        ReportError("'Initialize' must only be called once!");
    // The expectation is registered before the command is passed on, so that a plugin that answers
    // during the call already meets it. The first scan state of any kind will do.
    Expect("Initialize->AdapterScanStateChanged", 5, [](auto) { return true; });
    realO2N->Initialize(services);
}

void BridgeChecker::SetScanState(bool enabled) {
    CheckInitialized();
    // Each request is counted, even one that changes nothing, since the plugin may answer it by
    // repeating its state. The timers below depend on the last reported state, so before the first
    // report neither is started.
    ++scanAsked;
    if (enabled && adapterState == AdapterScanState::NotScanning)
        Expect("start scanning -> scanState = TurningOnScanning", 1, [](auto state) {
            return state == AdapterScanState::TurningOnScanning || state == AdapterScanState::BluetoothDisabled ||
                   state == AdapterScanState::BluetoothUnavailable;
        });
    else if (!enabled && adapterState == AdapterScanState::Scanning)
        Expect("stop scanning -> scanState != Scanning", 5,
               [](auto state) { return state != AdapterScanState::Scanning; });
    realO2N->SetScanState(enabled);
}

void BridgeChecker::ConnectToDevice(std::string_view deviceID, std::optional<SendStrategy> sendStrategy) {
    CheckInitialized();
    // Only known devices have a counter. A request for another device is passed on without being
    // counted.
    if (auto device = Find(deviceID))
        ++device->asked;
    realO2N->ConnectToDevice(deviceID, sendStrategy);
}

void BridgeChecker::DisconnectFromDevice(std::string_view deviceID) {
    CheckInitialized();
    if (auto device = Find(deviceID))
        ++device->asked;
    realO2N->DisconnectFromDevice(deviceID);
}

void BridgeChecker::SetNoAckParameters(std::string_view deviceID, int packetCount, int windowLengthMs) {
    CheckInitialized();
    realO2N->SetNoAckParameters(deviceID, packetCount, windowLengthMs);
}

void BridgeChecker::GetWriteMTUSize(std::string_view deviceID, std::string_view service, std::string_view gattChar) {
    CheckInitialized();
    realO2N->GetWriteMTUSize(deviceID, service, gattChar);
}

void BridgeChecker::SendPacket(std::string_view deviceID, std::string_view service, std::string_view gattChar,
                               ByteView data, int group, SendFlags sendFlags, int packetID) {
    CheckInitialized();
    realO2N->SendPacket(deviceID, service, gattChar, data, group, sendFlags, packetID);
}

void BridgeChecker::SendPacketNotifyOnDataTransmitted(std::string_view deviceID, std::string_view service,
                                                      std::string_view gattChar, ByteView data, int seqNr,
                                                      bool softAck) {
    CheckInitialized();
    realO2N->SendPacketNotifyOnDataTransmitted(deviceID, service, gattChar, data, seqNr, softAck);
}

void BridgeChecker::SetLogLevel(Logger::LogLevel logLevel) {
    CheckInitialized();
    realO2N->SetLogLevel(logLevel);
}

void BridgeChecker::RequestMtuSize(std::string_view deviceID, int mtuSize) {
    CheckInitialized();
    realO2N->RequestMtuSize(deviceID, mtuSize);
}

void BridgeChecker::OnScanState(AdapterScanState state) {
    // One state can meet several expectations, and all of them are removed together. An
    // expectation whose timer has run out also stays in the list until a state meets it.
    std::erase_if(pendingExpectations, [&](auto& expectation) {
        if (!expectation.isMetBy(state))
            return false;
        Common::RoutineRunner::GetDefault().StopRoutine(expectation.timer);
        log.Debug("Expectation ", expectation.description, " timer stopped");
        return true;
    });
    // `previous` is empty at the first event and then equals no state, so the first report is
    // never taken for a duplicate.
    auto previous = std::exchange(adapterState, state);
    std::string name(ToText(state)), before(previous ? ToText(*previous) : "");
    if (previous == state && scanAsked == 0)
        ReportError("Duplicate adapter scan state: " + name);
    // `TurningOnScanning` is only a step on the way, so it leaves the request open unless it is
    // repeated. After one request from `NotScanning`, `scanAsked` is 1, stays 1 at
    // `TurningOnScanning` and becomes 0 at `Scanning`. Another `Scanning` is then a duplicate. The
    // count stops at 0 because the state can also change unasked.
    if (previous == state || state != AdapterScanState::TurningOnScanning)
        scanAsked -= scanAsked > 0;
    if (state == AdapterScanState::Scanning && previous != AdapterScanState::TurningOnScanning && previous != state)
        ReportError("Invalid AdapterScanState transition: " + before + "->" + name);
    if (!previous && (state == AdapterScanState::Scanning || state == AdapterScanState::TurningOnScanning))
        ReportError("Invalid initial scan state: " + name);
}

void BridgeChecker::OnDeviceState(const DeviceStateChangedEventArgs& args) {
    // This is the only place where a device becomes known, so its other events must come after a
    // first `DeviceStateChanged`. A new entry has an empty text, which no event's text equals.
    auto& device = knownDevices[std::string(args.DeviceID)];
    auto text = ToText(args);
    if (device.text == text)
        ReportError("Duplicate DeviceStateChanged event on device " + std::string(args.DeviceID) +
                    " containing no changes: " + text);
    device.text = std::move(text);
}

void BridgeChecker::OnConnectionState(const DeviceConnectionStateChangedEventArgs& args) {
    std::string id(args.DeviceID);
    auto device = Find(id);
    if (!device)
        return ReportError("DeviceConnectionStateChanged of unknown device: " + id);
    bool isRepeated = device->connectionState == args.DeviceConnectionState;
    // A repeated state is accepted if it carries an error message or answers a request. Devices
    // start as `Disconnected`, so reporting that first, unasked and without a message, counts as a
    // duplicate.
    if (isRepeated && !args.ErrorMessage && device->asked == 0)
        ReportError("Duplicate connection state of device " + id + ": " +
                    std::string(ToText(args.DeviceConnectionState)));
    // As with scanning, `Connecting` leaves the request open. With `asked` at 1, `Connecting`
    // keeps it at 1, and a following `Disconnected` brings it to 0.
    if (isRepeated || args.DeviceConnectionState != DeviceConnectionState::Connecting)
        device->asked -= device->asked > 0;
    device->connectionState = args.DeviceConnectionState;
}

void BridgeChecker::OnDisappeared(const DeviceDisappearedEventArgs& args) {
    std::string id(args.DeviceID);
    auto device = Find(id);
    if (!device)
        return ReportError("Disappearance of unknown device: " + id);
    if (device->connectionState != DeviceConnectionState::Disconnected)
        ReportError("Device with ID " + id + " disappeared while in connection state " +
                    std::string(ToText(device->connectionState)));
    // The entry goes even after an error, together with its open requests. Until the device is
    // reported by `DeviceStateChanged` again, its events count as unknown.
    knownDevices.erase(id);
}

template <class Args>
void BridgeChecker::OnPacket(std::string_view kind, const Args& args) const {
    std::string name(kind);
    // A null pointer marks a missing field, so an empty text that points somewhere passes. `Data`
    // is only checked for event types that have this field, which is decided at compile time.
    bool isWhole = args.Service.data() && args.GattCharacteristic.data();
    if constexpr (requires { args.Data; })
        isWhole = isWhole && args.Data.data();
    if (!knownDevices.contains(args.DeviceID))
        ReportError(name + " event on unknown device: " + std::string(args.DeviceID) + ": " + ToText(args));
    else if (!isWhole)
        ReportError("Invalid null field in " + name + " event: " + ToText(args));
}

} // namespace Ble
