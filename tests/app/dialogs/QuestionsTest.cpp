/*
 * Opens confirmation and selection dialogs through the root agent and checks that each one gives
 * exactly one answer, whichever way it is closed. The fixture registers both dialogs and collects
 * their answers in a string. Several tests send more input while a dialog is still opening or
 * closing, since that is when an answer could get lost or be given twice. The last test covers the
 * animated border by itself.
 */
#include "app/agents/Root.h"
#include "app/dialogs/ConfirmationDialog.h"
#include "app/dialogs/SelectionDialog.h"
#include "app/dialogs/ViewBorderAnimator.h"
#include "engine/ui/Keyboard.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

#include <random>

using namespace Kinetra;
using namespace Engine;

namespace {

class QuestionsTest : public TouchStage {
protected:
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    Keyboard keyboard{loop};
    Root& root = NewObject("Root").Add<Root>();
    std::string answers;

    QuestionsTest() {
        Screen::Current().size = {1280, 800};
        // The dialogs must be registered here before a test can open them by their type.
        root.agents.Add<ConfirmationDialogControl>(ConfirmationDialogTemplate, [](ConfirmationEventArgs& question) {
            return ConfirmationDialogControl(question);
        });
        root.agents.Add<SelectionDialogControl>(
            SelectionDialogTemplate, [](SelectionEventArgs& question) { return SelectionDialogControl(question); });
    }
    ~QuestionsTest() override { Screen::Current() = {}; }

    template <class View>
    View& Find() {
        return *world.Find<View>();
    }
    ConfirmationDialogPresentation& Ask(const std::string& no = "No") {
        root.Open<ConfirmationDialogControl>(
            {.Header = "Sure?", .BodyText = "Text", .Yes = "Yes", .No = no, .Response = [this](bool yes) {
                 answers += yes ? "yes " : "no ";
             }});
        Frame();
        return Find<ConfirmationDialogPresentation>();
    }
    // Opens the dialog and waits for the given frames; a small number leaves it in the middle of
    // opening. The selection and the answer use the value of an entry, not its position: 10 is
    // "Beginner" and 20 is "Advanced".
    SelectionDialogPresentation& Choose(int frames = 40) {
        root.Open<SelectionDialogControl>({.OnComplete = [this](int index) { answers += std::to_string(index) + " "; },
                                           .Selectables = {{"Beginner", nullptr, 10}, {"Advanced", nullptr, 20}},
                                           .InitialSelectedIndex = 10,
                                           .Header = "Level"});
        Frames(frames);
        return Find<SelectionDialogPresentation>();
    }
    // This overload hides the one of the base class that takes a point, so the line below brings
    // that one back.
    void Tap(const Component& part) { TouchStage::Tap(part.Rect().WorldArea().Center()); }
    using TouchStage::Tap;
    void Back() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Frame();
    }
};

TEST_F(QuestionsTest, EachWayOutOfAConfirmationIsOneAnswer) {
    // Each dialog is answered before the next one opens. The cancel button, the close button and
    // the Back key all count as no.
    Tap(*Ask().confirmButton);
    Tap(*Ask().cancelButton);
    Tap(*Ask().closeButton);
    Ask();
    Back();
    EXPECT_EQ(answers, "yes no no no ");
    auto& notice = Ask("");
    EXPECT_FALSE(notice.cancelButton->GetObject().IsActive());
    auto& yes = *notice.confirmButton;
    yes.Submit();
    // The answer is given by the first press, so neither this one nor the Back key may add
    // another.
    yes.Submit();
    Back();
    EXPECT_EQ(answers, "yes no no no yes ");
}

