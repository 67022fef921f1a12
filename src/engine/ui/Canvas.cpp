#include "Canvas.h"

#include "Graphic.h"
#include "engine/services/Screen.h"

namespace Engine {

void Group::SetAlpha(float newAlpha) {
    if (alpha == newAlpha)
        return;
    alpha = newAlpha;
    if (HasObject())
        GetObject().MarkChanged();
}

void Group::SetBlocksPointer(bool blocks) {
    blocksPointer = blocks;
    if (HasObject())
        GetObject().MarkChanged();
}

void Group::SetIgnoresParents(bool ignores) {
    ignoresParents = ignores;
    if (HasObject())
        GetObject().MarkChanged();
}

// What an object inherits from those above it.
struct Canvas::Walk {
    float alpha = 1;
    bool hit = true;
    int clip = -1;
};

bool Canvas::IsTop() const {
    return !GetObject().Parent() || !GetObject().Parent()->FindInParents<Canvas>();
}

int Canvas::SortingOrder() const {
    if (order || IsTop())
        return order.value_or(0);
    return GetObject().Parent()->FindInParents<Canvas>()->SortingOrder();
}

void Canvas::SetSortingOrder(int newOrder) {
    if (order == newOrder)
        return;
    order = newOrder;
    if (HasObject())
        GetObject().MarkChanged();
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
    screenChanges = Screen::Current().Changed.Connect([this] { FitScreen(); });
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
    list.items.clear();
    list.clips.clear();
    ++list.version;
    targets.clear();

    Walk walk;
    std::vector<Object*> above;
    for (auto object = GetObject().Parent(); object; object = object->Parent())
        above.insert(above.begin(), object);
    for (auto object : above)
        if (auto group = object->Find<Group>(); group && group->IsEnabled())
            walk = {group->IgnoresParents() ? group->Alpha() : walk.alpha * group->Alpha(),
                    group->BlocksPointer() && (walk.hit || group->IgnoresParents()), -1};
    Visit(GetObject(), walk);
}

void Canvas::Visit(Object& object, Walk walk) {
    // One look at each component: this runs for every object whenever something changes.
    ClipRectangle* clip = nullptr;
    Graphic* graphics[4];
    std::size_t graphicCount = 0;
    for (auto& component : object.Components()) {
        if (!component->IsRunning())
            continue;
        if (auto graphic = dynamic_cast<Graphic*>(component.get())) {
            if (graphicCount < std::size(graphics))
                graphics[graphicCount++] = graphic;
        } else if (auto group = dynamic_cast<Group*>(component.get())) {
            if (group->IgnoresParents())
                walk.alpha = 1, walk.hit = true;
            walk.alpha *= group->Alpha();
            walk.hit = walk.hit && group->BlocksPointer();
        } else if (auto found = dynamic_cast<ClipRectangle*>(component.get())) {
            clip = found;
        }
    }

    if (clip) {
        list.clips.push_back({object.Rect().ToWorld(), object.Rect().LocalArea(), walk.clip});
        walk.clip = static_cast<int>(list.clips.size()) - 1;
    }
    for (std::size_t i = 0; i < graphicCount; ++i) {
        Graphic& graphic = *graphics[i];
        if (walk.hit && graphic.ReceivesPointer())
            targets.push_back({&graphic, walk.clip});
        auto& mesh = graphic.GetMesh();
        Color color = graphic.Tint();
        color.a *= walk.alpha;
        if (color.a > 0)
            list.items.push_back(
                {mesh, graphic.GetMaterial(), object.Rect().ToWorld(), color, walk.clip, object.Layer()});
    }

    for (auto& child : object.Children()) {
        auto canvas = child->Find<Canvas>();
        if (canvas && canvas->order)
            continue;
        child->TakeChanged();
        if (child->IsActive() && (!canvas || canvas->IsEnabled()))
            Visit(*child, walk);
    }
}

Vector2 Canvas::PixelsToWorld(Vector2 pixels) const {
    auto through = GetCamera();
    return through ? through->ToWorld(pixels) : pixels;
}

bool Canvas::IsInsideClip(int clip, Vector2 world) const {
    for (; clip >= 0; clip = list.clips[clip].outer)
        if (!list.clips[clip].area.Contains(list.clips[clip].toWorld.Inverse()(world)))
            return false;
    return true;
}

std::vector<Canvas*> Canvas::InDrawingOrder() {
    // Canvases with the same order lie as their objects do in the tree.
    struct Place {
        int order;
        std::vector<std::size_t> path;
        Canvas* canvas;
    };
    std::vector<Place> places;
    for (auto canvas : active) {
        if (canvas->IsGone() || !canvas->HasOwnOrder())
            continue;
        Place place{canvas->SortingOrder(), {}, canvas};
        for (auto object = &canvas->GetObject(); object->Parent(); object = object->Parent())
            place.path.insert(place.path.begin(), object->SiblingIndex());
        places.push_back(std::move(place));
    }
    std::sort(places.begin(), places.end(),
              [](auto& a, auto& b) { return a.order != b.order ? a.order < b.order : a.path < b.path; });
    std::vector<Canvas*> ordered;
    for (auto& place : places)
        ordered.push_back(place.canvas);
    return ordered;
}

} // namespace Engine
