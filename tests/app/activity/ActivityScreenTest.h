/*
 * Provides the fixtures for tests that open a complete activity screen on an activity in a
 * temporary folder. `ActivityScreenTest` stores a small program, and `OpenScreen` shows it and
 * sets `view`, which the helpers for buttons depend on. `ControlPadTest` builds on this for pads
 * with widgets and adds touches, the widget library and a proper way to leave. Whatever a test
 * wants to find stored must be written before the screen opens. `TestRoot` sits at the top and
 * records the events by which tests notice that the screen was left.
 */
#pragma once

#include "app/activities/ActivityPersistence.h"
#include "app/activity/ActivityScreen.h"
#include "app/agents/Root.h"
#include "app/dialogs/NotificationViews.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "tests/qbe/bridge/BridgeTest.h"

namespace Kinetra {

// Stands in for the root of the app and filters its events. Tracked names and "exit" are collected
// in `events`, requests for the connection center button, touch events and other tracking are
// dropped, and the rest reaches `Root::Notify`, which opens controls as usual.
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

class ActivityScreenTest : public Programming::BridgeTest {
protected:
    TestRoot& root = NewObject("Root").Add<TestRoot>();
    // Must be declared after `root`, because members are initialized in the order of their
    // declaration and this one uses `root.wayBack`.
    Common::NotificationPresenter notifications{std::make_shared<KinetraNotificationViewFactory>(root.wayBack)};
    std::shared_ptr<Activity> activity;
    SettingsProvider settings;
    // Null until `OpenScreen` has run. After the screen was left, it refers to a view that is
    // gone, so open the screen again before using it.
    ActivityPresentation* view = nullptr;

    // Writes the project and its metadata to the folder first and then creates the activity on
    // that directory, so each test starts with the same stored state.
    explicit ActivityScreenTest(std::initializer_list<Voxa::DeviceType> hubs = {Voxa::DeviceType::Hub128})
        : BridgeTest(hubs) {
        AddActivityScreen(root.agents, *bridge, settings, notifications);
        auto directory =
            std::make_shared<ActivityDirectory>(folder / "data" / "Activities" / "one", Common::Guid::New());
        directory->SetSaveStrategy(Programming::SaveStrategy::NormalSave);
        Programming::PProject program;
        program.metaData = std::make_shared<Programming::PMetaData>();
        program.program = std::make_shared<Programming::PProgram>();
        program.program->mainCanvas = Programming::CanvasText::Read("Start");
        program.ProjectLocation = directory;
        Programming::PersistenceManager::SaveProjectToDisk(program);
        directory->SaveActivityMetaData({});
        activity = std::make_shared<Activity>(directory);
    }
    // Replaces the stored program. Call this before `OpenScreen`.
    void PutProgram(const std::string& program) {
        auto project = Programming::PersistenceManager::LoadProject(activity->GetActivityDirectory(), {});
        project.program->mainCanvas = Programming::CanvasText::Read(program);
        Programming::PersistenceManager::SaveProjectToDisk(project);
    }
    // Lets 15 frames pass before it looks for the view. `view` becomes null if the screen does not
    // exist by then.
    void OpenScreen() {
        root.Open<ActivityControl>({activity, {}});
        Frames(15);
        view = root.GetObject().FindInChildren<ActivityPresentation>();
    }
    // Submits the button directly, without a touch, so it works even if something covers the
    // button. A failed `ASSERT_TRUE` ends this helper and not the calling test, which goes on
    // without the press.
    void Press(Engine::Ref<Engine::Button>& button) {
        ASSERT_TRUE(button->GetObject().IsActive());
        button->Submit();
        Frame();
    }
    // Joins the names of the active buttons in the order of the list, not by their place on the
    // screen. Each name ends with a space: an active start button and an active button for the pad
    // give "start to pad ".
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

// Tests activities that open on their control pad. The positions of fingers are in pixels.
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
    // The screen is shared by all tests of the process, so the density set above and any size set
    // by a test must not reach the next one.
    ~ControlPadTest() override { Engine::Screen::Current() = {}; }

    // Also finds the pad while the code canvas hides it. The screen must be open, because the
    // result is dereferenced.
    PlaySpacePresentation& Pad() {
        return *root.GetObject().FindInChildren<PlaySpacePresentation>(Engine::Inactive::Include);
    }
    std::vector<Engine::Ref<AbstractWidget>> Widgets() { return Pad().layoutSpace->Widgets(); }
    static Vector2 MiddleOf(const AbstractWidget& widget) { return widget.Rect().WorldArea().Center(); }
    bool usesMouse = false; // whether `Finger` and `Move` use the mouse instead of a finger
    void Finger(Phase phase, Vector2 place) {
        auto& device = Engine::DeviceInput::Current();
        usesMouse ? device.Mouse(Engine::Pointer::LeftButton, phase, place) : device.Touch(0, phase, place);
        Frame();
    }
    // Drags in five equal steps of one frame each and then waits 30 frames for the widget to
    // settle. With equal points it is a tap in place.
    void Move(Vector2 from, Vector2 to) {
        Finger(Phase::Down, from);
        for (int i = 1; i <= 5; ++i)
            Finger(Phase::Move, Engine::Lerp(from, to, float(i) / 5));
        Finger(Phase::Up, to);
        Frames(30);
    }
    // Stores a pad with a single widget. `kind` is a value of `WidgetId`. Call this before `OpenScreen`.
    void PutWidget(int kind, Vector2 origin) {
        WidgetItem widget;
        widget.WidgetId = kind;
        widget.Origin = origin;
        WidgetMapWriter::Write({widget}, *activity->GetActivityDirectory());
    }
    // Adds widgets from the widget library. `kinds` contains values of `WidgetId`.
    void Choose(const std::vector<int>& kinds) {
        Confirm(kinds);
        Frames(60);
    }
    // Taps the add button that fits the state of the pad, picks the kinds and submits. It returns
    // without another frame, so a test can act before the new widgets are saved, whereas `Choose`
    // waits.
    void Confirm(const std::vector<int>& kinds) {
        bool isFirst = Pad().firstAddButton->GetObject().IsActive();
        Vector2 middle = (isFirst ? Pad().firstAddButton->Rect() : Pad().addButton->Rect()).WorldArea().Center();
        Move(middle, middle);
        Frames(20);
        auto& library = *root.GetObject().FindInChildren<WidgetLibraryPresentation>();
        auto variants = GeneratePermutationData(LoadPropertySets());
        for (int kind : kinds)
            library.OnWidgetPreviewClicked(std::ranges::find(variants, kind, &WidgetPermutationData::WidgetId) -
                                           variants.begin());
        library.confirmButton->Submit();
    }
    void LeaveScreen() {
        // Removes an "exit" from an earlier visit, which would otherwise end the wait below at
        // once.
        root.events.clear();
        // During editing, the back button just ends the editing, so this has to happen first.
        if (view->endEditingButton->GetObject().IsActive())
            Press(view->endEditingButton);
        Press(view->backButton);
        pictures.GoOn();
        Until([&] { return !root.events.empty() && root.events.back() == "exit"; });
    }
};

} // namespace Kinetra
