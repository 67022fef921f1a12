/*
 * Plays through the picker by touch and Escape key, from opening it to choosing a category and an
 * item and then confirming or going back. The library is a fake whose pictures can be slow,
 * missing or broken. Callbacks and events of the picker append words to one string, told, so a
 * single comparison checks both what was reported and in which order. Time moves only with frames,
 * which is why tests run a number of them after a tap to let animations finish. An interaction
 * keeps the picker open, and clearing it from outside closes the picker like the end of a project.
 */
#include "engine/ui/Keyboard.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/camera/CanvasGestures.h"
#include "qbe/canvas/controls/GlobalBackButton.h"
#include "qbe/files/pictures/FallbackGraphics.h"
#include "qbe/panels/ViewCustomizationManager.h"
#include "qbe/panels/picker/ShadowImage.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

#include <gmock/gmock.h>

#include <random>

using namespace Programming;
using namespace Engine;

namespace {

SpritePtr NewSprite(const std::string& name) {
    auto sprite = std::make_shared<Sprite>();
    sprite->name = name;
    return sprite;
}

// A load operation that a test controls. Until isDone is set it gives neither sprite nor error, so
// clearing the flag imitates a slow picture.
struct Picture final : ILoadOperation {
    bool isDone = true;
    SpritePtr sprite;
    std::string error;

    explicit Picture(const std::string& name) : sprite(NewSprite(name)) {}
    bool IsDone() const override { return isDone; }
    SpritePtr Result() const override { return isDone ? sprite : nullptr; }
    std::string ErrorText() const override { return isDone ? error : ""; }
};

// Records what the picker asks of it. Tests reach the fields through Library::At and change them
// before or during a run.
struct Item final : IBigLibItem {
    std::string id;
    std::shared_ptr<Picture> picture;
    bool hasPreview = false;
    std::vector<std::function<void()>> previews;
    int interruptions = 0;

    explicit Item(const std::string& newId) : id(newId), picture(std::make_shared<Picture>(id)) {}
    std::string ItemID() const override { return id; }
    // Covers the ways an icon can fail: a null picture gives a null operation, the error "broken"
    // throws, and other errors are left to the picture to report. The null test comes first
    // because the error is read through the pointer.
    LoadOperationPtr LoadIcon() const override {
        return picture && picture->error == "broken" ? throw std::runtime_error("broken") : picture;
    }
    bool HasPreview() const override { return hasPreview; }
    // Keeps each callback instead of calling it, so that a test can end previews late or after a
    // newer one has started.
    void PreviewAction(std::function<void()> onPreviewComplete) override {
        previews.push_back(std::move(onPreviewComplete));
    }
    void InterruptPreview() override { ++interruptions; }
};

struct Category final : IBigLibCategory {
    BigLibItems items;
    std::shared_ptr<Picture> picture;

    explicit Category(const std::string& name) : picture(std::make_shared<Picture>(name)) {
        for (int i = 0; i < 40; ++i)
            items.push_back(std::make_shared<Item>(name + std::to_string(i)));
    }
    const BigLibItems& Items() const override { return items; }
    LoadOperationPtr LoadIcon() const override { return picture; }
};

// Categories a, b and c, each with 40 items: a0, a1 ...
struct Library final : ITypedBigLib<int> {
    BigLibCategories categories{std::make_shared<Category>("a"), std::make_shared<Category>("b"),
                                std::make_shared<Category>("c")};

    const BigLibCategories& Categories() const override { return categories; }
    // Drops the letter of the category: "a3" gives 3.
    int ValueForItem(const IBigLibItem& item) const override { return std::stoi(item.ItemID().substr(1)); }
    Item& At(std::size_t category, std::size_t item) const {
        return static_cast<Item&>(*categories[category]->Items()[item]);
    }
};

// Sets up the picker with the managers it works with. Members are built in the order they are
// declared, so the managers object has to stand before the references to its components.
class PickerTest : public TouchStage {
protected:
    PackagedPictures pictures;
    Keyboard keys{loop};
    Object& managers = NewObject("Managers");
    Common::InteractionLocker& locker = managers.Add<Common::InteractionLocker>();
    Common::KeyboardInputManager& keyboard = managers.Add<Common::KeyboardInputManager>();
    EventSystemManager& events = managers.Add<EventSystemManager>();
    GlobalBackButtonManager& back = managers.Add<GlobalBackButtonManager>();
    BigLibView& picker = BigLibView::Create(managers).Get<BigLibView>();
    BigLibCategoryIndicatorManager& indicator = managers.Add<BigLibCategoryIndicatorManager>();
    std::shared_ptr<Library> library = std::make_shared<Library>();
    std::string told;

