/*
 * Runs the large picker, from opening it over a library to reporting the confirmed item. `Show`
 * stores everything about one use in `opening`, fills the categories page and slides the panel in.
 * `ChangeViewState` starts each slide, and `OnTransitionComplete` does the work that must wait for
 * its end, including `Close`, which empties `opening`. Routines fill the pages while the picker
 * waits for pictures. Callbacks and listeners can call back into the picker, so the code takes
 * what it needs out of `opening` before it calls them.
 */
#include "BigLibView.h"

#include "engine/core/Guard.h"
#include "engine/services/Screen.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/TransformExtensions.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/controls/GlobalBackButton.h"
#include "qbe/files/UrlUtil.h"
#include "qbe/panels/libraries/IconLibrary.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;
using Common::InteractionLocker;

namespace {

// The panel has two pages side by side: the categories, and the items of one category. `places` contains its x position
// for each `ViewState`. The pages are further apart than the picker can be wide (`widestCanvas`), so that only one of
// them is visible.
constexpr float widestCanvas = 1680, itemsPlace = -2048;
// Indexed by the numeric value of `ViewState`, so the order must match the enumerators:
// categories, items, hidden. The last place is one full canvas width to the right.
constexpr float places[]{0, itemsPlace, widestCanvas};
constexpr float animationTime = 0.25f;
constexpr float margin = 124, gap = 24, trayHeight = 96;

void Call(const BigLibView::Action& action) {
    if (action)
        Guard("whoever opened the picker", action);
}

// Relies on `Destroy` lowering the child count at once; the loop would not end otherwise.
void Clear(Object& grid) {
    while (grid.ChildCount() > 0)
        grid.Child(grid.ChildCount() - 1).Destroy();
}

// `roomBelow` extends the padding under the last row. The items page uses it so that its last
// tiles can be scrolled clear of the confirm tray.
Node Page(const char* name, float x, float tileSize, float roomBelow, Ref<ScrollView>& scroll) {
    return {name, Placement{{0, 0}, {1, 1}, Place::Center, {x, 0}, {x, 0}}, Image({.color = {0, 0, 0, 0}}),
            ScrollView({.horizontal = false}) >> scroll,
            Node{"Tiles", Anchored(Place::Top, 0, 0), SizeFitter({.height = true}),
                 Grid({.cell = {tileSize, tileSize},
                       .spacing = {gap, gap},
                       .padding = {.bottom = 25 + roomBelow, .top = 18}})}};
}

// Uses as many columns as fit between the margins.
void FitColumns(Object& tiles, float width) {
    float column = tiles.Get<Grid>().Style().cell.x + gap;
    // A row of n tiles has only n - 1 gaps, so one gap is added before dividing. At a width of
    // 1680, category tiles of 240 give (1680 - 248 + 24) / 264 = 5.5, so 5 columns and a grid
    // width of 1296. A very narrow canvas still gets one column.
    float columns = std::max(1.0f, std::floor((width - 2 * margin + gap) / column));
    Common::SetSizeDeltaWidth(tiles.Rect(), columns * column - gap);
}

Node ConfirmTemplate(BigLibView& view) {
    SinkingButton button;
    button.edgeHeight = 5;
    Node node{"Button", Sized(240, ButtonHeight), Node{"Edge", Stretched({0, -5, 0, 5}), Piece(28, PinEdge)},
              Node{"Face", Stretched(), Piece(28, Pin), Icon("ui/icons/check.svg", 40, Ink)} >> button.face};
    node.Add(std::move(button) >> view.ConfirmButton);
    // The tray starts just below the bottom edge, which is the position that
    // `SetVisibility(false)` also slides it to.
    return {"Confirm", Placement{Place::BottomLeft, Place::BottomRight, Place::Bottom, {0, -trayHeight}, {}},
            Image({.color = Hex(0x3B5B66)}), ConfirmButtonHandler() >> view.ConfirmButtonHandler, std::move(node)};
}

// The items page lies 2048 to the right inside the panel, so moving the panel to -2048 brings it
// into view. The mat is extended by the same distance to lie behind both pages. The confirm tray
// is outside the panel because it moves vertically on its own.
Node BigLibTemplate(BigLibView& view) {
    return {"BigLibCanvas", Canvas({.order = 21}) >> view.canvas, Group() >> view.canvasGroup,
            // This transparent image stops touches beside the moving panel. They would otherwise reach the blocks
            // behind it.
            Image({.color = {0, 0, 0, 0}}),
            Node{"MovingPanel", Stretched(), Node{"Mat", Stretched({.right = itemsPlace}), Image({.color = Mat})},
                 Page("Categories", 0, 240, 0, view.categories),
                 Page("Items", -itemsPlace, 152, trayHeight, view.items)} >>
                view.MovingPanel,
            ConfirmTemplate(view)};
}

} // namespace

