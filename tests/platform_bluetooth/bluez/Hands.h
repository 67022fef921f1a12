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

// Does something to the simulated hubs or the adapter, as a user would: see `Do` in StandIn.cpp.
inline void Do(const QString& deed, const QVariantList& arguments = {}) {
    Call("/hands", "kinetra.Hands", deed, arguments);
}
