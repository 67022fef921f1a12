#include "app/pad/widgets/WidgetKinds.h"
#include "app/pad/widgets/book/NoteBookWidget.h"
#include "engine/services/Screen.h"
#include "engine/services/Storage.h"
#include "engine/sound/PackagedClip.h"
#include "foundation/util/PlatformSettings.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/RandomPlay.h"
#include "tests/foundation/LogRecorder.h"
#include "tests/qbe/blocks/CoreBlockRun.h"

#include <gmock/gmock.h>

namespace Kinetra {
namespace {

using Engine::Vector2;
using testing::ElementsAre;
using Phase = Engine::DeviceInput::Phase;

// The song book next to a running program. They exchange values over channel 50. The screen has 1280 x 800 pixels.
struct NoteBook : testing::Test, Programming::CoreBlockRun {
    PackagedPictures pictures;
    FixedWidthShaper shaper;
    Engine::Pointers pointers{loop};
    Engine::Object& pad = world.Scene().AddChild("Pad");
    std::optional<WidgetFactory> factory;
    NoteBookWidget* book = nullptr;

    NoteBook() {
        Engine::Screen::Current() = {};
        Engine::Screen::Current().size = {1280, 800};
        pad.Add<Engine::Canvas>();
        factory.emplace(pad.AddChild("Content"));
    }
    ~NoteBook() override { Engine::Screen::Current() = {}; }

