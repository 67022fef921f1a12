#pragma once

#include "engine/core/Event.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Object.h"

#include <set>

namespace Engine {

enum class Axis { Across, Down };

// The size that an object requests from the layout group above it, along one axis.
struct Wish {
    float minimum = 0, preferred = 0;
    float flexible = 0; // its share of the remaining space; flexible objects shrink first if there is too little
};
Wish WishOf(const Object& object, Axis axis);

// Call this when the component's object requests another size than before, so that the layout is updated.
void WishChanged(const Component& component);

// Arranges the object and everything below it now, instead of in the frame's next layout stage.
void SettleLayout(Object& object);

// The sizes that a `LayoutElement` requests for its object. If a size is negative, the object's content determines it.
struct LayoutSizes {
    float minimumWidth = -1, minimumHeight = -1;
    float preferredWidth = -1, preferredHeight = -1;
    float flexibleWidth = -1, flexibleHeight = -1;
    bool ignored = false; // takes no part in the layout
};

// Overrides the sizes that the object's content requests.
class LayoutElement : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::LayoutElement;

    explicit LayoutElement(const LayoutSizes& newSizes = {}) : sizes(newSizes) {}

    float MinimumWidth() const { return sizes.minimumWidth; }
    float MinimumHeight() const { return sizes.minimumHeight; }
    float PreferredWidth() const { return sizes.preferredWidth; }
    float PreferredHeight() const { return sizes.preferredHeight; }
    float FlexibleWidth() const { return sizes.flexibleWidth; }
    float FlexibleHeight() const { return sizes.flexibleHeight; }
    bool IgnoresLayout() const { return sizes.ignored; }
    void SetMinimumWidth(float width) { Change(sizes.minimumWidth, width); }
    void SetPreferredWidth(float width) { Change(sizes.preferredWidth, width); }
    void SetFlexibleWidth(float share) { Change(sizes.flexibleWidth, share); }
    void SetIgnoresLayout(bool ignores) { Change(sizes.ignored, ignores); }

    void Enabled() override { WishChanged(*this); }
    void Disabled() override { WishChanged(*this); }

private:
    template <class T>
    void Change(T& field, T value) {
        if (std::exchange(field, value) != value)
            WishChanged(*this);
    }

    LayoutSizes sizes;
};

struct FittedAxes {
    bool width = false, height = false;
    float highest = INFINITY;
};

// Gives its object the preferred size of its content: immediately for a text or picture, in the next layout stage for a
// layout group.
class SizeFitter : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::SizeFitter;

    explicit SizeFitter(FittedAxes newAxes = {true, true}) : axes(newAxes) {}

    bool Fits(Axis axis) const { return IsEnabled() && (axis == Axis::Across ? axes.width : axes.height); }
    float SizeFor(Axis axis) const;
    void Fit();

    void Enabled() override { Fit(); }
    void Resized() override { Fit(); }

private:
    FittedAxes axes;
};

// Arranges the children of its object. Inactive children take no space. Nested groups are arranged together: first all
// widths, then the heights, which depend on them.
class LayoutGroup : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::LayoutGroup;

    LayoutGroup() = default;
    // A copy starts without the results of the last layout, because it is arranged anew.
    LayoutGroup(const LayoutGroup& other) : Component(other) {}

    const Wish& GetWish(Axis axis) const { return wishes[static_cast<int>(axis)]; }
    // Makes the next layout stage arrange this group again. Call this when something has changed that the arrangement
    // depends on.
    void MarkStale();

    void Enabled() override { MarkStale(); }
    void Disabled() override;
    void Resized() override;
    void ChildrenChanged() override { MarkStale(); }
    void ChildResized() override;

protected:
    virtual Wish Measure(Axis axis) const = 0;
    virtual void Arrange(Axis axis) = 0;

    // The children that take part in the layout.
    const std::vector<Object*>& Children() const { return children; }
    float Room(Axis axis) const;
    // Sets the child's position, measured from the upper left corner, and its size along one axis.
    void PlaceChild(Object& child, Axis axis, float begin, float size) const;

    bool IsSettled() const { return !stale && !pass; }
    // Changes the order of the children without arranging them again. The caller must move them to their new positions.
    void Reorder(Object& child, std::size_t siblingIndex);

