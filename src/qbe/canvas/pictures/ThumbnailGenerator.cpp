/*
 * Renders the canvas with a camera of its own and hands each picture to the callback of its
 * request. Requests wait in `requests` until the end of the frame, when one routine takes them
 * all. Sprites are delivered at once, while PNGs first pass through `encodings`, which is polled
 * on each update. `unanswered` counts a request from `Add` until `Answer` has run its callback.
 */
#include "ThumbnailGenerator.h"

#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "engine/core/Numbers.h"
#include "engine/draw/Assets.h"
#include "engine/draw/PictureCodec.h"
#include "engine/services/Culture.h"
#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "foundation/logging/Log.h"
#include "qbe/canvas/CanvasScene.h"

namespace Programming {

using namespace Engine;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.ThumbnailGenerator");

void ThumbnailGenerator::Initialize(const Common::ManagerBundle* managers) {
    cameraManager = managers->GetManager<CameraManager>();
    screenSize = Screen::Current().size;
    auto &canvasCamera = cameraManager->ProgrammingCamera(), &camera = GetObject().Get<Camera>();
    camera.Rect().SetWorldPosition(canvasCamera.Rect().WorldPosition());
    camera.SetOrthographicSize(canvasCamera.OrthographicSize());
    Instance = this;
}

void ThumbnailGenerator::GenerateThumbnail(const ThumbnailView& view, OnDone whenDone) {
    Add(view, [this, whenDone = std::move(whenDone)](MaybePicture picture) {
        std::shared_ptr<Sprite> sprite;
        if (picture) {
            sprite = MakeSprite(*std::move(picture));
            LocalTime now(Clock::Current().Utc().time_since_epoch());
            sprite->name = "Thumbnail: " + Cultures::Known().DateAndTime(Culture::Current(), now);
        }
        Answer([&] { whenDone(sprite); });
    });
}

void ThumbnailGenerator::GeneratePng(const ThumbnailView& view, OnEncoded whenDone) {
    Add(view, [this, whenDone = std::move(whenDone)](MaybePicture picture) {
        if (!picture)
            return Answer([&] { whenDone(std::nullopt); });
        // The closure owns the picture, because it runs on another thread and may outlive this
        // callback.
        auto encode = [picture = *std::move(picture)] { return IPictureCodec::Current().EncodePng(picture); };
        encodings.push_back({std::async(std::launch::async, std::move(encode)), whenDone});
    });
}

void ThumbnailGenerator::Add(const ThumbnailView& view, std::function<void(MaybePicture)> whenTaken) {
    Request request{view, std::move(whenTaken)};
    // The position is fixed now, but a missing zoom is looked up only when the picture is taken.
    if (!view.CameraWorldPosition)
        request.view.CameraWorldPosition = cameraManager->CurrentPosition();
    requests.push_back(std::move(request));
    ++unanswered;
    // If the component is not running, the callback is called at once and gets no picture.
    // Otherwise only the first request in the queue starts a routine, which also takes those that
    // follow.
    if (!IsRunning())
        AnswerAll();
    else if (requests.size() == 1)
        StartRoutine(TakeAtEndOfFrame(this));
}

Routine ThumbnailGenerator::TakeAtEndOfFrame(ThumbnailGenerator* self) {
    co_await EndOfFrame();
    self->TakeAll();
}

void ThumbnailGenerator::TakeAll() {
    // The queue is emptied first, so a callback can add requests without disturbing this loop.
    for (auto& request : std::exchange(requests, {}))
        request.whenTaken(Take(request.view));
}

ThumbnailGenerator::MaybePicture ThumbnailGenerator::Take(const ThumbnailView& view) {
    if (!IsRunning() || IsGone())
        return std::nullopt;
    auto& camera = GetObject().Get<Camera>();
    camera.Rect().SetWorldPosition({*view.CameraWorldPosition});
    float zoom = view.Zoom.value_or(0);
    camera.SetOrthographicSize(zoom > 0 ? zoom : cameraManager->CurrentZoom());
    // Clears the bit of the scenery: if its layer were 3, a mask of 15 would become 7.
    camera.SetLayerMask(view.CullingMask & ~(1u << LayerManager::SceneryLayer));
    camera.SetBackground(view.BackgroundColor);
    auto size = view.Dimensions.value_or(screenSize);

    // Collects only canvases that are disabled now, so that `show(false)` does not hide the
    // others.
    std::vector<Canvas*> hidden;
    for (auto& object : GetObject().Parent()->Children())
        if (auto canvas = object->Find<Canvas>(); canvas && !canvas->IsEnabled())
            hidden.push_back(canvas);
    auto show = [&](bool visible) {
        for (auto canvas : hidden)
            canvas->SetEnabled(visible);
    };
    show(true);
    MaybePicture picture;
    // An exception must not skip `show(false)`, or the hidden canvases would stay visible.
    try {
        picture = IRenderer::Current().Render(camera, Truncate(size.x), Truncate(size.y));
    } catch (const std::exception& error) {
        log.Warn("There is no thumbnail: ", error.what());
    }
    show(false);
    return picture;
}

void ThumbnailGenerator::AnswerEncoded(bool wait) {
    std::vector<Encoding> done;
    // Finished encodings leave the list before any callback runs, because a callback may change
    // the list.
    std::erase_if(encodings, [&](Encoding& encoding) {
        bool isDone = wait || encoding.png.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        if (isDone)
            done.push_back(std::move(encoding));
        return isDone;
    });
    for (auto& encoding : done) {
        std::optional<std::string> png;
        Guard("the encoding of a thumbnail", [&] { png = encoding.png.get(); });
        Answer([&] { encoding.whenDone(png); });
    }
}

void ThumbnailGenerator::AnswerAll() {
    // Taking pictures can add encodings, and callbacks can add requests, so this repeats until
    // both lists are empty.
    while (!requests.empty() || !encodings.empty()) {
        TakeAll();
        AnswerEncoded(true);
    }
}

void ThumbnailGenerator::Answer(const std::function<void()>& answer) {
    Guard("a thumbnail's receiver", answer);
    // Counts down after the callback, so that `ThumbnailManager`, which waits for 0, also waits
    // for a file saved in the callback.
    --unanswered;
}

} // namespace Programming
