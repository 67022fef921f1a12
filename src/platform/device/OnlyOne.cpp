#include "OnlyOne.h"

#include <QLocalSocket>
#include <QTimer>

#include <stdexcept>

namespace Platform {

static constexpr int patience = 3000; // the other one may be closing, and gives no answer then

OnlyOne::OnlyOne(const std::filesystem::path& data)
    : lock(QString::fromStdString((data / "open.lock").string())),
      door(QString::fromStdString((data / "open.door").string())) {
    lock.setStaleLockTime(0);
    if (!lock.tryLock(0) && (ShowOther() || !lock.tryLock(patience)) && lock.error() == QLockFile::LockFailedError)
        throw std::runtime_error("it is already open.");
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
        QTimer::singleShot(500, &window, [&window] {
            window.setWindowStates(window.windowStates() & ~Qt::WindowMinimized);
            window.raise();
            window.requestActivate();
        });
    });
}

} // namespace Platform
