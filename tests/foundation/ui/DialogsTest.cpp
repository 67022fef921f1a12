#include "engine/ui/Keyboard.h"
#include "foundation/ui/dialogs/StandardDialog.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Common;

namespace {

class DialogsTest : public TouchStage {
protected:
    FixedWidthShaper shaper;
    Engine::Keyboard keyboard{loop};
    std::string answers;

    DialogsTest() {
        Engine::Screen::Current().size = {1500, 1000};
        canvas.GetObject().SetName("AudioRecorderCanvas");
    }
    ~DialogsTest() override { Engine::Screen::Current() = {}; }
    std::function<void()> Answer(const char* answer) {
        return [this, answer] { answers += answer; };
    }
};

TEST_F(DialogsTest, AreAnsweredByTheirButtonsOrByATouchBesideThem) {
    auto dialog = DialogController::DisplayYesNoOptionDialog("Title", "Text", Answer("yes "), Answer("no "));
    ASSERT_TRUE(dialog);
    Vector2 beside{20, 20};
    Engine::DeviceInput::Current().Touch(0, Phase::Down, beside);
    Up(beside); // too early: it may be what opened the dialog
    Frames(3);
    EXPECT_EQ(answers, "");
    Tap(beside);
    EXPECT_EQ(answers, "yes ");
    EXPECT_EQ(DialogController::CurrentPanel(), dialog);
    dialog->optionTwo->Submit();
    EXPECT_EQ(answers, "yes no ");
    EXPECT_EQ(DialogController::CurrentPanel(), nullptr);

    auto cancel = DialogController::DisplayCancelOptionDialog("Title", "Text", true, Answer("cancel "));
    EXPECT_FALSE(cancel->optionTwo->GetObject().IsActive());
    DialogController::CloseAllDialogs();
    Frames(2);
    EXPECT_FALSE(canvas.GetObject().IsActive());
    EXPECT_FALSE(world.Find<InputBlocker>(Engine::Inactive::Include));
    EXPECT_EQ(answers, "yes no ");
}

} // namespace
