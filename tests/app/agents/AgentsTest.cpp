/*
 * Follows agents through their lives under a root: being announced, starting, passing events up,
 * answering the back key, closing and ending with their parent. Each test page writes what happens
 * to it into one story shared through the fixture, and the tests compare that text in order.
 * Closing can take time, so frames have to run before its effects appear. The last test mixes the
 * same calls at random.
 */
#include "app/agents/Root.h"

#include "engine/ui/Keyboard.h"
#include "engine/ui/PointerTrigger.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "tests/engine/RandomPlay.h"
#include "tests/engine/ui/TouchStage.h"

#include <gmock/gmock.h>

using namespace Kinetra;
using namespace Engine;

namespace {

struct Said : EventArgs {
    explicit Said(std::string newWhat) : what(std::move(newWhat)) {}
    std::string what;
};

struct PageView : Presentation {
    Ref<Object> content;
    // At 0 the page hides at once; otherwise completion waits this many seconds, and the page
    // counts as leaving meanwhile.
    float secondsToHide = 0;

    void Hide(std::function<void()> onComplete) override {
        if (secondsToHide == 0)
            return Presentation::Hide(std::move(onComplete));
        StartRoutine(Leave(this, secondsToHide, std::move(onComplete)));
    }
    // A coroutine keeps its parameters in its own frame, so the callback is still there after Hide
    // has returned.
    static Routine Leave(PageView* view, float seconds, std::function<void()> onComplete) {
        co_await Seconds(seconds);
        // The qualified call reaches the base class; a plain Hide would enter the override and
        // wait again.
        view->Presentation::Hide(onComplete);
    }
};
Node PageTemplate(PageView& view) {
    return {"Page", Canvas(), Surface(), Node{"Content", Stretched()} >> view.content};
}

struct PageOptions {
    std::string name = "page";
    float secondsToHide = 0;
    bool fails = false;
};

// Keeps only a reference to the story, which therefore has to outlive the page.
struct Page final : Control<PageView, PageOptions> {
    Page(PageOptions options, std::string& newStory) : options(std::move(options)), story(newStory) {}

    void Start() override {
        View().secondsToHide = options.secondsToHide;
        Note("starts");
        if (options.fails)
            throw std::runtime_error("no such page");
        // Comes after the possible throw, so a page that fails to start has not pushed an action.
        PushWayBack([this] { Close(Said("back from " + options.name)); });
    }
    // Events climb from child to parent unless stops is set. The notes come before onNotify, so
    // they are in the story even if that callback disposes the page.
    Climb OnNotify(const EventPtr& event) override {
        if (auto created = As<ControlCreatedEventArgs>(event))
            Note("hears of a child");
        if (auto said = As<Said>(event))
            Note("hears \"" + said->what + "\"");
        if (onNotify)
            onNotify();
        return stops ? Climb::Break : Climb::Continue;
    }
    void Disposing() override { Note("ends"); }

    Page* Add(PageOptions child) { return CreateChild<Page>(View().content, std::move(child)).Get(); }
    void Note(const std::string& what) { story += options.name + " " + what + "\n"; }
    using AnyControl::Close;
    using AnyControl::PopWayBack;
    using AnyControl::PushWayBack;
    using AnyControl::Tell;
    using Control::View;

    PageOptions options;
    std::string& story;
    std::function<void()> onNotify;
    bool stops = false;
};

class AgentsTest : public TouchStage {
protected:
    Keyboard keyboard{loop};
    std::string story;
    Root& root = NewObject("Root").Add<Root>();

    AgentsTest() {
        root.agents.Add<Page>(PageTemplate, [this](PageOptions& options) { return Page(options, story); });
    }
    Page& Open(PageOptions options) { return *root.Open<Page>(std::move(options)); }
    void Back() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Frame();
    }
    // Empties the story as it returns it, so each check sees only what is new. A bare call
    // discards what came before.
    std::string Story() { return std::exchange(story, {}); }
};

