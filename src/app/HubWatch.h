#pragma once

#include "blebridge/IBleBridge.h"

#include <memory>
#include <string>
#include <vector>

namespace Kinetra {

// Until hubs have screens of their own: looks for them, keeps a connection to one, and lets the log tell all about it.
class HubWatch : public Engine::Trackable {
public:
    explicit HubWatch(std::shared_ptr<Ble::IBleBridge> newBridge);

private:
    void Meet(const std::shared_ptr<Ble::IBleDevice>& device);
    void Follow(Ble::IBleDevice& device);
    void Greet(Ble::IBleDevice& device);
    void ConnectToSomebody();

    std::shared_ptr<Ble::IBleBridge> bridge;
};

} // namespace Kinetra
