#pragma once

#include "PermissionsBridge.h"
#include "engine/services/Android.h"

#include <array>

namespace Ble {

// Queries and requests permissions through the Java class `PermissionsFragment`, which belongs to the app's package for
// Android. Queries are answered in the next frame. The user's decisions arrive as texts in one of these forms:
//
//     OnPermissionChanged|<permissions of the request, separated by commas>|<true or false>
//     OnFeatureChanged|<identifier of the feature>|<true or false>
class AndroidRequester final : public PermissionsBridge {
public:
    explicit AndroidRequester(Engine::IAndroidRuntime& runtime);

    // Raises the event that a text from the Java class describes. Throws if the text is invalid, but ignores unknown
    // kinds of texts.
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
    std::array<Permissions, 4> permissions; // indexed by `PermissionType`
    std::array<Feature, 2> features;        // indexed by `FeatureType`
};

} // namespace Ble