    void SetUp() override {
        Screen::Current().size = {1280, 800};
        // Setting the size alone tells nobody, so the change is announced by hand.
        Screen::Current().Changed();
        FallbackGraphics::UnknownSprite = NewSprite("unknown");
        // Offers the managers by type, so that those being initialized can look up the ones they
        // depend on.
        Common::ManagerBundle bundle({{typeid(Common::InteractionLocker), locker},
                                      {typeid(Common::KeyboardInputManager), keyboard},
                                      {typeid(BigLibView), picker}});
        for (Common::IManager* manager :
             std::initializer_list<Common::IManager*>{&locker, &keyboard, &events, &back, &picker, &indicator})
            manager->Initialize(&bundle);
        // Indexed by the numeric value of the state, so the order here must match the order of the
        // states.
        static constexpr const char* names[]{"Opening ", "Opened ", "Closing ", "Closed "};
        picker.OnBigLibraryChangedState.Add([this](auto state) { told += names[static_cast<int>(state)]; });
        picker.OnCategoryEnter.Add([this](auto& sprite) { told += "enter-" + (sprite ? sprite->name : "none") + " "; });
        picker.OnCategoryExit.Add([this] { told += "exit "; });
    }
    void TearDown() override {
        picker.TearDown();
        indicator.TearDown();
        InteractionLifespan::SetInteraction(nullptr);
        TouchStage::TearDown();
        FallbackGraphics::UnknownSprite = nullptr;
        Screen::Current() = {};
    }

    // Makes a callback that appends the given word. Only the pointer is kept, so the text must
    // outlive the picker's use of it, as a literal does.
    BigLibView::Action Hear(const char* what) {
        return [this, what] { told += what; };
    }
    void Open(const std::string& selection = "") {
        picker.Show(
            library, Hear("initial "), [this](const std::string& item) { told += "confirm-" + item + " "; },
            Hear("starting "), selection);
    }
    // Twenty frames are enough for the opening to finish. What was told on the way is dropped, so
    // a test starts with an empty record.
    void OpenAndWait(const std::string& selection = "") {
        Open(selection);
        Frames(20);
        told.clear();
    }
    // Returns the record and empties it, so that each check sees only what happened since the last
    // one.
    std::string Told() { return std::exchange(told, ""); }

    static constexpr Vector2 confirm{640, 50}, backButton{52, 750};
    // Centres of the tiles on a screen of 1280 by 800, where y grows upwards. Categories are 264
    // apart: index 1 is at x = 508.
    static Vector2 CategoryAt(int index) { return {244 + 264.0f * static_cast<float>(index), 662}; }
    // Items fill rows of six, 176 apart. Index 8 is column 2 of row 1, so x = 200 + 352 = 552 and
    // y = 706 - 176 = 530.
    static Vector2 ItemAt(int index) {
        return {200 + 176.0f * static_cast<float>(index % 6), 706 - 176.0f * static_cast<float>(index / 6)};
    }
    void TapAndWait(Vector2 place) {
        Tap(place);
        Frames(25);
    }
    // Press and release each get a frame of their own, so the picker sees a complete key press.
    // Escape acts as the back button.
    void PressKey() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        Frame();
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Frame();
    }
    std::vector<BigLibItemView*> Tiles() const { return picker.items->Content()->FindAllInChildren<BigLibItemView>(); }
    // Joins the names of all marked tiles, so two marks at once would show up as a longer string.
    // The sprite has the same name as the item.
    std::string Marked() const {
        std::string marked;
        for (auto tile : Tiles())
            if (tile->IsSelected())
                marked += tile->Icon->GetSprite()->name;
        return marked;
    }
    // The button waits below the screen edge and slides up when there is something to confirm, so
    // its height tells whether it is offered.
    bool AsksForConfirmation() const { return picker.ConfirmButtonHandler->Rect().AnchoredPosition().y > -1; }
    // Describes the state after closing: no interaction, no tiles, no visible helpers and touches
    // unrestricted. It holds only once the closing animation has ended.
    void ExpectAllLetGo() {
        EXPECT_FALSE(picker.canvas->IsEnabled());
        EXPECT_EQ(InteractionLifespan::CurrentInteraction(), nullptr);
        EXPECT_TRUE(pointers.IsOn());
        EXPECT_TRUE(pointers.IsMultiTouch());
        EXPECT_EQ(picker.categories->Content()->ChildCount() + Tiles().size(), 0);
        EXPECT_FALSE(managers.FindChild("GlobalBackButton")->IsActive());
        EXPECT_FALSE(managers.FindChild("BigLibCategoryIndicator")->IsActive());
    }
};

