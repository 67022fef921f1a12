#pragma once

#include "engine/draw/DrawList.h"
#include "engine/scene/Object.h"

namespace Engine {

// Something to be seen in its object's rectangle, on the canvas above it. Shapes of all kinds derive from it and
// override `Build`.
class Graphic : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::Graphic;

    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    float Alpha() const { return color.a; }
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }
    // Another colour on top of the own one, by which a control shows its state.
    void SetStateColor(Color newColor);

    const MaterialPtr& GetMaterial() const { return material; }
    void SetMaterial(MaterialPtr newMaterial);

    // Whether pointers hit it, or what lies below it.
    bool ReceivesPointer() const { return receivesPointer; }
    void SetReceivesPointer(bool receives);

    // Built when it is first asked for after a change of the look or the size.
    const std::shared_ptr<const Mesh>& GetMesh();
    // What the mesh's colours are multiplied by.
    Color Tint() const { return tintInMesh ? stateColor : color * stateColor; }

    // To be called whenever the next `Build` would give something else.
    void Rebuild();

    // How large it would like to be: what layout groups and `SizeFitter` go by.
    virtual float PreferredWidth() const { return 0; }
    virtual float PreferredHeight() const { return 0; }

    void Enabled() override;
    void Disabled() override;

protected:
    // Makes the mesh for the rectangle's present size, in its local coordinates.
    virtual void Build(Mesh& mesh) = 0;
    // For a `Build` that puts the graphic's colour into the mesh itself.
    void KeepTint() { tintInMesh = true; }

private:
    Color color, stateColor;
    MaterialPtr material;
    bool receivesPointer = true, tintInMesh = false;
    std::shared_ptr<const Mesh> mesh;
    Area meshArea; // that the mesh was built for
};

// Changes the finished mesh of the graphics on its object, with their colour already in it.
class MeshEffect : public Component {
public:
    virtual void Apply(Mesh& mesh) const = 0;

    void Enabled() override { RebuildGraphics(); }
    void Disabled() override { RebuildGraphics(); }

protected:
    void RebuildGraphics() const;
};

// Colours a graphic by a gradient between its four corners.
class CornerColors : public MeshEffect {
public:
    enum class Blend { Override, Add, Multiply };

    Color TopLeft() const { return topLeft; }
    Color TopRight() const { return topRight; }
    Color BottomLeft() const { return bottomLeft; }
    Color BottomRight() const { return bottomRight; }
    Blend BlendMode() const { return blend; }
    void SetTopLeft(Color color) { Change(topLeft, color); }
    void SetTopRight(Color color) { Change(topRight, color); }
    void SetBottomLeft(Color color) { Change(bottomLeft, color); }
    void SetBottomRight(Color color) { Change(bottomRight, color); }
    void SetBlendMode(Blend mode) { Change(blend, mode); }

    // At a place given as fractions of the width and height.
    Color GetColor(Vector2 factor) const;
    Color GetBlendedColor(Color own, Color gradient) const;
    void Apply(Mesh& mesh) const override;

private:
    template <class T>
    void Change(T& field, T value) {
        if (std::exchange(field, value) != value)
            RebuildGraphics();
    }

    Color topLeft{0, 0, 0, 0}, topRight{0, 0, 0, 0}, bottomLeft{0, 0, 0, 0}, bottomRight{0, 0, 0, 0};
    Blend blend = Blend::Override;
};

} // namespace Engine
