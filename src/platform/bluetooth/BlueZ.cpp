#include "BlueZ.h"

#include <QTimer>

#ifdef QT_DBUS_LIB

#include <QDBusConnectionInterface>
#include <QDBusMetaType>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusServiceWatcher>

namespace Platform::BlueZ {

namespace {

const QString service = "org.bluez", deviceInterface = "org.bluez.Device1",
              characteristicInterface = "org.bluez.GattCharacteristic1";

using Objects = QMap<QDBusObjectPath, QMap<QString, QVariantMap>>;

QDBusPendingCall Call(const QString& path, const QString& interface, const QString& method,
                      const QVariantList& arguments = {}) {
    auto call = QDBusMessage::createMethodCall(service, path, interface, method);
    call.setArguments(arguments);
    return QDBusConnection::systemBus().asyncCall(call);
}

// Runs `action` for error replies too, so it must cope with a call that failed.
void WhenAnswered(const QDBusPendingCall& call, QObject& context, std::function<void(const QDBusPendingCall&)> action) {
    auto watcher = new QDBusPendingCallWatcher(call, &context);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished, &context, [=] {
        // Deletion has to wait for the event loop, because the watcher is still emitting its
        // signal and `action` reads from it.
        watcher->deleteLater();
        action(*watcher);
    });
}

Device Find(const std::string& deviceID, const Objects& objects) {
    // For example, "AA:BB:CC:DD:EE:FF" becomes "/dev_AA_BB_CC_DD_EE_FF". The paths of the device's
    // characteristics contain this part too, so one test finds both kinds of object.
    auto name = QString::fromStdString("/dev_" + deviceID).replace(':', '_');
    Device device;
    bool isListenedTo = false;
    for (auto [path, interfaces] : objects.asKeyValueRange()) {
        if (!path.path().contains(name))
            continue;
        if (auto found = interfaces.find(deviceInterface); found != interfaces.end()) {
            device.path = path.path();
            device.isPaired = found->value("Paired").toBool();
            device.isConnected = found->value("Connected").toBool();
        }
        if (auto found = interfaces.find(characteristicInterface); found != interfaces.end()) {
            device.characteristics << path.path();
            isListenedTo |= found->value("Notifying").toBool();
        }
    }
    // Combined only after the loop, because the two facts come from different objects.
    device.isInUse = device.isConnected && isListenedTo;
    return device;
}

} // namespace

void Device::Disconnect() const {
    Call(path, deviceInterface, "Disconnect");
}

void Device::Forget() const {
    // The adapter removes the device, and its path is the device's path without the last part:
    // "/org/bluez/hci0/dev_X" gives "/org/bluez/hci0". The path must not be empty.
    Call(path.section('/', 0, -2), "org.bluez.Adapter1", "RemoveDevice", {QVariant::fromValue(QDBusObjectPath(path))});
}

void Device::EndSubscriptions() const {
    for (auto& characteristic : characteristics)
        Call(characteristic, characteristicInterface, "StopNotify");
}

void LookUp(const std::string& deviceID, QObject& context, std::function<void(const Device&)> use) {
    // Qt can only unpack the nested maps of the reply if their types are registered.
    qDBusRegisterMetaType<QMap<QString, QVariantMap>>();
    qDBusRegisterMetaType<Objects>();
    // If the call fails, `value()` is an empty map, so `use` receives a device with an empty path,
    // as for an unknown one.
    WhenAnswered(Call("/", "org.freedesktop.DBus.ObjectManager", "GetManagedObjects"), context,
                 [=](auto& call) { use(Find(deviceID, QDBusPendingReply<Objects>(call).value())); });
}

bool IsRunning() {
    auto bus = QDBusConnection::systemBus();
    // Unlike the other calls, this one waits for the bus to answer.
    return bus.isConnected() && bus.interface()->isServiceRegistered(service);
}

void WhenEnded(QObject& context, std::function<void()> action) {
    auto watcher = new QDBusServiceWatcher(service, QDBusConnection::systemBus(),
                                           QDBusServiceWatcher::WatchForUnregistration, &context);
    QObject::connect(watcher, &QDBusServiceWatcher::serviceUnregistered, &context, action);
}

void AfterEarlierCalls(QObject& context, std::function<void()> action) {
    // BlueZ handles calls in order. So when it answers this call, which has no effect, all earlier calls are done.
    WhenAnswered(Call("/", "org.freedesktop.DBus.Introspectable", "Introspect"), context, [=](auto&) { action(); });
}

} // namespace Platform::BlueZ

#else

// These functions replace the ones above on systems without BlueZ. They report every device as known and paired, so
// that the radio does not try to remove it.
namespace Platform::BlueZ {

void Device::Disconnect() const {}
void Device::Forget() const {}
void Device::EndSubscriptions() const {}

void LookUp(const std::string& deviceID, QObject& context, std::function<void(const Device&)> use) {
    // Goes through the event loop, so `use` never runs before `LookUp` has returned.
    AfterEarlierCalls(context, [=] { use({.path = QString::fromStdString(deviceID), .isPaired = true}); });
}

bool IsRunning() {
    // Leaves the decision in `HasBluetooth` to Qt's list of adapters.
    return true;
}

void WhenEnded(QObject&, std::function<void()>) {}

void AfterEarlierCalls(QObject& context, std::function<void()> action) {
    QTimer::singleShot(0, &context, action);
}

} // namespace Platform::BlueZ

#endif
