/*
 * Keeps the user's settings in memory and stores them as a single JSON text in the preferences.
 * The constructor loads this text, and the getters then read only the memory. Each change goes
 * through `Save`, which writes all settings again and not just the changed one.
 */
#include "UserSettings.h"

#include "engine/services/Preferences.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.PlayerPrefsSettingsProvider");

constexpr const char* playerPrefsKey = "settings";

void Settings::Members(Common::JsonMembers& json) {
    json("HasEverBeenConnected", HasEverBeenConnected);
    json("DefaultExpertiseLevel", DefaultExpertiseLevel);
    json("IsAutoConnectEnabled", IsAutoConnectEnabled);
    json("IsNeverSleepTimeout", IsNeverSleepTimeout);
    json("IsDeviceTimeoutEnabled", IsDeviceTimeoutEnabled);
    json("IsPrivacyPolicyAccepted", IsPrivacyPolicyAccepted);
    json("IsChina", IsChina);
    json("AcceptedHardwareRequiredDialogs", AcceptedHardwareRequiredDialogs);
    json("ForceTextureQuality", ForceTextureQuality);
}

SettingsProvider::SettingsProvider() {
    try {
        // Assigns only after the whole text has been read. If that throws a JSON error, the
        // settings keep the defaults from their declaration.
        settings = Common::DeserializeJson<Settings>(Engine::Preferences::Current().GetText(playerPrefsKey));
        logger.Info("Settings successfully loaded from PlayerPrefs. Settings object:\n",
                    Common::SerializeToJson(settings));
    } catch (const Common::JsonException&) {
        logger.Info("No settings found in PlayerPrefs. New Settings object was created!");
    }
}

bool SettingsProvider::GetIsHardwareRequiredAccepted(const ActivityGroup& product) const {
    return std::ranges::count(settings.AcceptedHardwareRequiredDialogs, product.Id) > 0;
}

void SettingsProvider::SetIsHardwareRequiredAccepted(const ActivityGroup& product, bool accepted) {
    auto& products = settings.AcceptedHardwareRequiredDialogs;
    // Removes the ID first, so that accepting a product twice does not list it twice.
    std::erase(products, product.Id);
    if (accepted)
        products.push_back(product.Id);
    Save();
}

void SettingsProvider::Save() const {
    Engine::Preferences::Current().SetText(playerPrefsKey, Common::SerializeToJson(settings, {.compact = true}));
    Engine::Preferences::Current().Flush();
}

} // namespace Kinetra
