/*
 * Gives the children of layout groups their sizes and positions. A changed wish travels up through
 * `WishChanged` and `MarkStale`, and the affected groups wait in a queue until `SettleAll` or
 * `SettleLayout` arranges them. `Settle` handles the width of a whole tree before its height: for
 * each axis, it measures from the inside out and arranges from the outside in. Meanwhile `pass`
 * marks the groups that take part, and changes reported to them are noted for later instead of
 * being queued.
 */
#include "Layout.h"

#include "Graphic.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"

namespace Engine {

namespace {

float Extent(const Object& object, Axis axis) {
    return axis == Axis::Across ? object.Rect().Width() : object.Rect().Height();
}

void SetExtent(Object& object, Axis axis, float extent) {
    Vector2 size = object.Rect().Size();
    (axis == Axis::Across ? size.x : size.y) = extent;
    object.Rect().SetSize(size);
}

float Along(Vector2 vector, Axis axis) {
    return axis == Axis::Across ? vector.x : vector.y;
}

// Returns the alignment along the axis: 0 is the left or upper end, 1 the right or lower end.
float AlignAlong(Vector2 align, Axis axis) {
    return axis == Axis::Across ? align.x : 1 - align.y;
}

float Before(const Margins& padding, Axis axis) {
    return axis == Axis::Across ? padding.left : padding.top;
}

float Around(const Margins& padding, Axis axis) {
    return axis == Axis::Across ? padding.Horizontal() : padding.Vertical();
}

// Returns the first enabled component with the role of `T`, or null. The cast relies on the role,
// so a class that reports this role must derive from `T`.
template <class T>
T* FindEnabled(const Object& object) {
    for (auto& component : object.Components())
        if (component->GetRole() == T::Role && component->IsEnabled())
            return static_cast<T*>(component.get());
    return nullptr;
}

bool TakesPart(const Object& object) {
    // Looks at the child's own switch, not at those of the objects above it.
    if (!object.IsActiveSelf())
        return false;
    auto element = FindEnabled<LayoutElement>(object);
    return !element || !element->IgnoresLayout();
}

const SizeFitter* FitterOf(const Object& object, Axis axis) {
    auto fitter = FindEnabled<SizeFitter>(object);
    return fitter && fitter->Fits(axis) ? fitter : nullptr;
}

} // namespace

// Takes the largest wish of the enabled graphics and layout groups on the object. The values of a
// `LayoutElement` replace these, and are applied after the loop so that the order of the
// components does not matter.
Wish WishOf(const Object& object, Axis axis) {
    Wish wish;
    const LayoutElement* element = nullptr;
    for (auto& component : object.Components()) {
        if (!component->IsEnabled())
            continue;
        if (component->GetRole() == ComponentRole::Graphic) {
            auto& graphic = static_cast<const Graphic&>(*component);
            float preferred = axis == Axis::Across ? graphic.PreferredWidth() : graphic.PreferredHeight();
            wish.preferred = std::max(wish.preferred, preferred);
        } else if (component->GetRole() == ComponentRole::LayoutGroup) {
            Wish inner = static_cast<const LayoutGroup&>(*component).GetWish(axis);
            wish = {std::max(wish.minimum, inner.minimum), std::max(wish.preferred, inner.preferred),
                    std::max(wish.flexible, inner.flexible)};
        } else if (component->GetRole() == ComponentRole::LayoutElement) {
            element = static_cast<const LayoutElement*>(component.get());
        }
    }
    if (element) {
        bool across = axis == Axis::Across;
        // A negative value means that the element leaves this wish alone.
        auto override = [](float& value, float own) { value = own >= 0 ? own : value; };
        override(wish.minimum, across ? element->MinimumWidth() : element->MinimumHeight());
        override(wish.preferred, across ? element->PreferredWidth() : element->PreferredHeight());
        override(wish.flexible, across ? element->FlexibleWidth() : element->FlexibleHeight());
    }
    // `preferred` must not be below `minimum`, because `Line` passes both to `std::clamp` as
    // limits. A minimum of 50 raises a preferred size of 30 to 50.
    wish.preferred = std::max(wish.preferred, wish.minimum);
    return wish;
}

// Call this when the preferred size of a component may have changed. The object's own fitter
// reacts first, then the group on its parent.
void WishChanged(const Component& component) {
    if (!component.HasObject())
        return;
    auto& object = component.GetObject();
    if (auto fitter = FindEnabled<SizeFitter>(object))
        fitter->Fit();
    if (auto outer = object.Parent() ? FindEnabled<LayoutGroup>(*object.Parent()) : nullptr)
        outer->MarkStale();
}

// Arranges the groups at once instead of in the next layout stage. They are collected as `Ref`s
// and checked again one by one, because arranging one may destroy another or settle it along with
// its own tree.
void SettleLayout(Object& object) {
    std::vector<Ref<LayoutGroup>> groups;
    for (auto group : object.FindAllInChildren<LayoutGroup>())
        groups.emplace_back(group);
    for (auto& group : groups)
        if (group && group->NeedsSettling())
            group->Settle();
}

void SizeFitter::Fit() {
    auto& object = GetObject();
    // The size depends on the children here, which must be measured first. `ArrangeTree` therefore
    // applies the fitter when the group is settled.
    if (auto group = FindEnabled<LayoutGroup>(object)) {
        group->MarkStale();
        return;
    }
    // The width comes first, because the height of a text depends on it.
    for (Axis axis : {Axis::Across, Axis::Down})
        if (Fits(axis))
            SetExtent(object, axis, SizeFor(axis));
}

float SizeFitter::SizeFor(Axis axis) const {
    // The limit `highest` applies to the height alone.
    return std::min(WishOf(GetObject(), axis).preferred, axis == Axis::Down ? axes.highest : INFINITY);
}

LayoutGroup* LayoutGroup::Outer() const {
    // Looks at the direct parent only. An object without a layout group in between separates two
    // groups, and they are settled independently.
    return GetObject().Parent() ? FindEnabled<LayoutGroup>(*GetObject().Parent()) : nullptr;
}

// Queues this group and the chain of groups around it, since a new size here can move everything
// further out. The chain ends at a group that is just being arranged, which merely remembers the
// change; `Settle` takes it up afterwards.
void LayoutGroup::MarkStale() {
    if (pass) {
        changedMeanwhile = true;
        return;
    }
    QueueForLayout();
    if (auto outer = Outer())
        outer->MarkStale();
}

void LayoutGroup::QueueForLayout() {
    // Set before the check, so a group that is not running still remembers that it is out of date.
    stale = true;
    if (!IsRunning() || isWaiting)
        return;
    isWaiting = true;
    // The layout stage is connected only while groups are waiting, so this test must come before
    // the group is added.
    if (waiting.empty())
        layoutStage = FrameLoop::Current().Layout.Connect([] { SettleAll(); });
    waiting.emplace_back(this);
}

void LayoutGroup::Disabled() {
    isWaiting = false;
    std::erase_if(waiting, [this](auto& group) { return !group || group == this; });
    if (waiting.empty())
        layoutStage.End();
    // Only the outer group is arranged again. `WishChanged` would also let a `SizeFitter` shrink this object. But the
    // object must keep its size, because the app may have switched the group off to place the children itself.
    if (auto outer = Outer(); outer && GetObject().IsActive())
        outer->MarkStale();
}

void LayoutGroup::Resized() {
    // During its own layout, the group is resized by its fitter or by the outer group in the same
    // pass, and that pass takes the new size into account.
    if (pass)
        return;
    // If the outer group has just set this size, only this group needs to be arranged again.
    auto outer = Outer();
    // In the pass for the width, `ArrangeTree` of the outer group then finds this group stale and
    // includes it.
    if (outer && outer->pass)
        QueueForLayout();
    else
        MarkStale();
}

void LayoutGroup::ChildResized() {
    // During a layout, the group itself sets the sizes of its children.
    if (!pass)
        MarkStale();
}

void LayoutGroup::SettleAll() {
    // Needs several rounds, because arranging a group may resize another group further down. If groups keep changing
    // each other, the rest is arranged in the next layout stage.
    for (int round = 0; round < 10 && !waiting.empty(); ++round) {
        std::vector<std::pair<int, Ref<LayoutGroup>>> outerFirst;
        // Takes the whole queue, so that groups marked during this round collect in a new one for
        // the next round.
        for (auto& group : std::exchange(waiting, {})) {
            if (!group)
                continue;
            // Cleared before settling, otherwise the group could not be queued again.
            group->isWaiting = false;
            int depth = 0;
            for (auto object = group->GetObject().Parent(); object; object = object->Parent())
                ++depth;
            outerFirst.emplace_back(depth, group);
        }
        // Outer groups go first because they settle stale inner groups along with themselves. The
        // check of `stale` below then skips those, which saves arranging them twice.
        std::stable_sort(outerFirst.begin(), outerFirst.end(), [](auto& a, auto& b) { return a.first < b.first; });
        for (auto& [depth, group] : outerFirst)
            if (group && group->stale && group->IsRunning())
                group->Settle();
    }
    if (waiting.empty())
        layoutStage.End();
}

void LayoutGroup::Settle() {
    if (pass) // a callback has called this function while the group is being arranged
        return;
    // Lists the groups that take part. Its address also identifies this layout: two groups belong
    // to the same one if their `pass` is equal.
    Pass groups;
    bool done = Guard("a layout", [&] {
        // The whole tree gets its final widths before any height is measured, because the height
        // of a text or a `Flow` depends on its width.
        for (Axis axis : {Axis::Across, Axis::Down}) {
            MeasureTree(axis, groups);
            ArrangeTree(axis);
        }
    });
    // Must also run after a failure, because `pass` points to a local variable. A group joins the
    // list before its inner groups, so when an inner one is marked below, the group around it
    // already accepts the mark.
    for (auto& group : groups) {
        if (!group)
            continue;
        group->pass = nullptr;
        // Arranges a group again if it has changed during this layout, or if this layout has not finished it. A
        // callback may have moved the group to another parent, for example.
        bool again = std::exchange(group->changedMeanwhile, false) || group->stale;
        group->stale = false;
        // After a failure, the group is not queued again, or the same failure could return in each
        // round.
        if (again && done)
            group->MarkStale();
    }
}

// Measures the inner groups before this one, because `Measure` asks for their wishes. Runs once
// per axis, but the group joins the list only the first time. The list of children is collected
// anew each time, since callbacks may have changed it.
void LayoutGroup::MeasureTree(Axis axis, Pass& groups) {
    if (!std::exchange(pass, &groups))
        groups.emplace_back(this);
    children.clear();
    for (auto& child : GetObject().Children()) {
        if (!TakesPart(*child))
            continue;
        children.push_back(child.get());
        auto inner = FindEnabled<LayoutGroup>(*child);
        if (!inner)
            continue;
        // An inner group that already takes part is measured for both axes. Others may join only
        // during the width, because joining at the height would leave their width unarranged.
        // Settled groups stay out and keep their earlier wishes.
        if (inner->pass ? inner->pass == pass : axis == Axis::Across && inner->NeedsSettling())
            inner->MeasureTree(axis, groups);
        else if (inner->pass || inner->stale) // arranges this group again, because the size of `inner` may change
            changedMeanwhile = true;
    }
    wishes[static_cast<int>(axis)] = Measure(axis);
}

void LayoutGroup::ArrangeTree(Axis axis) {
    // The fitter must set the size first, because `Arrange` divides the room that it finds.
    if (auto fitter = FitterOf(GetObject(), axis))
        SetExtent(GetObject(), axis, fitter->SizeFor(axis));
    Arrange(axis);
    for (auto child : children) {
        auto inner = FindEnabled<LayoutGroup>(*child);
        if (!inner)
            continue;
        // `Arrange` may have changed the width of the inner group, which then must be measured again.
        if (axis == Axis::Across && !inner->pass && inner->NeedsSettling())
            inner->MeasureTree(axis, *pass);
        // Leaves out groups that are settled or belong to another layout.
        if (inner->pass == pass)
            inner->ArrangeTree(axis);
    }
    // True after the width and false after the height, so a group whose layout stops in between
    // counts as unfinished in `Settle`.
    stale = axis == Axis::Across;
}

float LayoutGroup::Room(Axis axis) const {
    return Extent(GetObject(), axis);
}

// `begin` is the distance from the left or upper edge of the group. Changes the size and position
// on one axis and keeps the other, which has its own pass.
void LayoutGroup::PlaceChild(Object& child, Axis axis, float begin, float size) const {
    if (child.Parent() != &GetObject()) // a callback of another child has moved it elsewhere
        return;
    auto& rectangle = child.Rect();
    Vector2 wholeSize = rectangle.Size();
    (axis == Axis::Across ? wholeSize.x : wholeSize.y) = size;
    rectangle.SetAnchors(Place::TopLeft, Place::TopLeft);
    rectangle.SetSize(wholeSize);
    Vector2 position = rectangle.AnchoredPosition();
    // The anchored position refers to the pivot, and y points upwards. With `begin` 10, a size of
    // 20 and a pivot of 0.5, x becomes 20 and y becomes -20.
    if (axis == Axis::Across)
        position.x = begin + size * rectangle.Pivot().x;
    else
        position.y = -begin - size * (1 - rectangle.Pivot().y);
    rectangle.SetAnchoredPosition(position);
}

// Changes the order without a new layout: while `pass` is set, the resulting notifications are
// only noted, and the note is then dropped. The caller must place the children itself. Do not call
// this during a layout, because `pass` is cleared at the end.
void LayoutGroup::Reorder(Object& child, std::size_t siblingIndex) {
    Pass none;
    pass = &none;
    child.SetSiblingIndex(siblingIndex);
    pass = nullptr;
    changedMeanwhile = false;
}

void Line::SetStyle(const LineStyle& newStyle) {
    if (style == newStyle)
        return;
    style = newStyle;
    if (HasObject())
        MarkStale();
}

void Line::MoveChild(Object& child, std::size_t siblingIndex) {
    auto siblings = GetObject().Children();
    // An index beyond the end means the last place.
    std::size_t from = child.SiblingIndex(), to = std::min(siblingIndex, siblings.size() - 1);
    if (from == to)
        return;
    // If each child fills the space that it gets, only the children between the old and the new place are moved. If
    // children are smaller than their space, all of them are arranged again.
    bool fillsBoxes = Controls(direction) || !(direction == Axis::Across ? style.expandWidth : style.expandHeight);
    // Without a valid arrangement there are no positions that could be shifted, and a child that
    // takes no part has no place in the line.
    if (!IsSettled() || !fillsBoxes || !TakesPart(child)) {
        child.SetSiblingIndex(to);
        return;
    }

    Reorder(child, to);
    auto shift = [&](Object& moved, float way) {
        Vector2 step = direction == Axis::Across ? Vector2{way, 0} : Vector2{0, -way};
        moved.Rect().SetAnchoredPosition(moved.Rect().AnchoredPosition() + step);
    };
    float sign = to > from ? 1.0f : -1.0f, passed = 0;
    // Children of 50 with a spacing of 10 begin at 0, 60 and 120. If the first moves to the end,
    // the other two shift by -60 to 0 and 60, and `passed` reaches 120, which brings the moved
    // child to 120. The range contains the same objects before and after the reordering.
    for (std::size_t i = std::min(from, to); i <= std::max(from, to); ++i) {
        Object& sibling = *siblings[i];
        if (&sibling == &child || !TakesPart(sibling))
            continue;
        shift(sibling, -sign * (Extent(child, direction) + style.spacing));
        passed += Extent(sibling, direction) + style.spacing;
    }
    shift(child, sign * passed);
}

Wish Line::ChildWish(const Object& child, Axis axis) const {
    Wish wish;
    if (Controls(axis)) {
        wish = WishOf(child, axis);
    } else {
        // A child whose size the line does not control cannot shrink, so its minimum equals its
        // preferred size. The fitter is asked directly, because it may not have set the size yet.
        auto fitter = FitterOf(child, axis);
        float size = fitter ? fitter->SizeFor(axis) : Extent(child, axis);
        wish = {size, size, 0};
    }
    // Expanding gives each child at least one share of the surplus.
    if (axis == Axis::Across ? style.expandWidth : style.expandHeight)
        wish.flexible = std::max(wish.flexible, 1.0f);
    return wish;
}

// Adds the wishes up along the direction of the line and takes the largest across it. Two children
// of 40 and 60 with a spacing of 10 and a padding of 5 on both sides need 120 along the line.
Wish Line::Measure(Axis axis) const {
    Wish whole;
    for (auto child : Children()) {
        Wish wish = ChildWish(*child, axis);
        if (axis == direction)
            whole = {whole.minimum + wish.minimum, whole.preferred + wish.preferred, whole.flexible + wish.flexible};
        else
            whole = {std::max(whole.minimum, wish.minimum), std::max(whole.preferred, wish.preferred),
                     std::max(whole.flexible, wish.flexible)};
    }
    float extra = Around(style.padding, axis);
    if (axis == direction && !Children().empty())
        extra += style.spacing * static_cast<float>(Children().size() - 1);
    whole.minimum += extra;
    whole.preferred += extra;
    return whole;
}

void Line::Arrange(Axis axis) {
    float align = AlignAlong(style.align, axis);
    float room = Room(axis) - Around(style.padding, axis);
    // `box` is the space that a child gets. A child that keeps its own size may be smaller, and is aligned in its box.
    auto place = [&](Object& child, const Wish& wish, float begin, float box) {
        float size = Controls(axis) ? box : wish.preferred;
        PlaceChild(child, axis, begin + (box - size) * align, size);
    };

    // Across the line, each child has the room to itself. In a room of 100, a child with a minimum
    // of 20 and a preferred size of 60 gets a box of 60, which an alignment of 0.5 moves by 20. A
    // flexible child gets the whole 100.
    if (axis != direction) {
        for (auto child : Children()) {
            Wish wish = ChildWish(*child, axis);
            float box =
                wish.flexible > 0 ? std::max(room, wish.minimum) : std::clamp(room, wish.minimum, wish.preferred);
            place(*child, wish, Before(style.padding, axis) + (room - box) * align, box);
        }
        return;
    }

    const Wish& whole = GetWish(axis);
    // The measured wish already includes padding and spacing, so it is compared with the full
    // room.
    float surplus = Room(axis) - whole.preferred;
    // If there is too little space, children shrink from their preferred to their minimum size: first the flexible
    // ones, then the others.
    float give[2]{};
    // Adds up how much the children can shrink: index 1 holds the flexible ones, index 0 the
    // others.
    for (auto child : Children()) {
        Wish wish = ChildWish(*child, axis);
        give[wish.flexible > 0] += wish.preferred - wish.minimum;
    }
    auto shrink = [](float missing, float most) { return most > 0 ? std::clamp(missing / most, 0.0f, 1.0f) : 0; };
    // If 50 are missing and the flexible children can give 30, they shrink completely. The others
    // cover the remaining 20; if they can give 40, each goes halfway to its minimum. With a
    // surplus, both values are 0.
    const float shrinks[]{shrink(-surplus - give[1], give[0]), shrink(-surplus, give[1])};
    // The surplus per unit of flexibility: 90 for children with 1 and 2 units gives them 30 and
    // 60.
    float share = surplus > 0 && whole.flexible > 0 ? surplus / whole.flexible : 0;
    // Alignment matters only if nobody takes the surplus. If even the minimum sizes do not fit,
    // the children run over the far end.
    float begin = Before(style.padding, axis) + (surplus > 0 && whole.flexible == 0 ? surplus * align : 0);
    for (auto child : Children()) {
        Wish wish = ChildWish(*child, axis);
        float box = Lerp(wish.preferred, wish.minimum, shrinks[wish.flexible > 0]) + share * wish.flexible;
        place(*child, wish, begin, box);
        begin += box + style.spacing;
    }
}

void Grid::SetStyle(const GridStyle& newStyle) {
    if (style == newStyle)
        return;
    style = newStyle;
    if (HasObject())
        MarkStale();
}

int Grid::Columns() const {
    if (style.columns > 0)
        return style.columns;
    // n cells have n - 1 gaps, so one more gap is added to the room before dividing. A width of
    // 320 with cells of 100 and gaps of 10 gives 330 / 110 = 3 columns. The small addition keeps
    // rounding errors from losing a column.
    float room = Room(Axis::Across) - style.padding.Horizontal() + style.spacing.x + 0.001f;
    return std::max(1, static_cast<int>(room / std::max(style.cell.x + style.spacing.x, 0.001f)));
}

int Grid::Rows() const {
    // Rounds up: 7 children in 3 columns need 3 rows, and no children need none.
    return (static_cast<int>(Children().size()) + Columns() - 1) / Columns();
}

Wish Grid::Measure(Axis axis) const {
    auto needs = [&](int cells) {
        float gaps = Along(style.spacing, axis) * static_cast<float>(std::max(0, cells - 1));
        return Along(style.cell, axis) * static_cast<float>(cells) + gaps + Around(style.padding, axis);
    };
    // Needs the final width, because `Rows` derives the number of columns from it.
    if (axis == Axis::Down)
        return {needs(Rows()), needs(Rows()), 0};
    if (style.columns > 0)
        return {needs(style.columns), needs(style.columns), 0};
    // One column is the least. The preferred width makes the grid about square: 10 children ask
    // for 4 columns.
    return {needs(1), needs(static_cast<int>(std::ceil(std::sqrt(static_cast<float>(Children().size()))))), 0};
}

void Grid::Arrange(Axis axis) {
    int columns = Columns();
    // Counts just the occupied columns, so that a single short row is aligned as a whole.
    int used = axis == Axis::Across ? std::min(columns, static_cast<int>(Children().size())) : Rows();
    float step = Along(style.cell, axis) + Along(style.spacing, axis);
    // Each step includes a gap, and the one after the last cell is added back. If the result is
    // negative, the grid starts at the padding and runs over the far end.
    float free =
        Room(axis) - Around(style.padding, axis) - step * static_cast<float>(used) + Along(style.spacing, axis);
    float begin = Before(style.padding, axis) + std::max(0.0f, free) * AlignAlong(style.align, axis);
    for (int i = 0; i < static_cast<int>(Children().size()); ++i) {
        // Fills row by row: in 3 columns, child 5 lands in column 2 of row 1.
        int cell = axis == Axis::Across ? i % columns : i / columns;
        PlaceChild(*Children()[i], axis, begin + step * static_cast<float>(cell), Along(style.cell, axis));
    }
}

void Flow::SetStyle(const FlowStyle& newStyle) {
    if (style == newStyle)
        return;
    style = newStyle;
    if (HasObject())
        MarkStale();
}

void Flow::AddLinebreak(std::size_t siblingIndex) {
    // The break belongs to the place among all siblings, not to a child, and has no effect while
    // the child at that place takes no part in the layout.
    lineChanges.insert(siblingIndex);
    if (HasObject())
        MarkStale();
}

// Passes the position and size of each child to `visit` and returns the height of the whole,
// including the padding. `Measure` and `Arrange` share it, so they agree on the lines.
template <class Visit>
float Flow::Walk(Visit&& visit) const {
    float right = Room(Axis::Across) - style.padding.right;
    float x = style.padding.left, y = style.padding.top, lineHeight = 0;
    for (auto child : Children()) {
        float width = WishOf(*child, Axis::Across).preferred, height = WishOf(*child, Axis::Down).preferred;
        bool begins = !lineChanges.empty() && lineChanges.contains(child->SiblingIndex());
        // With a room of 100 and a spacing of 10, the third child of 40 would begin at 100 and
        // therefore starts a new line. The first child of a line stays there even if it is too
        // wide, which also prevents empty lines.
        if (x > style.padding.left && (begins || x + width > right + 0.001f)) {
            x = style.padding.left;
            y += lineHeight + style.spacing.y;
            lineHeight = 0;
        }
        visit(*child, Vector2{x, y}, Vector2{width, height});
        x += width + style.spacing.x;
        lineHeight = std::max(lineHeight, height);
    }
    return y + lineHeight + style.padding.bottom;
}

Wish Flow::Measure(Axis axis) const {
    if (axis == Axis::Down) {
        float height = Walk([](auto&&...) {});
        return {height, height, 0};
    }
    // At least the widest child must fit. The preferred width puts the children side by side in
    // one line, without regard to added breaks.
    Wish wish;
    for (auto child : Children()) {
        float width = WishOf(*child, axis).preferred;
        wish.minimum = std::max(wish.minimum, width);
        wish.preferred += width;
    }
    wish.minimum += style.padding.Horizontal();
    wish.preferred += style.padding.Horizontal();
    if (!Children().empty())
        wish.preferred += style.spacing.x * static_cast<float>(Children().size() - 1);
    return wish;
}

void Flow::Arrange(Axis axis) {
    // Line breaks depend on widths alone, so the pass for the height finds the same lines as the
    // one for the width, even if heights have changed in between.
    Walk([&](Object& child, Vector2 begin, Vector2 size) {
        PlaceChild(child, axis, Along(begin, axis), Along(size, axis));
    });
}

} // namespace Engine
