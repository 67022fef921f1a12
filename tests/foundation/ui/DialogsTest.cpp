/*
 * Checks dialogs, the blockers that catch touches beside them, and the movement of a pressed
 * button, all through simulated touches on a canvas. The actions passed to dialogs and blockers
 * append to `answers`, so the string shows which were called, in which order and how often. Frames
 * must pass between some steps, because blockers ignore early touches and buttons move gradually.
 */
#include "engine/ui/Keyboard.h"
#include "foundation/ui/dialogs/InputBlockerManager.h"
#include "foundation/ui/dialogs/StandardDialog.h"
#include "foundation/ui/kit/Kit.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Common;

namespace {

class DialogsTest : public TouchStage {
protected:
    PackagedPictures pictures;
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
    Up(beside); // ignored, because it may belong to the tap that opened the dialog
    Frames(3);
    EXPECT_EQ(answers, "");
    // The blocker now accepts touches. A tap beside the dialog gives the first answer and leaves
    // the dialog current, so the second button can still be pressed. That one closes it.
    Tap(beside);
    EXPECT_EQ(answers, "yes ");
    EXPECT_EQ(DialogController::CurrentPanel(), dialog);
    dialog->optionTwo->Submit();
    EXPECT_EQ(answers, "yes no ");
    EXPECT_EQ(DialogController::CurrentPanel(), nullptr);

    auto cancel = DialogController::DisplayCancelOptionDialog("Title", "Text", true, Answer("cancel "));
    EXPECT_FALSE(cancel->optionTwo->GetObject().IsActive());
    // Closing from outside calls no answer, so "cancel " never appears.
    DialogController::CloseAllDialogs();
    Frames(2);
    EXPECT_FALSE(canvas.GetObject().IsActive());
    // Inactive objects are searched too, so a blocker that was merely hidden would be found.
    EXPECT_FALSE(world.Find<InputBlocker>(Engine::Inactive::Include));
    EXPECT_EQ(answers, "yes no ");
}

TEST_F(DialogsTest, OnlyTheLastBlockerIsThere) {
    InputBlockerManager manager;
    auto& target = NewSurface("Target", {100, 100, 50, 50});
    auto blockers = [&] { return world.FindAll<InputBlocker>(); };
    manager.CreateInputBlocker(target, Answer("first "), true, true);
    manager.CreateInputBlocker(target, Answer("second "), true, true);
    ASSERT_EQ(blockers().size(), 1u);
    // As the first child of the canvas, the blocker lies behind its other children, which can
    // still be touched.
    EXPECT_EQ(&canvas.GetObject().Child(0), &blockers()[0]->GetObject());
    Frames(3);
    Tap({20, 20});
    // The second tap finds nothing to answer, because a blocker calls its action once.
    Tap({20, 20});
    EXPECT_EQ(answers, "second ");

    manager.CreateInputBlocker(target, Answer("third "), false, false);
    EXPECT_EQ(blockers().at(0)->GetObject().Parent(), &target);
    manager.RemoveInputBlocker();
    // Removing a blocker when none is left must do nothing.
    manager.RemoveInputBlocker();
    EXPECT_TRUE(blockers().empty());
    manager.CreateInputBlocker(target, Answer("fourth "), false, true);
    // The blocker must disappear with its target, without a call to `RemoveInputBlocker` and
    // without an answer. Otherwise it would go on catching touches for something that is gone.
    target.Destroy();
    Frame();
    EXPECT_TRUE(blockers().empty());
    EXPECT_EQ(answers, "second ");
}

TEST_F(DialogsTest, AButtonSinksAndRises) {
    using namespace Engine;
    Ref<Button> button;
    canvas.GetObject().AddChild(
        Kit::DiscButton("ui/icons/close.svg", 100, button, Anchored(Place::BottomLeft, 100, 100)).Take());
    // The vertical offset of the face: 0 at rest and -3 when fully pressed.
    auto height = [&] { return dynamic_cast<Kit::SinkingButton&>(*button).face->Rect().AnchoredPosition().y; };
    Down({50, 50});
    // Directly after the touch the face is still on its way down. It arrives within 12 frames, and
    // the way up is checked in the same manner.
    EXPECT_GT(height(), -3);
    Frames(12);
    EXPECT_FLOAT_EQ(height(), -3);
    Up({50, 50});
    EXPECT_LT(height(), 0);
    Frames(12);
    EXPECT_FLOAT_EQ(height(), 0);
}

} // namespace