TEST_F(AgentsTest, AreAnnouncedBeforeTheyStartAndEndChildrenFirst) {
    Page& parent = Open({"parent"});
    Story();
    Page* child = parent.Add({"child"});
    EXPECT_EQ(Story(), "parent hears of a child\nchild starts\n");
    EXPECT_EQ(child->GetObject().Parent(), parent.View().content.Get());
    // Adding the grandchild writes lines of its own first, hence the check of the ending only. The
    // sender does not hear its own event.
    child->Add({"grandchild"})->Tell(Said("hello"));
    EXPECT_THAT(Story(), testing::EndsWith("child hears \"hello\"\nparent hears \"hello\"\n"));
    Ref<Page> kept = *child;
    parent.Dispose();
    // The second call must add nothing to the story.
    parent.Dispose();
    EXPECT_EQ(Story(), "parent ends\nchild ends\ngrandchild ends\n");
    EXPECT_FALSE(kept);
}

TEST_F(AgentsTest, OneThatCannotStartLeavesNothingBehind) {
    Page& parent = Open({"parent"});
    EXPECT_THROW(parent.Add({.name = "child", .fails = true}), std::runtime_error);
    EXPECT_EQ(parent.View().content->ChildCount(), 0u);
    struct Unknown : Control<PageView> {};
    EXPECT_THROW(root.Open<Unknown>(), std::out_of_range);
    // The parent hears of the child before the child starts, so it is already gone by then and Add
    // returns null.
    parent.onNotify = [&parent] { parent.Dispose(); };
    EXPECT_EQ(parent.Add({"too late"}), nullptr);
}

TEST_F(AgentsTest, TheWayBackRestsWhileAScreenLeaves) {
    Open({"first"});
    Open({"second", 0.5f});
    Back();
    Back(); // ignored, because the second page is still closing
    EXPECT_THAT(Story(), testing::Not(testing::HasSubstr("ends")));
    // Long enough for the half second that the second page takes to leave.
    Frames(30);
    EXPECT_THAT(Story(), testing::HasSubstr("second ends"));
    Back();
    EXPECT_EQ(Story(), "first ends\n");
    Back();
    EXPECT_EQ(Story(), "");
}

TEST_F(AgentsTest, AWayBackStaysUntilItsOwnerTakesItBack) {
    Page& page = Open({"page"});
    Story();
    // Lies on top of the closing action that the page pushed when it started, and is not used up
    // by a press.
    page.PushWayBack([&page] { page.Note("goes back"); });
    Back();
    Back();
    EXPECT_EQ(Story(), "page goes back\npage goes back\n");
    page.PopWayBack();
    // Quick presses in a row are ignored, because they were meant for the action that has just been removed.
    for (int i = 0; i < 3; ++i) {
        // The three presses span about 60 frames, yet a rest of 30 is enough below, so each
        // ignored press must start the wait anew.
        Frames(20);
        Back();
    }
    EXPECT_EQ(Story(), "");
    Frames(30);
    Back();
    EXPECT_EQ(Story(), "page ends\n");
}

TEST_F(AgentsTest, AWayBackIsTakenBackAlsoWhileTouchesAreLocked) {
    auto& locker = NewObject("Locker").Add<Common::InteractionLocker>();
    locker.Initialize(nullptr);
    Open({"below"});
    Page& page = Open({"page"});
    Story();
    locker.LockInteraction(this, 1);
    Back();
    // Removes the page's own closing action. The lock holds back the key but not this removal, so
    // the next press that counts closes the page below.
    page.PopWayBack();
    Frames(30);
    EXPECT_EQ(Story(), "");
    locker.UnlockInteraction(this);
    Back();
    EXPECT_EQ(Story(), "below ends\n");
    locker.TearDown();
}

