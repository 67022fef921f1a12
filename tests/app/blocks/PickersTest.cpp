/*
 * Checks the pickers that open when a value of a block is tapped: which kinds are offered, where
 * the panel appears, and when a chosen value reaches the program. Most tests load a small program
 * from text, open the picker of a field, touch the panel through real device input and compare the
 * program text afterwards. A tap on the canvas closes the picker, which is also when a typed
 * number is stored. The last test plays at random and compares all fields before and after each
 * step.
 */
#include "app/agents/Root.h"
#include "app/blocks/KinetraBlockOverlayHandler.h"
#include "app/blocks/pickers/AdornerControl.h"
#include "app/blocks/pickers/SoundBanks.h"
#include "engine/ui/controls/Slider.h"
#include "qbe/canvas/undo/UndoRedoListener.h"
#include "qbe/views/SwitchCaseBlockView.h"
#include "qbe/views/inputs/LiteralInput.h"
#include "tests/engine/RandomPlay.h"
#include "tests/qbe/bridge/BridgeTest.h"

using namespace Programming;
using namespace Kinetra;
using Engine::Inactive;

namespace {

class PickersTest : public BridgeTest {
protected:
    std::shared_ptr<KinetraParameterLookProvider> looks = std::make_shared<KinetraParameterLookProvider>();
    KinetraBlockOverlayHandler overlays{looks};
    Root& root = world.Scene().AddChild("Agents").Add<Root>();
    std::size_t steps = 0; // number of steps that can be undone
    Engine::Connection counting;

    // The screen is set before the picker control is created, so the control is laid out for this
    // size from the start. A derived fixture can pass another screen.
    explicit PickersTest(Vector2 screen = {1280, 800}, float dotsPerInch = 0) {
        Engine::Screen::Current().dotsPerInch = dotsPerInch;
        Engine::Screen::Current().size = screen;
        Engine::Screen::Current().Changed();
        // The template must be registered with its factory before `Open` can create the control
        // from it.
        root.agents.Add<AdornerControl>(AdornerTemplate, [this] { return AdornerControl(looks); });
        root.Open<AdornerControl>();
        counting = UndoRedoListener::Instance->OnStackSizesChanged.Connect([this](auto undo, auto) { steps = undo; });
    }

    // Writes the program into a new project on disk and then opens it, so the blocks come from the
    // normal loading path and the undo history does not begin with their creation.
    std::shared_ptr<ProjectHandle> OpenWith(std::string_view program) {
        auto info = bridge->ProjectHandler.CreateProject();
        auto project = PersistenceManager::LoadProject(info.ProjectLocation, {});
        project.program->mainCanvas = CanvasText::Read(program);
        PersistenceManager::SaveProjectToDisk(project);
        return Open(info);
    }

    // The panel is inactive while no picker is open, so the search has to include inactive
    // objects.
    Engine::Object& Panel() {
        return *root.GetObject().FindInChildren<AdornerPresentation>(Inactive::Include)->containingPanel;
    }
    bool IsOpen() { return Panel().IsActive(); }
    static LiteralInput& FieldOf(Block& block, std::size_t parameter) {
        return *block.Parameters()[parameter]->Socket->AttachPoint->FindInChildren<LiteralInput>(Inactive::Include);
    }
    // Opens the picker of a field as a tap does, even if the field is off screen.
    void OpenPicker(LiteralInput& field) {
        Engine::Pointer tap;
        field.PointerClick(tap);
        // Eleven frames of 0.05 seconds give the panel 0.55 seconds to finish opening before a
        // test touches it.
        Frames(11, 0.05);
    }
    void OpenPicker(std::string_view typeName, std::size_t parameter = 0) {
        OpenPicker(FieldOf(Find(typeName), parameter));
    }

