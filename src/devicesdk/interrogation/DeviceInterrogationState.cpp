#include "DeviceInterrogationState.h"

#include "devicesdk/device/VoxaDevice.h"
#include "devicesdk/services/VoxaService.h"

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.DeviceInterrogationState");

namespace {

constexpr HubAlert EXPECTED_HUB_ALERTS_V3[]{HubAlert::HIGH_CURRENT, HubAlert::HIGH_POWER_USE, HubAlert::LOW_VOLTAGE,
                                            HubAlert::LOW_SIGNAL_STRENGTH};

constexpr HubProperty EXPECTED_HUB_PROPERTIES_V3[]{
    HubProperty::HARDWARE_VERSION,   HubProperty::FIRMWARE_VERSION, HubProperty::RADIO_FIRMWARE_VERSION,
    HubProperty::MANUFACTURER_NAME,  HubProperty::BATTERY_TYPE,     HubProperty::WIRELESS_PROTOCOL_VERSION,
    HubProperty::PRIMARY_MAC_ADDRESS};

// The properties that can change while a hub is connected. The hub is asked to report each change.
constexpr HubProperty SUBSCRIPTION_HUB_PROPERTIES_V3[]{HubProperty::BUTTON, HubProperty::RSSI,
                                                       HubProperty::BATTERY_VOLTAGE, HubProperty::NAME};

} // namespace

DeviceInterrogationState::DeviceInterrogationState(VoxaDevice& newDevice, IVoxaDeviceHost& newHost,
                                                   std::function<void()> newOnComplete)
    : device(newDevice),
      host(newHost),
      onComplete(std::move(newOnComplete)),
      interrogationTimer(Engine::Make<ConnectInterrogationTimer>(
          newHost.Runner(), [this] { return ports.IsStable(); }, [this](bool success) { HandleCompletion(success); })),
      alerts(WhileInterrogating(&ConnectInterrogationTimer::MinorProgressTick),
             WhileInterrogating(&ConnectInterrogationTimer::GotHubAlerts)),
      properties(WhileInterrogating(&ConnectInterrogationTimer::MinorProgressTick),
                 [this] {
                     device->DidGetAllHubProperties();
                     WhileInterrogating (&ConnectInterrogationTimer::GotHubProperties)();
                 }),
      ports(WhileInterrogating(&ConnectInterrogationTimer::MinorProgressTick),
            WhileInterrogating(&ConnectInterrogationTimer::MajorProgressTick)) {
    AskForAlerts();
    AskForProperties();
    // Motors, sensors and lights need no request, because the hub reports them by itself.
    log.Debug("ServiceListInterrogator created for ", device->DeviceID());
    log.Debug("DeviceInterrogationState created for ", device->DeviceID());
}

std::function<void()> DeviceInterrogationState::WhileInterrogating(void (ConnectInterrogationTimer::*tick)()) {
    return [this, tick] {
        if (auto timer = interrogationTimer)
            (timer.get()->*tick)();
    };
}

void DeviceInterrogationState::AskForAlerts() {
    log.Debug("HubAlertInterrogator created for ", device->DeviceID());
    for (auto alert : EXPECTED_HUB_ALERTS_V3) {
        if (!IsSupportedByHub(alert, device->Type()))
            continue;
        device->SendMessage(MessageHubAlert{.alert = alert, .operation = HubAlertOperation::ENABLE_UPDATES});
        alerts.MarkAsPending(alert);
        device->SendMessage(MessageHubAlert{.alert = alert, .operation = HubAlertOperation::REQUEST_UPDATE});
    }
}

void DeviceInterrogationState::AskForProperties() {
    log.Debug("HubPropertyInterrogator created for ", device->DeviceID());
    auto ask = [&](HubProperty property, HubPropertyOperation operation) {
        device->SendMessage(MessageHubProperty{.property = property, .operation = operation});
    };
    for (auto property : EXPECTED_HUB_PROPERTIES_V3) {
        properties.MarkAsPending(property);
        ask(property, HubPropertyOperation::REQUEST_UPDATE);
    }
    for (auto property : SUBSCRIPTION_HUB_PROPERTIES_V3) {
        ask(property, HubPropertyOperation::ENABLE_UPDATES);
        ask(property, HubPropertyOperation::REQUEST_UPDATE);
    }
}

void DeviceInterrogationState::HubPropertyReceived(HubProperty property) {
    auto self = HoldSelf();
    properties.CheckOff(property);
}

void DeviceInterrogationState::HubAlertReceived(HubAlert alert) {
    auto self = HoldSelf();
    if (!std::ranges::count(device->DeviceBehaviours(), BehaviourType::InterrogationFailure))
        alerts.CheckOff(alert);
}

