#include "app/pad/library/WidgetPermutations.h"
#include "app/pad/widgets/Tiles.h"
#include "app/pad/widgets/WidgetKinds.h"
#include "engine/services/Culture.h"
#include "engine/services/Storage.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "engine/ui/Animator.h"
#include "engine/ui/controls/Slider.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/RandomPlay.h"
#include "tests/engine/ui/TouchStage.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

#include <numbers>
#include <random>

namespace Kinetra {
namespace {

using testing::ElementsAre;

// Stands for a program that exchanges values with widgets over one channel.
template <class T>
struct Program {
    int address;
    std::vector<T> heard;
    Programming::EventSubscriber<T> ears{address, [this](const T& value) { heard.push_back(value); }};

    explicit Program(int newAddress) : address(newAddress) { heard.clear(); }
    void Say(T value) { Programming::EventTrigger<T>(address).TriggerEvent(value); }
    std::vector<T> Heard() { return std::exchange(heard, {}); }
};

// Creates widgets and touches them. Each test uses its own channels, because a channel keeps its last value.
class Widgets : public TouchStage {
protected:
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    WidgetFactory factory{canvas.GetObject()};

    // Creates a widget in the lower left corner. A cell has 100 pixels.
    AbstractWidget& New(int id, const WidgetConfiguration& configuration = {}, std::optional<int> address = {}) {
        canvas.SetScaleFactor(100);
        auto& widget = *factory.Create(id);
        widget.BindToChannel(address);
        widget.ApplyConfiguration(configuration);
        widget.Initialize();
        return widget;
    }
    static float KnobOf(AbstractWidget& widget) { return widget.GetObject().FindInChildren<Engine::Slider>()->Value(); }
};

TEST_F(Widgets, TellTheProgramWhenTheyArePressed) {
    Program<bool> program(1001);
    auto& button = New(WidgetId::Button, {}, program.address);
    Down({150, 150});
    EXPECT_THAT(program.Heard(), ElementsAre(true));
    Up({150, 150});
    EXPECT_THAT(program.Heard(), ElementsAre(false));
    button.BindToChannel(1002);
    Tap({150, 150});
    EXPECT_TRUE(program.Heard().empty());
}

TEST_F(Widgets, GoOnWithTheButtonThatIsStillHeld) {
    Program<float> program(1021);
    New(WidgetId::PlusMinus, {}, program.address);
    constexpr Vector2 plus{200, 450}, minus{200, 150};
    Down(plus, 0);
    Down(minus, 1);
    EXPECT_THAT(program.Heard(), ElementsAre(100, -100));
    Up(plus, 0);
    EXPECT_TRUE(program.Heard().empty());
    Up(minus, 1);
    EXPECT_THAT(program.Heard(), ElementsAre(0));
    Down(plus, 0);
    Tap(minus, 1);
    Frame();
    EXPECT_EQ(program.Heard().back(), 100);
    Up(plus, 0);
    EXPECT_THAT(program.Heard(), ElementsAre(0));
}

TEST_F(Widgets, ALatchIsSwitchedOffByTheProgramOnly) {
    Program<bool> program(1901);
    auto& latch = New(WidgetId::Latch, {}, program.address);
    Tap({250, 100});
    EXPECT_THAT(program.Heard(), ElementsAre(true));
    Tap({250, 100});
    EXPECT_TRUE(program.Heard().empty());
    program.Say(false);
    program.Heard();
    Tap({250, 100});
    EXPECT_THAT(program.Heard(), ElementsAre(true));
    latch.SetInteractable(false);
    latch.ResetWidget();
    latch.SetInteractable(true);
    program.Heard();
    Tap({250, 100});
    EXPECT_THAT(program.Heard(), ElementsAre(true));
}

TEST_F(Widgets, SlideByFingerAndByProgram) {
    Program<float> program(1003);
    WidgetConfiguration staying, returning, jumping;
    returning.ReturnToZero = jumping.ReturnToZero = jumping.InstantReset = true;
    auto& slider = New(WidgetId::Slider, returning, program.address);
    program.Heard();
    Down({100, 300});
    Move({100, 500});
    float top = KnobOf(slider);
    EXPECT_GT(top, 50);
    program.Say(-70);
    EXPECT_EQ(KnobOf(slider), top) << "a held knob stays under its finger";
    program.Heard();
    Up({100, 500});
    EXPECT_THAT(program.Heard(), ElementsAre(0)) << "the program must receive 0 at once, even if the knob moves slowly";
    Frames(3);
    EXPECT_NE(KnobOf(slider), 0);
    Frames(40);
    EXPECT_EQ(KnobOf(slider), 0);

    program.Say(40);
    EXPECT_THAT(program.Heard(), ElementsAre(40, 40));
    Frames(40);
    EXPECT_EQ(KnobOf(slider), 40);

    slider.ApplyConfiguration(jumping);
    Down({100, 500});
    Up({100, 500});
    EXPECT_EQ(KnobOf(slider), 0);
    slider.ApplyConfiguration(staying);
    Down({100, 500});
    Up({100, 500});
    EXPECT_GT(KnobOf(slider), 50);
    Down({100, 500});
    program.Say(-70);
    Up({100, 500});
    Frames(40);
    EXPECT_EQ(KnobOf(slider), -70) << "the knob must show the value that the program receives";

    // Disabling a slider must release its knob, because a disabled slider is not notified when the finger is lifted.
    slider.ApplyConfiguration(jumping);
    Down({100, 500});
    slider.SetInteractable(false);
    EXPECT_EQ(KnobOf(slider), 0);
}

TEST_F(Widgets, GoBackHoweverManyFingersHeldThem) {
    Program<float> program(1020);
    WidgetConfiguration returning;
    returning.ReturnToZero = returning.InstantReset = true;
    auto& slider = New(WidgetId::Slider, returning, program.address);
    for (int first : {0, 1}) {
        Down({100, 400}, 0);
        Down({100, 200}, 1);
        Move({100, 220}, 1);
        Move({100, 500}, 0);
        EXPECT_GT(KnobOf(slider), 50) << "the first finger must control the knob";
        Up({100, 400}, first);
        Move({100, 450}, 1 - first);
        Up({100, 450}, 1 - first);
        EXPECT_EQ(KnobOf(slider), 0);
        EXPECT_EQ(program.Heard().back(), 0);
    }
    // If the program restarts while a finger holds the knob, the value must still end at 0.
    Down({100, 400});
    slider.ResetWidget();
    Move({100, 500});
    Up({100, 500});
    EXPECT_EQ(program.Heard().back(), 0);
}

TEST_F(Widgets, ShowWhatWasSaidBeforeTheyCame) {
    Program<float> program(1004);
    program.Say(60);
    EXPECT_EQ(KnobOf(New(WidgetId::Slider, {}, program.address)), 60);

    Program<KeyChannel::Pair> digger(1099);
    digger.Say({0, 1});
    New(WidgetId::Mud, {}, digger.address);
    digger.Heard();
    Frames(120);
    EXPECT_TRUE(digger.Heard().empty()) << "commands from before the widget existed must be ignored";
}

TEST_F(Widgets, TakeNoTouchesFromTheirNeighbours) {
    for (auto kind : WidgetKinds::All()) {
        if (kind->Id == WidgetId::SongBookToListen || kind->Id == WidgetId::SongBookToPlay)
            continue; // a book fills the whole screen
        auto& widget = New(kind->Id);
        auto area = widget.Rect().WorldArea();
        constexpr float halfACell = 50;
        for (Vector2 side : {Vector2{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            Vector2 beside = area.Center() + side * (area.Size() / 2 + Vector2{halfACell, halfACell});
            EXPECT_TRUE(Engine::Pointers::HitTest(beside).empty()) << "kind " << kind->Id;
        }
        widget.Dispose();
    }
}

TEST_F(Widgets, MayEndInTheirOwnHandlers) {
    constexpr int address = 1005;
    Engine::Ref<AbstractWidget> button = New(WidgetId::Button, {}, address);
    Programming::EventSubscriber<bool> program(address, [&](bool) {
        if (button)
            button->Dispose();
    });
    Tap({150, 150});
    Programming::EventTrigger<bool>(address).TriggerEvent(true);
    Frame();
    factory.ResetWidgets();
    EXPECT_THAT(errors, testing::IsEmpty());
    LogRecorder log;
    EXPECT_EQ(factory.Create(12345), nullptr);
    EXPECT_EQ(log.Count("ERROR Widget prefab with ID = 12345 not found in WidgetItemList"), 1);
}

// Widgets are created, changed and deleted at random while they exchange values with the program. Deleted widgets must
// not stay subscribed.
TEST_F(Widgets, LeaveNothingOnTheBus) {
    RandomPlay random{std::random_device()(), 2000};
    constexpr int first = 1200, addresses = 6;
    auto kinds = WidgetKinds::All();
    std::vector<Engine::Ref<AbstractWidget>> widgets;
    auto anyAddress = [&] { return first + int(random() % addresses); };
    int depth = 0;
    std::function<void()> step = [&] {
        if (depth > 3)
            return;
        ++depth;
        std::erase_if(widgets, [](auto& widget) { return !widget || widget->IsGone(); });
        auto widget = widgets.empty() ? nullptr : widgets[random() % widgets.size()].Get();
        float value = float(int(random() % 250) - 125);
        switch (random() % 9) {
        case 0:
        case 1:
            if (widgets.size() < 8)
                widgets.emplace_back(New(kinds[random() % kinds.size()]->Id, {}, anyAddress()));
            break;
        case 2:
            if (widget)
                widget->Dispose();
            break;
        case 3:
            if (widget)
                widget->BindToChannel(random() % 4 ? std::optional(anyAddress()) : std::nullopt);
            break;
        case 4:
            factory.ResetWidgets();
            break;
        case 5:
            Programming::EventTrigger<bool>(anyAddress()).TriggerEvent(value > 0);
            break;
        case 6:
            Programming::EventTrigger<KeyChannel::Pair>(anyAddress())
                .TriggerEvent(KeyChannel::Pair(int(random() % 5), value));
            break;
        case 7:
            Programming::EventMediator::Instance().RequestEvent(anyAddress());
            break;
        default:
            Programming::EventTrigger<float>(anyAddress()).TriggerEvent(value);
        }
        --depth;
    };
    std::vector<Engine::Connection> program;
    for (int address = first; address < first + addresses; ++address)
        program.push_back(Programming::EventMediator::Instance().Subscribe(address, [&](const std::any&) {
            if (random() % 5 == 0)
                step();
        }));
    for (int i = 0; i < random.Steps && errors.empty(); ++i) {
        step();
        if (random() % 3 == 0)
            Tap({float(random() % 600), float(random() % 600)});
        if (random() % 2)
            Frame();
    }
    program.clear();
    for (auto& widget : widgets)
        if (widget)
            widget->Dispose();
    for (int address = first; address < first + addresses; ++address) {
        int answers = 0;
        auto ears = Programming::EventMediator::Instance().Subscribe(address, [&](const std::any&) { ++answers; });
        answers = 0;
        Programming::EventMediator::Instance().RequestEvent(address);
        EXPECT_EQ(answers, 0);
    }
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Widgets, KeepTheirValueWhenAProgramAsksForIt) {
    Program<float> program(1023);
    auto& slider = New(WidgetId::Slider, {}, program.address);
    New(WidgetId::Lamp, {}, program.address);
    program.Say(-50);
    program.ears.RequestEvent();
    EXPECT_EQ(program.Heard().back(), -50);
    Frames(40);
    EXPECT_EQ(KnobOf(slider), -50);
}

TEST_F(Widgets, SwitchAndCountStates) {
    Program<bool> switched(1010);
    New(WidgetId::Toggle, {}, switched.address);
    Tap({250, 100});
    switched.Say(false);
    Tap({250, 100});
    EXPECT_THAT(switched.Heard(), ElementsAre(true, false, true));

    Program<float> counted(1011);
    auto& signs = New(WidgetId::MultiStateButton, {}, counted.address);
    for (int i = 0; i < 3; ++i)
        Tap({150, 150});
    EXPECT_THAT(counted.Heard(), ElementsAre(1, 2, 0));
    counted.Say(7.9f);
    Tap({150, 150});
    EXPECT_THAT(counted.Heard(), ElementsAre(7.9f, 2));
    counted.Say(-5);
    signs.ResetWidget();
    Tap({150, 150});
    EXPECT_EQ(counted.Heard().back(), 1);
}

TEST_F(Widgets, AddWhatADialWasTurned) {
    Program<float> program(1012);
    auto& dial = New(WidgetId::Dial, {}, program.address);
    program.Say(50);
    program.Heard();
    Down({300, 350});
    Move({310, 350});
    Move({350, 300});
    Up({350, 300});
    EXPECT_NEAR(program.Heard().back(), 71.86f, 0.1f)
        << "this is an angle of 78.7 degrees, measured from the start of the drag";
    program.Say(99);
    Down({300, 350});
    Move({310, 350});
    Move({350, 300});
    Up({350, 300});
    EXPECT_EQ(program.Heard().back(), 100);
    dial.ResetWidget();
    Frames(30);
    EXPECT_THAT(program.Heard(), ElementsAre(0));
}

TEST_F(Widgets, TurnADialAsFarAsTheFinger) {
    Program<float> program(1029);
    New(WidgetId::SmallDial, {}, program.address);
    constexpr Vector2 middle{150, 156.25f}; // a little higher than the middle of the plate
    auto at = [=](float degrees) {
        float angle = degrees * std::numbers::pi_v<float> / 180;
        return middle + Vector2{std::sin(angle), std::cos(angle)} * 80;
    };
    for (float step : {3.0f, 45.0f}) { // a slow and a fast finger
        Down(at(0));
        for (float angle = step; angle <= 90; angle += step)
            Move(at(angle));
        EXPECT_NEAR(program.Heard().back(), 25, 0.1f);
        Move(at(0));
        Up(at(0));
        EXPECT_NEAR(program.Heard().back(), 0, 0.1f);
    }
    Down(middle);
    Move(middle + Vector2{3, 0});
    Up(middle);
    EXPECT_TRUE(program.Heard().empty()) << "a finger that trembles in the middle must not turn the dial";
}

TEST_F(Widgets, GoOnTurningADialWhenTheProgramRestarts) {
    Program<float> program(1025);
    auto& dial = New(WidgetId::Dial, {}, program.address);
    Down({440, 300});
    Move({430, 300});
    Move({300, 170});
    EXPECT_NEAR(program.Heard().back(), 25, 0.1f);
    for (int i = 0; i < 2; ++i)
        dial.ResetWidget();
    EXPECT_EQ(program.Heard().back(), 0);
    Frames(40);
    Move({170, 300});
    EXPECT_NEAR(program.Heard().back(), 25, 0.1f);
    Up({170, 300});
    // A finger grabs the dial while the dial is still turning back to zero.
    dial.ResetWidget();
    Frames(3);
    Down({440, 300});
    Move({300, 170});
    EXPECT_NEAR(program.Heard().back(), 25, 0.1f) << "the first movement must count";
    Up({300, 170});
}

TEST_F(Widgets, SpringBackWhenAJoystickIsLetGo) {
    using Engine::Vector2;
    Program<Vector2> program(1013);
    auto& joystick = New(WidgetId::Joystick, {}, program.address);
    Down({300, 300});
    Move({900, 300});
    EXPECT_NEAR(program.Heard().back().x, 100, 0.01f) << "a push within a single frame must count";
    program.Say({0, 50});
    program.Heard();
    joystick.GetObject().SetActive(false); // a hidden joystick is not notified when the finger is lifted
    Frames(60);
    EXPECT_EQ(program.Heard().back(), Vector2());
    joystick.GetObject().SetActive(true);
    Up({900, 300});
    program.Say({100, 100});
    EXPECT_EQ(program.Heard().size(), 1u);
    Down({300, 300});
    Move({300, 320});
    Move({300, 900});
    EXPECT_NEAR(program.Heard().back().y, 100, 0.01f);
    Up({300, 900});
    Frames(60);
    Down({300, 300});
    for (float y : {303.0f, 306.0f, 309.0f, 312.0f, 300.0f})
        Move({300, y});
    EXPECT_NEAR(program.Heard().back().y, 0, 0.01f) << "the handle must return with a slow finger";
}

// For example, another child's hub has just been connected, which restarts the program.
TEST_F(Widgets, StayInTheHandWhenTheProgramRestarts) {
    using Engine::Vector2;
    Program<Vector2> steering(1022);
    Program<float> speed(1023);
    WidgetConfiguration returning;
    returning.ReturnToZero = true;
    for (int kind : {WidgetId::Joystick, WidgetId::Slider}) {
        bool isJoystick = kind == WidgetId::Joystick;
        auto& widget = New(kind, returning, isJoystick ? steering.address : speed.address);
        auto value = [&] { return isJoystick ? steering.heard.back().y : speed.heard.back(); };
        Vector2 middle = widget.Rect().WorldArea().Center(), up{0, 100};
        Down(middle);
        Move(middle + up);
        float before = value();
        EXPECT_GT(before, 20);
        widget.ResetWidget();
        EXPECT_EQ(value(), 0);
        Frames(40);
        Move(middle + up * 1.05f);
        EXPECT_GE(value(), before) << "kind " << kind;
        Up(middle + up);
        Frames(40);
        EXPECT_EQ(value(), 0);
        widget.Dispose();
    }
}

TEST_F(Widgets, OpenADoorOnceTheProgramAllowsIt) {
    Program<KeyChannel::Pair> program(1014);
    auto& door = New(WidgetId::Door, {}, program.address);
    Tap({150, 150});
    EXPECT_TRUE(program.Heard().empty());
    program.Say({1, 1});
    program.Heard();
    Tap({150, 150});
    Tap({150, 150});
    EXPECT_THAT(program.Heard(), ElementsAre(std::pair(0, 1.0f), std::pair(0, 0.0f)));
    // The program locks the door. The end of editing enables all widgets, but must not unlock the door.
    program.Say({1, 0});
    door.SetInteractable(false);
    door.SetInteractable(true);
    program.Heard();
    Tap({150, 150});
    EXPECT_TRUE(program.Heard().empty());
}

TEST_F(Widgets, UseUpAndRegainTheirChargeOnHiddenPadsToo) {
    Program<bool> turbo(1009);
    Program<float> level(1009);
    New(WidgetId::Charge, {}, turbo.address).GetObject().SetActive(false);
    EXPECT_THAT(level.heard, ElementsAre(100)) << "programs must not read 0 before the first change";
    turbo.Say(true);
    Frames(90);
    EXPECT_EQ(std::ranges::min(level.heard), 0);
    Frames(90);
    EXPECT_EQ(level.Heard().back(), 100);
    Programming::EventMediator::Instance().RequestEvent(turbo.address);
    Frames(10);
    EXPECT_EQ(level.Heard().back(), 100) << "a command must not be carried out again when its value is requested";
}

TEST_F(Widgets, RoarWhileTheyBurn) {
    constexpr int address = 1902;
    auto& sound = *New(WidgetId::Charge, {}, address).GetObject().FindInChildren<Engine::AudioSource>();
    Engine::FinishDecoding();
    Programming::EventTrigger<bool>(address).TriggerEvent(true);
    Frames(30);
    EXPECT_TRUE(sound.IsPlaying());
    Frames(90);
    EXPECT_FALSE(sound.IsPlaying()) << "the sound must end with the charge";
}

TEST_F(Widgets, CountInWholeNumbersToTheirDecimals) {
    Program<float> program(1903);
    auto& text = *New(WidgetId::NumberDisplay, {}, program.address).GetObject().FindInChildren<Engine::Text>();
    program.Say(50.5f);
    for (int frame = 0; frame < 60; ++frame) {
        Frame();
        if (text.GetText().find('.') != std::string::npos) {
            EXPECT_EQ(text.GetText(), "50.5");
        }
    }
    EXPECT_EQ(text.GetText(), "50.5");
    program.Say(50.7f);
    Frame();
    EXPECT_EQ(text.GetText(), "50.7") << "a small change must not show whole numbers, because these would flicker";
}

TEST_F(Widgets, ShowLongNumbersAsTheyAre) {
    Program<float> program(1904);
    auto& text = *New(WidgetId::NumberDisplay, {}, program.address).GetObject().FindInChildren<Engine::Text>();
    constexpr float largest = std::numeric_limits<float>::max(); // the result of a division by 0
    for (auto [number, shown] :
         {std::pair(33554432.0f, "33554432"), {400000000.0f, "400000000"}, {largest, "∞"}, {-largest, "-∞"}}) {
        program.Say(number);
        Frames(150);
        EXPECT_EQ(text.GetText(), shown);
    }
}

TEST_F(Widgets, ShowNumbersInFullSizeInAllLanguages) {
    // For example, Swedish numbers have a minus sign of three bytes.
    struct : Engine::Cultures {
        std::string Number(const Engine::Culture&, double, int) const override { return "−50"; }
    } swedish;
    Program<float> program(1043);
    auto& text = *New(WidgetId::NumberDisplay, {}, program.address).GetObject().FindInChildren<Engine::Text>();
    float fullSize = text.Style().size;
    Engine::Cultures::SetKnown(&swedish);
    program.Say(-50);
    Frames(30);
    Engine::Cultures::SetKnown(nullptr);
    EXPECT_EQ(text.GetText(), "−50");
    EXPECT_EQ(text.Style().size, fullSize);
}

TEST_F(Widgets, ChangeGearsAlongTheGate) {
    Program<float> program(1015);
    auto& gears = New(WidgetId::GearBox, {}, program.address);
    gears.ResetWidget();
    program.Heard();
    for (Engine::Vector2 edge : {Engine::Vector2{250, 360}, {250, 220}})
        Tap(edge);
    EXPECT_TRUE(program.Heard().empty()) << "touching the edge of the knob must not change the gear";
    Down({250, 300});
    Move({250, 350});
    Move({250, 400});
    EXPECT_THAT(program.Heard(), ElementsAre(3)) << "the program must receive the gear that the lever moves to";
    // Hiding the lever must release it, because a hidden lever is not notified when the finger is lifted. A released
    // lever moves to the nearer end of its slot.
    gears.GetObject().SetActive(false);
    gears.GetObject().SetActive(true);
    Up({250, 400});
    Down({250, 440});
    Move({250, 400});
    EXPECT_THAT(program.Heard(), ElementsAre(3, 3)) << "the program must receive the gear that the lever leaves";
    program.Say(70);
    gears.ResetWidget();
    EXPECT_EQ(program.Heard().back(), 0);
}

TEST_F(Widgets, ChangeToTheGearThatIsTapped) {
    Program<float> program(1030);
    New(WidgetId::GearBox, {}, program.address);
    struct Gear {
        Vector2 place;
        float number;
    };
    for (auto [place, number] :
         {Gear{{110, 445}, 1}, {{390, 445}, 5}, {{110, 155}, 2}, {{250, 155}, 4}, {{250, 300}, 0}, {{250, 445}, 3}}) {
        Tap(place);
        EXPECT_EQ(program.Heard().back(), number);
    }
}

TEST_F(Widgets, KeepTheGearThatIsHeldWhenTheProgramRestarts) {
    Program<float> program(1026);
    auto& gears = New(WidgetId::GearBox, {}, program.address);
    constexpr Vector2 neutral{250, 300}, left{110, 300}, first{110, 440};
    Down(neutral);
    Move(left);
    Move(first);
    EXPECT_EQ(program.Heard().back(), 1);
    for (int i = 0; i < 2; ++i)
        gears.ResetWidget();
    EXPECT_EQ(program.Heard().back(), 0);
    Move(first + Vector2{-1, 2});
    EXPECT_EQ(program.Heard().back(), 1);
    gears.ResetWidget();
    Up(first + Vector2{-1, 2});
    EXPECT_EQ(program.Heard().back(), 0);
}

// The widgets `Cup` and `Mud` must also work while the control pad is hidden, because the program can run meanwhile.
TEST_F(Widgets, FetchACupAndDigOnHiddenPadsToo) {
    Program<bool> driver(1016);
    Program<KeyChannel::Pair> keys(1016);
    auto& cup = New(WidgetId::Cup, {}, driver.address);
    keys.Say({1, 1});
    keys.Say({2, 2});
    driver.Heard();
    Tap({250, 200});
    Tap({250, 200});
    EXPECT_THAT(driver.Heard(), ElementsAre(true, true));
    cup.GetObject().SetActive(false);
    Frames(290);
    EXPECT_TRUE(driver.Heard().empty());
    Frames(15);
    EXPECT_THAT(driver.Heard(), ElementsAre(false))
        << "the cup needs four ways of one second each, and two seconds for drinking";

    Program<KeyChannel::Pair> digger(1017);
    auto& mud = New(WidgetId::Mud, {}, digger.address);
    EXPECT_THAT(digger.Heard(), ElementsAre(std::pair(10, 4.0f))) << "the program must receive the number of finds";
    mud.GetObject().SetActive(false);
    digger.Say({0, 1});
    digger.Say({0, 1});
    digger.Heard();
    Frames(120);
    EXPECT_THAT(digger.Heard(), ElementsAre(std::pair(0, 0.0f)));
    digger.Say({0, 1});
    mud.ResetWidget();
    digger.Heard();
    Frames(120);
    EXPECT_TRUE(digger.Heard().empty());

    mud.GetObject().SetActive(true);
    auto drips = mud.GetObject().FindChild("Parts")->FindChild("Window")->FindChild("Drips");
    digger.Say({0, 1});
    Frames(60);
    EXPECT_GT(drips->ChildCount(), 0u);
    Frames(90);
    EXPECT_EQ(drips->ChildCount(), 0u) << "all drips must have fallen";
}

TEST_F(Widgets, ShowClipsByTheirNumbers) {
    constexpr int address = 1018;
    auto& display = New(WidgetId::HauntedWindow, {}, address);
    auto& animator = *display.GetObject().FindInChildren<Engine::Animator>();
    struct Case {
        float number;
        const char* clip;
    };
    for (auto [number, clip] : {Case{1, "Ghost"}, {2.5f, "Eyes"}, {3.5f, "Eyes"}, {-1, "Eyes"}, {3, "Fall"}}) {
        Programming::EventTrigger<float>(address).TriggerEvent(number);
        EXPECT_EQ(animator.CurrentState(), clip) << number;
    }
    Frames(90);
    EXPECT_EQ(animator.CurrentState(), "Moon") << "the next clip must follow";
}

TEST_F(Widgets, ComeBackSoonFromBeyondTheirScale) {
    int address = 1021;
    for (int id : {WidgetId::Gauge, WidgetId::GaugeWithLights, WidgetId::Bar}) {
        New(id, {}, ++address);
        Programming::EventTrigger<float>(address).TriggerEvent(1e9f);
        Frames(120);
        Programming::EventTrigger<float>(address).TriggerEvent(0.0f);
        Frames(70);
        auto version = canvas.GetDrawList().version;
        Frames(60);
        EXPECT_EQ(canvas.GetDrawList().version, version) << id;
    }
}

TEST_F(Widgets, StayPressedUntilTheLastFingerIsLifted) {
    Program<bool> program(1024);
    auto& button = *New(WidgetId::Button, {}, program.address).GetObject().FindInChildren<Engine::Selectable>();
    for (int first : {0, 1}) {
        Down({140, 150}, 0);
        Down({160, 150}, 1);
        Up({150, 150}, first);
        EXPECT_TRUE(program.Heard().back());
        EXPECT_EQ(button.GetState(), Engine::Selectable::State::Pressed);
        Up({150, 150}, 1 - first);
        EXPECT_FALSE(program.Heard().back());
    }
}

TEST_F(Widgets, StayPressedWhenTheProgramRestarts) {
    Program<bool> program(1027);
    auto& button = New(WidgetId::Button, {}, program.address);
    Down({150, 150});
    button.ResetWidget();
    EXPECT_TRUE(program.Heard().back());
    Up({150, 150});
    Frame();
    EXPECT_FALSE(program.Heard().back());
    button.Dispose();

    Program<float> speed(1028);
    auto& plusMinus = New(WidgetId::PlusMinus, {}, speed.address);
    Down({200, 450});
    plusMinus.ResetWidget();
    EXPECT_EQ(speed.Heard().back(), 100);
    Up({200, 450});
    Frame();
    EXPECT_EQ(speed.Heard().back(), 0);
    plusMinus.ResetWidget();
    EXPECT_EQ(speed.Heard().back(), 0);
}

TEST_F(Widgets, TellTheTimeInTheLibraryToo) {
    auto& clock = New(WidgetId::Clock);
    clock.SetInteractable(false);
    Frame();
    EXPECT_EQ(clock.GetObject().FindInChildren<Engine::Text>()->GetText().size(), 5u);
}

TEST_F(Widgets, TakeARadioBackToItsVolume) {
    Program<float> program(1019);
    auto& radio = New(WidgetId::Radio, {}, program.address);
    EXPECT_EQ(KnobOf(radio), 50);
    program.Say(0);
    Frames(60);
    program.Heard();
    radio.GetObject().SetActive(false); // the radio must return to its volume even on a hidden pad
    radio.ResetWidget();
    Frames(60);
    auto heard = program.Heard();
    EXPECT_EQ(heard.front(), 50);
    EXPECT_GT(std::ranges::max(heard), 50)
        << "the knob must overshoot like a spring, and the program must receive that";
    EXPECT_EQ(heard.back(), 50);
}

// Each cell is covered by exactly one tile, whatever the size of the area.
TEST_F(Widgets, AreFilledWithTiles) {
    for (bool isPattern : {true, false})
        for (int width = 1; width <= 7; ++width)
            for (int height = 1; height <= 4; ++height) {
                SCOPED_TRACE(testing::Message() << width << " x " << height);
                auto& object = canvas.GetObject().AddChild("Tiles");
                object.Rect().SetSize({float(width), float(height)});
                std::vector<std::string> pictures{"pad/tiles/rails.svg", "ui/piece.svg"};
                if (isPattern)
                    object.Add<RepeatingSprite>(pictures);
                else
                    object.Add<ArbitraryRepeatingSprite>(pictures);
                Frame();
                CellMatrix covered(width, height, false);
                int tiles = 0;
                for (auto graphic : object.FindAllInChildren<Tiles>())
                    for (std::size_t i = 0; i < graphic->GetMesh()->vertices.size(); i += 4, ++tiles) {
                        auto corner = graphic->GetMesh()->vertices[i].position;
                        covered.Set(int(corner.x), int(corner.y), true);
                    }
                EXPECT_EQ(covered, CellMatrix(width, height));
                EXPECT_EQ(tiles, width * height);
                object.Destroy();
            }
}

TEST_F(Widgets, OfTheLibraryAreThereAndHaveIdsOfTheirOwn) {
    for (auto kind : WidgetKinds::All())
        EXPECT_EQ(WidgetKinds::Find(kind->Id), kind) << kind->Id;
    for (auto& variant : GeneratePermutationData(LoadPropertySets()))
        EXPECT_TRUE(WidgetKinds::Find(variant.WidgetId)) << variant.WidgetId;
}

TEST_F(Widgets, OfTheLibraryAreBlackWhereNobodyKnowsTheirColour) {
    LogRecorder log;
    WidgetPropertySet misspelt, plain;
    misspelt.ColorSets = {"bleu", "blue"};
    plain.Graphics = {"lamp"};
    auto variants = GeneratePermutationData({misspelt, plain});
    ASSERT_EQ(variants.size(), 3u);
    for (std::size_t i : {0, 2})
        EXPECT_EQ(variants[i].Configuration.ColorSets[0], WidgetProperties::ColorSetNamed("black"));
    EXPECT_EQ(log.Count("ERROR There are no colours named \"bleu\""), 1);
}

// Sends extreme values of all types to every kind of widget, including types that the widget does not use. No widget
// may report an error.
TEST_F(Widgets, OfAllKindsBearAnyValue) {
    int address = 1030;
    for (auto kind : WidgetKinds::All()) {
        auto& widget = New(kind->Id, {}, ++address);
        for (float value : {-1e30f, -100.0f, -1.0f, 0.0f, 0.4f, 1.0f, 3.0f, 55.0f, 100.0f, 12345.0f, 3e9f, 1e38f}) {
            Programming::EventTrigger<float>(address).TriggerEvent(value);
            Programming::EventTrigger<Engine::Vector2>(address).TriggerEvent(Engine::Vector2{value, -value});
            Programming::EventTrigger<bool>(address).TriggerEvent(value > 0);
            for (int key = 0; key < 5; ++key)
                Programming::EventTrigger<std::pair<int, float>>(address).TriggerEvent(std::pair(key, value));
            Frames(2);
        }
        widget.ResetWidget();
        Frame();
        widget.Dispose();
    }
}

// After random values, touches, hiding, editing and restarts, widgets must still react to fingers or programs.
TEST_F(Widgets, AnswerWhateverHappenedBefore) {
    LogRecorder log;
    int address = 1100;
    for (auto kind : WidgetKinds::All()) {
        if (kind->Id >= WidgetId::SongBookToListen)
            continue; // books have a test of their own, and tiles do not react
        SCOPED_TRACE(kind->Id);
        std::minstd_rand random(unsigned(kind->Id));
        auto between = [&](int least, int most) { return std::uniform_int_distribution(least, most)(random); };
        auto& widget = New(kind->Id, {}, ++address);
        auto say = [&](auto value) { Programming::EventTrigger<decltype(value)>(address).TriggerEvent(value); };
        Vector2 size = kind->Size * 100;
        auto place = [&] { return size * Vector2{float(between(0, 10)), float(between(0, 10))} / 10; };
        std::array<bool, 2> isDown{};
        for (int step = 0; step < 400; ++step) {
            float value = float(between(-240, 240)) / 2;
            int finger = between(0, 1);
            bool& down = isDown[std::size_t(finger)];
            switch (between(0, 10)) {
            case 0:
                say(value);
                break;
            case 1:
                say(value > 0);
                break;
            case 2:
                say(Vector2{value, -value});
                break;
            case 3:
            case 4:
                say(std::pair(between(0, 5), std::abs(value) / 40)); // small values, because some keys take a duration
                break;
            case 5:
            case 6:
                Touch(down ? Phase::Move : Phase::Down, place(), finger);
                down = true;
                break;
            case 7:
                if (std::exchange(down, false))
                    Up(place(), finger);
                break;
            case 8:
                widget.GetObject().SetActive(!widget.GetObject().IsActive());
                break;
            case 9:
                widget.SetInteractable(!widget.IsEnabled());
                widget.ResetWidget();
                break;
            case 10:
                Programming::EventMediator::Instance().RequestEvent(address);
                break;
            }
            Frames(between(0, 10));
        }
        widget.GetObject().SetActive(true);
        widget.SetInteractable(true);
        for (int finger : {0, 1})
            if (isDown[std::size_t(finger)])
                Up({}, finger);
        widget.ResetWidget();
        say(std::pair(1, 0.5f));
        Frames(400);

        int heard = 0;
        auto connection = Programming::EventMediator::Instance().Subscribe(address, [&](auto&) { ++heard; });
        heard = 0;
        if (kind->Category == CategoryType::Button || kind->Category == CategoryType::Control) {
            say(std::pair(1, 1.0f)); // unlocks the widget if it is a door
            heard = 0;
            auto at = size * Vector2{0.5f, 0.7f};
            Down(at);
            Move(at + Vector2{20, 30});
            Move(at + Vector2{60, 60});
            Up(at + Vector2{60, 60});
            if (!heard)
                Tap(at);
            EXPECT_GT(heard, 0) << "it does not react to fingers";
        } else if (!dynamic_cast<NonInteractableWidget*>(&widget)) {
            auto version = canvas.GetDrawList().version;
            say(3.0f);
            say(true);
            say(std::pair(0, 60.0f));
            Frames(30);
            EXPECT_NE(canvas.GetDrawList().version, version) << "it does not react to programs";
        }
        widget.Dispose();
        Frame();
    }
    EXPECT_THAT(log.records, testing::Not(testing::Contains(testing::StartsWith("ERROR"))));
}

TEST_F(Widgets, RedrawNothingAtRest) {
    for (auto kind : WidgetKinds::All())
        if (kind->Id != WidgetId::StationClock) // a clock, which changes every second
            New(kind->Id).ResetWidget();
    Frames(300);
    auto version = canvas.GetDrawList().version;
    Frames(300);
    EXPECT_EQ(canvas.GetDrawList().version, version);
}

struct Channels : testing::Test {
    std::vector<AnyChannel*> all;
};

TEST_F(Channels, KeepToTheirLimits) {
    std::vector<float> shown;
    ValueChannel<float> channel(all, [&](float value) { shown.push_back(value); });
    Program<float> program(1006);
    channel.SetLimits(std::pair(0.0f, 100.0f));
    all[0]->AssignID(1006);
    channel.TriggerEvent(150);
    program.Say(-20);
    program.Say(std::numeric_limits<float>::quiet_NaN());
    EXPECT_THAT(shown, ElementsAre(100, 0));
    program.Say(80);
    program.Heard();
    channel.SetLimits(std::pair(0.0f, 90.0f));
    EXPECT_TRUE(program.Heard().empty());
    channel.SetLimits(std::pair(0.0f, 50.0f));
    EXPECT_THAT(program.Heard(), ElementsAre(50));
    Programming::EventMediator::Instance().RequestEvent(1006);
    EXPECT_THAT(program.Heard(), ElementsAre(50));
}

TEST_F(Channels, WarnOnceOfValuesThatTheyCannotUse) {
    ValueChannel<float> channel(all, [](float) {});
    channel.AssignID(1007);
    LogRecorder log;
    for (int i = 0; i < 3; ++i)
        Programming::EventTrigger<bool>(1007).TriggerEvent(true);
    EXPECT_EQ(log.records.size(), 1u);
}

TEST_F(Channels, RepeatAllTheirKeysButNotToTheirOwnWidget) {
    std::vector<int> commands;
    KeyChannel channel(all, [&](int key, float) { commands.push_back(key); });
    Program<KeyChannel::Pair> program(1008);
    channel.AssignID(1008);
    channel.TriggerEvent(2, 20);
    program.Say({1, 10});
    program.Heard();
    Programming::EventMediator::Instance().RequestEvent(1008);
    EXPECT_THAT(program.Heard(), ElementsAre(std::pair(1, 10.0f), std::pair(2, 20.0f)));
    EXPECT_THAT(commands, ElementsAre(2, 1));
}

} // namespace
} // namespace Kinetra
