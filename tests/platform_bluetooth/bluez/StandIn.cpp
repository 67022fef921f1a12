/*
 * Runs a D-Bus service in a single thread, where timers stand for the delays of radio traffic.
 * Calls arrive in `Handle`, which passes them to the adapter, a hub or one of its characteristics,
 * and many are answered only later by a timer. Writes wait in a queue per hub until `PassPackets`
 * delivers them, and the same timer publishes what the hub sends. A connection goes through
 * `Connect`, `Try` and `FindServices`, and it always ends in `EndLink`, which settles the calls
 * that are still waiting. What programs can see is stored in `objects`, while `Device` holds the
 * state behind it.
 */
#include "Objects.h"
#include "devicesdk/protocol/BootModeGuard.h"
#include "hubsim/SimulatedHub.h"

#include <QCoreApplication>
#include <QDBusArgument>
#include <QDBusServiceWatcher>
#include <QElapsedTimer>
#include <QTimer>

#include <deque>
#include <iostream>
#include <set>

// Replaces BlueZ, Linux's Bluetooth service, and offers simulated hubs (see with-bluez.sh). Unlike SimulatedRadio, this
// program behaves like BlueZ 5.66: it delays most responses, refuses some requests while another one is running, and
// remembers what it has learned about a hub.
//
// The methods of the object /hands control the hubs and the Bluetooth adapter. For example, this breaks a connection:
//     dbus-send --system --print-reply --dest=org.bluez /hands kinetra.Hands.DropLink string:02:00:00:00:00:01

using ManufacturerData = QMap<quint16, QDBusVariant>;

namespace {

const QString busName = "org.bluez", adapter = "/org/bluez/hci0", adapterInterface = "org.bluez.Adapter1",
              deviceInterface = "org.bluez.Device1", serviceInterface = "org.bluez.GattService1",
              characteristicInterface = "org.bluez.GattCharacteristic1",
              descriptorInterface = "org.bluez.GattDescriptor1", failed = "org.bluez.Error.Failed",
              inProgress = "org.bluez.Error.InProgress", notReady = "org.bluez.Error.NotReady";
constexpr quint16 testCompany = 0xFFFF;

// Durations and intervals of the simulated Bluetooth, in milliseconds.
constexpr int scanOrderTime = 20, advertisingInterval = 250, connectionTime = 200, attemptTime = 40000,
              discoveryTime = 200, connectionInterval = 30, disconnectionTime = 500, restartTime = 300;
// Limits the writes for each hub per connection interval. Ten queued writes therefore need three
// intervals, which is about 90 ms.
constexpr int packetsPerInterval = 4;

QString Text(const Ble::Guid& guid) {
    return QString::fromStdString(ToText(guid));
}

QString StandardUuid(const char* number) {
    return QString("0000%1-0000-1000-8000-00805f9b34fb").arg(number);
}

QByteArray ToByteArray(const auto& bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), qsizetype(bytes.size())};
}

// A write that waits in `Device::writes` for its turn. `request` stays empty for commands, because
// those are answered as soon as they are queued.
struct Write {
    Ble::Characteristic characteristic;
    QByteArray data;
    std::optional<QDBusMessage> request; // answered when the hub has received the data
};

// Timers hold references to a `Device`, so it must keep its address for as long as the program
// runs. The path comes from the address: 02:00:00:00:00:01 becomes
// /org/bluez/hci0/dev_02_00_00_00_00_01.
struct Device {
    Device(const QString& id, const HubSim::HubModel& model)
        : hub(id.toStdString(), model), path(adapter + "/dev_" + QString(id).replace(':', '_')) {}

    HubSim::SimulatedHub hub;
    const QString path;

    enum { Alone, Connecting, Connected } link = Alone;
    int links = 0;            // counts the changes of `link`, so that `After` can drop outdated actions
    bool isListening = false; // whether the hub was told to send its messages
    // The `Connect` call that still needs an answer. It is set exactly while `link` is
    // `Connecting`: `Try` answers it on success, and `EndLink` refuses it.
    std::optional<QDBusMessage> connection;
    // All `Disconnect` calls that wait for the end of the connection. While this list has entries,
    // `Use` refuses new writes and subscriptions.
    QList<QDBusMessage> disconnections;
    std::deque<Write> writes;

