#include "Graphic.h"

namespace Engine {

void Graphic::SetColor(Color newColor) {
    if (color == newColor)
        return;
    color = newColor;
    if (HasObject())
        GetObject().MarkChanged();
}

void Graphic::SetMaterial(MaterialPtr newMaterial) {
    material = std::move(newMaterial);
    if (HasObject())
        GetObject().MarkChanged();
}

void Graphic::SetReceivesPointer(bool receives) {
    receivesPointer = receives;
    if (HasObject())
        GetObject().MarkChanged();
}

const std::shared_ptr<const Mesh>& Graphic::GetMesh() {
    if (!mesh) {
        auto built = std::make_shared<Mesh>();
        Build(*built);
        mesh = std::move(built);
    }
    return mesh;
}

void Graphic::Rebuild() {
    mesh.reset();
    if (HasObject())
        GetObject().MarkChanged();
}

} // namespace Engine
