#pragma once

#include "engine/draw/Renderer.h"
#include "qbe/canvas/camera/CameraManager.h"

#include <future>

namespace Programming {

// What a picture of the canvas shows.
struct ThumbnailView {
    std::uint32_t CullingMask = 0;
    std::optional<Engine::Vector2> CameraWorldPosition{}; // none: where the canvas's camera is now
    std::optional<float> Zoom{};                          // none, or 0: the canvas's, when the picture is taken
    std::optional<Engine::Vector2> Dimensions{};          // in pixels; none: those of the screen
    Engine::Color BackgroundColor{0, 0, 0, 0};
};

// Takes pictures of blocks, without the mat that they lie on. Each is taken at the end of a frame, when all of it is in
// place, also of a canvas that is hidden.
class ThumbnailGenerator final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<ThumbnailGenerator> Instance;

    ThumbnailGenerator() = default;
    ThumbnailGenerator(const ThumbnailGenerator&) = delete;

    // Every request is answered: with nothing where no picture can be made, and by `TearDown` at the latest.
    using OnDone = std::function<void(const Engine::SpritePtr& picture)>;
    using OnEncoded = std::function<void(const std::optional<std::string>& png)>;
    // To be shown.
    void GenerateThumbnail(const ThumbnailView& view, OnDone whenDone);
    // To be stored. It is encoded on another thread, so the answer comes some frames later.
    void GeneratePng(const ThumbnailView& view, OnEncoded whenDone);

    // Without waiting for the end of a frame.
    void AnswerAll();
    // Until all requests are answered.
    bool GeneratingThumbnail() const { return unanswered > 0; }

    // As it stood for the last picture. It never draws by itself.
    const Engine::Camera& SnapShotCamera() const { return GetObject().Get<Engine::Camera>(); }

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override { AnswerAll(); }
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::DependsOn<CameraManager>(); }

    void Update() override { AnswerEncoded(false); }
    void Disabled() override { AnswerAll(); }

private:
    using MaybePicture = std::optional<Engine::Picture>;
    struct Request {
        ThumbnailView view;
        std::function<void(MaybePicture)> whenTaken;
    };
    struct Encoding {
        std::future<std::string> png;
        OnEncoded whenDone;
    };

    void Add(const ThumbnailView& view, std::function<void(MaybePicture)> whenTaken);
    static Engine::Routine TakeAtEndOfFrame(ThumbnailGenerator* self);
    void TakeAll();
    MaybePicture Take(const ThumbnailView& view);
    void AnswerEncoded(bool wait);
    void Answer(const std::function<void()>& answer);

    Engine::Ref<CameraManager> cameraManager;
    Engine::Vector2 screenSize;
    std::vector<Request> requests;
    std::vector<Encoding> encodings;
    int unanswered = 0;
};

} // namespace Programming
