#pragma once

#include "ActivityDirectory.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

namespace Kinetra {

// What the user picks and opens: a block program with its control pad. Cheap to copy; everything is read anew from its
// folder, so whoever needs several members takes `GetMetaData` once.
class Activity {
public:
    explicit Activity(ActivityDirectoryPtr newDirectory) : directory(std::move(newDirectory)) {}

    const ActivityDirectoryPtr& GetActivityDirectory() const { return directory; }
    const Guid& GetID() const { return directory->GetGuid(); }

    // Empty without project metadata; then a new name is dropped.
    std::string GetName() const;
    std::string GetModificationDate() const; // in UTC: 2024-05-01T13:45:07
    void SetName(const std::string& name);

    // What developers set for this activity, else what its folder says.
    ActivityMetaData GetMetaData() const;
    // All that is changed becomes one write.
    void ChangeMetaData(const std::function<void(ActivityMetaData&)>& change);
    // `Internal` and unknown ones are `Beginner`, here and when they are set.
    ExpertiseLevel GetExpertiseLevel() const;
    void SetExpertiseLevel(ExpertiseLevel level);

    // Made only as large as it takes to fill `size`, in pixels; white where there is none. Whoever is gone by then gets
    // no answer.
    using OnPreview = std::function<void(const Engine::SpritePtr& picture)>;
    void GetCodePreviewSpriteAsync(Engine::Component& owner, Engine::Vector2 size, OnPreview onComplete) const;
    // The picture of the control pad, or else that of the program.
    void GetPlayPreviewSpriteAsync(Engine::Component& owner, Engine::Vector2 size, OnPreview onComplete,
                                   bool useDefault = false) const;

    // Checked; an error if the program is wrong.
    Programming::PProject GetInternalQbeProjectHandle() const;

private:
    ActivityDirectoryPtr directory;
};

// Activities that belong together, such as those of a product: all whose metadata names the context.
struct ActivityGroup {
    int Id = 0;
    std::string Name, ContextId;

    friend bool operator==(const ActivityGroup&, const ActivityGroup&) = default;
    void Members(Common::JsonMembers& json);
};

} // namespace Kinetra
