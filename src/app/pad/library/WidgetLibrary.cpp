/*
 * Fills a side panel with previews of widget variants, grouped by category, and lets the user
 * select several of them. The control loads the variants, and the presentation lays them out in
 * one pass; their index in that list identifies a preview in every call and event between the two.
 * The widgets inside the previews are created later, frame by frame. Each selected widget takes up
 * cells in the evaluation grid, so that the next one finds a different place. Every tap on a
 * preview reports the whole selection anew.
 */
#include "WidgetLibrary.h"

#include "app/pad/widgets/WidgetKinds.h"
#include "app/services/Maths.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/kit/LivelyButtons.h"
#include "foundation/ui/kit/Shapes.h"

#include <numbers>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

struct CategoryRow {
    CategoryType category;
    const char *title, *icon;
};
// The order here is the order of the sections in the list and of the buttons beside it.
constexpr CategoryRow categories[]{
    {CategoryType::Button, "kinetra/ButtonsCategory", "ui/icons/widgets-button.svg"},
    {CategoryType::Control, "kinetra/ControlsCategory", "ui/icons/widgets-control.svg"},
    {CategoryType::Decoration, "kinetra/DecorationsCategory", "ui/icons/widgets-decoration.svg"},
    {CategoryType::Display, "kinetra/DisplaysCategory", "ui/icons/widgets-display.svg"},
};

constexpr float listCells = 11, trayMargin = 32;
constexpr float listOverhang = 12; // room for the frames of selected widgets

Node WidgetPreviewTemplate(WidgetPreview& view) {
    OutlineGraphic frame;
    frame.Thickness = 2;
    frame.DashLength = 0;
    frame.SetReceivesPointer(false);
    return {"Preview", Anchored(Place::TopLeft, 0, 0), Node{"Cover", Stretched(), Touched(), Button() >> view.button},
            Node{"Selected", Stretched({-8, -8, -8, -8}), Group(), std::move(frame),
                 Node{"Check", Anchored(Place::TopRight, 24, 24, 2, 2, Place::Center), Piece(12, Good),
                      Icon("ui/icons/check.svg", 16, Paper)} >>
                     view.check,
                 Hidden} >>
                view.selected};
}

} // namespace

// The widget must be of a known kind, because the result of `Find` is used unchecked.
// `PopulateWidgets` ensures this by skipping variants without a kind.
void WidgetPreview::Show(const WidgetPermutationData& newVariant, Vector2 place, float newCellSize) {
    variant = newVariant;
    cellSize = newCellSize;
    Rect().SetSize(WidgetKinds::Find(variant.WidgetId)->Size * cellSize);
    Rect().SetAnchoredPosition(place);
}

void WidgetPreview::MakeWidget() {
    auto& kind = *WidgetKinds::Find(variant.WidgetId);
    auto& widget = kind.Make(GetObject());
    // Puts the widget behind the cover, which takes the taps, and behind the selection frame.
    widget.GetObject().SetSiblingIndex(0);
    // The size stays in cells and the scale turns cells into units, so a widget of 2 by 1 cells at
    // 48 units fills the 96 by 48 of the preview.
    widget.Rect().SetSize(kind.Size);
    widget.Rect().SetLocalScale(cellSize);
    widget.Rect().SetPivot({0, 0});
    widget.Rect().SetAnchoredPosition({0, 0});
    widget.ApplyConfiguration(variant.Configuration);
    widget.ShowExample();
    widget.SetInteractable(false);
    hasWidget = true;
}

void WidgetPreview::SetSelected(bool isSelected) {
    // Must be active during both fades. After a deselection, the end of the tween hides it again.
    selected->SetActive(true);
    tweener.OverSeconds(isSelected ? 0.2f : 0.25f);
    tweener.Start(
        this, isSelected ? 0 : 1, isSelected ? 1 : 0,
        [this](float progress) {
            selected->Get<Group>().SetAlpha(progress);
            check->Rect().SetLocalScale(progress);
        },
        [this, isSelected] { selected->SetActive(isSelected); });
}