void ConfirmButtonHandler::SetVisibility(bool visible) {
    slide.OverSeconds(0.3f)
        .EvaluatedBy(Tweening::Easings::CircOut())
        .Start(Rect().AnchoredPosition().y, visible ? 0 : -Rect().Height(),
               [this](float y) { Common::SetAnchoredYPosition(Rect(), y); });
}

Object& BigLibView::Create(Object& parent) {
    return Instantiate(BigLibTemplate, parent).GetObject();
}

std::optional<Common::ManagerTypes> BigLibView::DependencyTypes() const {
    return Common::DependsOn<GlobalBackButtonManager, InteractionLocker>();
}

void BigLibView::Initialize(const Common::ManagerBundle*) {
    Instance = this;
    canvas->SetEnabled(false);
    ConfirmButton->Clicked.Add(this, &BigLibView::OnConfirmButtonClicked);
    Screen::Current().Changed.Add(this, &BigLibView::FitScreen);
}

void BigLibView::TearDown() {
    // Closes while `Instance` is still set, so that listeners told about the closing can still
    // reach the picker.
    if (opening)
        CloseAtOnce();
    Instance = nullptr;
}

void BigLibView::FitScreen() {
    Vector2 screen = Screen::Current().size;
    float height = Common::PlatformUtil::ScreenHeight();
    // Compares the aspect ratios without dividing. If the reference height were 800, the limit
    // would be 1680 / 800 = 2.1. A screen of 2400 x 1000 is wider, so the width is fixed at 1680.
    // A screen of 2000 x 1000 is not, so the height is fixed at 800 and the canvas becomes 1600
    // wide. The canvas thus never exceeds `widestCanvas`.
    bool isWide = screen.x * height > widestCanvas * screen.y;
    canvas->SetReferenceSize({widestCanvas, height}, isWide ? 0 : 1);
    // Must follow the new reference size, because the columns depend on the resulting canvas
    // width.
    for (auto& page : {categories, items})
        FitColumns(*page->Content(), canvas->Rect().Width());
}

void BigLibView::Show(std::shared_ptr<const IBigLib> bigLibrary, Action onInitialAnimationDone, ItemAction onConfirm,
                      Action onStartingToClose, std::string currentSelection) {
    // Closes the picker if it is still open for a project that was just closed. It could not be opened again otherwise.
    Update();
    // A refused call has no effect on the picker, and none of the passed callbacks is called.
    if (opening || !InteractionLifespan::CurrentInteractionIsInterruptable())
        return;
    auto& shown = bigLibrary->Categories();
    // Keeps the library alive while it is shown. The caller's callback is wrapped so that it runs
    // before the `Opened` state is announced.
    opening.emplace(Opening{bigLibrary,
                            [this, done = std::move(onInitialAnimationDone)] {
                                Call(done);
                                Tell(BigLibraryState::Opened);
                            },
                            std::move(onConfirm), std::move(onStartingToClose), std::move(currentSelection)});
    opening->interaction = std::make_shared<BigLibLifespan>();
    // `Update` compares the current interaction with this one, and closes the picker as soon as
    // they differ.
    InteractionLifespan::SetInteraction(opening->interaction);
    opening->oneFinger = Pointers::Current().HoldOneFinger();
    opening->cancelBackCategoryAction =
        GlobalBackButtonManager::Instance->PushAction([this] { ChangeViewState(ViewState::Hidden); });

    canvas->SetEnabled(true);
    FitScreen();
    Tiles tiles;
    for (auto& category : shown) {
        auto& tile = Instantiate(BigLibItemTemplate, *categories->Content());
        tile.GetObject().Add<BigLibCategoryAnimationController>();
        tile.Initialize(*category, [this, category] {
            // Ignores further taps while a category is waiting for its pictures. Two routines
            // would otherwise fill the same page.
            if (!categoryOpening.IsRunning())
                categoryOpening = StartRoutine(OpenCategory(this, category));
        });
        tiles.emplace_back(tile);
    }
    categories->SetVerticalPosition(1);
    StartRoutine(ShowIcons(std::move(tiles)));
    // Puts the panel outside the canvas first, since `ChangeViewState` slides from wherever the
    // panel is.
    Common::SetAnchoredXPosition(MovingPanel->Rect(), widestCanvas);
    ChangeViewState(ViewState::Categories);
    Tell(BigLibraryState::Opening);
}

void BigLibView::Show(std::shared_ptr<const IBigLib> bigLibrary, Action onInitialAnimationDone, ItemIDAction onConfirm,
                      Action onStartingToClose, std::string currentSelection) {
    // The explicit type selects the other overload in the call below. The wrapper is never empty,
    // so a missing `onConfirm` has to be checked inside it.
    ItemAction confirm = [onConfirm = std::move(onConfirm)](const IBigLibItem& item) {
        if (onConfirm)
            onConfirm(item.ItemID());
    };
    Show(std::move(bigLibrary), std::move(onInitialAnimationDone), std::move(confirm), std::move(onStartingToClose),
         std::move(currentSelection));
}

