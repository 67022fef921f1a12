#pragma once

#include "connectioncenter/flow/IAccessHandler.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "engine/services/System.h"
#include "foundation/util/ApplicationEventObserver.h"

namespace Connection {

// Knows which permissions the app has, and whether features such as Bluetooth are switched on. Queries them again
// whenever the app is resumed, because the user may have changed them in the system settings.
class AccessHandler final : public IAccessHandler, public Engine::Trackable {
public:
    AccessHandler(Ble::INativeReporter& newReporter, Ble::INativeRequester& newRequester,
                  Common::ApplicationEventObserver& applicationEventObserver, Voxa::IVoxaDeviceManager& newManager);

    const AccessState& Access() const { return access; }
    void Refresh();

    void RequestAccess() override;
    bool HasAccessToAll() const override;

private:
    void StoreFeature(Ble::FeatureType type, bool isOn);

    Ble::INativeReporter& reporter;
    Ble::INativeRequester& requester;
    Voxa::IVoxaDeviceManager& manager;
    const Engine::SystemKind system = Engine::System::Current().Kind();
    const bool needsLocation;
    AccessState access;
    Engine::Connection bluetoothPermission; // waits for the answer to the permission request
};

} // namespace Connection
