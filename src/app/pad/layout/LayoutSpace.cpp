/*
 * Builds the pad of an activity, lays its widgets out on a grid and lets the user move, anchor and
 * remove them. `Open` has to run first, because it creates the grid and fixes the size of the
 * cells and `firstDimensions`, on which later calculations rest. `Place` turns a widget's
 * definition into cells and adds a handle. Drags reported by that handle end in `Drop`, which
 * writes the new position into the definition. Panning and focusing only shift `mover`, so they
 * leave the definitions untouched. `isInEditMode` decides whether the widgets themselves or their
 * handles react to the user.
 */
#include "LayoutSpace.h"

#include "Background.h"
#include "Marks.h"
#include "app/activities/DevelopmentSettings.h"
#include "app/pad/PartPicture.h"
#include "app/pad/Sounds.h"
#include "app/pad/library/WidgetPermutations.h"
#include "app/pad/widgets/Tiles.h"
#include "app/pad/widgets/WidgetPlate.h"
#include "engine/services/Saving.h"
#include "engine/services/Screen.h"
#include "engine/ui/PointerTrigger.h"
#include "foundation/logging/LogFactory.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "qbe/canvas/CanvasScene.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

// Each `>>` stores the finished part in a member of `view`, which the methods below use without
// checking. The places of the buttons belong to the mat and not to the mover, so they stay where
// they are when the pad is panned.
Node LayoutSpaceTemplate(LayoutSpace& view) {
    constexpr Color darkerMat{Mat.r * 0.91f, Mat.g * 0.91f, Mat.b * 0.91f};
    return {
        "Pad", Canvas({.order = int(Layer::Screen) - 1}), ParticleEffect() >> view.particleEffect,
        // The user moves the pad by dragging the mat. The widgets are not children of the mat. Otherwise a drag that a
        // widget does not handle would move the pad.
        Node{"Mat", Stretched(), Image({.color = Mat}),
             Node{"Places of buttons", Stretched(), Group(), Outline(), Hidden} >> view.buttonPlaces} >>
            view.surface,
        Node{"Mover", Stretched(),
             Node{"Content", Sized(0, 0), Node{"Marks", CellMarks(darkerMat, 2, 5 * px, 2.5f * px)} >> view.marks,
                  Node{"Corners", CellMarks(Paper.WithAlpha(0.42f), 1, 4 * px, 2 * px), Group(), Outline(), Hidden} >>
                      view.corners} >>
                 view.content} >>
            view.mover};
}

// Returns whether the widgets fit on a pad of this size without being moved. Ignores widgets that lie below
// others, and widgets that are attached to edges.
static bool LieApart(const std::vector<WidgetItem>& items, Vector2 size, std::vector<Area> forbidden) {
    // The scale is 1 because `size` is already given in cells.
    DiscreteGrid trial(1);
    trial.Forbidden = std::move(forbidden);
    trial.ResizeGrid(size.x, size.y);
    std::vector<std::unique_ptr<MockGridItem>> placed;
    for (auto& item : items) {
        auto kind = WidgetKinds::Find(item.WidgetId);
        if (!kind || item.LayerLevel < 0 || item.EdgeOffset)
            continue;
        // Cuts off fractions but keeps at least one cell. A widget of 3 x 1 cells with a scale of
        // 0.5 becomes 1.5 x 0.5 and is tested as 1 x 1.
        auto cells = kind->Size * item.Scale.Flat();
        CellMatrix bounds(std::max(Truncate(cells.x), 1), std::max(Truncate(cells.y), 1));
        auto place = WidgetPlacementUtility::CalculateWidgetPositionRelativeToCenter(
            {item.Origin.Flat(), item.Position.Flat(), item.Scale.Flat(), kind->Size}, trial.Dimensions());
        if (!trial.CanPlace(bounds, place))
            return false;
        // Each placed widget blocks its cells for the following ones, so `CanPlace` finds overlaps
        // between widgets as well as with the forbidden areas.
        trial.Place(*placed.emplace_back(std::make_unique<MockGridItem>(bounds)), place);
    }
    return true;
}

