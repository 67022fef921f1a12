/*
 * Builds pickable options and the rows that hold them, and tracks the selected option of a row by
 * its key. The functions that create options fill in the parts that can change, and `SetSelected`
 * later recolors or shows whichever parts are there. A click goes through `Tap`, which first
 * updates the selection, if the row keeps one, and then runs an action. Options must be added
 * before `Choose` can find them.
 */
#include "OptionRow.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

constexpr Color black{0, 0, 0};
// Extends a scrolling row to the left edge of the panel. Otherwise options that scroll out on the left would be cut off
// at the padding of the panel.
constexpr float overhang = PanelPadding;

LayoutElement CellSize() {
    return LayoutElement({.preferredWidth = OptionSize, .preferredHeight = OptionSize});
}

bool IsLight(Color color) {
    return 0.3f * color.r + 0.59f * color.g + 0.11f * color.b > 0.6f;
}

} // namespace

void PickableOption::SetSelected(bool selected) {
    if (background)
        background->SetColor(selected ? black : Paper);
    if (frame)
        frame->SetColor(selected ? black : Edge);
    if (sign)
        sign->SetColor(selected ? chosenInk : ink);
    if (mark)
        mark->SetActive(selected);
}

OptionNode FramedOption(Node sign, Color ink, bool recolors) {
    // Looks up the graphic while `sign` still holds its node, which is moved into the option
    // below. Without `recolors` it stays null, so `SetSelected` leaves the sign alone.
    Ref<Graphic> drawn = recolors ? sign.Get().Find<Graphic>() : nullptr, background;
    auto option = Pressable<PickableOption>("Option", Sized(OptionSize, OptionSize), 16, 0, {Edge, Nothing, ink},
                                            Node{"Inside", Stretched({3, 3, 3, 3}), Piece(13, Paper) >> background},
                                            std::move(sign));
    auto& view = option.view;
    option.Add(CellSize());
    // The background of a selected option turns black. A sign that keeps its own colors would be hard to see on black,
    // so its background stays white.
    view.background = recolors ? background : nullptr;
    view.frame = view.face->Find<Graphic>();
    view.sign = drawn;
    view.ink = ink;
    view.SetSelected(false);
    return option;
}

OptionNode IconOption(SpritePtr icon, Color idle) {
    return FramedOption(
        {"Icon", Sized(32, 32), Image({.sprite = std::move(icon), .keepsAspect = true, .receivesPointer = false})},
        idle);
}

OptionNode TextOption(const std::string& text, Color idle) {
    return FramedOption({"Text", Stretched(), Text(text, ButtonLabel())}, idle);
}

OptionNode TakenOption(const std::string& text) {
    // The text has the same grey as the frame. The option still occupies its key in a row, and
    // `Choose` can still select it.
    auto option = TextOption(text, Edge);
    option.view.SetInteractable(false);
    return option;
}

// The two discs are shifted by 3 in opposite directions, so a rim of the secondary color stays
// visible. The ring is 64 wide with a 57 wide gap on it, which leaves a line of 3.5. `background`
// and `frame` stay null, so selecting only shows the ring and recolors the check mark.
OptionNode ColorOption(Color primary, Color secondary) {
    Ref<Object> ring;
    Ref<Graphic> check;
    Node disc{"Disc",
              Sized(50, 50),
              Node{"Ring", Sized(OptionSize, OptionSize), Piece(32, Ink), Hidden,
                   Node{"Gap", Sized(57, 57), Piece(28.5f, Paper)}} >>
                  ring,
              Node{"Edge", Stretched({0, -3, 0, 3}), Piece(25, secondary)},
              Node{"Color", Stretched({0, 3, 0, -3}), Piece(25, primary)},
              Node{"Check", Anchored(Place::Center, 28, 28, 0, 3),
                   Image({.sprite = "ui/icons/check.svg", .color = Nothing, .receivesPointer = false}) >> check}};
    auto option = Pressable<PickableOption>("Option", Sized(OptionSize, OptionSize), 16, 0, {Nothing, Nothing, Nothing},
                                            std::move(disc));
    option.Add(CellSize());
    option.view.mark = ring;
    option.view.sign = check;
    option.view.ink = Nothing;
    option.view.chosenInk = IsLight(primary) ? Ink : Paper;
    return option;
}

void OptionRow::Add(const std::string& key, OptionNode option, std::function<void()> store) {
    // For a duplicate key, the new option and its `store` are dropped, and the first ones stay in
    // use.
    if (OptionOf(key))
        return;
    options[key] = option.view;
    option.view.Clicked.Add(this, [this, key, store = std::move(store)] { Tap(key, store); });
    Parent().AddChild(option.Take());
}

void OptionRow::AddSpacer() {
    Parent().AddChild("EmptyAdornerSpacer").Add<LayoutElement>();
}

PickableOption* OptionRow::OptionOf(const std::string& key) const {
    auto option = options.find(key);
    return option == options.end() ? nullptr : option->second.Get();
}

