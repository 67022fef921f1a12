#pragma once

#include "InteractiveGridItem.h"
#include "app/activities/Activity.h"
#include "app/dialogs/ParticleEffect.h"
#include "app/grid/DiscreteGrid.h"
#include "app/grid/WidgetPlacement.h"
#include "app/pad/bridge/WidgetsProjectHandle.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// One pad: its cells, and the widgets that lie on them, as large as on every other screen. While it is edited they can
// be moved and tapped, else they play.
class LayoutSpace final : public Engine::Component, public ILayoutSpace {
public:
    Engine::Ref<Engine::Object> surface;               // in millimetres, as large as the screen
    Engine::Ref<Engine::Object> mover;                 // goes with the finger that pans
    Engine::Ref<Engine::Object> content;               // a point at the grid's centre; a cell is a unit there
    Engine::Ref<Engine::Object> marks;                 // on the mat, unless it has tiles
    Engine::Ref<Engine::Object> corners, buttonPlaces; // shown while the pad is edited
    Engine::Ref<ParticleEffect> particleEffect;

    Engine::Event<AbstractWidget&> DragBegin, DragEnd, Clicked;

    // Widgets can't be put below the buttons that the screen has while the pad plays.
    void Open(const Activity& newActivity, const std::vector<Engine::Ref<Engine::Object>>& buttons);
    // Draws it around the widgets that lie there now.
    void SetBackground();

    void SetEditMode(bool on, bool immediately = false);
    bool IsInEditMode() const { return isInEditMode; }
    // The next widget that has none stored gets this one.
    void SetNextWidgetConfiguration(WidgetConfiguration configuration) { nextConfiguration = std::move(configuration); }

    const std::vector<Engine::Ref<AbstractWidget>>& Widgets() const { return widgets; }
    IGrid& Grid() const { return *grid; }
    float CellPixels() const;
    InteractiveGridItem& HandleOf(const AbstractWidget& widget) const;
    // None when the widget has gone.
    AbstractWidget* Find(const Guid& widget) const;
    // Moves the widget beside a shelf, and lifts it over what dims the rest.
    void FocusWidget(AbstractWidget& widget);
    // The pad goes back to its place unless another one follows.
    void UnfocusWidget(AbstractWidget& widget, bool movesBack);

    // The widget stays where it is, and keeps another distance from then on.
    void SetAnchor(AbstractWidget& widget, GridAnchor anchor);

    void Place(AbstractWidget& widget) override;
    void Remove(AbstractWidget& widget) override;
    void Show() override { GetObject().SetActive(true); }
    void Hide() override { GetObject().SetActive(false); }
    Engine::SpritePtr GeneratePreview() override;

private:
    WidgetConfiguration ConfigurationFor(const WidgetItem& item);
    StoredPlacement PlacementOf(const AbstractWidget& widget) const;
    Engine::Area CellsOf(const AbstractWidget& widget) const;
    // Where a finger holds the widget. One that keeps to an edge stays there.
    Engine::Vector2 HeldAt(const AbstractWidget& widget) const;
    void Pan(Engine::Vector2 delta);
    void ShowGrid();
    std::vector<Engine::Area> CellsBelow(const std::vector<Engine::Ref<Engine::Object>>& buttons) const;
    void Drop(AbstractWidget& widget);
    // Shown while the pad is edited, as large as a share of the widget.
    void Burst(const AbstractWidget& widget, float share, ParticleEffectArguments arguments);

    std::optional<Activity> activity;
    std::unique_ptr<IGrid> grid;
    Engine::Vector2 firstDimensions; // anchors belong to the screen, however far the pad grows
    std::vector<Engine::Ref<AbstractWidget>> widgets;
    std::optional<WidgetConfiguration> nextConfiguration;
    Tweening::Vector2Tweener focusTweener;
    bool isInEditMode = false, isPanningAllowed = false, isSnapping = true;
};

Engine::Node LayoutSpaceTemplate(LayoutSpace& view);

} // namespace Kinetra
