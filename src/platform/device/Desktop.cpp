/*
 * Connects the engine's clipboard and system services to Qt and Linux. `KeepScreenOn` stores the
 * wish in `keepsScreenOn`, and each change of the application's state hands that wish to `Inhibit`
 * again, so the screen saver is blocked only while the app is in front.
 */
#include "Desktop.h"

#include "engine/core/Guard.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QUrl>
#ifdef QT_DBUS_LIB
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>
#endif

#include <cstdio>
#include <unistd.h>

namespace Platform {

std::string SystemClipboard::GetText() const {
    return QGuiApplication::clipboard()->text().toStdString();
}

void SystemClipboard::SetText(std::string text) {
    QGuiApplication::clipboard()->setText(QString::fromStdString(text));
}

void Desktop::OpenLink(const std::string& address) {
    QUrl url(QString::fromStdString(address), QUrl::StrictMode);
    QString scheme = url.scheme();
    // Opens only web and mail links. Other links could open or run a local file.
    if ((scheme != "https" && scheme != "http" && scheme != "mailto") || !QDesktopServices::openUrl(url))
        Engine::Report(Engine::MessageKind::Warning, "The link \"" + address + "\" cannot be opened.");
}

void Desktop::Quit(int exitCode) {
    QCoreApplication::exit(exitCode);
}

// The application object must exist before this one, because the constructor connects to it.
// `listener` ends the connection when this object is destroyed, so the lambda does not run with a
// dangling `this`.
Desktop::Desktop() {
    QObject::connect(qGuiApp, &QGuiApplication::applicationStateChanged, &listener, [this] { Inhibit(keepsScreenOn); });
}

void Desktop::KeepScreenOn(bool on) {
    keepsScreenOn = on;
    Inhibit(on);
}

#ifdef QT_DBUS_LIB
void Desktop::Inhibit(bool on) {
    static std::optional<QDBusPendingReply<uint>> inhibition; // the current request to block the screen saver
    on = on && QGuiApplication::applicationState() == Qt::ApplicationActive;
    // `inhibition` has a value exactly while a request is in force, so a repeated call sends
    // nothing.
    if (on == inhibition.has_value())
        return;
    auto call = QDBusMessage::createMethodCall("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                               "org.freedesktop.ScreenSaver", on ? "Inhibit" : "UnInhibit");
    auto bus = QDBusConnection::sessionBus();
    if (on) {
        call << QCoreApplication::applicationName() << "The screen stays on while playing.";
        inhibition = bus.asyncCall(call);
        return;
    }
    // The service needs the number from its reply to end the request, and `value` waits if that
    // reply is still on its way. A failed request has no number and is only forgotten.
    if (!inhibition->isError()) {
        call << inhibition->value();
        bus.send(call);
    }
    inhibition.reset();
}
#else
void Desktop::Inhibit(bool) {}
#endif

std::int64_t Desktop::MemoryInUse() const {
    long pages = 0;
    if (auto status = std::fopen("/proc/self/statm", "r")) {
        // Skips the total size and reads the resident pages: 5000 pages of 4096 bytes give
        // 20,480,000. The result is 0 if the file cannot be read.
        if (std::fscanf(status, "%*d %ld", &pages) != 1)
            pages = 0;
        std::fclose(status);
    }
    return pages * sysconf(_SC_PAGESIZE);
}

} // namespace Platform
