/*
 * Checks how a presenter goes through Activate, Show, Hide and Deactivate, and what happens to its
 * view along the way. The fixture replaces the making of views with a lambda and writes the
 * presenter's events to one list, so the tests can compare exact orders. Show needs an Activate
 * before it. A view is reused across Hide and Show, and goes after Deactivate.
 */
#include "Fixture.h"

using namespace testing;

namespace {

struct Panel : Connection::ConnectionCenterPresenter {
    using View = FakeOverview::View;
    std::function<View*()> make;

    Panel() : ConnectionCenterPresenter(Connection::PresenterKind::DeviceOverviewPresenter) {}
    using ConnectionCenterPresenter::Hide;
    using ConnectionCenterPresenter::Show;
    Connection::IConnectionCenterView* MakeView() override { return make(); }
};

class Presenter : public Stage {
protected:
    std::vector<std::string> told;
    std::shared_ptr<Panel> panel = Engine::Make<Panel>();
    int made = 0;

    Presenter() {
        panel->make = [this] {
            ++made;
            return &NewObject().Add<Panel::View>();
        };
        panel->OnShowing.Add([this](auto&) { told.push_back("showing"); });
        panel->OnHiding.Add([this](auto&) { told.push_back("hiding"); });
        panel->OnDeactivated.Add([this] { told.push_back("deactivated"); });
    }
};

TEST_F(Presenter, MakesItsViewWhenItIsShownAndDestroysItAtTheEnd) {
    EXPECT_THROW(panel->Show(), std::logic_error);
    panel->Activate();
    EXPECT_FALSE(panel->IsShowing());
    EXPECT_EQ(made, 0);
    panel->Show([this] { told.push_back("shown"); });
    EXPECT_TRUE(panel->IsShowing());
    panel->Hide();
    panel->Show();
    EXPECT_EQ(made, 1);
    panel->Deactivate([this] { told.push_back("done"); });
    // A second Deactivate must add nothing to the list.
    panel->Deactivate();
    // The callback given to Show runs before OnShowing, while the one given to Deactivate runs
    // after OnDeactivated.
    EXPECT_THAT(told, ElementsAre("shown", "showing", "hiding", "showing", "hiding", "deactivated", "done"));
    Frame();
    EXPECT_EQ(world.Find<Panel::View>(), nullptr);
    panel->Activate();
    panel->Show();
    EXPECT_EQ(made, 2);
}

TEST_F(Presenter, APanelThatIsOpenedWhileTheLastOneGoesStays) {
    // Keeps the completion callbacks instead of calling them, so that the test decides when
    // showing and hiding end.
    struct SlowView : Panel::View {
        std::vector<std::function<void()>>& waiting;
        explicit SlowView(std::vector<std::function<void()>>& newWaiting) : waiting(newWaiting) {}
        void Show(std::function<void()> onComplete) override {
            ShowImmediate();
            waiting.push_back(std::move(onComplete));
        }
        void Hide(std::function<void()> onComplete) override { waiting.push_back(std::move(onComplete)); }
    };
    std::vector<std::function<void()>> waiting;
    panel->make = [&] { return &NewObject().Add<SlowView>(waiting); };
    // Leaves two rounds with their callbacks still pending before the third one opens.
    for (int i = 0; i < 2; ++i) {
        panel->Activate();
        panel->Show();
        panel->Deactivate();
    }
    panel->Activate();
    panel->Show();
    // The exchange takes the list out first, because a callback that pushes to waiting would
    // otherwise invalidate the loop.
    for (auto& complete : std::exchange(waiting, {}))
        complete();
    Frame();
    EXPECT_TRUE(panel->IsShowing());
    EXPECT_EQ(world.FindAll<SlowView>().size(), 1u);
    // Only the last Show is told; the callbacks of the two earlier ones come too late.
    EXPECT_THAT(told, ElementsAre("hiding", "deactivated", "hiding", "deactivated", "showing"));
}

TEST_F(Presenter, GoesOnWithoutAView) {
    for (auto make :
         {std::function<Panel::View*()>([] { return nullptr; }),
          std::function<Panel::View*()>([]() -> Panel::View* { throw std::runtime_error("No template"); })}) {
        panel->make = make;
        panel->Activate();
        bool goesOn = false;
        panel->Show([&] { goesOn = true; });
        EXPECT_TRUE(goesOn);
        panel->Deactivate();
    }
    EXPECT_THAT(told, ElementsAre("deactivated", "deactivated"));
    // Both rounds together leave one error.
    EXPECT_THAT(std::exchange(errors, {}), SizeIs(1));
}

} // namespace
