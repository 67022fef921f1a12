#pragma once

#include "engine/draw/DrawList.h"
#include "engine/scene/Object.h"

namespace Engine {

// Something to be seen in its object's rectangle, on the canvas above it.
class Graphic : public Component {
public:
    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }

    const MaterialPtr& GetMaterial() const { return material; }
    void SetMaterial(MaterialPtr newMaterial);

    // Whether pointers hit it, or what lies below it.
    bool ReceivesPointer() const { return receivesPointer; }
    void SetReceivesPointer(bool receives);

    // Built when it is first asked for after a change.
    const std::shared_ptr<const Mesh>& GetMesh();

    void Resized() override { Rebuild(); }

    // What the colour does to the mesh.
    virtual Color Tint() const { return color; }

protected:
    // Makes the mesh for the rectangle's present size, in its local coordinates.
    virtual void Build(Mesh& mesh) = 0;
    // To be called whenever the next `Build` would give something else.
    void Rebuild();

private:
    Color color;
    MaterialPtr material;
    bool receivesPointer = true;
    std::shared_ptr<const Mesh> mesh;
};

} // namespace Engine
