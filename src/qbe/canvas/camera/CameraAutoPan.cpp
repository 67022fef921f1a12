#include "CameraAutoPan.h"

#include "engine/core/Clock.h"
#include "engine/services/Screen.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/ui/tweening/Easings.h"

namespace Programming {

using namespace Engine;

void CameraEdgeAutoPan::Initialize(const Common::ManagerBundle* managers) {
    cameraManager = managers->GetManager<CameraManager>();
    snapping = managers->GetManager<SnapSystemFacade>();
    drags = snapping->BlockDraggingNewPosition.Connect(this, [this](Vector2 position) {
        if (!cameraManager->LockPan)
            lastDragPosition = position;
    });
    screenChanges = Screen::Current().Changed.Connect(this, [this] { OnRescaled(); });
    OnRescaled();
}

void CameraEdgeAutoPan::TearDown() {
    drags.End();
    screenChanges.End();
}

void CameraEdgeAutoPan::OnRescaled() {
    constexpr float border = 0.15f;
    screen = Screen::Current().size;
    auto [w, h] = screen;
    auto& covered = cameraManager->EdgeOffsetPercentages;
    still = {Area{w * border / 2, h * border / 2, w * (1 - border), h * (1 - border)},
             {0, 0, w * covered.Left, h},
             {w * (1 - covered.Right), 0, w * covered.Right, h},
             {0, h * (1 - covered.Top), w, h * covered.Top},
             {0, 0, w, h * covered.Bottom}};
}

bool CameraEdgeAutoPan::IsPanPossible() const {
    return snapping->AnyBlockCurrentlyBeingDragged() && std::ranges::none_of(still, [&](auto& area) {
               Vector2 low = area.Min(), high = area.Max(), at = lastDragPosition;
               return at.x >= low.x && at.y >= low.y && at.x <= high.x && at.y <= high.y;
           });
}

void CameraEdgeAutoPan::Update() {
    if (!IsPanPossible())
        return;
    constexpr float speed = 750; // at the screen's edge, in pixels a second
    Vector2 low = still[0].Min(), high = still[0].Max(), finger = lastDragPosition;
    Vector2 nearest{std::clamp(finger.x, low.x, high.x), std::clamp(finger.y, low.y, high.y)};
    float depth = (finger - nearest).Length();
    Vector2 way = (finger - nearest) / depth;
    // To the edge of the screen, in that direction.
    auto along = [](float at, float size, float step) {
        return step == 0 ? std::numeric_limits<float>::infinity() : ((step > 0 ? size : 0) - at) / step;
    };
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
