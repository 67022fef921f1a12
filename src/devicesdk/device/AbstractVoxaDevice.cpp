/*
 * Turns the events of a Bluetooth device into the state, values and events of a hub. `Subscribe`
 * connects the handlers, which store what the Bluetooth device reports and then tell the
 * listeners. Connection changes also pass through `HandleConnected` or `HandleDisconnected`, where
 * the derived class gets its turn. `UpdateDeviceState` combines visibility, connection and the
 * derived class's answer into one `DeviceState`, and reports it when it changes. Packets go the
 * other way, through `SendPacket`, and a map leads a dropped packet back to its sender.
 */
#include "AbstractVoxaDevice.h"

#include "foundation/logging/Log.h"

#include <algorithm>
#include <utility>

namespace Voxa {

using Ble::DeviceConnectionState;
using Ble::DeviceVisibilityState;
using Ble::SendStrategy;

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.AbstractVoxaDevice");

// The events are connected before the current values are read, so that a change between the two
// steps is not missed.
void AbstractVoxaDevice::Subscribe() {
    // Connects an event to a member function. The event's arguments are passed on as they are, so
    // the handler's parameters must match them.
    auto follow = [this](auto& event, auto handler) {
        subscriptions.push_back(event.Connect([this, handler](auto&... args) {
            // Holds the hub until the handler returns, because a listener may let go of it in the
            // meantime.
            auto self = HoldSelf();
            (this->*handler)(args...);
        }));
    };
    follow(bleDevice->NameChanged, &AbstractVoxaDevice::UpdateName);
    follow(bleDevice->RssiChanged, &AbstractVoxaDevice::UpdateRSSI);
    follow(bleDevice->ManufacturerDataChanged, &AbstractVoxaDevice::UpdateManufacturerData);
    follow(bleDevice->VisibilityStateChanged, &AbstractVoxaDevice::UpdateVisibility);
    follow(bleDevice->ConnectionStateChanged, &AbstractVoxaDevice::UpdateConnectionState);
    follow(bleDevice->PacketReceived, &AbstractVoxaDevice::HandlePacketReceived);
    follow(bleDevice->PacketTransmitted, &AbstractVoxaDevice::HandlePacketTransmitted);
    follow(bleDevice->PacketDropped, &AbstractVoxaDevice::HandlePacketDropped);
    follow(bleDevice->WriteMTUSize, &AbstractVoxaDevice::HandleWriteMTUSize);

    auto self = HoldSelf();
    UpdateName();
    UpdateRSSI();
    // The manufacturer data comes before the connection state, because the derived class can set
    // `type` from it, and `HandleConnected` depends on `type`. If the device is already connected,
    // `UpdateConnectionState` runs `HandleConnected` at once.
    UpdateManufacturerData();
    UpdateVisibility();
    UpdateConnectionState();
}

void AbstractVoxaDevice::Unsubscribe() {
    auto self = HoldSelf();
    subscriptions.clear();
    // Reports the disconnect now, because no more events will arrive. Otherwise, code that waits for a response of the
    // hub would never learn that the connection has ended.
    if (std::exchange(connectionState, DeviceConnectionState::Disconnected) != DeviceConnectionState::Disconnected)
        HandleDisconnected();
    // Goes last, so that the virtual services still exist while the disconnect is reported.
    virtualServiceManger.reset();
}

void AbstractVoxaDevice::UpdateName() {
    // A missing name becomes an empty one, which `SetDeviceName` ignores, so the last known name
    // stays.
    SetDeviceName(bleDevice->Name().value_or(""));
}

void AbstractVoxaDevice::SetDeviceName(const std::string& name) {
    if (name.empty() || name == deviceName)
        return;
    deviceName = name;
    OnNameUpdated(*this, deviceName);
}

void AbstractVoxaDevice::SetButtonPressed(bool pressed) {
    // Reports changes only, whereas the setters below for battery level, RSSI and volume report a
    // value even if it is the same as before.
    if (std::exchange(buttonPressed, pressed) != pressed)
        OnButtonStateUpdated(*this, pressed);
}

void AbstractVoxaDevice::SetBatteryLevel(int level) {
    batteryLevel = level;
    OnBatteryLevelPercentageUpdated(*this, level);
}

void AbstractVoxaDevice::SetHubCalculatedRSSIValue(int rssi) {
    hubCalculatedRssiValue = rssi;
    OnHubCalculatedRSSIValueUpdated(*this, rssi);
}

void AbstractVoxaDevice::SetSpeakerVolumeValue(int volume) {
    speakerVolumeValue = volume;
    OnSpeakerOnVolumeUpdated(*this, volume);
}

void AbstractVoxaDevice::UpdateRSSI() {
    rssiValue = bleDevice->RSSI();
    OnRSSIValueUpdated(*this, rssiValue);
}

void AbstractVoxaDevice::UpdateManufacturerData() {
    // Copied first, because `ManufacturerDataUpdated` may overwrite `manufactureData`, and the
    // listeners receive both the old and the new data.
    auto old = manufactureData;
    ManufacturerDataUpdated(bleDevice->ManufacturerData());
    UpdateOADClient();
    OnManufacturerDataUpdated(*this, old, manufactureData);
}

// Runs after the derived class has seen new data, since `type` may have changed. An existing
// client is kept while the type stays in the group. Without a host no client is made, and the next
// manufacturer data leads to another attempt.
void AbstractVoxaDevice::UpdateOADClient() {
    if (!DeviceTypeGroup::OAD.Contains(type)) {
        oadClient.reset();
    } else if (!oadClient && host) {
        oadClient = host->MakeOADClient(bleDevice);
        log.Debug("TIOADClient created");
    }
}

void AbstractVoxaDevice::UpdateVisibility() {
    visibilityState = bleDevice->Visibility();
    UpdateDeviceState();
}

// Visibility counts only while the hub is disconnected: a visible hub is then
// `DisconnectedAdvertising`. Once connected, it has the state that the derived class computes,
// visible or not.
DeviceState AbstractVoxaDevice::ComputeDeviceState() const {
    switch (connectionState) {
    case DeviceConnectionState::Disconnected:
        return visibilityState == DeviceVisibilityState::Visible ? DeviceState::DisconnectedAdvertising
                                                                 : DeviceState::DisconnectedNotAdvertising;
    case DeviceConnectionState::Connecting:
        return DeviceState::Connecting;
    case DeviceConnectionState::Connected:
        return ComputeConnectedDeviceState();
    }
    log.Error("Bad device state: ", visibilityState, "/", connectionState);
    return DeviceState::DisconnectedNotAdvertising;
}

void AbstractVoxaDevice::UpdateDeviceState() {
    auto self = HoldSelf();
    auto newState = ComputeDeviceState();
    if (newState == deviceState)
        return;
    // The new state is stored before anyone is told, so a listener that reads `State` sees it, and
    // a nested call with the same result returns early.
    auto oldState = std::exchange(deviceState, newState);
    OnDeviceStateUpdated(*this, oldState, newState);
    if (host)
        host->HandleDeviceStateUpdated(*this, oldState, newState);
}

void AbstractVoxaDevice::UpdateConnectionState() {
    auto newState = bleDevice->Connectivity();
    // An event that repeats the known state ends here, so that a connection or disconnect is not
    // handled twice.
    if (std::exchange(connectionState, newState) == newState)
        return;
    if (newState == DeviceConnectionState::Disconnected) {
        // `HandleDisconnected` updates the device state itself, because this has to happen between
        // `DidDisconnect` and `OnDisconnected`.
        HandleDisconnected();
        return;
    }
    // `DidConnect` must run before the state is updated, because `UpdateDeviceState` then asks the
    // derived class for the state of the connected hub.
    if (newState == DeviceConnectionState::Connected)
        HandleConnected();
    UpdateDeviceState();
}

void AbstractVoxaDevice::HandleConnected() {
    if (DeviceTypeGroup::OAD.Contains(type) && SendStrategyForDevice() == SendStrategy::NoAck)
        SetNoAckParameters(DeviceTypeGroup::RegularParameters);
    log.Debug("HandleConnected: ", DeviceID());
    // Drops what was known from an earlier connection, before `DidConnect` can start to collect it
    // again.
    deviceInfo = {};
    DidConnect();
}

void AbstractVoxaDevice::HandleDisconnected() {
    // Reading the flag also resets it, so that one expected close does not make a later connection
    // loss look expected.
    auto reason = std::exchange(expectingConnectionToClose, false) ? DeviceDisconnectReason::Closed
                                                                   : DeviceDisconnectReason::ConnectionLost;
    log.Debug("HandleDisconnected: ", DeviceID(), " Disconnected reason: ", reason);
    DidDisconnect();
    // The state changes before the disconnect is reported, so that listeners of `OnDisconnected`
    // already find a disconnected hub.
    UpdateDeviceState();
    OnDisconnected(*this, reason);
    if (host)
        host->DeviceDidDisconnect(*this, reason);
}

void AbstractVoxaDevice::SetWillShutdown(bool newWillShutDown) {
    auto self = HoldSelf();
    willShutDown = newWillShutDown;
    if (!willShutDown)
        return;
    bleDevice->WillShutDown();
    // Reads the connection state again right away, so that a change caused by `WillShutDown` takes
    // effect without waiting for an event.
    UpdateConnectionState();
}

// The order of the checks matters: the hub types named before the `OAD` check get their strategy
// even if that group contains them. For example, a `Hub65` uses `NoAck` in its boot loader and
// `HardAck` otherwise. A `Hub64` outside the group uses `SoftAck` in its boot loader and `HardAck`
// otherwise.
Ble::SendStrategy AbstractVoxaDevice::SendStrategyForDevice() const {
    if (type == DeviceType::Hub65 || type == DeviceType::Hub66)
        return IsBootLoader() ? SendStrategy::NoAck : SendStrategy::HardAck;
    if (type == DeviceType::Hub32 || type == DeviceType::Hub33)
        return SendStrategy::HardAck;
    if (DeviceTypeGroup::OAD.Contains(type))
        return SendStrategy::NoAck;
    if (type == DeviceType::Hub64 && !IsBootLoader())
        return SendStrategy::HardAck;
    return SendStrategy::SoftAck;
}

void AbstractVoxaDevice::Connect() {
    // `Disconnect` sets `expectingConnectionToClose`, so that the end of the connection counts as expected. This must
    // not apply to the new connection, so the flag is reset, unless the old connection has not ended yet.
    if (connectionState == DeviceConnectionState::Disconnected)
        expectingConnectionToClose = false;
    auto strategy = SendStrategyForDevice();
    log.Debug("Connecting using send strategy ", strategy);
    bleDevice->Connect(strategy);
}

void AbstractVoxaDevice::Disconnect() {
    log.Warn("Device was disconnected");
    // Set before the call, because the Bluetooth device may report the disconnect while
    // `Disconnect` is still running. `connectionState` is left to `UpdateConnectionState`.
    expectingConnectionToClose = true;
    bleDevice->Disconnect();
}

void AbstractVoxaDevice::SetNoAckParameters(NoAckParameters parameters) {
    bleDevice->SetNoAckParameters(parameters.PacketsPerWindow, parameters.WindowLengthMs);
}

void AbstractVoxaDevice::GetWriteMTUSize() {
    bleDevice->GetWriteMTUSize(BTServiceUUID(), BTCharacteristicUUID());
}

bool AbstractVoxaDevice::Behaves(BehaviourType behaviour) const {
    return std::find(deviceBehaviours.begin(), deviceBehaviours.end(), behaviour) != deviceBehaviours.end();
}

void AbstractVoxaDevice::FirmwareTransferStarted() {
    if (Behaves(BehaviourType::TransferDisconnect))
        Disconnect();
}

void AbstractVoxaDevice::SendPacket(Ble::ByteView data, const std::optional<PacketDroppingInfo>& packetDroppingInfo) {
    // The packet is discarded before its feedback enters the map, so the sender is not told about
    // the loss.
    if (Behaves(BehaviourType::PacketLoss))
        return;
    int group = packetDroppingInfo ? packetDroppingInfo->Group : 0;
    // The map returns an ID, by which `HandlePacketDropped` finds the feedback again. A packet
    // without dropping info has the ID -1 and belongs to group 0.
    int packetID = packetDroppingInfo ? packetDroppedMap.Add(packetDroppingInfo->Feedback) : -1;
    auto flags = !packetDroppingInfo || packetDroppingInfo->MayBeReplaced ? Ble::SendFlags::None
                                                                          : Ble::SendFlags::NonReplaceable;
    // Replaces the flag chosen above instead of adding to it: a condition that may not be replaced
    // is sent with `NonOvertaking`, not with `NonReplaceable`.
    if (packetDroppingInfo && packetDroppingInfo->IsCondition)
        flags = Ble::SendFlags::NonOvertaking;
    bleDevice->SendPacket(BTServiceUUID(), BTCharacteristicUUID(), data, group, flags, packetID);
}

void AbstractVoxaDevice::SendPacketWithFeedback(Ble::ByteView data, int seqNr, bool useSoftAck) {
    bleDevice->SendPacketNotifyOnDataTransmitted(BTServiceUUID(), BTCharacteristicUUID(), data, seqNr, useSoftAck);
}

bool AbstractVoxaDevice::IsOwn(const Ble::PacketEventArgs& args) const {
    return args.Service == BTServiceUUID() && args.GattCharacteristic == BTCharacteristicUUID();
}

void AbstractVoxaDevice::HandlePacketReceived(const Ble::PacketReceivedEventArgs& args) {
    if (IsOwn(args))
        ReceivedPacket(args.Data);
}

void AbstractVoxaDevice::HandlePacketTransmitted(const Ble::PacketTransmittedEventArgs& args) {
    if (IsOwn(args))
        PacketTransmitted(args.SequenceNumber);
    else
        log.Error("Received packet on unknown service/characteristic: ", args.Service, "/", args.GattCharacteristic,
                  " from device ", DeviceID());
}

void AbstractVoxaDevice::HandlePacketDropped(const Ble::PacketDroppedEventArgs& args) {
    // The entry leaves the map here, so its feedback is called once at most. An ID that the map
    // does not contain is ignored.
    if (auto feedback = packetDroppedMap.TryGetAndRemoveValue(args.PacketID))
        feedback->OnDropped();
}

void AbstractVoxaDevice::HandleWriteMTUSize(const Ble::WriteMTUSizeEventArgs& args) {
    writeMTUSize = args.WriteMTUSize;
    OnWriteMTUSizeReceived(*this, writeMTUSize);
}

} // namespace Voxa
