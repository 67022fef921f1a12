/*
 * Logs records and checks what two log views show of them: the runtime view, with its newest line
 * on top, and the in-app console, with its newest line at the bottom. Records go through the
 * shared LogManager to the view as an appender, and the view turns them into lines in a later
 * frame. So each fixture has a Lines method that runs a frame before it reads the texts. Levels,
 * appenders, storage and the debug setting are shared by the program, and the fixtures reset them
 * where a later test could be affected.
 */
#include "engine/core/Guard.h"
#include "engine/services/Storage.h"
#include "engine/ui/Keyboard.h"
#include "foundation/ui/logviews/InAppLogAppender.h"
#include "foundation/ui/logviews/RuntimeLogViewAppender.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Logger;
using Engine::Key;

namespace {

using Texts = std::vector<std::string>;

// Contains every picture, because a warning about a missing picture would make the test fail.
struct EveryPicture : Engine::IPackage {
    std::optional<std::string> Read(std::string_view path) const override {
        // The content suits the plain picture codec of the fixture. Files other than pictures are
        // reported as missing.
        return path.ends_with(".svg") ? std::optional<std::string>("1x1") : std::nullopt;
    }
    std::vector<std::string> List(std::string_view) const override { return {}; }
};

class LogViewTest : public TouchStage {
protected:
    PlainPictureCodec codec;
    FixedWidthShaper shaper;
    Engine::Keyboard keyboard{loop};
    ILog& log = LogManager::GetLogger("Tests.PaintManager");
    ILog& other = LogManager::GetLogger("Tests.Other");

    LogViewTest() {
        Engine::Storage::SetCurrent({std::make_shared<EveryPicture>(), {}, {}});
        // The lowest level lets every record through, so that what is missing from a view was held
        // back by the view itself.
        LogManager::SetRootLevel(LogLevel::VERBOSE);
    }
    ~LogViewTest() override {
        // The views use pictures from the storage, so they go first.
        LogManager::RemoveAllAppenders();
        Engine::Storage::SetCurrent({});
    }

    // Returns the texts of the visible lines from top to bottom.
    static Texts Shown(const Engine::ScrollView& list) {
        Texts texts;
        for (auto line : list.Content()->FindAllInChildren<LogMessageView>())
            texts.push_back(line->text->GetText());
        return texts;
    }
};

class RuntimeLogViewTest : public LogViewTest {
protected:
    // The base class has been built by now, so storage, codec and shaper are ready when the view
    // is made.
    RuntimeLogView& view = Use();

    RuntimeLogView& Use() {
        LogManager::SetRuntimeLogViewFactory([] { return std::make_shared<RuntimeLogViewAppender>(); });
        LogManager::UseRuntimeLogView();
        // UseRuntimeLogView must already have put the view into the world through the factory, for
        // it is looked up here without a check.
        return *world.Find<RuntimeLogView>();
    }
    ~RuntimeLogViewTest() override { LogManager::SetRuntimeLogViewFactory({}); }

