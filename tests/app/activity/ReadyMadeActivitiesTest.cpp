/*
 * Plays packaged activities on a control pad against a simulated hub and checks what a user would
 * notice: motors that turn or rest, sounds, hits, songs and widgets that stay apart. The fixture
 * opens an activity, touches its widgets and compares the effects seen before and during the
 * touch, while tests with fixed expectations set sensor readings or motor positions on hubs[0] and
 * read the motors back. Frame counts give the programs time to run, so they are part of what is
 * tested. The order of ConnectHub and opening matters as well, because connecting a hub restarts
 * the program of an activity that is already open.
 */
#include "ActivityScreenTest.h"
#include "app/pad/widgets/book/NoteBookWidget.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "qbe/canvas/ProgrammingCanvasView.h"
#include "qbe/execution/EventMediator.h"
#include "qbe/sound/AudioPlaybackEngine.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/hubsim/TurningMotors.h"

using namespace Kinetra;
using namespace Programming;

namespace {

// Plays the packaged activities. Their hub has motors on ports A, B and D, and a color and distance sensor on port C.
struct PackagedActivities : ControlPadTest {
    PackagedActivities() : ControlPadTest({Voxa::DeviceType::Hub64}) {
        // Stores the bytes of a packet as a string in a set, so a packet that is sent repeatedly
        // counts once and only new content shows up as a new effect.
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
    // The name must be that of a packaged activity, because the search result is dereferenced
    // without a check. Open makes its own Activity, so the local list may go away afterwards.
    void OpenNamed(std::string_view name) {
        auto packaged = Packaged();
        Open(*std::ranges::find(packaged, name, [](auto& each) { return each.GetName(); }));
    }

    // Runs frames and returns what happens in them: packets to the hub, sounds, volumes, and values on channels. Leaves
    // out `ownChannel`, because the widget that is being tested sends values there in any case.
    std::set<std::string> Watch(int frames, int ownChannel) {
        // Holds the subscriptions until the end of the call, so that values on channels are
        // recorded only while it watches.
        std::vector<Engine::Connection> connections;
        for (int id = 0; id < 100; ++id)
            if (id != ownChannel)
                connections.push_back(EventMediator::Instance().Subscribe(
                    id, [this, id](const std::any& data) { effects.insert(std::to_string(id) + TextOf(data)); }));
        // Clearing after subscribing drops whatever arrived while subscribing, and also packets
        // that were recorded since the last call, such as those sent while a finger was moved.
        effects.clear();
        for (int frame = 0; frame < frames; ++frame) {
            Engine::FinishDecoding();
            Frame();
            // Looks for playing sounds in two places: programs play them on the object of the `AudioPlaybackEngine`,
            // widgets play them in the scene.
            for (auto place : {&AudioPlaybackEngine::Instance->GetObject(), &world.Scene()})
                for (auto source : place->FindAllInChildren<Engine::AudioSource>())
                    if (source->IsPlaying())
                        effects.insert("a sound");
            // Each different volume gives its own entry, so a change of volume counts as an effect
            // while a constant volume adds just one entry.
            effects.insert("volume " + std::to_string(AudioPlaybackEngine::Instance->BlockSoundVolume()));
            // Unlike the effects, this text adds up over several calls until the next Open, so a
            // test can ask afterwards whether any motor turned at all.
            moved += HubSim::TurningMotors(hubs);
        }
        return std::exchange(effects, {});
    }
    // Tells values apart only for the two types it can read. Data of another type gives just the
    // name of its type, so a change of its value is not noticed.
    static std::string TextOf(const std::any& data) {
        if (auto pair = std::any_cast<std::pair<int, float>>(&data))
            return testing::PrintToString(*pair);
        if (auto number = std::any_cast<float>(&data))
            return testing::PrintToString(*number);
        return data.type().name();
    }

    // Presses the widget, and drags the finger if the widget is a control. Returns whether this has any effect.
    bool Use(const AbstractWidget& widget) {
        int channel = widget.Definition->Item().ChannelId;
        // Records what happens without a touch, as the baseline. A later set counts as an effect
        // only if it holds something that is not in the baseline: {A} followed by {A, B} is an
        // effect, but {A, B} followed by {A} is not, so merely stopping something does not count.
        auto before = Watch(60, channel);
        auto button = widget.GetObject().FindInChildren<Engine::Button>();
        auto area = (button ? button->Rect() : widget.Rect()).WorldArea();
        // Touches off the center, where a control may be neutral. In an area of 200 × 100 at the
        // origin, the finger lands at (130, 70), and ten drag steps of (-4, 2) take it to (90,
        // 90).
        Vector2 place = area.Min() + area.Size() * Vector2{0.65f, 0.7f};
        Finger(Phase::Down, place);
        for (int i = 0; i < 10 && widget.Kind->Category == CategoryType::Control; ++i)
            Finger(Phase::Move, place += Vector2{-4, 2});
        // Watches while the finger is still down, since some effects last only as long as the
        // touch. Both sets are sorted, as std::ranges::includes requires.
        bool hasEffect = !std::ranges::includes(before, Watch(50, channel));
        Finger(Phase::Up, place);
        // Waits longer for an effect, because a song only starts after its page in the song book has turned.
        for (int i = 0; i < 4 && !hasEffect; ++i)
            hasEffect = !std::ranges::includes(before, Watch(50, channel));
        return hasEffect;
    }
    void Open(const Activity& packaged) {
        // For a new activity, the app copies a packaged control pad and opens the copy, never the original.
        bool isForNewOnes = packaged.GetMetaData().BelongsTo("controller");
        // The activity must be set before the screen opens. Both cases create a separate object,
        // so the entry in the caller's list is not shared with the screen.
        activity =
            std::make_shared<Activity>(isForNewOnes ? ActivityPersistence().DuplicateActivity(packaged) : packaged);
        OpenScreen();
        // Forgets the motors of the activity that was open before, so that they cannot count for
        // this one.
        moved.clear();
    }
    // Returns the buttons and controls that have no effect when they are used.
    std::vector<Engine::Ref<AbstractWidget>> WithoutEffect() {
        auto controls = Widgets();
        std::erase_if(controls, [](auto& widget) {
            return widget->Kind->Category != CategoryType::Button && widget->Kind->Category != CategoryType::Control;
        });
        // Without this check, a pad on which no button or control is found would return an empty
        // list and look as if everything worked.
        EXPECT_FALSE(controls.empty());
        // Tries controls without an effect a second time, because some depend on others. For example, steering has no
        // effect while the vehicle stands still.
        for (int round = 0; round < 2; ++round)
            std::erase_if(controls, [this](auto& widget) { return Use(*widget); });
        return controls;
    }
    // The kind must be on the open pad, because the search result is dereferenced without a check.
    // If several widgets have this kind, the first one in Widgets() is returned.
    const AbstractWidget& Find(int kind) {
        auto widgets = Widgets();
        return **std::ranges::find(widgets, kind, [](auto& widget) { return widget->Kind->Id; });
    }
    using Pieces = std::vector<std::pair<std::string, Engine::Area>>;
    // Compares the addresses of the names to visit every pair once and no piece with itself: three
    // pieces give three comparisons instead of nine.
    static void ExpectApart(const Pieces& pieces) {
        for (auto& [name, a] : pieces)
            for (auto& [other, b] : pieces)
                if (&name > &other) {
                    // Two ranges are apart if the lower end of the two lies before the higher
                    // start, with 0.1 of tolerance so that touching edges pass. 0 to 10 and 10 to
                    // 20 are apart because 10 < 10.1, but 0 to 10 and 9 to 20 are not because 10
                    // is not below 9.1.
                    auto apart = [](float lowA, float highA, float lowB, float highB) {
                        return std::min(highA, highB) < std::max(lowA, lowB) + 0.1f;
                    };
                    // Being apart on one axis is enough, since rectangles overlap only if they do
                    // so on both.
                    EXPECT_TRUE(apart(a.x, a.Max().x, b.x, b.Max().x) || apart(a.y, a.Max().y, b.y, b.Max().y))
                        << name << " and " << other << " overlap";
                }
    }
    // Needs the code canvas to be open. Takes the blocks whose names begin with "Start" as the
    // heads of strips, and compares the bounds of whole strips.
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

    // Filled by the packet listener at any time, and by Watch with everything else. Watch empties
    // it at its start and again when it returns.
    std::set<std::string> effects;
    std::string moved;
};

TEST_F(PackagedActivities, MoveTheHubUntilTheyEnd) {
    // Must exist before the activities run, because it is checked once at the end for errors from
    // all of them.
    LogRecorder log;
    ConnectHub();
    // Ports count from 0, so this is the sensor on port C. The first value is the color, with -1
    // for none, and the second is the distance, where 10 means that nothing is near.
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    for (auto& packaged : Packaged()) {
        SCOPED_TRACE(packaged.GetName());
        Open(packaged);
        for (auto& widget : WithoutEffect())
            ADD_FAILURE() << widget->GetObject().Name() << " has no effect";
        // Relies on WithoutEffect, which has used the controls and collected the turning motors
        // through Watch.
        EXPECT_NE(moved, "");
        Press(view->codeCanvasButton);
        Frames(60);
        EXPECT_EQ(HubSim::TurningMotors(hubs), "");
        ExpectStripsApart();
        LeaveScreen();
    }
    std::erase_if(log.records, [](auto& record) { return !record.starts_with("ERROR"); });
    EXPECT_THAT(log.records, testing::IsEmpty());
}

TEST_F(PackagedActivities, SteerFromWhereAnotherModelLeftTheMotor) {
    auto& motor = *hubs[0]->At(1).Motors()[0];
    double fastest = 0;
    // Keeps the highest speed of all deliveries, because a short jerk could be over before the 50
    // frames have passed.
    auto watch = loop.Deliver.Connect([&] { fastest = std::max(fastest, std::abs(motor.Speed())); });
    // The first round opens the activity before the hub connects, the second with the hub already
    // connected. The motor starts far off in opposite directions.
    for (double turned : {800.0, -800.0}) {
        motor.SetPosition(turned);
        OpenNamed("Classic car");
        fastest = 0;
        if (turned > 0)
            ConnectHub(); // in this round, the hub connects only after the activity was opened
        Frames(50);
        EXPECT_EQ(motor.Position(), 0);
        EXPECT_EQ(fastest, 0) << "the position must be reset without turning the motor";
        // Zero() is the place that counts as position 0. It shifts when a program resets the
        // position, while Zero() + Position() still tells where the motor really stands. The tests
        // below rely on this sum.
        double middle = motor.Zero();
        Vector2 wheel = MiddleOf(Find(WidgetId::HorizontalSlider));
        Finger(Phase::Down, wheel);
        Finger(Phase::Move, wheel + Vector2{100, 0});
        Frames(8);
        // Restarts the program while the motor is turned, as also happens when another hub connects.
        Press(view->restartButton);
        Frames(50);
        EXPECT_EQ(motor.Zero(), middle) << "restarting the program must not move the middle position";
        Finger(Phase::Up, wheel);
        LeaveScreen();
    }
}

TEST_F(PackagedActivities, KeepTheMiddleHoweverFastTheyAreUsedAndRestarted) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    hubs[0]->delay = [](auto&) { return 0.1; }; // positions arrive late, when the motor has already turned further
    auto& motor = *hubs[0]->At(3).Motors()[0];
    // Pairs each activity with the widget that drives the motor on port D.
    for (auto [name, kind] : {std::pair("Metro Freight", WidgetId::MultiStateButton),
                              {"Alpine Gondola", WidgetId::Door},
                              {"Gloom Manor", WidgetId::Button}}) {
        SCOPED_TRACE(name);
        motor.SetPosition(0);
        double middle = motor.Zero();
        OpenNamed(name);
        Vector2 place = MiddleOf(Find(kind));
        // The pause after a press grows from 0 to 11 frames, so that presses and restarts meet the
        // motor at different points of its movement. The restarts follow presses 1, 4, 7 and 10.
        for (int press = 0; press < 12; ++press) {
            Finger(Phase::Down, place);
            Frames(10);
            Finger(Phase::Up, place);
            Frames(press);
            if (press % 3 == 1)
                Press(view->restartButton);
        }
        Frames(200);
        // A button's movement ends where it began, so the place itself is checked. The other two
        // may rest at another level after the last press, so only their zero point is compared.
        if (kind == WidgetId::Button) {
            EXPECT_EQ(motor.Zero() + motor.Position(), middle) << "the motor must return to where it started";
        } else {
            EXPECT_EQ(motor.Zero(), middle);
        }
        LeaveScreen();
    }
}

TEST_F(PackagedActivities, StrikeFromWhereTheyRestHoweverFastTheyAreUsed) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    auto& motor = *hubs[0]->At(3).Motors()[0];
    // The second value is how far a strike turns the motor from its rest.
    for (auto [name, way] : {std::pair("Battle", 90), {"Mudlark", 180}})
        for (double turned : {0, 90, 180, 360, -800}) {
            SCOPED_TRACE(testing::Message() << name << " after " << turned);
            motor.SetPosition(turned);
            // The rest is wherever the motor stands before the activity opens. With a zero point
            // of 0 and 180 turned, a strike in "Battle" must peak near 270 and end at 180.
            double rest = motor.Zero() + turned, farthest = rest;
            auto watch = loop.Deliver.Connect([&] { farthest = std::max(farthest, motor.Zero() + motor.Position()); });
            OpenNamed(name);
            Vector2 place = MiddleOf(Find(WidgetId::Button));
            for (int press = 0; press < 12; ++press) {
                Finger(Phase::Down, place);
                Frames(10);
                Finger(Phase::Up, place);
                Frames(press);
            }
            Frames(200);
            EXPECT_EQ(motor.Zero() + motor.Position(), rest);
            EXPECT_NEAR(farthest, rest + way, 5);
            // Each press makes the motor strike: it turns forward and back. Real motors overshoot their target, and the
            // program may restart during a strike.
            motor.SetOvershoot(15);
            // Presses are short and the pauses grow from 0 to 70 frames, with a restart after
            // every second press, so some restarts can fall into a strike.
            for (int press = 0; press < 8; ++press) {
                Finger(Phase::Down, place);
                Frames(2);
                Finger(Phase::Up, place);
                Frames(10 * press);
                if (press % 2 == 0)
                    Press(view->restartButton);
            }
            Frames(200);
            // The tolerance equals the overshoot of a single strike. If deviations added up, eight
            // strikes could leave the motor up to 120 away.
            EXPECT_NEAR(motor.Zero() + motor.Position(), rest, 15)
                << "the deviations of single strikes must not add up";
            // The motor outlives the round, and the next round begins with checks that expect
            // exact positions.
            motor.SetOvershoot(0);
            LeaveScreen();
        }
}