void DeviceInterrogationState::HandleMessage(const MessageHubAttachedIOAttached& message) {
    log.Warn("IOAttached: ", message.portID, " IOType: ", message.ioType);
    auto type = static_cast<IOType>(message.ioType);
    if (!device->IsServiceSupported(type)) {
        log.Warn("Device ", device->DeviceName(), " (", device->SystemType(), ",", device->SystemDeviceNumber(),
                 ") does not support service for IOtype ", message.ioType, " attached to port ", message.portID);
        return;
    }
    Interrogate({.PortID = message.portID,
                 .HardwareRevision = message.hardwareRevision,
                 .SoftwareRevision = message.firmwareRevision,
                 .Type = type});
}

void DeviceInterrogationState::HandleMessage(const MessageHubAttachedIOVirtualAttached& message) {
    log.Warn("VirtualIOAttached: ", message.portID, " IOType: ", message.ioType);
    auto part = FindConnectInfo(message.portA);
    if (!part)
        part = FindConnectInfo(message.portB);
    Interrogate({.PortID = message.portID,
                 .HardwareRevision = part ? part->HardwareRevision : VoxaRevision(),
                 .SoftwareRevision = part ? part->SoftwareRevision : VoxaRevision(),
                 .Type = static_cast<IOType>(message.ioType),
                 .VirtualConnection = true,
                 .PortID1 = message.portA,
                 .PortID2 = message.portB});
}

std::optional<VoxaConnectInfo> DeviceInterrogationState::FindConnectInfo(int portID) const {
    if (auto interrogator = ports.Find(portID))
        return (*interrogator)->ConnectInfo();
    if (auto service = device->FindService(portID))
        return service->ConnectInfo();
    return std::nullopt;
}

void DeviceInterrogationState::Interrogate(VoxaConnectInfo connectInfo) {
    auto self = HoldSelf();
    int port = connectInfo.PortID;
    // Each response about a real port gives the hub more time for the interrogation. Responses about the modes of a
    // virtual port do not, because both of its motors are already known.
    auto onMinorProgress = connectInfo.VirtualConnection ? std::function([] {})
                                                         : std::function([this] { ports.MinorProgressDidHappen(); });
    auto interrogator =
        Engine::Make<ServiceInterrogator>(*device, std::move(connectInfo), std::move(onMinorProgress),
                                          [this](VoxaConnectInfo info, VoxaAttachedIOModeInformation modes) {
                                              AddService(std::move(info), std::move(modes));
                                          });
    ports.MarkAsPending(port, interrogator);
    interrogator->Initialize();
}

void DeviceInterrogationState::AddService(VoxaConnectInfo connectInfo, VoxaAttachedIOModeInformation modeInformation) {
    int port = connectInfo.PortID;
    if (auto pairs = device->VirtualServiceManger(); pairs && connectInfo.VirtualConnection)
        pairs->TryAddMappedVirtualPortPair(port, {connectInfo.PortID1, connectInfo.PortID2});
    // Removes the service of the previous motor or sensor on this port, because the hub may not have reported that it
    // was detached.
    device->RemoveService(port);
    device->AddService(MakeService(*device, std::move(connectInfo), std::move(modeInformation)));
    ports.CheckOff(port);
}

void DeviceInterrogationState::HandleMessage(const MessageHubAttachedIODetached& message) {
    auto self = HoldSelf();
    log.Debug("IODetached: PortID:", message.portID, " device:", device->DeviceName(), "@", device->DeviceID());
    device->RemoveService(message.portID);
    ports.CheckOff(message.portID);
    if (auto pairs = device->VirtualServiceManger())
        pairs->TryRemoveMappedVirtualPortPair(message.portID);
}

void DeviceInterrogationState::HandlePortMetadata(int portID, const VoxaMessage& message) {
    auto self = HoldSelf();
    if (auto found = ports.Find(portID)) {
        auto interrogator = *found;
        interrogator->HandleMessage(message);
    }
}

void DeviceInterrogationState::HandleCompletion(bool success) {
    auto self = HoldSelf();
    interrogationTimer.reset();
    if (success || (host && host->Config().IgnoreFailedInterrogationEvents)) {
        status = Status::Completed;
        log.Debug("Interrogation phase complete");
        onComplete();
        return;
    }
    if (log.IsEnabled(Logger::LogLevel::DEBUG))
        log.Debug("Missing in interrogation: ", ReportMissing());
    log.Debug("device no longer in interrogation phase - interrogation failed");
    status = Status::Failed;
    onComplete();
    if (device && device->ConnectionState() == Ble::DeviceConnectionState::Connected)
        device->RequestToDisconnect();
}

std::string DeviceInterrogationState::ReportMissing() const {
    std::string report;
    alerts.ReportMissing(report);
    report += '\n';
    properties.ReportMissing(report);
    report += '\n';
    ports.ReportMissing(report, [](std::string& text, const std::shared_ptr<ServiceInterrogator>& interrogator) {
        text += " [";
        interrogator->ReportMissing(text);
        text += " ]";
    });
    return report;
}

void DeviceInterrogationState::DidDisconnect() {
    auto self = HoldSelf();
    if (auto timer = interrogationTimer)
        timer->Cancel();
}

} // namespace Voxa
