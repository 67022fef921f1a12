#pragma once

#include "InternalModel.h"

namespace Kinetra {

// The folders with the user's activities and the ready-made ones. Each activity is a folder in one of them.
namespace ActivityPaths {

std::filesystem::path UserActivitiesPath();
// Returns the folder with copies of the packaged activities. For developers who edit ready-made activities on a
// desktop, returns the packaged folder itself.
std::filesystem::path GetPredefinedActivitiesPath();

} // namespace ActivityPaths

// `CustomControllerGuid` identifies the control pad to which users add widgets themselves. Old versions of the app
// saved `NoControllerGuid` for activities without a control pad. `UpgradeActivities` replaces this value.
inline constexpr Guid CustomControllerGuid = *Guid::Parse("cc3656e8-d872-4f7b-997b-2b57ed87d12e"),
                      NoControllerGuid = *Guid::Parse("234cf77d-cc8f-46bf-8f05-1d374906003e");

// Lists, copies and deletes activities. If the app is killed while it copies or deletes an activity, the user finds
// either the complete activity or none at the next start.
class ActivityPersistence {
public:
    // Creates the folders for activities, and removes activities that an earlier run of the app has not completely
    // copied or deleted.
    ActivityPersistence();

    // Returns all activities or those of a group, the ready-made ones first. If the record (`ActivityMetaData`) of a
    // user's activity is missing or damaged, a new record replaces it. Other activities whose record cannot be read are
    // left out.
    std::vector<Activity> GetActivities() const { return List({}); }
    std::vector<Activity> GetActivities(const ActivityGroup& group) const { return List(group.ContextId); }

    // Returns the names of the user's activities.
    std::vector<std::string> GetUsedNames() const;

    // Returns the control pads. Each is an activity from which new ones are created.
    std::vector<Activity> GetControllers() const {
        return GetActivities(InternalModel::Read().ControllerActivityGroup);
    }
    // Returns the control pad with the `CustomControllerGuid`. Throws if it is missing.
    Activity GetCustomController() const;

    // Creates a user's activity with the program, control pad and sounds of `original`. The copy has the same name
    // unless `name` is given. `change` may modify the new metadata before it is saved. The `QBEBridge` must be
    // initialized.
    Activity DuplicateActivity(const Activity& original, const std::optional<std::string>& name = {},
                               const std::function<void(ActivityMetaData&)>& change = {}) const;
    void DeleteActivity(const Activity& activity) const;
    // Deletes as many activities as possible. If some could not be deleted, throws the first error at the end.
    void DeleteActivities(const std::vector<Activity>& activities) const;

private:
    std::vector<Activity> List(std::string_view context) const;
};

// Restores the packaged content of all ready-made activities, and discards all changes in them.
void RefreshPredefinedActivities();
// Copies ready-made activities that are missing because `RefreshPredefinedActivities` failed, such as on a full disk.
void CompletePredefinedActivities();

} // namespace Kinetra
