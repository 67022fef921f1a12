#pragma once

#include "engine/core/Event.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Object.h"

#include <set>

namespace Engine {

enum class Axis { Across, Down };

// What an object asks of the layout group above it, along one axis.
struct Wish {
    float minimum = 0, preferred = 0;
    float flexible = 0; // its share of the room that is left over; it gives way first when there is too little
};
Wish WishOf(const Object& object, Axis axis);

// Tells the layout that the object's wish is another one.
void WishChanged(const Component& component);

// Places everything below (and in) the object now instead of before the next drawing.
void SettleLayout(Object& object);

// A negative size leaves it to the object's content.
struct LayoutSizes {
    float minimumWidth = -1, minimumHeight = -1;
    float preferredWidth = -1, preferredHeight = -1;
    float flexibleWidth = -1, flexibleHeight = -1;
    bool ignored = false; // takes no part in the layout
};

// Overrides what the object's own content asks for.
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

// Gives its object the size that its content prefers: at once when that is a text or a picture, with the layout when it
// is a layout group.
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

// Places the children of its object. An inactive child takes no room. Groups within groups settle together: first all
// widths, then the heights that follow from them.
class LayoutGroup : public Component {
public:
    static constexpr ComponentRole Role = ComponentRole::LayoutGroup;

    LayoutGroup() = default;
    // A copy is arranged anew.
    LayoutGroup(const LayoutGroup& other) : Component(other) {}

    const Wish& GetWish(Axis axis) const { return wishes[static_cast<int>(axis)]; }
    // Something that the arrangement depends on is another: it will be made anew.
    void MarkStale();

    void Enabled() override { MarkStale(); }
    void Disabled() override;
    void Resized() override;
    void ChildrenChanged() override { MarkStale(); }
    void ChildResized() override;

protected:
    virtual Wish Measure(Axis axis) const = 0;
    virtual void Arrange(Axis axis) = 0;

    // Those that take part.
    const std::vector<Object*>& Children() const { return children; }
    float Room(Axis axis) const;
    // Where the child's box begins, from the upper left corner, and how large it becomes.
    void PlaceChild(Object& child, Axis axis, float begin, float size) const;

    bool IsSettled() const { return !stale && !pass; }
    // Whoever calls this puts the children where they belong now.
    void Reorder(Object& child, std::size_t siblingIndex);

private:
    friend void SettleLayout(Object& object);

    // Those that are being settled together.
    using Pass = std::vector<Ref<LayoutGroup>>;

    LayoutGroup* Outer() const;
    void Wait();
    bool NeedsSettling() const { return IsEnabled() && (stale || !IsRunning()); }
    void Settle();
    void MeasureTree(Axis axis, Pass& groups);
    void ArrangeTree(Axis axis);
    static void SettleAll();

    std::vector<Object*> children;
    Wish wishes[2];
    Pass* pass = nullptr; // while it is settled
    bool stale = true, isWaiting = false, changedMeanwhile = false;

    inline static std::vector<Ref<LayoutGroup>> waiting;
    inline static Connection layoutStage;
};

struct LineStyle {
    float spacing = 0;
    Margins padding{};
    Vector2 align = Place::TopLeft; // of what does not fill the room
    // Whether the children get the sizes that they ask for, or keep their own.
    bool controlWidth = true, controlHeight = true;
    // Whether they share the room that is left over, also without asking for it.
    bool expandWidth = false, expandHeight = false;

    friend bool operator==(const LineStyle&, const LineStyle&) = default;
};

// One child after the other.
class Line : public LayoutGroup {
public:
    const LineStyle& Style() const { return style; }
    void SetStyle(const LineStyle& newStyle);

    // The same as setting its sibling index, but only what it passes is placed anew.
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

// Equal cells, row by row.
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

// Children in the sizes that they prefer, line by line like words.
class Flow : public LayoutGroup {
public:
    explicit Flow(const FlowStyle& newStyle = {}) : style(newStyle) {}
    const FlowStyle& Style() const { return style; }
    void SetStyle(const FlowStyle& newStyle);
    // The child with this index begins a line.
    void AddLinebreak(std::size_t siblingIndex);

protected:
    Wish Measure(Axis axis) const override;
    void Arrange(Axis axis) override;

private:
    // Calls back with each child, its line's upper edge and its left edge; answers the whole height.
    template <class Visit>
    float Walk(Visit&& visit) const;

    FlowStyle style;
    std::set<std::size_t> lineChanges;
};

} // namespace Engine