void OptionRow::Choose(const std::string& key) {
    // The old option must be deselected before `chosen` changes, because `SelectedOption` looks it
    // up by that key.
    if (auto before = SelectedOption())
        before->SetSelected(false);
    chosen = OptionOf(key) ? key : "";
    if (auto now = SelectedOption())
        now->SetSelected(true);
}

void OptionRow::Tap(const std::string& key, const std::function<void()>& store) {
    // With `ChooseOrClear`, a second tap on option "3" empties `chosen` and calls `cleared`; a
    // third tap selects it again and calls `store`.
    bool clears = taps == Taps::ChooseOrClear && key == chosen;
    if (taps != Taps::Press)
        Choose(clears ? "" : key);
    // Calls a copy, because the action may destroy this row.
    auto action = clears ? cleared : store;
    if (action)
        action();
}

void OptionRow::LeftAlignSelection() {
    auto selected = SelectedOption();
    auto window = Parent().Parent();
    if (!selected || !window || !window->Find<OptionPickerScrollRect>())
        return;
    // The sizes and positions read below are only valid once the layout has been calculated.
    SettleLayout(Parent());
    auto& row = Parent().Rect();
    // Scrolls the selected option to the left end of the panel, or as near to it as the length of the row allows.
    float most = row.Width() - window->Rect().Width(),
          wanted = selected->Rect().AnchoredPosition().x - OptionSize / 2 - overhang;
    // If `wanted` is 152 but the row is only 100 wider than its window, the row moves to -100. If
    // the row is narrower than the window, `most` is negative and the row stays at 0.
    row.SetAnchoredPosition({-std::max(0.0f, std::min(most, wanted)), row.AnchoredPosition().y});
}

// Starts one level up, so that the search cannot return this view itself.
ScrollView* OptionPickerScrollRect::ParentScrollRect() const {
    return GetObject().Parent()->FindInParents<ScrollView>();
}

void OptionPickerScrollRect::PotentialDrag(Pointer& pointer) {
    ScrollView::PotentialDrag(pointer);
    // The direction is not known yet, so both views prepare for a drag.
    if (auto parent = ParentScrollRect())
        parent->PotentialDrag(pointer);
}

void OptionPickerScrollRect::BeginDrag(Pointer& pointer) {
    Vector2 way = pointer.position - pointer.pressPosition;
    // Decided once for the whole drag, so a finger that changes direction later does not switch
    // views. An exact diagonal goes to the parent.
    isHorizontalScrolling = std::abs(way.x) > std::abs(way.y);
    if (isHorizontalScrolling)
        ScrollView::BeginDrag(pointer);
    else if (auto parent = ParentScrollRect())
        parent->BeginDrag(pointer);
}

void OptionPickerScrollRect::Drag(Pointer& pointer) {
    if (isHorizontalScrolling)
        ScrollView::Drag(pointer);
    else if (auto parent = ParentScrollRect())
        parent->Drag(pointer);
}

void OptionPickerScrollRect::EndDrag(Pointer& pointer) {
    ScrollView::EndDrag(pointer);
    if (auto parent = ParentScrollRect())
        parent->EndDrag(pointer);
}

// `LeftAlignSelection` relies on this nesting: the scrolling window must be the direct parent of
// the row. The window reaches beyond the panel's padding on both sides, and the row's own padding
// moves the options back by the same amounts. Five options with their gaps take 5 * (64 + 12) =
// 380, where the sixth begins.
Built<OptionRow> OptionStrip() {
    constexpr float spacing = 12; // makes the sixth option partly visible, which shows that the row scrolls
    float right = ShelfMargin();
    auto row = std::make_unique<OptionRow>();
    Node node{"Options", LayoutElement({.minimumHeight = OptionSize}),
              Node{"Window", Stretched({-overhang, 0, -right, 0}), Touched(), ClipRectangle(), OptionPickerScrollRect(),
                   Node{"Row", Anchored(Place::TopLeft, 0, OptionSize),
                        Row({.spacing = spacing, .padding = {overhang, 0, right, 0}}), SizeFitter({.width = true})} >>
                       row->optionsParent}};
    auto& made = node.Get().Add(std::move(row));
    return {std::move(node), made};
}

// The first section has more space below its title, because the button that closes the shelf is beside it.
void EditorCategory::Created() {
    auto& rows = GetObject().Get<Column>();
    auto style = rows.Style();
    // The position among the siblings is read only here, so moving the section later does not
    // change its spacing.
    style.spacing = GetObject().SiblingIndex() == 0 ? 27 : 14;
    rows.SetStyle(style);
}

void EditorCategory::SetHeader(const std::string& text) {
    header->SetText(Capitals(text));
}

// Fills in `header` and `optionsParent`, which `SetHeader` and `GetOptionsParent` use without a
// null check.
Node EditorCategoryTemplate(EditorCategory& category) {
    return {"Section", Column({.expandWidth = true}), Words(category.header, SectionTitle()),
            Node{"Options", Column({.spacing = OptionSpacing, .expandWidth = true})} >> category.optionsParent};
}

} // namespace Kinetra