TEST_F(PackagedActivities, LiftUpwardsAfterAnotherModelHasUsedTheMotor) {
    ConnectHub();
    auto& motor = *hubs[0]->At(3).Motors()[0];
    // The order matters: the first activity uses the motor and must leave it at 0, then the second
    // must lift from there to +180, not turn the other way.
    for (auto [name, kind, way] :
         {std::tuple("Mudlark", WidgetId::Button, 0), {"Metro Freight", WidgetId::MultiStateButton, 180}}) {
        SCOPED_TRACE(name);
        OpenNamed(name);
        Vector2 place = MiddleOf(Find(kind));
        Finger(Phase::Down, place);
        Frames(10);
        Finger(Phase::Up, place);
        Frames(200);
        EXPECT_EQ(motor.Zero() + motor.Position(), way);
        LeaveScreen();
    }
}

TEST_F(PackagedActivities, KeepTheDoorShutThatWasOpenedOnThePadBeforeTheHubCame) {
    OpenNamed("Alpine Gondola");
    // The place of the door is looked up once, when the lambda is created, so the activity must
    // already be open here.
    auto tapAndWait = [&, door = MiddleOf(Find(WidgetId::Door))] {
        Finger(Phase::Down, door);
        Finger(Phase::Up, door);
        Frames(200);
    };
    // Opens the door on the pad only, as no hub is connected yet.
    tapAndWait();
    ConnectHub(); // restarts the program, so the pad shows a shut door again
    Frames(200);
    auto& motor = *hubs[0]->At(3).Motors()[0];
    EXPECT_EQ(motor.Zero() + motor.Position(), 0);
    tapAndWait();
    EXPECT_EQ(motor.Zero() + motor.Position(), 90);
    LeaveScreen();
}

