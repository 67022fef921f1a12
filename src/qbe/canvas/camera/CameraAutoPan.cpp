/*
 * Pans the canvas under a dragged block and moves the view to fit a value picker. Drag events
 * store the finger's position, and `Update` turns the last one into a pan each frame, so the
 * canvas keeps moving while the finger rests near an edge. For the picker, the camera and the
 * picker are animated separately, with the same duration and easing, while input is locked.
 */
#include "CameraAutoPan.h"

#include "engine/core/Clock.h"
#include "engine/services/Screen.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/ui/tweening/Easings.h"
#include "qbe/canvas/drag/DropZones.h"

namespace Programming {

using namespace Engine;

void CameraEdgeAutoPan::Initialize(const Common::ManagerBundle* managers) {
    cameraManager = managers->GetManager<CameraManager>();
    snapping = managers->GetManager<SnapSystemFacade>();
    drags = snapping->BlockDraggingNewPosition.Connect(this, [this](Vector2 position) {
        if (!cameraManager->LockPan)
            lastDragPosition = position;
    });
}

void CameraEdgeAutoPan::TearDown() {
    drags.End();
}

// The part of the screen where dragged blocks do not move the canvas.
static Area MiddleOfScreen() {
    constexpr float border = 0.15f;
    // Half of the border lies on each side: on a screen 1000 pixels wide, the middle runs from 75
    // to 925.
    Vector2 screen = Screen::Current().size, low = screen * (border / 2), size = screen * (1 - border);
    return {low.x, low.y, size.x, size.y};
}

bool CameraEdgeAutoPan::IsPanPossible() const {
    return snapping->AnyBlockCurrentlyBeingDragged() && !MiddleOfScreen().Contains(lastDragPosition) &&
           !cameraManager->IsUnderPanel(lastDragPosition) && !DropZones::Current().GetFirstAcceptingDropZone();
}

void CameraEdgeAutoPan::Update() {
    auto middle = MiddleOfScreen();
    // Comes before the check below, so that `origin` is dropped even in frames that cannot pan.
    if (!snapping->AnyBlockCurrentlyBeingDragged() || middle.Contains(lastDragPosition))
        origin.reset();
    if (!IsPanPossible())
        return;
    // How fast the canvas moves while the finger is at the edge of the screen, in pixels a second.
    constexpr float speed = 750;
    Vector2 screen = Screen::Current().size, low = middle.Min(), high = middle.Max(), finger = lastDragPosition;
    if (origin) {
        // For a block taken at x = 60 on a screen 1000 wide, the low limit falls from 75 to 30,
        // and the canvas rests until the finger is left of 30. Taken at 500, the limit stays at
        // 75.
        low = {std::min(low.x, origin->x / 2), std::min(low.y, origin->y / 2)};
        high = {std::max(high.x, (origin->x + screen.x) / 2), std::max(high.y, (origin->y + screen.y) / 2)};
    }
    Vector2 nearest{std::clamp(finger.x, low.x, high.x), std::clamp(finger.y, low.y, high.y)};
    float depth = (finger - nearest).Length();
    if (depth == 0)
        return; // avoids a division by zero; the speed is 0 here
    Vector2 way = (finger - nearest) / depth;
    // Returns the distance from `nearest` to the edge of the screen in the direction of `way`, for one axis. The edge
    // that is reached first counts.
    auto along = [](float at, float size, float step) {
        return step == 0 ? std::numeric_limits<float>::infinity() : ((step > 0 ? size : 0) - at) / step;
    };
    // With a low limit of 75, a finger at x = 30 and middle height is 45 deep in a border of 75,
    // which gives 45 / 75 * 750 = 450 pixels a second.
    float border = std::min(along(nearest.x, screen.x, way.x), along(nearest.y, screen.y, way.y));
    cameraManager->PanBy(way * (depth / border * speed * Time().DeltaTime()));
}

namespace {

constexpr float moveSeconds = 0.1f;

Routine CallNextFrame(std::function<void()> action) {
    co_await NextFrame();
    if (action)
        action();
}

} // namespace

void CameraAutoPan::MoveCameraToFitAdorner(Object& adorner, Vector2 delta, std::function<void()> onComplete) {
    auto& locker = *Common::InteractionLocker::Instance;
    if (delta.Length() < 1e-5f) {
        locker.LockInteraction(this, 2 * Time().DeltaTime());
        StartRoutine(CallNextFrame(std::move(onComplete)));
        return;
    }
    auto& camera = *CameraManager::Instance;
    // World y points up, `delta` y down. The picker moves by `way` in pixels, and the camera moves
    // the opposite way, converted to world units.
    Vector2 way{-delta.x, delta.y};
    camera.AnimateCameraTo(camera.CurrentPosition() - way * camera.PixelsToWorld(), camera.CurrentZoom(), moveSeconds);
    StopRoutine(animation);
    locker.LockInteraction(this, moveSeconds + 0.01f);
    animation = StartRoutine(Move(adorner, way, std::move(onComplete)));
}

Routine CameraAutoPan::Move(Ref<Object> adorner, Vector2 way, std::function<void()> onComplete) {
    static const auto easeInOut = Tweening::Easings::SineInOut();
    auto place = [](Object& object, Vector2 position) {
        object.Rect().SetWorldPosition({position, object.Rect().WorldPosition().z});
    };
    Vector2 from = adorner->Rect().WorldPosition().Flat();
    double start = Time().UnscaledTime();
    // If the picker is destroyed meanwhile, the loop ends early and `onComplete` still runs. The
    // loop can end before the easing reaches 1, so the exact end position is set after it.
    for (float done = 0; done < 1 && adorner; done = static_cast<float>(Time().UnscaledTime() - start) / moveSeconds) {
        place(*adorner, from + way * easeInOut.Evaluate(done));
        co_await NextFrame();
    }
    if (adorner)
        place(*adorner, from + way);
    if (onComplete)
        onComplete();
}

} // namespace Programming
