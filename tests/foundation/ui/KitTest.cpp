/*
 * Builds parts of the interface from templates and checks their size, place, texts and answers to
 * touches. A template describes a tree of nodes and uses >> to fill the references of a view,
 * through which the tests then reach the finished parts. The fixture sets a screen of 1280 by 800
 * and a dictionary that answers in the language a test chooses. Most expected numbers follow from
 * that screen and from the sizes written in the templates. Movements need several frames, so tests
 * let frames pass before they measure a place of rest.
 */
#include "foundation/ui/kit/Kit.h"

#include "engine/services/Culture.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/kit/LivelyButtons.h"
#include "foundation/ui/kit/Shapes.h"
#include "foundation/util/LocalizedTexts.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Common::Kit;
using namespace Engine;

namespace {

// Has a text for every key. For example, the text for "kinetra/Yes" is "en/Yes".
struct Dictionary final : Common::ILocalizedTextProvider {
    std::string language = "en";
    std::optional<std::string> FindText(std::string_view key) const override {
        // Cuts off the seven letters of "kinetra" and keeps the slash. A key shorter than that
        // makes substr throw.
        return language + std::string(key.substr(7));
    }
    std::string Culture() const override { return language; }
};

struct Question : Component {
    Ref<Button> close;
    Ref<ScrollView> list;
    Ref<Text> title, body;
    Ref<LabelButton> no, yes;
};

// The 608 is the greatest height of the dialog, not a fixed one; with little text it is lower. The
// body lies in the scrolling part, so it is the part that gives way when space runs out.
Node QuestionTemplate(Question& view) {
    return Dialog("Question", {563, 608}, view.close, Words(view.title, Title(Place::Center)),
                  Scrolling(view.list, {}, Words(view.body, Sentence(Place::Top), SoftInk)),
                  Answers(TextButton("kinetra/No") >> view.no, TextButton("kinetra/Yes", MainAction) >> view.yes));
}

class KitTest : public TouchStage {
protected:
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    Dictionary texts;

