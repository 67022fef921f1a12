/*
 * Builds the basic parts of the interface as node trees: text styles, shapes, icons, buttons, a
 * switch and a spinner. Both button functions go through Pressable, which lays a face over an
 * edge, and SinkingButton::GroupChanged later slides that face when the button is pressed or held.
 * The switch and the spinner are driven by Update instead: ShownWhileOn reads the toggle in each
 * frame, and Spinner derives its whole picture from the time summed up so far.
 */
#include "Kit.h"

#include "engine/core/Clock.h"

#include <numbers>

namespace Common::Kit {

using namespace Engine;

namespace {

constexpr float pieceRadius = 32; // as it is drawn

// Looks itself, since a toggle can be set without a word.
class ShownWhileOn final : public Component {
public:
    ShownWhileOn(Ref<Toggle> newToggle, Ref<Object> newShown) : toggle(newToggle), shown(newShown) {}
    void Created() override { Update(); }
    void Update() override { shown->SetActive(toggle->IsOn()); }

private:
    Ref<Toggle> toggle;
    Ref<Object> shown;
};

// What it says is pale while it cannot be pressed. Groups are locked only for moments.
class SignedButton final : public SinkingButton {
public:
    Ref<Graphic> sign;

    void GroupChanged() override {
        SinkingButton::GroupChanged();
        if (sign)
            sign->SetStateColor(Color().WithAlpha(IsInteractable() ? 1 : 0.17f));
    }
};

// The edge is the face's shape shifted down by edgeHeight, so a strip of that height shows below
// the face.
Node Pressable(std::string name, Placement placement, float radius, const ButtonColors& colors, float edgeHeight,
               Ref<Button>& button, Node content) {
    Ref<SignedButton> made;
    Ref<Object> face;
    // Must be looked up before content is moved into the tree below.
    Ref<Graphic> sign = content.Get().Find<Graphic>();
    Node node{std::move(name), placement, SignedButton() >> made,
              Node{"Edge", Stretched({0, -edgeHeight, 0, edgeHeight}), Piece(radius, colors.edge)},
              Node{"Face", Stretched(), Piece(radius, colors.face), std::move(content)} >> face};
    made->face = face;
    made->edgeHeight = edgeHeight;
    made->sign = sign;
    button = made;
    return node;
}

} // namespace

TextStyle Title(Vector2 align) {
    return {.size = 34, .bold = true, .wrap = false, .align = align};
}
TextStyle Heading(Vector2 align) {
    return {.size = 28, .bold = true, .wrap = false, .align = align};
}
TextStyle ButtonLabel() {
    return {.size = 22, .bold = true, .wrap = false, .align = Place::Center};
}
TextStyle Sentence(Vector2 align) {
    return {.size = 18, .lineSpacing = 1.2f, .align = align};
}

Image Piece(float radius, Color color) {
    // The border is scaled from the radius as drawn: a radius of 8 gives 8 / 32 = 0.25.
    return Image({.sprite = "ui/piece.svg", .color = color, .borderScale = radius / pieceRadius});
}

Node Icon(const char* path, float size, Color color, Placement placement) {
    placement = placement.offsetMin == placement.offsetMax ? Sized(size, size) : placement;
    return {"Icon", placement, Image({.sprite = path, .color = color, .keepsAspect = true, .receivesPointer = false})};
}

void SinkingButton::Hold(bool hold) {
    isHeld = hold;
    GroupChanged();
}

void SinkingButton::GroupChanged() {
    Button::GroupChanged();
    bool pressed = isHeld || GetState() == State::Pressed;
    // Without a face, isDown is left as it is, so the movement can still start once there is one.
    if (!face || std::exchange(isDown, pressed) == pressed)
        return;
    tweener.OverSeconds(0.2f).EvaluatedBy(pressed ? Tweening::Easings::BackOut() : Tweening::Easings::Linear());
    // With an edge of 5, the face goes down to 2 - 5 = -3. The callback holds its own reference to
    // the face and checks it, in case the face is destroyed during the animation.
    tweener.Start(face->Rect().AnchoredPosition().y, pressed ? 2 - edgeHeight : 0, [moved = face](float y) {
        if (moved)
            moved->Rect().SetAnchoredPosition({0, y});
    });
}

Node DiscButton(const char* icon, float size, Ref<Button>& button, Placement placement, const ButtonColors& colors) {
    return Pressable("Disc", placement, size / 2, colors, 5, button, Icon(icon, size / 2, colors.ink));
}

Node TextButton(std::string name, Ref<Button>& button, Ref<Text>& label, Placement placement,
                const ButtonColors& colors) {
    return Pressable(std::move(name), placement, ButtonHeight / 2, colors, 5, button,
                     {"Label", Stretched({16, 0, 16, 0}), Text("", ButtonLabel(), colors.ink) >> label});
}

Node ToggleSwitch(Ref<Toggle>& toggle) {
    auto knob = [](Vector2 side, Color dot) {
        return Node{"Knob", Anchored(side, 44, 44, 6), Piece(22, Paper), Node{"Dot", Sized(12, 12), Piece(6, dot)}};
    };
    Ref<Object> on;
    // The picture of the off state lies below, and that of the on state covers it, so only one
    // object has to be shown or hidden.
    Node node{"Toggle",
              Stretched(),
              Toggle() >> toggle,
              Piece(28, Edge),
              knob(Place::Left, Edge),
              Node{"On", Stretched(), Piece(28, Ink), knob(Place::Right, Pin)} >> on};
    node.Add(ShownWhileOn(toggle, on));
    return node;
}

void Spinner::Update() {
    time += Time().UnscaledDeltaTime();
    // One turn takes AnimationTime. The ring fills in even turns and empties in odd ones: at 1.25
    // turns, phase is 0.25 and amount is 0.75.
    auto turns = time / AnimationTime;
    float phase = turns - std::floor(turns);
    bool isFilling = int(turns) % 2 == 0;
    float amount = isFilling ? phase : 1 - phase;
    // Reversing the direction together with the amount lets the line shrink from its start,
    // instead of running back the way it came.
    image->SetFillClockwise(isFilling);
    image->SetFillAmount(amount);
    GetObject().Rect().SetLocalEulerAngles({0, 0, RotationSpeed * time});
    // The pin sits where the line moves.
    float angle = 2 * std::numbers::pi_v<float> * (isFilling ? amount : 1 - amount);
    // In both kinds of turn, angle comes to phase times a full circle, so the head keeps going
    // clockwise: a phase of 0.25 puts it at (17, 0), on the right.
    head->Rect().SetAnchoredPosition({17 * std::sin(angle), 17 * std::cos(angle)});
}

Node SpinnerTemplate(Spinner& spinner) {
    return {"Spinner", Sized(40, 40), Image({.sprite = "ui/ring.svg", .color = Track}),
            Node{"Fill", Stretched(),
                 Image({.sprite = "ui/ring.svg", .color = Ink, .fill = Fill{.from = Place::Top}}) >> spinner.image},
            Node{"Head", Sized(13, 13), Piece(6.5f, Pin)} >> spinner.head};
}

} // namespace Common::Kit