TEST_F(PackagedActivities, OpenTheDoorAgainWhenSomethingIsInIt) {
    ConnectHub();
    OpenNamed("Alpine Gondola");
    Vector2 door = MiddleOf(Find(WidgetId::Door));
    auto& motor = *hubs[0]->At(3).Motors()[0];
    auto tap = [&](int frames) {
        Finger(Phase::Down, door);
        Finger(Phase::Up, door);
        Frames(frames);
    };
    Frames(50);
    // The first tap opens the door fully, the second begins to shut it and stops waiting after 12
    // frames, while it is still on its way.
    tap(100);
    tap(12);
    // As long as the door is blocked, the motor does not get any further.
    auto block = loop.Deliver.Connect([&, place = motor.Position()] { motor.SetPosition(place); });
    Frames(50);
    // The motor still pushes in the shutting direction, although it is held in place. The next tap
    // must reverse it.
    EXPECT_LT(motor.Speed(), 0);
    tap(50);
    EXPECT_GT(motor.Speed(), 0);

    // The user pulls the door wide open by hand.
    tap(12);
    // The block must go first, or it would put the motor back to the held place right after the
    // line below.
    block = {};
    motor.SetPosition(170);
    double shut = motor.Zero();
    tap(100);
    // 170 is beyond the open position, so the motor has to come back to 90 instead of taking the
    // new place as its reference.
    EXPECT_EQ(motor.Position(), 90);
    EXPECT_EQ(motor.Zero(), shut) << "the door must not forget where it is shut";
    LeaveScreen();
}

