/*
 * Keeps the latest reports from the system in `access` and derives from them whether a search for
 * hubs is possible. Queries and requests go out through `requester`, and the answers arrive later
 * as events of `reporter`. Each answer is stored first and then announced with `AccessUpdated`.
 * What counts as full access depends on the system and, on Android, on its API level.
 */
#include "AccessHandler.h"

#include "engine/services/Android.h"
#include "foundation/logging/Log.h"

namespace Connection {

using Ble::FeatureType;
using Ble::PermissionType;
using Engine::SystemKind;

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.AccessHandler");

namespace {

// Returns whether the app needs access to the location to scan for Bluetooth devices. Android requires this up to the
// API level `lastVersion`, because the devices nearby can reveal where the user is.
bool RevealsLocation(SystemKind system) {
    constexpr int lastVersion = 30;
    return system == SystemKind::Android &&
           Engine::IAndroidRuntime::Current()->FindClass("android.os.Build$VERSION")->Field<int>("SDK_INT") <=
               lastVersion;
}

template <class Type>
bool IsSet(const std::map<Type, bool>& values, Type type) {
    // A missing entry counts as false, so access is denied until the system has reported it.
    auto found = values.find(type);
    return found != values.end() && found->second;
}

} // namespace

AccessHandler::AccessHandler(Ble::INativeReporter& newReporter, Ble::INativeRequester& newRequester,
                             Common::ApplicationEventObserver& applicationEventObserver,
                             Voxa::IVoxaDeviceManager& newManager)
    : reporter(newReporter), requester(newRequester), manager(newManager), needsLocation(RevealsLocation(system)) {
    // Subscribes before the first `Refresh` below, so that its answers are not missed even if they
    // arrive at once.
    reporter.OnFeatureChanged.Add(this, &AccessHandler::StoreFeature);
    reporter.OnPermissionChanged.Add(this, [this](PermissionType type, bool isGranted) {
        access.Permissions[type] = isGranted;
        AccessUpdated(access);
    });
    applicationEventObserver.ApplicationResumed.Add(this, &AccessHandler::Refresh);
    if (system == SystemKind::IOS)
        manager.OnScanStateUpdated.Add(this, [this](auto) {
            // Queries only if the stored value differs from the adapter. `StoreFeature` then
            // copies the adapter's state, so further scan updates cause no more queries until the
            // adapter changes again.
            if (IsSet(access.Features, FeatureType::Bluetooth) !=
                (manager.BluetoothState() == Voxa::BluetoothState::On))
                requester.RequestFeatureStatus(FeatureType::Bluetooth);
        });
    Refresh();
}

void AccessHandler::Refresh() {
    log.Debug("RequestBluetoothStatus");
    requester.RequestPermissionStatus(PermissionType::Bluetooth);
    requester.RequestFeatureStatus(FeatureType::Bluetooth);
    log.Debug("RequestLocationStatus");
    requester.RequestPermissionStatus(PermissionType::Location);
    requester.RequestFeatureStatus(FeatureType::Location);
}

void AccessHandler::StoreFeature(FeatureType type, bool isOn) {
    // iOS does not report whether Bluetooth is on, so this uses the state of the adapter.
    if (type == FeatureType::Bluetooth && system == SystemKind::IOS)
        isOn = manager.BluetoothState() == Voxa::BluetoothState::On;
    // Stores the value before the event, because listeners call `HasAccessToAll` while they handle
    // it.
    access.Features[type] = isOn;
    AccessUpdated(access);
}

// At API level 31, Android needs the Bluetooth permission and Bluetooth switched on. At level 30,
// it also needs the location permission and location switched on. Other systems only need
// Bluetooth to be on.
bool AccessHandler::HasAccessToAll() const {
    if (system == SystemKind::Android && !IsSet(access.Permissions, PermissionType::Bluetooth))
        return false;
    if (needsLocation &&
        !(IsSet(access.Permissions, PermissionType::Location) && IsSet(access.Features, FeatureType::Location)))
        return false;
    return IsSet(access.Features, FeatureType::Bluetooth);
}

void AccessHandler::RequestAccess() {
    if (system != SystemKind::Android || needsLocation) {
        requester.RequestFeature(FeatureType::Bluetooth);
    } else {
        bluetoothPermission = reporter.OnPermissionChanged.Connect(this, [this](PermissionType type, bool isGranted) {
            if (type != PermissionType::Bluetooth)
                return;
            // Ends the wait at the first answer, even a refusal, so that later reports of this
            // permission do not ask the user to switch on Bluetooth again.
            bluetoothPermission.End();
            if (isGranted)
                requester.RequestFeature(FeatureType::Bluetooth);
        });
        requester.RequestPermission(PermissionType::Bluetooth);
    }
    if (!needsLocation)
        return;
    requester.RequestPermission(PermissionType::Location);
    // Also asks if the state of this feature has not been reported yet.
    if (!IsSet(access.Features, FeatureType::Location))
        requester.RequestFeature(FeatureType::Location);
}

} // namespace Connection
