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

// Controls the simulated hubs and the Bluetooth adapter. For example, "SwitchOff" switches the adapter off. `Do` in
// StandIn.cpp implements all deeds.
inline void Do(const QString& deed, const QVariantList& arguments = {}) {
    Call("/hands", "kinetra.Hands", deed, arguments);
}