    KitTest() {
        Screen::Current().size = {1280, 800};
        Dictionary::SetCurrent(&texts);
    }
    ~KitTest() override {
        // Screen and dictionary are shared by the whole program. They must be reset before texts
        // is destroyed, or the next test would find a pointer to a dictionary that is gone.
        Screen::Current() = {};
        Dictionary::SetCurrent(nullptr);
    }
    static float Height(const Component& part) { return part.GetObject().Rect().Height(); }
};

TEST_F(KitTest, CapitalsGoByTheLanguageOfTheTextsAndNotOfTheDevice) {
    struct Writing final : Cultures {
        std::string ToUpper(const Engine::Culture& culture, std::string_view text) const override {
            return culture.name == "tr" && text == "i" ? "İ" : Cultures::ToUpper(culture, text);
        }
    } writing;
    Cultures::SetKnown(&writing);
    // First the device is Turkish and the texts are English, then the other way round. Only the
    // second case may give the dotted capital.
    Engine::Culture::Current().name = "tr";
    EXPECT_EQ(Capitals("i"), "I");
    Engine::Culture::Current() = {};
    texts.language = "tr";
    EXPECT_EQ(Capitals("i"), "İ");
    // The writing object lives on the stack of this test, so it must be withdrawn before the test
    // returns.
    Cultures::SetKnown(nullptr);
}

TEST_F(KitTest, ADiscIsPressedByAFingerThatMissesItByALittle) {
    Ref<Button> disc;
    canvas.GetObject().AddChild(
        DiscButton("ui/icons/close.svg", 64, disc, Anchored(Place::BottomLeft, 64, 64, 100, 100)).Take());
    int presses = 0;
    disc->Clicked.Add(disc.Get(), [&] { ++presses; });
    // The disc covers 100 to 164 in both directions. The first two taps miss it by 6 and count;
    // the third misses it by 10 and does not.
    for (Vector2 place : {Vector2{94, 130}, {130, 170}, {90, 130}})
        Tap(place);
    EXPECT_EQ(presses, 2);
}

// A panel with four text fields, one above the other. The last one is at the lower end of the panel.
struct Names : Component {
    std::vector<Ref<TextField>> fields;
};

Node NamesTemplate(Names& view) {
    Node panel = Panel("Panel", Sized(400, 600), 32);
    // Each pass appends to fields, so fields[0] is the highest and fields[3] lies at the lower end
    // of the panel.
    for (float y : {450.0f, 300.0f, 150.0f, 0.0f})
        panel.Add(Node{"Name", Anchored(Place::Bottom, 300, 56, 0, y), Touched(), TextField() >> view.fields});
    return {"Names", OnScreen(Layer::Dialog), std::move(panel)};
}

TEST_F(KitTest, APanelKeepsTheTypedFieldAboveTheKeyboard) {
    auto& view = Instantiate(NamesTemplate, world.Scene());
    auto& panel = view.GetObject().FindChild("Panel")->Rect();
    auto low = [](const Rectangle& part) { return part.WorldArea().y; };
    Screen::Current().keyboard = {0, 0, 1280, 400};
    Frames(30);
    // The keyboard covers the lower half, but nobody is typing, so the panel stays centered: (800
    // - 600) / 2 = 100.
    EXPECT_FLOAT_EQ(low(panel), 100);

    view.fields[0]->BeginEditing();
    Frames(30);
    EXPECT_NEAR(low(panel), 800 - 12 - 600, 0.1); // the panel must not rise above the upper edge of the screen
    view.fields[3]->BeginEditing();
    Frames(30);
    // The lowest field matters more than the upper edge of the screen: with its lower end at 412,
    // a panel 600 high reaches beyond 800.
    EXPECT_NEAR(low(view.fields[3]->Rect()), 400 + 12, 0.1);
    panel.SetSize({400, 300});
    Frames(30);
    // With a height of 300 the whole panel fits above the keyboard, so its own lower edge now
    // keeps the distance of 12.
    EXPECT_NEAR(low(panel), 400 + 12, 0.1);

    // A press beside the field ends the typing.
    Vector2 beside = panel.WorldArea().Max() - Vector2{10, 40};
    Down(beside);
    Frames(30);
    EXPECT_EQ(TextField::Edited(), nullptr);
    // Typing has ended, but the panel waits for the finger to lift; otherwise it would slide away
    // under the press. After that it returns to the center, (800 - 300) / 2 = 250.
    EXPECT_NEAR(low(panel), 400 + 12, 0.1);
    Up(beside);
    Frames(30);
    EXPECT_NEAR(low(panel), 250, 0.1);
}

TEST_F(KitTest, ADialogIsAsHighAsItsRowsAndScrollsWhenTheyAreTooMany) {
    auto& view = Instantiate(QuestionTemplate, world.Scene());
    auto& panel = *view.GetObject().FindChild("Panel");
    view.title->SetText("Sure?");
    view.body->SetText("One line");
    Frame();
    float line = view.body->PreferredHeight();
    // The title is 34 high, and the body stands between two gaps of 16. Everything but the body
    // adds up to 237.
    EXPECT_FLOAT_EQ(panel.Rect().Height(), 82 + 34 + 16 + line + 16 + 56 + 33);

    std::string many;
    for (int i = 0; i < 40; ++i)
        many += "line\n";
    view.body->SetText(many);
    Frame();
    EXPECT_FLOAT_EQ(panel.Rect().Height(), 608);
    EXPECT_FLOAT_EQ(Height(*view.title), 34);
    // At the greatest height the list gets what the fixed parts leave: 608 - 237 = 371.
    EXPECT_FLOAT_EQ(Height(*view.list), 608 - 82 - 34 - 16 - 16 - 56 - 33);
    // Forty line breaks make 41 lines, the last of them empty. A position of 1 means that the list
    // begins at its upper end.
    EXPECT_FLOAT_EQ(view.list->Content()->Rect().Height(), 41 * line);
    EXPECT_FLOAT_EQ(view.list->VerticalPosition(), 1);
}

TEST_F(KitTest, WordsFollowTheLanguageUntilTheyAreSet) {
    auto& view = Instantiate(QuestionTemplate, world.Scene());
    Ref<Text> title;
    view.GetObject().AddChild((Words("kinetra/Title", Title()) >> title).Take());
    EXPECT_EQ(title->GetText() + view.yes->label->GetText(), "en/Titleen/Yes");
    view.no->SetText("Never");
    texts.language = "de";
    // Changing the language is not enough; this call makes the words look up their texts again. A
    // text set by hand has replaced the key and is left alone.
    texts.LanguageChanged();
    EXPECT_EQ(title->GetText() + view.yes->label->GetText() + view.no->label->GetText(), "de/Titlede/YesNever");
    title->SetText("Mine");
    texts.LanguageChanged();
    EXPECT_EQ(title->GetText(), "Mine");
    // An empty label hides the whole button, so a dialog can do without one of its answers.
    view.no->SetText("");
    EXPECT_FALSE(view.no->GetObject().IsActive());
}

struct SideView : Component, ShelfParts {
    Ref<Button> card;
};

TEST_F(KitTest, AShelfLiesAboveWhatIsLiftedAndItsDimmingBelow) {
    auto& view = Instantiate<SideView>(
        [](SideView& made) {
            return Shelf("Shelf", made, Words("kinetra/Title", Heading()), Card("Card", made.card, MainAction));
        },
        world.Scene());
    Frame();
    EXPECT_FLOAT_EQ(view.panel->Rect().Width(), 440);
    int clicks = 0;
    view.background->Clicked.Add([&] { ++clicks; });
    view.card->Clicked.Add([&] { clicks += 10; });
    view.closeButton->Clicked.Add([&] { clicks += 100; });
    // The panel takes the right 440 of 1280, from x = 840. The taps meet the background, the card
    // and the close button in turn. As they add 1, 10 and 100, a sum of 111 shows that each was
    // met once.
    for (Vector2 place : {Vector2{400, 400}, Vector2{1000, 500}, Vector2{1228, 748}})
        Tap(place);
    EXPECT_EQ(clicks, 111);
}

TEST_F(KitTest, ASwitchSlidesAndCanBeSetAtOnce) {
    Ref<AnimatedToggle> toggle;
    canvas.GetObject().AddChild((ToggleSwitch(Anchored(Place::BottomLeft, 104, 56)) >> toggle).Take());
    auto knob = [&] { return toggle->knob->Rect().AnchoredPosition().x; };
    Tap({50, 28});
    Frames(2);
    // The knob rests at 6 when off and at 54 when on. Two frames after the tap it must be on its
    // way; SetIsOn moves it without a frame in between.
    EXPECT_GT(knob(), 6);
    EXPECT_LT(knob(), 54);
    Frames(10);
    EXPECT_FLOAT_EQ(knob(), 54);
    toggle->SetIsOn(false);
    EXPECT_FLOAT_EQ(knob(), 6);
}

TEST_F(KitTest, AnOutlineHasDashesClockwiseFromTheUpperLeftCorner) {
    struct Case {
        float dashLength;
        std::size_t dashes;
        Area first;
    };
    // The line lies half outside the area: at a thickness of 2 its upper side covers y from 39 to
    // 41 and starts at x = -1. A length of 5 gives 280 / 10 = 28 dashes around the edge, with gaps
    // as long as dashes. A length of 0 means four unbroken sides.
    for (auto& [dashLength, dashes, first] :
         {Case{5, 28, {-1, 39, 5, 2}}, Case{30, 4, {-1, 39, 30, 2}}, Case{0, 4, {-1, 39, 100, 2}}}) {
        SCOPED_TRACE(dashLength);
        auto& outline = NewSurface("Outline", {0, 0, 100, 40}).AddChild("Lines").Add<OutlineGraphic>();
        // With the pivot in the lower left corner, the mesh counts its positions from there.
        outline.GetObject().Rect().SetPivot({0, 0});
        outline.GetObject().Rect().Stretch();
        outline.Thickness = 2;
        outline.DashLength = dashLength;
        auto& vertices = outline.GetMesh()->vertices;
        // A dash has four vertices, with opposite corners at 0 and 2. The test stops here on a
        // wrong count, as an empty mesh could not be indexed below.
        ASSERT_EQ(vertices.size(), 4 * dashes);
        EXPECT_EQ(vertices[0].position, first.Min());
        EXPECT_EQ(vertices[2].position, first.Max());
    }
}

TEST_F(KitTest, ASwitchedOffButtonStillTellsOfItsRelease) {
    auto& button = NewSurface("Button", {0, 0, 100, 100}).Add<EventButton>();
    std::string heard;
    button.Pressed.Add([&] { heard += "down "; });
    button.Released.Add([&] { heard += "up "; });
    Down({50, 50});
    // Whoever heard the press must also hear its end, or would wait for it forever. The tap
    // afterwards is a new press and stays unheard.
    button.SetInteractable(false);
    Up({50, 50});
    Tap({50, 50});
    EXPECT_EQ(heard, "down up ");
}

TEST_F(KitTest, ATapWithinAFrameIsSeenByWhoLooksOnceAFrame) {
    struct Looker final : Component {
        bool isPressed = false, hasSeen = false;
        void LateUpdate() override { hasSeen |= isPressed; }
    };
    auto& button = NewSurface("Button", {0, 0, 100, 100}).Add<EventButton>();
    auto& looker = button.GetObject().Add<Looker>();
    button.Pressed.Add([&] { looker.isPressed = true; });
    button.Released.Add([&] { looker.isPressed = false; });
    // Both changes reach the input before a single frame runs. For LateUpdate to see the press,
    // the button must tell of the release after LateUpdate in that same frame.
    for (auto phase : {Phase::Down, Phase::Up})
        DeviceInput::Current().Touch(0, phase, {50, 50});
    Frame();
    EXPECT_TRUE(looker.hasSeen);
    EXPECT_FALSE(looker.isPressed);
}

TEST_F(KitTest, APillGrowsFromACircleAndShrinksBack) {
    auto& pill = NewSurface("Pill", {0, 0, 300, 60});
    auto& animator = pill.Add<WideGraphicAnimator>();
    // Adding the animator already shrinks the pill to a circle as wide as it is high.
    EXPECT_EQ(pill.Rect().Size(), Vector2(60, 60));
    std::string ended;
    animator.Show(0.4f, [&] { ended += "in "; });
    Frames(11);
    // The pill is fully visible while it is still growing.
    EXPECT_EQ(pill.Get<Group>().Alpha(), 1);
    EXPECT_LT(pill.Rect().Width(), 300);
    Frames(12);
    EXPECT_EQ(pill.Rect().Size(), Vector2(300, 60));
    animator.Hide(0.4f, [&] { ended += "out"; });
    Frames(24);
    EXPECT_EQ(pill.Get<Group>().Alpha(), 0);
    EXPECT_EQ(ended, "in out");
}

TEST_F(KitTest, SiblingCanvasesLieAsTheirObjects) {
    canvas.SetSortingOrder(10);
    std::vector<Canvas*> siblings;
    for (int i = 0; i < 3; ++i) {
        auto& object = canvas.GetObject().AddChild("Sibling");
        siblings.push_back(&object.Add<Canvas>());
        object.Add<CanvasAutoSortingHelper>();
    }
    siblings[0]->GetObject().SetAsLastSibling();
    // Moving the first object to the end makes the order 1, 2, 0. One call on one sibling is
    // enough to number all three, starting from the 10 of the canvas around them.
    siblings[1]->GetObject().Get<CanvasAutoSortingHelper>().RefreshSorting(true);
    EXPECT_EQ(siblings[1]->SortingOrder(), 10);
    EXPECT_EQ(siblings[2]->SortingOrder(), 11);
    EXPECT_EQ(siblings[0]->SortingOrder(), 12);
}

} // namespace
