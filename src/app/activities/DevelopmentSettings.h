#pragma once

#include "ActivityMetaData.h"

#include <functional>

namespace Kinetra {

// Switches for developers.
struct DevelopmentSettings {
    std::vector<ActivityMetaData> OverriddenMetaDatas; // stand for what the activities' folders say
    bool DevelopmentMode = false;
    bool TrackingEnabled = false;
    bool ChristmasEnabled = false;
    bool ProjectSharingEnabled = false;
    bool TransparentControllerBackgroundEnabled = false;
    bool IsInternalPaletteEnabled = false; // all blocks, at every level
    bool IsProductEditingEnabled = false;  // ready-made activities are changed in the packaged folder itself

    void Members(Common::JsonMembers& json);
};

// They are read anew each time, so that a change counts everywhere at once.
struct DevelopmentSettingsProvider {
    static DevelopmentSettings GetSettings();
    static void Change(const std::function<void(DevelopmentSettings&)>& change);

    static std::optional<ActivityMetaData> GetActivityMetaData(const Guid& activity);
    static void SetActivityMetaData(const ActivityMetaData& metaData);

    // Stands for the stored ones until there is none. Changes are not stored meanwhile.
    static void OverrideSettingsForSession(std::optional<DevelopmentSettings> settings);
};

} // namespace Kinetra
