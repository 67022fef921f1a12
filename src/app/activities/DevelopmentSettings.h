#pragma once

#include "ActivityMetaData.h"

#include <functional>

namespace Kinetra {

struct DevelopmentSettings {
    std::vector<ActivityMetaData> OverriddenMetaDatas; // used instead of the metadata in the activities' folders
    bool DevelopmentMode = false;
    bool TrackingEnabled = false;
    bool ChristmasEnabled = false;
    bool ProjectSharingEnabled = false;
    bool TransparentControllerBackgroundEnabled = false;
    bool IsInternalPaletteEnabled = false; // the palette offers the blocks of all expertise levels
    bool IsProductEditingEnabled = false;  // edits ready-made activities in the packaged folder itself

    void Members(Common::JsonMembers& json);
};

// Reads and changes the developer options. They are read from the preferences each time, so that most changes apply
// without a restart.
struct DevelopmentSettingsProvider {
    static DevelopmentSettings GetSettings();
    static void Change(const std::function<void(DevelopmentSettings&)>& change);

    static std::optional<ActivityMetaData> GetActivityMetaData(const Guid& activity);
    static void SetActivityMetaData(const ActivityMetaData& metaData);

    // For tests: uses `settings` instead of the stored ones, and saves no changes. With nullopt, the stored settings
    // are used again.
    static void OverrideSettingsForSession(std::optional<DevelopmentSettings> settings);
};

} // namespace Kinetra
