#include "OnlyOne.h"

#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QThread>

#include <cerrno>
#include <stdexcept>
#include <sys/file.h>

namespace Platform {

static constexpr int patience = 3000; // the other one may be closing, and gives no answer then

OnlyOne::OnlyOne(const std::filesystem::path& data)
    : lock(QString::fromStdString((data / "app.lock").string())),
      door(QString::fromStdString((data / "open.door").string())) {
    // Where nothing can be written, several may be open.
    if (lock.open(QFile::ReadWrite) && !TryLock() && (ShowOther() || !WaitForLock()))
        throw std::runtime_error("it is already open.");
}

// The system's lock ends with the app, however that ends. A file that names its owner would shut out the next start
// after a kill: in a sandbox that has the same number, and on another device nobody can ask for the owner.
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
    return socket.waitForReadyRead(patience);
}

void OnlyOne::Show(QWindow& window) {
    QLocalServer::removeServer(door); // what a killed one left
    server.listen(door);
    QObject::connect(&server, &QLocalServer::newConnection, &window, [this, &window] {
        server.nextPendingConnection()->write("shown");
        // Some systems let no window to the front by the time of its last event: a title brings a new one.
        window.setTitle(window.title());
        focusRequestsLeft = 10;
        focusTimer.start(500);
    });
    // While frames take long, the event for the title comes late. Until then, the system refuses every request for the
    // focus, so it is repeated.
    QObject::connect(&focusTimer, &QTimer::timeout, &window, [this, &window] {
        window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
        window.raise();
        window.requestActivate();
        if (window.isActive() || --focusRequestsLeft == 0)
            focusTimer.stop();
    });
    // Once the window has had the focus, the user may switch to another one and must not be pulled back.
    QObject::connect(&window, &QWindow::activeChanged, &focusTimer, [this, &window] {
        if (window.isActive())
            focusTimer.stop();
    });
}

} // namespace Platform
