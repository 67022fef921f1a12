#pragma once

#include "engine/ui/Image.h"

namespace Common::Kit {

// An image with round corners. It fills its rectangle completely and is cropped where necessary.
class RoundPicture final : public Engine::Image {
public:
    explicit RoundPicture(float newRadius, const Engine::ImageLook& look = {}) : Image(look), radius(newRadius) {}

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    float radius;
};

// An arc with round ends that is as large as its rectangle. Angles are in degrees, clockwise from the top.
class Arc final : public Engine::Graphic {
public:
    explicit Arc(float newThickness, Engine::Color color = {}, float newFrom = 0, float newTo = 360)
        : thickness(newThickness), from(newFrom), to(newTo) {
        SetColor(color);
        SetReceivesPointer(false); // the rectangle is much larger than the arc, and may cover other controls
    }

    float From() const { return from; }
    float To() const { return to; }
    void SetAngles(float newFrom, float newTo);

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    float thickness, from, to;
};

// The dashed outline of a rectangle. With a `DashLength` of 0, the line is solid.
class OutlineGraphic final : public Engine::Graphic {
public:
    float Thickness = 1, DashLength = 3;

protected:
    void Build(Engine::Mesh& mesh) override;
};

} // namespace Common::Kit