void LayoutSpace::Open(const Activity& newActivity, const std::vector<Ref<Object>>& buttons) {
    activity = newActivity;
    auto metaData = newActivity.GetMetaData();
    isPanningAllowed = metaData.IsPanningAllowed;
    isSnapping = metaData.LayoutType == LayoutType::Snapping;
    float scale = IGrid::ScaleOnThisScreen();
    if (isSnapping)
        grid = std::make_unique<DiscreteGrid>(scale);
    else
        grid = std::make_unique<UnevaluatedGrid>(scale);
    auto items = WidgetMapReader::Read(*newActivity.GetActivityDirectory());
    // Not just a calculation: it changes the canvas's scale factor, and the surface is measured
    // afterwards. The last call decides how large the pad is shown.
    auto cellsAt = [&](float share) {
        GetObject().Get<Canvas>().SetScaleFactor(IGrid::PixelsPerUnit() * share);
        return surface->Rect().Size() * grid->ConversionRatioToGrid();
    };
    // The widgets of a pad that was made on a larger screen may not fit. In that case, the cells get smaller until all
    // widgets fit and, if possible, none of them lies below a button.
    auto shrink = [&](float share, const std::vector<Ref<Object>>& above) -> std::optional<float> {
        constexpr float least = 0.2f; // enough for a pad from the largest tablet on a small phone
        // `cellsAt` must come before `CellsBelow`, which reads the scale factor that `cellsAt` has
        // just set. Smaller cells mean that a button covers more of them, so the covered cells are
        // determined again for each share.
        for (; share > least; share -= 0.05f)
            if (auto size = cellsAt(share); LieApart(items, size, CellsBelow(above)))
                return share;
        return std::nullopt;
    };
    // The first search ignores the buttons. If the widgets fit at full size, the cells are not
    // made smaller for the sake of the buttons. If no share is small enough, the pad keeps its
    // full size.
    float share = isSnapping ? shrink(1, {}).value_or(1) : 1;
    // Continues from the share found above and returns to it if the widgets cannot be kept clear
    // of the buttons.
    if (share < 1)
        share = shrink(share, buttons).value_or(share);
    // Also needed for its effect on the canvas, because a search that failed has left the scale
    // factor at the last share it tried.
    auto cells = cellsAt(share);
    grid->ResizeGrid(cells.x, cells.y);
    // Kept separately because `Pan` enlarges the grid later, while the positions in the
    // definitions still refer to this size.
    firstDimensions = grid->Dimensions();
    // The grid may have been rounded up to more cells than there is room for. Makes them a little smaller, so that the
    // outermost ones are not cut off.
    auto room = cells / firstDimensions;
    // With room for 15.2 cells and a grid of 16, `fitting` is 0.95. Only the scale factor matters
    // here, so the returned size is ignored.
    if (float fitting = std::min(room.x, room.y); fitting < 1)
        cellsAt(share * fitting);
    // From here on, one unit inside `content` is one cell. Sizes and positions of widgets can
    // therefore be set directly in cells.
    content->Rect().SetLocalScale(grid->ConversionRatioFromGrid());
    ShowGrid();
    if (auto discrete = dynamic_cast<DiscreteGrid*>(grid.get())) {
        // Determined only now, because the covered cells depend on the final scale factor.
        discrete->Forbidden = CellsBelow(buttons);
        float unit = grid->ConversionRatioFromGrid();
        // The areas are in cells, but `buttonPlaces` lies outside `content` and is not scaled with
        // it, so the plates are converted with `unit`.
        for (auto& area : discrete->Forbidden) {
            auto size = area.Size() * unit, place = area.Center() * unit;
            Node plate{"Plate", Anchored(Place::Center, size.x, size.y, place.x, place.y), Piece(24 * px * unit, Tray)};
            buttonPlaces->AddChild(plate.Take());
        }
    }
    AddEvent<IDrag>(surface->Get<Image>(), this, [this](Pointer& pointer) { Pan(pointer.delta); });
    // Keeps all widgets visible when the size of the window changes while the pad is open.
    auto& canvas = GetObject().Get<Canvas>();
    // Compares with the size and scale at the time of opening, not with the previous change, so
    // that repeated changes do not add up. If a window of 1600 x 900 becomes 800 x 900, the
    // changes are 0.5 and 1, and the pad is shown at half its scale.
    Screen::Current().Changed.Add(this, [&canvas, size = Screen::Current().size, scale = canvas.ScaleFactor()] {
        auto change = Screen::Current().size / size;
        canvas.SetScaleFactor(scale * std::min(change.x, change.y));
    });
}

