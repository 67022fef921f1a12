#pragma once

#include "engine/ui/Graphic.h"

namespace Kinetra {

// Draws crosses on the corners of cells. `newStep` is the distance between two crosses. All sizes are in the object's
// own units.
class CellMarks final : public Engine::Graphic {
public:
    CellMarks(Engine::Color color, float newStep, float newArm, float newLine)
        : step(newStep), arm(newArm), line(newLine) {
        SetColor(color);
        SetReceivesPointer(false);
    }

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    float step, arm, line;
};

// The dashed frame around a widget that can be moved, with round corners.
class DashedFrame final : public Engine::Graphic {
public:
    DashedFrame(float newRadius, float newLine) : radius(newRadius), line(newLine) {}

protected:
    void Build(Engine::Mesh& mesh) override;

private:
    float radius, line;
};

} // namespace Kinetra
