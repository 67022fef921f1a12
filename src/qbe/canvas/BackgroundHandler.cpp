#include "BackgroundHandler.h"

namespace Programming {

using namespace Engine;

void BackgroundHandler::ChangeState(EditorState state) {
    lastEditorState = state;
    BackgroundImage->SetColor(state == EditorState::Project ? programmingColor : compositeColor);
}

void BackgroundHandler::SetBackgroundColors(std::optional<Color> main, std::optional<Color> composite) {
    programmingColor = main.value_or(ToColor(defaultProgrammingColor));
    compositeColor = composite.value_or(ToColor(defaultCompositeColor));
    ChangeState(lastEditorState);
}

namespace {
// The sizes of the crosses on the background, in world units. The distance between two crosses is the width of a plain
// block in a strip.
constexpr float distance = 1.5f, length = 0.156f, thickness = 0.039f;
} // namespace

MatMarks::MatMarks() {
    SetColor({0, 0, 0, 0.09f});
    SetReceivesPointer(false);
}

// Fits the area with the marks to what the camera sees, because marks elsewhere need not be drawn.
void MatMarks::LateUpdate() {
    auto& camera = *GetObject().FindInParents<Canvas>()->GetCamera();
    Vector2 low = camera.ToWorld({}), high = camera.ToWorld(camera.PixelSize());
    auto steps = [](float x) { return std::floor(x / distance); };
    Rect().SetLocalScale(1 / GetObject().Parent()->Rect().WorldScale().x);
    Rect().SetSize(Vector2{steps(high.x) - steps(low.x) + 1, steps(high.y) - steps(low.y) + 1} * distance);
    Rect().SetWorldPosition({Vector2{steps(low.x), steps(low.y)} * distance});
}

void MatMarks::Build(Mesh& mesh) {
    constexpr float half = length / 2, thin = thickness / 2;
    auto area = Rect().LocalArea();
    for (float y = distance / 2; y < area.height; y += distance)
        for (float x = distance / 2; x < area.width; x += distance) {
            Vector2 at = area.Min() + Vector2{x, y};
            mesh.AddQuad(Area{at.x - half, at.y - thin, length, thickness});
            mesh.AddQuad(Area{at.x - thin, at.y + thin, thickness, half - thin});
            mesh.AddQuad(Area{at.x - thin, at.y - half, thickness, half - thin});
        }
}

} // namespace Programming
