#pragma once

#include "ActivityDirectory.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

namespace Kinetra {

// A block program with its control pad, which the user can open. An `Activity` is cheap to copy, but most getters read
// its files each time. So call `GetMetaData` only once if you need several members.
class Activity {
public:
    explicit Activity(ActivityDirectoryPtr newDirectory) : directory(std::move(newDirectory)) {}

    const ActivityDirectoryPtr& GetActivityDirectory() const { return directory; }
    const Guid& GetID() const { return directory->GetGuid(); }

    // The name and the date of the activity, as stored in the metadata of its block program. Without this metadata,
    // both are empty, and `SetName` creates the metadata.
    std::string GetName() const;
    std::string GetModificationDate() const; // in UTC: 2024-05-01T13:45:07
    void SetName(const std::string& name);

    // Returns the app's own metadata of the activity. In development mode, `DevelopmentSettings::OverriddenMetaDatas`
    // can replace the metadata in the activity's folder.
    ActivityMetaData GetMetaData() const;
    // Passes the metadata to `change`, then saves the result with a single write.
    void ChangeMetaData(const std::function<void(ActivityMetaData&)>& change);
    // The level decides which blocks the palette offers. Levels that users cannot choose count as `Beginner`.
    ExpertiseLevel GetExpertiseLevel() const;
    void SetExpertiseLevel(ExpertiseLevel level);

    // Loads the picture of the program, just large enough to fill `size`, in pixels. If there is none, the picture is
    // white. Doesn't call back if `owner` is destroyed before the picture is loaded.
    using OnPreview = std::function<void(const Engine::SpritePtr& picture)>;
    void GetCodePreviewSpriteAsync(Engine::Component& owner, Engine::Vector2 size, OnPreview onComplete) const;
    // Loads the picture of the control pad, or that of the program if the pad has none. With `useDefault`, loads the
    // packaged picture of the pad instead of the latest one.
    void GetPlayPreviewSpriteAsync(Engine::Component& owner, Engine::Vector2 size, OnPreview onComplete,
                                   bool useDefault = false) const;

    // Loads and checks the program. Throws if it is invalid.
    Programming::PProject GetInternalQbeProjectHandle() const;

private:
    ActivityDirectoryPtr directory;
};

// A group of activities, such as those of a product. It contains all activities whose metadata lists its `ContextId`.
struct ActivityGroup {
    int Id = 0;
    std::string Name, ContextId;

    friend bool operator==(const ActivityGroup&, const ActivityGroup&) = default;
    void Members(Common::JsonMembers& json);
};

} // namespace Kinetra
