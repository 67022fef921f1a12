#pragma once

#include "engine/core/EnumText.h"
#include "engine/core/Event.h"
#include "foundation/managers/IManager.h"

namespace Programming {

using Engine::ToText;

// What developers switch, and what is not finished.
enum class Feature {
    FrameCounter,
    IgnoreModelBlockEditPaletteSetting,
    DebugZoom,
    LibraryBlockEditing,
    ResourceCount,
    ConnectToAllTypesOfDevices,
    DebugTextOnWidgets,
    UpgradeBlocks,
    FakeHWReporterInput,
    EnableDevelopmentEnumOptions,
    CommentBlocks,
    OnlyOneDevice
};

// How far the app is from what everybody gets, from the most permissive to the strictest.
enum class Mode { None, Development, Daily, Demo, Release };

// Knows which features are on. A feature is enabled up to a mode, and on when the app's own mode is no stricter. The
// flags lie among the preferences, but every start puts them back to where they belong.
class FeatureManager final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<FeatureManager> Instance;

    static constexpr const char* SupportedHubFirmwareVersion = "0.1.00.0000";
    static constexpr const char* SupportedGlintSensorFirmwareVersion = "0.3.00.0000";
    // Whoever builds a release writes these.
    static constexpr const char* CommitHash = "Value set by CI";
    static constexpr int BuildVersion = -1;
    static constexpr const char* OrvixBuildVersion = "Value set by CI";
    static constexpr int QBEExampleAppBuildVersion = -1;

    void Initialize(const Common::ManagerBundle* managers) override;

    // The packaged one, except in a developer's run.
    Mode ActiveMode() const;
    bool FeatureIsEnabled(Feature feature) const;
    // Switches it on for that mode and all that are more permissive: `None` switches it off for everybody else.
    void Enable(Feature feature, Mode mode);

    // Whether the feature is on now. Each change says first that it is off.
    Engine::Event<Feature, bool> OnFeatureToggled;

private:
    mutable std::optional<Mode> packagedMode;
};

} // namespace Programming
