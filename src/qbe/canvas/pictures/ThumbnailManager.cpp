#include "ThumbnailManager.h"

#include "engine/core/Guard.h"
#include "qbe/files/pictures/LoadOperation.h"

namespace Programming {

using namespace Engine;

void ThumbnailManager::Initialize(const Common::ManagerBundle* managers) {
    generator = managers->GetManager<ThumbnailGenerator>();
    Instance = this;
}

// Returns null if the file does not exist, or if its name leads out of the project's folder.
static std::optional<Url> FindThumbnail(const ProjectInfo& project) {
    auto& name = project.Thumbnail();
    try {
        if (name && project.ProjectLocation->FileExists(*name))
            return FilePath(project.ProjectLocation->DebugName()).Combine(*name).ToUrl(false);
    } catch (const std::runtime_error& refusal) {
        Report(MessageKind::Error, refusal.what());
    }
    return std::nullopt;
}

void ThumbnailManager::LoadThumbnail(const ProjectInfo& project, OnLoaded whenLoaded) {
    if (auto file = FindThumbnail(project))
        StartRoutine(Load(this, *file, std::move(whenLoaded)));
    else
        whenLoaded(nullptr);
}

Routine ThumbnailManager::Load(ThumbnailManager* self, Url file, OnLoaded whenLoaded) {
    // Waits for all pictures that are being taken, because the requested one may be among them.
    Until isWritten{[self] { return !self->generator || !self->generator->GeneratingThumbnail(); }};
    if (!isWritten.holds())
        co_await isWritten;
    SpriteLoadOperation loading(file, "ThumbnailManager");
    Until isLoaded{[&loading] { return loading.IsDone(); }};
    co_await isLoaded;
    if (auto error = loading.ErrorText(); !error.empty())
        Report(MessageKind::Error, error);
    whenLoaded(loading.Result());
}

void ThumbnailManager::SaveThumbnail(PProject& project, std::string_view png) {
    project.ProjectLocation->SaveBinaryData(project.metaData->thumbnail.value(), png);
    OnThumbnailUpdated(ProjectInfo(project));
}

} // namespace Programming
