/*
 * Tests the queue of notifications, the presenter that owns a view, and small helpers for layout,
 * overlays, text and screen areas. The notification tests use a factory that keeps a weak record
 * of each card it makes and a card whose hiding the test finishes by hand. That lets them look at
 * the queue while a card is still closing. The other tests build a few objects in a fresh world
 * and compare the resulting geometry or text.
 */
#include "engine/services/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Keyboard.h"
#include "foundation/ui/ScreenSpaceReporter.h"
#include "foundation/ui/TextExtensions.h"
#include "foundation/ui/TransformExtensions.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "foundation/ui/dialogs/StaticScreenSpaceOverlay.h"
#include "foundation/util/Approximately.h"
#include "foundation/util/View.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/Stage.h"

using namespace Common;

namespace {

// A card whose closing takes as long as the test wants. `Hide` only stores the real hiding in
// `hidden`, and the presenter hears of the end when the test calls it.
struct Card : BaseNotificationView {
    std::function<void()> hidden;

    void SetContent(const std::string& text) { GetObject().SetName(text); }
    // If `onComplete` is given, the card stays on the screen until the test calls `hidden`.
    void Hide(std::function<void()> onComplete) override {
        hidden = [this, onComplete] { BaseNotificationView::Hide(onComplete); };
        if (!onComplete)
            hidden();
    }
};
// The factory compares exact types, so it returns null for this one although it derives from
// `Card`.
struct UnknownCard : Card {};

struct CardFactory : INotificationViewFactory {
    // These references do not keep the cards alive. They turn false when a card is destroyed, and
    // the indexes stay in the order of creation.
    std::vector<Engine::Ref<Card>> made;

    BaseNotificationView* Create(std::type_index viewType) override {
        if (viewType != typeid(Card))
            return nullptr;
        auto& object = Engine::World::Current().Scene().AddChild("card");
        object.Add<Engine::Canvas>();
        made.emplace_back(object.Add<Card>());
        return made.back().Get();
    }
};

class NotificationTest : public Stage {
protected:
    std::shared_ptr<CardFactory> factory = std::make_shared<CardFactory>();
    NotificationPresenter presenter{factory};
    std::shared_ptr<std::string> data[4] = {std::make_shared<std::string>("a"), std::make_shared<std::string>("b"),
                                            std::make_shared<std::string>("c"), std::make_shared<std::string>("d")};

    Card& Made(std::size_t index) { return *factory->made.at(index); }
    // Joins the names of the cards whose canvas is enabled, in the order of creation. Destroyed
    // cards are skipped.
    std::string Shown() {
        std::string names;
        for (auto& card : factory->made)
            if (card && card->GetObject().Find<Engine::Canvas>()->IsEnabled())
                names += card->GetObject().Name();
        return names;
    }
};

TEST_F(NotificationTest, OneAtATimeInOrder) {
    // The second round asks for the same data again while it is still queued, so it adds nothing.
    // All three views are made at once, but only the first is visible.
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < 3; ++i)
            presenter.Show<Card>(data[i]);
    EXPECT_EQ(factory->made.size(), 3u);
    EXPECT_EQ(Shown(), "a");
    Made(0).RequestClosingNotification();
    EXPECT_EQ(Shown(), "a");
    Made(0).hidden();
    EXPECT_EQ(Shown(), "b");
    EXPECT_FALSE(factory->made[0]);
    // The first card is gone, so its data counts as new and gets a fourth view.
    presenter.Show<Card>(data[0]);
    EXPECT_EQ(factory->made.size(), 4u);
}

TEST_F(NotificationTest, ADoubleTapOnCloseSkipsNone) {
    for (int i = 0; i < 3; ++i)
        presenter.Show<Card>(data[i]);
    Made(0).RequestClosingNotification();
    // Keeps the pending hiding and clears the field. If the second request reached `Hide`, the
    // field would be filled again.
    auto hidden = Made(0).hidden;
    Made(0).hidden = nullptr;
    Made(0).RequestClosingNotification();
    EXPECT_FALSE(Made(0).hidden);
    hidden();
    EXPECT_EQ(Shown(), "b");
}