// Pixels of the screen per cell. The grid's ratio gives canvas units per cell, and the scale
// factor turns these into pixels.
float LayoutSpace::CellPixels() const {
    return GetObject().Get<Canvas>().ScaleFactor() * grid->ConversionRatioFromGrid();
}

// Returns the cells that are covered by these buttons, measured from the pad's centre.
std::vector<Area> LayoutSpace::CellsBelow(const std::vector<Ref<Object>>& buttons) const {
    float cell = CellPixels();
    // A widget's plate is a little smaller than its cells, so the buttons may reach into them by this margin.
    constexpr Vector2 margin{4 * px, 4 * px};
    std::vector<Area> cells;
    for (auto& place : buttons) {
        auto corners = place->Rect().WorldCorners();
        auto middle = Screen::Current().size / 2, low = (corners[0] - middle) / cell + margin,
             high = (corners[2] - middle) / cell - margin;
        // Rounds outwards, so that a partly covered cell counts as covered. Edges at 2.3 and 4.6
        // give `left` 2 and a width of 5 - 2 = 3.
        float left = std::floor(low.x), bottom = std::floor(low.y);
        cells.push_back({left, bottom, std::ceil(high.x) - left, std::ceil(high.y) - bottom});
    }
    return cells;
}

void LayoutSpace::SetBackground() {
    auto background = activity->GetMetaData().Background;
    auto cells = dynamic_cast<DiscreteGrid*>(grid.get());
    // Used for a grid without cells: nothing counts as taken there. Clearing the lowest bit makes
    // both sides even, so 15 becomes 14.
    CellMatrix free(int(grid->Dimensions().x) & ~1, int(grid->Dimensions().y) & ~1, false);
    if (background != "default") {
        bool hasTiles = AddBackgroundTiles(*content, background, cells ? cells->Cells() : free);
        marks->SetActive(!hasTiles);
        // The marks stay visible if there are no tiles, so the pad is not left without any
        // background.
        if (!hasTiles)
            Logging::LogFactory::Create("Kinetra.LayoutSpace")
                .Error("There is no background \"pad/backgrounds/", background, "\"");
    }
    if (DevelopmentSettingsProvider::GetSettings().TransparentControllerBackgroundEnabled)
        surface->Get<Image>().SetAlpha(0.5f);
}

// Does nothing outside edit mode or without a saved colour set. `Place` therefore calls it only
// after `ConfigurationFor`, which saves a configuration for a new widget.
void LayoutSpace::Burst(const AbstractWidget& widget, float share, ParticleEffectArguments arguments) {
    auto configuration = activity->GetActivityDirectory()->LoadWidgetConfiguration(widget.Definition->GetGuid());
    if (!isInEditMode || !configuration || configuration->ColorSets.empty())
        return;
    auto& rect = widget.Rect();
    auto size = rect.Size() * rect.LocalScale().Flat();
    arguments.Dimensions = size * share;
    arguments.ColorSet = configuration->ColorSets[0];
    // The pivot is the lower left corner, as set in `Place`, so half the size leads to the centre.
    arguments.Center = rect.AnchoredPosition() + size / 2;
    particleEffect->Play(arguments, *content);
}

// Covers the same area as the background tiles: for a grid of 16 x 12 cells, both are 42 x 26
// cells large. Must be called again whenever the grid's size changes.
void LayoutSpace::ShowGrid() {
    // The marks continue beyond the screen, because the pad moves when a widget is edited.
    for (auto marks : content->FindAllInChildren<CellMarks>(Inactive::Include))
        marks->GetObject().Rect().SetSize(grid->Dimensions() * Vector2{2.5f, 2} + Vector2{2, 2});
}