    // BlueZ keeps the characteristics and subscriptions after the connection has ended.
    std::map<QString, Ble::Characteristic> characteristics;
    std::set<std::pair<QString, QString>> subscriptions; // which program has subscribed to which characteristic
};

class BlueZ : public QObject {
public:
    BlueZ() {
        qDBusRegisterMetaType<ManufacturerData>();
        clock.start();
        // The index becomes the last digit of the address, so the first hub is 02:00:00:00:00:00
        // and the second ends in 01. The pattern has room for one digit, which is enough for ten
        // models.
        for (auto& model : HubSim::HubModels())
            devices.emplace_back(QString("02:00:00:00:00:0%1").arg(devices.size()), model);
        objects.onCall = [this](auto& call) { Handle(call); };
        // A program that leaves the bus, for example after a crash, cannot call `StopNotify` any
        // more, so its subscriptions end here.
        connect(&programs, &QDBusServiceWatcher::serviceUnregistered, this, [this](auto& program) {
            for (auto& device : devices)
                for (auto& [path, characteristic] : device.characteristics)
                    Unsubscribe(device, path, program);
        });
        InsertAdapter();
        Every(advertisingInterval, [this] { Advertise(); });
        Every(connectionInterval, [this] { PassPackets(); });
    }

private:
    void Every(int milliseconds, const std::function<void()>& action) {
        auto timer = new QTimer(this);
        connect(timer, &QTimer::timeout, this, action);
        timer->setTimerType(Qt::PreciseTimer);
        timer->start(milliseconds);
    }
    // Runs the action later, unless the connection has changed by then.
    void After(int milliseconds, Device& device, const std::function<void()>& action) {
        // The count is copied now and compared later. If it is 3 here and `EndLink` raises it to 4
        // before the timer fires, the action is dropped. The caller has returned by then, so an
        // action may refer to the device and to `this`, but must copy local values.
        QTimer::singleShot(milliseconds, Qt::PreciseTimer, this, [=, &device, links = device.links] {
            if (device.links == links)
                action();
        });
    }

    void InsertAdapter() {
        objects.Add(
            adapter,
            {{adapterInterface,
              {{"Address", "02:FF:00:00:00:00"}, {"Powered", true}, {"Discoverable", false}, {"Discovering", false}}}});
    }
    // Switching off first ends the connections and lets a waiting scan request fail. Removing the
    // adapter's object would also remove the hubs below it, but `Forget` is needed to clear the
    // characteristics and subscriptions in `Device` as well.
    void RemoveAdapter() {
        SetPower(false);
        for (auto& device : devices)
            Forget(device);
        objects.Remove(adapter);
    }
    // Simulates that BlueZ is killed and started again. A killed service reports nothing, so the stand-in leaves the
    // bus before it removes the adapter.
    void Restart() {
        auto bus = QDBusConnection::systemBus();
        bus.unregisterService(busName);
        RemoveAdapter();
        // The adapter is back before the name is registered, so programs that react to the name
        // find it at once. The lambda is `mutable` because it changes its own copy of `bus`.
        QTimer::singleShot(restartTime, this, [=, this]() mutable {
            InsertAdapter();
            bus.registerService(busName);
        });
    }
    // The published property is the only place where this state is stored. Without an adapter,
    // `Get` returns an invalid value, which counts as false, so advertising stops too.
    bool Is(const QString& property) const { return objects.Get(adapter, adapterInterface, property).toBool(); }
    // Ends all connections in both directions, even if the power was already as requested. The
    // hubs report their changes before the adapter does.
    void SetPower(bool on) {
        for (auto& device : devices)
            EndLink(device);
        ForgetSignals();
        ++switchCount;
        objects.Change(adapter, adapterInterface, {{"Powered", on}, {"Discovering", false}});
    }
    void OrderScan(const QDBusMessage& call, bool on) {
        // Refuses a second request while one waits, and also a request for the present state, such
        // as `StopDiscovery` without a running scan.
        if (isScanOrdered || on == Is("Discovering"))
            return objects.Refuse(call, inProgress);
        isScanOrdered = true;
        // The lambda remembers the switch count, so a request that was made before the power
        // changed fails even if the adapter is on again by now. On success, the answer goes out
        // before the changed property.
        QTimer::singleShot(scanOrderTime, this, [=, this, count = switchCount] {
            isScanOrdered = false;
            if (switchCount != count)
                return objects.Refuse(call, failed);
            objects.Answer(call);
            objects.Change(adapter, adapterInterface, {{"Discovering", on}});
            if (!on)
                ForgetSignals();
        });
    }
    // Withdraws the signal strength, but keeps the hubs' objects. Hubs that were never heard are
    // skipped, because `Change` would create objects for them.
    void ForgetSignals() {
        for (auto& device : devices)
            if (objects.Has(device.path))
                objects.Change(device.path, deviceInterface, {}, {"RSSI"});
    }

