#include "Dial.h"
#include "WidgetKinds.h"
#include "WidgetPlate.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// A dial whose value changes by 100 with each full turn, and stays between -100 and 100.
class DialWidget final : public ValueWidget<float> {
public:
    Ref<Dial> dial;

    void Created() override {
        ValueWidget::Created();
        channel.SetLimits(std::pair(-100.0f, 100.0f));
        dial->OnAngleChanged(this, [this](float angle) { Turn(angle); });
    }
    void Enabled() override { dial->SetEnabled(true); }
    void Disabled() override {
        if (dial)
            dial->SetEnabled(false);
    }
    void ResetWidget() override {
        ValueWidget::ResetWidget();
        if (IsGone())
            return;
        // Forgets the last angle. Otherwise the value would jump if a finger grabbed the dial while the dial is still
        // turning back to zero.
        lastAngle.reset();
        dial->ResetView([this] {
            dial->SetZero();
            lastAngle = 0;
        });
    }

private:
    void Turn(float angle) {
        float turned = lastAngle ? std::remainder(angle - *lastAngle, 360.0f) : 0;
        lastAngle = angle;
        if (turned != 0)
            Write(Value() - turned / 360 * 100);
    }

    std::optional<float> lastAngle;
};

struct DialLook {
    // `handPlace` is the distance between the centres of the dial and its hand.
    float radius, handWidth, handLength, handPlace, dotRadius, edgeHeight;
};

Node DialFace(DialWidget& view, const DialLook& look, float y) {
    Ref<Object> hand;
    Node holder{"Turning", Stretched(),
                Node{"Hand", Anchored(Place::Center, look.handWidth, look.handLength, 0, look.handPlace),
                     Piece(look.handWidth / 2, Paper)}};
    auto turning = std::move(holder) >> hand;
    Dial dial;
    dial.transformsToRotate = {hand};
    auto face = ColoredPiece(Anchored(Place::Center, 2 * look.radius, 2 * look.radius, 0, y), look.radius,
                             look.edgeHeight, std::move(turning), Dot(look.dotRadius));
    face.Add(std::move(dial) >> view.dial);
    return face;
}

Node SmallDialTemplate(DialWidget& view) {
    return WidgetPlate("Small dial", DialFace(view, {54 * px, 11 * px, 27 * px, 32 * px, 11 * px, 7 * px}, 3 * px));
}

// Returns marks that are evenly spaced around the middle.
Node MarksAround(float radius, Vector2 size, int count) {
    Node marks{"Marks", Stretched()};
    for (int i = 0; i < count; ++i) {
        Node ray{
            "Ray", Sized(2 * radius + size.y, 2 * radius + size.y),
            Node{"Mark", Docked(Place::Top, size.y), Node{"Line", Sized(size.x, size.y), Piece(size.x / 2, Edge)}}};
        ray.Get().Rect().SetLocalEulerAngles({0, 0, -360.0f * float(i) / float(count)});
        marks.Add(std::move(ray));
    }
    return marks;
}

Node DialTemplate(DialWidget& view) {
    return WidgetPlate("Dial", MarksAround(114 * px, {6 * px, 16 * px}, 12),
                       DialFace(view, {92 * px, 13 * px, 50 * px, 59 * px, 17 * px, 9 * px}, 0));
}

