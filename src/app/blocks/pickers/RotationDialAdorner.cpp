/*
 * Draws a ring with a handle and turns drags into an angle that can go past a full turn. Presses
 * and drags reach Follow, which adds the shortest turn towards the pointer to the current value,
 * while the two buttons add or subtract one degree. These inputs and SetFocus go through SetValue,
 * which clamps, redraws with Refresh and reports a whole number. The unrounded value stays in the
 * class, so slow drags do not lose fractions of a degree.
 */
#include "Adorner.h"
#include "engine/core/Numbers.h"
#include "engine/ui/Pointer.h"
#include "foundation/ui/kit/Kit.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr float fullCircle = 360, mostDegrees = 9999, ringRadius = 108, holeRadius = 62;

// The colors of the ring. With each full turn, the ring changes to the next color, until it has reached the last color.
constexpr Color levelColors[]{Hex(0xDCE4E8), Hex(0xA9C4CC), Hex(0x4F7480), Hex(0x2C4A55)};

// Negative turns use the same colors as positive ones, and from turn 3 on the last color stays.
Color LevelColor(int turn) {
    return levelColors[std::min<std::size_t>(static_cast<std::size_t>(std::abs(turn)), std::size(levelColors) - 1)];
}

// Chooses an angle in degrees, which can be more than one turn. The user drags a handle around a ring.
class RotationDialAdorner final : public Adorner, public IPointerDown, public IPotentialDrag, public IDrag {
public:
    Ref<Image> fillBackground, fillForeground;
    Ref<Object> indicator;
    Ref<Text> centerText;
    Ref<Button> addButton, subtractButton;

    explicit RotationDialAdorner(const AdornerData& data)
        : min(std::max(data.MinMaxValue.first, -mostDegrees)),
          max(std::min(data.MinMaxValue.second, mostDegrees)),
          value(std::clamp(Programming::AsNumberValue(data.Value), min, max)) {}

    void Created() override {
        addButton->Clicked.Add(this, [this] { SetValue(value + 1); });
        subtractButton->Clicked.Add(this, [this] { SetValue(value - 1); });
        Refresh();
    }
    void SetFocus(const Programming::Value& newValue) override {
        if (auto number = Programming::FindNumber(newValue))
            SetValue(static_cast<float>(*number));
    }

    void PointerDown(Pointer& pointer) override {
        // Only a press has to be outside the hole. A drag is followed inside it, too.
        if (PlaceOf(pointer).Length() > holeRadius)
            Follow(pointer);
    }
    void PotentialDrag(Pointer& pointer) override { pointer.dragsAtOnce = true; }
    void Drag(Pointer& pointer) override { Follow(pointer); }

private:
    void SetValue(float newValue) {
        newValue = std::clamp(newValue, min, max);
        if (newValue == value)
            return;
        value = newValue;
        Refresh();
        int degrees = RoundHalfToEven(value);
        Changed({degrees, std::to_string(degrees)});
    }

    void Refresh() {
        // For 450 degrees, turns is 1.25: the front image covers a quarter in color 2 over color
        // 1, and the text is 1. For -90, floor gives -1 and a share of 0.75, so the front covers
        // three quarters in color 0 and the rest shows color 1. Truncate gives 0 there, so no
        // count appears.
        float turns = value / fullCircle, whole = std::floor(turns), share = turns - whole;
        int level = RoundHalfToEven(whole), count = Truncate(turns);
        indicator->Rect().SetLocalEulerAngles({0, 0, -share * fullCircle});
        fillForeground->SetFillAmount(share);
        fillBackground->SetColor(LevelColor(level));
        fillForeground->SetColor(LevelColor(level + 1));
        centerText->SetText(count ? std::to_string(count) : "");
    }

    Vector2 PlaceOf(const Pointer& pointer) const { return PixelsFromMiddle(*indicator->Parent(), pointer.position); }

    // Turns the handle towards the finger, in the shorter direction.
    void Follow(const Pointer& pointer) {
        auto place = PlaceOf(pointer);
        // Very close to the middle, a tiny movement would make the angle jump.
        if (!pointer.IsPrimary() || place.Length() < 1)
            return;
        // With x as the first argument, 0 degrees lies along the y axis and 90 along the x axis.
        float wanted = std::atan2(place.x, place.y) * 180 / std::numbers::pi_v<float>;
        // The remainder is a step between -180 and 180. At 350 with the pointer at 10, it turns
        // -340 into 20, so the value becomes 370 instead of falling back to 10.
        SetValue(value + std::remainder(wanted - value, fullCircle));
    }

    // The order matters: the constructor clamps value with min and max, so they must be
    // initialized first.
    float min, max, value;
};

} // namespace

Node RotationDialTemplate(const AdornerData& data, Ref<Adorner>& adorner) {
    auto dial = std::make_unique<RotationDialAdorner>(data);
    adorner = *dial;
    auto ring = [](Color color) {
        return ImageLook{.sprite = "pickers/disc.svg", .color = color, .fill = Fill{.from = Place::Top}};
    };
    // This is 85, the middle between the two radii. The indicator has no size and sits in the
    // center, so rotating it carries the handle along the ring.
    constexpr float handle = 52, onRing = (ringRadius + holeRadius) / 2;
    Node node{"Rotation dial", Sized(276, AdornerHeight),
              Node{"Ring", Anchored(Place::Top, 2 * ringRadius, 2 * ringRadius, 0, 30),
                   Image(ring({})) >> dial->fillBackground,
                   Node{"Turn", Stretched(), Image(ring({})) >> dial->fillForeground},
                   Node{"Hole", Sized(2 * holeRadius, 2 * holeRadius), Piece(holeRadius, Paper),
                        Node{"Turns", Stretched(),
                             Text("", {.size = 44, .bold = true, .wrap = false, .align = Place::Center}, Ink) >>
                                 dial->centerText}},
                   Node{"Indicator", Sized(0, 0),
                        Node{"Handle", Anchored(Place::Center, handle, handle, 0, onRing), Piece(handle / 2, Ink),
                             Node{"Pin", Sized(16, 16), Piece(8, Pin)}}} >>
                       dial->indicator},
              DiscButton("ui/icons/minus.svg", 60, dial->subtractButton, Anchored(Place::BottomLeft, 60, 60, 24, 14)),
              DiscButton("ui/icons/add.svg", 60, dial->addButton, Anchored(Place::BottomRight, 60, 60, 24, 14))};
    node.Get().Add(std::move(dial));
    return node;
}

} // namespace Kinetra
