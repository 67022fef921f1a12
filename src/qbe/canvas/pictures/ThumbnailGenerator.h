#pragma once

#include "engine/draw/Renderer.h"
#include "qbe/canvas/camera/CameraManager.h"

#include <future>

namespace Programming {

// What a picture of the canvas shows.
struct ThumbnailView {
    std::uint32_t CullingMask = 0;
    std::optional<Engine::Vector2> CameraWorldPosition{}; // null: the position of the canvas's camera
    std::optional<float> Zoom{};                          // null or 0: the zoom of the canvas's camera
    std::optional<Engine::Vector2> Dimensions{}; // in pixels; null: the size of the screen when the app started
    Engine::Color BackgroundColor{0, 0, 0, 0};
};

// Takes pictures of blocks, without the background. Usually waits until the end of the frame, when the layout is
// complete. The pictures also show blocks whose canvas is hidden.
class ThumbnailGenerator final : public Engine::Component, public Common::IManager {
public:
    inline static Engine::Ref<ThumbnailGenerator> Instance;

    ThumbnailGenerator() = default;
    ThumbnailGenerator(const ThumbnailGenerator&) = delete;

    // The callback is always called, at the latest in `TearDown`. It gets null if no picture could be taken.
    using OnDone = std::function<void(const Engine::SpritePtr& picture)>;
    using OnEncoded = std::function<void(const std::optional<std::string>& png)>;
    // Takes a picture for display.
    void GenerateThumbnail(const ThumbnailView& view, OnDone whenDone);
    // Takes a picture that can be saved. It is encoded on another thread, so the callback usually comes in a later
    // frame.
    void GeneratePng(const ThumbnailView& view, OnEncoded whenDone);

    // Completes all requests now, without waiting for the end of the frame.
    void AnswerAll();
    // Returns whether there are requests that have not got their callback yet.
    bool GeneratingThumbnail() const { return unanswered > 0; }

    // Returns the camera that takes the pictures. It stays where it took the last one, so it can convert a position in
    // this picture to a position in the world.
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
