/*
 * Proves that a link inside a text opens only after somebody solves the multiplication that the
 * gate asks. The fixture makes a recorder the current System, so an opened address lands in a list
 * instead of a browser. A tap on the link brings up the gate, then the fixture reads the question
 * off the screen and types a right or a wrong product on purpose.
 */
#include "app/agents/ParentalGate.h"

#include "app/agents/Root.h"
#include "engine/services/System.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/kit/Kit.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

#include <gmock/gmock.h>

using namespace Kinetra;
using namespace Engine;

namespace {

class ParentalGateTest : public TouchStage {
protected:
    struct Browser final : System {
        std::vector<std::string> opened;
        void OpenLink(const std::string& address) override { opened.push_back(address); }
    } browser;
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    Keyboard keyboard{loop};
    Root& root = NewObject("Root").Add<Root>();
    Text& text = canvas.GetObject().AddChild("Policy").Add<Text>("<link=https://example.org>rules</link>",
                                                                 TextStyle{.size = 40, .rich = true});

    ParentalGateTest() {
        System::SetCurrent(&browser);
        text.GetObject().Add<ParentalGate::Links>();
        text.Rect().SetSize({800, 40});
        Frame();
    }
    // The recorder dies with the fixture, so the global pointer to it must not outlive this
    // destructor.
    ~ParentalGateTest() override { System::SetCurrent(nullptr); }

    void TapLink() { Tap(text.Rect().WorldArea().Min() + Vector2{10, 20}); }
    // Types the product plus the difference, so 0 is a right answer and 1 a wrong one. The factors
    // are the first and the last character of the question, so both must be single digits: "7 × 8"
    // gives 56.
    void Answer(int difference) {
        std::string question;
        for (auto part : world.Persistent().FindAllInChildren<Text>())
            if (part->GetText().find("×") != std::string::npos)
                question = part->GetText();
        int product = (question.front() - '0') * (question.back() - '0');
        DeviceInput::Current().KeyTyped(Key::Escape, false, false); // must not end the text input
        Frame();
        DeviceInput::Current().TextEntered(std::to_string(product + difference));
        Frame();
        Tap(world.Persistent().FindInChildren<Common::Kit::LabelButton>()->Rect().WorldArea().Center());
    }
};

TEST_F(ParentalGateTest, OnlyAGrownUpOpensALink) {
    bool wentBack = false;
    root.Notify(BackNavigationPushEventArgs(root, [&] { wentBack = true; }));
    TapLink();
    ASSERT_TRUE(ParentalGate::IsOpen());
    // The open gate must keep this step back from the handler that was pushed earlier. The
    // question must also stay on screen, because the next line reads it.
    root.wayBack.PopAndInvoke();
    EXPECT_FALSE(wentBack);
    Answer(1);
    EXPECT_FALSE(ParentalGate::IsOpen());
    EXPECT_THAT(browser.opened, testing::IsEmpty());

    TapLink();
    Answer(0);
    EXPECT_THAT(browser.opened, testing::ElementsAre("https://example.org"));
    root.wayBack.PopAndInvoke();
    EXPECT_TRUE(wentBack);
}

TEST_F(ParentalGateTest, TheAnswerNeverReachesOneWhoIsGone) {
    TapLink();
    // The owner of the link goes while the question is still open, so even the right answer must
    // open nothing.
    text.GetObject().Destroy();
    Frame();
    Answer(0);
    EXPECT_THAT(browser.opened, testing::IsEmpty());
}

} // namespace