TEST_F(PickerTest, TellsOfEachStep) {
    Open();
    EXPECT_EQ(Told(), "Opening ");
    EXPECT_FALSE(pointers.IsMultiTouch());
    Frames(20);
    EXPECT_EQ(Told(), "exit initial Opened ");
    // The picker is already open, so a second request is ignored without any report.
    Open();
    EXPECT_EQ(Told(), "");
    TapAndWait(CategoryAt(1));
    EXPECT_EQ(Told(), "enter-b ");
    EXPECT_FALSE(AsksForConfirmation());
    EXPECT_TRUE(managers.FindChild("BigLibCategoryIndicator")->IsActive());
    TapAndWait(ItemAt(8));
    EXPECT_EQ(Marked(), "b8");
    // Tap runs no closing animation to its end, so the steps told at once can be checked apart
    // from those that follow it.
    Tap(confirm);
    EXPECT_EQ(Told(), "confirm-b8 starting Closing ");
    Frames(30);
    EXPECT_EQ(Told(), "exit Closed ");
    ExpectAllLetGo();

    // The typed form of Show hands over the value of the item instead of the item: a3 gives 3. Two
    // of its callbacks are left empty, which the picker must accept.
    int value = 0;
    picker.Show(
        std::shared_ptr<const ITypedBigLib<int>>(library), {}, [&](int chosen) { value = chosen; }, {}, "");
    Frames(20);
    TapAndWait(CategoryAt(0));
    TapAndWait(ItemAt(3));
    TapAndWait(confirm);
    EXPECT_EQ(value, 3);
}

TEST_F(PickerTest, WhatIsMarkedIsWhatTheCallerGets) {
    // Starts with b2 selected, then marks a5. The new mark replaces the old one across categories,
    // so b shows no mark and offers no confirmation, while a5 is still marked on return.
    OpenAndWait("b2");
    TapAndWait(CategoryAt(0));
    EXPECT_EQ(Marked(), "");
    TapAndWait(ItemAt(5));
    PressKey();
    Frames(20);
    TapAndWait(CategoryAt(1));
    EXPECT_EQ(Marked(), "");
    EXPECT_FALSE(AsksForConfirmation());
    PressKey();
    Frames(20);
    TapAndWait(CategoryAt(0));
    EXPECT_EQ(Marked(), "a5");
    EXPECT_TRUE(AsksForConfirmation());
    told.clear();
    TapAndWait(confirm);
    EXPECT_THAT(Told(), testing::StartsWith("confirm-a5 "));

    // If the user confirms the item that was selected before, the picker does not report it.
    OpenAndWait("b2");
    TapAndWait(CategoryAt(1));
    EXPECT_EQ(Marked(), "b2");
    EXPECT_TRUE(AsksForConfirmation());
    TapAndWait(confirm);
    EXPECT_EQ(Told(), "enter-b starting Closing exit Closed ");
}

TEST_F(PickerTest, EachBackPressLeadsOneStepBack) {
    OpenAndWait();
    TapAndWait(CategoryAt(0));
    TapAndWait(backButton);
    EXPECT_EQ(Told(), "enter-a exit ");
    EXPECT_EQ(Tiles().size(), 0);
    TapAndWait(backButton);
    EXPECT_EQ(Told(), "starting Closing exit Closed ");
    ExpectAllLetGo();

    // The back button must work even while the items of a category are still appearing.
    OpenAndWait();
    Tap(CategoryAt(0));
    Frames(8);
    auto button = managers.FindChild("GlobalBackButton")->FindInChildren<Button>();
    button->Submit();
    Frames(20);
    EXPECT_EQ(Told(), "enter-a exit ");
    // The panel that slides between categories and items must be back at its start, not stuck
    // halfway.
    EXPECT_EQ(picker.MovingPanel->Rect().AnchoredPosition().x, 0);
    TapAndWait(CategoryAt(2));
    EXPECT_EQ(Told(), "enter-c ");
}

