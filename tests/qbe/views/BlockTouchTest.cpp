/*
 * Sends touches and values to shown blocks and checks what reaches the block, its inputs and the
 * app around it. Touches go in at canvas places and `Frame` advances the time; the answers are
 * read from a `Listener` on the block, from handlers in `CanvasLinks` and from the current
 * interaction. `CanvasLinks::Current()` is shared, so a test that fills it empties it again at its
 * end.
 */
#include "BlockStage.h"

#include "qbe/views/CanvasLinks.h"
#include "qbe/views/inputs/BlockArgumentHandler.h"
#include "qbe/views/inputs/LiteralInput.h"

using namespace Programming;
using namespace Engine;

namespace {

class BlockTouchTest : public BlockStage {
protected:
    // Needs `Show` first, as the input is searched below the attach point in the view. Inactive
    // inputs are found too, which lets a test check that a plugged reporter hides one.
    static LiteralInput& InputOf(Block& block, std::size_t parameter = 0) {
        return *block.Parameters()[parameter]->Socket->AttachPoint->FindInChildren<LiteralInput>(Inactive::Include);
    }
};

TEST_F(BlockTouchTest, ValuesAreBroughtIntoTheLimitsOfTheirMeaning) {
    struct Case {
        const char* type;
        std::size_t parameter;
        Value entered;
        bool accepted;
        Value stored;
    };
    // A value out of range is not accepted but still stored, brought to the nearest limit: 150
    // becomes 100 for `TachoMotorSpeed`, and 1000 becomes 10 for `SetHubLightIndexColor`. Other
    // values are stored in the type of the parameter, so the integer 1 becomes `true`.
    for (auto& [type, parameter, entered, accepted, stored] :
         {Case{"TachoMotorSpeed", 1, 150, false, 100.0f}, Case{"TachoMotorSpeed", 1, -100, true, -100.0f},
          Case{"TachoMotorSpeed", 1, 2.5, true, 2.5f}, Case{"WaitForTrue", 0, 1, true, true},
          Case{"SetHubLightIndexColor", 0, 1000, false, 10.0f}}) {
        SCOPED_TRACE(type);
        auto block = Make(type);
        Show(*block);
        auto tested = InputOf(*block, parameter).Handle().SetCurrentValue(entered);
        EXPECT_EQ(tested.Accepted, accepted);
        EXPECT_EQ(tested.Validated, stored);
        EXPECT_EQ(InputOf(*block, parameter).GetValue(), stored);
    }
}

// The user chooses a port in an input of a reporter, and the reporter is plugged into a motor block. The input must
// only offer the ports that the motor block allows.
TEST_F(BlockTouchTest, PortsFollowThePlacesThatTheirBlockIsPluggedInto) {
    auto motor = Make("SynchroMotorPower"); // allows ports 4 and 5
    // The default value 2 lies outside the ports 4 and 5, so the input has to move to 4 when the
    // reporter is plugged in.
    auto choice = std::make_shared<ParameterDefinition>("port", ParameterValueType::Integer, ValueFlavourType::HubPort,
                                                        Value(2), std::nullopt, std::nullopt, true);
    BlockDefinitionRecord record{
        .TypeName = "Choice", .Shape = BlockShape::RegularData, .ParameterDefinitions = {choice}};
    auto reporter = BlockModelFactory::CreateBlock(std::make_shared<DataBlockDefinition>(
        std::move(record), ParameterValueType::Decimal, OutputValueFlavourRule(ValueFlavourType::HubPort)));
    SnapSystemFacade::AttachSnapPoint(*reporter->AnchorSnapPoint, *motor->Parameters()[0]->Socket);
    Show(*motor);
    auto& input = InputOf(*reporter);
    EXPECT_EQ(input.Handle().MinMaxValue(), std::pair(4.0f, 5.0f));
    EXPECT_EQ(FindNumber(input.GetValue()), 4);
    EXPECT_FALSE(InputOf(*motor).GetObject().IsActive()) << "the reporter must replace the input";
    errors.clear(); // errors about the missing implementation of the reporter
}

TEST_F(BlockTouchTest, ATapAsksForAPicker) {
    auto block = Make("WaitForTime");
    Show(*block);
    auto& handler = BlockArgumentHandler::Instance();
    std::vector<std::string> heard;
    // Both connections are declared after `heard`, so they are destroyed before the list that
    // their handlers write to.
    auto begun = handler.OnBlockArgumentChangeInitiated.Connect(
        [&](IArgumentHandle& handle) { heard.push_back("asked for " + handle.BlockName()); });
    auto ended = handler.OnBlockArgumentChangeEnded.Connect([&] { heard.push_back("ended"); });
    auto& input = InputOf(*block);
    Tap(input.Rect().ToWorld(input.Rect().LocalArea().Center()));
    EXPECT_EQ(heard, std::vector<std::string>{"asked for WaitForTime"});
    auto picker = dynamic_cast<InputAdornerInteractionLifespan*>(InteractionLifespan::CurrentInteraction());
    ASSERT_TRUE(picker);
    EXPECT_FALSE(picker->HasValueChanged());
    input.SetValue(input.GetValue());
    EXPECT_TRUE(picker->HasValueChanged()) << "choosing the same value again must count as a change";

    input.Handle().ReportAdornerClosed();
    EXPECT_EQ(heard.back(), "ended");
    EXPECT_FALSE(InteractionLifespan::CurrentInteraction());
}

// Writes one word for each pointer event it gets, so that a test can compare the order of events
// as a single string.
struct Listener : Component, IPointerDown, IPointerUp, IPointerClick, IPotentialDrag, IBeginDrag, IDrag, IEndDrag {
    std::string heard;
    void PointerDown(Pointer&) override { heard += "down "; }
    void PointerUp(Pointer&) override { heard += "up "; }
    void PointerClick(Pointer&) override { heard += "click "; }
    void PotentialDrag(Pointer&) override { heard += "potential "; }
    void BeginDrag(Pointer&) override { heard += "begin "; }
    void Drag(Pointer&) override { heard += "drag "; }
    void EndDrag(Pointer&) override { heard += "end "; }
};

TEST_F(BlockTouchTest, ALongPressAsksForHelpAndEverythingElseReachesTheBlock) {
    std::vector<std::string> asked;
    auto& links = CanvasLinks::Current();
    links.HelpAssistanceRequest = [&](auto& typeName) { asked.push_back(typeName); };
    auto block = Make("MotorBrake"), other = Make("MotorBrake");
    Show(*block);
    Show(*other, {600, 700});
    auto& listener = block->View->RootObject()->Add<Listener>();
    auto& otherListener = other->View->RootObject()->Add<Listener>();
    // Both places lie 70 to the right of and 60 below the top left corner of their block, which is
    // 164 by 154 in size.
    const Vector2 face{270, 640}, otherFace{670, 640};
    // Returns what was heard and empties it, so each check sees only the events since the last
    // one.
    auto take = [&] { return std::exchange(listener.heard, ""); };

    Tap(face);
    EXPECT_EQ(take(), "down potential up click ");
    Down(face);
    Move(face + Vector2{100, 0});
    Up(face + Vector2{100, 0});
    EXPECT_EQ(take(), "down potential begin drag up end ");
    EXPECT_TRUE(asked.empty());

    Down(face);
    // The wait must exceed the time of a long press. The block must then have heard nothing, not
    // even `down`, so a press has to be held back until it is clear what it becomes.
    Frame(links.LongPressTime + 0.1);
    Frame();
    Down(otherFace, 1); // ignored: only one finger at a time
    Up(otherFace, 1);
    Up(face);
    EXPECT_EQ(asked, std::vector<std::string>{"MotorBrake"});
    EXPECT_EQ(take(), "");
    EXPECT_EQ(otherListener.heard, "");

    // If a block is deleted while it is pressed, the other blocks must still react to touches.
    Down(face);
    // `listener` belongs to the view of this block, so from here on only `otherListener` may be
    // read.
    block->View->DeleteBlock();
    Up(face);
    Tap(otherFace);
    EXPECT_EQ(otherListener.heard, "down potential up click ");
    // The handler refers to the local `asked`, so it must be gone before the test returns.
    links = {};
}

TEST_F(BlockTouchTest, AValueAsksForNoHelpButMovesItsBlock) {
    int asked = 0;
    auto& links = CanvasLinks::Current();
    links.HelpAssistanceRequest = [&](auto&) { ++asked; };
    auto block = Make("WaitForTime");
    Show(*block);
    auto& listener = block->View->RootObject()->Add<Listener>();
    auto& area = InputOf(*block).Rect();
    const Vector2 face{270, 640}, value = area.ToWorld(area.LocalArea().Center()), away{100, 0};
    auto hold = [&](Vector2 place) {
        Down(place);
        Frame(links.LongPressTime + 0.1);
        Frame();
    };
    hold(value);
    Up(value);
    EXPECT_EQ(asked, 0);
    EXPECT_TRUE(InteractionLifespan::CurrentInteraction()) << "a picker must be open";
    // Closes the picker from the first press, so that the next press starts with no interaction
    // open.
    InteractionLifespan::SetInteraction(nullptr);

    hold(face);
    Move(face + away);
    Up(face + away);
    EXPECT_EQ(asked, 1);
    listener.heard.clear();
    Down(value);
    Move(value + away);
    Up(value + away);
    EXPECT_THAT(listener.heard, testing::HasSubstr("potential begin drag"));
    links = {};
}

// A block that is dragged out of the palette keeps its size until it is over the canvas. Then it takes the size of the
// blocks there.
TEST_F(BlockTouchTest, APaletteBlockGrowsIntoTheCanvas) {
    CanvasLinks::Current().CameraZoom = [] { return CanvasLinks::Zoom{6, 2, 10}; };
    bool isOverCanvas = false;
    // The shift by {1, 1} shows that pixels are converted: a pointer at {400, 300} must give a
    // center at {401, 301}.
    CanvasLinks::Current().PixelsToWorld = [](Vector2 pixels) { return pixels + Vector2{1, 1}; };
    auto drag = std::make_shared<Pointer>();
    drag->position = {400, 300};
    auto view = BlockViewFactory::InitiateBlockDrag(definitions.GetBlockDefinition("MotorBrake"), *drag);
    ASSERT_TRUE(view);
    view->StartSizeAnimation(3, [&] { return isOverCanvas; });
    auto& root = *view->SnapBlockView().RootObject();
    EXPECT_EQ(drag->dragTarget, &root);
    auto& background = view->BackgroundHandler().Rect();
    auto center = [&] { return background.ToWorld(background.LocalArea().Center()); };
    EXPECT_EQ(center(), Vector2(401, 301));
    EXPECT_EQ(background.LocalScale().x, 3);

    // Half a second away from the canvas must change nothing. Once over it, the scale goes from 3
    // to 1: it is halfway at 2 after 0.1 seconds and done by 0.25. The center must be the same
    // afterwards.
    Frames(5, 0.1);
    EXPECT_EQ(background.LocalScale().x, 3);
    isOverCanvas = true;
    Frames(2, 0.05);
    EXPECT_NEAR(background.LocalScale().x, 2, 0.01f);
    Frames(3, 0.05);
    EXPECT_EQ(background.LocalScale().x, 1);
    EXPECT_EQ(center(), Vector2(401, 301));

    CanvasLinks::Current().IsEditingMainCanvas = [] { return true; };
    EXPECT_FALSE(BlockViewFactory::InitiateBlockDrag(definitions.GetBlockDefinition("Parameter-N1"), *drag))
        << "this block is only allowed inside an own block";
    errors.clear();
    CanvasLinks::Current() = {};
}

} // namespace
