#pragma once

#include "ThumbnailGenerator.h"
#include "qbe/files/Url.h"
#include "qbe/persistence/PersistenceManager.h"

namespace Programming {

// The picture that lies in a project's folder, under the name that its metadata gives it.
class ThumbnailManager final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<ThumbnailManager> Instance;

    Engine::Event<const ProjectInfo&> OnThumbnailUpdated;

    // None where there is no picture that can be read. That is known at once if there is no such file.
    using OnLoaded = std::function<void(const Engine::SpritePtr& picture)>;
    void LoadThumbnail(const ProjectInfo& project, OnLoaded whenLoaded);
    // Throws what the folder throws.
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