TEST_F(PackagedActivities, StayAtTheMarkWhenTheyAreSentThereAgain) {
    ConnectHub();
    OpenNamed("Alpine Gondola");
    hubs[0]->At(2).SetReading(8, {9, 10, 0, 0}); // the sensor sees the red mark
    Frames(20);
    Vector2 up = MiddleOf(Find(WidgetId::Button));
    // Taps again and again with 10 frames in between, which is time enough for a needless start to
    // move the motor on port A.
    for (int press = 0; press < 5; ++press) {
        Finger(Phase::Down, up);
        Finger(Phase::Up, up);
        Frames(10);
    }
    EXPECT_EQ(hubs[0]->At(0).Motors()[0]->Position(), 0);
    LeaveScreen();
}

TEST_F(PackagedActivities, KeepAMotorStillThatIsPluggedInDuringTheHaunting) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    OpenNamed("Gloom Manor");
    Vector2 bell = MiddleOf(Find(WidgetId::Button));
    Finger(Phase::Down, bell);
    Finger(Phase::Up, bell);
    // Lets the motor's program get going, so that the motor is unplugged in the middle of it.
    Frames(50);
    hubs[0]->Detach(3);
    Frames(10);
    hubs[0]->Attach(3, Voxa::IOType::VQIOTypeMotorWithTacho);
    Frames(200);
    // Looked up only after plugging in again, because a reference from before would belong to the
    // detached motor.
    auto& motor = *hubs[0]->At(3).Motors()[0];
    EXPECT_EQ(motor.Zero() + motor.Position(), 0);
    LeaveScreen();
}

