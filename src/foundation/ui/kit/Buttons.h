#pragma once

#include "Pieces.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Common::Kit {

inline constexpr float ButtonHeight = 56;

struct ButtonColors {
    Engine::Color face = Field, edge = Edge, ink = Ink;
};
inline constexpr ButtonColors OnMat{Paper, Edge, Ink}, MainAction{Pin, PinEdge, Ink},
    Deleting{Wrong, Hex(0x8E1A27), Paper};
// Returns the colors for a button with this face color. The edge gets a darker shade of it.
constexpr ButtonColors On(Engine::Color face, Engine::Color ink = Paper) {
    return {face, {face.r * 0.76f, face.g * 0.76f, face.b * 0.76f, face.a}, ink};
}

// A button that looks solid: its edge is visible below its face. When the button is pressed, the face moves down over
// the edge. A button without an edge shrinks instead.
class SinkingButton : public Engine::Button {
public:
    Engine::Ref<Engine::Object> face;
    float edgeHeight = 0, pressedEdgeHeight = 2;
    // The icon or text. It turns pale when the button itself is disabled, but not when a `Group` around the button is.
    // Groups are only disabled briefly, so the icon or text would just flicker.
    Engine::Ref<Engine::Graphic> sign;

    // Keeps the face down even if the button is not pressed.
    void Hold(bool hold);
    void SetColors(const ButtonColors& colors);
    void GroupChanged() override;

private:
    void Move(bool down);

    bool isHeld = false, isDown = false;
    Tweening::FloatTweener tweener;
};

// Creates a `SinkingButton`, or a button of a derived class. The parts are placed on its face.
template <std::derived_from<SinkingButton> TButton, class... Parts>
Engine::Built<TButton> Pressable(std::string name, Engine::Placement placement, float radius, float edgeHeight,
                                 const ButtonColors& colors, Parts&&... parts) {
    using namespace Engine;
    auto button = std::make_unique<TButton>();
    button->edgeHeight = colors.edge.a > 0 ? edgeHeight : 0;
    Node node{std::move(name), placement};
    if (button->edgeHeight > 0)
        node.Add(Node{"Edge", Stretched({0, -edgeHeight, 0, edgeHeight}), Piece(radius, colors.edge)});
    node.Add(Node{"Face", Stretched(), Piece(radius, colors.face), std::forward<Parts>(parts)...} >> button->face);
    TButton& made = node.Get().Add(std::move(button));
    return {std::move(node), made};
}

Engine::Node DiscButton(const char* icon, float size, Engine::Ref<Engine::Button>& button, Engine::Placement placement,
                        const ButtonColors& colors = {});

// Creates the close button in the upper right corner of a panel.
Engine::Node CloseDisc(Engine::Ref<Engine::Button>& button, float right = 22, float top = 22);

class LabelButton final : public SinkingButton {
public:
    Engine::Ref<Engine::Text> label;

    // An empty text hides the button.
    void SetText(std::string text);
    // Shows the text of a key in the user's language, and follows changes of the language.
    void SetKey(std::string newKey);
    void Created() override;

private:
    void Show(std::string text);

    std::string key;
};
// Creates a button with a text. In a row or column, the button is as wide as its text needs. Use `>>` to store a
// reference to the button: `TextButton("kinetra/Ok", MainAction) >> view.okButton`.
Engine::Built<LabelButton> TextButton(const std::string& key = {}, const ButtonColors& colors = {},
                                      Engine::Placement placement = Engine::Sized(200, ButtonHeight));

// A row of a list with an icon and a text. It can be marked as selected. This adds a row to a list:
//
//     Instantiate(ListRowTemplate, list).Show(icon, words);
class ListRow final : public Engine::Button {
public:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> label;
    Engine::Ref<Engine::Image> mark;

    // Sets the icon and the text. If the icon is null, the text is centred.
    void Show(Engine::SpritePtr newIcon, std::string words);
    void SetChosen(bool chosen);

private:
    Tweening::FloatTweener tweener;
};
Engine::Node ListRowTemplate(ListRow& row);

// A switch whose knob slides.
class AnimatedToggle final : public Engine::Toggle {
public:
    Engine::Ref<Engine::Object> knob;
    Engine::Ref<Engine::Graphic> track, dot;

    // Sets the state without animation.
    void SetIsOn(bool on);
    void Created() override { Place(shown = IsOn()); }
    void Resized() override { Place(place); }
    // Checks the state in every frame, because a toggle can be changed without raising an event.
    void Update() override;

private:
    void Place(float progress);

    bool shown = false;
    float place = 0;
    Tweening::FloatTweener tweener;
};
Engine::Built<AnimatedToggle> ToggleSwitch(Engine::Placement placement = Engine::Sized(104, 56));

} // namespace Common::Kit