static Node WidgetLibraryTemplate(WidgetLibraryPresentation& view) {
    float side = ShelfMargin() - 4, categoryWidth = side + 84;
    float width = trayMargin + listCells * 48 + categoryWidth;
    // Centres the button below the list rather than the panel: the category column on the right
    // shifts it left by half its width, and the tray margin shifts it back by half of its own.
    auto confirm =
        TextButton({}, MainAction, Anchored(Place::Bottom, 264, ButtonHeight, -categoryWidth / 2 + trayMargin / 2, 20));
    confirm.Add(BottomNavigationButtonAnimator() >> view.confirmAnimator);
    return {
        "Widget library", OnScreen(Layer::BehindShelf),
        Node{"Background", Stretched(), Image({.color = Nothing}), Button() >> view.background},
        Node{"Panel", Docked(Place::Right, width), Canvas({.order = int(Layer::Shelf)}),
             Node{"Tray", Stretched({0, 0, -PanelRadius, 0}), Piece(PanelRadius, Tray)},
             Node{"List", Stretched({trayMargin - listOverhang, 0, categoryWidth - 2 * listOverhang, 0}), Touched(),
                  ClipRectangle(), ScrollView({.horizontal = false}) >> view.list,
                  Node{"Rows", Docked(Place::Top, 0)} >> view.rows},
             DiscButton("ui/icons/close.svg", 56, view.closeButton, Anchored(Place::TopRight, 56, 56, side, 24), OnMat),
             std::move(confirm) >> view.confirmButton} >>
            view.panel};
}

void WidgetLibraryPresentation::Created() {
    ShelfPresentation::Created();
    list->Changed.Add(this, [this](Vector2) { HighlightCategory(); });
}

void WidgetLibraryPresentation::PopulateWidgets(const std::vector<WidgetPermutationData>& variants, float cellPixels) {
    // Converts screen pixels to canvas units: 96 pixels at a scale factor of 2 are 48 units.
    float cell = cellPixels / rows->FindInParents<Canvas>()->Top().ScaleFactor();
    float width = rows->Rect().Width() - 2 * listOverhang, y = -32;
    // Keeps the indices equal to those of `variants`. Entries of variants without a known kind
    // stay null, so `Update` has to check for that.
    previews.resize(variants.size());
    for (auto& row : categories) {
        auto isOf = [&](auto& variant) {
            auto kind = WidgetKinds::Find(variant.WidgetId);
            return kind && kind->Category == row.category;
        };
        if (std::ranges::none_of(variants, isOf))
            continue;
        Node title{"Title", Docked(Place::Top, 40, {listOverhang, 0, 0, 0}),
                   Text(Capitals(TextOf(row.title)), SectionTitle(), Paper)};
        auto& header = rows->AddChild(title.Take());
        header.Rect().SetAnchoredPosition({header.Rect().AnchoredPosition().x, y});
        // The scroll position at which the title is 32 units below the top of the list. For the
        // first title, y is -32 and the result is 0.
        AddCategory(row.icon, -y - 32);
        y -= 72;
        float x = 0;
        Vector2 last;
        for (std::size_t i = 0; i < variants.size(); ++i) {
            if (!isOf(variants[i]))
                continue;
            auto size = WidgetKinds::Find(variants[i].WidgetId)->Size;
            // A row holds only widgets of one size, so `last.y` is the height of the whole row.
            // The extra unit absorbs rounding. In a width of 528 with cells of 48, widgets 2 cells
            // wide start at 0, 144, 288 and 432; the fourth ends at exactly 528, and a fifth would
            // begin a new row.
            bool fits = size == last && x + size.x * cell <= width + 1;
            // At x = 0 the row is still empty, so a widget that is too wide is placed anyway
            // instead of leaving a blank row.
            if (x > 0 && !fits) {
                x = 0;
                y -= (last.y + 1) * cell;
            }
            auto& preview = Instantiate(WidgetPreviewTemplate, *rows);
            preview.Show(variants[i], {listOverhang + x, y}, cell);
            preview.button->Clicked.Add(this, [this, i] { OnWidgetPreviewClicked(i); });
            previews[i] = preview;
            last = size;
            x += (size.x + 1) * cell;
        }
        y -= (last.y + 1) * cell;
    }
    // Leaves space at the end of the list, so that the last category can be scrolled to the top, and the confirm button
    // does not cover the last row.
    float below = std::max(list->Rect().Height() + y + categoryPlaces.back().top, ButtonHeight + 20);
    // With a list height of 600, y at -1200 and the last category at 900, `below` is 300. The
    // content is then 1500 high and scrolls by at most 900, just far enough for that category.
    rows->Rect().SetSize({rows->Rect().Width(), -y + below});
    HighlightCategory();
}

