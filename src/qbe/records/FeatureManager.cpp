/*
 * Keeps a number in the preferences for a pair of feature and mode, and takes a feature as on if
 * the number for the active mode is above 0. At startup, `Initialize` removes these entries and
 * lets `Enable` write them again from the table of defaults. `Enable` does the ranking of modes
 * when it writes, so `FeatureIsEnabled` needs just one lookup.
 */
#include "FeatureManager.h"

#include "engine/core/Guard.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.FeatureManager");

namespace {

struct FeatureManagerConfig {
    Mode defaultActiveMode = Mode::Release;
    void Members(Common::JsonMembers& json) { json("defaultActiveMode", defaultActiveMode); }
};

constexpr std::pair<Feature, Mode> Defaults[]{
    {Feature::FrameCounter, Mode::Daily},
    {Feature::IgnoreModelBlockEditPaletteSetting, Mode::None},
    {Feature::DebugZoom, Mode::Development},
    {Feature::LibraryBlockEditing, Mode::Development},
    {Feature::ResourceCount, Mode::None},
    {Feature::ConnectToAllTypesOfDevices, Mode::Development},
    {Feature::UpgradeBlocks, Mode::Development},
    {Feature::CommentBlocks, Mode::Development},
    {Feature::EnableDevelopmentEnumOptions, Mode::Release},
};

std::string FeatureKey(Feature feature, int mode) {
    return "feature." + ToText(feature) + "." + ToText(static_cast<Mode>(mode));
}

void Clear(Feature feature) {
    // Relies on `None` being the first mode and `Release` the last. The entries of a mode outside
    // this range would survive.
    for (int mode = 0; mode <= static_cast<int>(Mode::Release); ++mode)
        Engine::Preferences::Current().Remove(FeatureKey(feature, mode));
}

} // namespace

Engine::Ref<FeatureManager> FeatureManager::Instance;

void FeatureManager::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    log.Info("Active mode is ", ToText(ActiveMode()));
    log.Debug("Clearing all stored feature keys");
    // Features without a row in `Defaults`, such as `DebugTextOnWidgets`, are switched off only
    // here. A feature declared after `OnlyOneDevice` would be missed.
    for (int feature = 0; feature <= static_cast<int>(Feature::OnlyOneDevice); ++feature)
        Clear(static_cast<Feature>(feature));
    for (auto [feature, mode] : Defaults)
        Enable(feature, mode);
}

Mode FeatureManager::ActiveMode() const {
    if (Engine::IsDebugBuild())
        return Mode::Development;
    // The mode is kept once the asset has been read. Without the asset, each call looks for it
    // again.
    if (!packagedMode)
        if (auto config = Engine::ReadAsset("FeatureManagerConfig"))
            packagedMode = Common::DeserializeJson<FeatureManagerConfig>(*config).defaultActiveMode;
    return packagedMode.value_or(Mode::Release);
}

bool FeatureManager::FeatureIsEnabled(Feature feature) const {
    return Engine::Preferences::Current().GetInteger(FeatureKey(feature, static_cast<int>(ActiveMode()))) > 0;
}

void FeatureManager::Enable(Feature feature, Mode mode) {
    Clear(feature);
    OnFeatureToggled(feature, false);
    // For `Daily` (2), this writes the entries 2, 1 and 0, so the feature is on in `Daily`,
    // `Development` and `None`, but off in `Demo` and `Release`.
    for (int enabled = static_cast<int>(mode); enabled >= 0; --enabled)
        Engine::Preferences::Current().SetInteger(FeatureKey(feature, enabled), 1);
    OnFeatureToggled(feature, FeatureIsEnabled(feature));
}

} // namespace Programming
