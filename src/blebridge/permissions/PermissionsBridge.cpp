/*
 * Chooses the implementation of the permission interface for the current system and keeps it in
 * one shared place. Instance creates it on demand below the persistent part of the world: the
 * Android version if there is an Android runtime, and otherwise a substitute that agrees to
 * everything.
 */
#include "PermissionsBridge.h"

#include "AndroidRequester.h"
#include "engine/scene/World.h"

namespace Ble {

namespace {

// Used on all systems except Android: everything counts as granted and switched on.
class EditorRequester final : public PermissionsBridge {
public:
    // Raises the event during the call itself, unlike the Android version, so listeners must be
    // added beforehand.
    void RequestPermissionStatus(PermissionType type) override { OnPermissionChanged(type, true); }
    void RequestPermission(PermissionType type) override { OnPermissionChanged(type, true); }
    void RequestFeatureStatus(FeatureType type) override { OnFeatureChanged(type, true); }
    void RequestFeature(FeatureType type) override { OnFeatureChanged(type, true); }
    void RequestOpenSettings() override {}
    void RequestOpenFeaturePage(FeatureType) override {}
};

// Takes the arguments by reference, so the requester is constructed with the caller's runtime
// object itself.
template <class Requester, class... Arguments>
PermissionsBridge& Place(Arguments&... arguments) {
    auto requester = std::make_unique<Requester>(arguments...);
    return Engine::World::Current().Persistent().AddChild("NativeCallbackReceiver").Add(std::move(requester));
}

} // namespace

PermissionsBridge& PermissionsBridge::Instance() {
    static Engine::Ref<PermissionsBridge> instance;
    // Checked on each call, so an empty reference leads to a new requester. Listeners of an
    // earlier one are not carried over.
    if (!instance) {
        auto runtime = Engine::IAndroidRuntime::Current();
        instance = runtime ? Place<AndroidRequester>(*runtime) : Place<EditorRequester>();
    }
    return *instance;
}

} // namespace Ble