void LayoutSpace::Pan(Vector2 delta) {
    if (!isInEditMode || !isPanningAllowed)
        return;
    auto& rect = mover->Rect();
    rect.SetWorldPosition(rect.WorldPosition() + Vector3(delta));
    auto moved = rect.AnchoredPosition(), gridSize = grid->Dimensions() * grid->ConversionRatioFromGrid();
    // The distance counts twice because the grid grows on both sides of its centre. A pad moved by
    // 100 units needs 200 more in total, although only one side comes into view.
    auto seen = surface->Rect().Size() + Vector2{std::abs(moved.x), std::abs(moved.y)} * 2;
    if (seen.x > gridSize.x || seen.y > gridSize.y) {
        grid->ResizeGrid(grid->Dimensions().x + 10, grid->Dimensions().y + 10);
        ShowGrid();
    }
}

WidgetConfiguration LayoutSpace::ConfigurationFor(const WidgetItem& item) {
    auto& directory = *activity->GetActivityDirectory();
    if (auto stored = directory.LoadWidgetConfiguration(item.Guid))
        return *stored;
    // Taking the chosen configuration also clears it, so that it applies to one new widget only. A
    // widget with a stored configuration does not use it up.
    auto chosen = std::exchange(nextConfiguration, {});
    auto configuration = chosen ? *chosen : FirstVariant(item.WidgetId);
    // A damaged configuration is not overwritten, so that it can still be repaired.
    if (!directory.FileExists(WidgetConstants::FileName(WidgetConstants::ConfigurationsFolder, item.Guid)))
        GuardSaving("saving a new widget", [&] { directory.SaveWidgetConfiguration(item.Guid, configuration); });
    return configuration;
}

StoredPlacement LayoutSpace::PlacementOf(const AbstractWidget& widget) const {
    auto& item = widget.Definition->Item();
    return {item.Origin.Flat(), item.Position.Flat(), item.Scale.Flat(), widget.Kind->Size};
}

// The component on the widget takes precedence over the edges in its definition. If there is
// neither, the set is empty.
static EdgeSet EdgesOf(const AbstractWidget& widget) {
    if (auto expanding = widget.GetObject().Find<LegacyComponentExpandToEdge>())
        return expanding->sides;
    return widget.Definition->Item().EdgeOffset.value_or(EdgeSet());
}

// Calculates the cells from the definition, not from where the widget is at the moment. The size
// does not contain the item's scale, which `Place` applies to the rect instead.
Area LayoutSpace::CellsOf(const AbstractWidget& widget) const {
    using Utility = WidgetPlacementUtility;
    auto& item = widget.Definition->Item();
    auto stored = PlacementOf(widget);
    bool snaps = isSnapping && !item.IgnoreSnapping;
    auto place = snaps ? Utility::CalculateWidgetPositionRelativeToCenter(stored, firstDimensions)
                       : Utility::CalculateWidgetPositionRelativeToCenterWithoutSnapping(stored, firstDimensions);
    Area cells{place.x, place.y, stored.size.x, stored.size.y};
    return Utility::StretchToEdges(stored, EdgesOf(widget), cells, firstDimensions);
}

// A widget attached to an edge keeps its old coordinate across that edge. One attached to the
// left, for example, can only be moved up and down.
Vector2 LayoutSpace::HeldAt(const AbstractWidget& widget) const {
    auto held = widget.Rect().AnchoredPosition(), before = grid->GetPosition(widget);
    auto edges = EdgesOf(widget);
    return {edges.left || edges.right ? before.x : held.x, edges.top || edges.bottom ? before.y : held.y};
}

void LayoutSpace::Place(AbstractWidget& widget) {
    auto& item = widget.Definition->Item();
    widget.ApplyConfiguration(ConfigurationFor(item));
    widget.GetObject().SetParent(*content, Object::Keep::Local);
    auto& rect = widget.Rect();
    auto cells = CellsOf(widget);
    // Anchors and pivot come before size and position, so that the anchored position means the
    // lower left corner, as `cells.Min()` does.
    rect.SetAnchors({0, 0}, {0, 0});
    rect.SetPivot({0, 0});
    rect.SetSize(cells.Size());
    rect.SetLocalScale(item.Scale);
    rect.SetAnchoredPosition(cells.Min());
    grid->Place(widget, cells.Min());
    widgets.emplace_back(widget);

    auto& handle = AddHandle(widget);
    handle.ShowAddress(item.ChannelId);
    handle.DragBegin.Add(this, [this](AbstractWidget& dragged) {
        Play("Grab");
        DragBegin(dragged);
    });
    // Colours the widget as long as it cannot be dropped where it is held. `Drop` takes the colour
    // away again.
    handle.Dragged.Add(
        this, [this](AbstractWidget& dragged) { dragged.SetColorOverlay(!grid->CanPlace(dragged, HeldAt(dragged))); });
    handle.DragEnd.Add(this, &LayoutSpace::Drop);
    handle.Clicked.Add(this, [this](AbstractWidget& clicked) {
        if (clicked.Editable)
            Clicked(clicked);
    });
    // `AddHandle` leaves the handle hidden, so a widget that is added during editing has to show
    // it here.
    if (isInEditMode) {
        handle.Show(true);
        Play("Drop");
    }
    Burst(widget, 0.8f, {.Speed = 0.1f, .RotationSpeed = 0.1f, .Duration = 0.2f, .LifeTime = 0.8f});
    widget.SetInteractable(!isInEditMode);
}