TEST_F(PackagedActivities, TakeNoHitWhenTheSensorSeesNothingOrIsPulledOut) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    OpenNamed("Battle");
    Frames(50);
    int hits = 0;
    // Counts any value on this channel, whatever it is, and keeps counting through both cases
    // below.
    auto lamp = EventMediator::Instance().Subscribe(2, [&](const std::any&) { ++hits; });
    // A distance of -1 means that nothing is seen. It must not pass for a very small distance,
    // although it is less than 1.
    hubs[0]->At(2).SetReading(8, {-1, -1, 0, 0});
    Frames(50);
    EXPECT_EQ(hits, 0);
    hubs[0]->Detach(2);
    Frames(50);
    EXPECT_EQ(hits, 0);
    LeaveScreen();
}

TEST_F(PackagedActivities, TakeNoHitFromWhatIsNearWhenTheHubConnects) {
    // The near object is there before the hub connects, so it is already in the first reading that
    // the program gets.
    hubs[0]->At(2).SetReading(8, {-1, 1, 0, 0});
    OpenNamed("Battle");
    // Starts with a value other than the expected one, so the check also proves that a color was
    // sent.
    float color = 0;
    auto lamp =
        EventMediator::Instance().Subscribe(2, [&](const std::any& data) { color = std::any_cast<float>(data); });
    ConnectHub();
    EXPECT_EQ(color, 1) << "the lamp must be green";
    LeaveScreen();
}

