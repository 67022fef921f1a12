/*
 * Shows a panel beside a value with one picker, or with two and a switch between them.
 * ShowAdornerPair fills the slots, and ShowCurrent creates the picker of the current slot when it
 * is first needed, gives it the latest value and fits the panel around it. Changes pass through
 * here to AdornerChanged, and the remembered value lets both pickers continue from the same input.
 */
#include "AdornerPresentation.h"

#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// The switch is 40 high and sits 12 above the lower edge of the panel, which adds up to 52.
constexpr float switcherHeight = 52;
constexpr Color lightGray = Hex(0xD8D8D8), darkGray = Hex(0x848484);

Node AdornerNode(const AdornerData& data, Ref<Adorner>& adorner) {
    using enum AdornerViewType;
    switch (data.Type) {
    case HorizontalSlider:
    case VerticalSlider:
        return SliderTemplate(data, adorner);
    case RotationDial:
        return RotationDialTemplate(data, adorner);
    case Enum:
    case ScrollableEnum:
        return EnumTemplate(data, adorner);
    default:
        return NumpadTemplate(data, adorner);
    }
}

} // namespace

void AdornerPresentation::Created() {
    // The switch is visible only for a pair, so the index moves between 0 and 1, and ShowCurrent
    // has already created the picker that is hidden here.
    adornerSwitcher->Clicked.Add(this, [this] {
        slots[currentAdornerIndex].adorner->GetObject().SetActive(false);
        currentAdornerIndex = 1 - currentAdornerIndex;
        ShowCurrent();
    });
}

void AdornerPresentation::ShowAdornerPair(AdornerData primary, std::optional<AdornerData> alternative,
                                          Vector2 attachmentPoint) {
    DestroyAdorners();
    value = primary.Value;
    lastAttachmentPoint = attachmentPoint;
    // The order decides the sides of the switch: the alternative gets slot 0 on the left, the
    // primary slot 1 on the right. The current index is not reset here, so the side chosen last
    // also applies to the next pair.
    if (alternative)
        slots.push_back({std::move(*alternative), {}});
    slots.push_back({std::move(primary), {}});
    ShowCurrent();
}

void AdornerPresentation::DestroyAdorners() {
    // A slot whose picker was never shown has nothing to destroy.
    for (auto& slot : std::exchange(slots, {}))
        if (slot.adorner)
            slot.adorner->GetObject().Destroy();
}

void AdornerPresentation::ShowCurrent() {
    bool isPair = slots.size() > 1;
    // A single picker is in slot 0, whatever side the index remembers from an earlier pair.
    auto& [data, adorner] = slots[isPair ? currentAdornerIndex : 0];
    if (!adorner) {
        place->AddChild(AdornerNode(data, adorner).Take());
        adorner->Changed.Add(this, [this](const AdornerChange& change) {
            // Stored before it is passed on, so that the other picker starts with this input after
            // a switch.
            value = change.Value;
            AdornerChanged(change);
        });
    }
    adorner->GetObject().SetActive(true);
    adorner->SetFocus(value);
    adornerSwitcher->GetObject().SetActive(isPair);
    if (isPair)
        ShowSwitcher();
    // A pair needs a strip below the picker for the switch. A picker 324 high then gets a panel
    // 376 high.
    float below = isPair ? switcherHeight : 0;
    place->Rect().Stretch(0, below, 0, 0);
    PlacePanel(adorner->Rect().Size() + Vector2{0, below});
}

void AdornerPresentation::ShowSwitcher() {
    bool isLeft = currentAdornerIndex == 0;
    leftIcon->SetSprite(LoadSprite(slots[0].data.SwitcherIcon));
    rightIcon->SetSprite(LoadSprite(slots[1].data.SwitcherIcon));
    leftIcon->SetColor(isLeft ? darkGray : lightGray);
    rightIcon->SetColor(isLeft ? lightGray : darkGray);
    switcherKnob->Rect().SetAnchoredPosition({isLeft ? -26.0f : 26.0f, 0});
}

// Runs again after each switch, because the pickers can differ in size. The world position must be
// set first, since the gap of 15 is added to the anchored position that results from it.
void AdornerPresentation::PlacePanel(Vector2 size) {
    constexpr float distance = 15;
    auto& panel = containingPanel->Rect();
    panel.SetSize(size);
    panel.SetWorldPosition({lastAttachmentPoint});
    panel.SetAnchoredPosition(panel.AnchoredPosition() + Vector2{distance, 0});
}

Node AdornerTemplate(AdornerPresentation& view) {
    auto tip = [](Color color, float y) {
        return Node{"Tip", Anchored(Place::Left, 32, 50, -30, y), Image({.sprite = "pickers/tip.svg", .color = color})};
    };
    auto icon = [](float x, Ref<Image>& image) {
        return Node{"Icon", Anchored(Place::Center, 24, 24, x, 0),
                    Image({.keepsAspect = true, .receivesPointer = false}) >> image};
    };
    constexpr float width = 112, height = 40, knobWidth = 54;
    // The panel starts with no size, which PlacePanel sets later. The tip is drawn twice, first as
    // a shadow 8 units lower and then in the color of the panel.
    return {"Pickers", OnScreen(Layer::Picker),
            Panel("Panel", Anchored(Place::Center, 0, 0, 0, 0, Place::Left), PanelRadius, tip(Shadow, -8),
                  tip(Paper, 0), Node{"Picker", Stretched()} >> view.place,
                  Node{"Switch", Anchored(Place::Bottom, width, height, 0, 12), Piece(height / 2, Field),
                       Button() >> view.adornerSwitcher,
                       Node{"Knob", Sized(knobWidth, height - 6), Piece(height / 2 - 3, Edge),
                            Node{"Face", Stretched({2, 2, 2, 2}), Piece(height / 2 - 5, Paper)}} >>
                           view.switcherKnob,
                       icon(-26, view.leftIcon), icon(26, view.rightIcon),
                       // The switch is low, so it also reacts to touches a little above and below it.
                       Node{"Reach", Stretched({-8, -8, -8, -8}), Touched()}}) >>
                view.containingPanel};
}

} // namespace Kinetra
