#pragma once

#include "InteractiveGridItem.h"
#include "app/activities/Activity.h"
#include "app/dialogs/ParticleEffect.h"
#include "app/grid/DiscreteGrid.h"
#include "app/grid/WidgetPlacement.h"
#include "app/pad/bridge/WidgetsProjectHandle.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// The surface of a control pad: the grid, and the widgets on it. In edit mode, widgets can be moved and tapped.
// Otherwise the user plays with them.
class LayoutSpace final : public Engine::Component, public ILayoutSpace {
public:
    Engine::Ref<Engine::Object> surface;               // the background, which fills the screen
    Engine::Ref<Engine::Object> mover;                 // moves when the user pans or edits a widget
    Engine::Ref<Engine::Object> content;               // parent of the widgets, scaled so that a unit is a cell
    Engine::Ref<Engine::Object> marks;                 // crosses on the pad, hidden if the background has tiles
    Engine::Ref<Engine::Object> corners, buttonPlaces; // in edit mode: marks where cells meet, and where buttons are
    Engine::Ref<ParticleEffect> particleEffect;

    Engine::Event<AbstractWidget&> DragBegin, DragEnd, Clicked;

    // `buttons` are the areas of the activity screen's buttons. Widgets cannot be placed there.
    void Open(const Activity& newActivity, const std::vector<Engine::Ref<Engine::Object>>& buttons);
    // Adds the activity's background. Its tiles leave out the cells of widgets that are already on the pad.
    void SetBackground();

    void SetEditMode(bool on, bool immediately = false);
    bool IsInEditMode() const { return isInEditMode; }
    // Sets the configuration for the next widget that is placed without a saved configuration.
    void SetNextWidgetConfiguration(WidgetConfiguration configuration) { nextConfiguration = std::move(configuration); }

    const std::vector<Engine::Ref<AbstractWidget>>& Widgets() const { return widgets; }
    IGrid& Grid() const { return *grid; }
    float CellPixels() const;
    InteractiveGridItem& HandleOf(const AbstractWidget& widget) const;
    // Returns null if the widget no longer exists.
    AbstractWidget* Find(const Guid& widget) const;
    // Moves the pad so that the widget stands beside the editor, and draws the widget above the dimmed screen.
    void FocusWidget(AbstractWidget& widget);
    // Ends the effect of `FocusWidget`. If `movesBack` is false, the pad stays where it is, because another widget is
    // focused next.
    void UnfocusWidget(AbstractWidget& widget, bool movesBack);

    // Changes the corner or edge of the pad from which the widget keeps its distance on other screens. On this screen,
    // the widget does not move.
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
    // Returns the position to which the user has dragged the widget. If the widget is attached to the left or right
    // edge of the pad, it cannot be moved sideways. At the top or bottom edge, it cannot be moved up or down.
    Engine::Vector2 HeldAt(const AbstractWidget& widget) const;
    void Pan(Engine::Vector2 delta);
    void ShowGrid();
    std::vector<Engine::Area> CellsBelow(const std::vector<Engine::Ref<Engine::Object>>& buttons) const;
    void Drop(AbstractWidget& widget);
    // Shows a burst of particles, but only in edit mode. `share` is the size of the burst relative to the widget.
    void Burst(const AbstractWidget& widget, float share, ParticleEffectArguments arguments);

    std::optional<Activity> activity;
    std::unique_ptr<IGrid> grid;
    Engine::Vector2 firstDimensions; // size of the grid before panning enlarges it; anchors refer to this size
    std::vector<Engine::Ref<AbstractWidget>> widgets;
    std::optional<WidgetConfiguration> nextConfiguration;
    Tweening::Vector2Tweener focusTweener;
    bool isInEditMode = false, isPanningAllowed = false, isSnapping = true;
};

Engine::Node LayoutSpaceTemplate(LayoutSpace& view);

} // namespace Kinetra
