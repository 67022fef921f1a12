#pragma once

#include "engine/core/EnumText.h"
#include "engine/core/Event.h"
#include "foundation/managers/IManager.h"

namespace Programming {

using Engine::ToText;

// Features for developers, and unfinished ones.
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

// The kind of build, from the most permissive to the strictest. Users get `Release`.
enum class Mode { None, Development, Daily, Demo, Release };

// Knows which features are on. Each feature has a mode. It is on if the app runs in this mode or a more permissive one.
// Developers can change this while the app runs. The next start restores the defaults.
class FeatureManager final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<FeatureManager> Instance;

    static constexpr const char* SupportedHubFirmwareVersion = "0.1.00.0000";
    static constexpr const char* SupportedGlintSensorFirmwareVersion = "0.3.00.0000";
    // Placeholders for the versions of a build. The app does not read them.
    static constexpr const char* CommitHash = "Value set by CI";
    static constexpr int BuildVersion = -1;
    static constexpr const char* OrvixBuildVersion = "Value set by CI";
    static constexpr int QBEExampleAppBuildVersion = -1;

    void Initialize(const Common::ManagerBundle* managers) override;

    // Returns `Development` in a debug build. Otherwise returns the mode in the asset "FeatureManagerConfig", or
    // `Release` if there is no such asset.
    Mode ActiveMode() const;
    bool FeatureIsEnabled(Feature feature) const;
    // Switches the feature on in this mode and all more permissive ones, and off in all others. To switch it off
    // completely, pass `None`, in which the app never runs.
    void Enable(Feature feature, Mode mode);

    // Raised by `Enable` with the new state of the feature. Before that, `Enable` always raises it with false, because
    // it first switches the feature off.
    Engine::Event<Feature, bool> OnFeatureToggled;

private:
    mutable std::optional<Mode> packagedMode;
};

} // namespace Programming