void BigLibView::ShowBigLibrary(const std::string& pathToLibrary, Action onInitialAnimationDone, ItemIDAction onConfirm,
                                Action onStartingToClose, std::string currentSelection) {
    Show(IconLibrary::CreateCustomBigLibrary(UrlUtil::PlatformDependentPackagedAssetsPath().Combine(pathToLibrary)),
         std::move(onInitialAnimationDone), std::move(onConfirm), std::move(onStartingToClose),
         std::move(currentSelection));
}

void BigLibView::Tell(BigLibraryState state) {
    Guard("whoever watches the picker", [&] { OnBigLibraryChangedState(state); });
}

// Closes the picker when its interaction was ended by something else, such as the closing of the project.
void BigLibView::Update() {
    // Comparing addresses is reliable here: `opening` owns its interaction, so no other object can
    // have the same address meanwhile.
    if (opening && InteractionLifespan::CurrentInteraction() != opening->interaction.get())
        CloseAtOnce();
}

void BigLibView::CloseAtOnce() {
    // Has no effect if the picker is already sliding out. `OnTransitionComplete` then only cuts
    // that slide short.
    ChangeViewState(ViewState::Hidden);
    // Finishes closing without the animation, unless a listener has opened the picker again in the meantime.
    if (opening && viewState == ViewState::Hidden)
        OnTransitionComplete();
}

// Requires `opening` for any actual change. The new state is valid at once, while the panel still
// has to move; what depends on the end of the movement belongs in `OnTransitionComplete`.
void BigLibView::ChangeViewState(ViewState newState) {
    // Makes a repeated request harmless, such as a second press of the back button during the
    // slide.
    if (std::exchange(viewState, newState) == newState)
        return;
    InterruptPreview();
    canvasGroup->SetInteractable(false);
    // Ignores touches while the panel slides, until `OnTransitionComplete` ends this lock. The time limit of the lock
    // is longer than the slide, because the slide takes longer if frames are slow.
    InteractionLocker::Instance->LockInteraction(this, 2 * animationTime);
    auto& panel = MovingPanel->Rect();
    // Starts at the current position, so that a slide can be reversed halfway.
    slide.OverSeconds(animationTime)
        .Start(
            panel.AnchoredPosition().x, places[static_cast<int>(newState)],
            [&panel](float x) { Common::SetAnchoredXPosition(panel, x); }, [this] { OnTransitionComplete(); });

    auto shown = items->Content()->FindAllInChildren<BigLibItemView>();
    // The tray appears only if the open category contains the selected item. The selection can
    // belong to a different category.
    ConfirmButtonHandler->SetVisibility(newState == ViewState::Items &&
                                        std::ranges::any_of(shown, &BigLibItemView::IsSelected));
    // While the items are open, going back leads to the categories. Leaving them withdraws this
    // action, which uncovers the one from `Show` that closes the picker.
    if (newState == ViewState::Items)
        opening->cancelBackItemAction =
            GlobalBackButtonManager::Instance->PushAction([this] { ChangeViewState(ViewState::Categories); });
    else
        opening->cancelBackItemAction();
    if (newState != ViewState::Hidden)
        return;
    opening->cancelBackCategoryAction();
    // This routine ends by switching to the items, which would bring the closing picker back.
    StopRoutine(categoryOpening);
    // Taking the callback out first ensures that it runs at most once.
    Call(std::exchange(opening->onStartingToClose, nullptr));
    Tell(BigLibraryState::Closing);
}

void BigLibView::OnTransitionComplete() {
    // Needed when `CloseAtOnce` calls this before the slide has ended.
    slide.Stop();
    canvasGroup->SetInteractable(true);
    InteractionLocker::Instance->UnlockInteraction(this);
    if (viewState == ViewState::Hidden)
        return Close();
    if (viewState == ViewState::Items)
        return;
    // A category picture that loads late would otherwise announce an entry after the exit below.
    StopRoutine(categoryEntering);
    // The tiles are removed only now because they were visible until the slide ended.
    Clear(*items->Content());
    // Taken out before the listeners run, since one of them could close the picker and empty
    // `opening`. It is set only for the first arrival at the categories; later returns find it
    // null.
    auto initialAnimationDone = std::exchange(opening->onInitialAnimationDone, nullptr);
    Guard("whoever watches the picker", [this] { OnCategoryExit(); });
    Call(initialAnimationDone);
}

