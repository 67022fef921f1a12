#pragma once

#include "engine/draw/DrawList.h"
#include "engine/scene/Object.h"

namespace Engine {

// Something visible in its object's rectangle, which the canvas above it draws. Derived classes override `Build`.
class Graphic : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::Graphic;

    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    float Alpha() const { return color.a; }
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }
    // Sets a second color, which is multiplied with the graphic's own color. A button, for example, uses it to show
    // that it is pressed.
    void SetStateColor(Color newColor);

    const MaterialPtr& GetMaterial() const { return material; }
    void SetMaterial(MaterialPtr newMaterial);

    // Whether pointers hit this graphic. Otherwise they hit what is behind it.
    bool ReceivesPointer() const { return receivesPointer; }
    void SetReceivesPointer(bool receives);

    // Returns the mesh. Builds it first if the look or the size has changed.
    const std::shared_ptr<const Mesh>& GetMesh();
    // The color that the mesh's own colors are multiplied by.
    Color Tint() const { return tintInMesh ? stateColor : color * stateColor; }

    // Discards the mesh, so that `GetMesh` builds it again. Call this whenever `Build` would give another result than
    // before.
    void Rebuild();

    // The size that layout groups and `SizeFitter` give this graphic if possible.
    virtual float PreferredWidth() const { return 0; }
    virtual float PreferredHeight() const { return 0; }

    void Enabled() override;
    void Disabled() override;

protected:
    // Builds the mesh for the current size of the rectangle, in local coordinates.
    virtual void Build(Mesh& mesh) = 0;
    // Keeps the canvas from applying the graphic's color a second time. Call this in `Build` if the mesh already
    // contains this color.
    void KeepTint() { tintInMesh = true; }

private:
    Color color, stateColor;
    MaterialPtr material;
    bool receivesPointer = true, tintInMesh = false;
    std::shared_ptr<const Mesh> mesh;
    Area meshArea; // the rectangle's area when the mesh was built
};

// Changes the finished meshes of the graphics on its object. The colors in these meshes already include the color of
// the graphic.
class MeshEffect : public Component {
public:
    virtual void Apply(Mesh& mesh) const = 0;

    void Enabled() override { RebuildGraphics(); }
    void Disabled() override { RebuildGraphics(); }

protected:
    void RebuildGraphics() const;
};

// Colors a graphic by a gradient between its four corners.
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

    // Returns the gradient's color at a position, which is given as fractions of the width and height.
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
