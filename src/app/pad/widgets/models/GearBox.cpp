#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// A gear lever that moves along straight slots. The program receives a gear as soon as the lever enters its slot, and
// neutral (0) when the lever is back in the middle row.
class GearBoxWidget final : public AbstractWidget, public IPointerDown, public IDrag, public IPointerUp {
public:
    struct GearNode {
        Vector2 place; // in cells, from the middle
        float modifier;
    };
    static constexpr GearNode nodes[]{{{-1.4f, 0}, 0},     {{0, 0}, 0},    {{1.4f, 0}, 0},  {{-1.4f, 1.4f}, 1},
                                      {{-1.4f, -1.4f}, 2}, {{0, 1.4f}, 3}, {{0, -1.4f}, 4}, {{1.4f, 1.4f}, 5}};
    // The slots, each between two nodes. While the lever is in a slot, the program receives the gear of the slot's
    // second node, no matter in which direction the lever moves.
    static constexpr std::pair<int, int> links[]{{0, 1}, {1, 2}, {0, 3}, {0, 4}, {1, 5}, {1, 6}, {2, 7}};
    static constexpr int defaultNode = 1;
    static constexpr float snapDistance = 0.2f;
    static constexpr float gripDistance = 0.85f; // from the knob's middle to just below its lower edge

    Ref<Object> knob;

    void Created() override {
        tweener.OverSeconds(0.5f).EvaluatedBy(Tweening::Easings::ElasticOut());
        teleportTweener.OverSeconds(0.3f).EvaluatedBy(Tweening::Easings::BackOut());
    }
    void Initialize() override {
        AbstractWidget::Initialize();
        Send(nodes[selected].modifier);
    }
    // Releases the lever, because a disabled component is not told when the finger is lifted.
    void Disabled() override {
        if (!IsGone())
            LetGo();
    }
    void ResetWidget() override {
        // A finger that holds the lever keeps it. Its next movement selects the same gear again.
        if (holder && !heldNode)
            heldNode = selected;
        Select(defaultNode);
    }
    void InformListeners(bool /*instant*/) override {}

    void PointerDown(Pointer& pointer) override {
        if (holder)
            return;
        holder = pointer.id;
        // A touch beside the knob selects the nearest gear, even if several slots lead there.
        Vector2 touched = PixelsFromMiddle(GetObject(), pointer.position);
        auto distance = [touched](const GearNode& node) { return (touched - node.place).Length(); };
        if (distance(nodes[selected]) > gripDistance)
            Select(int(std::ranges::min_element(nodes, {}, distance) - nodes));
        // From now on, the knob does not move until the finger does.
        grip = touched - nodes[selected].place;
    }
    void Drag(Pointer& pointer) override {
        if (holder == pointer.id)
            Follow(pointer);
    }
    void PointerUp(Pointer& pointer) override {
        if (holder == pointer.id)
            LetGo();
    }

private:
    void Follow(const Pointer& pointer) {
        if (auto node = std::exchange(heldNode, {}))
            Select(*node);
        Vector2 from = nodes[selected].place;
        Vector2 wanted = PixelsFromMiddle(GetObject(), pointer.position) - grip - from;
        float furthest = 0, length = 1, modifier = 0;
        int next = selected;
        for (auto [a, b] : links) {
            if (a != selected && b != selected)
                continue;
            int other = a == selected ? b : a;
            Vector2 way = nodes[other].place - from;
            float along = (wanted.x * way.x + wanted.y * way.y) / way.Length();
            if (along > furthest) {
                furthest = along;
                length = way.Length();
                next = other;
                modifier = nodes[b].modifier;
            }
        }
        if (furthest <= snapDistance) {
            if (approached != selected)
                Select(selected);
        } else if (length - furthest <= snapDistance)
            Select(next);
        else {
            progress = furthest / length;
            tweener.Stop();
            MoveKnob(Lerp(from, nodes[next].place, progress));
            if (std::exchange(approached, next) != next)
                Send(modifier);
        }
    }
    void LetGo() {
        auto finger = std::exchange(holder, {});
        heldNode.reset();
        if (finger && approached != selected)
            Select(progress > 0.5f ? approached : selected);
    }
    static bool AreLinked(int a, int b) {
        return a == b || std::ranges::any_of(
                             links, [=](auto link) { return link == std::pair(a, b) || link == std::pair(b, a); });
    }
    void Select(int node) {
        if (AreLinked(selected, node))
            tweener.Start(this, knob->Rect().AnchoredPosition(), nodes[node].place,
                          [this](Vector2 place) { MoveKnob(place); });
        else {
            // There is no slot between these nodes, so the knob jumps to the new node and grows there.
            tweener.Stop();
            MoveKnob(nodes[node].place);
            teleportTweener.Start(this, 0, 1, [this](float scale) { knob->Rect().SetLocalScale(scale); });
        }
        selected = approached = node;
        Send(nodes[node].modifier);
    }
    void MoveKnob(Vector2 place) {
        knob->Rect().SetAnchoredPosition(place);
        MarkPreviewAsDirty();
    }
    void Send(float modifier) { channel.TriggerEvent(modifier); }

    // Sends the gear to the program. Ignores values from the program, so the program cannot move the lever.
    ValueChannel<float> channel{channels, [](float) {}};
    std::optional<int> holder;
    Vector2 grip;                // from the middle of the knob to the finger that holds the lever
    std::optional<int> heldNode; // the node of a held lever before the widget was reset
    int selected = defaultNode, approached = defaultNode;
    float progress = 0;
    Tweening::Vector2Tweener tweener;
    Tweening::FloatTweener teleportTweener;
};

Node GearBoxTemplate(GearBoxWidget& view) {
    constexpr float width = 28 * px;
    Node gate{"Gate", Stretched()};
    for (auto [a, b] : GearBoxWidget::links) {
        Vector2 from = GearBoxWidget::nodes[a].place, to = GearBoxWidget::nodes[b].place, way = to - from;
        Vector2 middle = (from + to) / 2;
        gate.Add(Node{"Way",
                      Anchored(Place::Center, std::abs(way.x) + width, std::abs(way.y) + width, middle.x, middle.y),
                      Piece(width / 2, Track)});
    }
    auto numbers = InUnits("Numbers", 0, 0);
    for (auto [place, modifier] : GearBoxWidget::nodes)
        if (modifier > 0)
            numbers.Add(Node{
                "Number", Anchored(Place::Center, 40, 30, place.x / px, place.y / px + std::copysign(47.0f, place.y)),
                Text(std::to_string(int(modifier)), Digits(Place::Center, 24), SoftInk)});
    return WidgetPlate("Gear box", std::move(gate), std::move(numbers),
                       Knob(32 * px, 7 * px, Dot(7 * px)) >> view.knob);
}

} // namespace

std::span<const WidgetKind> GearBoxKinds() {
    static constexpr WidgetKind kinds[]{{WidgetId::GearBox, CategoryType::Control, {5, 6}, Made<GearBoxTemplate>}};
    return kinds;
}

} // namespace Kinetra