    // A hub is still heard while a connection to it is being attempted, and falls silent once
    // connected. Known characteristics show `Report` that there was an earlier connection.
    void Advertise() {
        for (auto& device : devices)
            if (Is("Discovering") && device.link != Device::Connected && device.hub.IsOn())
                Report(device.path, device.hub.Advertise(), !device.characteristics.empty());
    }
    void Report(const QString& path, const Ble::Advertisement& heard, bool wasConnected) {
        // The advertisement must contain manufacturer data, a name and at least one service, as
        // they are used unchecked. The casts matter: `short` and `quint16` determine the D-Bus
        // types that receivers have to decode.
        ManufacturerData data{{testCompany, QDBusVariant(ToByteArray(*heard.ManufacturerData))}};
        QVariantMap news{{"RSSI", QVariant::fromValue(short(heard.Rssi))},
                         {"ManufacturerData", QVariant::fromValue(data)}};
        auto service = Text(heard.Services.front());
        if (!objects.Has(path)) {
            // The name only comes with the second packet. Until then, BlueZ names the hub after its address.
            auto address = QString::fromStdString(heard.DeviceID);
            news.insert({{"Address", address},
                         {"Alias", QString(address).replace(':', '-')},
                         {"Adapter", QVariant::fromValue(QDBusObjectPath(adapter))},
                         {"Connected", false},
                         {"ServicesResolved", false},
                         {"UUIDs", QStringList(service)}});
            return objects.Add(path, {{deviceInterface, news}});
        }
        news["Alias"] = QString::fromStdString(*heard.Name);
        // Once BlueZ has found the services in a connection, it ignores the advertised ones.
        if (auto known = objects.Get(path, deviceInterface, "UUIDs").toStringList();
            !wasConnected && !known.contains(service))
            news["UUIDs"] = known << service;
        objects.Change(path, deviceInterface, news);
    }