private:
    friend void SettleLayout(Object& object);

    // The groups that are being arranged together.
    using Pass = std::vector<Ref<LayoutGroup>>;

    LayoutGroup* Outer() const;
    void QueueForLayout();
    bool NeedsSettling() const { return IsEnabled() && (stale || !IsRunning()); }
    void Settle();
    void MeasureTree(Axis axis, Pass& groups);
    void ArrangeTree(Axis axis);
    static void SettleAll();

    std::vector<Object*> children;
    Wish wishes[2];
    Pass* pass = nullptr; // the layout in progress, while this group is being arranged
    bool stale = true, isWaiting = false, changedMeanwhile = false;

    inline static std::vector<Ref<LayoutGroup>> waiting;
    inline static Connection layoutStage;
};

struct LineStyle {
    float spacing = 0;
    Margins padding{};
    Vector2 align = Place::TopLeft; // where the children lie if they do not fill the group
    // Whether the group gives the children the sizes that they request. Otherwise they keep the sizes that they have.
    bool controlWidth = true, controlHeight = true;
    // Whether children also get free space that they do not request.
    bool expandWidth = false, expandHeight = false;

    friend bool operator==(const LineStyle&, const LineStyle&) = default;
};

// Arranges the children one after the other.
class Line : public LayoutGroup {
public:
    const LineStyle& Style() const { return style; }
    void SetStyle(const LineStyle& newStyle);

    // Moves a child to another place in the order. This is faster than `SetSiblingIndex`, because it usually only moves
    // the children between the old and the new place.
    void MoveChild(Object& child, std::size_t siblingIndex);

protected:
    Line(Axis newDirection, const LineStyle& newStyle) : direction(newDirection), style(newStyle) {}
    Wish Measure(Axis axis) const override;
    void Arrange(Axis axis) override;

private:
    Wish ChildWish(const Object& child, Axis axis) const;
    bool Controls(Axis axis) const { return axis == Axis::Across ? style.controlWidth : style.controlHeight; }

    Axis direction;
    LineStyle style;
};

class Row : public Line {
public:
    explicit Row(const LineStyle& style = {}) : Line(Axis::Across, style) {}
};

class Column : public Line {
public:
    explicit Column(const LineStyle& style = {}) : Line(Axis::Down, style) {}
};

struct GridStyle {
    Vector2 cell{100, 100};
    Vector2 spacing{};
    Margins padding{};
    Vector2 align = Place::TopLeft;
    int columns = 0; // 0: as many as fit

    friend bool operator==(const GridStyle&, const GridStyle&) = default;
};

// Arranges the children in cells of equal size, row by row.
class Grid : public LayoutGroup {
public:
    explicit Grid(const GridStyle& newStyle = {}) : style(newStyle) {}
    const GridStyle& Style() const { return style; }
    void SetStyle(const GridStyle& newStyle);

protected:
    Wish Measure(Axis axis) const override;
    void Arrange(Axis axis) override;

private:
    int Columns() const;
    int Rows() const;

    GridStyle style;
};

struct FlowStyle {
    Vector2 spacing{};
    Margins padding{};

    friend bool operator==(const FlowStyle&, const FlowStyle&) = default;
};

// Arranges the children in their preferred sizes, line by line like words.
class Flow : public LayoutGroup {
public:
    explicit Flow(const FlowStyle& newStyle = {}) : style(newStyle) {}
    const FlowStyle& Style() const { return style; }
    void SetStyle(const FlowStyle& newStyle);
    // Begins a new line with the child at this index.
    void AddLinebreak(std::size_t siblingIndex);

protected:
    Wish Measure(Axis axis) const override;
    void Arrange(Axis axis) override;

private:
    // Calls `visit` with each child, its upper left corner and its size. Returns the total height.
    template <class Visit>
    float Walk(Visit&& visit) const;

    FlowStyle style;
    std::set<std::size_t> lineChanges;
};

} // namespace Engine
