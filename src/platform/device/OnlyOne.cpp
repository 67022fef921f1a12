#include "OnlyOne.h"

#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QThread>

#include <cerrno>
#include <stdexcept>
#include <sys/file.h>

namespace Platform {

static constexpr int patience = 3000; // how many ms to wait until the other instance responds, or has closed

// A Wayland desktop gives each program that the user starts a token, without which no window comes to the front. A
// second instance therefore sends its token to the open one. Qt reads it from this environment variable.
static constexpr char activationToken[] = "XDG_ACTIVATION_TOKEN";

OnlyOne::OnlyOne(const std::filesystem::path& data)
    : lock(QString::fromStdString((data / "app.lock").string())),
      door(QString::fromStdString((data / "open.door").string())) {
    // If the lock file cannot be opened (on a read-only disk, for example), several instances may run.
    if (lock.open(QFile::ReadWrite) && !TryLock() && (ShowOther() || !WaitForLock()))
        throw std::runtime_error("it is already open.");
}

// Returns false if another instance holds the lock. Uses `flock`, because the system releases such a lock even if the
// app is killed. A lock that remained would block the next start.
bool OnlyOne::TryLock() const {
    return flock(lock.handle(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

bool OnlyOne::WaitForLock() const {
    for (QDeadlineTimer end(patience); !TryLock(); QThread::msleep(50))
        if (end.hasExpired())
            return false;
    return true;
}

bool OnlyOne::ShowOther() const {
    QLocalSocket socket;
    socket.connectToServer(door);
    if (!socket.waitForConnected(patience))
        return false;
    socket.write(qgetenv(activationToken));
    socket.flush();
    return socket.waitForReadyRead(patience);
}

void OnlyOne::Show(QWindow& window) {
    QLocalServer::removeServer(door); // a killed instance leaves its socket behind
    server.listen(door);
    QObject::connect(&server, &QLocalServer::newConnection, &window, [this, &window] {
        QLocalSocket* other = server.nextPendingConnection();
        QObject::connect(other, &QLocalSocket::readyRead, [other] { qputenv(activationToken, other->readAll()); });
        other->write("shown");
        // Some window managers refuse to raise a window whose last event is too old. Setting the title causes a new
        // event. The timer raises the window later, when this event has arrived.
        window.setTitle(window.title());
        focusRequestsLeft = 10;
        focusTimer.start(500);
    });
    // Requests the focus several times, because the system refuses it until the event for the title has arrived.
    QObject::connect(&focusTimer, &QTimer::timeout, &window, [this, &window] {
        window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
        window.raise();
        window.requestActivate();
        if (window.isActive() || --focusRequestsLeft == 0)
            focusTimer.stop();
    });
    // Stops the requests when the window has the focus. Otherwise the user could not switch to another window.
    QObject::connect(&window, &QWindow::activeChanged, &focusTimer, [this, &window] {
        if (window.isActive())
            focusTimer.stop();
    });
}

} // namespace Platform
