/*
 * Opens the naming views for activities and widgets as a user would and records which events they
 * send. The fixture registers both controls and a listener with the root agent, then creates each
 * naming control as a child of the listener, so that its events climb up to it. Taps, typed text
 * and the Back key go through the simulated input. Tests compare the view or the recorded text
 * after some frames have passed, because the views open, close and move over time.
 */
#include "app/dialogs/Naming.h"

#include "app/agents/Root.h"
#include "engine/ui/Keyboard.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Kinetra;
using namespace Engine;

namespace {

// Records the events of a naming agent.
struct Listener final : Control<Presentation> {
    explicit Listener(std::string& newHeard) : heard(newHeard) {}
    // Adds a name or "cancelled" to the record and ends the climb there. Other events continue
    // upwards.
    Climb OnNotify(const EventPtr& event) override {
        if (auto selected = As<NamingEvents::NameSelected>(event))
            heard += selected->Name + "|";
        else if (As<NamingEvents::RenameCancelled>(event) || As<ActivityCreationEvents::Cancelled>(event))
            heard += "cancelled|";
        else
            return Climb::Continue;
        return Climb::Break;
    }
    using AnyControl::CreateChild;
    // The text belongs to the fixture, so tests can read it without access to the listener.
    std::string& heard;
};

class NamingTest : public TouchStage {
protected:
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    Keyboard keyboard{loop};
    Root& root = NewObject("Root").Add<Root>();
    std::string heard;
    Ref<Listener> listener;
    // The activity control gets these names through a callback, so it can tell which ones are
    // taken.
    std::vector<std::string> used{"Rover", "Crane"};

    NamingTest() {
        Screen::Current().size = {1280, 800};
        root.agents.Add<Listener>(
            [](Presentation&) {
                return Node{"Screen", Canvas(CanvasLook{.reference = {1280, 800}})};
            },
            [this] { return Listener(heard); });
        root.agents.Add<ActivityNamingControl>(NamingTemplate, [this](NamingOptions& options) {
            return ActivityNamingControl(options, [this] { return used; });
        });
        root.agents.Add<WidgetNamingControl>(NamingTemplate,
                                             [](NamingOptions& options) { return WidgetNamingControl(options); });
        listener = root.Open<Listener>();
    }
    // The screen is shared by the whole process, so the size must not leak into the next test.
    ~NamingTest() override { Screen::Current() = {}; }

    template <class TControl>
    NamingPresentation& Open(NamingOptions options) {
        // The parent matters: a control that is opened elsewhere would not report to the listener.
        listener->CreateChild<TControl>(listener->GetObject(), std::move(options));
        Frames(40);
        return *world.Find<NamingPresentation>();
    }
    static Vector2 CenterOf(const Component& part) { return part.Rect().WorldArea().Center(); }
    void Back() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Frames(40);
    }
    // Reading also empties the record, so each check sees just what came since the last one.
    std::string Heard() { return std::exchange(heard, {}); }
};

TEST_F(NamingTest, AnActivityGetsANameThatIsFree) {
    // An activity may keep its own name although "Rover" is in the list, but "Crane" belongs to
    // another one and becomes "Crane 1".
    for (auto& [before, typed, wanted] : {std::array{"Rover", "Rover", "Rover"}, {"Rover", "Crane", "Crane 1"}}) {
        auto& view = Open<ActivityNamingControl>({before, true});
        EXPECT_EQ(view.GetInput(), before);
        view.SetName(typed);
        Tap(CenterOf(*view.setNameButton));
        // The view is already closing, so the second tap must not send the name again.
        Tap(CenterOf(*view.setNameButton));
        Frames(40);
        EXPECT_EQ(Heard(), std::string(wanted) + "|");
    }
    auto& page = Open<ActivityNamingControl>({});
    EXPECT_FALSE(page.GetInput().empty());
    EXPECT_EQ(page.closeButton.Get(), nullptr);
}

TEST_F(NamingTest, NoMoreCanBeTypedThanAnActivityKeeps) {
    auto& view = Open<ActivityNamingControl>({"Rover", true});
    Tap(CenterOf(*view.inputField));
    DeviceInput::Current().TextEntered("Night explorer");
    Frame();
    // The typed text replaces "Rover" and is cut from 14 to 12 characters.
    EXPECT_EQ(view.GetInput(), "Night explor");
}

TEST_F(NamingTest, ALongHintFitsIntoTheField) {
    auto& view = Open<ActivityNamingControl>({});
    view.SetInputHint("In some languages, this takes more words");
    EXPECT_LE(view.inputHint->PreferredWidth(), view.inputHint->Rect().Width() + 0.1f);
}

TEST_F(NamingTest, ACardClosesByItsButtonAndByTheBackKey) {
    Tap(CenterOf(*Open<WidgetNamingControl>({"Arm", true}).closeButton));
    Frames(40);
    EXPECT_EQ(Heard(), "cancelled|");
    Open<ActivityNamingControl>({"Rover", true});
    Back();
    EXPECT_EQ(Heard(), "cancelled|");
    EXPECT_EQ(world.Find<NamingPresentation>(Inactive::Include), nullptr);
}

TEST_F(NamingTest, TheFieldStandsAboveTheKeyboardUntilTheButtonIsReleased) {
    auto& view = Open<WidgetNamingControl>({"Arm", true});
    // The height at rest, which the field must reach again at the end of the test.
    float low = CenterOf(*view.inputField).y;
    Tap(CenterOf(*view.inputField));
    Frames(30);
    EXPECT_GT(CenterOf(*view.inputField).y, 650);
    // The four escaped bytes are one emoji in UTF-8. The field drops it and keeps the "s".
    DeviceInput::Current().TextEntered("\xF0\x9F\x98\x80s");
    Frame();
    // The button is measured after the field has moved up, since its place may have changed, too.
    Vector2 button = CenterOf(*view.setNameButton);
    Down(button);
    Frames(30); // a slow tap must work, too
    Up(button);
    Frames(40);
    EXPECT_EQ(Heard(), "s|");

    auto& next = Open<WidgetNamingControl>({"Arm", true});
    Tap(CenterOf(*next.inputField));
    Frames(30);
    // A tap beside the field ends the typing, and the field goes back down.
    Tap({20, 700});
    Frames(30);
    EXPECT_FLOAT_EQ(CenterOf(*next.inputField).y, low);
}

TEST_F(NamingTest, ADoubleTapOnTheFieldBeginsTheTyping) {
    auto& locker = NewObject("Locker").Add<Common::InteractionLocker>();
    locker.Initialize(nullptr);
    // With this link, a lock really stops the simulated pointers. Without it, the test would pass
    // even if the view locked out the second tap.
    locker.InteractionStatusChanged.Add([this](bool isEnabled) { pointers.SetOn(isEnabled); });
    auto& view = Open<ActivityNamingControl>({});
    Vector2 field = CenterOf(*view.inputField);
    Tap(field);
    Frames(15);
    Tap(field);
    EXPECT_TRUE(view.inputField->IsEditing());
}

} // namespace
