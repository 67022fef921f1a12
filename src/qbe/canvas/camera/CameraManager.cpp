/*
 * Holds the view of the canvas as the position of this object and the orthographic size of its
 * camera, and reports changes of both through `OnCameraChanged`. The limits of the position come
 * from the background, which `EnsureWorldBoundsUpdated` sizes around the blocks and the current
 * view. Panning and pinching may pass the limits with growing resistance, until `AdjustCamera`
 * animates the view back. Animations share their target in `animatedPosition` and `animatedZoom`,
 * so that panning and further zoom steps can change it on the way. `Initialize` must run first,
 * because it finds the background.
 */
#include "CameraManager.h"

#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "engine/services/Screen.h"
#include "foundation/ui/tweening/Easings.h"
#include "foundation/util/Approximately.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/records/FeatureManager.h"
#include "qbe/views/CanvasLinks.h"

namespace Programming {

using namespace Engine;

namespace {

constexpr float springSeconds = 0.7f;

// How much of a movement of the fingers is applied while the view is beyond its limits: everything close to the limits,
// but only 4 percent far beyond them.
const Curve deceleration({{0, 1, -2, -2}, {1, 0.04f, 0, 0}});
// Replaces `deceleration` when two fingers zoom back towards the limits. The view then follows more easily: far beyond
// the limits, 25 percent of a movement is applied instead of 4.
const Curve acceleration = Curve::Linear(0, 1, 1, 0.25f);

bool IsNear(Vector2 a, Vector2 b) {
    return (a - b).Length() < 1e-5f;
}

// The corners may come in either order. If the view is larger than the background, the lower limit
// exceeds the upper one, which `std::clamp` does not allow.
Vector2 Clamp(Vector2 point, Vector2 a, Vector2 b) {
    auto clamp = [](float x, float from, float to) { return std::clamp(x, std::min(from, to), std::max(from, to)); };
    return {clamp(point.x, a.x, b.x), clamp(point.y, a.y, b.y)};
}

Area Including(Area area, Vector2 point) {
    Vector2 low{std::min(area.x, point.x), std::min(area.y, point.y)};
    Vector2 high{std::max(area.Max().x, point.x), std::max(area.Max().y, point.y)};
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

Ref<CameraManager> CameraManager::Instance;

void CameraManager::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    auto root = GetObject().Parent();
    for (auto& canvas : root->Children())
        for (auto& object : canvas->Children())
            if (object->Tag() == CanvasScene::BackgroundTag)
                canvasBackground = *object;
    if (!canvasBackground)
        throw std::logic_error("The canvas has no background.");
    if (auto& platform = Common::PlatformUtil::PlatformSettings) {
        minZoom = platform->MinZoom();
        maxZoom = platform->MaxZoom();
        SetCurrentZoom(platform->DefaultZoom());
    }
    ProgrammingCamera().SetLayerMask(1u << LayerManager::RenderLayer | 1u << LayerManager::SceneryLayer);
    auto& links = CanvasLinks::Current();
    links.CameraZoom = [self = Instance] {
        return CanvasLinks::Zoom{self->CurrentZoom(), self->minZoom, self->maxZoom};
    };
    links.PixelsToWorld = [self = Instance](Vector2 pixels) { return self->ScreenToWorldPoint(pixels); };
    screenChanges = Screen::Current().Changed.Connect(this, [this] { FitBackground(); });
    FitBackground();
}

// Pixels count from the lower left corner. With `Left` = 0.25 on a screen 1000 wide, x = 200 gives
// 0.2 and is covered.
bool CameraManager::IsUnderPanel(Vector2 pixels) const {
    Vector2 place = pixels / Screen::Current().size;
    auto& covered = EdgeOffsetPercentages;
    return place.x < covered.Left || place.x > 1 - covered.Right || place.y < covered.Bottom ||
           place.y > 1 - covered.Top;
}

// `minZoom` also sets the scale of the canvas, so it needs the whole `FitBackground`. A new
// `maxZoom` only changes how far the background must reach.
void CameraManager::SetMinZoom(float zoom) {
    minZoom = zoom;
    FitBackground();
}

void CameraManager::SetMaxZoom(float zoom) {
    maxZoom = zoom;
    EnsureWorldBoundsUpdated();
}

float CameraManager::ActiveMinZoom() const {
    constexpr float debugZoom = 2;
    auto features = FeatureManager::Instance.Get();
    return features && features->FeatureIsEnabled(Feature::DebugZoom) ? debugZoom : minZoom;
}

void CameraManager::SetCurrentPosition(Vector2 position) {
    if (IsNear(position, CurrentPosition()))
        return;
    Rect().SetWorldPosition({position, Rect().WorldPosition().z});
    Guard("who follows the camera", [&] { OnCameraChanged(position, CurrentZoom()); });
}

void CameraManager::SetCameraWorldPosition(Vector2 position) {
    SetCurrentPosition(position);
    StartRoutine(LimitAfterFrame(this));
}

Routine CameraManager::LimitAfterFrame(CameraManager* camera) {
    co_await EndOfFrame();
    camera->EnsureWorldBoundsUpdated();
    camera->SetCurrentPosition(camera->ClampedPosition(camera->CurrentZoom()));
}

// Does not check the limits, since a pinch may pass them. Callers that need a zoom within the
// limits must clamp it first.
void CameraManager::SetCurrentZoom(float zoom) {
    if (zoom == CurrentZoom())
        return;
    ProgrammingCamera().SetOrthographicSize(zoom);
    Guard("who follows the camera", [&] { OnCameraChanged(CurrentPosition(), zoom); });
}

void CameraManager::ZoomTo(float zoom) {
    bool isAllowed = zoom >= ActiveMinZoom() && zoom <= maxZoom;
    SetCurrentZoom(isAllowed ? zoom : Common::PlatformUtil::PlatformSettings->DefaultZoom());
}

float CameraManager::PixelsToWorld() const {
    // At zoom 5, 10 units fill the height, so on a screen 1000 pixels high, one pixel is 0.01
    // units.
    return 2 * CurrentZoom() / Screen::Current().size.y;
}

Vector2 CameraManager::ScreenSize(float zoom) const {
    return Screen::Current().size * (2 * zoom / Screen::Current().size.y);
}

// Returns the nearest allowed position for a view of this zoom, without moving the camera. With no
// panels, a background from 0 to 100 and a view 20 wide, x stays between 10 and 90.
Vector2 CameraManager::ClampedPosition(float zoom) const {
    Area background = canvasBackground->Rect().WorldArea();
    Vector2 seen = ScreenSize(zoom);
    auto& covered = EdgeOffsetPercentages;
    return Clamp(CurrentPosition(), background.Min() + seen / 2 - seen * Vector2{covered.Right, covered.Bottom},
                 background.Max() - seen / 2 + seen * Vector2{covered.Left, covered.Top});
}

float CameraManager::ClampedZoom() const {
    // The fixed debug limit can be above `maxZoom`. The upper bound is raised to it, because
    // `std::clamp` needs ordered bounds.
    return std::clamp(CurrentZoom(), ActiveMinZoom(), std::max(ActiveMinZoom(), maxZoom));
}

void CameraManager::PanBy(Vector2 deltaPosition) {
    if (LockPan)
        return;
    // The overshoot is a fraction of the visible size, separately for each axis. At 0 the full
    // movement applies; at 0.4, the factor 2.5 reaches the end of the curve, where 4 percent is
    // left.
    Vector2 beyond = (ClampedPosition(CurrentZoom()) - CurrentPosition()) / ScreenSize(CurrentZoom());
    auto left = [](float overshoot) { return deceleration.Evaluate(std::min(std::abs(overshoot), 1.0f) * 2.5f); };
    Vector2 move = deltaPosition * PixelsToWorld() * Vector2{left(beyond.x), left(beyond.y)};
    animatedPosition = animatedPosition + move; // an animation that is running continues from the new position
    SetCurrentPosition(CurrentPosition() + move);
}

// Changes the zoom by this much, or by less if it is beyond its limits.
void CameraManager::ZoomBy(float difference) {
    constexpr float largestStep = 1, closest = 0.5f;
    if (difference == 0)
        return;
    float step = std::clamp(difference, -largestStep, largestStep);
    float beyond = ClampedZoom() - CurrentZoom();
    // The offset reaches 1 at twice `maxZoom` or at half the lower limit. With limits of 5 and 20,
    // zoom 25 gives 5 / 20 = 0.25 and zoom 4 gives 2 * 1 / 5 = 0.4.
    float offset = beyond < 0 ? -beyond / maxZoom : 2 * beyond / ActiveMinZoom();
    float share = std::min(offset, 1.0f);
    // A larger offset than at the previous step means that the view is still moving away from the
    // limits. Within the limits, the offset is 0 and the step stays whole.
    if (lastZoomOffset < offset)
        step *= deceleration.Evaluate(share);
    else if (offset > 0)
        step *= acceleration.Evaluate(share);
    lastZoomOffset = offset;
    SetCurrentZoom(std::max(CurrentZoom() + step, closest));
}

void CameraManager::ZoomBy(Vector2 oldP1, Vector2 oldP2, Vector2 newP1, Vector2 newP2) {
    if (LockZoom)
        return;
    // Scales the canvas as far as the fingers spread, so that each finger stays on its block on screens of all sizes.
    auto apart = [](Vector2 a, Vector2 b) { return std::max((b - a).Length(), 1.0f); };
    Vector2 middle = (newP1 + newP2) / 2, place = ScreenToWorldPoint(middle);
    // Fingers that spread from 100 to 125 pixels at zoom 4 give 4 * (0.8 - 1) = -0.8. The minimum
    // distance of one pixel prevents a division by zero.
    ZoomBy(CurrentZoom() * (apart(oldP1, oldP2) / apart(newP1, newP2) - 1));
    // The zoom has changed which world point lies below `middle`. This shift brings `place` back
    // there.
    SetCurrentPosition(CurrentPosition() + place - ScreenToWorldPoint(middle));
}

void CameraManager::ZoomInSteps(float steps) {
    bool onTheWay = IsAnimating();
    // Counts from the target of a running animation, so quick notches add up: on the way from 5 to
    // 6, one more step leads to 7, wherever the view is now.
    float zoom = (onTheWay ? animatedZoom : CurrentZoom()) + steps;
    AnimateCameraTo(onTheWay ? animatedPosition : CurrentPosition(), std::clamp(zoom, minZoom, maxZoom), springSeconds);
}

void CameraManager::AdjustCamera() {
    float zoom = ClampedZoom();
    Vector2 position = ClampedPosition(zoom);
    // Calls `StartAnimation` directly. `AnimateCameraTo` would first extend the background around
    // the current view, and the limits with it.
    if (!IsNear(position, CurrentPosition()) || !Common::Approximately(zoom, CurrentZoom()))
        StartAnimation(position, zoom, springSeconds);
}

void CameraManager::AnimateCameraTo(Vector2 position, float zoom, float seconds) {
    StopAnimation();
    EnsureWorldBoundsUpdated(position - CurrentPosition());
    StartAnimation(position, zoom, seconds);
}

void CameraManager::StartAnimation(Vector2 position, float zoom, float seconds) {
    StopAnimation();
    // The target must be set before the routine starts, because `Animate` compares
    // `animatedPosition` with its own `position`.
    animatedPosition = position;
    animatedZoom = zoom;
    animation = StartRoutine(Animate(this, position, zoom, seconds));
}

Routine CameraManager::Animate(CameraManager* camera, Vector2 position, float zoom, float seconds) {
    static const auto easeInOut = Tweening::Easings::SineInOut();
    double start = Time().UnscaledTime();
    Vector2 startPosition = camera->CurrentPosition();
    float startZoom = camera->CurrentZoom();
    for (float done = 0; done < 1; done = static_cast<float>(Time().UnscaledTime() - start) / seconds) {
        float way = easeInOut.Evaluate(done);
        // `PanBy` may have moved the target since the animation began.
        Vector2 panned = camera->animatedPosition - position;
        camera->SetCurrentPosition(Lerp(startPosition, position, way) + panned);
        camera->SetCurrentZoom(Lerp(startZoom, zoom, way));
        co_await NextFrame();
    }
    camera->ArriveAnimated();
}

void CameraManager::ArriveAnimated() {
    // Must be read before the zoom is set, because afterwards both values are equal.
    bool zooms = CurrentZoom() != animatedZoom;
    SetCurrentPosition(animatedPosition);
    SetCurrentZoom(animatedZoom);
    if (zooms)
        EnsureWorldBoundsUpdated();
}

void CameraManager::FinishAnimation() {
    // Without a running animation, the stored target may be old, and the view would jump to it.
    if (!IsAnimating())
        return;
    StopAnimation();
    ArriveAnimated();
}

CameraManager::View CameraManager::ViewOfAllBlocks(Vector2 shown) const {
    auto& blocks = contentWorldBounds;
    // The axis that needs more room decides: blocks of 20 by 6 in an area of 4 by 2 need zoom 5
    // for the width and 3 for the height, so 5.
    float fit = std::max(blocks.width / shown.x, blocks.height / shown.y);
    float zoom = std::max(ActiveMinZoom(), std::clamp(fit, minZoom, maxZoom));
    Vector2 half = shown * zoom / 2;
    // Blocks that fit are centred. Otherwise the view starts at their left or upper edge: with
    // blocks from x = 0 to 40 and `half.x` = 10, the centre is 10, not 20.
    return {{std::min(blocks.Center().x, blocks.x + half.x), std::max(blocks.Center().y, blocks.Max().y - half.y)},
            zoom};
}

void CameraManager::ZoomToFit(const Rectangle* target) {
    EnsureWorldBoundsUpdated();
    auto& covered = EdgeOffsetPercentages;
    View view;
    if (target) {
        view = {target->WorldArea().Center(), minZoom};
    } else {
        auto left = [](float oneSide, float other) { return std::max(1 - oneSide - other, 0.01f); };
        view = ViewOfAllBlocks(ScreenSize(1) *
                               Vector2{left(covered.Left, covered.Right), left(covered.Top, covered.Bottom)});
    }
    // Centres the view in the uncovered part. With only `Left` = 0.2, the camera moves left by a
    // tenth of the visible width, which puts the centre at 60 percent of the screen, midway
    // between 20 and 100.
    Vector2 shift{covered.Right - covered.Left, covered.Top - covered.Bottom};
    AnimateCameraTo(view.Center + shift * ScreenSize(view.Zoom) / 2, view.Zoom, springSeconds);
}

// Scales the background so that one unit is one pixel at `minZoom`, where blocks look largest.
void CameraManager::FitBackground() {
    auto& canvas = canvasBackground->Parent()->Rect();
    canvas.SetLocalScale(2 * minZoom / Screen::Current().size.y);
    canvas.SetSize(Screen::Current().size);
    // Must come after the new scale, which is used to convert the size of the background.
    EnsureWorldBoundsUpdated();
}

// Computes the bounds afresh from the blocks and the camera, so the background can also shrink.
// Since `ClampedPosition` reads the background, each call can move the limits of the view.
void CameraManager::EnsureWorldBoundsUpdated(Vector2 delta) {
    auto view = GetObject().Parent()->FindInChildren<ProgrammingCanvasView>();
    contentWorldBounds = view->CalculateCanvasContentWorldBounds();
    Vector2 margin = ScreenSize(minZoom) * 1.75f, farthest = ScreenSize(maxZoom);
    auto bounds = Including(contentWorldBounds, contentWorldBounds.Min() - margin);
    bounds = Including(bounds, contentWorldBounds.Max() + margin);
    if (!IsNear(delta, {}))
        bounds = Including(bounds, bounds.Min() + delta);
    // Makes the canvas large enough to fill the screen even if the user now zooms out to `maxZoom`, where blocks look
    // smallest.
    auto& covered = EdgeOffsetPercentages;
    for (Vector2 place : {Vector2{covered.Left, 0}, Vector2{-covered.Right, 0}, Vector2{0, -covered.Top},
                          Vector2{0, covered.Bottom}, Vector2{1, 1}})
        bounds = Including(bounds, CurrentPosition() + (place - Place::Center) * farthest);
    auto& background = canvasBackground->Rect();
    background.SetWorldPosition({bounds.Center()});
    background.SetSize(bounds.Size() / background.WorldScale());
}

} // namespace Programming