TEST_F(PackagedActivities, IgnoreTheHandThatPicksThemUpAfterTheyWereSwitchedOff) {
    ConnectHub();
    OpenNamed("k7t4");
    Vector2 toggle = MiddleOf(Find(WidgetId::Toggle));
    // The first tap switches the activity on and the second switches it off, so the hand must
    // cause a sound only in the first round.
    for (bool isOn : {true, false}) {
        // Moves the hand away first, so that the near reading below is a change in both rounds.
        hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
        Frames(100);
        Finger(Phase::Down, toggle);
        Finger(Phase::Up, toggle);
        Frames(20);
        hubs[0]->At(2).SetReading(8, {-1, 1, 0, 0});
        EXPECT_EQ(Watch(50, 0).contains("a sound"), isOn);
    }
    LeaveScreen();
}

TEST_F(PackagedActivities, StopWithoutTheSensorThatWouldStopThem) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    OpenNamed("Alpine Gondola");
    Vector2 up = MiddleOf(Find(WidgetId::Button));
    // In the first round, the sensor is pulled out while the motor turns, which must stop it. In
    // the second round, the sensor is already gone and a tap must not even start the motor.
    for (bool moves : {true, false}) {
        Finger(Phase::Down, up);
        Finger(Phase::Up, up);
        Frames(50);
        EXPECT_EQ(HubSim::TurningMotors(hubs) != "", moves);
        if (moves)
            hubs[0]->Detach(2);
        Frames(50);
        EXPECT_EQ(HubSim::TurningMotors(hubs), "");
    }
    LeaveScreen();
}

TEST_F(PackagedActivities, StartWhereThePadShowsThem) {
    ConnectHub();
    auto& motor = *hubs[0]->At(3).Motors()[0];
    for (auto [name, kind, way] :
         {std::tuple("Metro Freight", WidgetId::MultiStateButton, 180), {"Alpine Gondola", WidgetId::Door, 90}}) {
        SCOPED_TRACE(name);
        OpenNamed(name);
        Vector2 place = MiddleOf(Find(kind));
        // The second round proves that a restart brings the motor back to match the pad: for the
        // door, the positions are 0, 90, then 0 and 90 again.
        for (int round = 0; round < 2; ++round) {
            Frames(150);
            EXPECT_EQ(motor.Position(), 0);
            Finger(Phase::Down, place);
            Finger(Phase::Up, place);
            Frames(150);
            EXPECT_EQ(motor.Position(), way);
            Press(view->restartButton); // the pad shows the lowest level, or a shut door
        }
        LeaveScreen();
    }
}

TEST_F(PackagedActivities, EndTheBattleAtTheThirdHitHoweverFastTheNextOnesFollow) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0});
    OpenNamed("Battle");
    Vector2 joystick = MiddleOf(Find(WidgetId::Joystick));
    Finger(Phase::Down, joystick);
    // The joystick stays pushed until after the check, so the motors can only be still because the
    // battle has ended, not because the finger was lifted.
    Finger(Phase::Move, joystick + Vector2{0, 100});
    for (int hit = 1; hit <= 5; ++hit) {
        Frames(20);
        // A hit is something that comes near and goes away again. With the pause before it, a hit
        // takes 40 frames, and the fourth and fifth arrive when the battle should be over.
        for (double distance : {1, 10}) {
            hubs[0]->At(2).SetReading(8, {-1, distance, 0, 0});
            Frames(10);
        }
    }
    Frames(100);
    EXPECT_EQ(HubSim::TurningMotors(hubs), "");
    Finger(Phase::Up, joystick);
    LeaveScreen();
}