void WidgetLibraryPresentation::AddCategory(const char* icon, float top) {
    Ref<Button> jump;
    constexpr float height = 68;
    // Moves the column up on low panels: four buttons need 4 * 68 + 12 = 284 units, so a height of
    // 500 gives 216 instead of 270.
    float first = std::min(270.0f, panel->Rect().Height() - height * float(std::size(categories)) - 12);
    // Counts the categories added so far, so one without widgets leaves no gap. This must come
    // before the new entry is added.
    float y = first + height * float(categoryPlaces.size());
    auto disc = DiscButton(icon, 56, jump, Anchored(Place::TopRight, 56, 56, ShelfMargin() - 4, y), OnMat);
    auto& sign = *static_cast<SinkingButton&>(*jump).sign;
    panel->AddChild(disc.Take());
    categoryPlaces.push_back({top, sign});
    jump->Clicked.Add(this, [this, top] {
        // Otherwise the list's own momentum would work against the tween.
        list->StopMovement();
        auto& content = rows->Rect();
        // Calculated on each tap, because `PopulateWidgets` sets the final height of the rows only
        // after all categories have been added.
        float lowest = std::max(content.Height() - list->Rect().Height(), 0.0f);
        auto from = content.AnchoredPosition();
        scroll.OverSeconds(0.15f).Start(this, from, {from.x, std::min(top, lowest)},
                                        [&content](Vector2 place) { content.SetAnchoredPosition(place); });
    });
}

// Highlights the last category that has reached the top of the list.
void WidgetLibraryPresentation::HighlightCategory() {
    // Stays at the first category if none has reached the top, as when the list is pulled down
    // beyond its start.
    std::size_t current = 0;
    for (std::size_t i = 0; i < categoryPlaces.size(); ++i)
        if (categoryPlaces[i].top <= rows->Rect().AnchoredPosition().y + 1)
            current = i;
    for (std::size_t i = 0; i < categoryPlaces.size(); ++i)
        categoryPlaces[i].icon->SetAlpha(i == current ? 1 : 0.3f);
}

// Creates one widget per frame, visible ones first. Creating all at once would interrupt the panel's animation.
void WidgetLibraryPresentation::Update() {
    float top = rows->Rect().AnchoredPosition().y, bottom = top + list->Rect().Height();
    WidgetPreview* next = nullptr;
    for (auto& preview : previews) {
        if (!preview || preview->HasWidget())
            continue;
        float begin = -preview->Rect().AnchoredPosition().y, end = begin + preview->Rect().Height();
        bool isInView = end > top && begin < bottom;
        // The first preview without a widget is the fallback. A visible one replaces it and ends
        // the search, so hidden previews are filled only once all visible ones have their widgets.
        if (!next || isInView)
            next = preview.Get();
        if (isInView)
            break;
    }
    if (next)
        next->MakeWidget();
}

void WidgetLibraryPresentation::ShowSelection(std::size_t preview, bool isSelected) {
    previews[preview]->SetSelected(isSelected);
    if (isSelected)
        confirmAnimator->Wiggle();
}

