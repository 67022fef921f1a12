#pragma once

#include "OpenCanvas.h"
#include "engine/ui/Pointers.h"
#include "qbe/persistence/canvas/ProjectSerializer.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/Stage.h"
#include "tests/engine/ui/TouchStage.h"

namespace Programming {

// The complete canvas on a screen of 1280 × 800 pixels, and fingers to touch it. Positions are in world units, except
// for `Report` and `TouchScreen`.
class CanvasTest : public Stage {
protected:
    using Vector2 = Engine::Vector2;
    using Phase = Engine::DeviceInput::Phase;

    FixedWidthShaper shaper;
    Engine::Pointers pointers{loop};
    OpenCanvas canvas{world};
    CameraManager* camera = CameraManager::Instance.Get();

    CanvasTest() { Frame(); }
    void TearDown() override {
        canvas.Close();
        Stage::TearDown();
    }

    void Load(std::string_view program) {
        OpenCanvas::Load(program);
        Frames(15); // until the new blocks can be tapped
    }
    static Block& Find(std::string_view typeName) { return OpenCanvas::Find(typeName); }
    std::string Program() const {
        PCanvas canvas;
        ProjectSerializer::Save(*SnapBlockManager::Instance, canvas);
        return CanvasText::Write(canvas);
    }
    // Returns a position as text, in hundredths of a unit.
    static std::string At(Vector2 place) {
        auto rounded = [](float x) { return std::to_string(static_cast<int>(std::round(x * 100))); };
        return rounded(place.x) + " " + rounded(place.y);
    }
    static Vector2 PlaceOf(const Block& block) { return block.View->GetWorldPosition(); }
    // Returns a point where a finger can take hold of the block.
    Vector2 HandleOf(std::string_view typeName) const { return PlaceOf(Find(typeName)) + Vector2{0.3f, -0.4f}; }

    static void Report(Phase phase, Vector2 pixels, int finger = 0) {
        Engine::DeviceInput::Current().Touch(finger, phase, pixels);
    }
    void TouchScreen(Phase phase, Vector2 pixels, int finger = 0) {
        Report(phase, pixels, finger);
        Frame();
    }
    void Touch(Phase phase, Vector2 place, int finger = 0) {
        TouchScreen(phase, camera->WorldToScreenPoint(place), finger);
    }
    void Down(Vector2 place, int finger = 0) { Touch(Phase::Down, place, finger); }
    void Move(Vector2 place, int finger = 0) { Touch(Phase::Move, place, finger); }
    void Up(Vector2 place, int finger = 0) { Touch(Phase::Up, place, finger); }
    void Tap(Vector2 place, int finger = 0) {
        Down(place, finger);
        Up(place, finger);
    }
    void Drag(Vector2 from, Vector2 to) {
        Down(from);
        for (int i = 1; i <= 8; ++i)
            Move(Engine::Lerp(from, to, static_cast<float>(i) / 8));
        Up(to);
    }
};

} // namespace Programming
