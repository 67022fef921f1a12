/*
 * Turns a change of the value into one movement of the cabin. `InformListeners` compares the new
 * floor with `state`, the floor requested last, to choose the arrow and the duration. When the
 * cabin arrives, the completion callback lights the floor and dims the arrows.
 */
#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// An elevator with three floors. The program sends the number of a floor (0 to 2), and the cabin moves there.
class ElevatorWidget final : public ValueWidget<float> {
public:
    static constexpr int floors = 3;

    Ref<Object> cabin;
    Ref<Image> upArrow, downArrow;
    std::vector<Ref<Image>> glows; // a light for each floor, the lowest floor first

    void InformListeners(bool instant) override {
        // How long the cabin takes from one floor to another: `seconds[from][to]`.
        static constexpr float seconds[floors][floors]{{0, 4, 6}, {0.3f, 0, 2}, {0.6f, 0, 0}};
        // Fractions are rounded down, and -1 and 3 stand for everything outside the three floors:
        // 1.9 gives 1, 7 gives 3, and -0.5 gives -1.
        int next = int(std::clamp(std::floor(Value()), -1.0f, float(floors)));
        int previous = std::exchange(state, next);
        // An instant call continues even for the same floor, so that the cabin and the lights are
        // set again.
        if (previous == next && !instant)
            return;
        bool isFloor = next >= 0 && next < floors;
        for (auto& glow : glows)
            glow->SetColor(SoftInk);
        upArrow->SetColor(next > previous ? Lit : SoftInk);
        downArrow->SetColor(next < previous ? Lit : SoftInk);
        // Without a floor to go to, the cabin halts where it is, and an arrow that was lit above
        // stays lit.
        if (!isFloor)
            return tweener.Stop();
        bool wasFloor = previous >= 0 && previous < floors;
        // `previous` may index the table only if it is a floor. It is the last destination, not
        // the cabin's position: if a trip from 0 to 2 is interrupted by a command for 0, the way
        // back takes `seconds[2][0]`, 0.6 seconds, from wherever the cabin is.
        tweener.OverSeconds(instant || !wasFloor ? 0 : seconds[previous][next]);
        tweener.Start(
            this, cabin->Rect().AnchoredPosition().y, FloorHeight * float(next),
            [this](float y) {
                cabin->Rect().SetAnchoredPosition({cabin->Rect().AnchoredPosition().x, y});
            },
            [this, next] {
                glows[std::size_t(next)]->SetColor(Lit);
                upArrow->SetColor(SoftInk);
                downArrow->SetColor(SoftInk);
            });
    }
    static constexpr float FloorHeight = 66;

private:
    int state = 0;
    Tweening::FloatTweener tweener;
};

Node ElevatorTemplate(ElevatorWidget& view) {
    Node shaft{"Shaft", Anchored(Place::Bottom, 64, 200, 0, 6)};
    // The lowest light must be added first, because the floor number is the index into `glows`.
    // Each light is centered beside the waiting cabin: on floor 1, it spans 76 to 116 and the
    // cabin 66 to 126.
    for (int i = 0; i < ElevatorWidget::floors; ++i)
        shaft.Add(Node{"Glow", Anchored(Place::BottomLeft, 8, 40, 6, 10 + ElevatorWidget::FloorHeight * float(i)),
                       Piece(4, SoftInk) >> view.glows});
    shaft.Add(Node{"Cabin", Anchored(Place::BottomRight, 40, 60, 6), Piece(8, Paper)} >> view.cabin);
    auto arrow = [](float x, float angle, Ref<Image>& image) {
        Node node{"Arrow", Anchored(Place::TopLeft, 24, 24, x, 20, Place::Center),
                  Image({.sprite = "ui/icons/next.svg", .color = SoftInk, .receivesPointer = false}) >> image};
        node.Get().Rect().SetLocalEulerAngles({0, 0, angle});
        return node;
    };
    auto up = arrow(18, 90, view.upArrow), down = arrow(46, -90, view.downArrow);
    return WidgetPlate("Elevator",
                       InUnits("Screen", 64, 256, Piece(12, Ink), std::move(shaft), std::move(up), std::move(down)));
}

} // namespace

std::span<const WidgetKind> ElevatorKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::Elevator, CategoryType::Display, {2, 6}, Made<ElevatorTemplate>}};
    return kinds;
}

} // namespace Kinetra
