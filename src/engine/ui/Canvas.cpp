#include "Canvas.h"

#include "AboveScreen.h"
#include "Graphic.h"
#include "engine/services/Screen.h"

namespace Engine {

void Group::SetAlpha(float newAlpha) {
    if (std::exchange(alpha, newAlpha) != newAlpha)
        Changed();
}

void Group::SetBlocksPointer(bool blocks) {
    if (std::exchange(blocksPointer, blocks) != blocks)
        Changed();
}

void Group::SetIgnoresParents(bool ignores) {
    if (std::exchange(ignoresParents, ignores) == ignores)
        return;
    Changed();
    TellMembers();
}

void Group::SetInteractable(bool interactive) {
    if (std::exchange(interactable, interactive) != interactive)
        TellMembers();
}

bool Group::AllowInteraction(const Object& object) {
    for (auto above = &object; above; above = above->Parent()) {
        auto group = above->Find<Group>();
        if (!group || !group->IsEnabled())
            continue;
        if (!group->interactable)
            return false;
        if (group->ignoresParents)
            return true;
    }
    return true;
}

void Group::Enabled() {
    Changed();
    TellMembers();
}

void Group::Changed() {
    if (!HasObject())
        return;
    GetObject().MarkChanged();
    for (auto canvas : Canvas::active)
        if (canvas->GetObject().IsBelow(GetObject()))
            canvas->GetObject().MarkChanged();
}

void Group::TellMembers() const {
    if (HasObject())
        for (auto member : GetObject().FindAllInChildren<IGroupMember>())
            member->GroupChanged();
}

// What an object inherits from its parents: their opacity, whether pointers can hit it, and the clip area around it.
struct Canvas::Walk {
    float alpha = 1;
    bool hit = true;
    int clip = -1;