TEST_F(NotificationTest, AnImmediateOneLeavesTheQueueAlone) {
    presenter.Show<Card>(data[0]);
    presenter.Show<Card>(data[1]);
    // With false, the view appears at once beside the queue. The view for "b" was made before it,
    // so this one has index 2.
    presenter.Show<Card>(data[2], false);
    // The new base applies only to views shown later: 2000 gives 2001, while the earlier card
    // stays at 1001.
    presenter.SetBaseSortOrder(2000);
    presenter.Show<Card>(data[2], false);
    EXPECT_EQ(Shown(), "acc");
    EXPECT_EQ(Made(2).GetObject().Find<Engine::Canvas>()->SortingOrder(), 1001);
    EXPECT_EQ(Made(3).GetObject().Find<Engine::Canvas>()->SortingOrder(), 2001);
    Made(2).RequestClosingNotification();
    Made(2).hidden();
    EXPECT_EQ(Shown(), "ac");
}

TEST_F(NotificationTest, ViewsThatAreDestroyedDoNotHoldUpTheQueue) {
    for (int i = 0; i < 3; ++i)
        presenter.Show<Card>(data[i]);
    // Destroys the visible card and the next one in the queue. The following `Show` must skip both
    // and display "c", while "d" waits behind it.
    Made(0).GetObject().Destroy();
    Made(1).GetObject().Destroy();
    presenter.Show<Card>(data[3]);
    EXPECT_EQ(Shown(), "c");
}

TEST_F(NotificationTest, AViewThatCannotBeMadeIsAnError) {
    try {
        presenter.Show<UnknownCard>(data[0]);
        FAIL();
    } catch (const NotificationCenterException& error) {
        EXPECT_NE(std::string(error.what()).find("UnknownCard with NotificationData of type"), std::string::npos);
    }
    // The failed request must not leave anything in the queue that would block this one.
    presenter.Show<Card>(data[0]);
    EXPECT_EQ(Shown(), "a");
}

struct PanelFactory : IViewFactory<View<>> {
    View<>* Create() override { return &Engine::World::Current().Scene().AddChild("panel").Add<View<>>(); }
};

// Makes the base's constructors and its `View` usable from the test.
struct PanelPresenter : Presenter<View<>, int> {
    using Presenter::Presenter;
    using Presenter::View;
};

class ViewTest : public Stage {};

TEST_F(ViewTest, APresenterReplacesAndDestroysItsHiddenView) {
    Engine::Ref<View<>> first, second;
    {
        PanelPresenter presenter(std::make_shared<PanelFactory>(), std::make_shared<int>());
        first = presenter.View;
        EXPECT_FALSE(first->IsActive());
        bool shown = false;
        // A new view is inactive. `Show` activates it before it calls the callback, and both
        // happen within the call.
        first->Show([&] { shown = first->IsActive(); });
        EXPECT_TRUE(shown);
        // A new factory destroys the old view and makes a new hidden one. The end of the block
        // then destroys the presenter and, with it, the second view.
        presenter.SetViewFactory(std::make_shared<PanelFactory>());
        EXPECT_FALSE(first);
        second = presenter.View;
        EXPECT_FALSE(second->IsActive());
    }
    EXPECT_FALSE(second);
}

TEST_F(ViewTest, TransformExtensionsChangeOneEdge) {
    auto& rectangle = NewObject().Rect();
    auto reset = [&] {
        rectangle.SetOffsetMin({5, 0});
        rectangle.SetOffsetMax({-7, -3});
    };
    struct Case {
        void (*change)(Rectangle&, float);
        Engine::Vector2 min, max;
    };
    // Right and top offsets count inwards, so 9 is stored as -9 in the maximum. The other three
    // values must stay as `reset` left them.
    for (auto [change, min, max] : {Case{SetLeftOffset, {9, 0}, {-7, -3}}, Case{SetBottomOffset, {5, 9}, {-7, -3}},
                                    Case{SetRightOffset, {5, 0}, {-9, -3}}, Case{SetTopOffset, {5, 0}, {-7, -9}}}) {
        reset();
        change(rectangle, 9);
        EXPECT_EQ(rectangle.OffsetMin(), min);
        EXPECT_EQ(rectangle.OffsetMax(), max);
    }
}

