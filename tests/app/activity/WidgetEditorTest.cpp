/*
 * Drives the widget editor on a control pad by taps and button presses, and checks what it leaves
 * on the pad, in storage and in pictures. The fixture's helper taps a widget and hands back the
 * editor that this opened, whose option rows the tests then pick by index. The pad has to be in
 * editing mode for that tap, and frames must run between steps because widgets and dialogs take
 * time to move.
 */
#include "ActivityScreenTest.h"
#include "app/dialogs/Naming.h"

using namespace Kinetra;
using namespace Programming;

namespace {

struct WidgetEditorTest : ControlPadTest {
    // Opens the editor with a tap on the widget. The widget then moves beside the editor.
    WidgetEditorPresentation& Edit(const AbstractWidget& widget) {
        // Equal start and end points make this a tap. The result is dereferenced unchecked, so use
        // it only where the editor does open.
        Move(MiddleOf(widget), MiddleOf(widget));
        return *root.GetObject().FindInChildren<WidgetEditorPresentation>();
    }
};

TEST_F(WidgetEditorTest, GivesAWidgetAnotherLookAddressAndName) {
    OpenScreen();
    Choose({WidgetId::Button, WidgetId::Slider});
    auto& button = *Widgets()[0];
    // Must be taken before the tap, which moves the widget away; the widget has to be back here
    // after closing.
    Vector2 place = MiddleOf(button);
    auto& editor = Edit(button);
    EXPECT_NEAR((MiddleOf(button) - Vector2{320, 400}).Length(), 0, 1);
    auto rows = editor.categoriesParent->FindAllInChildren<OptionRow>();
    ASSERT_EQ(rows.size(), 3u) << "there must be rows for colours, addresses and icons";
    rows[0]->OptionOf("#00A138#016A2A")->Submit();
    // The slider holds address 1, so this choice is refused and the button keeps 0.
    rows[1]->OptionOf("1")->Submit();
    EXPECT_EQ(button.Definition->Item().ChannelId, 0) << "this address belongs to the slider";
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
    EXPECT_NEAR((MiddleOf(button) - place).Length(), 0, 0.6);
    // Read from the activity's directory, not from the widget, to show that the changes were
    // saved.
    auto stored = activity->GetActivityDirectory()->LoadWidgetConfiguration(button.Definition->GetGuid()).value();
    EXPECT_EQ(stored.WidgetName, "Horn");
    EXPECT_EQ(stored.ColorSets.at(0).primaryString, "#00A138");

    auto id = button.Definition->GetGuid();
    LeaveScreen();
    OpenScreen();
    EXPECT_EQ(Pad().layoutSpace->Find(id)->Definition->Item().ChannelId, 42);
}

TEST_F(WidgetEditorTest, LeavesAWidgetAtRestWhateverWasSentToItsNewAddress) {
    EventTrigger<float>(77).TriggerEvent(60.0f); // by a program, before any widget had this address
    OpenScreen();
    Choose({WidgetId::Slider});
    Press(view->endEditingButton); // the first start of a program also resets the widgets, the second does not
    Frames(5);
    Vector2 place = MiddleOf(*Widgets()[0]);
    Move(place, place);
    Press(view->editButton);
    Frames(15);
    // Together with the tap before the edit button was pressed, this makes a double tap, although
    // only this one falls into editing mode.
    Move(place, place);
    EXPECT_FALSE(root.GetObject().FindInChildren<WidgetEditorPresentation>())
        << "this is the second tap of a double tap";
    // Lets the double tap pass, so that the next tap counts as a single one.
    Frames(30);
    auto& editor = Edit(*Widgets()[0]);
    editor.categoriesParent->FindAllInChildren<OptionRow>().at(1)->OptionOf("77")->Submit();
    editor.closeButton->Submit();
    Frames(60);
    Press(view->endEditingButton);
    EXPECT_EQ(dynamic_cast<ValueWidget<float>&>(*Widgets()[0]).Value(), 0) << "the slider must not start a motor";
}

TEST_F(WidgetEditorTest, FillsABarSoThatItsColorIsVisible) {
    OpenScreen();
    Choose({WidgetId::Bar});
    auto& bar = dynamic_cast<ValueWidget<float>&>(*Widgets()[0]);
    auto& editor = Edit(bar);
    EXPECT_GT(bar.Value(), 0);
    // The reset may empty the bar while the editor is open; choosing a colour afterwards has to
    // leave it filled.
    world.NotifyFocus(false); // resets all widgets
    world.NotifyFocus(true);
    editor.categoriesParent->FindAllInChildren<OptionRow>().at(0)->OptionOf("#00A138#016A2A")->Submit();
    EXPECT_GT(bar.Value(), 0);
    editor.closeButton->Submit();
    Frames(60);
    EXPECT_EQ(bar.Value(), 0);
}

TEST_F(WidgetEditorTest, OpensWhereThereIsSomethingToChange) {
    for (auto& variant : GeneratePermutationData(LoadPropertySets())) {
        auto& can = variant.Configuration;
        // Holds in both directions: a variant with only an editable address must be editable, and
        // one with none of the three must not be.
        EXPECT_EQ(can.Editable, can.IsColorCustomizable || can.IsGraphicCustomizable || can.IsAddressEditable)
            << variant.WidgetId;
    }
}

TEST_F(WidgetEditorTest, LeavesThePadInItsPlaceOnPictures) {
    // Draws nothing, but notes where the widget is at the moment a picture is taken. The widget
    // must be set before the first call.
    struct : Engine::IRenderer {
        const AbstractWidget* widget = nullptr;
        Vector2 place;
        Engine::Picture Render(const Engine::Camera&, int, int) override {
            place = MiddleOf(*widget);
            return {1, 1, {Engine::Color32()}};
        }
    } noting;
    OpenScreen();
    Choose({WidgetId::Button});
    LeaveScreen();
    OpenScreen();
    Press(view->editButton);
    noting.widget = Widgets().at(0).Get();
    Vector2 place = MiddleOf(*noting.widget);
    auto& editor = Edit(*noting.widget);
    Vector2 beside = MiddleOf(*noting.widget);
    // Without a clear distance between both places, the check of the noted place would prove
    // nothing.
    ASSERT_GT((beside - place).Length(), 10);
    editor.categoriesParent->FindAllInChildren<OptionRow>().at(0)->OptionOf("#00A138#016A2A")->Submit();
    Engine::IRenderer::SetCurrent(&noting);
    world.NotifyQuit();
    // Put back before the local renderer goes out of scope.
    Engine::IRenderer::SetCurrent(&renderer);
    EXPECT_NEAR((noting.place - place).Length(), 0, 0.6);
    EXPECT_EQ(MiddleOf(*noting.widget), beside);
}

} // namespace
