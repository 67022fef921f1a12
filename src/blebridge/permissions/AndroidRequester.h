#pragma once

#include "PermissionsBridge.h"
#include "engine/services/Android.h"

#include <array>

namespace Ble {

// Asks the permissions fragment of the Android package. Queries are answered in the next frame; the user's decisions
// come as texts: "OnPermissionChanged|" and the permissions of the request with commas between them, or
// "OnFeatureChanged|" and the feature's identifier, then "|true" or "|false".
class AndroidRequester final : public PermissionsBridge {
public:
    explicit AndroidRequester(Engine::IAndroidRuntime& runtime);

    // From the package. A text that cannot be understood throws; an unknown kind is ignored.
    void OnNativeMessageReceived(std::string_view nativeMessage);

    void RequestPermissionStatus(PermissionType type) override;
    void RequestPermission(PermissionType type) override;
    void RequestFeatureStatus(FeatureType type) override;
    void RequestFeature(FeatureType type) override;
    void RequestOpenSettings() override;
    void RequestOpenFeaturePage(FeatureType type) override;

private:
    using Permissions = std::vector<std::string>;
    struct Feature {
        std::string requestIdentifier, settingsIdentifier;
    };

    Engine::AndroidObject Fragment() const { return fragment->Field<Engine::AndroidObject>("instance"); }
    const Permissions& Of(PermissionType type) const { return permissions.at(static_cast<std::size_t>(type)); }
    const Feature& Of(FeatureType type) const { return features.at(static_cast<std::size_t>(type)); }
    PermissionType ParsePermissions(std::string_view text) const;
    FeatureType ParseFeature(std::string_view text) const;

    Engine::AndroidObject fragment;
    std::array<Permissions, 4> permissions; // by `PermissionType`
    std::array<Feature, 2> features;        // by `FeatureType`
};

} // namespace Ble