TEST_F(PickerTest, ABackPressDropsACategoryThatIsStillLoading) {
    // One unfinished picture in category a holds up the whole category, so it is not entered.
    library->At(0, 20).picture->isDone = false;
    OpenAndWait();
    TapAndWait(CategoryAt(0));
    // A tap on another category while the first is loading is ignored.
    Tap(CategoryAt(1));
    EXPECT_EQ(Told(), "");
    // No category has been entered yet, so this one press closes the picker.
    PressKey();
    Frames(20);
    EXPECT_EQ(Told(), "starting Closing exit Closed ");
    // The late picture must not bring category a back. Only the category tapped after reopening is
    // reported.
    library->At(0, 20).picture->isDone = true;
    OpenAndWait();
    TapAndWait(CategoryAt(1));
    EXPECT_EQ(Told(), "enter-b ");
}

TEST_F(PickerTest, ClosesWithTheProject) {
    // Ends the interaction right after the request, in the middle of the opening and when the
    // picker is fully open. What was told before differs between these, so only the end of the
    // record is compared.
    for (int frames : {0, 3, 20}) {
        Open();
        Frames(frames);
        InteractionLifespan::SetInteraction(nullptr);
        // It must be possible to open the next picker in the same frame in which the last one was closed.
        Open();
        EXPECT_THAT(Told(), testing::EndsWith("starting Closing exit Closed Opening "));
        InteractionLifespan::SetInteraction(nullptr);
        Frames(20);
        EXPECT_EQ(Told(), "starting Closing exit Closed ");
        ExpectAllLetGo();
    }
    // Another interaction is in progress, so the picker must not open and must report nothing.
    InteractionLifespan::SetInteraction(std::make_shared<BlockDragInteraction>());
    Open();
    EXPECT_EQ(Told(), "");
}

TEST_F(PickerTest, MissingPicturesAreTheUnknownOne) {
    // Three ways to have no picture: an error with no sprite, no load operation at all and an
    // exception. Items 0 and 39 show that the tiles around them are not affected.
    library->At(0, 1).picture->error = "gone";
    library->At(0, 1).picture->sprite = nullptr;
    library->At(0, 2).picture = nullptr;
    library->At(0, 3).picture->error = "broken";
    OpenAndWait();
    TapAndWait(CategoryAt(0));
    for (auto [index, name] : {std::pair(0, "a0"), {1, "unknown"}, {2, "unknown"}, {3, "unknown"}, {39, "a39"}})
        EXPECT_EQ(Tiles()[index]->Icon->GetSprite()->name, name);
    // Only the exception is logged. The other two are replaced without an error.
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>{"std::runtime_error: broken"});
}

TEST_F(PickerTest, AnItemPulsesWhileItsPreviewPlays) {
    auto &first = library->At(0, 0), &second = library->At(0, 1);
    first.hasPreview = second.hasPreview = true;
    OpenAndWait();
    TapAndWait(CategoryAt(0));
    auto scale = [this](int index) { return Tiles()[index]->Rect().LocalScale().x; };
    Tap(ItemAt(0));
    Frames(17);
    EXPECT_NEAR(scale(0), 1.1, 0.01);
    // Taps the item again, which starts a second preview. The item must continue to pulse when the end of the first
    // preview is reported.
    Tap(ItemAt(0));
    first.previews.at(0)();
    Frames(60 * 3);
    // The start values lie outside the range of the scale, so the first sample replaces both. Over
    // 180 frames the scale must reach both ends of the pulse, 1 and 1.1.
    float least = 2, most = 0;
    for (int i = 0; i < 60 * 3; ++i, Frame())
        least = std::min(least, scale(0)), most = std::max(most, scale(0));
    EXPECT_NEAR(least, 1, 0.01);
    EXPECT_NEAR(most, 1.1, 0.01);
    // This callback belongs to the running preview, so now the pulse ends and the tile returns to
    // exactly 1.
    first.previews.at(1)();
    Frames(60);
    EXPECT_EQ(scale(0), 1);

    Tap(ItemAt(1));
    Frames(10);
    EXPECT_GT(scale(1), 1);
    // Choosing another item must stop the pulse at once and not let it fade out, so no frames are
    // run before the check.
    Tap(ItemAt(0));
    EXPECT_EQ(scale(1), 1);
    EXPECT_EQ(second.interruptions, 1);
    PressKey();
    EXPECT_EQ(first.interruptions, 3);
}