// Finds the handle even when it is inactive, as it is outside edit mode. Only valid for widgets
// that have been through `Place`, since the result is not checked.
InteractiveGridItem& LayoutSpace::HandleOf(const AbstractWidget& widget) const {
    return *widget.GetObject().FindInChildren<InteractiveGridItem>(Inactive::Include);
}

AbstractWidget* LayoutSpace::Find(const Guid& id) const {
    for (auto& widget : widgets)
        if (widget && widget->Definition->GetGuid() == id)
            return widget.Get();
    return nullptr;
}

static void LockInteraction(const LayoutSpace& pad, float seconds) {
    if (auto& locker = Common::InteractionLocker::Instance)
        locker->LockInteraction(&pad, seconds);
}

void LayoutSpace::FocusWidget(AbstractWidget& widget) {
    LockInteraction(*this, 0.3f);
    auto screen = Screen::Current().size;
    // The target is a quarter of the way across the screen, at half its height. On a screen of
    // 1600 x 900, a widget at (1200, 450) has to go -800 pixels sideways, which is -400 units for
    // the mover at a scale factor of 2.
    Vector2 way = screen * Vector2{0.25f, 0.5f} - widget.Rect().WorldArea().Center();
    auto& rect = mover->Rect();
    focusTweener.OverSeconds(0.3f).Start(this, rect.AnchoredPosition(),
                                         rect.AnchoredPosition() + way / GetObject().Get<Canvas>().ScaleFactor(),
                                         [&rect](Vector2 place) { rect.SetAnchoredPosition(place); });
    widget.SetSortingOrder(int(Layer::Lifted));
    // Disabling the handle also ends a drag that is still going on.
    HandleOf(widget).SetEnabled(false);
}

// Without `movesBack` the pad stays where it is, and the next `FocusWidget` starts from there.
// Moving back leads to the normal position, so it also undoes earlier panning.
void LayoutSpace::UnfocusWidget(AbstractWidget& widget, bool movesBack) {
    widget.SetSortingOrder({});
    HandleOf(widget).SetEnabled(true);
    if (!movesBack)
        return;
    LockInteraction(*this, 0.25f);
    auto& rect = mover->Rect();
    focusTweener.OverSeconds(0.25f).Start(this, rect.AnchoredPosition(), {},
                                          [&rect](Vector2 place) { rect.SetAnchoredPosition(place); });
}

void LayoutSpace::Drop(AbstractWidget& widget) {
    Play("Drop");
    // Not the grid's position: without cells, the grid keeps the exact place where the finger left the widget. The
    // widget itself lies up to a cell beside it, and would land further away with each drag.
    auto before = CellsOf(widget).Min();
    // If the place is not free, the definition stays as it was, and `MoveTo` below brings the
    // widget back to its old cells.
    if (grid->TryUpdateItem(widget, HeldAt(widget))) {
        // Rounds up, but ignores small calculation errors.
        auto whole = [](float cells) { return std::ceil(cells - 0.001f); };
        // Adds only the distance moved, because the position is relative to the widget's origin
        // and not to the grid's centre.
        auto offset = widget.Definition->Item().Position + (grid->GetPosition(widget) - before);
        widget.Definition->SetPosition({whole(offset.x), whole(offset.y)}, WidgetDefinition::Dirties::Yes);
    }
    widget.SetColorOverlay(false);
    auto& handle = HandleOf(widget);
    if (handle.AnimationsEnabled)
        handle.MoveTo(CellsOf(widget).Min());
    // Comes last because a subscriber may remove the widget. It must not be used after this.
    DragEnd(widget);
}

