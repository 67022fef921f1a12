/*
 * Shows questions, failures, short messages and legal texts through one presenter and checks their
 * answers, timing and layout. The presenter builds its cards with a factory that is given the
 * stack for the Back key, so a test can go back by calling that stack directly. Answers are
 * collected in a string, which reveals missing and repeated ones. Since cards move in and out over
 * many frames, the number of frames between two steps decides whether a card is still coming, at
 * rest or leaving.
 */
#include "app/dialogs/NotificationViews.h"

#include "app/activities/DevelopmentSettings.h"
#include "engine/services/System.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/PointerTrigger.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Kinetra;
using namespace Engine;

namespace {

class NotificationViewsTest : public TouchStage {
protected:
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    // This must stand before the presenter, whose factory needs it, because members are built in
    // the order of their declaration.
    BackNavigationStack wayBack;
    Common::NotificationPresenter presenter{std::make_shared<KinetraNotificationViewFactory>(wayBack)};
    std::string answers;

    NotificationViewsTest() { Screen::Current().size = {1280, 800}; }
    ~NotificationViewsTest() override { Screen::Current() = {}; }

    // Builds a question that writes its name and the answer: "a+ " for yes and "a- " for no. It
    // has no text for a cancel button.
    std::shared_ptr<NotificationData> Question(const std::string& name) {
        return std::make_shared<NotificationData>(
            NotificationData{.ResponseAction = [this, name](bool yes) { answers += name + (yes ? "+ " : "- "); },
                             .ShowCloseButton = true,
                             .HeaderText = name,
                             .OkButtonText = "Ok"});
    }
    // Cards with a disabled canvas are left out, so a question that still waits for its turn is
    // not counted.
    std::vector<CardView*> Shown() {
        auto cards = world.FindAll<CardView>();
        std::erase_if(cards, [](auto card) { return !card->GetObject().template Get<Canvas>().IsEnabled(); });
        return cards;
    }
    // Needs at least one shown card, and the cast throws if the last one is of another kind.
    NotificationView& Top() { return dynamic_cast<NotificationView&>(*Shown().back()); }
};

TEST_F(NotificationViewsTest, AQuestionIsAnsweredOnceAndTheNextOneDropsInAsTheFirst) {
    presenter.Show<NotificationView>(Question("a"));
    presenter.Show<NotificationView>(Question("b"));
    Frames(40);
    ASSERT_EQ(Shown().size(), 1u);
    auto& first = Top();
    // The question brings no text for this button, so it is hidden.
    EXPECT_FALSE(first.CancelButton->GetObject().IsActive());
    // On a wide screen, the card takes 44% of the width and 76% of the height, here 563.2 by 608.
    EXPECT_EQ(first.Container->Rect().Size(), Vector2(1280 * 0.44f, 800 * 0.76f));
    first.OkButton->Submit();
    // The question is already answered with yes, so neither this button nor the Back key below may
    // add a second answer. The Back key must not answer the waiting question either.
    first.closeButton->Submit();
    Frames(20);
    wayBack.PopAndInvoke();
    EXPECT_EQ(answers, "a+ ");
    Frames(14);
    ASSERT_EQ(Shown().size(), 1u);
    // The second card is still far above its place, which shows that it drops in like the first
    // one instead of just appearing. It comes to rest at 0.
    EXPECT_GT(Top().Container->Rect().AnchoredPosition().y, 400);
    Frames(30);
    EXPECT_EQ(Top().Container->Rect().AnchoredPosition().y, 0);
    wayBack.PopAndInvoke();
    // The first call has answered "b" with no, so this one must find nothing to do.
    wayBack.PopAndInvoke();
    Frames(60);
    EXPECT_EQ(answers, "a+ b- ");
    EXPECT_EQ(world.Find<CardView>(Inactive::Include), nullptr);
}

TEST_F(NotificationViewsTest, AQuestionHasRoomForItsWordsOnATabletThatIsHeldUpright) {
    Screen::Current().size = {800, 1280};
    presenter.Show<NotificationView>(Question("a"));
    Frames(40);
    // The share for wide screens would leave just 352 of the 800 pixels here.
    EXPECT_GT(Top().Container->Rect().WorldArea().width, 700);
}

TEST_F(NotificationViewsTest, AnAskerThatIsGoneHearsNothing) {
    auto question = Question("a");
    auto& asker = NewObject("Asker");
    question->Asker = asker;
    presenter.Show<NotificationView>(question, false);
    // The asker goes before the answer. The button must still close the card, but the response
    // must not be called, as it may use what is gone.
    asker.Destroy();
    Top().OkButton->Submit();
    Frames(60);
    EXPECT_EQ(answers, "");
    EXPECT_TRUE(Shown().empty());
}

TEST_F(NotificationViewsTest, AQuestionGoesWithItsAsker) {
    auto question = Question("a");
    auto& asker = NewObject("Asker");
    question->Asker = asker;
    presenter.Show<NotificationView>(question, false);
    Frames(40);
    // Here nobody presses a button: the end of the asker alone must close the card.
    asker.Destroy();
    Frames(60);
    EXPECT_EQ(answers, "");
    EXPECT_EQ(world.Find<CardView>(Inactive::Include), nullptr);
}

TEST_F(NotificationViewsTest, WhoTriesAgainIsToldOfTheFailureOnceAtATime) {
    for (int i = 0; i < 3; ++i)
        ShowFailure(presenter, "Broken");
    // Inactive cards are counted as well, so repeated failures must not even queue up behind the
    // first.
    EXPECT_EQ(world.FindAll<CardView>(Inactive::Include).size(), 1u);
    Frames(200);
    EXPECT_TRUE(Shown().empty());
    // Once the first message has gone, the same failure may be shown again.
    ShowFailure(presenter, "Broken");
    EXPECT_EQ(Shown().size(), 1u);
}

TEST_F(NotificationViewsTest, ASmallOneGoesByItselfAndLeavesTheBackKeyAlone) {
    presenter.Show<SmallNotificationView>(
        std::make_shared<SmallNotificationData>(SmallNotificationData{.lifeTimeInSeconds = 2, .bodyText = "Saved"}));
    // The message must not react to the Back key. It is still there for the tap below.
    wayBack.PopAndInvoke();
    int taps = 0;
    // This surface fills the screen behind the message and counts the taps that get through to it.
    AddEvent<IPointerClick>(NewSurface("Behind", {0, 0, 1280, 800}).Get<Surface>(), [&](Pointer&) { ++taps; });
    Frames(90);
    Tap(Shown().at(0)->Container->Rect().WorldArea().Center());
    EXPECT_EQ(taps, 1) << "the message must not cover any button";
    Frames(3);
    EXPECT_EQ(Shown().size(), 1u);
    // The two seconds run out between the check above and the one below.
    Frames(45);
    EXPECT_TRUE(Shown().empty());
}

TEST_F(NotificationViewsTest, ConsentOpensTheWayOnBelowAllTexts) {
    int consents = 0;
    // The word "one" stands twice in a section, because equal paragraphs must not be merged.
    LegalContent content{"Privacy", {}, {{"Terms", {"one", "two", "one"}, {}}, {"Policy", {"three"}, {}}}};
    presenter.Show<LegalConsentView>(
        std::make_shared<LegalConsentData>(LegalConsentData{[&] { ++consents; }, content, "I agree"}), false);
    Frames(40);
    auto& view = dynamic_cast<LegalConsentView&>(*Shown().back());
    std::string texts;
    // Children without a text are skipped, so the string holds just the texts in their order from
    // top to bottom.
    for (auto& child : view.scrollView->Content()->Children())
        if (auto text = child->Find<Text>())
            texts += text->GetText() + "|";
    EXPECT_EQ(texts, "Privacy|Terms|one|two|<br><br>|Policy|three|<br><br>|");
    EXPECT_EQ(view.scrollView->Content()->Children().back().get(), view.controls.Get());
    EXPECT_FALSE(view.scrollBar->GetObject().IsActive());
    // Without consent, this button must do nothing. After it, two presses must count as one.
    view.continueButton->Submit();
    EXPECT_EQ(consents, 0);
    view.consentButton->Submit();
    EXPECT_TRUE(view.consentToggle->IsOn());
    view.continueButton->Submit();
    view.continueButton->Submit();
    EXPECT_EQ(consents, 1);
}

TEST_F(NotificationViewsTest, ConsentShowsThatMoreFollows) {
    LegalContent content{"Privacy", std::vector<std::string>(1), {}};
    for (int i = 0; i < 100; ++i)
        content.PolicyBody.push_back("Paragraph " + std::to_string(i));
    presenter.Show<LegalConsentView>(std::make_shared<LegalConsentData>(LegalConsentData{{}, content, "I agree"}),
                                     false);
    Frames(60);
    auto& view = dynamic_cast<LegalConsentView&>(*Shown().back());
    EXPECT_EQ(view.more->Get<Group>().Alpha(), 1);
    auto& texts = view.scrollView->Content()->Rect();
    // The height of the visible part serves as the unit: one tap scrolls by about 0.8 of it, so
    // the last lines stay in sight.
    float page = view.scrollView->Rect().Height();
    // The place of the arrow is stored once, so later taps hit the same spot even when the arrow
    // has faded and the text has moved.
    auto tap = [&, arrow = view.arrow->Rect().WorldArea().Center()] {
        Tap(arrow);
        Frames(15);
    };
    tap();
    Frames(240);
    EXPECT_NEAR(texts.AnchoredPosition().y / page, 0.8f, 0.1f);
    float before = texts.AnchoredPosition().y;
    Vector2 finger = view.arrow->Rect().WorldArea().Center();
    Down(finger);
    Move(finger + Vector2{0, 200});
    Up(finger + Vector2{0, 200});
    EXPECT_GT(texts.AnchoredPosition().y, before + 100) << "a swipe that begins on the arrow must scroll the text";
    // Taps on the arrow scroll to the end of the text, but must not tick the consent there, not even a late one.
    for (int i = 0; i < 40; ++i)
        tap();
    EXPECT_NEAR(view.scrollView->VerticalPosition(), 0, 0.01f);
    EXPECT_FALSE(view.consentToggle->IsOn());
    Frames(60);
    EXPECT_NEAR(view.more->Get<Group>().Alpha(), 0, 0.01f);
    // The arrow has just faded out, and a tap at its old place must still be ignored for a while.
    tap();
    EXPECT_FALSE(view.consentToggle->IsOn());
    Frames(120);
    tap();
    EXPECT_TRUE(view.consentToggle->IsOn()) << "later, the consent text must also react where the arrow was";
}

TEST_F(NotificationViewsTest, DevelopersScrollTheTermsByABar) {
    DevelopmentSettings settings;
    settings.DevelopmentMode = true;
    // The view reads the setting while it is being shown, so the override can end right after
    // Show. If it stayed, it would reach the tests that follow.
    DevelopmentSettingsProvider::OverrideSettingsForSession(settings);
    LegalContent content{"Privacy", {}, {}};
    for (int i = 0; i < 100; ++i)
        content.PolicyBody.push_back("Paragraph " + std::to_string(i));
    presenter.Show<LegalConsentView>(std::make_shared<LegalConsentData>(LegalConsentData{{}, content, "I agree"}),
                                     false);
    DevelopmentSettingsProvider::OverrideSettingsForSession(std::nullopt);
    Frames(60);
    auto& view = dynamic_cast<LegalConsentView&>(*Shown().back());
    // The bar counts like the scroll view: 1 is the top and 0 is the end.
    EXPECT_FLOAT_EQ(view.scrollBar->Value(), 1);
    view.scrollBar->SetValue(0);
    Frame();
    EXPECT_NEAR(view.scrollView->VerticalPosition(), 0, 0.01f);
}

} // namespace
