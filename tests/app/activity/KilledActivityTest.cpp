/*
 * Runs the test binary a second time as a child process, lets it play with an activity in a
 * directory that both processes use, and kills it with SIGKILL. One test body serves both
 * processes: an environment variable that holds the activity's path selects the role of the child.
 * Before each random step, the child adds a line to a journal with the program on disk, the
 * program on screen and the widgets on screen. After the kill, the parent compares the files with
 * the last whole line, then opens the activity itself and compares the screen with the files. Each
 * round goes on from what the round before left on disk.
 */
#include "ActivityScreenTest.h"
#include "qbe/execution/EventMediator.h"
#include "tests/engine/RandomPlay.h"

#include <fstream>
#include <random>
#include <sstream>

#include <sys/wait.h>
#include <unistd.h>

using namespace Kinetra;
using namespace Programming;

namespace {

// A child process edits the program and the control pad of an activity, and plays with them, until it is killed at a
// random moment. Saved work must not be lost.
class KilledActivity : public ControlPadTest {
protected:
    RandomPlay random{std::random_device()(), 5};

    struct State {
        std::string program, ownBlocks, pad;
    };
    static std::string Describe(const PProject& project) {
        std::string text;
        for (auto& block : project.compositeBlockDefinitions)
            text += block->typeName + ": " + CanvasText::Write(block->canvas) + "; ";
        return text;
    }
    // Takes a copy, so sorting leaves the caller's list alone. The sort by Guid makes the text
    // independent of the order in which the file or the screen lists the widgets. Each widget
    // becomes one line with rounded coordinates, so a position of (12.4, 7.6) reads "12 8" after
    // the Guid. The test splits the text at these line ends.
    static std::string Describe(std::vector<WidgetItem> widgets) {
        std::ranges::sort(widgets, {}, [](auto& item) { return ToText(item.Guid); });
        std::string text;
        for (auto& item : widgets)
            text += ToText(item.Guid) + " " + std::to_string(std::lround(item.Position.x)) + " " +
                    std::to_string(std::lround(item.Position.y)) + "\n";
        return text;
    }
    State OnDisk() const {
        auto directory = activity->GetActivityDirectory();
        auto project = PersistenceManager::LoadProject(directory, {.FailOnValidationError = true});
        return {CanvasText::Write(project.program->mainCanvas), Describe(project),
                Describe(WidgetMapReader::Read(*directory))};
    }
    State OnScreen() {
        std::vector<WidgetItem> items;
        for (auto& widget : Widgets())
            items.push_back(widget->Definition->Item());
        auto& open = *bridge->CanvasHandling().CurrentProject();
        open.CurrentCanvas()->SaveCanvas(); // updates the record in memory, but writes no file
        return {CanvasText::Write(open.Project().program->mainCanvas), Describe(open.Project()), Describe(items)};
    }