TEST_F(PickerTest, ADragOnATileScrolls) {
    OpenAndWait();
    TapAndWait(CategoryAt(0));
    Vector2 place = ItemAt(7);
    Down(place);
    // The first move turns the touch into a drag, the second carries the list along. The content
    // may lag behind the finger a little, hence 150 and not 200.
    Move(place + Vector2{0, 60});
    Move(place + Vector2{0, 200});
    EXPECT_GT(picker.items->Content()->Rect().AnchoredPosition().y, 150);
    Up(place + Vector2{0, 200});
    EXPECT_EQ(Marked(), "");

    PressKey();
    Frames(20);
    auto& tile = picker.categories->Content()->Child(1).Rect();
    Down(CategoryAt(1));
    // The tile shrinks only after a short delay, so that a touch that turns out to be a drag does
    // not make it flicker: still 1 after three frames, 0.95 after four more.
    Frames(3);
    EXPECT_EQ(tile.LocalScale().x, 1);
    Frames(4);
    EXPECT_EQ(tile.LocalScale().x, 0.95f);
    // Once the finger drags, the press is cancelled. The tile regains its size, and letting go
    // does not enter the category.
    Move(CategoryAt(1) - Vector2{0, 60});
    EXPECT_EQ(tile.LocalScale().x, 1);
    Up(CategoryAt(1) - Vector2{0, 60});
    Frames(20);
    EXPECT_EQ(Tiles().size(), 0);
}

TEST_F(PickerTest, FitsScreensOfAllShapes) {
    for (Vector2 size : {Vector2{1280, 800}, {2560, 1600}, {1024, 768}, {3440, 1000}, {800, 1280}}) {
        Screen::Current().size = size;
        Screen::Current().Changed();
        OpenAndWait();
        // Taps the category where it really is, since the fixed coordinates hold only for 1280 by
        // 800.
        TapAndWait(Tiles().empty() ? picker.categories->Content()->Child(0).Rect().WorldPosition().Flat() : Vector2());
        // With the items showing, even the right edge of the last category must be off the left
        // side, and the sixth tile, the last of its row, must fit within the width.
        auto &category = picker.categories->Content()->Child(2).Rect(), &item = Tiles()[5]->Rect();
        EXPECT_LT(category.WorldArea().Max().x, 0) << size.x;
        EXPECT_GT(item.WorldArea().x, 0) << size.x;
        EXPECT_LT(item.WorldArea().Max().x, size.x) << size.x;
        InteractionLifespan::SetInteraction(nullptr);
        Frame();
    }
}

TEST_F(PickerTest, TheAppsOwnIndicatorTakesItsPlace) {
    struct OwnIndicator final : Common::View<IBigLibCategoryIndicatorView> {
        std::string shown;
        void OnCategorySpriteChanged(const SpritePtr& sprite) override { shown = sprite ? sprite->name : "none"; }
    };
    OpenAndWait();
    TapAndWait(CategoryAt(0));
    auto& own = NewObject("own").Add<OwnIndicator>();
    // Setting the factory replaces the indicator at once. The built-in one is removed, and the new
    // one stays hidden until a category is entered.
    ViewCustomizationManager::SetBigLibCategoryIndicatorViewFactory([&] { return &own; });
    EXPECT_EQ(managers.FindChild("BigLibCategoryIndicator"), nullptr);
    EXPECT_FALSE(own.IsActive());
    PressKey();
    Frames(20);
    // A category without a sprite still shows the indicator, which is then told of a null sprite.
    static_cast<const Category&>(*library->categories[1]).picture->sprite = nullptr;
    TapAndWait(CategoryAt(1));
    EXPECT_TRUE(own.IsActive());
    EXPECT_EQ(own.shown, "none");
    // Going back after the indicator was torn down must still work. The fixture tears it down a
    // second time.
    indicator.TearDown();
    PressKey();
    Frames(20);
}

TEST_F(PickerTest, AShadowHangsFromItsBand) {
    auto& object = NewObject();
    // With the pivot at zero, the vertices are measured from the lower left corner of the 100 by
    // 50 area.
    object.Rect().SetPivot({});
    object.Rect().SetSizeDelta({100, 50});
    auto& shadow = object.Add<ShadowImage>();
    shadow.corners = {{{0, 40}, {30, 20}, {70, 20}, {100, 10}}};
    auto& mesh = *shadow.GetMesh();
    std::vector<Vector2> points;
    for (auto& vertex : mesh.vertices)
        points.push_back(vertex.position);
    // The band reaches from the highest corner, 40, up to the top edge, 50. Below it the shape
    // follows the corners and is cut at x = 30 and 70, with an extra point at (100, 20).
    EXPECT_EQ(
        points,
        std::vector<Vector2>(
            {{0, 40}, {0, 50}, {100, 50}, {100, 40}, {30, 40}, {30, 20}, {70, 40}, {70, 20}, {100, 20}, {100, 10}}));
    // Eight triangles: two for the band, one up to x = 30, two up to x = 70, then two down to
    // height 20 and one for the slope below.
    EXPECT_EQ(mesh.indices.size(), 3 * 8);
}