    void Connect(Device& device, const QDBusMessage& call) {
        if (device.link == Device::Connected)
            return objects.Answer(call);
        if (device.link == Device::Connecting)
            return objects.Refuse(call, failed);
        device.link = Device::Connecting;
        device.connection = call;
        // Must come before `After`, which copies the count. When `Try` succeeds, it raises the
        // count again, and this cancels the time limit.
        ++device.links;
        After(attemptTime, device, [&] { EndLink(device); });
        Try(device);
    }
    // Checks every 200 ms whether the hub is on, and schedules itself again if not. With the limit
    // of 40 s from `Connect`, that makes about 200 checks. A hub that is switched on in the
    // meantime is found at the next check.
    void Try(Device& device) {
        After(connectionTime, device, [&] {
            if (!device.hub.IsOn())
                return Try(device);
            device.link = Device::Connected;
            ++device.links;
            // `std::exchange` empties `connection`, so that `EndLink` does not answer the same
            // call a second time.
            objects.Answer(*std::exchange(device.connection, {}));
            objects.Change(device.path, deviceInterface, {{"Connected", true}});
            // BlueZ renews old subscriptions at once, even if no program listens yet.
            if (!device.subscriptions.empty())
                Listen(device);
            // This delay starts after the count was raised, so it belongs to the new connection.
            // If the connection ends within these 200 ms, the services are never reported as
            // resolved.
            After(discoveryTime, device, [&] {
                FindServices(device);
                objects.Change(device.path, deviceInterface, {{"ServicesResolved", true}});
            });
        });
    }
    // Tells the simulated hub to send its messages. It begins with what is attached to its ports.
    void Listen(Device& device) {
        // Acts once per connection, whichever subscription comes first, until `EndLink` resets the
        // flag.
        if (!std::exchange(device.isListening, true))
            device.hub.Connect();
    }
    void FindServices(Device& device) {
        std::map<QString, Ble::Characteristic> found;
        std::map<QString, Objects::Interfaces> made;
        // These two standard services only appear in the list of UUIDs. No objects are made for
        // them.
        QStringList services{StandardUuid("1800"), StandardUuid("1801")};
        int handle = 0;
        // Numbers the objects in hexadecimal, beginning with /service0001, /char0002 and
        // /desc0003. Characteristics that the hub lacks use up numbers too, so the paths of the
        // others do not depend on them.
        auto next = [&](const char* kind) { return QString("/%1%2").arg(kind).arg(++handle, 4, 16, QChar('0')); };
        for (auto& service : Ble::GattService::AllServices()) {
            auto id = *Ble::Guid::Parse(service.Uuid);
            auto path = device.path + next("service");
            for (auto& each : service.Characteristics) {
                Ble::Characteristic characteristic{id, *Ble::Guid::Parse(each.Uuid)};
                auto characteristicPath = path + next("char"), descriptorPath = characteristicPath + next("desc");
                if (!device.hub.Has(characteristic))
                    continue;
                found[characteristicPath] = characteristic;
                made[path] = {{serviceInterface, {{"UUID", Text(id)}, {"Primary", true}}}};
                made[characteristicPath] = {{characteristicInterface,
                                             {{"UUID", Text(characteristic.Id)},
                                              {"Flags", QStringList{"write", "write-without-response", "notify"}}}}};
                made[descriptorPath] = {{descriptorInterface, {{"UUID", StandardUuid("2902")}}}};
            }
            if (made.contains(path))
                services << Text(id);
        }
        // If the hub offers the same as last time, its objects and subscriptions stay. Otherwise
        // all subscriptions are lost, even those to characteristics that still exist.
        if (found == device.characteristics)
            return;
        ForgetServices(device);
        device.characteristics = found;
        // The map is sorted, and a path sorts before its extensions, so a service is added before
        // its characteristics, and these before their descriptors.
        for (auto& [path, interfaces] : made)
            objects.Add(path, interfaces);
        objects.Change(device.path, deviceInterface, {{"UUIDs", services}});
    }
    // Without a connection, this ends at once, and a waiting `Connect` fails. With one, the first
    // call starts the delay of 500 ms, and further calls join it. `EndLink` answers them together,
    // also if the connection breaks earlier.
    void Disconnect(Device& device, const QDBusMessage& call) {
        device.disconnections << call;
        if (device.link != Device::Connected)
            EndLink(device);
        else if (device.disconnections.size() == 1)
            After(disconnectionTime, device, [&] { EndLink(device); });
    }
    // Can be called in every state; for a hub that is alone, it only raises the count and answers
    // `Disconnect` calls. Raising the count cancels all actions that `After` has planned. Queued
    // commands are lost silently, since they were answered before, while queued requests are
    // refused. `Disconnect` calls get their answer before `Connected` becomes false.
    void EndLink(Device& device) {
        bool wasConnected = std::exchange(device.link, Device::Alone) == Device::Connected;
        ++device.links;
        if (device.connection)
            objects.Refuse(*std::exchange(device.connection, {}), failed);
        for (auto& write : std::exchange(device.writes, {}))
            if (write.request)
                objects.Refuse(*write.request, failed);
        if (wasConnected) {
            device.hub.Disconnect();
            device.isListening = false;
            objects.Change(device.path, deviceInterface, {{"ServicesResolved", false}});
        }
        for (auto& call : std::exchange(device.disconnections, {}))
            objects.Answer(call);
        if (wasConnected)
            objects.Change(device.path, deviceInterface, {{"Connected", false}});
    }
    void ForgetServices(Device& device) {
        // Cuts the last part of the path, so .../service0001/char0002 becomes .../service0001, and
        // the service goes with everything below it. Further characteristics of that service then
        // find nothing left to remove.
        for (auto& [path, characteristic] : std::exchange(device.characteristics, {}))
            objects.Remove(path.section('/', 0, -2));
        device.subscriptions.clear();
    }
    void Forget(Device& device) {
        // Has to come first, because it changes properties of the object that is removed below.
        // During a scan, the hub is soon reported as a new one, named after its address again.
        EndLink(device);
        ForgetServices(device);
        objects.Remove(device.path);
    }