TEST_F(PackagedActivities, AreAliveWithoutAHub) {
    for (auto& packaged : Packaged()) {
        SCOPED_TRACE(packaged.GetName());
        Open(packaged);
        // Controls that only drive motors may have no effect without a hub, so some are tolerated
        // here.
        EXPECT_LT(WithoutEffect().size(), Widgets().size());
        LeaveScreen();
    }
}

TEST_F(PackagedActivities, PlayTheOpenSongByItselfAndByHand) {
    ConnectHub();
    hubs[0]->At(2).SetReading(8, {-1, 10, 0, 0}); // nothing is near the sensor yet
    auto packaged = Packaged();
    std::erase_if(packaged, [](auto& each) { return !each.GetMetaData().BelongsTo("concert-keys"); });
    // The order decides which is which: the first activity plays by itself, the second waits for a
    // hand at the sensor.
    std::ranges::sort(packaged, {}, [](auto& each) { return each.GetMetaData().Order; });
    ASSERT_EQ(packaged.size(), 2u);
    std::vector<double> jumps; // the times at which the song book is told to go to the next note
    // Notes follow each other at intervals of 0.5, so the limit of 0.3 separates repeats from new
    // notes: after a jump at 10.0, one at 10.1 is dropped and one at 10.5 is counted.
    auto notes = EventMediator::Instance().Subscribe(0, [&](const std::any& data) {
        auto pair = std::any_cast<std::pair<int, float>>(&data);
        // When the value of the channel is requested, the same command arrives again. It must not be counted twice.
        if (pair && *pair == std::pair(NoteBookWidget::CommandKey, float(BookCommand::NextNote)) &&
            (jumps.empty() || clock.Time() > jumps.back() + 0.3))
            jumps.push_back(clock.Time());
    });
    // Expects the song book to be the first widget, and chooses the song with the second button in
    // it. The 40 frames give the page time to turn.
    auto openFrereJacques = [&](const Activity& each) {
        Open(each);
        Widgets()[0]->GetObject().FindAllInChildren<Engine::Button>().at(1)->Submit();
        Frames(40);
    };

    openFrereJacques(packaged[0]);
    // Waits until the song is under way, so that the motor is unplugged while it is being used.
    Until([&] { return jumps.size() == 5; });
    // Plugs the motor in again. Its position is then 0.
    hubs[0]->Detach(3);
    Frames(20);
    hubs[0]->Attach(3, Voxa::IOType::VQIOTypeMotorWithTacho);
    Until([&] { return jumps.size() == 36; });
    // 36 jumps have 35 intervals between them, which makes 17.5 in all. Unplugging the motor must
    // not have delayed the beat.
    EXPECT_NEAR(jumps.back() - jumps.front(), 35 * 0.5, 0.1) << "the notes must advance at each beat";
    Frames(60);
    EXPECT_EQ(HubSim::TurningMotors(hubs), "");
    // Looked up after the motor was plugged in again. It belongs to the hub and not to the screen,
    // so it can still be used for the second activity.
    auto& nodding = *hubs[0]->At(3).Motors()[0];
    EXPECT_EQ(nodding.Zero() + nodding.Position(), 0);
    auto& book = dynamic_cast<NoteBookWidget&>(*Widgets()[0]);
    // Two different waiting times, so that the song is left at different points of the nodding.
    for (int frames : {152, 168}) {
        book.pages->TurnToIndex(2);
        Frames(frames);
        book.pages->TurnToIndex(0);
        Frames(100);
        EXPECT_EQ(nodding.Zero() + nodding.Position(), 0) << "the head must not stay bowed when its song is left";
    }
    LeaveScreen();

    openFrereJacques(packaged[1]);
    for (auto tone : {"C4", "D4", "E4", "C4", "C4", "D4", "E4", "C4", "E4", "F4", "G4"}) {
        Frames(20);
        // Joins the names of all clips that are playing, because the tone before may still fade
        // while the expected one sounds.
        std::string heard;
        for (auto source : AudioPlaybackEngine::Instance->GetObject().FindAllInChildren<Engine::AudioSource>())
            if (source->IsPlaying())
                heard += source->GetClip()->name + " ";
        EXPECT_THAT(heard, testing::HasSubstr(tone));
        Frames(60);
        // A hand that comes near and goes away asks for the next tone. The first tone needs no
        // hand.
        for (double distance : {1, 10}) {
            hubs[0]->At(2).SetReading(8, {-1, distance, 0, 0});
            Frames(10);
        }
    }
    Frames(60);
    EXPECT_EQ(nodding.Zero() + nodding.Position(), 0);
    LeaveScreen();
}

