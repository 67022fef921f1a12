/*
 * Keeps the developer options as one JSON text in the preferences and parses it again on each
 * read. A replacement held in memory takes precedence over that text, for reading as well as for
 * changing. The functions for activity metadata go through `GetSettings` and `Change`, so they
 * follow the replacement too.
 */
#include "DevelopmentSettings.h"

#include "engine/services/Preferences.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.DevelopmentSettingsProvider");

constexpr const char* developmentPrefsKey = "DevelopmentPrefsSettings";
static std::optional<DevelopmentSettings> overriddenSettings;

void DevelopmentSettings::Members(Common::JsonMembers& json) {
    json("OverriddenMetaDatas", OverriddenMetaDatas);
    json("DevelopmentMode", DevelopmentMode);
    json("TrackingEnabled", TrackingEnabled);
    json("ChristmasEnabled", ChristmasEnabled);
    json("ProjectSharingEnabled", ProjectSharingEnabled);
    json("TransparentControllerBackgroundEnabled", TransparentControllerBackgroundEnabled);
    json("IsInternalPaletteEnabled", IsInternalPaletteEnabled);
    json("IsProductEditingEnabled", IsProductEditingEnabled);
}

DevelopmentSettings DevelopmentSettingsProvider::GetSettings() {
    if (overriddenSettings)
        return *overriddenSettings;
    auto text = Engine::Preferences::Current().GetText(developmentPrefsKey);
    if (text.empty())
        return {};
    try {
        return Common::DeserializeJson<DevelopmentSettings>(text);
    } catch (const Common::JsonException&) {
        // Damaged text counts as default settings. It stays stored until the next `Change`
        // overwrites it.
        return {};
    }
}

void DevelopmentSettingsProvider::Change(const std::function<void(DevelopmentSettings&)>& change) {
    if (overriddenSettings) {
        change(*overriddenSettings);
        logger.Warn("Development settings are not saved while the program replaces them.");
        return;
    }
    // Starts from the current settings, because the whole object is written back and options that
    // `change` does not touch must keep their values.
    auto settings = GetSettings();
    change(settings);
    Engine::Preferences::Current().SetText(developmentPrefsKey, Common::SerializeToJson(settings, {.compact = true}));
    Engine::Preferences::Current().Flush();
}

std::optional<ActivityMetaData> DevelopmentSettingsProvider::GetActivityMetaData(const Guid& activity) {
    // Keeps the list in a local variable, because `found` points into it until the result is
    // copied.
    auto all = GetSettings().OverriddenMetaDatas;
    auto found = std::ranges::find(all, activity, &ActivityMetaData::ID);
    return found != all.end() ? std::optional(*found) : std::nullopt;
}

void DevelopmentSettingsProvider::SetActivityMetaData(const ActivityMetaData& metaData) {
    Change([&](auto& settings) {
        // Removes the older entry first. `GetActivityMetaData` returns the first match, so a
        // leftover entry would hide the new one at the end.
        std::erase_if(settings.OverriddenMetaDatas, [&](auto& other) { return other.ID == metaData.ID; });
        settings.OverriddenMetaDatas.push_back(metaData);
    });
}

void DevelopmentSettingsProvider::OverrideSettingsForSession(std::optional<DevelopmentSettings> settings) {
    overriddenSettings = std::move(settings);
}

} // namespace Kinetra