    void Enter(const Group& group) {
        if (group.IgnoresParents())
            alpha = 1, hit = true;
        alpha *= group.Alpha();
        hit = hit && group.BlocksPointer();
    }
};

bool Canvas::IsTop() const {
    return !GetObject().Parent() || !GetObject().Parent()->FindInParents<Canvas>();
}

Canvas& Canvas::Top() {
    return IsTop() ? *this : GetObject().Parent()->FindInParents<Canvas>()->Top();
}

int Canvas::SortingOrder() const {
    if (order || IsTop())
        return order.value_or(0);
    return GetObject().Parent()->FindInParents<Canvas>()->SortingOrder();
}

void Canvas::SetSortingOrder(std::optional<int> newOrder) {
    if (order == newOrder)
        return;
    order = newOrder;
    if (HasObject())
        SetDrawnApart(order.has_value());
}

// Sets whether this canvas is drawn separately from the outer canvas. Marks the parent as changed, so that the outer
// canvas begins or stops drawing the graphics of this canvas.
void Canvas::SetDrawnApart(bool apart) {
    GetObject().SetDrawnApart(apart);
    GetObject().MarkChanged();
    if (GetObject().Parent())
        GetObject().Parent()->MarkChanged();
}

Camera* Canvas::GetCamera() const {
    if (IsTop())
        return camera.Get();
    return GetObject().Parent()->FindInParents<Canvas>()->GetCamera();
}

void Canvas::SetCamera(Camera* newCamera) {
    camera = newCamera;
}

void Canvas::SetScaleFactor(float factor) {
    referenceSize = {};
    scaleFactor = factor;
    if (IsRunning())
        FitScreen();
}

void Canvas::SetReferenceSize(Vector2 size, float newMatchHeight) {
    referenceSize = size;
    matchHeight = newMatchHeight;
    if (IsRunning())
        FitScreen();
}

void Canvas::Enabled() {
    active.push_back(this);
    GetObject().MarkChanged(); // a `Group` above may have changed while the canvas was disabled
    screenChanges = Screen::Current().Changed.Connect(this, [this] { FitScreen(); });
    FitScreen();
}

void Canvas::Disabled() {
    std::erase(active, this);
    screenChanges.End();
}

void Canvas::FitScreen() {
    if (!IsTop() || camera)
        return;
    Vector2 screen = Screen::Current().size;
    if (referenceSize.x > 0 && referenceSize.y > 0)
        scaleFactor = std::exp2(
            std::lerp(std::log2(screen.x / referenceSize.x), std::log2(screen.y / referenceSize.y), matchHeight));
    if (leastWidth > 0)
        scaleFactor = std::min(scaleFactor, screen.x / leastWidth);
    auto& rectangle = Rect();
    rectangle.SetAnchors({0, 0}, {0, 0});
    rectangle.SetPivot({0.5f, 0.5f});
    rectangle.SetLocalScale({scaleFactor, scaleFactor, 1});
    rectangle.SetSizeDelta(screen / scaleFactor);
    rectangle.SetWorldPosition({screen / 2, 0});
}

const DrawList& Canvas::GetDrawList() {
    Refresh();
    return list;
}

const std::vector<Canvas::Target>& Canvas::Targets() {
    Refresh();
    return targets;
}

void Canvas::Refresh() {
    if (!GetObject().TakeChanged())
        return;
    list.clips.clear();
    ++list.version;
    targets.clear();

    Walk walk;
    std::vector<Object*> above;
    for (auto object = GetObject().Parent(); object; object = object->Parent())
        above.push_back(object);
    for (auto object = above.rbegin(); object != above.rend(); ++object)
        if (auto group = (*object)->Find<Group>(); group && group->IsRunning())
            walk.Enter(*group);
    itemCount = 0;
    Visit(GetObject(), walk);
    list.items.resize(itemCount);
}

void Canvas::Visit(Object& object, Walk walk) {
    bool clipped = false;
    for (auto& component : object.Components()) {
        switch (component->GetRole()) {
        case ComponentRole::Canvas:
            if (component.get() == this)
                break;
            if (static_cast<Canvas&>(*component).order)
                return;
            if (!component->IsRunning()) {
                object.TakeChanged();
                return;
            }
            break;
        case ComponentRole::Group:
            if (component->IsRunning())
                walk.Enter(static_cast<Group&>(*component));
            break;
        case ComponentRole::ClipRectangle:
            clipped = clipped || component->IsRunning();
            break;
        default:
            break;
        }
    }
    object.TakeChanged();
    if (clipped) {
        list.clips.push_back({object.Rect().ToWorld(), object.Rect().LocalArea(), walk.clip});
        walk.clip = static_cast<int>(list.clips.size()) - 1;
    }
    for (auto& component : object.Components())
        if (component->GetRole() == ComponentRole::Graphic && component->IsRunning())
            Show(static_cast<Graphic&>(*component), walk);
    for (auto& child : object.Children())
        if (child->IsActive())
            Visit(*child, walk);
}

void Canvas::Show(Graphic& graphic, const Walk& walk) {
    if (walk.hit && graphic.ReceivesPointer())
        targets.push_back({&graphic, walk.clip});
    auto& mesh = graphic.GetMesh();
    Color color = graphic.Tint();
    color.a *= walk.alpha;
    if (color.a <= 0)
        return;
    if (itemCount == list.items.size())
        list.items.emplace_back();
    DrawItem& item = list.items[itemCount++];
    // Assigns the shared pointers only if they have changed, because comparing them is faster.
    if (item.mesh != mesh)
        item.mesh = mesh;
    if (item.material != graphic.GetMaterial())
        item.material = graphic.GetMaterial();
    item.toWorld = graphic.Rect().ToWorld();
    item.color = color;
    item.clip = walk.clip;
    item.layer = graphic.GetObject().Layer();
}

Vector2 Canvas::PixelsToWorld(Vector2 pixels) const {
    auto through = GetCamera();
    return through ? through->ToWorld(pixels) : pixels;
}

bool Canvas::IsInsideClip(int clip, Vector2 world) const {
    for (; clip >= 0; clip = list.clips[clip].outer)
        if (!list.clips[clip].toWorld.Covers(list.clips[clip].area, world))
            return false;
    return true;
}

Vector2 PixelsToLocal(const Object& object, Vector2 pixels) {
    auto canvas = object.FindInParents<Canvas>();
    return object.Rect().FromWorld(canvas ? canvas->PixelsToWorld(pixels) : pixels);
}

Vector2 PixelsFromMiddle(const Object& object, Vector2 pixels) {
    return PixelsToLocal(object, pixels) - object.Rect().LocalArea().Center();
}

std::vector<Canvas*> Canvas::InDrawingOrder() {
    // Canvases with a camera are below those that are fixed to the screen, unless they are marked with `AboveScreen`.
    // Canvases with the same order are sorted by their position in the tree.
    enum class Level { World, Screen, AboveScreen };
    struct Place {
        Level level;
        int order;
        std::vector<std::size_t> path;
        Canvas* canvas;
    };
    auto isSwitchedOff = [](auto& component) {
        return component->GetRole() == ComponentRole::Canvas && !component->IsEnabled();
    };
    std::vector<Place> places;
    for (auto canvas : active) {
        if (canvas->IsGone()) {
            // This canvas was destroyed, but its object may still exist. Makes the outer canvas draw the object's
            // graphics from this frame on. The `Destroyed` callback would be too late, because it runs at the end of
            // the frame.
            canvas->SetDrawnApart(false);
            continue;
        }
        // A canvas that is drawn separately from now on needs its own draw list. It is marked as changed, so that it
        // builds this list. The outer canvas, which drew it before, may have cleared its marks.
        bool wasAlone = std::exchange(canvas->isAlone, canvas->HasOwnOrder());
        if (!canvas->isAlone)
            continue;
        if (!wasAlone)
            canvas->GetObject().MarkChanged();
        auto level = canvas->GetObject().Find<AboveScreen>() ? Level::AboveScreen
                     : canvas->GetCamera()                   ? Level::World
                                                             : Level::Screen;
        Place place{level, canvas->SortingOrder(), {}, canvas};
        bool hidden = false;
        for (auto object = &canvas->GetObject(); object->Parent(); object = object->Parent()) {
            place.path.insert(place.path.begin(), object->SiblingIndex());
            hidden = hidden || std::ranges::any_of(object->Parent()->Components(), isSwitchedOff);
        }
        if (!hidden)
            places.push_back(std::move(place));
    }
    std::sort(places.begin(), places.end(),
              [](auto& a, auto& b) { return std::tie(a.level, a.order, a.path) < std::tie(b.level, b.order, b.path); });
    std::vector<Canvas*> ordered;
    for (auto& place : places)
        ordered.push_back(place.canvas);
    return ordered;
}

} // namespace Engine
