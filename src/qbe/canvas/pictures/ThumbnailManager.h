#pragma once

#include "ThumbnailGenerator.h"
#include "qbe/files/Url.h"
#include "qbe/persistence/PersistenceManager.h"

namespace Programming {

// Loads and saves the picture of a project. It is in the project's folder, and the metadata contains its file name.
class ThumbnailManager final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<ThumbnailManager> Instance;

    Engine::Event<const ProjectInfo&> OnThumbnailUpdated;

    // The callback gets the picture, or null if it cannot be read. If the file does not exist, `LoadThumbnail` calls
    // the callback immediately.
    using OnLoaded = std::function<void(const Engine::SpritePtr& picture)>;
    void LoadThumbnail(const ProjectInfo& project, OnLoaded whenLoaded);
    // Throws if the folder cannot save the file.
    void SaveThumbnail(PProject& project, std::string_view png);

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { generator.Reset(); }
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<ThumbnailGenerator>();
    }

private:
    static Engine::Routine Load(ThumbnailManager* self, Url file, OnLoaded whenLoaded);

    Engine::Ref<ThumbnailGenerator> generator;
};

} // namespace Programming
