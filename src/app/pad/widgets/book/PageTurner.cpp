#include "PageTurner.h"

#include "engine/core/Clock.h"
#include "engine/scene/Curve.h"
#include "foundation/ui/kit/Pieces.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

static constexpr float secondsAPage = 0.3f, width = PageTurner::PageWidth, height = PageTurner::PageHeight;

void PageTurner::Sheet::SetActive(bool isActive) const {
    leftPage->SetActive(isActive);
    rightPage->SetActive(isActive);
}

void PageTurner::Open(int newCount, std::function<Sheet(int)> newMake) {
    make = std::move(newMake);
    sheets.resize(std::size_t(newCount));
    SheetAt(0).SetActive(true);
    dropShadow->SetEnabled(false);
    // The first use of the blur effect takes a while. Using it now avoids a delay while pages turn.
    Blur(0.01f);
    tweener.OverSeconds(0.1f).Wait(this, [this] { Blur(0); });
}

const PageTurner::Sheet& PageTurner::SheetAt(int index) {
    auto& sheet = sheets[std::size_t(index)];
    if (!sheet.leftPage) {
        sheet = make(index);
        PlacePage(*sheet.leftPage, false);
        PlacePage(*sheet.rightPage, true);
        sheet.SetActive(false);
    }
    return sheet;
}

void PageTurner::PlacePage(Object& page, bool isRight) const {
    page.SetParent(*pageArea, Object::Keep::Local);
    auto& rect = page.Rect();
    rect.SetPivot(isRight ? Place::BottomRight : Place::BottomLeft);
    rect.SetSize({width, height});
    rect.SetAnchoredPosition({isRight ? width : -width, 0});
    rect.SetLocalEulerAngles({});
}

void PageTurner::TurnPage(int newDirection) {
    if (IsPageTurning() || !HasNeighbour(newDirection))
        return;
    PreparePageTurn(newDirection);
    TurnPageAutomatically(false);
}

void PageTurner::PreparePageTurn(int newDirection) {
    direction = newDirection;
    bool isForward = direction > 0;
    auto open = SheetAt(current), next = SheetAt(current + direction);
    next.SetActive(true);
    frontPage = isForward ? open.rightPage : open.leftPage;
    backPage = isForward ? next.leftPage : next.rightPage;
    frontPage->SetParent(*turningPages, Object::Keep::Local);
    pageShadow->SetAsLastSibling();
    backPage->SetParent(*turningPages, Object::Keep::Local);
    pageShadow->Rect().SetPivot(backPage->Rect().Pivot());
    turnMask->SetActive(true);
    dropShadow->SetEnabled(true);
    Fold({float(direction) * width, 0});
}

static Vector2 Rotated(Vector2 place, float degrees) {
    float angle = degrees * std::numbers::pi_v<float> / 180, c = std::cos(angle), s = std::sin(angle);
    return {place.x * c - place.y * s, place.x * s + place.y * c};
}

// Folds the turning page so that its corner lies at `newCorner`. The fold is halfway between this position and the
// corner's original position. The back of the page is the mirror image across the fold.
void PageTurner::Fold(Vector2 newCorner) {
    corner = newCorner;
    Vector2 origin{float(direction) * width, 0}, way = corner - origin;
    float length = way.Length(), share = std::min(length / (2 * width), 1.0f);
    float angle = length > 0 ? std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float> : direction > 0 ? 180.0f : 0;
    Vector2 fold = (origin + corner) / 2;

    auto& mask = turnMask->Rect();
    mask.SetAnchoredPosition(fold);
    mask.SetLocalEulerAngles({0, 0, angle - 90});
    turningPages->Rect().SetAnchoredPosition(Rotated(-fold, 90 - angle));
    turningPages->Rect().SetLocalEulerAngles({0, 0, 90 - angle});
    backPage->Rect().SetAnchoredPosition(corner);
    backPage->Rect().SetLocalEulerAngles({0, 0, 2 * angle});

    // The more upright the page is, the wider are its shadows.
    float lift = std::sin(share * std::numbers::pi_v<float>);
    pageShadow->Rect().SetAnchoredPosition(corner + Vector2{0, -14 * lift});
    pageShadow->Rect().SetLocalEulerAngles({0, 0, 2 * angle});
    auto& shadow = dropShadow->Rect();
    shadow.SetSize({4 * width, 26 * lift});
    shadow.SetAnchoredPosition(fold);
    shadow.SetLocalEulerAngles({0, 0, angle - 90});
    float distance = (corner + origin).Length() / width;
    dropShadow->SetColor(Ink.WithAlpha(0.35f * (0.5f + 0.174f * distance)));
}

void PageTurner::BeginDrag(Pointer& pointer) {
    int side = PixelsToLocal(GetObject(), pointer.pressPosition).x > 0 ? 1 : -1;
    if (IsPageTurning() || !pointer.IsPrimary() || !HasNeighbour(side))
        return;
    finger = pointer.shared_from_this();
    PreparePageTurn(side);
}