    // Takes the middle of the area, because the position of an object can be another point of it.
    static Vector2 CenterOf(const Engine::Object& object) {
        return object.Rect().ToWorld(object.Rect().LocalArea().Center());
    }
    void TapPixels(Vector2 place) {
        // Each phase gets its own frame, otherwise the press and the release would arrive
        // together.
        for (auto phase : {Phase::Down, Phase::Up}) {
            Engine::DeviceInput::Current().Touch(0, phase, place);
            Frame();
        }
    }
    // Searches the active children from the top down and taps the one with this name. The return
    // ends the search on one level only and the other branches are still visited, so the name must
    // be unique among the active objects. If nothing matches, nothing is tapped and no error is
    // raised.
    void Press(Engine::Object& below, std::string_view name) {
        for (auto& child : below.Children())
            if (child->IsActive() && child->Name() == name)
                return TapPixels(CenterOf(*child));
            else if (child->IsActive() && child->ChildCount() > 0)
                Press(*child, name);
    }
    // Each character is the name of a key on the panel, and "<" takes back the last one.
    void Type(std::string_view keys) {
        for (char key : keys)
            Press(Panel(), std::string(1, key));
    }
    // Taps just below the switch, as a thumb often does.
    void TapSwitch() {
        auto area = Panel().FindChild("Switch")->Rect().WorldArea();
        TapPixels({area.Center().x, area.y - 5});
    }
    // The place is in the middle, 20 pixels below the top edge. It must be free of the panel, as
    // the tap is meant to close the picker.
    void TapCanvas() {
        TapPixels({Engine::Screen::Current().size.x / 2, Engine::Screen::Current().size.y - 20});
        Frame();
    }

