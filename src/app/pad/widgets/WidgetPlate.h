#pragma once

#include "AbstractWidget.h"
#include "Applicators.h"
#include "Dial.h"
#include "engine/ui/Template.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/kit/LivelyButtons.h"

// Building blocks for the templates of widgets. Sizes are in cells.
namespace Kinetra {

// The width of a design unit, in cells. A cell is 48 design units wide.
inline constexpr float px = 1 / 48.0f;

inline constexpr Engine::Color Marks = Common::Kit::Hex(0x9BAAB3);

struct PlateLook {
    float unit = px;
    Engine::Color color = Common::Kit::Paper, edge = Common::Kit::Edge;
};

// Returns the root of a widget: a plate that is a little smaller than its cells, with the widget's parts on it.
template <class... Parts>
Engine::Node WidgetPlate(PlateLook look, std::string name, Parts&&... parts) {
    using namespace Engine;
    float u = look.unit;
    return {std::move(name), Anchored(Place::BottomLeft, 1, 1), Group(),
            Node{AbstractWidget::PartsName, Stretched(), Canvas(),
                 Node{"Edge", Stretched({4 * u, -3 * u, 4 * u, 11 * u}), Common::Kit::Piece(24 * u, look.edge)},
                 Node{"Plate", Stretched({4 * u, 4 * u, 4 * u, 4 * u}), Common::Kit::Piece(24 * u, look.color)},
                 std::forward<Parts>(parts)...}};
}
// Returns the root of a widget with a white plate.
template <class... Parts>
Engine::Node WidgetPlate(std::string name, Parts&&... parts) {
    return WidgetPlate(PlateLook(), std::move(name), std::forward<Parts>(parts)...);
}

// Returns a window with round corners that fills the plate. `color` is its background, and `parts` are in front of it.
template <class... Parts>
Engine::Node Window(Engine::Color color, Parts&&... parts) {
    using namespace Engine;
    constexpr float side = 12 * px;
    return {"Window",
            Stretched({side, side, side, side}),
            Image({.color = color, .receivesPointer = false}),
            ClipRectangle(),
            std::forward<Parts>(parts)...,
            Node{"Frame", Stretched(),
                 Image({.sprite = "pad/scenes/frame.svg", .borderScale = px, .receivesPointer = false})}};
}

// Returns an image that ignores touches.
inline Engine::Node Picture(const char* path, Engine::Placement placement) {
    return {"Picture", placement, Engine::Image({.sprite = path, .receivesPointer = false})};
}

// Returns a white dot, which marks the middle of a part that can be turned, moved or pressed.
inline Engine::Node Dot(float radius) {
    return {"Dot", Engine::Sized(2 * radius, 2 * radius), Common::Kit::Piece(radius, Common::Kit::Paper)};
}

// Returns a piece with a face in the primary color and an edge in the secondary one. `parts` lie on the face.
template <class... Parts>
Engine::Node ColoredPiece(Engine::Placement placement, float radius, float edgeHeight, Parts&&... parts) {
    using namespace Engine;
    return {"Piece", placement,
            Node{"Edge", Stretched({0, -edgeHeight, 0, edgeHeight}), Common::Kit::Piece(radius, Common::Kit::Edge),
                 ColorSetApplicator(ColorOf::Secondary)},
            Node{"Face", Stretched(), Common::Kit::Piece(radius, Common::Kit::Ink), ColorSetApplicator(),
                 std::forward<Parts>(parts)...}};
}
template <class... Parts>
Engine::Node Knob(float radius, float edgeHeight, Parts&&... parts) {
    return ColoredPiece(Engine::Sized(2 * radius, 2 * radius), radius, edgeHeight, std::forward<Parts>(parts)...);
}

// A colored piece that can be pressed.
template <class... Parts>
Engine::Built<Common::Kit::EventButton> ColoredButton(Engine::Placement placement, float radius, Parts&&... parts) {
    constexpr float edgeHeight = 7 * px;
    auto node = ColoredPiece(placement, radius, edgeHeight, std::forward<Parts>(parts)...);
    auto& button = node.Get().template Add<Common::Kit::EventButton>();
    button.face = node.Get().FindChild("Face");
    button.edgeHeight = edgeHeight;
    button.pressedEdgeHeight = 2 * px;
    node.Get().template Add<ButtonRippleFeedback>().linkedButton = button;
    return {std::move(node), button};
}

// Returns the configured icon, in a color that is readable on the primary one.
inline Engine::Node ConfiguredIcon(float size, std::size_t index = 0) {
    return {"Icon", Engine::Sized(size, size), Engine::Image({.keepsAspect = true, .receivesPointer = false}),
            ReadableOnColorSet(), SpriteApplicator(GraphicType::WidgetIcon, index)};
}

} // namespace Kinetra
