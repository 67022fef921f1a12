#include "app/activity/ActivityScreen.h"

#include "app/activities/ActivityPersistence.h"
#include "app/agents/Root.h"
#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "app/pad/widgets/book/NoteBookWidget.h"
#include "engine/services/Saving.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/execution/EventMediator.h"
#include "qbe/sound/AudioPlaybackEngine.h"
#include "tests/engine/FullDisk.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/hubsim/TurningMotors.h"
#include "tests/qbe/bridge/BridgeTest.h"

#include <fstream>
#include <random>
#include <sstream>

#include <sys/wait.h>
#include <unistd.h>

using namespace Kinetra;
using namespace Programming;

namespace {

struct TestRoot final : Root {
    std::vector<std::string> events;
    void Notify(const EventPtr& event) override {
        if (auto request = As<CreateControlEventArgs>(event); request && request->Is<ConnectionCenterButtonControl>())
            return;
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
    SettingsProvider settings;
    ActivityPresentation* view = nullptr;

    explicit ActivityScreenTest(std::initializer_list<Voxa::DeviceType> hubs = {Voxa::DeviceType::Hub128})
        : BridgeTest(hubs) {
        AddActivityScreen(root.agents, *bridge, settings, notifications);
        auto directory =
            std::make_shared<ActivityDirectory>(folder / "data" / "Activities" / "one", Common::Guid::New());
        directory->SetSaveStrategy(SaveStrategy::NormalSave);
        PProject program;
        program.metaData = std::make_shared<PMetaData>();
        program.program = std::make_shared<PProgram>();
        program.program->mainCanvas = CanvasText::Read("Start");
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

    auto onDisk = [this] { return ProgramOnDisk(*activity->GetActivityDirectory()->LoadProjectInfo()); };
    DragIn("StartOnEdge", {-3, 3});
    Frames(90);
    EXPECT_THAT(onDisk(), testing::HasSubstr("StartOnEdge")) << "soon after each step";
    DragIn("WaitForTime", {1, -1});
    Press(view->playCanvasButton);
    EXPECT_THAT(onDisk(), testing::HasSubstr("WaitForTime")) << "what it starts could crash the app";
    Frames(5);
    EXPECT_EQ(Buttons(), "restart to code ");
    EXPECT_EQ(activity->GetMetaData().EntryCanvas, ActivityMetaData::Canvas::Play);
    EXPECT_TRUE(ExecutionManager::Instance);
    world.NotifyPause(true);
    EXPECT_THAT(onDisk(), testing::HasSubstr("StartOnTrue"));
    world.NotifyPause(false);
    world.NotifyFocus(false);
    world.NotifyFocus(true);
    Frames(5);
    auto run = ExecutionEngine::Instance->CurrentExecution();
    EXPECT_TRUE(run && run->IsExecuting()) << "a dialog of the system came and went";

    Press(view->backButton);
    pictures.GoOn();
    Until([&] { return !root.events.empty() && root.events.back() == "exit"; });
    EXPECT_EQ(root.GetObject().ChildCount(), 0u);
    auto record = activity->GetActivityDirectory()->Path() / "kinetra-metadata.json";
    auto written = std::filesystem::last_write_time(record);
    OpenScreen();
    EXPECT_EQ(Buttons(), "restart to code ");
    EXPECT_EQ(std::filesystem::last_write_time(record), written) << "it opens as it was";
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ActivityScreenTest, BackEndsACommentInAnOwnBlockBeforeTheBlock) {
    OpenScreen();
    auto project = bridge->ProjectHandler.ActiveProjectHandle();
    BlockHandling::OpenCompositeBlock(project->CreateNewLocalCompositeBlock().get());
    auto isInBlock = [&] { return !bridge->CanvasHandling().CurrentProject()->IsEditingMainCanvas(); };
    Until(isInBlock);
    Frames(30);
    InteractionLifespan::SetInteraction(std::make_shared<CommentEditInteraction>(
        "Text", [](const std::string&) {}, [] {}));
    Frames(5);
    root.wayBack.PopAndInvoke();
    Frames(30);
    EXPECT_FALSE(InteractionLifespan::CurrentInteraction());
    EXPECT_TRUE(isInBlock());
    root.wayBack.PopAndInvoke();
    Until([&] { return !isInBlock(); });
    EXPECT_TRUE(view->backButton->GetObject().IsActive());
}

TEST_F(ActivityScreenTest, OffersStopAsLongAsAMotorTurns) {
    ConnectHub();
    OpenScreen();
    DragBehind("Start", "TachoMotorSpeed");
    Press(view->startButton);
    Frames(60);
    ASSERT_FALSE(ExecutionEngine::Instance->CurrentExecution()->IsExecuting());
    EXPECT_EQ(Buttons(), "stop to pad ");
    Press(view->stopButton);
    Frames(2);
    EXPECT_EQ(Buttons(), "start to pad ");
}

TEST_F(ActivityScreenTest, ExplainsABlockThatIsHeld) {
    OpenScreen();
    auto finger = [&](Phase phase, Vector2 place) {
        Engine::DeviceInput::Current().Touch(0, phase, place);
        Frame();
    };
    auto tap = [&](Vector2 place) {
        finger(Phase::Down, place);
        finger(Phase::Up, place);
        Frames(40);
    };
    Vector2 block = CameraManager::Instance->WorldToScreenPoint(HandleOf("Start"));
    auto hold = [&] {
        finger(Phase::Down, block);
        Frames(130);
        finger(Phase::Up, block);
    };
    auto help = [&] { return root.GetObject().FindInChildren<ShelfPresentation>(); };
    hold();
    tap({300, 200}); // beside the menu
    tap(block + Vector2{0, 96});
    EXPECT_FALSE(help()) << "the menu has gone";
    hold();
    tap(block + Vector2{0, 96});
    ASSERT_TRUE(help());
    EXPECT_NEAR(help()->panel->Rect().Height(), 800, 1);
    tap({300, 200});
    EXPECT_FALSE(help());
    EXPECT_EQ(errors, std::vector<std::string>());
}

// The control pad under the finger, with places in pixels.
class ControlPadTest : public ActivityScreenTest {
protected:
    explicit ControlPadTest(std::initializer_list<Voxa::DeviceType> hubs = {Voxa::DeviceType::Hub128})
        : ActivityScreenTest(hubs) {
        Engine::Screen::Current().dotsPerInch = 152;
        activity->ChangeMetaData([](ActivityMetaData& data) {
            data.IsControllerEditingAllowed = true;
            data.LayoutType = LayoutType::Snapping;
            data.EntryCanvas = ActivityMetaData::Canvas::Play;
        });
    }
    ~ControlPadTest() override { Engine::Screen::Current() = {}; }

    PlaySpacePresentation& Pad() {
        return *root.GetObject().FindInChildren<PlaySpacePresentation>(Engine::Inactive::Include);
    }
    std::vector<Engine::Ref<AbstractWidget>> Widgets() { return Pad().layoutSpace->Widgets(); }
    static Vector2 MiddleOf(const AbstractWidget& widget) {
        auto corners = widget.Rect().WorldCorners();
        return (corners[0] + corners[2]) / 2;
    }
    void Finger(Phase phase, Vector2 place) {
        Engine::DeviceInput::Current().Touch(0, phase, place);
        Frame();
    }
    void Move(Vector2 from, Vector2 to) {
        Finger(Phase::Down, from);
        for (int i = 1; i <= 5; ++i)
            Finger(Phase::Move, Engine::Lerp(from, to, float(i) / 5));
        Finger(Phase::Up, to);
        Frames(30);
    }
    // Several widgets, by the ids of their kinds.
    void Choose(const std::vector<int>& kinds) {
        Confirm(kinds);
        Frames(60);
    }
    void Confirm(const std::vector<int>& kinds) {
        bool isFirst = Pad().firstAddButton->GetObject().IsActive();
        auto corners = (isFirst ? Pad().firstAddButton->Rect() : Pad().addButton->Rect()).WorldCorners();
        Move((corners[0] + corners[2]) / 2, (corners[0] + corners[2]) / 2);
        Frames(20);
        auto& library = *root.GetObject().FindInChildren<WidgetLibraryPresentation>();
        auto variants = GeneratePermutationData(LoadPropertySets());
        for (int kind : kinds)
            library.OnWidgetPreviewClicked(std::ranges::find(variants, kind, &WidgetPermutationData::WidgetId) -
                                           variants.begin());
        library.confirmButton->Submit();
    }
    void LeaveScreen() {
        root.events.clear();
        if (view->endEditingButton->GetObject().IsActive())
            Press(view->endEditingButton);
        Press(view->backButton);
        pictures.GoOn();
        Until([&] { return !root.events.empty() && root.events.back() == "exit"; });
    }
};

TEST_F(ControlPadTest, IsBuiltPlayedAndFoundAgain) {
    OpenScreen();
    EXPECT_TRUE(Pad().firstAddButton->GetObject().IsActive()) << "an empty pad is edited at once";
    Choose({503, 505, 507});
    ASSERT_EQ(Widgets().size(), 3u);
    EXPECT_TRUE(Pad().addButton->GetObject().IsActive());

    // To another cell, onto another widget, and away.
    auto& button = *Widgets()[0];
    auto& slider = *Widgets()[1];
    Vector2 before = MiddleOf(button);
    Move(before, before + Vector2{0, 210});
    EXPECT_NEAR(MiddleOf(button).y, before.y + 192, 0.6) << "four cells of 48";
    Vector2 moved = MiddleOf(button);
    Move(moved, MiddleOf(slider));
    EXPECT_NEAR((MiddleOf(button) - moved).Length(), 0, 0.6);
    Move(MiddleOf(*Widgets()[2]), {640, 40});
    ASSERT_EQ(Widgets().size(), 2u);

    // Tapped: it stands beside its editor and takes another look and address.
    Finger(Phase::Down, moved);
    Finger(Phase::Up, moved);
    Frames(30);
    auto& editor = *root.GetObject().FindInChildren<WidgetEditorPresentation>();
    EXPECT_NEAR((MiddleOf(button) - Vector2{320, 400}).Length(), 0, 1);
    auto rows = editor.categoriesParent->FindAllInChildren<OptionRow>();
    ASSERT_EQ(rows.size(), 3u) << "colours, addresses, icons";
    rows[0]->OptionOf("#00A138#016A2A")->Submit();
    rows[1]->OptionOf("1")->Submit();
    EXPECT_EQ(button.Definition->Item().ChannelId, 0) << "that is the slider's";
    rows[1]->OptionOf("42")->Submit();
    editor.renameButton->Submit();
    Frames(30);
    auto& naming = *root.GetObject().FindInChildren<NamingPresentation>();
    naming.SetName("Horn");
    naming.CompleteButtonClicked();
    Frames(60);
    EXPECT_EQ(editor.widgetName->GetText(), "Horn");
    editor.closeButton->Submit();
    Frames(60);
    EXPECT_NEAR((MiddleOf(button) - moved).Length(), 0, 0.6);
    auto stored = activity->GetActivityDirectory()->LoadWidgetConfiguration(button.Definition->GetGuid()).value();
    EXPECT_EQ(stored.WidgetName, "Horn");
    EXPECT_EQ(stored.ColorSets.at(0).primaryString, "#00A138");
    EXPECT_EQ(WidgetMapReader::ReadItem(*activity->GetActivityDirectory(), button.Definition->GetGuid()),
              button.Definition->Item())
        << "saved while it is edited";
    EXPECT_TRUE(activity->GetActivityDirectory()->FileExists("controller-preview.outdated"));

    Press(view->endEditingButton);
    std::vector<bool> heard;
    EventSubscriber<bool> program(button.Definition->Item().ChannelId, [&](bool value) { heard.push_back(value); });
    heard.clear();
    Finger(Phase::Down, moved);
    Finger(Phase::Up, moved);
    EXPECT_EQ(heard, (std::vector<bool>{true, false}));

    LeaveScreen();
    EXPECT_TRUE(activity->GetActivityDirectory()->FileExists("controller-preview.png"));
    EXPECT_FALSE(activity->GetActivityDirectory()->FileExists("controller-preview.outdated"));
    OpenScreen();
    ASSERT_EQ(Widgets().size(), 2u);
    EXPECT_TRUE(std::ranges::any_of(Widgets(), [&](auto& widget) {
        return widget->Kind->Id == 503 && widget->Definition->Item().ChannelId == 42 &&
               (MiddleOf(*widget) - moved).Length() < 0.6f;
    }));
    EXPECT_FALSE(Pad().addButton->GetObject().IsActive());
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ControlPadTest, LosesNothingToADiskThatIsFullForAWhile) {
    int told = 0;
    auto failures = Engine::SavingFailed().Connect([&told] { ++told; });
    OpenScreen();
    auto stored = [this] { return WidgetMapReader::Read(*activity->GetActivityDirectory()).size(); };
    {
        FullDisk full(100);
        Choose({503});
        Vector2 place = MiddleOf(*Widgets().at(0));
        Finger(Phase::Down, place);
        Finger(Phase::Up, place);
        Frames(30);
        auto& editor = *root.GetObject().FindInChildren<WidgetEditorPresentation>();
        auto rows = editor.categoriesParent->FindAllInChildren<OptionRow>();
        rows[0]->OptionOf("#00A138#016A2A")->Submit();
        EXPECT_EQ(root.GetObject().FindInChildren<WidgetEditorPresentation>(), &editor);
        editor.closeButton->Submit();
        Frames(60);
        EXPECT_GT(told, 0);
        EXPECT_EQ(stored(), 0u);
        Press(view->endEditingButton);
        Press(view->codeCanvasButton);
        EXPECT_EQ(Buttons(), "start to pad ");
        Press(view->playCanvasButton);
    }
    Frames(600);
    EXPECT_EQ(stored(), 1u) << "it tries again by itself";
    LeaveScreen();
    OpenScreen();
    ASSERT_EQ(Widgets().size(), 1u);
    auto widget = Widgets()[0]->Definition->GetGuid();
    EXPECT_EQ(ActivityDirectory(activity->GetActivityDirectory()->Path())
                  .LoadWidgetConfiguration(widget)
                  .value()
                  .ColorSets.at(0)
                  .primaryString,
              "#00A138");
}

TEST_F(ControlPadTest, IsCompleteWhenItIsLeftInTheMidstOfIt) {
    auto stored = [this] { return WidgetMapReader::Read(*activity->GetActivityDirectory()).size(); };
    OpenScreen();
    Confirm({503, 505, 507});
    Until([this] { return Widgets().size() == 1; });
    world.NotifyPause(true);
    EXPECT_EQ(stored(), 3u);
    world.NotifyPause(false);
    Frames(30);
    Confirm({503, 505});
    Frames(2);
    ASSERT_EQ(Widgets().size(), 3u) << "the library is still on its way out";
    world.NotifyQuit();
    EXPECT_EQ(stored(), 5u);
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ControlPadTest, IsPicturedInItsPlaceWhileTheEditorHasMovedIt) {
    struct : Engine::IRenderer {
        const AbstractWidget* widget = nullptr;
        Vector2 place;
        Engine::Picture Render(const Engine::Camera&, int, int) override {
            place = MiddleOf(*widget);
            return {1, 1, {Engine::Color32()}};
        }
    } noting;
    OpenScreen();
    Choose({503});
    LeaveScreen();
    OpenScreen();
    Press(view->editButton);
    noting.widget = Widgets().at(0).Get();
    Vector2 place = MiddleOf(*noting.widget);
    Move(place, place);
    Vector2 beside = MiddleOf(*noting.widget);
    ASSERT_GT((beside - place).Length(), 10);
    auto& editor = *root.GetObject().FindInChildren<WidgetEditorPresentation>();
    editor.categoriesParent->FindAllInChildren<OptionRow>().at(0)->OptionOf("#00A138#016A2A")->Submit();
    Engine::IRenderer::SetCurrent(&noting);
    world.NotifyQuit();
    Engine::IRenderer::SetCurrent(&renderer);
    EXPECT_NEAR((noting.place - place).Length(), 0, 0.6);
    EXPECT_EQ(MiddleOf(*noting.widget), beside);
}

TEST_F(ControlPadTest, KeepsMotorsStillWhileItIsEdited) {
    activity->ChangeMetaData([](ActivityMetaData& data) { data.EntryCanvas = ActivityMetaData::Canvas::Code; });
    OpenScreen();
    DragBehind("Start", "TachoMotorSpeed");
    Press(view->playCanvasButton);
    ASSERT_TRUE(view->endEditingButton->GetObject().IsActive());
    ConnectHub();
    EXPECT_EQ(HubSim::TurningMotors(hubs), "") << "nothing could stop them";
    Press(view->endEditingButton);
    Frames(60);
    EXPECT_NE(HubSim::TurningMotors(hubs), "");
}

// Each is played with a hub that has motors at A, B and D, and a sensor at C before which there is nothing.
struct PackagedActivities : ControlPadTest {
    PackagedActivities() : ControlPadTest({Voxa::DeviceType::Hub64}) {
        hubs[0]->listener = [this](auto packet) { effects.emplace(packet.begin(), packet.end()); };
        RefreshPredefinedActivities();
    }

    static std::vector<Activity> Packaged() {
        std::vector<Activity> packaged;
        for (auto& each : ActivityPersistence().GetActivities())
            if (each.GetID() != CustomControllerGuid && !each.GetMetaData().BelongsTo("freeplay"))
                packaged.push_back(each);
        return packaged;
    }

    // What reaches the hub, what is heard, and what other widgets are told.
    std::set<std::string> Watch(int frames, int ownChannel) {
        std::vector<Engine::Connection> connections;
        for (int id = 0; id < 100; ++id)
            if (id != ownChannel)
                connections.push_back(EventMediator::Instance().Subscribe(
                    id, [this, id](const std::any& data) { effects.insert(std::to_string(id) + TextOf(data)); }));
        effects.clear();
        for (int frame = 0; frame < frames; ++frame) {
            Engine::FinishDecoding();
            Frame();
            // Of the program, and of widgets.
            for (auto place : {&AudioPlaybackEngine::Instance->GetObject(), &world.Scene()})
                for (auto source : place->FindAllInChildren<Engine::AudioSource>())
                    if (source->IsPlaying())
                        effects.insert("a sound");
            effects.insert("volume " + std::to_string(AudioPlaybackEngine::Instance->BlockSoundVolume()));
            moved += HubSim::TurningMotors(hubs);
        }
        return std::exchange(effects, {});
    }
    static std::string TextOf(const std::any& data) {
        if (auto pair = std::any_cast<std::pair<int, float>>(&data))
            return testing::PrintToString(*pair);
        if (auto number = std::any_cast<float>(&data))
            return testing::PrintToString(*number);
        return data.type().name();
    }

    // Presses it, or pushes or turns it in its upper half. Whether anything comes of it.
    bool Use(const AbstractWidget& widget) {
        int channel = widget.Definition->Item().ChannelId;
        auto before = Watch(60, channel);
        auto button = widget.GetObject().FindInChildren<Engine::Button>(); // the first one
        auto corners = (button ? button->Rect() : widget.Rect()).WorldCorners();
        Vector2 place = corners[0] + (corners[2] - corners[0]) * Vector2{0.65f, 0.7f};
        Finger(Phase::Down, place);
        for (int i = 0; i < 10 && widget.Kind->Category == CategoryType::Control; ++i)
            Finger(Phase::Move, place += Vector2{-4, 2});
        bool hasEffect = !std::ranges::includes(before, Watch(50, channel));
        Finger(Phase::Up, place);
        // Pages turn for a while before they sound.
        for (int i = 0; i < 4 && !hasEffect; ++i)
            hasEffect = !std::ranges::includes(before, Watch(50, channel));
        return hasEffect;
    }
    void Open(const Activity& packaged) {
        // Pads to begin with are copied first.
        bool isForNewOnes = packaged.GetMetaData().BelongsTo("controller");
        activity =
            std::make_shared<Activity>(isForNewOnes ? ActivityPersistence().DuplicateActivity(packaged) : packaged);
        OpenScreen();
        moved.clear();
    }
    // Those that fingers can move, but in vain.
    std::vector<Engine::Ref<AbstractWidget>> WithoutEffect() {
        auto controls = Widgets();
        std::erase_if(controls, [](auto& widget) {
            return widget->Kind->Category != CategoryType::Button && widget->Kind->Category != CategoryType::Control;
        });
        EXPECT_FALSE(controls.empty());
        // Some need others: who stands still can't steer.
        for (int round = 0; round < 2; ++round)
            std::erase_if(controls, [this](auto& widget) { return Use(*widget); });
        return controls;
    }
    using Pieces = std::vector<std::pair<std::string, Engine::Area>>;
    static void ExpectApart(const Pieces& pieces) {
        for (auto& [name, a] : pieces)
            for (auto& [other, b] : pieces)
                if (&name > &other) {
                    auto apart = [](float lowA, float highA, float lowB, float highB) {
                        return std::min(highA, highB) < std::max(lowA, lowB) + 0.1f;
                    };
                    EXPECT_TRUE(apart(a.x, a.Max().x, b.x, b.Max().x) || apart(a.y, a.Max().y, b.y, b.Max().y))
                        << name << " and " << other << " overlap";
                }
    }
    void ExpectStripsApart() {
        Pieces strips;
        auto& canvas = *world.Find<ProgrammingCanvasPropertyManager>()->MainCanvasView;
        for (auto& strip : SnapBlockManager::Instance->GetAllSnapBlocks())
            if (strip->Name().starts_with("Start"))
                strips.emplace_back("strip " + std::to_string(strips.size()),
                                    canvas.CalculateWorldBoundsForBlockStrip(*strip));
        ASSERT_FALSE(strips.empty());
        ExpectApart(strips);
    }

    std::set<std::string> effects;
    std::string moved;
};

TEST_F(PackagedActivities, MoveTheHubUntilTheyEnd) {
    LogRecorder log;
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    for (auto& packaged : Packaged()) {
        SCOPED_TRACE(packaged.GetName());
        Open(packaged);
        for (auto& widget : WithoutEffect())
            ADD_FAILURE() << widget->GetObject().Name() << " has no effect";
        EXPECT_NE(moved, "");
        Press(view->codeCanvasButton);
        Frames(60);
        EXPECT_EQ(HubSim::TurningMotors(hubs), "");
        ExpectStripsApart();
        LeaveScreen();
    }
    std::erase_if(log.records, [](auto& record) { return !record.starts_with("ERROR"); });
    EXPECT_THAT(log.records, testing::IsEmpty());
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PackagedActivities, AreAliveWithoutAHub) {
    for (auto& packaged : Packaged()) {
        SCOPED_TRACE(packaged.GetName());
        Open(packaged);
        EXPECT_LT(WithoutEffect().size(), Widgets().size());
        LeaveScreen();
    }
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PackagedActivities, PlayTheOpenSongByItselfAndByHand) {
    ConnectHub();
    auto packaged = Packaged();
    std::erase_if(packaged, [](auto& each) { return !each.GetMetaData().BelongsTo("concert-keys"); });
    std::ranges::sort(packaged, {}, [](auto& each) { return each.GetMetaData().Order; });
    ASSERT_EQ(packaged.size(), 2u);
    std::vector<double> jumps; // of notes
    auto notes = EventMediator::Instance().Subscribe(0, [&](const std::any& data) {
        auto pair = std::any_cast<std::pair<int, float>>(&data);
        // What is told anew to who asks is no jump.
        if (pair && *pair == std::pair(999999, 1000.0f) && (jumps.empty() || clock.Time() > jumps.back() + 0.3))
            jumps.push_back(clock.Time());
    });
    auto openFrereJacques = [&](const Activity& each) {
        Open(each);
        Widgets()[0]->GetObject().FindAllInChildren<Engine::Button>().at(1)->Submit();
        Frames(40);
    };

    openFrereJacques(packaged[0]);
    Until([&] { return jumps.size() == 36; });
    EXPECT_NEAR(jumps.back() - jumps.front(), 35 * 0.5, 0.1) << "at each beat";
    Frames(60);
    EXPECT_EQ(HubSim::TurningMotors(hubs), "");
    LeaveScreen();

    openFrereJacques(packaged[1]);
    for (auto tone : {"C4", "D4", "E4", "C4", "C4", "D4", "E4", "C4", "E4", "F4", "G4"}) {
        Frames(20);
        std::string heard;
        for (auto source : AudioPlaybackEngine::Instance->GetObject().FindAllInChildren<Engine::AudioSource>())
            if (source->IsPlaying())
                heard += source->GetClip()->name + " ";
        EXPECT_THAT(heard, testing::HasSubstr(tone));
        Frames(60);
        for (double distance : {1, 10}) {
            hubs[0]->At(2).SetReading(8, {-1, distance, 0, 0});
            Frames(10);
        }
    }
    LeaveScreen();
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PackagedActivities, PlayAnotherSongAsSoonAsItIsOpen) {
    auto packaged = Packaged();
    Open(*std::ranges::find(packaged, "Listen", [](auto& each) { return each.GetName(); }));
    auto& book = dynamic_cast<NoteBookWidget&>(*Widgets()[0]);
    auto isHeard = [&](int frames) {
        auto& song = *world.Scene().FindChild("Song")->Find<Engine::AudioSource>();
        for (; frames > 0 && !song.IsPlaying(); --frames) {
            Engine::FinishDecoding();
            Frame();
        }
        return song.IsPlaying();
    };
    auto turn = [&](Engine::Ref<Engine::Button>& button) {
        button->Submit();
        Until([&] { return !book.pages->IsPageTurning(); });
    };
    book.pages->TurnToIndex(5);
    Frames(100);
    ASSERT_TRUE(isHeard(40));
    Frames(250);
    turn(book.rightButton);
    EXPECT_TRUE(isHeard(40)) << "a slower one";
    for (int i = 0; i < 4; ++i) {
        Frames(60 + 5 * i);
        turn(book.leftButton);
        turn(book.rightButton);
        EXPECT_TRUE(isHeard(60)) << "left for less than a beat";
    }
    LeaveScreen();
    EXPECT_THAT(errors, testing::IsEmpty());
}

// Whose cells shrink until there is room for 16 × 8. The screen has its buttons in the upper corners.
TEST_F(PackagedActivities, FitPhones) {
    constexpr float cell = 80;
    Engine::Screen::Current().size = Vector2{16, 8} * cell;
    Engine::Screen::Current().dotsPerInch = 25.4f / 7.5f * cell;
    for (auto& packaged : Packaged()) {
        SCOPED_TRACE(packaged.GetName());
        activity = std::make_shared<Activity>(packaged);
        OpenScreen();
        float buttons = packaged.GetMetaData().IsControllerEditingAllowed ? 8 : 5;
        Pieces pieces{{"the way back", {0, 6 * cell, 2 * cell, 2 * cell}},
                      {"the buttons", {(16 - buttons) * cell, 6 * cell, buttons * cell, 2 * cell}}};
        for (auto& widget : Widgets()) {
            auto corners = widget->Rect().WorldCorners();
            auto size = corners[2] - corners[0];
            EXPECT_GT(corners[0].x, -1);
            EXPECT_GT(corners[0].y, -1);
            EXPECT_LT(corners[2].x, 16 * cell + 1);
            EXPECT_LT(corners[2].y, 8 * cell + 1);
            if (widget->Kind->Id != 534) // fog
                pieces.emplace_back(widget->GetObject().Name(),
                                    Engine::Area{corners[0].x, corners[0].y, size.x, size.y});
        }
        ExpectApart(pieces);
        LeaveScreen();
    }
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ControlPadTest, ShowsTheWidgetsOfOldPadsOnABackgroundOfTiles) {
    auto& directory = *activity->GetActivityDirectory();
    directory.EnsureFolderExists("Widgets");
    directory.SaveText("playCanvas.json", R"({"Widgets": [{"WidgetId": 37, "Anchor": 0, "Position": {"x": 0, "y": 0}},
        {"WidgetId": 39, "Anchor": 0, "Position": {"x": 0, "y": 0}}]})");
    activity->ChangeMetaData([](ActivityMetaData& data) { data.Background = "stars"; });
    OpenScreen();
    ASSERT_EQ(Widgets().size(), 2u);
    EXPECT_TRUE(Pad().layoutSpace->content->FindChild("Tiles"));
    EXPECT_FALSE(Pad().layoutSpace->marks->IsActive());
    std::vector<float> heard;
    EventSubscriber<float> program(37, [&](float value) { heard.push_back(value); });
    auto widgets = Widgets();
    auto& slider = **std::ranges::find(widgets, 37, [](auto& widget) { return widget->Kind->Id; });
    auto corners = slider.Rect().WorldCorners();
    EXPECT_NEAR(corners[2].y - corners[0].y, 2 * 48 * 3.1734, 1);
    auto& grid = dynamic_cast<DiscreteGrid&>(Pad().layoutSpace->Grid());
    auto place = slider.Rect().AnchoredPosition();
    EXPECT_FALSE(grid.CanPlace(CellMatrix(1, 1), place + Vector2{2, 5})) << "new widgets go elsewhere";
    EXPECT_TRUE(grid.CanPlace(CellMatrix(1, 1), place + Vector2{5, 0})) << "but can lie on the plate";
    heard.clear();
    Finger(Phase::Down, MiddleOf(slider) + Vector2{0, 60});
    Finger(Phase::Up, MiddleOf(slider) + Vector2{0, 60});
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_GT(heard[0], 0);
    EXPECT_EQ(heard[1], 0) << "it goes back";
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ControlPadTest, KeepsWidgetsAtTheirEdges) {
    WidgetItem bar;
    bar.WidgetId = 506;
    bar.Origin = {0.5f, 0.5f};
    bar.EdgeOffset = EdgeSet{.left = 1, .right = 2};
    WidgetMapWriter::Write({bar}, *activity->GetActivityDirectory());
    OpenScreen();
    constexpr float cell = 152 / 25.4f * 8, left = 640 - 12 * cell;
    auto expectAt = [&](float bottom) {
        auto corners = Widgets().at(0)->Rect().WorldCorners();
        EXPECT_NEAR(corners[0].x, left, 0.1);
        EXPECT_NEAR(corners[2].x, left + 23 * cell, 0.1) << "of 26 cells";
        EXPECT_NEAR(corners[0].y, bottom, 0.1);
    };
    expectAt(400 - cell);
    Press(view->editButton);
    auto middle = MiddleOf(*Widgets()[0]);
    Move(middle, middle + Vector2{100, 2 * cell});
    expectAt(400 + cell);
    Press(view->endEditingButton);
    for (int i = 0; i < 2; ++i) { // what is stored leads to the same place each time
        LeaveScreen();
        OpenScreen();
        expectAt(400 + cell);
    }
    EXPECT_EQ(errors, std::vector<std::string>());
}

// Fingers anywhere on a pad that is edited, played and edited again, while its hub comes and goes.
TEST_F(ControlPadTest, StaysInOrderWhateverIsTouched) {
    auto seed = std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 3u;
    int steps = std::getenv("STEPS") ? std::atoi(std::getenv("STEPS")) : 150;
    std::mt19937 random(seed);
    LogRecorder log;
    ConnectHub();
    OpenScreen();
    Choose({503, 505, 507, 504, 506});
    auto anywhere = [&] { return Vector2(float(random() % 1280), float(random() % 800)); };
    for (int step = 0; step < steps && errors.empty(); ++step) {
        auto widgets = Widgets();
        Vector2 from =
            widgets.empty() || random() % 3 == 0 ? anywhere() : MiddleOf(*widgets[random() % widgets.size()]);
        Vector2 to = random() % 3 == 0 ? from : anywhere();
        Finger(Phase::Down, from);
        for (int i = 1; i <= 3 && to != from; ++i)
            Finger(Phase::Move, Engine::Lerp(from, to, float(i) / 3));
        // A screen that ends, or changes, under a finger.
        if (random() % 8 == 0)
            root.wayBack.PopAndInvoke();
        if (random() % 16 == 0) {
            if (Voxa::VoxaDeviceManager::Instance()
                    ->DevicesInState(Voxa::DeviceState::InterrogationFinished, false)
                    .empty())
                ConnectHub();
            else
                hubs[0]->DropLink();
        }
        Finger(Phase::Up, to);
        Frames(int(random() % 20));
        if (!root.GetObject().FindInChildren<ActivityPresentation>())
            OpenScreen();
    }
    while (root.GetObject().FindInChildren<ShelfPresentation>()) {
        root.wayBack.PopAndInvoke();
        Frames(60);
    }
    Frames(60);
    if (root.GetObject().FindInChildren<ActivityPresentation>())
        for (auto& widget : Widgets()) {
            auto place = widget->Rect().AnchoredPosition();
            EXPECT_NEAR(place.x, std::round(place.x), 0.001f) << widget->GetObject().Path();
            EXPECT_NEAR(place.y, std::round(place.y), 0.001f) << widget->GetObject().Path();
            EXPECT_EQ(widget->Rect().LocalScale().x, 1);
            EXPECT_EQ(widget->GetObject().Get<Engine::Group>().Alpha(), 1);
            auto raised = widget->GetObject().Find<Engine::Canvas>();
            EXPECT_FALSE(raised && raised->HasOwnOrder()) << widget->GetObject().Path();
        }
    EXPECT_FALSE(Common::InteractionLocker::Instance->IsLocked());
    std::erase_if(log.records, [](auto& record) { return !record.starts_with("ERROR"); });
    EXPECT_THAT(log.records, testing::IsEmpty()) << "seed " << seed;
    if (root.GetObject().FindInChildren<ActivityPresentation>())
        LeaveScreen();
    // Whoever is left would answer.
    for (int address = 0; address < 100; ++address) {
        int answers = 0;
        auto ears = EventMediator::Instance().Subscribe(address, [&](const std::any&) { ++answers; });
        answers = 0;
        EventMediator::Instance().RequestEvent(address);
        EXPECT_EQ(answers, 0) << "at address " << address;
    }
    EXPECT_EQ(errors, std::vector<std::string>()) << "seed " << seed;
}

// Programmed, played and edited by another process, which is killed in the midst of it.
class KilledActivity : public ControlPadTest {
protected:
    std::mt19937 random{std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : std::random_device()()};