TEST_F(QuestionsTest, AClosedSelectionKeepsWhatIsHighlightedAndTheBackKeyWhatWas) {
    // Highlights "Advanced" without closing the dialog.
    auto tapSecond = [this](auto& view) { Tap(*view.list->Content()->Child(1).template Find<Common::Kit::ListRow>()); };
    for (bool back : {false, true}) {
        // The first round closes with a tap outside and answers 20, the highlighted entry. The
        // second uses the Back key and answers 10, the entry it began with.
        auto& view = Choose();
        tapSecond(view);
        if (back)
            Back();
        else
            Tap({100, 100});
        // While the dialog is closing, further input must not change the answer.
        Back();
        Tap({100, 100});
        Frames(20);
    }
    // Nothing is tapped in the list this time, so closing answers the first choice, 10.
    Choose();
    Tap({100, 100});
    Frames(20);
    EXPECT_EQ(answers, "20 10 10 ");
    EXPECT_EQ(world.Find<SelectionDialogPresentation>(Inactive::Include), nullptr);
}

TEST_F(QuestionsTest, ASelectionStaysAsItWasAfterASecondTapOnWhatOpenedIt) {
    // After 8 frames, the dialog is still opening. The tap on the second row and the one outside
    // come too early and must both be ignored. The later tap outside closes it with 10, which
    // proves that the row was not highlighted.
    auto& view = Choose(8);
    Tap(*view.list->Content()->Child(1).Find<Common::Kit::ListRow>());
    Frames(10);
    Tap({100, 100});
    Frames(30);
    EXPECT_TRUE(world.Find<SelectionDialogPresentation>());
    Tap({100, 100});
    Frames(20);
    EXPECT_EQ(answers, "10 ");
}

TEST_F(QuestionsTest, ARandomPlayLeavesNoWayBackAndNoError) {
    // The fixed seed gives the same numbers in every run, so a failure can be repeated.
    std::mt19937 random(7);
    // Counts the open questions: up by one when a dialog opens, down by one with each answer. A
    // lost answer would leave it above 0 at the end, and a surplus one would pull it down.
    int asked = 0;
    std::uniform_real_distribution<float> x(0, 1280), y(0, 800);
    for (int i = 0; i < 400; ++i)
        switch (random() % 8) {
        case 0:
            root.Open<ConfirmationDialogControl>({.Yes = "Yes", .No = "No", .Response = [&](bool) { --asked; }});
            ++asked;
            break;
        case 1:
            root.Open<SelectionDialogControl>(
                {.OnComplete = [&](int) { --asked; }, .Selectables = {{"One", nullptr, 1}, {"Two", nullptr, 2}}});
            ++asked;
            break;
        case 2:
            Back();
            break;
        case 3:
            Frames(int(random() % 20));
            break;
        // Four of the eight values end here, so about half of the steps are taps at random points.
        default:
            Tap({x(random), y(random)});
        }
    // Goes back until all questions are answered. The limit keeps a dialog that ignores the Back
    // key from blocking the test forever.
    for (int i = 0; i < 2000 && asked > 0; ++i) {
        Back();
        Frames(20);
    }
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(world.Find<Presentation>(Inactive::Include), nullptr);
}

TEST_F(QuestionsTest, ABorderMovesOnFromWhereItIs) {
    auto& frame = NewSurface("Border", {0, 0, 100, 100});
    auto& border = frame.Add<ViewBorderAnimator>();
    border.canvas = canvas;
    // With true, the border is in place at once, without any frame.
    border.AnimateIn(true);
    EXPECT_EQ(frame.Rect().SizeDelta(), Vector2());
    border.AnimateOut();
    Frames(25);
    // The way out is not finished yet, so the border must turn round from where it is and still
    // arrive within 30 frames.
    border.AnimateIn();
    Frames(30);
    EXPECT_EQ(frame.Rect().SizeDelta(), Vector2());
    border.AnimateOut();
    Frames(52);
    EXPECT_EQ(frame.Rect().SizeDelta(), Vector2(100, 100));
    // When the border is fully out, its canvas is switched off.
    EXPECT_FALSE(canvas.IsEnabled());
}

} // namespace
