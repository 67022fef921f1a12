#pragma once

#include <QStringList>

#include <functional>
#include <string>

class QObject;

// Calls BlueZ, Linux's Bluetooth service, directly for what Qt does not offer. Callbacks run later from the main loop,
// or never if `context` is destroyed first.
namespace Platform::BlueZ {

// What BlueZ remembers about a device. The path is empty if BlueZ does not know the device.
struct Device {
    QString path;
    bool isPaired = false;
    bool isInUse = false; // connected, and a program listens to it
    bool isConnected = false;
    QStringList characteristics{};

    void Disconnect() const;
    // Removes the device and its pairing from BlueZ.
    void Forget() const;
    // Ends this program's subscriptions to notifications of the device. Other programs keep theirs.
    void EndSubscriptions() const;
};
void LookUp(const std::string& deviceID, QObject& context, std::function<void(const Device&)> use);

bool IsRunning();
// Calls back when BlueZ stops, for example during a system update. The adapter and its devices are gone then, but Qt
// does not report this.
void WhenEnded(QObject& context, std::function<void()> action);
// Calls back when BlueZ has processed all earlier calls.
void AfterEarlierCalls(QObject& context, std::function<void()> action);

} // namespace Platform::BlueZ
