#include "app/activity/ActivityScreen.h"

#include "app/agents/Root.h"
#include "app/dialogs/NotificationViews.h"
#include "tests/qbe/bridge/BridgeTest.h"

using namespace Kinetra;
using namespace Programming;

namespace {

struct TestRoot final : Root {
    std::vector<std::string> events;
    void Notify(const EventPtr& event) override {
        if (auto tracked = As<EventTrackingEventArgs>(event))
            events.push_back(tracked->Name);
        else if (As<ActivityExitEventArgs>(event))
            events.push_back("exit");
        else if (!As<TouchInputEvents::TouchInputEvent>(event) && !As<TrackingEventArgs>(event))
            Root::Notify(event);
    }
};

class ActivityScreenTest : public BridgeTest {
protected:
    TestRoot& root = NewObject("Root").Add<TestRoot>();
    Common::NotificationPresenter notifications{std::make_shared<KinetraNotificationViewFactory>(root.wayBack)};
    std::shared_ptr<Activity> activity;
    ActivityPresentation* view = nullptr;

    ActivityScreenTest() {
        AddActivityScreen(root.agents, *bridge, notifications);
        auto directory =
            std::make_shared<ActivityDirectory>(folder / "data" / "Activities" / "one", Common::Guid::New());
        directory->SetSaveStrategy(SaveStrategy::NormalSave);
        PProject program;
        program.metaData = std::make_shared<PMetaData>();
        program.program = std::make_shared<PProgram>();
        program.ProjectLocation = directory;
        PersistenceManager::SaveProjectToDisk(program);
        directory->SaveActivityMetaData({});
        activity = std::make_shared<Activity>(directory);
    }
    void OpenScreen() {
        root.Open<ActivityControl>({}, {activity, {}});
        Frames(15);
        view = root.GetObject().FindInChildren<ActivityPresentation>();
    }
    void Press(Engine::Ref<Engine::Button>& button) {
        ASSERT_TRUE(button->GetObject().IsActive());
        button->Submit();
        Frame();
    }
    std::string Buttons() const {
        std::string shown;
        for (auto [button, name] : {std::pair(&view->startButton, "start "),
                                    {&view->stopButton, "stop "},
                                    {&view->restartButton, "restart "},
                                    {&view->playCanvasButton, "to pad "},
                                    {&view->codeCanvasButton, "to code "},
                                    {&view->editButton, "edit "}})
            if ((*button)->GetObject().IsActive())
                shown += name;
        return shown;
    }
};

TEST_F(ActivityScreenTest, IsProgrammedPlayedLeftAndOpenedAgain) {
    OpenScreen();
    EXPECT_EQ(Buttons(), "start to pad ");
    DragIn("StartOnTrue", {-3, 1}); // waits for ever
    Press(view->startButton);
    Frames(5);
    EXPECT_EQ(Buttons(), "stop to pad ");
    Press(view->stopButton);
    Frames(5);
    EXPECT_EQ(Buttons(), "start to pad ");

    Press(view->playCanvasButton);
    Frames(5);
    EXPECT_EQ(Buttons(), "restart to code ");
    EXPECT_EQ(activity->GetMetaData().EntryCanvas, ActivityMetaData::Canvas::Play);
    EXPECT_TRUE(ExecutionManager::Instance);
    world.NotifyPause(true);
    EXPECT_THAT(ProgramOnDisk(*activity->GetActivityDirectory()->LoadProjectInfo()), testing::HasSubstr("StartOnTrue"));
    world.NotifyPause(false);

    Press(view->backButton);
    pictures.GoOn();
    Until([&] { return !root.events.empty() && root.events.back() == "exit"; });
    EXPECT_EQ(root.GetObject().ChildCount(), 0u);
    OpenScreen();
    EXPECT_EQ(Buttons(), "restart to code ");
    EXPECT_EQ(errors, std::vector<std::string>());
}

} // namespace