    struct State {
        std::string program, ownBlocks, pad;
    };
    static std::string Describe(const PProject& project) {
        std::string text;
        for (auto& block : project.compositeBlockDefinitions)
            text += block->typeName + ": " + CanvasText::Write(block->canvas) + "; ";
        return text;
    }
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
        open.CurrentCanvas()->SaveCanvas(); // to the project's record, not to the disk
        return {CanvasText::Write(open.Project().program->mainCanvas), Describe(open.Project()), Describe(items)};
    }

    void PlayForEver(const std::string& journal) {
        OpenScreen();
        for (std::ofstream told(journal);;) {
            auto saved = OnDisk(), shown = OnScreen();
            told << nlohmann::json{saved.program, shown.program, shown.pad}.dump() << std::endl;
            Step();
            ASSERT_THAT(errors, testing::IsEmpty());
        }
    }
    void Step() {
        if (root.GetObject().FindInChildren<ShelfPresentation>()) { // a widget was tapped
            root.wayBack.PopAndInvoke();
            return Frames(60);
        }
        auto isShown = [](auto& button) { return button->GetObject().IsActive(); };
        auto widgets = Widgets();
        auto isInBlock = [this] { return !bridge->CanvasHandling().CurrentProject()->IsEditingMainCanvas(); };
        if (isInBlock() && random() % 4 == 0) {
            root.wayBack.PopAndInvoke();
            pictures.GoOn();
            return Until([&] { return !isInBlock(); });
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
        default:
            if (isShown(view->endEditingButton) && widgets.size() < 6)
                return Choose({503, 505});
            if (isShown(view->endEditingButton))
                return Move(MiddleOf(*widgets[random() % widgets.size()]), {640, random() % 3 ? 400.0f : 40.0f});
            if (isShown(view->editButton))
                return Press(view->editButton);
            if (isShown(view->stopButton))
                return Press(view->stopButton);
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
    if (auto played = std::getenv(playedVariable)) {
        auto directory = std::make_shared<ActivityDirectory>(played, activity->GetID());
        directory->SetSaveStrategy(SaveStrategy::NormalSave);
        activity = std::make_shared<Activity>(directory);
        return PlayForEver(std::getenv(journalVariable));
    }
    auto journal = (folder / "journal").string(), played = activity->GetActivityDirectory()->Path().string();
    int rounds = std::getenv("STEPS") ? std::atoi(std::getenv("STEPS")) : 5;
    for (int round = 0; round < rounds && !HasFailure(); ++round) {
        std::filesystem::remove(journal);
        auto player = fork();
        if (player == 0) {
            setenv(playedVariable, played.c_str(), 1);
            setenv(journalVariable, journal.c_str(), 1);
            unsetenv("SEED");
            execl("/proc/self/exe", "player", "--gtest_filter=KilledActivity.*", "--gtest_brief=1", nullptr);
            _exit(1);
        }
        int end = 0;
        while (!std::filesystem::exists(journal) && waitpid(player, &end, WNOHANG) == 0)
            usleep(1000);
        usleep(useconds_t(random() % 1'000'000));
        kill(player, SIGKILL);
        waitpid(player, &end, 0);
        std::filesystem::remove_all(folder.parent_path() / ("kinetra-bridge-" + std::to_string(player)));
        ASSERT_TRUE(WIFSIGNALED(end) && WTERMSIG(end) == SIGKILL) << "It failed by itself.";

        std::ifstream lines(journal);
        nlohmann::json told;
        for (std::string line; std::getline(lines, line);)
            if (auto read = nlohmann::json::parse(line, nullptr, false); read.is_array())
                told = read;
        auto saved = OnDisk();
        if (!told.empty()) {
            EXPECT_THAT(saved.program, testing::AnyOf(told[0], told[1]));
            // Each change is saved for itself, so only the widget that was in the hand may be elsewhere, or gone.
            int changed = 0;
            std::istringstream widgets(told[2].get<std::string>());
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
    EXPECT_THAT(errors, testing::IsEmpty());
}

} // namespace
