/*
 * Keeps all offered objects in one map, from path to interface to property, and turns each edit of
 * that map into a D-Bus signal. `Add`, `Remove` and `Change` store first and broadcast afterwards,
 * so a program that reads a property after a signal gets the new value. Incoming calls reach
 * `handleMessage`, which answers reads from the map and passes the rest to `onCall`.
 */
#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusVirtualObject>

#include <functional>

// Offers objects on the system's D-Bus, with the standard interfaces `ObjectManager` and `Properties`, which report
// every change. All other calls go to `onCall`.
class Objects : public QDBusVirtualObject {
public:
    using Interfaces = QMap<QString, QVariantMap>;

    // Must be set before the event loop delivers calls. Its target has to send the reply itself
    // with `Answer` or `Refuse`, at once or later, because `handleMessage` tells Qt that the call
    // is handled.
    std::function<void(const QDBusMessage&)> onCall;

    Objects() {
        qDBusRegisterMetaType<Interfaces>();
        qDBusRegisterMetaType<QMap<QDBusObjectPath, Interfaces>>();
        bus.registerVirtualObject("/", this, QDBusConnection::SubPath);
    }

    void Add(const QString& path, const Interfaces& interfaces) {
        objects[QDBusObjectPath(path)] = interfaces;
        Signal("/", manager, "InterfacesAdded",
               {QVariant::fromValue(QDBusObjectPath(path)), QVariant::fromValue(interfaces)});
    }
    // Removes the object and all objects below it.
    void Remove(const QString& path) {
        // The added slashes keep siblings apart: removing /a/b also takes /a/b/c, but not /a/bc.
        // `keys` returns a list of its own, so `take` can shrink the map during the loop.
        for (auto& each : objects.keys())
            if ((each.path() + "/").startsWith(path + "/"))
                Signal("/", manager, "InterfacesRemoved",
                       {QVariant::fromValue(each), QStringList(objects.take(each).keys())});
    }
    bool Has(const QString& path) const { return objects.contains(QDBusObjectPath(path)); }

    QVariant Get(const QString& path, const QString& interface, const QString& property) const {
        return objects[QDBusObjectPath(path)][interface][property];
    }
    // The object has to exist, since `operator[]` would create a missing one without reporting
    // `InterfacesAdded`. The signal goes out even if a value stays the same, so equal values in a
    // row are reported one by one.
    void Change(const QString& path, const QString& interface, const QVariantMap& news, const QStringList& gone = {}) {
        auto& known = objects[QDBusObjectPath(path)][interface];
        known.insert(news);
        for (auto& property : gone)
            known.remove(property);
        Signal(path, properties, "PropertiesChanged", {interface, news, gone});
    }

    void Answer(const QDBusMessage& call, const QVariantList& values = {}) { bus.send(call.createReply(values)); }
    void Refuse(const QDBusMessage& call, const QString& error) { bus.send(call.createErrorReply(error, error)); }

private:
    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection&) override {
        auto arguments = call.arguments();
        if (call.interface() == manager) {
            Answer(call, {QVariant::fromValue(objects)});
        } else if (call.interface() == properties && call.member() == "Get") {
            auto value = Get(call.path(), arguments[0].toString(), arguments[1].toString());
            if (value.isValid())
                Answer(call, {QVariant::fromValue(QDBusVariant(value))});
            else
                Refuse(call, QDBusError::errorString(QDBusError::UnknownProperty));
        } else {
            onCall(call);
        }
        return true;
    }
    void Signal(const QString& path, const QString& interface, const QString& name, const QVariantList& arguments) {
        auto signal = QDBusMessage::createSignal(path, interface, name);
        signal.setArguments(arguments);
        bus.send(signal);
    }

    const QString manager = "org.freedesktop.DBus.ObjectManager", properties = "org.freedesktop.DBus.Properties";
    QDBusConnection bus = QDBusConnection::systemBus();
    QMap<QDBusObjectPath, Interfaces> objects;
};