    void PassPackets() {
        for (auto& device : devices) {
            auto& hub = device.hub;
            hub.Update(double(clock.elapsed()) / 1000);
            for (int i = 0; i < packetsPerInterval && !device.writes.empty(); ++i) {
                auto write = device.writes.front();
                device.writes.pop_front();
                hub.Receive(write.characteristic, Ble::Bytes(write.data.begin(), write.data.end()));
                if (write.request)
                    objects.Answer(*write.request);
            }
            // Each packet causes one signal per matching characteristic, however many programs
            // have subscribed. Packets without a subscriber are not reported.
            for (auto& packet : hub.TakePackets())
                for (auto& [path, characteristic] : device.characteristics)
                    if (characteristic == packet.characteristic && IsSubscribed(device, path))
                        objects.Change(path, characteristicInterface, {{"Value", ToByteArray(packet.content)}});
            // The hub only learns of the connection in `Listen`, so its wish to end it does not
            // count before.
            if (device.isListening && !hub.KeepsLink())
                EndLink(device);
        }
    }

    bool IsSubscribed(const Device& device, const QString& path) const {
        return std::ranges::any_of(device.subscriptions, [&](auto& each) { return each.first == path; });
    }
    // `Notifying` stays true while another program is subscribed to the same characteristic. An
    // unknown pair changes nothing and sends no signal.
    void Unsubscribe(Device& device, const QString& path, const QString& program) {
        if (device.subscriptions.erase({path, program}) > 0)
            objects.Change(path, characteristicInterface, {{"Notifying", IsSubscribed(device, path)}});
    }