    void ExpectThePanelWhereverTheValueIs() {
        auto project = OpenWith("Start TachoMotorSpeed(0, 50)");
        auto& camera = *CameraManager::Instance;
        auto& field = FieldOf(Find("TachoMotorSpeed"), 1);
        // Tries the lowest and the highest zoom with the value near each corner, in the centre and
        // halfway to the right.
        for (float zoom : {camera.MinZoom(), camera.MaxZoom()})
            for (auto corner : {Vector2{-1, -1}, {-1, 1}, {1, -1}, {1, 1}, {0, 0}, {0.5f, 0}}) {
                camera.SetCurrentZoom(zoom);
                // The camera moves the opposite way to put the value into the corner: for {1, 1}
                // it goes 1.5 zooms to the left and 0.95 down, so the value appears at the upper
                // right. The factor `zoom` keeps that place alike at both zooms.
                camera.SetCurrentPosition(field.Handle().RightAttachPosition() - corner * Vector2{1.5f, 0.95f} * zoom);
                OpenPicker(field);
                auto area = Panel().Rect().WorldArea();
                EXPECT_GE(area.x, 0);
                EXPECT_GE(area.y, 0);
                EXPECT_LE(area.Max().x, Engine::Screen::Current().size.x);
                EXPECT_LE(area.Max().y, Engine::Screen::Current().size.y);
                // The picker must be closed before the camera is moved for the next round.
                TapCanvas();
            }
    }
};

TEST(Pickers, FollowTheKindOfValue) {
    using enum AdornerViewType;
    using Flavour = ValueFlavourType;
    // Infinity stands for a missing limit.
    constexpr auto inf = std::numeric_limits<float>::infinity();
    struct Case {
        ParameterValueType type;
        ValueFlavourType flavour;
        std::pair<float, float> limits;
        AdornerPair expected;
    };
    const auto whole = ParameterValueType::Integer, decimal = ParameterValueType::Decimal;
    // The second view is the one that the switch leads to, and some kinds name only a first.
    // Limits alone do not bring a slider: time from 0 to 65 has just a keypad, while a percentage
    // from 0 to 100 has both.
    for (auto& [type, flavour, limits, expected] :
         {Case{ParameterValueType::Boolean, Flavour::Plain, {-inf, inf}, {Enum}},
          Case{whole, Flavour::HubColorOut, {0, 10}, {Enum}},
          Case{whole, Flavour::VariableID, {0, 91}, {ScrollableEnum, ScrollableEnum}},
          Case{decimal, Flavour::Speed, {-100, 100}, {DecimalNumberPad, VerticalSlider}},
          Case{decimal, Flavour::Rotation, {-inf, inf}, {DecimalNumberPad, RotationDial}},
          Case{whole, Flavour::Steering, {-100, 100}, {IntegerNumberPad, HorizontalSlider}},
          Case{decimal, Flavour::Percentage, {0, 100}, {DecimalNumberPad, HorizontalSlider}},
          Case{decimal, Flavour::Plain, {0, inf}, {DecimalNumberPad}},
          Case{decimal, Flavour::Time, {0, 65}, {DecimalNumberPad}}})
        EXPECT_EQ(GetViewTypes(type, flavour, limits), expected) << ToText(flavour);
}

TEST_F(PickersTest, AKeypadShowsWhatIsTypedAndStoresWhatIsPossible) {
    auto project = OpenWith("Start WaitForTime(1) TachoMotorSpeed(0, 50)");
    OpenPicker("WaitForTime");
    ASSERT_TRUE(IsOpen());
    TapCanvas();
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(steps, 0u) << "opening a picker must not add an undo step";

    OpenPicker("WaitForTime");
    // The keypad takes four digits before the point and two after it. The 5 and the 8 are
    // therefore ignored, which leaves 1234.67.
    Type("12345.678");
    EXPECT_EQ(Program(), "Start WaitForTime(1) TachoMotorSpeed(0, 50)")
        << "a number must not be stored while it is being typed";
    TapCanvas();
    EXPECT_EQ(Program(), "Start WaitForTime(1234.67) TachoMotorSpeed(0, 50)");
    EXPECT_EQ(steps, 1u);

    OpenPicker("TachoMotorSpeed", 1);
    // A speed first opens with its slider, so the switch is needed to reach the keypad. The later
    // openings type at once, which works only because the choice is remembered.
    TapSwitch();
    // -150 can be typed, but storing it brings it to the nearest limit, -100.
    Type("-150");
    TapCanvas();
    EXPECT_EQ(Program(), "Start WaitForTime(1234.67) TachoMotorSpeed(0, -100)");
    OpenPicker("TachoMotorSpeed", 1);
    Type("--");
    TapCanvas();
    EXPECT_EQ(Program(), "Start WaitForTime(1234.67) TachoMotorSpeed(0, -100)") << "a sign was only taken back";
    OpenPicker("TachoMotorSpeed", 1);
    Type("7<");
    TapCanvas();
    EXPECT_EQ(Program(), "Start WaitForTime(1234.67) TachoMotorSpeed(0, 0)") << "an empty number must become 0";

    OpenPicker("WaitForTime");
    ASSERT_TRUE(IsOpen());
    // The size is still the same, but the mere notice of a change must close the picker.
    Engine::Screen::Current().Changed();
    EXPECT_FALSE(IsOpen());

    // If the app loses focus or the project closes while the user types a value, this value must be stored.
    auto info = *project->Info();
    OpenPicker("WaitForTime");
    Type("5");
    // Losing focus must both store the typed 5 and save the project, so the file is read here and
    // not the program in memory.
    world.NotifyFocus(false);
    EXPECT_EQ(ProgramOnDisk(info), "Start WaitForTime(5) TachoMotorSpeed(0, 0)");
    OpenPicker("WaitForTime");
    Type("6");
    Close();
    EXPECT_FALSE(IsOpen());
    EXPECT_EQ(ProgramOnDisk(info), "Start WaitForTime(6) TachoMotorSpeed(0, 0)");
}

TEST_F(PickersTest, ASecondTapOnAValueFarOffStoresNothing) {
    Engine::Screen::Current().dotsPerInch = 144;
    auto project = OpenWith("Start WaitForTime(1)");
    auto& camera = *CameraManager::Instance;
    auto& field = FieldOf(Find("WaitForTime"), 0);
    // Moves the value towards three corners, far enough from the centre that opening the picker
    // has to shift something.
    for (Vector2 corner : {Vector2{-1, -1}, {1, -1}, {1, 1}}) {
        camera.SetCurrentPosition(field.Handle().RightAttachPosition() - corner * Vector2{4, 2});
        Frame();
        // The place is worked out once, before the first tap. The second tap therefore lands where
        // the value used to be, even if the canvas or the panel has moved there meanwhile.
        Vector2 place = camera.WorldToScreenPoint(CenterOf(field.GetObject()));
        for (int tap = 0; tap < 2; ++tap) {
            TapPixels(place);
            Frames(20);
        }
        Frames(20);
        // The second tap must neither close the picker nor press one of its keys.
        EXPECT_TRUE(IsOpen());
        TapCanvas();
        EXPECT_EQ(Program(), "Start WaitForTime(1)");
    }
}

TEST_F(PickersTest, AKeypadMissesNoKeyOnceItIsVisible) {
    auto project = OpenWith("Start WaitForTime(1)");
    auto& camera = *CameraManager::Instance;
    auto& field = FieldOf(Find("WaitForTime"), 0);
    camera.SetCurrentPosition(field.Handle().RightAttachPosition() + Vector2{4, 2});
    Frame();
    TapPixels(camera.WorldToScreenPoint(CenterOf(field.GetObject())));
    // This is the earliest moment at which the keys have to work. If the first press were lost,
    // only zeros would arrive and the program would show 0 instead of 100.
    Frames(18);
    Type("100");
    TapCanvas();
    EXPECT_EQ(Program(), "Start WaitForTime(100)");
}

TEST_F(PickersTest, AValueStaysBesideItsPickerIfTheCanvasWasMoving) {
    auto project = OpenWith("Start WaitForTime(1)");
    auto& camera = *CameraManager::Instance;
    auto& field = FieldOf(Find("WaitForTime"), 0);
    auto place = field.Handle().RightAttachPosition();
    camera.SetCurrentPosition(place + Vector2{0, 1.5f});
    // The camera starts 1.5 units above the value and needs 0.7 seconds to reach it. The picker
    // opens during this movement, which must not go on to pull the value away from the panel.
    camera.AnimateCameraTo(place, camera.CurrentZoom(), 0.7f);
    Frames(10);
    OpenPicker(field);
    Frames(60);
    // Both heights are compared in pixels, after enough frames for any movement to end.
    EXPECT_NEAR(CenterOf(Panel()).y, camera.WorldToScreenPoint(place).y, 1);
}

TEST_F(PickersTest, AValueThatIsTappedRightAfterAZoomLeavesTheCanvasWithinItsLimits) {
    auto project = OpenWith("Start TachoMotorSpeed(0, 50)");
    auto& camera = *CameraManager::Instance;
    camera.SetCurrentZoom(camera.MinZoom() / 3); // as two fingers can do
    camera.AdjustCamera();
    // Only three frames pass, so the picker can open while the zoom is still returning to its
    // limit. It must end exactly at the minimum and not stay at the value in between.
    Frames(3);
    OpenPicker("TachoMotorSpeed", 1);
    EXPECT_TRUE(IsOpen());
    EXPECT_EQ(camera.CurrentZoom(), camera.MinZoom());
}

TEST_F(PickersTest, OtherKindsStoreWhatIsTouched) {
    auto project =
        OpenWith("Start TachoMotorSpeedDegrees(0, 50, 90) SetHubLightIndexColor(3); SwitchCase(0 | 1, 2)[||]");
    OpenPicker("TachoMotorSpeedDegrees", 1);
    auto& slider = *Panel().FindInChildren<Engine::Slider>();
    // The middle of the slider is 0, so the speed changes from 50 to 0.
    TapPixels(CenterOf(slider.GetObject()));
    TapCanvas();
    OpenPicker("TachoMotorSpeedDegrees", 2);
    auto images = Panel().FindAllInChildren<Engine::Image>();
    auto& ring = (*std::ranges::find(images, "Ring", [](auto& image) { return image->GetObject().Name(); }))->Rect();
    // The lowest part of the ring, 85 units below its centre, stands for 180 degrees, so 90
    // becomes 180.
    TapPixels(ring.ToWorld(ring.LocalArea().Center() - Vector2{0, 85}));
    TapCanvas();
    OpenPicker("SetHubLightIndexColor");
    // The last button carries the value 10. It is checked while the picker is still open, because
    // a choice from a list does not wait for the closing tap as a typed number does.
    TapPixels(CenterOf(Panel().FindAllInChildren<Engine::Button>().back()->GetObject()));
    EXPECT_THAT(Program(), testing::HasSubstr("SetHubLightIndexColor(10)")) << "the choice must be stored at once";
    TapCanvas();
    EXPECT_THAT(Program(), testing::StartsWith("Start TachoMotorSpeedDegrees(0, 0, 180) SetHubLightIndexColor(10)"));
}

TEST_F(PickersTest, AllOfThePanelIsSeenWhereverTheValueIs) {
    ExpectThePanelWhereverTheValueIs();
}

struct PickersOnPhone : PickersTest {
    // 1200 by 540 pixels at 400 dots per inch make a screen of 3 by 1.35 inches, which counts as a
    // phone.
    PickersOnPhone() : PickersTest({1200, 540}, 400) {}
};
TEST_F(PickersOnPhone, AllOfThePanelIsSeen) {
    // Without this check the test could pass on the tablet layout and prove nothing about phones.
    ASSERT_TRUE(Common::PlatformUtil::IsPhone());
    ExpectThePanelWhereverTheValueIs();
}

TEST_F(PickersTest, ASoundBlockOffersItsBank) {
    // The sounds are numbered from 1 within the bank of the block. A block without sounds gets an
    // empty list and not an error.
    EXPECT_EQ(SoundBanks::SoundsOfBlock("/FreePlay/Sounds/1140-1150-1160-TrainDriving"), (std::vector{1, 2, 3, 4}));
    EXPECT_EQ(SoundBanks::SoundsOfBlock("WaitForTime"), std::vector<int>());
}

// Random play: however a picker is closed, the value may only change to the one that the picker reported last.
class PickersPlay : public PickersTest {
protected:
    // Remembers a field and its value before a step. The reference can become empty when the step
    // removes the block, so it must be tested before use.
    struct Field {
        Engine::Ref<LiteralInput> input;
        Value value;
    };
    RandomPlay random{32};
    Engine::Ref<LiteralInput> chosen; // the input whose picker was opened last
    // Stays empty until the picker reports a change, which means that closing it must leave the
    // value as it was.
    std::optional<Value> reported;
    Engine::Connection reports, beginnings;