// Uses the picker at random, while projects close and callbacks throw or open the picker again. Once the picker is
// closed, it must have removed its items and must no longer restrict touches.
TEST_F(PickerTest, RandomPlayLeavesNothingBehind) {
    // The fixed seed lets a failing round be repeated with the same build.
    std::minstd_rand random(7);
    auto below = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    // Runs inside the picker's callbacks. In 4 of 40 cases it throws, ends the interaction, opens
    // the picker or does the last two in a row; otherwise it does nothing.
    auto meddle = [&] {
        switch (below(40)) {
        case 0:
            throw std::runtime_error("the caller fails");
        case 1:
            return InteractionLifespan::SetInteraction(nullptr);
        case 2:
            return Open();
        case 3:
            InteractionLifespan::SetInteraction(nullptr);
            return Open();
        }
    };
    picker.OnBigLibraryChangedState.Add([&](auto) { meddle(); });
    picker.OnCategoryEnter.Add([&](auto&) { meddle(); });
    picker.OnCategoryExit.Add(meddle);
    // The button is hidden at this point, so the search has to include inactive objects. Later
    // steps press it even while it is hidden.
    auto button = managers.FindChild("GlobalBackButton")->FindInChildren<Button>(Inactive::Include);
    int confirmed = 0;
    for (int round = 0; round < 50; ++round) {
        // Hides the coordinate of the same name, which is why the tap further down is written
        // PickerTest::confirm.
        auto confirm = [&](const IBigLibItem& item) {
            EXPECT_EQ(item.ItemID(), Marked());
            ++confirmed;
            meddle();
        };
        picker.Show(library, meddle, BigLibView::ItemAction(confirm), meddle, below(2) ? "a3" : "");
        for (int step = below(30); step > 0; --step) {
            auto& picture = *library->At(below(3), below(40)).picture;
            switch (below(12)) {
            default:
                Tap(Tiles().empty() ? CategoryAt(below(3)) : ItemAt(below(20)));
                break;
            case 2:
            case 3:
                Tap(PickerTest::confirm);
                break;
            case 4:
                if (below(2))
                    PressKey();
                else
                    Tap(backButton);
                break;
            case 5:
                button->Submit();
                break;
            case 6:
                // Leaves the picture unfinished in one of three cases, so that categories hang
                // while loading.
                picture.isDone = below(3) != 0;
                break;
            case 7:
                // Touches with a first or second finger and moves the first. Both are lifted at
                // the end, so no finger stays down for the next step.
                Down(ItemAt(below(20)), below(2));
                Move(ItemAt(below(20)), 0);
                Frames(below(20));
                Up(ItemAt(below(20)), 0);
                Up(ItemAt(below(20)), 1);
                break;
            case 8:
                if (below(3) == 0)
                    InteractionLifespan::SetInteraction(nullptr);
                break;
            }
            Frames(below(30));
        }
        // Most rounds start with the picker in whatever state the last one left. Only rounds 9, 19
        // and so on close it and check.
        if (round % 10 != 9)
            continue;
        // An unfinished picture could hold up a category, so all are finished before closing.
        for (int category = 0; category < 3; ++category)
            for (int item = 0; item < 40; ++item)
                library->At(category, item).picture->isDone = true;
        // The callbacks still meddle and may reopen the picker, so it can take more than the usual
        // two presses. The limit keeps a picker that never closes from looping forever.
        for (int presses = 0; picker.canvas->IsEnabled() && presses < 50; ++presses) {
            Frames(30);
            PressKey();
        }
        Frames(30);
        ExpectAllLetGo();
        if (HasFailure())
            FAIL() << "round " << round << ": " << told << testing::PrintToString(errors);
        told.clear();
    }
    // Makes sure that the random play really got as far as confirming an item.
    EXPECT_GT(confirmed, 0);
    // The errors thrown on purpose are expected here. Any other text means that the picker itself
    // failed.
    for (auto& error : std::exchange(errors, {}))
        EXPECT_THAT(error, testing::HasSubstr("the caller fails"));
}

} // namespace