// A joystick whose value is a point within a circle with the radius 100. The handle springs back to the middle when it
// is released.
class JoystickWidget final : public ValueWidget<Vector2>,
                             public IPotentialDrag,
                             public IBeginDrag,
                             public IDrag,
                             public IEndDrag {
public:
    static constexpr float radius = 70 * px; // how far the handle moves

    Ref<Object> handle;

    void Created() override {
        ValueWidget::Created();
        tweener.OverSeconds(0.5f).EvaluatedBy(Tweening::Easings::ElasticOut());
    }
    // Releases the joystick, because a disabled component is not told when the finger is lifted.
    void Disabled() override { LetGo(); }
    // A finger that holds the joystick keeps it. The next movement of this finger counts again.
    void ResetWidget() override {
        tweener.Stop();
        ValueWidget::ResetWidget();
    }
    void InformListeners(bool instant) override {
        handle->Rect().SetAnchoredPosition(InCircle(Value()) / 100 * radius);
        ValueWidget::InformListeners(instant);
    }

    void PotentialDrag(Pointer& pointer) override { pointer.dragsAtOnce = true; }
    void BeginDrag(Pointer& pointer) override {
        if (holder)
            return;
        holder = pointer.id;
        tweener.Stop();
        // Includes the movement that began the drag. Otherwise a quick push between two frames would be lost.
        start = PixelsToLocal(GetObject(), pointer.position - pointer.delta);
    }
    void Drag(Pointer& pointer) override {
        if (holder == pointer.id)
            Write(InCircle((PixelsToLocal(GetObject(), pointer.position) - start) / radius * 100));
    }
    void EndDrag(Pointer& pointer) override {
        if (holder == pointer.id)
            LetGo();
    }

private:
    static Vector2 InCircle(Vector2 value) { return value * (100 / std::max(value.Length(), 100.0f)); }
    void LetGo() {
        if (!holder || IsGone())
            return;
        holder.reset();
        tweener.Start(this, Value(), {}, [this](Vector2 value) { Write(value); });
    }
    void ValueFromProgram(const Vector2& newValue) override {
        if (!holder && !tweener.IsRunning())
            Show(InCircle(newValue));
    }

    std::optional<int> holder;
    Vector2 start;
    Tweening::Vector2Tweener tweener;
};

Node JoystickHandle(JoystickWidget& view) {
    return Knob(54 * px, 7 * px, Dot(11 * px)) >> view.handle;
}

Node JoystickTemplate(JoystickWidget& view) {
    constexpr float fieldRadius = 116 * px;
    Node field{"Field", Sized(2 * fieldRadius, 2 * fieldRadius), Piece(fieldRadius, Field)};
    for (int i = 0; i < 4; ++i) {
        Node way{"Way", Stretched(),
                 Icon("ui/icons/next.svg", 32 * px, Marks, Anchored(Place::Right, 32 * px, 32 * px, 4 * px))};
        way.Get().Rect().SetLocalEulerAngles({0, 0, 90.0f * float(i)});
        field.Add(std::move(way));
    }
    return WidgetPlate("Joystick", std::move(field), JoystickHandle(view));
}

// Shows a landscape whose near layers move further than the distant ones.
Node LandscapeJoystickTemplate(JoystickWidget& view) {
    Ref<Image> hills, meadow;
    auto picture = [](const char* path) { return Image({.sprite = path, .receivesPointer = false}); };
    Node layers{"Layers",
                Stretched(),
                Node{"Sky", Stretched(), picture("pad/scenes/landscape/sky.svg")},
                Node{"Hills", Stretched(), picture("pad/scenes/landscape/hills.svg") >> hills},
                Node{"Meadow", Stretched(), picture("pad/scenes/landscape/meadow.svg") >> meadow},
                Follows<Vector2>(
                    [=](Vector2 tilt) {
                        auto move = [&](auto& layer, float by) {
                            Vector2 place = Vector2{0.1f, 0.1f} + tilt / 100 * by;
                            layer->SetPart({place.x, place.y, 0.8f, 0.8f});
                        };
                        move(hills, 0.04f);
                        move(meadow, 0.1f);
                    },
                    20)};
    return WidgetPlate("Landscape", Window(Paper, std::move(layers)), JoystickHandle(view));
}

} // namespace

std::span<const WidgetKind> TurningKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::SmallDial, CategoryType::Control, {3, 3}, Made<SmallDialTemplate>},
        {WidgetId::Dial, CategoryType::Control, {6, 6}, Made<DialTemplate>},
        {WidgetId::Joystick, CategoryType::Control, {6, 6}, Made<JoystickTemplate>},
        {WidgetId::LandscapeJoystick, CategoryType::Control, {6, 6}, Made<LandscapeJoystickTemplate>},
    };
    return kinds;
}

} // namespace Kinetra