    PickersPlay() {
        auto& view = *root.GetObject().FindInChildren<AdornerPresentation>(Inactive::Include);
        reports = view.AdornerChanged.Connect([this](const AdornerChange& change) { reported = change.Value; });
    }

    // Gives a number from 0 to limit - 1, so the limit must not be 0.
    std::size_t Below(std::size_t limit) { return random() % limit; }
    static std::vector<Field> Fields() {
        std::vector<Field> fields;
        for (auto& any : SnapBlockManager::Instance->GetAllSnapBlocks())
            for (auto input : any->View->RootObject()->FindAllInChildren<LiteralInput>())
                fields.push_back({*input, input->GetValue()});
        return fields;
    }
    // Passes the value through the field's own validation without storing it. A report beyond the
    // limits is thus compared with what the field would really keep.
    static Value Stored(const LiteralInput& input, const Value& value) { return input.TestValue(value).Validated; }

    // If the panel has a slider, half of the calls move it to a number from 0 to 99. Otherwise a
    // random button is pressed, if there is one.
    void Choose() {
        auto buttons = Panel().FindAllInChildren<Engine::Button>();
        if (auto slider = Panel().FindInChildren<Engine::Slider>(); slider && Below(2))
            slider->SetValue(static_cast<float>(Below(100)));
        else if (!buttons.empty())
            buttons[Below(buttons.size())]->Submit();
    }
    // Adds a lane to the first switch found or removes its first lane, each half of the time.
    // Without a switch nothing happens.
    void ChangeLanes() {
        for (auto& any : SnapBlockManager::Instance->GetAllSnapBlocks())
            if (auto lanes = dynamic_cast<SwitchCaseInstructionBlockView*>(any->View->ContentView()))
                return Below(2) ? lanes->RemoveCase(0) : lanes->AddCase();
    }
    void Act() {
        auto blocks = SnapBlockManager::Instance->GetAllSnapBlocks();
        // Opening a picker takes three of the twelve numbers, and so does a choice in an open one
        // (9 to 11). Most other actions have one each.
        switch (Below(12)) {
        case 0:
        case 1:
        case 2:
            if (auto fields = Fields(); !fields.empty()) {
                auto input = fields[Below(fields.size())].input;
                // The old picker is closed before `chosen` and `reported` change. A value that it
                // still reports while closing would otherwise be taken for one of the new picker.
                bridge->CloseActiveAdorner();
                chosen = input;
                reported.reset();
                return OpenPicker(*input);
            }
            return;
        case 3:
            return bridge->Undo();
        case 4:
            return bridge->Redo();
        case 5:
            return ChangeLanes();
        case 6:
            // Deletes rarely, and only while more than three blocks are left, so the game does not
            // run out of fields.
            if (Below(4) == 0 && blocks.size() > 3)
                blocks[Below(blocks.size())]->View->DeleteBlock();
            return;
        case 7:
            return root.wayBack.PopAndInvoke();
        case 8:
            return bridge->CloseActiveAdorner();
        default:
            if (IsOpen())
                Choose();
        }
    }
};

TEST_F(PickersPlay, StoresOnlyWhatWasChosen) {
    for (int game = 0; game < 4; ++game) {
        auto project = OpenWith("Start TachoMotorSpeed(0, 50) WaitForTime(1) SwitchCase(0 | 1, 2, 3)[|||]; "
                                "Start SetHubLightIndexColor(3) TachoMotorSpeedDegrees(0, 50, 90) CountLoop(2)[]");
        for (int step = 0; step < 100; ++step) {
            SCOPED_TRACE(step);
            auto before = Fields();
            // These copies belong to the picker that was open before the step, as the step may
            // open another and clear the report.
            auto last = chosen;
            auto wanted = reported;
            Act();
            Frames(static_cast<int>(Below(3)) + 1);
            // If the step did not move on to another field, its newest report counts. Otherwise
            // the copy from before the step stays valid for the field that was left.
            if (last == chosen)
                wanted = reported;
            for (auto& [input, value] : before) {
                // Skips fields that are gone or have no parameter, and the field whose picker is
                // open, since its value may be stored now or later.
                if (!input || !input->Parameter() || (IsOpen() && input == chosen))
                    continue;
                // Only the field of the last picker may differ, and only if something was
                // reported. For a limit of 100, a report of 150 must leave 100, while each other
                // field keeps the value from before the step.
                ASSERT_EQ(input->GetValue(), input == last && wanted ? Stored(*input, *wanted) : value);
            }
            // The panel must be visible exactly as long as its interaction is the current one, or
            // input would go to a picker that nobody sees.
            ASSERT_EQ(IsOpen(), dynamic_cast<InputAdornerInteractionLifespan*>(
                                    InteractionLifespan::CurrentInteraction()) != nullptr);
            ASSERT_THAT(errors, testing::IsEmpty());
        }
        Close();
        ASSERT_FALSE(IsOpen());
    }
}

} // namespace
