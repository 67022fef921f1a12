/*
 * Gives access to an activity's name, date, metadata, program and preview pictures, all by way of
 * its shared directory. Nothing is cached here: a getter loads the record anew, and a setter loads
 * it, changes it and saves it. Previews are loaded by a routine that outlives the call. It tries
 * the candidate files in order of preference and reports one picture through the callback.
 */
#include "Activity.h"

#include "DevelopmentSettings.h"
#include "engine/core/Guard.h"
#include "engine/draw/Assets.h"
#include "engine/services/Storage.h"
#include "foundation/util/RoutineRunner.h"
#include "qbe/canvas/pictures/ThumbnailGenerator.h"
#include "qbe/files/pictures/LoadOperation.h"

namespace Kinetra {

namespace {

// The substitute when no preview file can be loaded, so the callback gets a sprite in that case
// too. The four colors fill 2 * 2 pixels.
Engine::SpritePtr White() {
    auto sprite = Engine::MakeSprite({2, 2, std::vector<Engine::Color32>(4, {255, 255, 255, 255})});
    sprite->name = "whiteTexture";
    return sprite;
}

enum class Preview { Code, Play, DefaultPlay };

// Returns the picture files that can serve as the preview. `LoadPreview` shows the first file that can be loaded.
std::vector<Programming::Url> FindPreviews(ActivityDirectory& directory, Preview preview) {
    // The order is the order of preference. For `Play` with the thumbnail "thumbnail.png", the
    // list is "controller-preview.png", "thumbnail.png"; for `Code`, it is just the thumbnail.
    std::vector<std::string> names;
    if (preview != Preview::Code)
        names.push_back(preview == Preview::Play ? "controller-preview.png" : "default-controller-preview.png");
    if (auto info = directory.LoadProjectInfo(); info && info->Thumbnail())
        names.push_back(*info->Thumbnail());
    std::vector<Programming::Url> files;
    // The thumbnail's name is read from a file, so it has to pass `IsSafeName` before it is
    // combined with the folder's path.
    for (auto& name : names)
        if (Engine::IsSafeName(name) && directory.FileExists(name))
            files.push_back(Programming::FilePath(directory.Path()).Combine(name).ToUrl(false));
    return files;
}

// Takes its parameters by value because the routine continues after the caller has returned. The
// shared pointer keeps the directory alive, and `owner` turns false when the component is
// destroyed.
Engine::Routine LoadPreview(Engine::Ref<Engine::Component> owner, ActivityDirectoryPtr directory, Preview preview,
                            Engine::Vector2 size, Activity::OnPreview onComplete) {
    // Waits until no thumbnail is being generated. Otherwise the old thumbnail of this activity could be loaded.
    Engine::Until isWritten{[] {
        auto& generator = Programming::ThumbnailGenerator::Instance;
        return !generator || !generator->GeneratingThumbnail();
    }};
    if (!isWritten.holds())
        co_await isWritten;
    Engine::SpritePtr picture;
    for (auto& file : FindPreviews(*directory, preview)) {
        Programming::SpriteLoadOperation loading(file, "ActivityPreview", size);
        // Also stops waiting when the owner is gone, so the routine doesn't hold on to a load that
        // nobody wants.
        Engine::Until isLoaded{[&] { return loading.IsDone() || !owner; }};
        co_await isLoaded;
        if (!owner)
            co_return;
        picture = loading.Result();
        if (picture)
            break;
        Engine::Report(Engine::MessageKind::Warning, loading.ErrorText());
    }
    // Checked again because the loop may have had no files, and the owner can disappear during the
    // wait for the thumbnail generator.
    if (owner)
        onComplete(picture ? picture : White());
}

} // namespace

std::string Activity::GetName() const {
    auto info = directory->LoadProjectInfo();
    return info ? info->Name() : std::string();
}

std::string Activity::GetModificationDate() const {
    auto info = directory->LoadProjectInfo();
    return info ? info->ModificationDate() : std::string();
}

void Activity::SetName(const std::string& name) {
    auto info = directory->LoadProjectInfo();
    if (!info) {
        // A new record already names "thumbnail.png". `FindPreviews` skips that name as long as
        // the file doesn't exist.
        auto now = Programming::SortableTime();
        info.emplace(std::make_shared<Programming::PMetaData>(Programming::PMetaData{now, now, name, "thumbnail.png"}),
                     directory);
    }
    info->SetName(name);
    info->SaveToDisk();
}

ActivityMetaData Activity::GetMetaData() const {
    if (DevelopmentSettingsProvider::GetSettings().DevelopmentMode)
        if (auto metaData = DevelopmentSettingsProvider::GetActivityMetaData(GetID()))
            return *metaData;
    return directory->LoadActivityMetaData();
}

void Activity::ChangeMetaData(const std::function<void(ActivityMetaData&)>& change) {
    auto metaData = GetMetaData();
    change(metaData);
    // Set after `change`, so the saved record carries the current format version whatever the
    // callback did.
    metaData.Version = ActivityMetaData::CurrentVersion;
    directory->SaveActivityMetaData(metaData);
}

// Filters when reading as well as when saving, so a file that says `Internal` yields `Beginner`.
ExpertiseLevel Activity::GetExpertiseLevel() const {
    return GetAcceptedUserExpertiseLevel(GetMetaData().ExpertiseLevel);
}

void Activity::SetExpertiseLevel(ExpertiseLevel level) {
    ChangeMetaData([level](auto& metaData) { metaData.ExpertiseLevel = GetAcceptedUserExpertiseLevel(level); });
}

void Activity::GetCodePreviewSpriteAsync(Engine::Component& owner, Engine::Vector2 size, OnPreview onComplete) const {
    // The routine gets its own copy of the directory pointer, so this `Activity` may be destroyed
    // before the picture arrives.
    Common::RoutineRunner::GetDefault().StartRoutine(
        LoadPreview(&owner, directory, Preview::Code, size, std::move(onComplete)));
}

void Activity::GetPlayPreviewSpriteAsync(Engine::Component& owner, Engine::Vector2 size, OnPreview onComplete,
                                         bool useDefault) const {
    Common::RoutineRunner::GetDefault().StartRoutine(
        LoadPreview(&owner, directory, useDefault ? Preview::DefaultPlay : Preview::Play, size, std::move(onComplete)));
}

Programming::PProject Activity::GetInternalQbeProjectHandle() const {
    return Programming::PersistenceManager::LoadProject(directory,
                                                        {.AllowProjectUpgrade = true, .FailOnValidationError = true});
}

// The keys are part of the stored format: after renaming one, existing data would no longer match.
void ActivityGroup::Members(Common::JsonMembers& json) {
    json("id", Id);
    json("name", Name);
    json("contextId", ContextId);
}

} // namespace Kinetra