    void Handle(const QDBusMessage& call) {
        auto method = call.member();
        // Comes before the checks below, so the hands also work while the adapter is off or
        // removed.
        if (call.path() == "/hands") {
            Do(method, call.arguments());
            return objects.Answer(call);
        }
        if (!objects.Has(call.path()))
            return objects.Refuse(call, QDBusError::errorString(QDBusError::UnknownObject));
        if (!Is("Powered"))
            return objects.Refuse(call, notReady);
        if (method == "StartDiscovery" || method == "StopDiscovery")
            return OrderScan(call, method == "StartDiscovery");
        // `RemoveDevice` is called on the adapter and names the hub in its argument, so the loop
        // runs on and the call is answered at the end. Other calls to the adapter are simply
        // confirmed there.
        for (auto& device : devices) {
            if (method == "RemoveDevice" && qvariant_cast<QDBusObjectPath>(call.arguments()[0]).path() == device.path)
                Forget(device);
            if (!call.path().startsWith(device.path))
                continue;
            if (method == "Connect")
                return Connect(device, call);
            if (method == "Disconnect")
                return Disconnect(device, call);
            return Use(device, device.characteristics[call.path()], call);
        }
        objects.Answer(call);
    }
    void Use(Device& device, const Ble::Characteristic& characteristic, const QDBusMessage& call) {
        // Allowed without a connection, because subscriptions outlast it.
        if (call.member() == "StopNotify") {
            Unsubscribe(device, call.path(), call.service());
            return objects.Answer(call);
        }
        if (device.link != Device::Connected || !device.disconnections.empty())
            return objects.Refuse(call, failed);
        if (call.member() == "StartNotify") {
            programs.addWatchedService(call.service());
            device.subscriptions.insert({call.path(), call.service()});
            objects.Change(call.path(), characteristicInterface, {{"Notifying", true}});
            // Copies `call`, since this function has returned when the timer fires.
            return After(connectionInterval, device, [=, &device, this] {
                Listen(device);
                objects.Answer(call);
            });
        }
        // Only the next write fails, whichever hub it is meant for, because the flag is cleared
        // here.
        if (std::exchange(refusesWrite, false))
            return objects.Refuse(call, failed);
        bool isCommand = qdbus_cast<QVariantMap>(call.arguments()[1])["type"] == "command";
        device.writes.push_back({characteristic, call.arguments()[0].toByteArray(), {}});
        if (isCommand)
            objects.Answer(call);
        else
            device.writes.back().request = call;
    }

    void Do(const QString& deed, const QVariantList& arguments) {
        static const std::map<QString, void (*)(HubSim::SimulatedHub&)> deeds{
            {"DropLink", [](auto& hub) { hub.DropLink(); }},
            {"PressButton", [](auto& hub) { hub.PressButton(true); }},
            {"ReleaseButton", [](auto& hub) { hub.PressButton(false); }},
            {"TurnOff", [](auto& hub) { hub.SwitchOff(); }},
            {"StartBootloader", [](auto& hub) {
                 // Goes straight to the hub, so it needs neither a connection nor the queue of
                 // writes.
                 Voxa::MessageFirmwareBootMode order{.rawInputValues = Voxa::BootModeGuard()};
                 hub.Receive(hub.Characteristic(), Voxa::UnparseMessage(order));
             }}};
        if (deed == "InsertAdapter")
            InsertAdapter();
        else if (deed == "RemoveAdapter")
            RemoveAdapter();
        else if (deed == "SwitchOn" || deed == "SwitchOff")
            SetPower(deed == "SwitchOn");
        else if (deed == "Restart")
            Restart();
        else if (deed == "RefuseWrite")
            refusesWrite = true;
        // Deeds for a hub have its address as their first argument. Deeds for the adapter must
        // come without one, because for a matching hub, `at` throws if the name is not in the
        // table.
        for (auto& device : devices)
            if (arguments.isEmpty() || device.hub.ID() != arguments[0].toString().toStdString())
                continue;
            else if (deed == "Pair")
                objects.Change(device.path, deviceInterface, {{"Paired", true}});
            else
                deeds.at(deed)(device.hub);
    }

    Objects objects;
    QElapsedTimer clock;
    // A deque, because adding to its end leaves references to its elements valid. No hub is ever
    // erased.
    std::deque<Device> devices;
    QDBusServiceWatcher programs{{}, QDBusConnection::systemBus(), QDBusServiceWatcher::WatchForUnregistration};
    bool isScanOrdered = false, refusesWrite = false;
    int switchCount = 0; // counts the calls of `SetPower`; a scan request fails if one comes before its answer
};

} // namespace

int main(int argumentCount, char** arguments) {
    QCoreApplication application(argumentCount, arguments);
    // The objects are in place before the name is registered, so the first program that finds the
    // service also finds the adapter.
    BlueZ bluez;
    if (!QDBusConnection::systemBus().registerService(busName))
        return 1;
    // `std::endl` flushes the line at once, so a script that reads it through a pipe can wait for
    // it.
    std::cout << "ready" << std::endl;
    return QCoreApplication::exec();
}