    NoteBookWidget& Open(int songs = 0) {
        book = dynamic_cast<NoteBookWidget*>(factory->Create(WidgetId::SongBookToListen));
        for (int i = 1; i <= songs; ++i)
            book->musicSheets.push_back({"Song " + std::to_string(i), "", 10 * i, {120, 60}, {0, 16}, "", 0});
        book->BindToChannel(50);
        book->ApplyConfiguration({});
        book->Initialize();
        Frames(2);
        return *book;
    }
    void Say(float command) {
        Programming::EventTrigger<KeyChannel::Pair>(50).TriggerEvent(std::pair(NoteBookWidget::CommandKey, command));
    }
    // Returns the value that programs read from the book for this key.
    float Told(int key) { return std::stof(Evaluate("ReceiveFloatDictionaryEvent(50, " + std::to_string(key) + ")")); }
    std::vector<float> Told(int first, int last) {
        std::vector<float> values;
        for (int key = first; key < last; ++key)
            values.push_back(Told(key));
        return values;
    }
    // Converts a position in the book to pixels.
    Vector2 At(Vector2 place) const { return book->pages->Rect().ToWorld(place); }
    void Touch(Phase phase, Vector2 pixels) {
        Engine::DeviceInput::Current().Touch(0, phase, pixels);
        Frames(1);
    }
    void Tap(const Engine::Rectangle& rect) {
        Vector2 middle = rect.WorldArea().Center();
        Touch(Phase::Down, middle);
        Touch(Phase::Up, middle);
    }
    Engine::AudioSource& Song() { return *world.Find<Engine::AudioSource>(); }
    void Until(const std::function<bool()>& holds) {
        for (int frame = 0; !holds(); ++frame) {
            if (frame == 5000)
                throw std::runtime_error("still not so after 100 s: page " + std::to_string(Told(0)) +
                                         (Song().IsPlaying() ? ", a song is playing" : ", no song is playing"));
            Engine::FinishDecoding();
            Frames(1);
        }
    }
};

TEST_F(NoteBook, TurnsToSongsAndPlaysThemAsTheProgramSays) {
    Open();
    Write("Start SendFloatDictionaryEvent(50, 999999, 1006) CountLoop(2)[SendFloatDictionaryEvent(50, 999999, 1002)"
          " WaitForTrue(EqualOperator(ReceiveFloatDictionaryEvent(50, 1), 0))"
          " SendFloatDictionaryEvent(50, 999999, 1) WaitForTime(ReceiveFloatDictionaryEvent(50, 2))]");
    for (int run = 0; run < 2; ++run) {
        Manager.GlobalStart();
        Until([&] { return Song().IsPlaying(); });
        EXPECT_EQ(Told(0), 1);
        EXPECT_NEAR(Song().GetClip()->Seconds(), Told(2), 0.1);
        Until([&] { return !Song().IsPlaying(); });
        Until([&] { return Song().IsPlaying(); });
        EXPECT_EQ(Told(0), 2);
        Manager.GlobalStop();
        factory->ResetWidgets();
        EXPECT_FALSE(Song().IsPlaying());
    }
    // The book ignores repeated commands, but after a restart the same command must play the song again.
    for (int run = 0; run < 2; ++run) {
        Say(1);
        Until([&] { return Song().IsPlaying(); });
        if (run == 0)
            factory->ResetWidgets();
    }
    // A page that is dragged and then falls back must not stop the song.
    Touch(Phase::Down, At({500, 40}));
    Touch(Phase::Move, At({400, 60}));
    Touch(Phase::Move, At({300, 60}));
    EXPECT_EQ(Told(1), 1);
    Touch(Phase::Up, At({300, 60}));
    Frames(30);
    EXPECT_EQ(Told(1), 0);
    EXPECT_TRUE(Song().IsPlaying());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(NoteBook, TellsWhatIsOpenAndListsSongs) {
    Open(23); // the table of contents takes the double pages 0 to 2, so song 1 is on double page 3
    EXPECT_THAT(Told(0, 7), ElementsAre(0, 0, 0, 0, 0, 0, 0));
    Tap(book->pages->pageArea->FindInChildren<Engine::Button>()->Rect());
    EXPECT_EQ(Told(1), 1);
    Frames(60);
    EXPECT_THAT(Told(0, 11), ElementsAre(3, 0, 0, 0, 10, 0, 0.5f, 16, 1, 9999, 0));

    using namespace BookCommand;
    struct {
        std::vector<float> commands;
        float page, listed;
    } cases[]{{{QueueAllSongs}, 3, 23},
              {{TurnToNextSong, 0, TurnToNextSong}, 4, 21},
              {{QueueFollowingSongs}, 4, 21},
              {{QueueOtherSongsShuffled}, 4, 22},
              {{TurnToIndexPages}, 0, 22},
              {{QueueFollowingSongs, TurnToNextSong, TurnToNextSong}, 3, 22}, // a repeated command counts only once
              {{1000.5f, NextNote, NextNote, FirstNote, StopSong, EnableListenMode, DisableListenMode, 5000}, 3, 22},
              {{QueueAllSongsShuffled, ShuffleQueue}, 3, 23},
              {{QueueFollowingSongs, TurnToNextSong, CancelPageTurn}, 3, 21}};
    for (auto& [commands, page, listed] : cases) {
        SCOPED_TRACE(testing::PrintToString(commands));
        for (float command : commands)
            Say(command);
        Frames(80);
        EXPECT_EQ(Told(0), page);
        EXPECT_EQ(Told(3), listed);
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(NoteBook, TurnsUnderAFingerAndBehindAHiddenPad) {
    Open(8);
    constexpr float width = PageTurner::PageWidth;
    float finger = 0;
    auto drag = [&](float from, float to, int steps = 20) {
        Touch(Phase::Down, At({from, 40}));
        for (int i = 1; i <= steps; ++i)
            Touch(Phase::Move, At({from + (to - from) * float(i) / float(steps), 60}));
        finger = to;
    };
    auto letGo = [&] {
        Touch(Phase::Up, At({finger, 60}));
        Frames(30);
        return Told(0);
    };
    drag(width - 20, 100);
    EXPECT_EQ(Told(1), 1);
    EXPECT_EQ(letGo(), 0) << "the page must fall back, because its corner has not passed the fold";
    drag(width - 20, -100);
    EXPECT_EQ(letGo(), 1);
    drag(20 - width, 100);
    EXPECT_EQ(letGo(), 0);
    drag(20 - width, 100);
    EXPECT_EQ(letGo(), 0) << "there is no page before the first one";
    drag(width - 20, -400, 4);
    EXPECT_EQ(letGo(), 1) << "a quick swipe turns the page, too";
    drag(20 - width, 400, 1);
    EXPECT_EQ(letGo(), 0);

    // Locking or hiding the book must release the page under the finger. Programs must be able to turn the pages of a
    // hidden book.
    drag(width - 20, -100);
    Say(BookCommand::DisableNavigation);
    Frames(30);
    EXPECT_EQ(Told(0), 1);
    letGo();
    drag(width - 20, -100);
    EXPECT_EQ(letGo(), 1);
    Say(BookCommand::EnableNavigation);
    drag(width - 20, -100);
    pad.SetActive(false);
    Frames(30);
    EXPECT_EQ(Told(0), 2);
    Say(BookCommand::TurnToIndexPages);
    Frames(60);
    EXPECT_EQ(Told(0), 0);
    EXPECT_TRUE(pointers.IsMultiTouch());
    Engine::Screen::Current().size = {1000, 720};
    Engine::Screen::Current().Changed();
    Frames(2);
    pad.SetActive(true);
    EXPECT_FALSE(pointers.IsMultiTouch());
    Frames(1);
    EXPECT_NEAR(book->book->Rect().WorldArea().Center().x, 500, 0.05)
        << "the book must be in the middle of the resized screen";
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(NoteBook, KeepsItsButtonsOnAPhoneThatIsHeldUpright) {
    Common::PlatformUtil::PlatformSettings = std::make_shared<Common::PlatformSettings>();
    auto& screen = Engine::Screen::Current();
    screen.size = {720, 1560};
    screen.dotsPerInch = 400;
    Open();
    EXPECT_GT(book->leftButton->Rect().WorldArea().x, 0);
    EXPECT_LT(book->rightButton->Rect().WorldArea().Max().x, 720);
    Common::PlatformUtil::PlatformSettings = nullptr;
}

// After random commands and touches, two pages must lie open, and the book must still react.
TEST_F(NoteBook, StaysInOrderWhateverHappens) {
    RandomPlay random(1, 600);
    auto any = [&](int count) { return int(random() % unsigned(count)); };
    LogRecorder log;
    Open();
    for (int step = 0; step < random.Steps; ++step) {
        Vector2 place{float(any(1280)), float(any(800))};
        switch (any(9)) {
        case 0:
        case 1:
            Say(float(BookCommand::PlaySong + any(35)));
            break;
        case 2:
            Touch(Phase::Down, place);
            break;
        case 3:
        case 4:
            Touch(Phase::Move, place);
            break;
        case 5:
            Touch(Phase::Up, place);
            break;
        case 6:
            if (any(4) == 0)
                pad.SetActive(!pad.IsActive());
            break;
        case 7:
            if (any(4) == 0)
                factory->ResetWidgets();
            break;
        case 8:
            if (any(4) == 0)
                book->SetInteractable(!book->IsEnabled());
            break;
        }
        Frames(any(12));
    }
    Touch(Phase::Up, {});
    pad.SetActive(true);
    book->SetInteractable(true);
    factory->ResetWidgets();
    Frames(200);
    EXPECT_EQ(Told(1), 0);
    std::vector<float> places;
    for (auto& page : book->pages->pageArea->Children())
        if (page->IsActive()) {
            places.push_back(page->Rect().AnchoredPosition().x);
            EXPECT_EQ(page->Rect().LocalEulerAngles(), Engine::Vector3());
        }
    EXPECT_THAT(places, testing::UnorderedElementsAre(-PageTurner::PageWidth, PageTurner::PageWidth));
    Say(BookCommand::TurnToIndexPages);
    Frames(100);
    EXPECT_EQ(Told(0), 0);
    Tap(book->rightButton->Rect());
    Frames(30);
    EXPECT_EQ(Told(0), 1);
    EXPECT_THAT(log.records, testing::IsEmpty());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

} // namespace
} // namespace Kinetra
