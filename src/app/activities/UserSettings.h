#pragma once

#include "Activity.h"
#include "engine/core/Event.h"

namespace Kinetra {

struct Settings {
    enum class TextureQualitySetting { Auto, Low, Medium, High };

    bool HasEverBeenConnected = false;
    Kinetra::ExpertiseLevel DefaultExpertiseLevel = Kinetra::ExpertiseLevel::Beginner; // of new activities
    bool IsAutoConnectEnabled = true;
    bool IsNeverSleepTimeout = true; // the screen stays on
    bool IsDeviceTimeoutEnabled = false;
    bool IsPrivacyPolicyAccepted = false;
    bool IsChina = false;
    std::vector<int> AcceptedHardwareRequiredDialogs; // IDs of products whose required hardware was shown
    TextureQualitySetting ForceTextureQuality = TextureQualitySetting::Auto;

    void Members(Common::JsonMembers& json);
};

// The user's settings. Each change is saved at once.
class SettingsProvider {
public:
    SettingsProvider();
    SettingsProvider(const SettingsProvider&) = delete;

    // Tells the connection center whether it may connect hubs by itself. Raised with the new value by
    // `SetIsAutoConnectEnabled`, but not by `Reset`.
    Engine::Event<bool> OnAutoConnectSettingsChanged;

    ExpertiseLevel GetDefaultExpertiseLevel() const {
        return GetAcceptedUserExpertiseLevel(settings.DefaultExpertiseLevel);
    }
    void SetDefaultExpertiseLevel(ExpertiseLevel level) {
        Set(settings.DefaultExpertiseLevel, GetAcceptedUserExpertiseLevel(level));
    }
    bool GetHasEverBeenConnected() const { return settings.HasEverBeenConnected; }
    void SetHasEverBeenConnected(bool value) { Set(settings.HasEverBeenConnected, value); }
    bool GetIsAutoConnectEnabled() const { return settings.IsAutoConnectEnabled; }
    void SetIsAutoConnectEnabled(bool value) {
        Set(settings.IsAutoConnectEnabled, value);
        OnAutoConnectSettingsChanged(value);
    }
    bool GetNeverSleepTimeoutEnabled() const { return settings.IsNeverSleepTimeout; }
    void SetNeverSleepTimeoutEnabled(bool value) { Set(settings.IsNeverSleepTimeout, value); }
    bool GetIsDeviceTimeoutEnabled() const { return settings.IsDeviceTimeoutEnabled; }
    void SetIsDeviceTimeoutEnabled(bool value) { Set(settings.IsDeviceTimeoutEnabled, value); }
    bool GetIsPrivacyPolicyAccepted() const { return settings.IsPrivacyPolicyAccepted; }
    void SetIsPrivacyPolicyAccepted(bool value) { Set(settings.IsPrivacyPolicyAccepted, value); }
    // Returns true for all users, not only in China. While this is true, the app asks for consent to the legal texts,
    // and the settings have no help page.
    bool GetIsChina() const { return true; }
    void SetIsChina(bool value) { Set(settings.IsChina, value); }
    Settings::TextureQualitySetting GetForceTextureQuality() const { return settings.ForceTextureQuality; }
    void SetForceTextureQuality(Settings::TextureQualitySetting value) { Set(settings.ForceTextureQuality, value); }

    // Whether the user has been shown what hardware a product needs.
    bool GetIsHardwareRequiredAccepted(const ActivityGroup& product) const;
    void SetIsHardwareRequiredAccepted(const ActivityGroup& product, bool accepted);
    void ClearHardwareRequired() { Set(settings.AcceptedHardwareRequiredDialogs, {}); }

    // Restores the default settings. Raises no events.
    void Reset() { Set(settings, {}); }

private:
    template <class T>
    void Set(T& member, std::type_identity_t<T> value) {
        member = std::move(value);
        Save();
    }
    void Save() const;

    Settings settings;
};

} // namespace Kinetra
