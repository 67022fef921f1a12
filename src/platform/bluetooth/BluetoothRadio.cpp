#include "BluetoothRadio.h"

#include "BlueZ.h"
#include "blebridge/RadioPlugin.h"
#include "foundation/logging/Log.h"

#include <QBluetoothDeviceDiscoveryAgent>
#include <QBluetoothLocalDevice>
#include <QLowEnergyController>
#include <QTimer>

#include <map>
#include <set>

namespace Platform {

namespace {

namespace HUBKIT = Ble::Constants::HUBKIT;

Logger::ILog& log = Logger::LogManager::GetLogger("Platform.BluetoothRadio");

// How long an attempt to connect to a hub may take. This is longer than `InvisibleAfter`. So if the hub has gone, it
// already counts as invisible when the attempt fails, and the app does not try again.
constexpr std::chrono::seconds connectionTimeout = Ble::RadioPlugin::InvisibleAfter + std::chrono::seconds(1);
constexpr std::chrono::seconds timeToBeHeard{4}, disconnectionTimeout{3};
constexpr std::chrono::milliseconds scanDelay{100}, adapterInterval{1000};

Ble::Guid ToGuid(const QBluetoothUuid& uuid) {
    return Ble::Guid::Parse(uuid.toString(QUuid::WithoutBraces).toStdString()).value_or(Ble::Guid());
}

QBluetoothUuid ToUuid(std::string_view text) {
    return QBluetoothUuid(QString::fromUtf8(text.data(), qsizetype(text.size())));
}

Ble::Bytes ToBytes(const QByteArray& data) {
    return {data.begin(), data.end()};
}

// Returns the device's Bluetooth address, or a UUID on systems that hide this address.
std::string IdOf(const QBluetoothDeviceInfo& info) {
    return (info.address().isNull() ? info.deviceUuid().toString(QUuid::WithoutBraces) : info.address().toString())
        .toStdString();
}

// Returns the Bluetooth service that the hub offers, which depends on whether it runs its firmware or its bootloader.
// The second byte of the manufacturer data is a hub type (32 or more) in the firmware, but a version (below 32) in the
// bootloader.
std::string_view ServiceOf(const Ble::Bytes& manufacturerData) {
    bool isBootloader = manufacturerData.size() > 1 && manufacturerData[1] < 32;
    return isBootloader ? HUBKIT::V3_BOOTLOADER_SERVICE : HUBKIT::V3_SERVICE;
}

// The state of a connection to a hub, from the first attempt until the connection ends.
struct Link {
    std::unique_ptr<QLowEnergyController, void (*)(QLowEnergyController*)> controller;
    std::map<Ble::Guid, QLowEnergyService*> services; // owned by the controller
    int stepsToReady = 0;
    bool isAwaited = false; // the app connects when the hub advertises the next time
    bool ready = false;
    int writeCount = 0;
    bool isWriting = false;
};

class BluetoothRadio final : public Ble::IRadio {
public:
    ~BluetoothRadio() override;

    void Start(Ble::IRadioListener& newListener, const Ble::BleSettings::Filtering& newFilter) override;
    void SetScanning(bool enabled) override;
    void Connect(const std::string& deviceID) override;
    void Disconnect(const std::string& deviceID) override;
    void Write(const std::string& deviceID, const Ble::Characteristic& characteristic, Ble::ByteView data,
               bool acknowledged) override;
    void RequestMtu(const std::string& deviceID, int mtu) override;

private:
    void LookForAdapter();
    void ReportState();
    bool NeedsScan() const;
    void ReportAdvertisement(const QBluetoothDeviceInfo& info);
    bool IsRemembered(const QBluetoothDeviceInfo& info) const;
    void Refresh(const QBluetoothDeviceInfo& info);

    void Open(const std::string& deviceID, QLowEnergyController* controller);
    void DiscoverDetails(const std::string& deviceID, Link& link);
    void Subscribe(const std::string& deviceID, Link& link, QLowEnergyService& service, const Ble::GattService& wanted);
    void GiveUp(const std::string& deviceID);
    void FinishStep(const std::string& deviceID, Link& link);
    void ReportWritten(const std::string& deviceID, Link& link, bool success);
    void End(const std::string& deviceID, const QString& error);
    Link* Find(const std::string& deviceID, const QLowEnergyController* controller = nullptr);

