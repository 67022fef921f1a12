#pragma once

#include "AboveKeyboard.h"
#include "engine/ui/Template.h"

// The colors, text styles and basic elements that most screens share.
namespace Common::Kit {

constexpr Engine::Color Hex(unsigned rgb, float alpha = 1) {
    return {float(rgb >> 16 & 0xFF) / 255, float(rgb >> 8 & 0xFF) / 255, float(rgb & 0xFF) / 255, alpha};
}

inline constexpr Engine::Color Mat = Hex(0x4F7480), OwnBlockMat = Hex(0x6A6385), CreateMat = Hex(0xA0595C),
                               Tray = Hex(0x3B5B66), Paper = Hex(0xFFFFFF), Field = Hex(0xEDF2F4), Edge = Hex(0xC3CFD6),
                               Track = Hex(0xDCE4E8), Ink = Hex(0x1C2B33), SoftInk = Hex(0x50636D), Pin = Hex(0xFF6A4D),
                               PinEdge = Hex(0xC4472D), Good = Hex(0x00A845), Busy = Hex(0xFFA248),
                               Wrong = Hex(0xC62839), Shadow = Hex(0x1C2B33, 0.2f), Behind = Hex(0x1C2B33, 0.3f),
                               Nothing = Hex(0, 0);

inline constexpr float PanelRadius = 28;

Engine::TextStyle Title(Engine::Vector2 align = Engine::Place::Left);
Engine::TextStyle Heading(Engine::Vector2 align = Engine::Place::Left);
Engine::TextStyle SectionTitle(); // for titles in capital letters; the caller converts the text with `Capitals`
Engine::TextStyle ButtonLabel(Engine::Vector2 align = Engine::Place::Center);
Engine::TextStyle Sentence(Engine::Vector2 align = Engine::Place::TopLeft);

// A rectangle with round corners.
Engine::Image Piece(float radius, Engine::Color color);
// Shows an icon in the given color. The image file must have white lines.
Engine::Node Icon(const char* path, float size, Engine::Color color, Engine::Placement placement = {});
// An invisible image that receives touches.
Engine::Image Touched();

// Creates the outline that a text field shows while the user types: `TypingLine(16) >> view.field->mark`.
Engine::Node TypingLine(float radius);

// A dark ring at the top of cards and dialogs. It looks like the eyelet of a card that hangs on a hook.
Engine::Node Eyelet(Engine::Color hole = Paper);
// The background of a whole screen, with a pattern of small crosses.
Engine::Node MatWithMarks(Engine::Color color = Mat);

// A white panel with a shadow, which contains the given parts.
template <class... Parts>
Engine::Node Panel(std::string name, Engine::Placement placement, float radius, Parts&&... parts) {
    using namespace Engine;
    return {std::move(name),
            placement,
            AboveKeyboard(),
            Node{"Shadow", Stretched({0, -8, 0, 8}), Piece(radius, Shadow)},
            Node{"Paper", Stretched(), Piece(radius, Paper)},
            std::forward<Parts>(parts)...};
}

// A loading indicator: a ring that rotates while it fills and empties.
class Spinner : public Engine::Component {
public:
    static constexpr float RotationSpeed = -60, AnimationTime = 1.5f;

    Engine::Ref<Engine::Image> image;
    Engine::Ref<Engine::Object> head; // dot at the moving end of the ring

    void ResetAnimation() { time = 0; }
    void Enabled() override { ResetAnimation(); }
    void Update() override;

private:
    float time = 0;
};
Engine::Node SpinnerTemplate(Spinner& spinner);

} // namespace Common::Kit