// Returns the position to which the finger pulls the page's corner. As in a real book, the corner cannot be further
// from the middle of the book than the page is wide.
Vector2 PageTurner::GetTargetPosition() const {
    auto wanted = PixelsToLocal(GetObject(), finger->position);
    float x = std::clamp(wanted.x, -width, width);
    return {x, std::clamp(wanted.y, 0.0f, std::sqrt(width * width - x * x))};
}

void PageTurner::Update() {
    if (!finger)
        return;
    auto way = GetTargetPosition() - corner;
    float step = 2 * width / secondsAPage * Time().DeltaTime();
    Fold(way.Length() > step ? corner + way * (step / way.Length()) : corner + way);
}

void PageTurner::EndDrag(Pointer& pointer) {
    if (finger.get() == &pointer)
        LetGo();
}

void PageTurner::Disabled() {
    oneFinger.reset();
    if (!IsGone())
        LetGo();
}

// Finishes turning the page if the finger has pulled it far enough across the book. Otherwise the page falls back.
// The position of the finger decides, because after a quick swipe, the corner is still far behind it.
void PageTurner::LetGo() {
    if (finger)
        TurnPageAutomatically((GetTargetPosition() + Vector2{float(direction) * width, 0}).Length() > width);
}

void PageTurner::TurnPageAutomatically(bool fallsBack) {
    finger.reset();
    Vector2 from = corner, to{float(fallsBack ? direction : -direction) * width, 0};
    float distance = (to - from).Length();
    tweener.OverSeconds(secondsAPage * distance / (2 * width) / speed);
    tweener.EvaluatedBy(speed > 1 ? Tweening::Easings::Linear() : Tweening::Easings::SineInOut());
    tweener.Start(
        this, 0, 1,
        [=, this](float progress) {
            float lift = 0.15f * distance * 4 * progress * (1 - progress);
            Fold(Lerp(from, to, progress) + Vector2{0, lift});
        },
        [this, fallsBack] { RearrangePages(fallsBack); });
}

void PageTurner::RearrangePages(bool fellBack) {
    bool wasForward = direction > 0;
    PlacePage(*frontPage, wasForward);
    PlacePage(*backPage, !wasForward);
    SheetAt(fellBack ? current + direction : current).SetActive(false);
    if (!fellBack)
        current += direction;
    SheetAt(current).SetActive(true);
    direction = 0;
    turnMask->SetActive(false);
    dropShadow->SetEnabled(false);
    GoOn();
}

void PageTurner::TurnToIndex(int index) {
    target = std::clamp(index, 0, Count() - 1);
    chainBegin = current;
    if (IsPageTurning())
        TurnPageAutomatically((*target - current) * direction <= 0);
    else
        GoOn();
}

// Turns the next page on the way to `target`. Stops if `target` is already open. The more pages are turned in a row,
// the faster and more blurred they are.
void PageTurner::GoOn() {
    static const Curve turnSpeedCurve({{0, 0, 0, 1}, {0.5f, 0.5f, 0, 0}, {1, 0, -1, 0}});
    if (!target || *target == current) {
        target.reset();
        speed = 1;
        Blur(0);
        if (std::exchange(told, current) != current)
            Turned();
        return;
    }
    float pages = std::max(float(std::abs(*target - chainBegin)), 1.0f);
    float done = float(std::abs(current - chainBegin)) / pages;
    speed = 1 + turnSpeedCurve.Evaluate(done + 0.5f / pages) * (pages - 1);
    Blur(turnSpeedCurve.Evaluate(done) * pages / float(Count()));
    PreparePageTurn(*target < current ? -1 : 1);
    TurnPageAutomatically(false);
}

void PageTurner::Blur(float size) {
    constexpr float pixels = 12;
    pageBlur->SetEnabled(size > 0);
    if (size > 0)
        pageBlur->SetMaterial(std::make_shared<Material>(Material::Kind::Blurred,
                                                         std::map<std::string, float>{{"_Size", size * pixels}}));
}

Node PageTurnerTemplate(PageTurner& view) {
    auto origin = Anchored(Place::Bottom, 0, 0);
    Node shadow{"Shadow", Sized(width, height), Node{"Rim", Stretched({-5, -5, -5, -5}), Piece(14, Shadow)}};
    Node turning{"Turning pages", origin, std::move(shadow) >> view.pageShadow};
    return {"Pages",
            Anchored(Place::Center, 2 * width, height, 0, -height / 2, Place::Bottom),
            Touched(),
            Node{"Rest", origin} >> view.pageArea,
            Node{"Light", Stretched(), ClipRectangle(),
                 Node{"Shadow", Anchored(Place::Bottom, 0, 0, 0, 0, Place::Top),
                      Image({.color = Ink, .receivesPointer = false}) >> view.dropShadow}},
            Node{"Mask", Anchored(Place::Bottom, 4 * width, 4 * width), ClipRectangle(), Hidden,
                 std::move(turning) >> view.turningPages} >>
                view.turnMask,
            Node{"Blur", Stretched(), Image({.receivesPointer = false}) >> view.pageBlur}};
}

} // namespace Kinetra
