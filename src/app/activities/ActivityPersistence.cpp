#include "ActivityPersistence.h"

#include "DevelopmentSettings.h"
#include "PaletteDefinition.h"
#include "app/grid/WidgetMap.h"
#include "engine/services/Saving.h"
#include "engine/services/Storage.h"
#include "engine/services/System.h"
#include "foundation/logging/LogFactory.h"
#include "qbe/persistence/FolderCopy.h"

namespace Kinetra {

namespace fs = std::filesystem;
using Programming::PersistenceManager::CopyProject;
using Programming::PersistenceManager::CopyProjectResources;

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.ActivityPersistence");

constexpr const char* predefinedActivities = "PredefinedActivities";

fs::path ActivityPaths::UserActivitiesPath() {
    return Engine::Storage::Current().data / "Activities";
}

fs::path ActivityPaths::GetPredefinedActivitiesPath() {
    auto& storage = Engine::Storage::Current();
    bool isDesktop = Engine::System::Current().Kind() == Engine::SystemKind::Other;
    bool editsProducts = isDesktop && DevelopmentSettingsProvider::GetSettings().IsProductEditingEnabled;
    return (editsProducts ? fs::path(storage.package->Location()) : storage.data) / predefinedActivities;
}

// Returns the folder for incomplete activities, which the app never lists. A new activity is put together here, then
// moved to the user's activities in one step. Before the files of an activity are deleted, its folder is moved here.
static fs::path Workshop() {
    return Engine::Storage::Current().data / "ActivitiesInWork";
}

// Deletes a folder with everything in it. Files that cannot be deleted now are deleted at the next start.
static void Clear(const fs::path& folder) {
    std::error_code error;
    fs::remove_all(folder, error);
    if (error)
        logger.Warn("Could not empty '", folder.string(), "': ", error.message());
}

ActivityPersistence::ActivityPersistence() {
    Clear(Workshop());
    // Creates all folders now, because this could fail later, when the disk is full. `DeleteActivity` needs the
    // `Workshop`, so without this folder, the user could not free any space.
    for (auto& root : {ActivityPaths::GetPredefinedActivitiesPath(), ActivityPaths::UserActivitiesPath(), Workshop()}) {
        std::error_code error;
        fs::create_directories(root, error);
        if (error)
            logger.Error("Could not make '", root.string(), "': ", error.message());
    }
}

// Creates a new record for a user's activity whose record is damaged or missing. Without a record, the app could not
// list the activity. The program and the control pad are kept, but the expertise level and the last open canvas are
// lost.
static ActivityMetaData RenewRecord(const fs::path& folder) {
    ActivityMetaData metaData;
    metaData.ID = Guid::Parse(folder.filename().string()).value();
    metaData.Controller = CustomControllerGuid;
    metaData.IsControllerEditingAllowed = true;
    metaData.LayoutType = LayoutType::Snapping;
    std::error_code ignored; // the old record may be missing
    fs::rename(folder / ActivityMetaData::FileName, folder / "damaged-metadata.json", ignored);
    ActivityDirectory directory(folder, metaData.ID);
    directory.SetSaveStrategy(Programming::SaveStrategy::NormalSave);
    Engine::GuardSaving("renewing the record of an activity", [&] { directory.SaveActivityMetaData(metaData); });
    return metaData;
}

static ActivityMetaData ReadRecord(const fs::path& folder) {
    bool isOwn = folder.parent_path() == ActivityPaths::UserActivitiesPath();
    std::string fault = "there is no such file";
    try {
        if (!isOwn || fs::is_regular_file(folder / ActivityMetaData::FileName))
            return ActivityDirectory(folder).LoadActivityMetaData();
    } catch (const Common::JsonException& error) {
        if (!isOwn)
            throw;
        fault = error.what();
    }
    logger.Error("The record of the activity in '", folder.string(), "' is made anew: ", fault);
    return RenewRecord(folder);
}

std::vector<Activity> ActivityPersistence::List(std::string_view context) const {
    logger.Debug(context.empty() ? "GetActivities" : "GetActivities by group: ", context);
    CompletePredefinedActivities();
    auto predefined = ActivityPaths::GetPredefinedActivitiesPath();
    auto controllers = InternalModel::Read().ControllerActivityGroup.ContextId;
    std::vector<Activity> activities;
    for (auto& root : {predefined, ActivityPaths::UserActivitiesPath()})
        for (std::string_view name : Engine::ListFolder(root).value_or(std::vector<std::string>())) {
            if (!name.ends_with('/'))
                continue;
            auto folder = root / name.substr(0, name.size() - 1);
            // Skips a ready-made activity that was not copied completely because the disk was full. Its metadata is
            // missing, because the metadata is copied last.
            if (root == predefined && !fs::exists(folder / ActivityMetaData::FileName))
                continue;
            try {
                auto metaData = ReadRecord(folder);
                if (metaData.ID == Guid()) {
                    logger.Warn("Could not fetch GUID (possibly all metadata) for directory '", folder.string(),
                                "'. It will be excluded from the activity directory!");
                    continue;
                }
                if (!context.empty() && !metaData.BelongsTo(context))
                    continue;
                auto directory = std::make_shared<ActivityDirectory>(folder, metaData.ID);
                if (!metaData.BelongsTo(controllers))
                    directory->SetSaveStrategy(Programming::SaveStrategy::NormalSave);
                activities.emplace_back(std::move(directory));
            } catch (const std::exception& error) {
                logger.Error("Could not read the activity in '", folder.string(), "': ", error.what());
            }
        }
    return activities;
}

std::vector<std::string> ActivityPersistence::GetUsedNames() const {
    std::vector<std::string> names;
    for (auto& activity : GetActivities(InternalModel::Read().FreeplayActivityGroup))
        names.push_back(activity.GetName());
    return names;
}

Activity ActivityPersistence::GetCustomController() const {
    auto controllers = GetControllers();
    auto found = std::ranges::find(controllers, CustomControllerGuid, &Activity::GetID);
    if (found == controllers.end())
        throw std::runtime_error("There is no controller " + ToText(CustomControllerGuid));
    return *found;
}

static void CopyProgram(const Activity& original, const ActivityDirectoryPtr& target,
                        const std::optional<std::string>& name) {
    auto project = original.GetInternalQbeProjectHandle();
    auto copy = CopyProject(project, target);
    auto thumbnail = std::exchange(copy.metaData->thumbnail, "thumbnail.png");
    if (name)
        copy.metaData->name = *name;
    if (thumbnail && Engine::IsSafeName(*thumbnail))
        Programming::CopyMissingFile(*project.ProjectLocation, *target, *thumbnail, "thumbnail.png");
    CopyProjectResources(project, copy, nullptr);
}

static void CopyPad(ActivityDirectory& source, ActivityDirectory& target) {
    for (auto name : {WidgetConstants::ControllerPreview, WidgetConstants::MovedWidgets, PaletteDefinition::FileName})
        Programming::CopyMissingFile(source, target, name, std::string(name));
    PersistenceExtensions::CopyWidgetResources(source, target);
    target.EnsureFolderExists(WidgetConstants::ConfigurationsFolder);
    for (auto& widget : PersistenceExtensions::GetWidgetIDs(source))
        if (auto configuration = source.LoadWidgetConfiguration(widget))
            target.SaveWidgetConfiguration(widget, *configuration);
}

Activity ActivityPersistence::DuplicateActivity(const Activity& original, const std::optional<std::string>& name,
                                                const std::function<void(ActivityMetaData&)>& change) const {
    auto source = original.GetMetaData();
    ActivityMetaData metaData;
    metaData.Version = std::min(source.Version, metaData.Version); // so that `UpgradeWidgetPositions` finds old copies
    metaData.Controller = source.Controller;
    metaData.IsCanvasChangeAllowed = source.IsCanvasChangeAllowed;
    metaData.IsControllerEditingAllowed = source.IsControllerEditingAllowed;
    metaData.IsHelpAvailable = source.IsHelpAvailable;
    metaData.LayoutType = source.LayoutType;
    metaData.IsPanningAllowed = source.IsPanningAllowed;
    metaData.EntryCanvas = source.EntryCanvas;
    metaData.Background = source.Background;
    if (change)
        change(metaData);

    auto inWork = std::make_shared<ActivityDirectory>(Workshop() / ToText(metaData.ID), metaData.ID);
    logger.Debug("DuplicateActivity. \nSource: ", original.GetActivityDirectory()->DebugName(),
                 " \nTarget: ", inWork->DebugName());
    inWork->SetSaveStrategy(Programming::SaveStrategy::NormalSave);
    try {
        CopyProgram(original, inWork, name);
        CopyPad(*original.GetActivityDirectory(), *inWork);
        // These empty files show that a picture is outdated. The copy then gets a new one when it is opened.
        for (auto mark : {"thumbnail.outdated", "controller-preview.outdated"})
            Programming::CopyMissingFile(*original.GetActivityDirectory(), *inWork, mark, mark);
        inWork->SaveActivityMetaData(metaData);
    } catch (...) {
        Clear(inWork->Path());
        throw;
    }
    auto folder = ActivityPaths::UserActivitiesPath() / ToText(metaData.ID);
    fs::create_directories(folder.parent_path());
    fs::rename(inWork->Path(), folder);
    auto directory = std::make_shared<ActivityDirectory>(folder, metaData.ID);
    directory->SetSaveStrategy(Programming::SaveStrategy::NormalSave);
    return Activity(directory);
}

void ActivityPersistence::DeleteActivity(const Activity& activity) const {
    auto& folder = activity.GetActivityDirectory()->Path();
    logger.Debug("DeleteActivity: ", folder.string());
    fs::create_directories(Workshop());
    auto removed = Workshop() / ("deleted-" + Common::NewGuid());
    fs::rename(folder, removed);
    Clear(removed);
}

void ActivityPersistence::DeleteActivities(const std::vector<Activity>& activities) const {
    std::exception_ptr first;
    for (auto& activity : activities)
        try {
            DeleteActivity(activity);
        } catch (...) {
            if (!first)
                first = std::current_exception();
        }
    if (first)
        std::rethrow_exception(first);
}

} // namespace Kinetra
