/*
 * Turns the place of a finger on a gate of ways into a gear, and sends it over a channel of
 * floats. A press or drag goes to `Follow`, which measures the finger along the ways from the
 * selected node and then either places the knob between two nodes or calls `Select`, which
 * animates it to one. `selected` is the node at which the lever rests and `approached` the one it
 * heads for; when the finger leaves, `LetGo` makes them equal again. The template draws the ways
 * from the same two tables, so picture and behavior change together.
 */
#include "WidgetKinds.h"
#include "WidgetPlate.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

// A lever in a gate of straight ways. It sends the gear that it has reached, or that it goes to.
class GearBoxWidget final : public AbstractWidget, public IPointerDown, public IDrag, public IPointerUp {
public:
    struct GearNode {
        Vector2 place; // in cells, from the middle
        float modifier;
    };
    static constexpr GearNode nodes[]{{{-1.4f, 0}, 0},     {{0, 0}, 0},    {{1.4f, 0}, 0},  {{-1.4f, 1.6f}, 1},
                                      {{-1.4f, -1.6f}, 2}, {{0, 1.6f}, 3}, {{0, -1.6f}, 4}, {{1.4f, 1.6f}, 5}};
    static constexpr std::pair<int, int> links[]{{0, 1}, {1, 2}, {0, 3}, {0, 4}, {1, 5}, {1, 6}, {2, 7}};
    static constexpr int defaultNode = 1;
    static constexpr float snapDistance = 0.2f;

    Ref<Object> knob;

    void Created() override { tweener.OverSeconds(0.5f).EvaluatedBy(Tweening::Easings::ElasticOut()); }
    // Whoever is switched off hears no finger leave.
    void Disabled() override {
        if (!IsGone())
            LetGo();
    }
    void ResetWidget() override {
        // A finger that is still down loses the lever here: its drags are ignored until it presses
        // again.
        holder.reset();
        Select(defaultNode);
    }
    void InformListeners(bool /*instant*/) override {}

    void PointerDown(Pointer& pointer) override {
        if (!holder) {
            holder = pointer.id;
            Follow(pointer);
        }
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
        Vector2 from = nodes[selected].place;
        Vector2 wanted = PixelsToLocal(GetObject(), pointer.position) - Rect().LocalArea().Center() - from;
        float furthest = 0, length = 1;
        int next = selected;
        for (auto [a, b] : links) {
            if (a != selected && b != selected)
                continue;
            int other = a == selected ? b : a;
            Vector2 way = nodes[other].place - from;
            // The finger's offset, projected onto the way. From node 1, a finger at (0.2, 1.2) is
            // 0.2 along the way to node 2 and 1.2 along the way to node 5, so node 5 wins.
            // `progress` becomes 1.2 / 1.6 = 0.75, and a release there goes on to node 5.
            float along = (wanted.x * way.x + wanted.y * way.y) / way.Length();
            if (along > furthest) {
                furthest = along;
                length = way.Length();
                next = other;
            }
        }
        if (furthest <= snapDistance) {
            // Skips a lever at rest, as otherwise each small movement would restart the animation.
            if (approached != selected)
                Select(selected);
        } else if (length - furthest <= snapDistance)
            Select(next);
        else {
            approached = next;
            progress = furthest / length;
            tweener.Stop();
            MoveKnob(Lerp(from, nodes[next].place, progress));
            Send(nodes[next].modifier);
        }
    }
    void LetGo() {
        if (std::exchange(holder, {}) && approached != selected)
            Select(progress > 0.5f ? approached : selected);
    }
    void Select(int node) {
        selected = approached = node;
        tweener.Start(this, knob->Rect().AnchoredPosition(), nodes[node].place,
                      [this](Vector2 place) { MoveKnob(place); });
        Send(nodes[node].modifier);
    }
    void MoveKnob(Vector2 place) {
        knob->Rect().SetAnchoredPosition(place);
        MarkPreviewAsDirty();
    }
    void Send(float modifier) {
        // `sent` is empty at first, so the first gear goes out even if it is 0. Moving between the
        // nodes 0, 1 and 2 then sends nothing, as they share the value 0.
        if (std::exchange(sent, modifier) != modifier)
            channel.TriggerEvent(modifier);
    }

    // What the program says moves no lever.
    ValueChannel<float> channel{channels, [](float) {}};
    std::optional<int> holder;
    int selected = defaultNode, approached = defaultNode;
    float progress = 0;
    std::optional<float> sent;
    Tweening::Vector2Tweener tweener;
};

Node GearBoxTemplate(GearBoxWidget& view) {
    constexpr float width = 28 * px;
    Node gate{"Gate", Stretched()};
    for (auto [a, b] : GearBoxWidget::links) {
        Vector2 from = GearBoxWidget::nodes[a].place, to = GearBoxWidget::nodes[b].place, way = to - from;
        // Each piece reaches half a width past both nodes, so that ways that meet overlap in a
        // rounded corner.
        Vector2 middle = (from + to) / 2;
        gate.Add(Node{"Way",
                      Anchored(Place::Center, std::abs(way.x) + width, std::abs(way.y) + width, middle.x, middle.y),
                      Piece(width / 2, Track)});
    }
    return WidgetPlate("Gear box", std::move(gate), Knob(32 * px, 7 * px, Dot(7 * px)) >> view.knob);
}

} // namespace

std::span<const WidgetKind> GearBoxKinds() {
    static constexpr WidgetKind kinds[]{{532, CategoryType::Control, {5, 6}, Made<GearBoxTemplate>}};
    return kinds;
}

} // namespace Kinetra
