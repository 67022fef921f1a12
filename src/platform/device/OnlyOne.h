#pragma once

#include <QFile>
#include <QLocalServer>
#include <QTimer>
#include <QWindow>

#include <filesystem>

namespace Platform {

// Ensures that only one instance of the app runs, because two would overwrite each other's files. If the app is already
// open, the constructor shows its window and throws.
class OnlyOne {
public:
    explicit OnlyOne(const std::filesystem::path& data);

    // Lets later instances bring this window to the front.
    void Show(QWindow& window);

private:
    bool TryLock() const;
    bool WaitForLock() const;
    bool ShowOther() const;

    QFile lock;
    QString door;
    QLocalServer server;
    QTimer focusTimer;
    int focusRequestsLeft = 0;
};

} // namespace Platform
