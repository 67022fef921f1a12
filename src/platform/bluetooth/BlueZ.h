#pragma once

#include <QStringList>

#include <functional>
#include <string>

class QObject;

// Linux' Bluetooth service, where it remembers more than Qt shows. Nobody waits for its answers: they come from the
// main loop, unless the context has gone by then.
namespace Platform::BlueZ {

// A device as the service remembers it; without a path, it does not.
struct Device {
    QString path;
    bool isPaired = false;
    bool isInUse = false; // connected, and a program listens to it
    bool isConnected = false;
    QStringList characteristics{};

    void Disconnect() const;
    // With its pairing.
    void Forget() const;
    // Only what this program has subscribed to.
    void EndSubscriptions() const;
};
void LookUp(const std::string& deviceID, QObject& context, std::function<void(const Device&)> use);

bool IsRunning();
// It does so at each update of the system, without a word about its adapters and devices.
void WhenEnded(QObject& context, std::function<void()> action);
// Once it has carried out what it was told before.
void AfterEarlierCalls(QObject& context, std::function<void()> action);

} // namespace Platform::BlueZ