    // Has no end of its own: the kill ends it, or a failed assertion, which returns from this
    // method. In that case the child exits normally and the parent reports that it ended before it
    // was killed.
    void PlayForEver(const std::string& journal) {
        OpenScreen();
        for (std::ofstream told(journal);;) {
            auto saved = OnDisk(), shown = OnScreen();
            // `std::endl` flushes the line to the file before the step begins. Text that was still
            // in the buffer of the stream would be lost with the process, and the parent would
            // compare with a state that is too old.
            told << nlohmann::json{saved.program, shown.program, shown.pad}.dump() << std::endl;
            Step();
            ASSERT_THAT(errors, testing::IsEmpty());
        }
    }
    void Step() {
        if (root.GetObject().FindInChildren<ShelfPresentation>()) { // a tap on a widget has opened its editor
            root.wayBack.PopAndInvoke();
            return Frames(60);
        }
        auto isShown = [](auto& button) { return button->GetObject().IsActive(); };
        auto widgets = Widgets();
        auto isInBlock = [this] { return !bridge->CanvasHandling().CurrentProject()->IsEditingMainCanvas(); };
        if (isInBlock() && random() % 4 == 0) {
            root.wayBack.PopAndInvoke();
            pictures.GoOn();
            Until([&] { return !isInBlock(); });
            return Frames(30); // the back button ignores taps for half a second
        }
        switch (random() % 8) {
        case 0:
            world.NotifyPause(true);
            return world.NotifyPause(false);
        case 1:
            world.NotifyFocus(false);
            return world.NotifyFocus(true);
        case 2:
            if (isInBlock())
                return;
            LeaveScreen();
            return OpenScreen();
        case 3:
            if (isInBlock())
                return;
            if (isShown(view->playCanvasButton))
                return Press(view->playCanvasButton);
            if (isShown(view->codeCanvasButton))
                return Press(view->codeCanvasButton);
            return Press(view->endEditingButton);
        // Stands for the draws 4 to 7, so half of the steps come here. What they do depends on
        // which button is shown: edit the pad, begin to edit it, stop the program, or work on the
        // code.
        default:
            if (isShown(view->endEditingButton) && widgets.size() < 6)
                return Choose({WidgetId::Button, WidgetId::Slider});
            // Reached only with six widgets or more, so the division by `widgets.size()` is never
            // by zero.
            if (isShown(view->endEditingButton))
                return Move(MiddleOf(*widgets[random() % widgets.size()]), {640, random() % 3 ? 400.0f : 40.0f});
            if (isShown(view->editButton))
                return Press(view->editButton);
            if (isShown(view->stopButton))
                return Press(view->stopButton);
            // The limit of 12 blocks keeps the program small: above it, a step at this point
            // always starts the program and adds no block.
            if (random() % 3 == 0 || SnapBlockManager::Instance->GetAllSnapBlocks().size() > 12)
                return Press(view->startButton);
            if (random() % 3 == 0 && !isInBlock()) {
                auto own = bridge->ProjectHandler.ActiveProjectHandle()->LocalCompositeBlockNames();
                BlockHandling::OpenCompositeBlock(
                    own.size() < 2 ? bridge->ProjectHandler.ActiveProjectHandle()->CreateNewLocalCompositeBlock().get()
                                   : BlockDefinitionManager::Instance->GetBlockDefinition(own[0]).get());
                pictures.GoOn();
                return Until(isInBlock);
            }
            DragIn(random() % 2 ? "WaitForTime" : "StartOnTrue", {float(random() % 8) - 4, float(random() % 4)});
        }
    }
};

TEST_F(KilledActivity, OpensAsItWasSavedLastOrTheTimeBefore) {
    constexpr const char *playedVariable = "KINETRA_PLAYED", *journalVariable = "KINETRA_JOURNAL";
    // Only the child finds this variable. It swaps the fixture's activity for one on the parent's
    // directory before any screen opens.
    if (auto played = std::getenv(playedVariable)) {
        auto directory = std::make_shared<ActivityDirectory>(played, activity->GetID());
        directory->SetSaveStrategy(SaveStrategy::NormalSave);
        activity = std::make_shared<Activity>(directory);
        return PlayForEver(std::getenv(journalVariable));
    }
    auto journal = (folder / "journal").string(), played = activity->GetActivityDirectory()->Path().string();
    for (int round = 0; round < random.Steps && !HasFailure(); ++round) {
        // The new file is the sign that the child has opened the screen and begun to play. A
        // journal left from the round before would end the wait below at once.
        std::filesystem::remove(journal);
        auto player = fork();
        if (player == 0) {
            setenv(playedVariable, played.c_str(), 1);
            setenv(journalVariable, journal.c_str(), 1);
            // A killed process cannot remove its temporary folder. So the child creates it in the folder of this test.
            setenv("TMPDIR", folder.c_str(), 1);
            unsetenv("SEED");
            execl("/proc/self/exe", "player", "--gtest_filter=KilledActivity.*", "--gtest_brief=1", nullptr);
            // Reached only if `execl` fails. `_exit` ends the forked copy without running the rest
            // of the test in it.
            _exit(1);
        }
        int end = 0;
        while (!std::filesystem::exists(journal) && waitpid(player, &end, WNOHANG) == 0)
            usleep(1000);
        usleep(useconds_t(random() % 1'000'000));
        kill(player, SIGKILL);
        waitpid(player, &end, 0);
        ASSERT_TRUE(WIFSIGNALED(end) && WTERMSIG(end) == SIGKILL) << "The process ended before it was killed.";

        std::ifstream lines(journal);
        nlohmann::json told;
        // The kill can cut the last line in the middle. Parsing without exceptions then gives a
        // value that is no array, and `told` keeps the line before it.
        for (std::string line; std::getline(lines, line);)
            if (auto read = nlohmann::json::parse(line, nullptr, false); read.is_array())
                told = read;
        auto saved = OnDisk();
        if (!told.empty()) {
            EXPECT_THAT(saved.program, testing::AnyOf(told[0], told[1]));
            // After its last line in the journal, the killed process can have changed only one widget. So at most one
            // widget may differ from this line or be missing.
            int changed = 0;
            std::istringstream widgets(told[2].get<std::string>());
            // Looks for the whole line, so a widget that has moved counts as changed just like one
            // that is gone. A widget that was added is not counted.
            for (std::string widget; std::getline(widgets, widget);)
                changed += saved.pad.find(widget) == std::string::npos;
            EXPECT_LE(changed, 1) << told[2] << " became " << saved.pad;
        }
        OpenScreen();
        auto shown = OnScreen();
        EXPECT_EQ(shown.program, saved.program);
        EXPECT_EQ(shown.ownBlocks, saved.ownBlocks);
        EXPECT_EQ(shown.pad, saved.pad);
        LeaveScreen();
    }
}

} // namespace
