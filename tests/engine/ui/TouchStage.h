#pragma once

#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"
#include "tests/engine/Stage.h"

// Draws nothing, but can be touched anywhere in its rectangle.
struct Surface : Engine::Graphic {
    void Build(Engine::Mesh&) override {}
};

// The fixture `Stage` with a canvas, and functions to touch it. One unit is one pixel, and an inch has 160 pixels.
class TouchStage : public Stage {
protected:
    using Phase = Engine::DeviceInput::Phase;
    using Vector2 = Engine::Vector2;

    Engine::Pointers pointers{loop};
    Engine::Canvas& canvas = NewCanvas();

    Engine::Canvas& NewCanvas() {
        Engine::Screen::Current() = {};
        Engine::Object& object = NewObject("Canvas");
        object.Add<Engine::Canvas>();
        return *object.Find<Engine::Canvas>();
    }

    // Adds a surface. `area` is measured from the lower left corner of the parent.
    static Engine::Object& NewSurface(Engine::Object& parent, std::string name, Engine::Area area) {
        Engine::Object& object = parent.AddChild(std::move(name));
        object.Rect().SetAnchors({0, 0}, {0, 0});
        object.Rect().SetPivot({0, 0});
        object.Rect().SetAnchoredPosition(area.Min());
        object.Rect().SetSizeDelta(area.Size());
        object.Add<Surface>();
        return object;
    }
    Engine::Object& NewSurface(std::string name, Engine::Area area) {
        return NewSurface(canvas.GetObject(), std::move(name), area);
    }

    void Touch(Phase phase, Vector2 position, int finger = 0) {
        Engine::DeviceInput::Current().Touch(finger, phase, position);
        Frame();
    }
    void Down(Vector2 position, int finger = 0) { Touch(Phase::Down, position, finger); }
    void Move(Vector2 position, int finger = 0) { Touch(Phase::Move, position, finger); }
    void Up(Vector2 position, int finger = 0) { Touch(Phase::Up, position, finger); }
    void Tap(Vector2 position, int finger = 0) {
        Down(position, finger);
        Up(position, finger);
    }
};