    bool IsShown() const { return view.screen->IsActive(); }
    // Opens the view as well as reading it. A test that wants to know whether the view opened by
    // itself must ask IsShown first.
    Texts Lines() {
        view.SetRuntimeViewActive(true);
        Frame();
        return Shown(*view.scrollRect);
    }
    void Press(Key key) {
        Engine::DeviceInput::Current().KeyChanged(Key::LeftControl, true);
        Engine::DeviceInput::Current().KeyChanged(key, true);
        Frame();
        // Losing the focus lets go of both keys at once. Without this the next call would find
        // them still down and would not count as a new press.
        Engine::DeviceInput::Current().FocusLost();
        Frame();
    }
};

TEST_F(RuntimeLogViewTest, TheNewestLineIsOnTopAndTheOldestIsUsedAgain) {
    for (int i = 0; i < 200; ++i)
        log.Info("record ", i);
    // No lines are made while the view is hidden; the records just wait.
    EXPECT_TRUE(world.FindAll<LogMessageView>(Engine::Inactive::Include).empty());
    auto lines = Lines();
    ASSERT_EQ(lines.size(), 200u);
    EXPECT_EQ(lines.front(), "record 199");
    // The view holds 200 lines. The last child shows record 0, and the next record must take over
    // this very object and move it to the top.
    auto& oldest = view.scrollRect->Content()->Child(199);
    log.Info("one more");
    lines = Lines();
    EXPECT_EQ(lines.size(), 200u);
    EXPECT_EQ(lines.front(), "one more");
    EXPECT_EQ(lines.back(), "record 1");
    EXPECT_EQ(&view.scrollRect->Content()->Child(0), &oldest);
}

TEST_F(RuntimeLogViewTest, ALineTellsTimeAndClass) {
    // This is 9:05:03 and 42 milliseconds after midnight, written with four decimals as 03.0420.
    clock.SetUtc(Engine::UtcTime(std::chrono::milliseconds(((9 * 60 + 5) * 60 + 3) * 1000 + 42)));
    log.Warn("wet");
    // The line object exists only after the view has been shown for a frame.
    Lines();
    auto line = view.GetObject().FindInChildren<LogMessageView>();
    EXPECT_EQ(line->heading->GetText(), "[09:05:03.0420][Tests.PaintManager]");
    view.sourceToggle->Submit();
    EXPECT_EQ(Lines(), Texts{"wet\nTests.PaintManager"});
}

TEST_F(RuntimeLogViewTest, ShowsWhatItsFiltersLetThrough) {
    log.Info("blue");
    log.Error("red");
    other.Error("Red again");
    EXPECT_EQ(Lines(), (Texts{"Red again", "red", "blue"}));
    // Both filters ignore case and look for a part of the text: "manager" finds
    // Tests.PaintManager, and "RED" finds both errors.
    view.contextInputField->SetText("manager");
    EXPECT_EQ(Lines(), (Texts{"red", "blue"}));
    view.contextInputField->SetText("");
    view.contentInputField->SetText("RED");
    EXPECT_EQ(Lines(), (Texts{"Red again", "red"}));
}

TEST_F(RuntimeLogViewTest, ItsLevelIsWhatIsLoggedAtAll) {
    auto chosen = [&] {
        std::string names;
        for (auto& level : view.levels)
            if (level->IsOn())
                names += level->GetObject().Name();
        return names;
    };
    log.Info("blue");
    log.Error("red");
    Lines();
    // The second tap meets the level that is already chosen and must not switch it off, as one
    // level has to remain.
    for (int tap = 0; tap < 2; ++tap) {
        view.levels[static_cast<std::size_t>(LogLevel::ERROR)]->Submit();
        EXPECT_EQ(LogManager::RootLevel(), LogLevel::ERROR);
        EXPECT_EQ(chosen(), "ERROR");
        EXPECT_EQ(Lines(), Texts{"red"});
    }
    // The level can also change from outside, and the toggles follow. The blue record was only
    // hidden by the higher level and comes back.
    LogManager::SetRootLevel(LogLevel::DEBUG);
    EXPECT_EQ(chosen(), "DEBUG");
    EXPECT_EQ(Lines(), (Texts{"red", "blue"}));
}

TEST_F(RuntimeLogViewTest, IsCalledUpByKeysTapsAndFatalRecords) {
    Frame();
    EXPECT_FALSE(IsShown());
    Press(Key::L);
    EXPECT_TRUE(IsShown());
    Press(Key::L);
    EXPECT_FALSE(IsShown());

    // Four taps are not enough; the fifth opens the view.
    for (int i = 0; i < 4; ++i)
        Tap({50, 50});
    EXPECT_FALSE(IsShown());
    Tap({50, 50});
    EXPECT_TRUE(IsShown());
    view.closeRuntimeViewButton->Submit();
    EXPECT_FALSE(IsShown());

    log.Error("not yet");
    Frame();
    EXPECT_FALSE(IsShown());
    log.Fatal("now");
    Frame();
    EXPECT_TRUE(IsShown());
    // A fatal record tells its class even though the source toggle is off.
    EXPECT_EQ(Lines(), (Texts{"now\nTests.PaintManager", "not yet"}));
}

TEST_F(RuntimeLogViewTest, WhatItsOwnDrawingLogsComesInTheNextFrame) {
    log.Info("first");
    view.SetRuntimeViewActive(true);
    auto drawing = loop.Draw.Connect([&] { log.Info("drawn"); });
    Frame();
    // Without this the next frame would log a further record. Shown is used below because Lines
    // would run another frame.
    drawing.End();
    EXPECT_EQ(Shown(*view.scrollRect), Texts{"first"});
    EXPECT_EQ(Lines(), (Texts{"drawn", "first"}));
}

TEST_F(RuntimeLogViewTest, FadesInFromNothing) {
    Frames(2);
    view.SetRuntimeViewActive(true);
    EXPECT_EQ(view.screen->Find<Engine::Group>()->Alpha(), 0);
    Frames(60);
    EXPECT_EQ(view.screen->Find<Engine::Group>()->Alpha(), 1);
}

TEST_F(RuntimeLogViewTest, NewLinesWaitWhileOlderOnesAreRead) {
    // Enough lines are needed for the list to scroll, since a position halfway down is what marks
    // someone as reading.
    for (int i = 0; i < 100; ++i)
        log.Info("old");
    Lines();
    view.scrollRect->SetVerticalPosition(0.5f);
    log.Info("new");
    EXPECT_EQ(Lines().front(), "old");
    // Position 1 is the top, where new lines are let in again. A fatal record does not wait for
    // that.
    view.scrollRect->SetVerticalPosition(1);
    EXPECT_EQ(Lines().front(), "new");

    view.scrollRect->SetVerticalPosition(0.5f);
    log.Fatal("now");
    EXPECT_EQ(Lines().front(), "now\nTests.PaintManager");
}

TEST_F(RuntimeLogViewTest, GoesWithItsAppender) {
    // The view is destroyed together with its appender, at once and not in the next frame, so the
    // member view must not be used after the call.
    Engine::Ref<RuntimeLogView> shown = view;
    LogManager::RemoveAllAppenders();
    EXPECT_FALSE(shown);
    Frame();
}

class InAppLogTest : public LogViewTest {
protected:
    // Without a debug build the console removes itself as soon as it is made.
    InAppLogTest() { Engine::SetDebugBuild(true); }
    ~InAppLogTest() override { Engine::SetDebugBuild(false); }