void BigLibView::Close() {
    // The routines hold references to the tiles, so they must stop before the tiles are destroyed.
    StopAllRoutines();
    Clear(*items->Content());
    Clear(*categories->Content());
    canvas->SetEnabled(false);
    auto interaction = opening->interaction;
    // Emptied before the listeners are told, so that one of them can open the picker again right
    // away. The local copy keeps the interaction for the comparison at the end.
    opening.reset();
    Guard("whoever watches the picker", [this] { OnCategoryExit(); });
    Tell(BigLibraryState::Closed);
    // Leaves the interaction alone if something else has replaced it, for example a picker that a
    // listener has just reopened.
    if (InteractionLifespan::CurrentInteraction() == interaction.get())
        InteractionLifespan::SetInteraction(nullptr);
}

// Shows only a few icons per frame, because drawing many takes long.
Routine BigLibView::ShowIcons(Tiles tiles) {
    constexpr int iconsPerFrame = 20;
    int count = 0;
    // Goes through the tiles in order, so one slow picture holds up those after it. Apart from
    // such waits, 45 tiles are spread over three frames, with pauses after the 20th and the 40th.
    for (auto& tile : tiles) {
        while (tile->IsLoadingIcon())
            co_await NextFrame();
        tile->ShowIcon();
        if (++count % iconsPerFrame == 0)
            co_await NextFrame();
    }
}

// Takes the category by value, because the routine outlives the click that started it. The
// categories page stays in view until all item pictures are ready, and only then does the panel
// slide.
Routine BigLibView::OpenCategory(BigLibView* self, Category category) {
    Clear(*self->items->Content());
    Tiles tiles;
    for (auto& item : category->Items()) {
        auto& tile = Instantiate(BigLibItemTemplate, *self->items->Content());
        tile.Initialize(*item, [self, &tile, item] { self->OnItemClicked(tile, item); });
        // Marks the caller's current selection, or the last tapped item if the user comes back to
        // its category.
        tile.SetSelection(item->ItemID() == self->opening->selectedItem);
        tiles.emplace_back(tile);
    }
    self->items->SetVerticalPosition(1);
    // Starts to load before the wait below, so that the category picture is often ready when the
    // items appear.
    auto icon = category->LoadIcon();
    Routine icons = ShowIcons(std::move(tiles));
    co_await icons;
    self->ChangeViewState(ViewState::Items);
    // Waits for the category picture in a separate routine, so that a slow one does not delay the
    // slide.
    self->categoryEntering = self->StartRoutine(EnterCategory(self, icon));
}

Routine BigLibView::EnterCategory(BigLibView* self, LoadOperationPtr icon) {
    while (icon && !icon->IsDone())
        co_await NextFrame();
    // Listeners get null if the category has no picture.
    self->OnCategoryEnter(icon ? icon->Result() : nullptr);
}

void BigLibView::OnItemClicked(BigLibItemView& view, const Item& item) {
    // Must come before the new selection is stored, because it stops the preview of the item in
    // `unconfirmedSelection`.
    InterruptPreview();
    opening->unconfirmedSelection = item;
    opening->selectedItem = item->ItemID();
    // Visits all tiles, so that the previous one loses its mark and its pulse.
    for (auto tile : items->Content()->FindAllInChildren<BigLibItemView>())
        tile->SetSelection(tile == &view);
    ConfirmButtonHandler->SetVisibility(true);
    if (!item->HasPreview())
        return;
    view.AnimationController->StartPreviewAnimation();
    // Serves only as a token for this preview; its value is never read. It has to exist before
    // `PreviewAction`, which might call back immediately.
    opening->preview = std::make_shared<bool>();
    // An interrupted preview can call this callback after the next preview has begun. Such a late call must not stop
    // the animation of the next preview.
    item->PreviewAction([animation = view.AnimationController, preview = std::weak_ptr(opening->preview)] {
        if (animation && !preview.expired())
            animation->StopPreviewAnimation();
    });
}

void BigLibView::InterruptPreview() {
    // Drops the token first, so that a callback made during the interruption already counts as
    // late. The item itself stays selected and can still be confirmed.
    opening->preview = nullptr;
    if (auto& item = opening->unconfirmedSelection)
        Guard("a preview", [&] { item->InterruptPreview(); });
}

void BigLibView::OnConfirmButtonClicked() {
    // Ignores taps while the button slides out, after the user has left the items.
    if (viewState != ViewState::Items)
        return;
    // Keeps the callback and the item alive until the callback returns.
    auto confirm = std::exchange(opening->onConfirmSelection, nullptr);
    auto item = opening->unconfirmedSelection;
    // There is no item if the tile was only marked through `currentSelection` and never tapped.
    // The picker then closes without calling `onConfirm`.
    if (confirm && item)
        Guard("whoever opened the picker", [&] { confirm(*item); });
    ChangeViewState(ViewState::Hidden);
}

} // namespace Programming