TEST_F(AgentsTest, AChildTakesNoKeyWhileItsParentLeaves) {
    Page& parent = Open({"parent", 0.5f});
    parent.Add({"child"});
    // The child's closing action is the newest one, but it must rest during the half second in
    // which its parent leaves.
    parent.Close();
    Story();
    Back();
    EXPECT_EQ(Story(), "");
}

TEST_F(AgentsTest, WithoutInputNothingReactsAndNothingBehindIsTouched) {
    Page& behind = Open({"behind"});
    Page& page = Open({"page"});
    auto& button = NewSurface(*page.View().content, "Button", {10, 10, 50, 50});
    int clicks = 0;
    AddEvent<IPointerClick>(button.Get<Surface>(), &page, [&](Pointer&) { ++clicks; });
    // Adds 100 instead of 1, so the total tells which of the two was clicked.
    AddEvent<IPointerClick>(behind, &behind, [&](Pointer&) { clicks += 100; });
    Vector2 place{30, 30};
    Frame();
    Down(place);
    // Input goes off between press and release, so neither this click nor the whole tap after it
    // may count, or fall through to the page behind.
    page.View().DisableInput();
    Up(place);
    Tap(place);
    EXPECT_EQ(clicks, 0);
    page.View().EnableInput();
    Frame();
    Tap(place);
    EXPECT_EQ(clicks, 1);
}

// Opens and closes agents at random, even inside their own callbacks. No back action may remain for an agent that has
// ended, and no agent may outlive its parent.
TEST_F(AgentsTest, RandomPlay) {
    RandomPlay random(1);
    std::vector<std::pair<Ref<Page>, Ref<Page>>> pages; // each page and its parent
    // Drops the pages that have ended, whose references are empty by then, and picks one of the
    // rest, or null if none is left.
    auto any = [&]() -> Page* {
        std::erase_if(pages, [](auto& page) { return !page.first; });
        return pages.empty() ? nullptr : pages[random() % pages.size()].first.Get();
    };
    for (int step = 0; step < 4000; ++step) {
        // About one page in three closes slowly, and one in twenty throws when it starts.
        PageOptions options{std::to_string(step), random() % 3 ? 0.0f : 0.05f, random() % 20 == 0};
        Page* page = any();
        try {
            // Without a living page, only opening a new one is possible.
            switch (page ? random() % 8 : 0) {
            case 0:
                pages.emplace_back(root.Open<Page>(options), nullptr);
                break;
            case 1:
            case 2:
                // Null if the parent was disposed of when it heard of the child.
                if (Page* made = page->Add(options))
                    pages.emplace_back(*made, *page);
                break;
            case 3:
                page->onNotify = [page, how = random() % 3] {
                    page->onNotify = nullptr;
                    if (how == 0)
                        page->Dispose();
                    else if (how == 1)
                        page->Close(Said("enough"));
                    else
                        page->Add({"another"});
                };
                break;
            case 4:
                page->Tell(Said("something"));
                break;
            case 5:
                page->Close(Said("bye"));
                break;
            case 6:
                page->Dispose();
                break;
            case 7:
                Back();
                break;
            }
        } catch (const std::runtime_error&) {
        }
        // An empty parent reference is right only for pages directly below the root. Anywhere else
        // it means that the parent has ended and its child has not.
        for (auto& [child, parent] : pages)
            if (child && !parent && child->GetObject().Parent() != &root.GetObject())
                FAIL() << "an agent outlived its parent";
        // Frames run on only about one step in four, so that slow closings overlap with further
        // calls.
        if (random() % 4 == 0)
            Frame();
    }
    // The limit makes a page that cannot be closed fail the check below instead of looping for
    // ever.
    for (int i = 0; i < 5000 && any(); ++i)
        Back();
    EXPECT_EQ(any(), nullptr);
    Frames(3);
    // Also covers the pages added inside callbacks, which are not in the list.
    EXPECT_EQ(root.GetObject().ChildCount(), 0u);
    errors.clear();
}

} // namespace