    InAppLogAppender& Open() { return Engine::Instantiate(InAppLogTemplate, world.Scene()); }
    Texts Lines(InAppLogAppender& console) {
        Frame();
        return Shown(*console.list);
    }
};

TEST_F(InAppLogTest, ShowsWarningsAndOnRequestMore) {
    auto& console = Open();
    log.Info("blue");
    log.Warn("wet");
    log.Warn("wet");
    // Info is below what the console shows at first, and two equal warnings are folded into one
    // line.
    EXPECT_EQ(Lines(console), Texts{"wet"});
    console.collapse->Submit();
    EXPECT_EQ(Lines(console), (Texts{"wet", "wet"}));
    console.clear->Submit();
    console.enableDebug->Submit();
    log.Verbose("white");
    log.Debug("gray");
    // Clearing has removed the warnings. The request for more reaches down to debug but not to
    // verbose.
    EXPECT_EQ(Lines(console), Texts{"gray"});
}

TEST_F(InAppLogTest, DropsTheOldestTenAtOnce) {
    auto& console = Open();
    for (int i = 0; i < 100; ++i)
        log.Warn("record ", i);
    EXPECT_EQ(Lines(console).size(), 100u);
    log.Warn("one more");
    auto lines = Lines(console);
    // The console holds 100 lines. One more drops the oldest ten, records 0 to 9, which leaves 90
    // and the new one. The list stays scrolled to its lower end, position 0.
    EXPECT_EQ(lines.size(), 91u);
    EXPECT_EQ(lines.front(), "record 10");
    EXPECT_EQ(lines.back(), "one more");
    EXPECT_NEAR(console.list->VerticalPosition(), 0, 1e-4);
}

TEST_F(InAppLogTest, UnfoldsOnceByItself) {
    auto& console = Open();
    // The first warning opens the folded console; the second leaves it folded, so that someone who
    // has closed it is not disturbed again.
    for (bool unfolds : {true, false}) {
        console.showLog->SetOn(false);
        Frame();
        EXPECT_FALSE(console.body->IsActive());
        log.Warn("wet");
        Frame();
        EXPECT_EQ(console.body->IsActive(), unfolds);
    }
    EXPECT_EQ(console.list->Content()->ChildCount(), 1u);
    console.collapse->SetOn(false);
    console.showLog->SetOn(true);
    // The second warning was kept although the console was folded, and both appear once equal
    // lines are no longer joined.
    EXPECT_EQ(Lines(console).size(), 2u);
}

TEST_F(InAppLogTest, FollowsTheFingerButStaysOnTheScreen) {
    auto& console = Open();
    console.showLog->SetOn(false);
    Frame();
    auto& window = console.window->Rect();
    auto corner = window.WorldArea().Min();
    auto grip = corner + Vector2{30, 30};
    Down(grip);
    Move(grip - Vector2{100, 200});
    EXPECT_EQ(window.WorldArea().Min(), (corner - Vector2{100, 200}));
    // The finger holds the window 30 from its corner, so following it would put the corner at -30,
    // -30. The window stops at the edge instead.
    Move({0, 0});
    EXPECT_EQ(window.WorldArea().Min(), (Vector2{0, 0}));
    Up({0, 0});
}

TEST_F(InAppLogTest, IsNotThereForUsers) {
    Engine::SetDebugBuild(false);
    // The result is taken as a Ref, since the console is already gone when Open returns and a
    // plain reference to it could not be asked.
    Engine::Ref<InAppLogAppender> console = Open();
    EXPECT_FALSE(console);
    Frame();
}

} // namespace