void WidgetLibraryPresentation::IllegalSelection(std::size_t preview) {
    if (shaking == preview)
        return;
    // All previews share one tweener. Starting it for another preview abandons the current swing,
    // so the old preview must be put back first.
    if (shaking)
        previews[*shaking]->Rect().SetAnchoredPosition(shakingPlace);
    shaking = preview;
    auto& moved = previews[preview];
    shakingPlace = moved->Rect().AnchoredPosition();
    shake.OverSeconds(0.5f).EvaluatedBy(Tweening::Easings::Linear());
    shake.Start(
        this, 0, 1,
        [this, moved](float progress) {
            // Three full swings that fade from 12 units to 0, so the preview ends at its normal
            // position. At a progress of 1/12, the sine is 1 and the offset is 11.
            float swing = std::sin(progress * 6 * std::numbers::pi_v<float>) * (1 - progress) * 12;
            moved->Rect().SetAnchoredPosition(shakingPlace + Vector2{swing, 0});
        },
        [this] { shaking.reset(); });
}

void WidgetLibraryPresentation::ShowConfirmButton(std::size_t selected) {
    confirmButton->SetText(Capitals(TextOf(selected < 2 ? "kinetra/AddWidget" : "kinetra/AddWidgets")));
    // Animates only when the selection becomes empty or stops being empty. Going from 1 to 2
    // changes just the text.
    bool wasShown = std::exchange(isConfirmShown, selected > 0);
    if (isConfirmShown && !wasShown) {
        // The button can cover the widget that was just selected. A double tap on this widget must not press it.
        Pointers::Current().IgnoreSecondTap();
        confirmAnimator->Show();
    } else if (wasShown && !isConfirmShown)
        confirmAnimator->Hide();
}

void WidgetLibraryControl::Start() {
    variants = GeneratePermutationData(LoadPropertySets());
    auto& view = View();
    view.PopulateWidgets(variants, options.CellPixels);
    view.OnWidgetPreviewClicked.Add(this, [this](std::size_t preview) { Toggle(preview); });
    view.CloseButtonClicked.Add(this, [this] { Cancel(); });
    view.confirmButton->Clicked.Add(this,
                                    [this] { Close(WidgetLibraryEvents::SelectionConfirmed(SelectedWidgets())); });
    PushWayBack([this] { Cancel(); });
}

void WidgetLibraryControl::Cancel() {
    // Goes out before closing, and replaces the selection that was last reported.
    Tell(WidgetLibraryEvents::SelectionUpdated({}));
    Close();
}

void WidgetLibraryControl::Toggle(std::size_t preview) {
    if (auto selected = selectedWidgets.find(preview); selected != selectedWidgets.end()) {
        // The grid must release the item first, because erasing the entry gives up the selection's
        // hold on it and invalidates `selected`.
        options.EvaluationGrid->TryRemoveItem(*selected->second.item);
        selectedWidgets.erase(selected);
        View().ShowSelection(preview, false);
    } else {
        auto& variant = variants[preview];
        auto size = WidgetKinds::Find(variant.WidgetId)->Size;
        CellMatrix bounds(int(size.x), int(size.y));
        // Searches the grid with the earlier selections in it. If there is no room, the selection
        // stays as it was and the preview shakes.
        if (auto place = TrySpiralPlace(*options.EvaluationGrid, bounds)) {
            auto item = std::make_shared<MockGridItem>(bounds);
            options.EvaluationGrid->Place(*item, *place);
            selectedWidgets[preview] = {{variant.WidgetId, variant.Configuration, *place + Ceil(size / 2)},
                                        std::move(item)};
            View().ShowSelection(preview, true);
        } else
            View().IllegalSelection(preview);
    }
    View().ShowConfirmButton(selectedWidgets.size());
    Tell(WidgetLibraryEvents::SelectionUpdated(SelectedWidgets()));
}

std::vector<SelectedWidget> WidgetLibraryControl::SelectedWidgets() const {
    std::vector<SelectedWidget> widgets;
    // The map is sorted by preview, so the widgets come in the order of the list, not in the order
    // of the taps.
    for (auto& [preview, selection] : selectedWidgets)
        widgets.push_back(selection.widget);
    return widgets;
}

void AddWidgetLibrary(AgentTable& agents) {
    agents.Add<WidgetLibraryControl>(WidgetLibraryTemplate,
                                     [](const WidgetLibraryOptions& options) { return WidgetLibraryControl(options); });
}

} // namespace Kinetra