TEST_F(PackagedActivities, PlayAnotherSongAsSoonAsItIsOpen) {
    OpenNamed("Listen");
    auto& book = dynamic_cast<NoteBookWidget&>(*Widgets()[0]);
    // Runs at most the given number of frames and stops at the first one in which the song plays,
    // so the number is a limit for the delay and not a fixed wait.
    auto isHeard = [&](int frames) {
        auto& song = *world.Scene().FindChild("Song")->Find<Engine::AudioSource>();
        for (; frames > 0 && !song.IsPlaying(); --frames) {
            Engine::FinishDecoding();
            Frame();
        }
        return song.IsPlaying();
    };
    // Returns as soon as the page has turned, so that the calls below can leave a page and come
    // back to it without any further wait.
    auto turn = [&](Engine::Ref<Engine::Button>& button) {
        button->Submit();
        Until([&] { return !book.pages->IsPageTurning(); });
    };
    book.pages->TurnToIndex(5);
    Frames(100);
    ASSERT_TRUE(isHeard(40));
    Frames(250);
    turn(book.rightButton);
    EXPECT_TRUE(isHeard(40)) << "the next song, which is slower, must play";
    for (int i = 0; i < 4; ++i) {
        // Waits 60, 65, 70 and 75 frames, so that the song is left at different points of its
        // beat.
        Frames(60 + 5 * i);
        turn(book.leftButton);
        turn(book.rightButton);
        EXPECT_TRUE(isHeard(60)) << "a song must play again, even if its page was left for less than a beat";
    }
    LeaveScreen();
}

// On a phone, the cells of a pad shrink until 16 × 8 of them fit. Widgets must not overlap each other, nor the buttons
// in the upper corners of the screen.
TEST_F(PackagedActivities, FitPhones) {
    constexpr float cell = 80;
    Engine::Screen::Current().size = Vector2{16, 8} * cell;
    // Makes a cell 7.5 mm wide, as an inch has 25.4 mm: 80 dots at about 271 dots per inch.
    Engine::Screen::Current().dotsPerInch = 25.4f / 7.5f * cell;
    for (auto& packaged : Packaged()) {
        SCOPED_TRACE(packaged.GetName());
        // Opens the packaged pad itself, without the copy that Open makes for new activities,
        // because only the layout matters here.
        activity = std::make_shared<Activity>(packaged);
        OpenScreen();
        // The buttons take up 8 or 5 cells at the right of the two top rows. With 8 cells, their
        // area reaches from x = 640 to 1280 and from y = 480 to 640.
        float buttons = packaged.GetMetaData().IsControllerEditingAllowed ? 8 : 5;
        Pieces pieces{{"the way back", {0, 6 * cell, 2 * cell, 2 * cell}},
                      {"the buttons", {(16 - buttons) * cell, 6 * cell, buttons * cell, 2 * cell}}};
        for (auto& widget : Widgets()) {
            auto area = widget->Rect().WorldArea();
            // Allows one unit beyond the edges of the screen, for rounding.
            EXPECT_GT(area.x, -1);
            EXPECT_GT(area.y, -1);
            EXPECT_LT(area.Max().x, 16 * cell + 1);
            EXPECT_LT(area.Max().y, 8 * cell + 1);
            if (widget->Kind->Id != WidgetId::Fog) // fog may cover other widgets
                pieces.emplace_back(widget->GetObject().Name(), area);
        }
        ExpectApart(pieces);
        LeaveScreen();
    }
}

} // namespace
