#pragma once

#include "engine/ui/Image.h"

// What no packaged picture can show.
namespace Common::Kit {

// A picture with round corners. It covers its place, and what is too much of it is cut off.
class RoundPicture final : public Engine::Image {
public:
    explicit RoundPicture(float newRadius, const Engine::ImageLook& look = {}) : Image(look), radius(newRadius) {}

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    float radius;
};

// A part of a ring with round ends, as large as its rectangle. Angles are degrees, clockwise from the top.
class Arc final : public Engine::Graphic {
public:
    explicit Arc(float newThickness, Engine::Color color = {}, float newFrom = 0, float newTo = 360)
        : thickness(newThickness), from(newFrom), to(newTo) {
        SetColor(color);
    }

    float From() const { return from; }
    float To() const { return to; }
    void SetAngles(float newFrom, float newTo);

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    float thickness, from, to;
};

// The frame of a rectangle in dashes, or in one line without a length of them.
class OutlineGraphic final : public Engine::Graphic {
public:
    float Thickness = 1, DashLength = 3;

protected:
    void Build(Engine::Mesh& mesh) override;
};

} // namespace Common::Kit
