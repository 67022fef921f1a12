/*
 * Builds the shared text styles and small elements from a few images that are tinted and scaled.
 * `Piece` is the base of the outlines, rings and dots here, which are made by laying a smaller
 * piece over a larger one. `Spinner` is the only part that changes over time: `SpinnerTemplate`
 * connects its image and dot, and `Update` moves them.
 */
#include "Pieces.h"

#include "engine/core/Clock.h"

#include <numbers>

namespace Common::Kit {

using namespace Engine;

static constexpr float pieceRadius = 32; // corner radius of the rectangle in "ui/piece.svg"

TextStyle Title(Vector2 align) {
    return {.size = 34, .bold = true, .wrap = false, .align = align};
}
TextStyle Heading(Vector2 align) {
    return {.size = 28, .bold = true, .wrap = false, .align = align};
}
TextStyle SectionTitle() {
    return {.size = 18, .bold = true, .wrap = false, .align = Place::Left};
}
TextStyle ButtonLabel(Vector2 align) {
    return {.size = 22, .bold = true, .wrap = false, .align = align};
}
TextStyle Sentence(Vector2 align) {
    return {.size = 18, .lineSpacing = 1.2f, .align = align};
}

Image Piece(float radius, Color color) {
    // Scales the corners of the image to the wanted radius: a radius of 16 gives a border scale of
    // 0.5.
    return Image({.sprite = "ui/piece.svg", .color = color, .borderScale = radius / pieceRadius});
}

Node Icon(const char* path, float size, Color color, Placement placement) {
    // Equal offsets, as in the default placement, mean that no size was given. Only then is `size`
    // used.
    placement = placement.offsetMin == placement.offsetMax ? Sized(size, size) : placement;
    return {"Icon", placement, Image({.sprite = path, .color = color, .keepsAspect = true, .receivesPointer = false})};
}

Image Touched() {
    return Image({.color = Nothing});
}

Node TypingLine(float radius) {
    // The inner radius is smaller by the line width, so the line keeps its thickness around the
    // corners: 16 outside gives 13 inside.
    constexpr float width = 3;
    return {"Line", Stretched(), Hidden, Piece(radius, Ink),
            Node{"Inside", Stretched({width, width, width, width}), Piece(radius - width, Field)}};
}

Node Eyelet(Color hole) {
    // The hole is a disc painted on top, not a real opening. Its color must therefore match the
    // surface behind the eyelet.
    return {"Eyelet", Anchored(Place::Top, 26, 26, 0, 21), Piece(13, Ink), Node{"Hole", Sized(10, 10), Piece(5, hole)}};
}

Node MatWithMarks(Color color) {
    // The pattern must start at the upper left corner, but tiles start at the lower left. So the image has the height
    // of 20 tiles, hangs from the top, and extends below the screen.
    constexpr float tile = 96, height = 20 * tile;
    return {"Mat", Stretched(), Image({.color = color}),
            Node{"Marks", Docked(Place::Top, height),
                 Image({.sprite = "ui/mat.svg",
                        .color = {color.r * 0.91f, color.g * 0.91f, color.b * 0.91f, color.a},
                        .mode = ImageMode::Tiled,
                        .receivesPointer = false})}};
}

void Spinner::Update() {
    time += Time().UnscaledDeltaTime();
    // Even turns fill the ring and odd turns empty it. After 0.75 seconds, `turns` is 0.5 and the
    // ring is half full. After 1.875 seconds, `turns` is 1.25 and the amount is 0.75.
    auto turns = time / AnimationTime;
    float phase = turns - std::floor(turns);
    bool isFilling = int(turns) % 2 == 0;
    float amount = isFilling ? phase : 1 - phase;
    image->SetFillClockwise(isFilling);
    image->SetFillAmount(amount);
    GetObject().Rect().SetLocalEulerAngles({0, 0, RotationSpeed * time});
    // Places the dot at the moving end of the ring.
    float angle = 2 * std::numbers::pi_v<float> * (isFilling ? amount : 1 - amount);
    head->Rect().SetAnchoredPosition({17 * std::sin(angle), 17 * std::cos(angle)});
}

// `Update` uses both references without a check, so they must be connected before it runs.
Node SpinnerTemplate(Spinner& spinner) {
    return {"Spinner", Sized(40, 40), Image({.sprite = "ui/ring.svg", .color = Track}),
            Node{"Fill", Stretched(),
                 Image({.sprite = "ui/ring.svg", .color = Ink, .fill = Fill{.from = Place::Top}}) >> spinner.image},
            Node{"Head", Sized(13, 13), Piece(6.5f, Pin)} >> spinner.head};
}

} // namespace Common::Kit
