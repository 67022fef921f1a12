/*
 * Caches a graphic's mesh and builds it when `GetMesh` is called. `Rebuild` discards the mesh,
 * while a new material or state color leaves it alone and just marks the object as changed. After
 * `Build`, the running effects on the same object edit the mesh in component order. `tintInMesh`
 * records whether the vertices already contain the graphic's color, and so decides what `Tint`
 * returns.
 */
#include "Graphic.h"

#include "Layout.h"
#include "engine/core/Guard.h"

namespace Engine {

void Graphic::SetColor(Color newColor) {
    if (color == newColor)
        return;
    color = newColor;
    // A mesh without the color can stay, because `Tint` supplies the color separately.
    if (tintInMesh)
        mesh.reset();
    if (HasObject())
        GetObject().MarkChanged();
}

void Graphic::SetStateColor(Color newColor) {
    if (stateColor == newColor)
        return;
    stateColor = newColor;
    if (HasObject())
        GetObject().MarkChanged();
}

void Graphic::SetMaterial(MaterialPtr newMaterial) {
    if (material == newMaterial)
        return;
    material = std::move(newMaterial);
    if (HasObject())
        GetObject().MarkChanged();
}

void Graphic::SetReceivesPointer(bool receives) {
    if (std::exchange(receivesPointer, receives) == receives)
        return;
    if (HasObject())
        GetObject().MarkChanged();
}

const std::shared_ptr<const Mesh>& Graphic::GetMesh() {
    Area area = Rect().LocalArea();
    if (mesh && meshArea == area)
        return mesh;

    auto built = std::make_shared<Mesh>();
    // Must be reset before `Build`, which may set it again through `KeepTint`.
    tintInMesh = false;
    // If one graphic fails, the rest of the screen is still drawn.
    Guard("a graphic", [&] {
        Build(*built);
        for (auto& component : GetObject().Components()) {
            auto effect = component.get() == this ? nullptr : dynamic_cast<MeshEffect*>(component.get());
            if (!effect || !effect->IsRunning())
                continue;
            // Multiplies the color in before the first effect. The exchange prevents a second
            // time, also if `Build` has called `KeepTint`.
            if (!std::exchange(tintInMesh, true))
                built->ForEachColor([&](Vector2, Color32& own) { own = ToColor32(ToColor(own) * color); });
            effect->Apply(*built);
        }
    });
    // An incomplete mesh is cached too, so a failed build is not repeated until the mesh is
    // discarded or the area changes.
    mesh = std::move(built);
    meshArea = area;
    return mesh;
}

void Graphic::Rebuild() {
    mesh.reset();
    if (HasObject())
        GetObject().MarkChanged();
}

void Graphic::Enabled() {
    WishChanged(*this);
}

void Graphic::Disabled() {
    if (GetObject().IsActive())
        WishChanged(*this);
}

void MeshEffect::RebuildGraphics() const {
    if (HasObject())
        for (auto& component : GetObject().Components())
            if (auto graphic = dynamic_cast<Graphic*>(component.get()))
                graphic->Rebuild();
}

// Mixes along the lower and upper edge first, then between them. With alpha 0 at the left corners
// and 1 at the right ones, `factor.x` 0.25 gives alpha 0.25 at any height. Factors outside 0 to 1
// give the color of the edge.
Color CornerColors::GetColor(Vector2 factor) const {
    auto mix = [](Color a, Color b, float t) {
        t = std::clamp(t, 0.0f, 1.0f);
        return Color{Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
    };
    return mix(mix(bottomLeft, bottomRight, factor.x), mix(topLeft, topRight, factor.x), factor.y);
}

Color CornerColors::GetBlendedColor(Color own, Color gradient) const {
    if (blend == Blend::Add)
        return {own.r + gradient.r, own.g + gradient.g, own.b + gradient.b, own.a + gradient.a};
    return blend == Blend::Multiply ? own * gradient : gradient;
}

void CornerColors::Apply(Mesh& mesh) const {
    Area area = Rect().LocalArea();
    mesh.ForEachColor([&](Vector2 position, Color32& own) {
        own = ToColor32(GetBlendedColor(ToColor(own), GetColor((position - area.Min()) / area.Size())));
    });
}

} // namespace Engine