void LayoutSpace::SetAnchor(AbstractWidget& widget, GridAnchor anchor) {
    auto point = ToVector2D(anchor);
    auto& definition = *widget.Definition;
    // The position has to be converted before the origin is set, because `PlacementOf` still has
    // to read the old origin.
    definition.SetPosition(
        WidgetPlacementUtility::CalculateWidgetPositionForNewAnchor(PlacementOf(widget), firstDimensions, point),
        WidgetDefinition::Dirties::Yes);
    definition.SetOrigin(point, WidgetDefinition::Dirties::Yes);
}

void LayoutSpace::Remove(AbstractWidget& widget) {
    // Takes the widget out of the list first, so that `Find` and `SetEditMode` no longer reach it
    // while it is vanishing. Also clears out entries whose widgets are gone.
    std::erase_if(widgets, [&](auto& other) { return !other || other.Get() == &widget; });
    grid->TryRemoveItem(widget);
    widget.BindToChannel(std::nullopt);
    // The animation is only for a visible pad in edit mode. Otherwise the widget is destroyed at
    // once, while `Vanish` does so after 0.2 seconds.
    if (!isInEditMode || !GetObject().IsActive())
        return widget.Dispose();
    Play("Delete");
    Burst(widget, 0.7f, {.Speed = -1.8f, .RotationSpeed = -0.3f, .Duration = 0.1f, .LifeTime = 0.3f});
    HandleOf(widget).Vanish();
}

void LayoutSpace::SetEditMode(bool on, bool immediately) {
    // Set before the handles are hidden. Hiding drops a dragged widget, and if a subscriber then
    // calls `Remove`, the widget is destroyed at once instead of being animated.
    isInEditMode = on;
    for (auto& shown : {corners, buttonPlaces}) {
        auto& marked = shown->Get<Outline>();
        if (on && immediately)
            marked.ShowImmediate();
        else if (on)
            marked.Show();
        else if (immediately)
            marked.HideImmediate();
        else
            marked.Hide();
    }
    // Loops over a copy because such a `Remove` changes the list. For the same reason, the widget
    // is checked again after `Show`.
    for (auto& widget : std::vector(widgets))
        if (widget) {
            HandleOf(*widget).Show(on, immediately);
            if (widget)
                widget->SetInteractable(!on);
        }
}

SpritePtr LayoutSpace::GeneratePreview() {
    constexpr int width = 1686, height = 810;
    surface->Get<Image>().SetAlpha(1);
    particleEffect->StopImmediate();
    std::vector<Object*> hidden;
    // Collects the pad and all its parents that are switched off, because one inactive parent is
    // enough to hide the pad. Exactly these are switched off again at the end.
    for (auto object = &GetObject(); object; object = object->Parent())
        if (!object->IsActiveSelf())
            hidden.push_back(object);
    for (auto object : hidden)
        object->SetActive(true);
    bool wasInEditMode = isInEditMode;
    // Switches without animation, so that no frames or addresses are left in the picture.
    if (wasInEditMode)
        SetEditMode(false, true);
    // Moves the pad to its normal position for the picture, because the editor or the user may have moved the pad.
    auto& moved = mover->Rect();
    auto place = moved.AnchoredPosition();
    moved.SetAnchoredPosition({});
    auto size = Screen::Current().size;
    // The pad fills the whole picture, so it is cropped if the screen has other proportions.
    float shown = std::min(size.y, size.x * height / width);
    // On a screen of 1600 x 900, `shown` is about 769, so the picture leaves out a strip of about
    // 66 pixels at the top and at the bottom.
    auto picture = PictureOf(GetObject().Get<Canvas>(), {0, (size.y - shown) / 2, size.x, shown}, width, height,
                             Programming::LayerManager::LayerMask);
    moved.SetAnchoredPosition(place);
    if (wasInEditMode)
        SetEditMode(true, true);
    for (auto object : hidden)
        object->SetActive(false);
    return picture;
}

} // namespace Kinetra
