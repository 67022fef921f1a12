/*
 * Implements buttons, list rows and switches, and animates their changes of state. SinkingButton
 * brings the pressed state and Hold together in GroupChanged, which starts a movement when the
 * combined result changes; DiscButton and TextButton build on it through Pressable. LabelButton
 * passes fixed and localized texts alike through Show, so visibility and width follow the text.
 * AnimatedToggle compares its state with the last one in Update, and draws each position of the
 * knob through Place.
 */
#include "Buttons.h"

#include "Words.h"
#include "foundation/util/LocalizedTexts.h"

namespace Common::Kit {

using namespace Engine;

void SinkingButton::Hold(bool hold) {
    isHeld = hold;
    GroupChanged();
}

void SinkingButton::SetColors(const ButtonColors& colors) {
    face->Get<Image>().SetColor(colors.face);
    // A button whose edge colour was transparent at creation has no such child, and setting
    // colours later does not add one.
    if (auto edge = GetObject().FindChild("Edge"))
        edge->Get<Image>().SetColor(colors.edge);
    if (sign)
        sign->SetColor(colors.ink);
}

void SinkingButton::GroupChanged() {
    Button::GroupChanged();
    if (sign)
        sign->SetStateColor(Color().WithAlpha(IsInteractable() ? 1 : 0.17f));
    bool pressed = isHeld || GetState() == State::Pressed;
    // GroupChanged also runs for changes that leave the face where it is, so isDown keeps the same
    // movement from starting again.
    if (face && pressed != isDown) {
        isDown = pressed;
        Move(pressed);
    }
}

void SinkingButton::Move(bool down) {
    tweener.OverSeconds(0.2f).EvaluatedBy(down ? Tweening::Easings::BackOut() : Tweening::Easings::Linear());
    auto& place = face->Rect();
    // With an edge of 5 and a pressed edge of 2, the face moves to -3, so 2 units of the edge stay
    // visible. The start is the current position, so a release halfway down turns back without a
    // jump.
    if (edgeHeight > 0)
        tweener.Start(this, place.AnchoredPosition().y, down ? pressedEdgeHeight - edgeHeight : 0, [this](float y) {
            face->Rect().SetAnchoredPosition({0, y});
        });
    else
        tweener.Start(this, place.LocalScale().x, down ? 0.95f : 1,
                      [this](float scale) { face->Rect().SetLocalScale(scale); });
}

Node DiscButton(const char* icon, float size, Ref<Button>& button, Placement placement, const ButtonColors& colors) {
    auto built = Pressable<SinkingButton>("Disc", placement, size / 2, 5, colors, Icon(icon, size / 2, colors.ink));
    built.view.sign = built.view.face->Child(0).Find<Graphic>();
    built.Add(LayoutElement({.preferredWidth = size, .preferredHeight = size}));
    // Extends the touch area beyond the visible button.
    built.Add(Node{"Reach", Stretched({-8, -8, -8, -8}), Image({.color = Ink.WithAlpha(0)})});
    return std::move(built) >> button;
}

Node CloseDisc(Ref<Button>& button, float right, float top) {
    return DiscButton("ui/icons/close.svg", 56, button, Anchored(Place::TopRight, 56, 56, right, top));
}

void LabelButton::Created() {
    ILocalizedTextProvider::Current().LanguageChanged.Add(this, [this] {
        if (!key.empty())
            Show(TextOf(key));
    });
}

void LabelButton::SetText(std::string text) {
    // Without this, the next change of language would replace the fixed text with that of the old
    // key.
    key.clear();
    Show(std::move(text));
}

void LabelButton::SetKey(std::string newKey) {
    key = std::move(newKey);
    Show(TextOf(key));
}

void LabelButton::Show(std::string text) {
    GetObject().SetActive(!text.empty());
    label->SetText(std::move(text));
    // Half the button height is left on either side of the text: a text 80 wide gives 80 + 56 =
    // 136.
    GetObject().Get<LayoutElement>().SetPreferredWidth(label->PreferredWidth() + ButtonHeight);
}

Built<LabelButton> TextButton(const std::string& key, const ButtonColors& colors, Placement placement) {
    Ref<Text> label;
    auto built =
        Pressable<LabelButton>("Button", placement, ButtonHeight / 2, 5, colors,
                               Node{"Label", Stretched({16, 0, 16, 0}), Text("", ButtonLabel(), colors.ink) >> label});
    built.Add(LayoutElement({.minimumHeight = ButtonHeight}));
    built.view.label = label;
    built.view.sign = label;
    if (!key.empty())
        built.view.SetKey(key);
    return built;
}

Node ListRowTemplate(ListRow& row) {
    return {"Row",
            Sized(0, 72),
            LayoutElement({.minimumHeight = 72}),
            Piece(24, Field),
            Node{"Mark", Stretched(), Piece(24, Ink.WithAlpha(0)) >> row.mark},
            Node{"Icon", Anchored(Place::Left, 32, 32, 20),
                 Image({.color = Ink, .keepsAspect = true, .receivesPointer = false}) >> row.icon},
            Node{"Words", Stretched(), Text("", ButtonLabel(), Ink) >> row.label}};
}

void ListRow::Show(SpritePtr newIcon, std::string words) {
    bool hasIcon = newIcon != nullptr;
    icon->GetObject().SetActive(hasIcon);
    icon->SetSprite(std::move(newIcon));
    label->SetStyle(ButtonLabel(hasIcon ? Place::Left : Place::Center));
    label->Rect().SetOffsetMin({hasIcon ? 72.0f : 20.0f, 0});
    label->Rect().SetOffsetMax({-20, 0});
    label->SetText(std::move(words));
}

void ListRow::SetChosen(bool chosen) {
    tweener.OverSeconds(0.15f).EvaluatedBy(Tweening::Easings::Linear());
    // The text and icon colours follow the same share as the mark, so they stay readable against
    // it at each step.
    tweener.Start(this, mark->Alpha(), chosen ? 1 : 0, [this](float share) {
        mark->SetAlpha(share);
        Color ink = Tweening::Interpolate(Ink, Paper, share);
        icon->SetColor(ink);
        label->SetColor(ink);
    });
}

Built<AnimatedToggle> ToggleSwitch(Placement placement) {
    auto toggle = std::make_unique<AnimatedToggle>();
    Node node{"Toggle", placement, Piece(28, Edge) >> toggle->track,
              LayoutElement({.minimumWidth = 104, .minimumHeight = 56}),
              Node{"Knob", Anchored(Place::Left, 44, 44, 6), Piece(22, Paper),
                   Node{"Dot", Sized(12, 12), Piece(6, Edge) >> toggle->dot}} >>
                  toggle->knob};
    AnimatedToggle& made = node.Get().Add(std::move(toggle));
    return {std::move(node), made};
}

void AnimatedToggle::SetIsOn(bool on) {
    SetOn(on);
    // An animation still running would move the knob away again. Storing the state in shown keeps
    // Update from starting a new one.
    tweener.Stop();
    Place(shown = IsOn());
}

void AnimatedToggle::Update() {
    // The old state is compared and replaced in one step, so a change starts one animation. It
    // begins at the current place, so a switch turned back halfway reverses from there.
    if (std::exchange(shown, IsOn()) != IsOn())
        tweener.OverSeconds(0.1f).Start(this, place, IsOn(), [this](float progress) { Place(progress); });
}

void AnimatedToggle::Place(float progress) {
    place = progress;
    // With a width of 104 and a knob of 44, travel is 104 - 44 - 12 = 48, so the knob moves from 6
    // to 54.
    float margin = 6, travel = Rect().Width() - knob->Rect().Width() - 2 * margin;
    knob->Rect().SetAnchoredPosition({margin + progress * travel, 0});
    track->SetColor(Tweening::Interpolate(Edge, Ink, progress));
    dot->SetColor(Tweening::Interpolate(Edge, Pin, progress));
}

} // namespace Common::Kit
