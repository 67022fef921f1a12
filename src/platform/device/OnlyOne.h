#pragma once

#include <QFile>
#include <QLocalServer>
#include <QTimer>
#include <QWindow>

#include <filesystem>

namespace Platform {

// Two apps would write over each other's work: a second start shows the window of the first, and throws.
class OnlyOne {
public:
    explicit OnlyOne(const std::filesystem::path& data);

    // From now on a second start finds it.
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
