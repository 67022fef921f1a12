#pragma once

#include <QDBusConnection>
#include <QDBusMessage>

// Calls to StandIn.cpp.
inline QVariant Call(const QString& path, const QString& interface, const QString& method,
                     const QVariantList& arguments = {}, QDBusConnection bus = QDBusConnection::systemBus()) {
    auto call = QDBusMessage::createMethodCall("org.bluez", path, interface, method);
    call.setArguments(arguments);
    return bus.call(call).arguments().value(0);
}

// What a child would do.
inline void Do(const QString& deed, const QVariantList& arguments = {}) {
    Call("/hands", "kinetra.Hands", deed, arguments);
}