TEST_F(ViewTest, OverlaysAreForDevelopersWithAKeyboard) {
    Engine::Keyboard keyboard(loop);
    auto& overlays = NewObject().Add<StaticScreenSpaceOverlay>();
    auto& monitor = NewObject();
    auto show = [&] { overlays.ShowOverlay(monitor, Engine::Key::L, {1, 0, 0, 0.5f}, {10, 20, 30, 40}); };
    show();
    EXPECT_EQ(overlays.GetObject().ChildCount(), 0u);
    // The flag is global, so it is switched back right after the one call that needs it.
    Engine::SetDebugBuild(true);
    show();
    Engine::SetDebugBuild(false);
    auto canvas = overlays.GetObject().FindInChildren<Engine::Canvas>();
    EXPECT_FALSE(canvas->IsEnabled());
    // Presses and releases L while the control key is held, with one frame for each change. The
    // overlay is switched on once and stays on after the release.
    for (bool down : {true, false}) {
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::LeftControl, true);
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::L, down);
        Frame();
    }
    EXPECT_TRUE(canvas->IsEnabled());
    // The area starts at {10, 20} and measures {30, 40}, so its far corner is {40, 60}.
    EXPECT_EQ(canvas->GetObject().Child(0).Rect().WorldArea().Max(), (Engine::Vector2{40, 60}));
    monitor.Destroy();
    Frame();
    EXPECT_EQ(overlays.GetObject().ChildCount(), 0u);
}

TEST_F(ViewTest, ALabelEndsInDotsWhereItDoesNotFit) {
    FixedWidthShaper shaper;
    auto& text = NewObject().Add<Engine::Text>("", Engine::TextStyle{.size = 20});
    struct Case {
        float width;
        const char *whole, *shown;
    };
    // Each character is 10 wide at this size. A width of 60 holds "Hel" and three dots, and 69
    // holds no more than that. The dots stay even where they do not fit. The cut must fall between
    // whole characters, also for letters of two bytes and for an emoji of four bytes.
    for (auto [width, whole, shown] :
         {Case{50, "Hello", "Hello"}, Case{60, "Hello you", "Hel..."}, Case{69, "Hello you", "Hel..."},
          Case{10, "Hello", "..."}, Case{50, "\u00e5\u00e4\u00f6\u00fc\u00e6\u00f8", "\u00e5\u00e4..."},
          Case{50, "a\U0001F600bcde", "a\U0001F600..."}, Case{0, "", ""}}) {
        text.Rect().SetSizeDelta({width, 30});
        SetTextAndTruncateWithDots(text, whole);
        EXPECT_EQ(text.GetText(), shown) << whole << " in " << width;
    }
}

// Near 1, a difference of 5e-7 passes and 5e-6 does not. Next to 0, even 1e-6 counts as different.
TEST(Approximately, ToleratesOnlyRounding) {
    EXPECT_TRUE(Approximately(1, 1 + 5e-7f));
    EXPECT_FALSE(Approximately(1, 1 + 5e-6f));
    EXPECT_TRUE(Approximately(0, 0));
    EXPECT_FALSE(Approximately({1, 2, 0}, {1, 2, 1e-6f}));
}

class ScreenAreaTest : public Stage {};

struct Picture : Engine::Graphic {
    void Build(Engine::Mesh&) override {}
};

struct Reporter : ScreenSpaceReporter {
    const Engine::Graphic& AreaImage() const override { return *GetObject().Find<Picture>(); }
};

TEST_F(ScreenAreaTest, CountsFromTheTopLeft) {
    Engine::Screen::Current().size = {1000, 600};
    auto& object = NewObject();
    object.Rect().SetPivot({0, 1});
    object.Rect().SetSize({40, 20});
    object.Rect().SetLocalScale(2);
    object.Rect().SetWorldPosition({100, 500});
    object.Add<Picture>();
    // The pivot is the top left corner. World positions count from the bottom, so y = 500 on a
    // screen 600 high is 100 from the top. The scale of 2 turns 40 by 20 into 80 by 40.
    EXPECT_EQ(object.Add<Reporter>().GetScreenSpaceRect(), (Engine::Area{100, 100, 80, 40}));
}

} // namespace
