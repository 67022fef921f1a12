#pragma once

#include <QDBusConnection>
#include <QDBusMessage>

// Calls a method of the stand-in for BlueZ (StandIn.cpp) and returns its first result.
inline QVariant Call(const QString& path, const QString& interface, const QString& method,
                     const QVariantList& arguments = {}, QDBusConnection bus = QDBusConnection::systemBus()) {
    auto call = QDBusMessage::createMethodCall("org.bluez", path, interface, method);
    call.setArguments(arguments);
    return bus.call(call).arguments().value(0);
}

// Changes something about the simulated hubs or the Bluetooth adapter. `deed` is the name of the change. For example,
// "SwitchOff" switches the adapter off. `BlueZ::Do` in StandIn.cpp handles all names.
inline void Do(const QString& deed, const QVariantList& arguments = {}) {
    Call("/hands", "kinetra.Hands", deed, arguments);
}
