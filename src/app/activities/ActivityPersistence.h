#pragma once

#include "InternalModel.h"

namespace Kinetra {

// Where activities lie, a folder each.
namespace ActivityPaths {

std::filesystem::path UserActivitiesPath();
// Copies of the packaged ones; for developers who change products, those themselves.
std::filesystem::path GetPredefinedActivitiesPath();

} // namespace ActivityPaths

// The control pad that users build themselves, and what activities of old versions name that have none.
inline constexpr Guid CustomControllerGuid = *Guid::Parse("cc3656e8-d872-4f7b-997b-2b57ed87d12e"),
                      NoControllerGuid = *Guid::Parse("234cf77d-cc8f-46bf-8f05-1d374906003e");

// Lists, copies and deletes activities. An activity is there whole or not at all, whenever the app is killed.
class ActivityPersistence {
public:
    // Makes the folders, and clears away what a killed app had begun.
    ActivityPersistence();

    // Ready-made ones first. One whose record cannot be read is left out, which is in the log; a damaged or missing one
    // of the user's is made anew.
    std::vector<Activity> GetActivities() const { return List({}); }
    std::vector<Activity> GetActivities(const ActivityGroup& group) const { return List(group.ContextId); }

    // Of the user's own activities.
    std::vector<std::string> GetUsedNames() const;

    // What new activities are made from.
    std::vector<Activity> GetControllers() const {
        return GetActivities(InternalModel::Read().ControllerActivityGroup);
    }
    // Fails when there is none.
    Activity GetCustomController() const;

    // An own activity of the user's, with the program, pad and sounds of the other. It keeps the name unless there is a
    // new one; `change` sets what else is to be different from the beginning. The block programs must be ready.
    Activity DuplicateActivity(const Activity& original, const std::optional<std::string>& name = {},
                               const std::function<void(ActivityMetaData&)>& change = {}) const;
    void DeleteActivity(const Activity& activity) const;
    // What cannot be deleted is an error, but only once the others are.
    void DeleteActivities(const std::vector<Activity>& activities) const;

private:
    std::vector<Activity> List(std::string_view context) const;
};

// Makes the ready-made activities what the package says, whatever was changed in them.
void RefreshPredefinedActivities();
// Again, if the disk had no room for all of them.
void CompletePredefinedActivities();

} // namespace Kinetra