    Ble::IRadioListener* listener = nullptr;
    Ble::BleSettings::Filtering filter;
    std::map<std::string, QBluetoothDeviceInfo> seen;
    std::set<std::string> refreshing;
    std::set<std::string> paired; // IDs of hubs that are paired with the system, so BlueZ must not forget them
    std::map<std::string, Link> links;
    std::optional<QBluetoothLocalDevice> adapter;
    QBluetoothDeviceDiscoveryAgent scanner;
    bool isScanWanted = false;
    QTimer scanOrder, adapterWatch;
    QObject context; // destroyed first, which disconnects all signal handlers
};

// Stops scanning, and disconnects the hubs by deleting their controllers at once. Otherwise some systems would continue
// to scan, and keep the connections, after the app has ended.
BluetoothRadio::~BluetoothRadio() {
    scanner.stop();
    for (auto& [id, link] : links) {
        std::unique_ptr<QLowEnergyController> controller(link.controller.release());
        controller->disconnect();
    }
}

void BluetoothRadio::Start(Ble::IRadioListener& newListener, const Ble::BleSettings::Filtering& newFilter) {
    listener = &newListener;
    filter = newFilter;
    scanner.setLowEnergyDiscoveryTimeout(0); // 0: scans until `stop` is called

    using Agent = QBluetoothDeviceDiscoveryAgent;
    auto ended = [this] { listener->OnScanningChanged(false); };
    QObject::connect(&scanner, &Agent::deviceDiscovered, &context, [this](auto& info) { ReportAdvertisement(info); });
    QObject::connect(&scanner, &Agent::deviceUpdated, &context, [this](auto& info) { ReportAdvertisement(info); });
    QObject::connect(&scanner, &Agent::finished, &context, ended);
    QObject::connect(&scanner, &Agent::canceled, &context, ended);
    QObject::connect(&scanner, &Agent::errorOccurred, &context, [this, ended] {
        log.Warn("Scanning failed: ", scanner.errorString().toStdString());
        ended();
    });
    // Starts or stops scanning after a delay. BlueZ refuses a request while it is still carrying out the previous one,
    // and after a refused stop it would scan forever.
    scanOrder.setSingleShot(true);
    scanOrder.setInterval(scanDelay);
    QObject::connect(&scanOrder, &QTimer::timeout, &context, [this] {
        if (!NeedsScan())
            return scanner.stop();
        paired.clear();
        scanner.start(Agent::LowEnergyMethod);
        if (scanner.isActive())
            listener->OnScanningChanged(true);
    });
    QObject::connect(&adapterWatch, &QTimer::timeout, &context, [this] { LookForAdapter(); });
    adapterWatch.start(adapterInterval);
    BlueZ::WhenEnded(context, [this] {
        adapter.reset();
        ReportState();
    });
    LookForAdapter();
}

// Finds out whether the Bluetooth adapter was removed or a new one was added. This runs every second, because no signal
// reports it. Some adapters disappear while the device sleeps.
void BluetoothRadio::LookForAdapter() {
    if (adapter && adapter->isValid())
        return;
    adapter.reset();
    if (HasBluetooth()) {
        adapter.emplace();
        QObject::connect(&*adapter, &QBluetoothLocalDevice::hostModeStateChanged, &context, [this] { ReportState(); });
    }
    ReportState();
}

void BluetoothRadio::ReportState() {
    using enum Ble::RadioState;
    bool isOn = adapter && adapter->hostMode() != QBluetoothLocalDevice::HostPoweredOff;
    if (!isOn)
        links.clear();
    listener->OnStateChanged(isOn ? On : adapter ? Off : Unavailable);
    if (!isOn) {
        isScanWanted = false;
        scanner.stop(); // otherwise Qt would believe that it is still scanning, and ignore the next start
    }
}

void BluetoothRadio::SetScanning(bool enabled) {
    isScanWanted = enabled;
    scanOrder.start();
}

bool BluetoothRadio::NeedsScan() const {
    return isScanWanted || std::ranges::any_of(links, [](auto& link) { return link.second.isAwaited; });
}

void BluetoothRadio::ReportAdvertisement(const QBluetoothDeviceInfo& info) {
    bool isRemembered = IsRemembered(info);
    if (isRemembered && !links.contains(IdOf(info)) && !paired.contains(IdOf(info)))
        return Refresh(info);
    // Ignores devices that the system only remembers. They have no signal strength.
    if (info.rssi() == 0)
        return;
    Ble::Advertisement advertisement{IdOf(info), std::nullopt, {}, info.rssi(), std::nullopt};
    // Ignores a name that is only the device's address. Qt reports the address until the real name is received.
    if (auto name = info.name(); !name.isEmpty() && name != info.address().toString().replace(':', '-'))
        advertisement.Name = name.toStdString();
    for (auto& uuid : info.serviceUuids())
        advertisement.Services.push_back(ToGuid(uuid));
    if (auto ids = info.manufacturerIds(); !ids.isEmpty())
        advertisement.ManufacturerData = ToBytes(info.manufacturerData(ids.first()));
    // Finds the current service in the manufacturer data if the reported services may be outdated. The system may still
    // report the old service after a hub has switched between firmware and bootloader.
    auto tells = [services = info.serviceUuids()](auto service) { return services.contains(ToUuid(service)); };
    bool tellsBoth = tells(HUBKIT::V3_SERVICE) && tells(HUBKIT::V3_BOOTLOADER_SERVICE);
    if ((isRemembered || tellsBoth) && advertisement.ManufacturerData)
        advertisement.Services = {*Ble::Guid::Parse(ServiceOf(*advertisement.ManufacturerData))};
    seen[advertisement.DeviceID] = info;
    if (Link* link = Find(advertisement.DeviceID); link && link->isAwaited) {
        link->isAwaited = false;
        scanOrder.start();
        Open(advertisement.DeviceID, link->controller.get());
    }
    listener->OnAdvertisement(advertisement);
}

// Returns whether the services in `info` were found during an earlier connection, not in an advertisement. BlueZ
// remembers these services, but they may be outdated, because the hub may run its bootloader by now.
bool BluetoothRadio::IsRemembered(const QBluetoothDeviceInfo& info) const {
    auto services = info.serviceUuids();
    return services.contains(QBluetoothUuid::ServiceClassUuid::GenericAccess) &&
           std::ranges::any_of(filter.GattServices, [&](auto& ours) { return services.contains(ToUuid(ours.Uuid)); });
}

// Makes BlueZ forget a hub, so that its next advertisement is reported with the current services. If the app has
// crashed while it was connected to the hub, this also ends the old connection. Hubs that are paired or in use are not
// forgotten.
void BluetoothRadio::Refresh(const QBluetoothDeviceInfo& info) {
    auto id = IdOf(info);
    if (!refreshing.insert(id).second)
        return;
    BlueZ::LookUp(id, context, [=, this](const BlueZ::Device& device) {
        // Leaves the hub alone if the app has started to connect to it by now, or if another program is using it.
        bool isFree = !device.path.isEmpty() && !device.isInUse && !links.contains(id);
        if (isFree && !device.isPaired) {
            device.Forget();
        } else if (isFree && device.isConnected) {
            device.Disconnect();
        } else if (isFree) {
            paired.insert(id);
            ReportAdvertisement(info);
        }
        // Ignores the hub's advertisements until BlueZ has processed the calls above, because they still contain the
        // old services.
        BlueZ::AfterEarlierCalls(context, [=, this] { refreshing.erase(id); });
    });
}

Link* BluetoothRadio::Find(const std::string& deviceID, const QLowEnergyController* controller) {
    auto found = links.find(deviceID);
    if (found == links.end() || (controller && found->second.controller.get() != controller))
        return nullptr;
    return &found->second;
}

void BluetoothRadio::Connect(const std::string& deviceID) {
    auto info = seen.find(deviceID);
    if (info == seen.end())
        return listener->OnDisconnected(deviceID, "Unknown device");

    // Deletes the controller later, because the link may end inside one of the controller's own signals.
    auto release = [](QLowEnergyController* controller) {
        controller->disconnect();
        controller->deleteLater();
    };
    auto* controller = QLowEnergyController::createCentral(info->second, &context);
    links.insert_or_assign(deviceID, Link{{controller, release}, {}});

    auto end = [=, this] {
        if (Find(deviceID, controller))
            End(deviceID, controller->errorString());
    };
    QObject::connect(controller, &QLowEnergyController::connected, &context, [=] { controller->discoverServices(); });
    QObject::connect(controller, &QLowEnergyController::discoveryFinished, &context, [=, this] {
        if (Link* link = Find(deviceID, controller))
            DiscoverDetails(deviceID, *link);
    });
    QObject::connect(controller, &QLowEnergyController::mtuChanged, &context,
                     [=, this](int mtu) { listener->OnMtuChanged(deviceID, mtu); });
    QObject::connect(controller, &QLowEnergyController::disconnected, &context, end);
    QObject::connect(controller, &QLowEnergyController::errorOccurred, &context, end);
    // Cancels a long attempt before Qt gives up. The system would keep trying after that, and could then hold a
    // connection that nobody wants any more.
    QTimer::singleShot(connectionTimeout, controller, [=, this] {
        if (controller->state() < QLowEnergyController::ConnectedState)
            Disconnect(deviceID);
    });
    Open(deviceID, controller);
}

void BluetoothRadio::Open(const std::string& deviceID, QLowEnergyController* controller) {
    BlueZ::LookUp(deviceID, *controller, [=, this](const BlueZ::Device& device) {
        Link* link = Find(deviceID, controller);
        if (!link)
            return;
        // BlueZ only connects to hubs it knows, and forgets a hub that was never connected 30 seconds after its last
        // advertisement. So scan until the hub is heard again.
        if (device.path.isEmpty()) {
            link->isAwaited = true;
            QTimer::singleShot(timeToBeHeard, controller, [=, this] {
                if (Link* current = Find(deviceID, controller); current && current->isAwaited)
                    End(deviceID, {});
            });
            return scanOrder.start();
        }
        // Ends the subscriptions of an earlier connection. Otherwise BlueZ would renew them before our handlers are
        // connected, and the hub's first notifications would be lost.
        device.EndSubscriptions();
        controller->connectToDevice();
    });
}

void BluetoothRadio::DiscoverDetails(const std::string& deviceID, Link& link) {
    auto* controller = link.controller.get();
    link.stepsToReady = 1; // the loop below counts as a step, so that the link is not ready before it ends
    for (auto& wanted : filter.GattServices) {
        auto uuid = ToUuid(wanted.Uuid);
        auto* service =
            controller->services().contains(uuid) ? controller->createServiceObject(uuid, controller) : nullptr;
        if (!service)
            continue;
        link.services[ToGuid(uuid)] = service;
        ++link.stepsToReady;

        using Service = QLowEnergyService;
        // Subscribes only after the discovery of all services was requested, because Qt does not discover one service
        // while it subscribes to another. `QueuedConnection` causes this delay.
        auto subscribe = [=, this](Service::ServiceState state) {
            Link* current = Find(deviceID, controller);
            if (current && state == Service::RemoteServiceDiscovered)
                Subscribe(deviceID, *current, *service, wanted);
        };
        QObject::connect(service, &Service::stateChanged, &context, subscribe, Qt::QueuedConnection);
        QObject::connect(service, &Service::descriptorWritten, &context, [=, this] {
            if (Link* current = Find(deviceID, controller))
                FinishStep(deviceID, *current);
        });
        QObject::connect(service, &Service::characteristicChanged, &context, [=, this](auto& changed, auto& value) {
            if (Find(deviceID, controller))
                listener->OnNotification(deviceID, {ToGuid(uuid), ToGuid(changed.uuid())}, ToBytes(value));
        });
        QObject::connect(service, &Service::characteristicWritten, &context, [=, this] {
            if (Link* current = Find(deviceID, controller))
                ReportWritten(deviceID, *current, true);
        });
        QObject::connect(service, &Service::errorOccurred, &context, [=, this] {
            Link* current = Find(deviceID, controller);
            if (current && !current->ready)
                GiveUp(deviceID);
            else if (current)
                ReportWritten(deviceID, *current, false);
        });
        service->discoverDetails(Service::SkipValueDiscovery);
    }
    if (link.services.empty())
        return GiveUp(deviceID);
    FinishStep(deviceID, link);
}

// Disconnects instead of calling `OnDisconnected` at once. Otherwise the app might connect again too early, and the
// system would mistake the new attempt for the old connection.
void BluetoothRadio::GiveUp(const std::string& deviceID) {
    log.Warn("The services of ", deviceID, " cannot be used");
    Disconnect(deviceID);
}

void BluetoothRadio::Subscribe(const std::string& deviceID, Link& link, QLowEnergyService& service,
                               const Ble::GattService& wanted) {
    for (auto& characteristic : wanted.Characteristics) {
        auto found = service.characteristic(ToUuid(characteristic.Uuid));
        auto configuration = found.clientCharacteristicConfiguration();
        if (!characteristic.NotifyValue || !configuration.isValid())
            continue;
        ++link.stepsToReady;
        bool notifies = found.properties() & QLowEnergyCharacteristic::Notify;
        service.writeDescriptor(configuration, notifies ? QLowEnergyCharacteristic::CCCDEnableNotification
                                                        : QLowEnergyCharacteristic::CCCDEnableIndication);
    }
    FinishStep(deviceID, link);
}

void BluetoothRadio::FinishStep(const std::string& deviceID, Link& link) {
    if (link.ready || --link.stepsToReady > 0)
        return;
    link.ready = true;
    listener->OnConnected(deviceID, link.controller->mtu());
}

void BluetoothRadio::Disconnect(const std::string& deviceID) {
    Link* link = Find(deviceID);
    auto* controller = link ? link->controller.get() : nullptr;
    if (!controller || controller->state() == QLowEnergyController::UnconnectedState)
        return End(deviceID, {});
    // Qt may not report the end of a failed attempt, so a timeout ends the link. The timer is cancelled together with
    // the controller. Otherwise it could end a later link, if the new controller has the same memory address.
    QTimer::singleShot(disconnectionTimeout, controller, [=, this] {
        if (Find(deviceID, controller))
            End(deviceID, {});
    });
    controller->disconnectFromDevice();
}

void BluetoothRadio::End(const std::string& deviceID, const QString& error) {
    links.erase(deviceID);
    if (!NeedsScan())
        scanOrder.start();
    listener->OnDisconnected(deviceID, error.toStdString());
}

void BluetoothRadio::Write(const std::string& deviceID, const Ble::Characteristic& characteristic, Ble::ByteView data,
                           bool acknowledged) {
    Link* link = Find(deviceID);
    auto* service = link ? link->services[characteristic.Service] : nullptr;
    auto target = service ? service->characteristic(ToUuid(ToText(characteristic.Id))) : QLowEnergyCharacteristic();
    if (!target.isValid()) {
        log.Warn(deviceID, " does not have the characteristic ", ToText(characteristic.Id));
        return listener->OnWritten(deviceID, false);
    }

    // If the characteristic does not support the requested kind of write, uses the other kind.
    auto properties = target.properties();
    if (!(properties & QLowEnergyCharacteristic::Write))
        acknowledged = false;
    else if (!(properties & QLowEnergyCharacteristic::WriteNoResponse))
        acknowledged = true;

    link->isWriting = true;
    int number = ++link->writeCount;
    service->writeCharacteristic(target, QByteArray(reinterpret_cast<const char*>(data.data()), qsizetype(data.size())),
                                 acknowledged ? QLowEnergyService::WriteWithResponse
                                              : QLowEnergyService::WriteWithoutResponse);
    if (acknowledged)
        return;
    // For unacknowledged writes, Qt only reports errors. So the write counts as done when BlueZ has processed it. If a
    // newer write has begun by then, nothing is reported, because the result would be taken for that of the newer
    // write.
    auto* controller = link->controller.get();
    BlueZ::AfterEarlierCalls(*controller, [=, this] {
        Link* current = Find(deviceID, controller);
        if (current && current->writeCount == number)
            ReportWritten(deviceID, *current, true);
    });
}

void BluetoothRadio::ReportWritten(const std::string& deviceID, Link& link, bool success) {
    if (std::exchange(link.isWriting, false))
        listener->OnWritten(deviceID, success);
}

void BluetoothRadio::RequestMtu(const std::string& deviceID, int) {
    // Only reports the packet size (MTU), because the system has already negotiated the largest possible one.
    if (Link* link = Find(deviceID))
        listener->OnMtuChanged(deviceID, link->controller->mtu());
}

} // namespace

bool HasBluetooth() {
    // Checks first whether BlueZ is running. Otherwise Qt would try to start it, and could block for half a minute.
    return BlueZ::IsRunning() && !QBluetoothLocalDevice::allDevices().isEmpty();
}

std::unique_ptr<Ble::IRadio> MakeBluetoothRadio() {
    return std::make_unique<BluetoothRadio>();
}

} // namespace Platform
