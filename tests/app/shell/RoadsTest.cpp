/*
 * Plays whole journeys through the app: a test starts it, agrees to the legal card, and then moves
 * between lobby, settings, browsers and activities by touches, the back key or direct presses of
 * buttons. The fixture advances the app frame by frame, and its helpers wait until a view exists
 * and has come to rest. Many tests shorten these waits on purpose, because they are about input
 * that arrives while a screen is still moving. Preferences, storage, screen and input are
 * process-wide objects, shared by the tests and the app. The last two tests play at random and
 * keep a story of their steps for the failure message.
 */
#include "app/activity/ActivityScreen.h"
#include "app/dialogs/Naming.h"
#include "app/dialogs/NotificationViews.h"
#include "app/dialogs/SelectionDialog.h"
#include "app/hubs/ConnectionCenterButton.h"
#include "app/hubs/HardwareRequiredDialog.h"
#include "app/shell/ActivityBrowser.h"
#include "app/shell/ActivityCreation.h"
#include "app/shell/Main.h"
#include "app/shell/settings/LegalPage.h"
#include "app/shell/settings/PreferencesSection.h"
#include "app/shell/settings/SettingsScreen.h"
#include "connectioncenter/panels/DeviceOverviewView.h"
#include "engine/services/Preferences.h"
#include "engine/services/System.h"
#include "firmware/HubFirmware.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "hubsim/Bootloader.h"
#include "tests/engine/RandomPlay.h"
#include "tests/hubsim/TurningMotors.h"
#include "tests/qbe/bridge/BridgeTest.h"

using namespace Kinetra;
using namespace Programming;

namespace {

// Starts the whole app and navigates between its screens.
class RoadsTest : public BridgeTest {
protected:
    std::optional<Services> services;
    Main* root = nullptr;

    explicit RoadsTest(std::initializer_list<Voxa::DeviceType> types = {Voxa::DeviceType::Hub128,
                                                                        Voxa::DeviceType::Hub64,
                                                                        Voxa::DeviceType::Hub66},
                       Voxa::IFirmware* firmware = nullptr)
        : BridgeTest(types, firmware) {
        // Makes the next start that of a new user, who sees the legal card. Start() itself removes
        // nothing, so a second Start() within a test acts as a restart with the settings kept.
        Engine::Preferences::Current().RemoveAll();
    }
    // Sets about 4.4 inches of width for a phone (1334 / 300) and 8.9 for a tablet (1280 / 144).
    // Views that are already open are not told, so call this before the views in question are
    // built.
    void Hold(bool phone) {
        Engine::Screen::Current().size = phone ? Vector2{1334, 750} : Vector2{1280, 800};
        Engine::Screen::Current().dotsPerInch = phone ? 300.0f : 144.0f;
    }
    // Starts the app, or restarts it if it is running. The old scenes are closed before the old
    // services are destroyed, because Main was given a reference to them. Afterwards root points
    // to the new Main, and references to views of the earlier run are invalid.
    void Start() {
        Common::PlatformUtil::PlatformSettings = std::make_shared<Common::PlatformSettings>();
        bool isDisposed = false;
        // The callback may come some frames later and writes to a local variable, so the method
        // must not go on or return before it has come.
        QBEBridge::Instance->DisposeQBE([&] { isDisposed = true; });
        Until([&] { return isDisposed; });
        world.CloseScenes();
        services.reset();
        // No firmware is passed in, so hubs are not upgraded unless a test adds an image to the
        // configuration later.
        services.emplace(*Voxa::VoxaDeviceManager::Instance(), std::vector<Connection::DeviceFirmware>());
        auto& splash = Engine::Instantiate(SplashTemplate, world.OpenScene("SplashScreen"));
        root = &world.OpenScene("Main").AddChild("Main").Add<Main>(*services, splash);
    }
    // Works only for a user who has not agreed yet, as the wait needs the card. The lobby must not
    // exist behind it before the user has agreed. The card is searched for in the whole world,
    // since Find() looks only below root.
    void Agree() {
        Until([this] { return world.Find<LegalConsentView>() != nullptr; });
        EXPECT_FALSE(Find<LobbyPresentation>());
        auto& card = *world.Find<LegalConsentView>();
        card.consentToggle->SetOn(true);
        card.continueButton->Submit();
    }
    void TearDown() override {
        pictures.GoOn();
        // The app hears that it quits while its scenes and services still exist. Then the scenes
        // go before the services that they refer to, and the base class cleans up last.
        world.NotifyQuit();
        world.CloseScenes();
        services.reset();
        BridgeTest::TearDown();
    }

    std::string DescribeState() override { return "open views:" + Views() + "; " + BridgeTest::DescribeState(); }
    std::string Views() const {
        std::string views;
        // Before the first Start() there is no root, and a description of the state may already be
        // needed then.
        if (root)
            for (auto view : root->GetObject().FindAllInChildren<Presentation>())
                views += " " + view->GetObject().Name();
        return views;
    }
    // Returns the first match below root, or null. Where several cards are open, this is the first
    // one in the tree, which some tests rely on to get the newest activity.
    template <class View>
    View* Find() const {
        return root->GetObject().FindInChildren<View>();
    }
    // Waits for the view to exist and then 40 more frames for its opening to end. The view is
    // looked up again after that, since another one of its type may have taken its place. It must
    // still be open then, and the reference is valid only until it closes.
    template <class View>
    View& Reach() {
        Until([this] { return Find<View>() != nullptr; });
        Frames(40);
        return *Find<View>();
    }
    // Presses and releases the key within one frame, then lets the screens come to rest. Tests of
    // hasty presses send the key themselves, because the 40 frames would hide what they look for.
    void Back() {
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, true);
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, false);
        Frames(40);
    }
    // Leaves the activity with the back key. At the first visit to a product, a card about the required hardware is
    // open, so the first press only closes this card.
    void LeaveActivity() {
        Reach<ActivityPresentation>();
        Back();
        if (Find<ActivityPresentation>())
            Back();
    }
    // Touches the middle of the first text that equals the words exactly. The touch takes the
    // usual way through the input, so it reaches whatever lies on top there. The words must be in
    // the current language: after "Deutsch", the test has to ask for "Einstellungen".
    void Tap(const std::string& words) {
        for (auto text : root->GetObject().FindAllInChildren<Engine::Text>())
            if (text->GetText() == words) {
                Vector2 middle = text->Rect().WorldArea().Center();
                for (auto phase : {Phase::Down, Phase::Up})
                    Engine::DeviceInput::Current().Touch(0, phase, middle);
                return Frames(40);
            }
        FAIL() << "Nothing says " << words;
    }
    // Starts the app, creates activities with these names, and shows them in the lobby.
    void OpenOwnActivities(const std::vector<std::string>& names) {
        Start();
        Agree();
        Reach<LobbyPresentation>();
        // The activities are added while the lobby still shows the products, so the browser opened
        // by "Create" is built with all of them.
        for (auto& name : names)
            services->activities.DuplicateActivity(services->activities.GetCustomController(), name);
        Tap("Create");
    }
    // Presses the button with this name, such as the card of an activity.
    void Choose(std::string_view name) {
        for (auto button : root->GetObject().FindAllInChildren<Engine::Button>())
            if (button->GetObject().Name() == name) {
                // Acts on the button directly instead of touching its place, so the card need not
                // be in view or uncovered.
                button->Submit();
                return Frames(40);
            }
        FAIL() << "There is no " << name;
    }
};

TEST_F(RoadsTest, ANewUserAgreesAndSetsWhatTheNextStartKeeps) {
    Start();
    Agree();
    Reach<LobbyPresentation>().infoButton->Submit();
    Reach<SettingsPresentation>();
    Tap("Deutsch");
    Tap("Einstellungen");
    Find<PreferencesSectionPresentation>()->neverSleepTimeoutToggle->SetOn(false);
    Tap("Über Kinetra");
    Tap("Datenschutz");
    EXPECT_EQ(Find<LegalPresentation>()->header->GetText(), "Datenschutz");
    Back();
    EXPECT_FALSE(Find<LegalPresentation>());
    Back();
    Reach<LobbyPresentation>();
    Tap("Bauen");
    EXPECT_TRUE(Find<FreeplayBrowserPresentation>());

    // This second start must skip the legal card and still find "Bauen", which shows that both the
    // consent and the language were kept.
    Start();
    Reach<LobbyPresentation>();
    EXPECT_FALSE(world.Find<LegalConsentView>());
    Tap("Bauen");
    EXPECT_FALSE(services->settings.GetNeverSleepTimeoutEnabled());
}

// Even if no file can be written, the user must not get stuck on any screen.
TEST_F(RoadsTest, LeadOnWhereNothingCanBeStored) {
    auto storage = Engine::Storage::Current();
    // /dev/null is not a folder, so nothing can be created below it, whatever rights the user of
    // the tests has.
    storage.data = "/dev/null/data";
    Engine::Storage::SetCurrent(storage);
    Start();
    Agree();
    Reach<ProductBrowserPresentation>();
    EXPECT_THAT(errors, testing::Not(testing::IsEmpty()));
    Choose("Freight Runner");
    // The activity for this product cannot be created, and the user must end up among the products
    // again.
    Reach<ProductBrowserPresentation>();
    Tap("Create");
    EXPECT_TRUE(Find<FreeplayBrowserPresentation>());
    // Each error must name the unusable folder, so that an error with another cause is noticed.
    // The exchange also empties the list.
    EXPECT_THAT(std::exchange(errors, {}), testing::Each(testing::HasSubstr("/dev/null/data")));
}

TEST_F(RoadsTest, LeadBackWhereOneCameFrom) {
    Start();
    Agree();
    Reach<ProductBrowserPresentation>();
    // This product opens its activity directly, so the way back leads to the products. "Parade
    // Express" below has a browser for its activities in between, which must be the next stop on
    // the way back.
    Choose("Freight Runner");
    LeaveActivity();
    Reach<ProductBrowserPresentation>();

    Choose("Parade Express");
    auto& cards = *Reach<ActivityBrowserPresentation>().scrollView;
    // Cards that fit into the view are centred by an anchor of 0.5. If they are wider, the anchor
    // is 0, so that scrolling begins at the first card.
    bool fits = cards.Content()->Rect().Width() <= cards.Rect().Width();
    EXPECT_EQ(cards.Content()->Rect().AnchorMin().x, fits ? 0.5f : 0);
    Choose("Activity");
    LeaveActivity();
    Reach<ActivityBrowserPresentation>();
    Back();
    auto& lobby = Reach<LobbyPresentation>();
    ASSERT_TRUE(Find<ProductBrowserPresentation>());

    lobby.freeplayLobbyButton->Submit();
    Reach<FreeplayBrowserPresentation>().createButton->Submit();
    Reach<NamingPresentation>();
    Back();
    Reach<FreeplayBrowserPresentation>().createButton->Submit();
    // Leaves a page while it is still opening. After this, the previous page must react as usual.
    Reach<NamingPresentation>().CompleteButtonClicked();
    // Reach() would wait 40 more frames and let the page finish opening. Here the back key has to
    // come in the first frames of the page.
    Until([this] { return Find<EntryPresentation>() != nullptr; });
    Back();
    Reach<NamingPresentation>().CompleteButtonClicked();
    Reach<EntryPresentation>().codeButton->Submit();
    LeaveActivity();
    Reach<EditableActivityCardPresentation>();

    Reach<LobbyPresentation>().infoButton->Submit();
    Reach<SettingsPresentation>();
    Back();
    Reach<EditableActivityCardPresentation>().openActivityButton->Submit();
    Reach<ActivityPresentation>();
}

// Replaces the current system while it lives and counts the calls instead of ending the process.
// As a local variable of the test body, it is gone again before TearDown() runs.
struct QuitCounter final : Engine::System {
    int quits = 0;
    void Quit(int) override { ++quits; }
    QuitCounter() { SetCurrent(this); }
    ~QuitCounter() override { SetCurrent(nullptr); }
};

TEST_F(RoadsTest, OnlyALobbyAtRestIsLeftByTheBackKey) {
    QuitCounter device;
    // Runs a single frame after the key instead of the 40 of Back(), so the caller chooses the
    // time between two presses.
    auto press = [this] {
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, true);
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, false);
        Frame();
    };
    Start();
    Agree();
    auto& lobby = Reach<LobbyPresentation>();
    services->activities.DuplicateActivity(services->activities.GetCustomController(), "Mine");
    // Both ways out of the resting lobby are tried: switching its side and opening the settings.
    // With i % 20, the extra frames between the 25 presses grow from 0 to 19 and start again, so
    // presses fall into many moments of the animations.
    for (auto& button : {lobby.freeplayLobbyButton, lobby.infoButton}) {
        button->Submit();
        for (int i = 0; i < 25; ++i) {
            press();
            Frames(i % 20); // presses at different intervals
        }
        Frames(40);
    }
    auto& card = Reach<EditableActivityCardPresentation>();
    card.editButton->Submit();
    Frames(40);
    // The first press closes the menu of the card. The other four follow 11 frames apart, too soon
    // to count as presses in a lobby at rest, so none of them may quit.
    for (int i = 0; i < 5; ++i) {
        press();
        EXPECT_FALSE(card.editGroup->IsActive());
        Frames(10);
    }
    Frames(40);
    EXPECT_EQ(device.quits, 0);
    press();
    EXPECT_EQ(device.quits, 1);
}

class UpgradeRoadsTest : public RoadsTest {
protected:
    Firmware::HubFirmware firmware;
    UpgradeRoadsTest() : RoadsTest({Voxa::DeviceType::Hub128}, &firmware) {}
};

// The lobby has no button for hubs, but a hub may still be connecting when the lobby opens.
TEST_F(UpgradeRoadsTest, NobodyQuitsWhileAHubGetsNewFirmware) {
    QuitCounter device;
    Start();
    Agree();
    Reach<LobbyPresentation>();
    auto& manager = *Voxa::VoxaDeviceManager::Instance();
    auto& center = services->hubs.ConnectionCenter();
    // Works on a copy, which takes effect only through SetConfiguration(). The image and its entry
    // carry the same revision, and offering it is what makes the hub be flashed further below.
    auto configuration = center.Configuration();
    Voxa::VoxaRevision revision(9, 0, 0, 0);
    configuration.FirmwareLibrary = {{Voxa::DeviceType::Hub128, revision, HubSim::MakeTestImage(revision)}};
    center.SetConfiguration(configuration);
    Choose("Parade Express");
    Reach<ActivityBrowserPresentation>();
    Until([&] { return !manager.DevicesConnected(true).empty(); });
    Back();
    Reach<LobbyPresentation>();
    Until([&] { return manager.FlashState() == Voxa::DeviceFlashState::Flashing; });
    // The same press that would quit a resting lobby must do nothing during flashing. After the
    // state is Idle and 40 frames have passed, it has to work again, so the lock must not outlast
    // the upgrade.
    Back();
    EXPECT_EQ(device.quits, 0);
    Until([&] { return manager.FlashState() == Voxa::DeviceFlashState::Idle; });
    Frames(40);
    Back();
    EXPECT_EQ(device.quits, 1);
}

TEST_F(RoadsTest, ASecondTapOnACardsMenuHitsNothingElse) {
    OpenOwnActivities({"Copied"});
    auto& card = Reach<EditableActivityCardPresentation>();
    // The first tap opens a menu whose buttons appear on the same card. Each following double tap
    // checks that its second half does not press what has just appeared there.
    TapTwice(*card.editButton);
    ASSERT_TRUE(card.editGroup->IsActive());
    TapTwice(*card.deleteButton);
    ASSERT_TRUE(card.confirmationGroup->IsActive());
    TapTwice(*card.cancellationButton);
    EXPECT_FALSE(Find<NamingPresentation>());
    TapTwice(*card.duplicateButton);
    // One activity was there and one copy was made. A second tap that counted would give three
    // cards.
    EXPECT_EQ(root->GetObject().FindAllInChildren<EditableActivityCardPresentation>().size(), 2u);
    card.openActivityButton->Submit();
    Reach<ActivityPresentation>();
}

TEST_F(RoadsTest, ASlowSecondTapOnACardHitsNothingElse) {
    // The frames between the two taps. It is the same number as in the test of the card's menu
    // below, where a tap on another place must already count after this time. So the place
    // decides, not the time alone.
    constexpr int pause = 18;
    OpenOwnActivities({"Other", "Deleted"});
    auto& card = Reach<EditableActivityCardPresentation>();
    TapTwice(*card.editButton, pause);
    EXPECT_TRUE(card.editGroup->IsActive());
    card.deleteButton->Submit();
    Frames(40);
    TapTwice(*card.cancellationButton, pause);
    EXPECT_FALSE(Find<NamingPresentation>());

    card.renameButton->Submit();
    TapTwice(*Reach<NamingPresentation>().closeButton, pause);
    ASSERT_TRUE(Find<FreeplayBrowserPresentation>()) << "an activity behind the closed card was opened";

    card.deleteButton->Submit();
    Frames(40);
    // Deleting removes this card, and the other one may move to its place under the finger. The
    // reference card must not be used from here on, which is why the next line looks for a card
    // again.
    TapTwice(*card.confirmationButton, pause);
    EXPECT_FALSE(Reach<EditableActivityCardPresentation>().editGroup->IsActive()) << "this is the other card";
}

TEST_F(RoadsTest, ACardsMenuReactsAsSoonAsItIsOpen) {
    OpenOwnActivities({"Copied"});
    auto& card = Reach<EditableActivityCardPresentation>();
    auto before = services->activities.GetActivities().size();
    for (auto& button : {card.editButton, card.duplicateButton}) {
        // The place is read anew for each button just before its touch, because the duplicate
        // button appears only once the menu is open. Exactly one more activity shows that both
        // taps were heard.
        Vector2 place = button->Rect().WorldArea().Center();
        for (auto phase : {Phase::Down, Phase::Up})
            Engine::DeviceInput::Current().Touch(0, phase, place);
        Frames(18);
    }
    EXPECT_EQ(services->activities.GetActivities().size(), before + 1);
}

TEST_F(RoadsTest, TheCopyOfTheOldestActivityIsInSight) {
    OpenOwnActivities(std::vector<std::string>(6, "Old"));
    // Position 1 is the right end, where the oldest activities are. The last card found is
    // therefore the oldest, and its menu is in view.
    Reach<FreeplayBrowserPresentation>().scrollView->SetHorizontalPosition(1);
    Frames(5);
    auto cards = root->GetObject().FindAllInChildren<EditableActivityCardPresentation>();
    cards.back()->editButton->Submit();
    Frames(40);
    cards.back()->duplicateButton->Submit();
    Frames(40);
    // The newest card comes first in the tree, so this is the copy. A left edge greater than 0
    // shows that the list has scrolled back from its right end to the beginning.
    auto copy = Find<EditableActivityCardPresentation>();
    EXPECT_EQ(copy->nameText->GetText(), "Old 1");
    EXPECT_GT(copy->Rect().WorldArea().x, 0);
}

TEST_F(RoadsTest, AnOldActivityIsInSightAfterItWasOpen) {
    Start();
    Agree();
    Reach<LobbyPresentation>();
    // The names differ, as the test later recognizes a card by its name only.
    for (int i = 0; i < 20; ++i)
        services->activities.DuplicateActivity(services->activities.GetCustomController(), std::to_string(i));
    Tap("Create");
    Reach<FreeplayBrowserPresentation>().scrollView->SetHorizontalPosition(0.7f);
    Frames(40);
    auto nameInTheMiddle = [this] {
        // Takes the first card whose left edge lies beyond x = 300. The same card is found again
        // later only if the list is scrolled to nearly the same position.
        for (auto card : root->GetObject().FindAllInChildren<EditableActivityCardPresentation>())
            if (card->Rect().WorldArea().x > 300)
                return card->nameText->GetText();
        return std::string();
    };
    auto name = nameInTheMiddle();
    // An empty name means that no card was found, and two empty names would make the comparison
    // below succeed without a reason.
    ASSERT_NE(name, "");
    Tap(name);
    LeaveActivity();
    Reach<FreeplayBrowserPresentation>();
    EXPECT_EQ(nameInTheMiddle(), name);

    // The position is kept only for the return from an activity. Switching the side of the lobby
    // begins again at the newest card.
    Tap("Play");
    Tap("Create");
    EXPECT_EQ(Reach<FreeplayBrowserPresentation>().scrollView->HorizontalPosition(), 0);
}

TEST_F(RoadsTest, ASecondTapHitsNothingOnTheScreenThatTheFirstOpened) {
    Start();
    Agree();
    Reach<ProductBrowserPresentation>();
    // After 21 frames, the new screen is already there and the second tap meets it at the same
    // place. If it opened an activity there, the browser would no longer be found.
    TapTwice(*Find<ProductBrowserPresentation>()->scrollViewContent->Child(0).FindInChildren<Engine::Button>(), 21);
    EXPECT_TRUE(Find<ActivityBrowserPresentation>());
}

TEST_F(RoadsTest, ANewScreenReactsAtOnceToTapsInOtherPlacesAndToSwipes) {
    Start();
    Agree();
    for (bool swipes : {false, true}) {
        Reach<LobbyPresentation>().infoButton->Submit();
        auto& close = *Reach<SettingsPresentation>().backButton;
        Vector2 place = close.Rect().WorldArea().Center();
        for (auto phase : {Phase::Down, Phase::Up})
            Engine::DeviceInput::Current().Touch(0, phase, place);
        // Waits only for the products to exist, not for their opening to end, and then just 12
        // frames. The touch that follows is thus still close in time to the one that closed the
        // settings.
        Until([this] { return Find<ProductBrowserPresentation>() != nullptr; });
        Frames(12);
        auto& cards = *Find<ProductBrowserPresentation>()->scrollView;
        place = swipes ? cards.Rect().WorldArea().Center()
                       : Find<LobbyPresentation>()->freeplayLobbyButton->Rect().WorldArea().Center();
        Engine::DeviceInput::Current().Touch(0, Phase::Down, place);
        // Only the second run moves the finger, in nine steps of 30 pixels up to 270 to the left
        // of where it went down. The first run leaves out the loop and just taps the switch of the
        // lobby.
        for (int i = 1; swipes && i < 10; ++i) {
            Engine::DeviceInput::Current().Touch(0, Phase::Move, place - Vector2{30.0f * float(i), 0});
            Frame();
        }
        // Must be checked before the finger is lifted, because it is lifted at the place where it
        // went down and not where the swipe ended.
        EXPECT_EQ(cards.HorizontalPosition() > 0, swipes);
        Engine::DeviceInput::Current().Touch(0, Phase::Up, place);
        Frames(60);
        EXPECT_EQ(Find<FreeplayBrowserPresentation>() != nullptr, !swipes);
        if (!swipes)
            Tap("Play");
    }
}

TEST_F(RoadsTest, ASecondPressOfTheBackKeyDoesNotCloseAScreenThatOpensSlowly) {
    Start();
    Agree();
    Reach<LobbyPresentation>().infoButton->Submit();
    Until([this] { return Find<SettingsPresentation>() != nullptr; });
    Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, true);
    // The key goes down as soon as the screen exists and comes up after one long frame. This frame
    // can take up much of the opening, but the screen must not count as one that was at rest when
    // the key was pressed.
    Frame(0.7);
    Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, false);
    Frames(60);
    EXPECT_TRUE(Find<SettingsPresentation>());
}

TEST_F(RoadsTest, TheLobbyShowsOneSideAfterQuickTapsOnItsSwitch) {
    Start();
    Agree();
    auto& lobby = Reach<LobbyPresentation>();
    // Each press comes 5 frames after the one before, while the sides are still changing. The last
    // press decides, and neither a second copy of its browser nor the other browser may be left
    // over.
    for (auto& side : {lobby.freeplayLobbyButton, lobby.productLobbyButton, lobby.freeplayLobbyButton}) {
        side->Submit();
        Frames(5);
    }
    Frames(60);
    EXPECT_EQ(root->GetObject().FindAllInChildren<FreeplayBrowserPresentation>().size(), 1u);
    EXPECT_FALSE(Find<ProductBrowserPresentation>());
}

// On a phone, the settings button appears where the close button was. The second tap of a double tap must not press the
// settings button.
TEST_F(RoadsTest, ASecondTapOnTheCrossOfANewActivityOpensNothing) {
    // Must come before Start(), so that the screens are built for the size and density of a phone.
    Hold(true);
    Start();
    Agree();
    Reach<LobbyPresentation>().freeplayLobbyButton->Submit();
    Reach<FreeplayBrowserPresentation>().createButton->Submit();
    TapTwice(*Reach<ActivityCreationPresentation>().closeButton);
    EXPECT_TRUE(Find<FreeplayBrowserPresentation>());
    EXPECT_FALSE(Find<SettingsPresentation>());
}

// On a phone, the start button lies below the close button of the list of hubs.
TEST_F(RoadsTest, ASecondTapOnTheCrossOfTheListOfHubsStartsNoProgram) {
    Hold(true);
    Start();
    Agree();
    Reach<LobbyPresentation>();
    // The callback changes the metadata of the new activity, so that it opens with its code, where
    // the start button is.
    services->activities.DuplicateActivity(services->activities.GetCustomController(), "Own", [](auto& metaData) {
        metaData.EntryCanvas = ActivityMetaData::Canvas::Code;
    });
    Tap("Create");
    Reach<EditableActivityCardPresentation>().openActivityButton->Submit();
    int starts = 0;
    auto watch = Reach<ActivityPresentation>().startButton->Clicked.Connect([&] { ++starts; });
    services->hubs.ConnectionCenter().OpenDeviceOverview();
    Frames(40);
    TapTwice(*world.Find<Connection::DeviceOverviewView>()->closeButton, 15);
    EXPECT_EQ(starts, 0);

    services->hubs.ConnectionCenter().OpenDeviceOverview();
    Frames(40);
    world.Find<Connection::DeviceOverviewView>()->closeButton->Submit();
    Frames(18);
    // This button disappears once it is pressed, so its being inactive shows that the tap arrived.
    // 18 frames after the list has closed, a different place must no longer be blocked, although
    // the second tap on the cross was still ignored after 15.
    auto& toPad = *Find<ActivityPresentation>()->playCanvasButton;
    for (auto phase : {Phase::Down, Phase::Up})
        Engine::DeviceInput::Current().Touch(0, phase, toPad.Rect().WorldArea().Center());
    Frames(5);
    EXPECT_FALSE(toPad.GetObject().IsActive()) << "other buttons must react as soon as the list has closed";
}

TEST_F(RoadsTest, ASecondPressOfTheBackKeyDoesNotCloseTheScreenBehindAShelf) {
    Start();
    Agree();
    Reach<LobbyPresentation>().infoButton->Submit();
    Reach<SettingsPresentation>();
    Tap("Settings");
    Find<PreferencesSectionPresentation>()->defaultPaletteLevelButton->Submit();
    Reach<SelectionDialogPresentation>();
    for (bool isDown : {true, false})
        Engine::DeviceInput::Current().KeyChanged(Engine::Key::Escape, isDown);
    // The first press has closed the shelf by now or is still closing it. The second one must not
    // go through to the settings behind it.
    Frames(18);
    Back();
    EXPECT_FALSE(Find<SelectionDialogPresentation>());
    EXPECT_TRUE(Find<SettingsPresentation>());
}

TEST_F(RoadsTest, AnActivityThatWasOnlyOpenKeepsItsDate) {
    Start();
    Agree();
    Reach<LobbyPresentation>();
    auto old = services->activities.DuplicateActivity(services->activities.GetCustomController(), "Old");
    auto date = old.GetModificationDate();
    Tap("Create");
    Reach<EditableActivityCardPresentation>().openActivityButton->Submit();
    Reach<ActivityPresentation>();
    // Losing the focus is a moment at which an app may store its work. Neither this nor leaving
    // may touch the date if nothing was changed.
    world.NotifyFocus(false);
    world.NotifyFocus(true);
    LeaveActivity();
    EXPECT_EQ(old.GetModificationDate(), date);
}

TEST_F(RoadsTest, AProductOpensOnceItsHardwareIsAccepted) {
    Start();
    Agree();
    auto& products = Reach<ProductBrowserPresentation>().GetObject().Get<ProductBrowserControl>();
    ActivityGroup group{5, "Parade Express", "parade-express"};
    // The events go straight to the control, without the dialog that sends them otherwise. Closing
    // it must store nothing, while accepting stores the consent for this group and opens its
    // activities.
    products.Notify(std::make_shared<HardwareRequiredEvents::Closed>());
    EXPECT_FALSE(services->settings.GetIsHardwareRequiredAccepted(group));
    products.Notify(std::make_shared<HardwareRequiredEvents::Accepted>(group));
    EXPECT_TRUE(services->settings.GetIsHardwareRequiredAccepted(group));
    Reach<ActivityBrowserPresentation>();
}

TEST_F(RoadsTest, WhatCannotBeDeletedStaysInSight) {
    OpenOwnActivities({"Kept"});
    auto workshop = Engine::Storage::Current().data / "ActivitiesInWork";
    // The folder has to go first, as a file of the same name cannot be created while it exists.
    // With the file in its place, nothing can be put into the folder during the first round.
    std::filesystem::remove_all(workshop);
    std::ofstream(workshop) << "in the way";
    for (bool fails : {true, false}) {
        auto& card = Reach<EditableActivityCardPresentation>();
        for (auto& button : {card.editButton, card.deleteButton, card.confirmationButton}) {
            button->Submit();
            Frames(40);
        }
        EXPECT_EQ(Find<EditableActivityCardPresentation>() != nullptr, fails);
        // The failed round reports exactly one error and keeps the card, and the second round uses
        // this same card to delete successfully. The exchange empties the list, so that each round
        // counts its own errors.
        EXPECT_EQ(std::exchange(errors, {}).size(), fails ? 1u : 0u);
        // Clears the way for the second round. After that round, the path may be a folder again,
        // and remove() throws if a folder is not empty, so leftovers of the deletion would be
        // noticed too.
        std::filesystem::remove(workshop);
    }
}

TEST_F(RoadsTest, UsersCanReadWhyNothingWasCopied) {
    OpenOwnActivities({"Own"});
    auto storage = Engine::Storage::Current();
    // Changed only after the activity exists, so that its card is there and just the copying
    // fails.
    storage.data = "/dev/null/data";
    Engine::Storage::SetCurrent(storage);
    auto& card = Reach<EditableActivityCardPresentation>();
    card.editButton->Submit();
    Frames(40);
    // Submit() passes the exception on to its caller, and the user must be told nevertheless. The
    // notification has to be visible even 200 frames later, so that there is time to read it.
    EXPECT_ANY_THROW(card.duplicateButton->Submit());
    Frames(200);
    EXPECT_TRUE(world.Find<SmallNotificationView>());
}

// An old activity may still need its upgrade after the start, because the disk was full, or because a backup was
// restored later.
TEST_F(RoadsTest, OldPadsAreUpgradedBeforeTheyOpen) {
    Start();
    Agree();
    Reach<LobbyPresentation>();
    auto& activities = services->activities;
    auto old = activities.DuplicateActivity(activities.GetCustomController(), "Old", [](auto& metaData) {
        metaData.Version = {1, 4, 0};
        metaData.Controller = CustomControllerGuid;
    });
    WidgetItem button;
    button.WidgetId = WidgetId::Button;
    // Writes the button without setting its origin, into an activity whose version says 1.4.0. The
    // origin read at the end differs from this only if the upgrade has run.
    WidgetMapWriter::Write({button}, *old.GetActivityDirectory());
    auto copy = activities.DuplicateActivity(old);
    // With the old activity gone, the copy is the only card, so the one opened below is certain to
    // be it.
    activities.DeleteActivity(old);
    Tap("Create");
    Reach<EditableActivityCardPresentation>().openActivityButton->Submit();
    LeaveActivity();
    EXPECT_EQ(WidgetMapReader::Read(*copy.GetActivityDirectory()).at(0).Origin, (Engine::Vector3{0.5f, 0.5f, 0}));
}

TEST_F(RoadsTest, EveryViewCanBeBuilt) {
    Start();
    Agree();
    Reach<LobbyPresentation>();
    for (bool phone : {false, true}) {
        Hold(phone);
        auto& place = world.Scene().AddChild("Views");
        root->agents.BuildViews(place);
        // Guards against a run that builds next to nothing and therefore finds no error. The views
        // get three frames to run and are destroyed before the other layout is tried.
        EXPECT_GT(place.ChildCount(), 25u);
        Frames(3);
        place.Destroy();
    }
}

// The right edge of the screen cuts through a card, which shows that there are more.
TEST_F(RoadsTest, UsersSeeThatThereAreMoreCards) {
    Start();
    Agree();
    auto& lobby = Reach<LobbyPresentation>();
    for (auto [size, density] : {std::pair{Vector2{1280, 800}, 144.0f}, {{1024, 768}, 132}, {{2532, 1170}, 460}}) {
        Engine::Screen::Current().size = size;
        Engine::Screen::Current().dotsPerInch = density;
        Engine::Screen::Current().Changed();
        // Leaves the products and returns to them, so that their browser is built again for the
        // new size.
        lobby.freeplayLobbyButton->Submit();
        Frames(60);
        lobby.productLobbyButton->Submit();
        Frames(60);
        // Stays 0 if the edge falls between two cards, which fails the first check. A card from
        // 1200 to 1400 on a screen 1280 wide gives (1280 - 1200) / 200 = 0.4.
        float cut = 0; // how much of the card is visible
        for (auto& card : Reach<ProductBrowserPresentation>().scrollViewContent->Children())
            if (auto area = card->Rect().WorldArea(); area.Min().x < size.x && area.Max().x > size.x)
                cut = (size.x - area.Min().x) / area.width;
        EXPECT_GT(cut, 0.1) << size.x;
        EXPECT_LT(cut, 0.9) << size.x;
    }
}

TEST_F(RoadsTest, ANarrowerWindowStillShowsBothChoicesForANewActivity) {
    Start();
    Agree();
    Reach<LobbyPresentation>().freeplayLobbyButton->Submit();
    Reach<FreeplayBrowserPresentation>().createButton->Submit();
    Reach<NamingPresentation>().CompleteButtonClicked();
    auto& choices = Reach<EntryPresentation>();
    auto& screen = Engine::Screen::Current();
    screen.size = {600, 800};
    // Tells the open views about the new size. No frame runs before the checks, so the places must
    // be right as soon as they are asked for.
    screen.Changed();
    EXPECT_GT(choices.codeButton->Rect().WorldArea().Min().x, 0);
    EXPECT_LT(choices.controllerButton->Rect().WorldArea().Max().x, screen.size.x);
}

// Returns the z-order of the button's canvas, or -1 if the canvas is hidden.
int LayerOf(Engine::Button* button) {
    auto canvas = button->GetObject().FindInParents<Engine::Canvas>();
    return canvas->IsEnabled() ? canvas->SortingOrder() : -1;
}

// Random taps and drags with two fingers, pauses, the back key, other languages, and hubs that connect and disconnect.
// Nothing may fail, there must always be a way back, and the button for hubs must show their real state.
TEST_F(RoadsTest, RandomTouches) {
    RandomPlay random(1, 400);
    // An even seed plays on a phone, an odd one on a tablet.
    Hold(random.Seed % 2 == 0);
    Start();
    Agree();
    Reach<LobbyPresentation>().freeplayLobbyButton->Submit();
    Reach<FreeplayBrowserPresentation>().createButton->Submit();
    Reach<NamingPresentation>().CompleteButtonClicked();
    Reach<EntryPresentation>().codeButton->Submit();
    Reach<ActivityPresentation>();
    auto anywhere = [&] { return Vector2(float(random() % 1280), float(random() % 800)); };
    auto touch = [&](Phase phase, Vector2 place, int finger = 0) {
        Engine::DeviceInput::Current().Touch(finger, phase, place);
        Frame();
    };
    std::optional<Vector2> second; // position of the second finger, while it is down
    std::string story;
    // Stops at the first error, so that the story ends with the step that caused it.
    for (int step = 0; step < random.Steps && errors.empty(); ++step) {
        Vector2 from = anywhere(), to = anywhere();
        // Picks the step: 0 is the back key, 2 the second finger, 21 a hub, and these three end
        // the step at once. 1 pauses the app and 20 changes the language, and both go on to a
        // touch. Then values below 14 tap a button, 14 taps any place, and 15 to 20 drag.
        int what = int(random() % 22);
        if (what == 0) {
            story += "back; ";
            Back();
            continue;
        }
        if (what == 1) {
            story += "pause; ";
            world.NotifyPause(true);
            Frame();
            world.NotifyPause(false);
        }
        if (what == 20) {
            auto& languages = services->texts.Languages();
            services->texts.SetLanguage(languages[random() % languages.size()].culture);
        }
        if (what == 21) {
            auto& hub = *hubs[random() % hubs.size()];
            int fate = int(random() % 3);
            story += std::array{"switch off ", "lose ", "press "}[std::size_t(fate)] + hub.ID() + "; ";
            if (fate == 0)
                hub.SwitchOff();
            else if (fate == 1)
                hub.DropLink();
            else
                hub.PressButton(random() % 2 == 0);
            Frames(30);
            continue;
        }
        // Puts the second finger down, or lifts it where it was last if it is already down. It
        // then stays down over many steps, so that the first finger acts beside it.
        if (what == 2) {
            story += second ? "second finger up; " : "second finger down; ";
            touch(second ? Phase::Up : Phase::Down, second.value_or(from), 1);
            second = second ? std::nullopt : std::optional(from);
            continue;
        }
        if (second) {
            // Moves by -30 to 29 in x but by -20 to 39 in y, so the finger slowly drifts in one
            // direction instead of staying around its start.
            second = *second + Vector2(float(random() % 60) - 30, float(random() % 60) - 20);
            touch(Phase::Move, *second, 1);
        }
        auto buttons = world.FindAll<Engine::Button>();
        if (what < 14 && !buttons.empty()) {
            // Picks the topmost of three random buttons, so that buttons on cards and dialogs are tapped often enough.
            auto any = [&] { return buttons[random() % buttons.size()]; };
            auto& button = std::ranges::max({any(), any(), any()}, {}, LayerOf)->GetObject();
            from = button.Rect().WorldArea().Center();
            story += "tap " + button.Path() + "; ";
            if (what == 12) {
                story += "twice; ";
                touch(Phase::Down, from);
                touch(Phase::Up, from);
            }
            if (what == 13) {
                story += "from below; ";
                // Presses another button without a touch, after the place of the tap was chosen.
                // The finger then comes down on whatever this has opened or closed there.
                buttons[random() % buttons.size()]->Submit();
            }
        }
        touch(Phase::Down, from);
        if (what > 14)
            for (int i = 1; i <= 4; ++i)
                touch(Phase::Move, Engine::Lerp(from, to, float(i) / 4));
        touch(Phase::Up, what > 14 ? to : from);
        Frames(int(random() % 12));
        // Drops the older half, since the last steps tell the most about a failure.
        if (story.size() > 3000)
            story.erase(0, 1500);
    }
    EXPECT_EQ(errors, std::vector<std::string>()) << story;
    // Lifts the finger that may still be down, as it could otherwise hold something during the
    // checks.
    if (second)
        touch(Phase::Up, *second, 1);
    pictures.GoOn();
    Frames(100);
    // Only some screens have this button. Its second badge must be active exactly when a hub is
    // connected, and it gets up to 30 frames to follow a change.
    if (auto button = Find<ConnectionCenterButtonPresentation>()) {
        auto isRight = [&] {
            return button->badges[1]->IsActive() != services->hubs.ConnectionCenter().IsConnectedTo().empty();
        };
        for (int frame = 0; frame < 30 && !isRight(); ++frame)
            Frame();
        EXPECT_TRUE(isRight()) << story;
    }
    for (int press = 0; press < 20 && !Find<LobbyPresentation>(); ++press)
        Back();
    Frames(30);
    // A lock that is still held after everything has come to rest would block the user's input for
    // good.
    EXPECT_FALSE(Common::InteractionLocker::Instance->IsLocked());
    EXPECT_TRUE(Find<LobbyPresentation>()) << story << "\nRemaining views:" << Views();
}

// Random play in an activity, while a hub connects and disconnects.
class PlayTest : public RoadsTest {
protected:
    RandomPlay random{1, 200};
    std::string story;

    PlayTest() : RoadsTest({Voxa::DeviceType::Hub128}) {}
    // Presses the back key up to 12 times until the lobby is there. A failed assertion leaves only
    // this method, so callers have to look at HasFailure() themselves.
    void GoToLobby() {
        pictures.GoOn();
        Frames(100);
        for (int press = 0; press < 12 && !Find<LobbyPresentation>(); ++press)
            Back();
        ASSERT_TRUE(Find<LobbyPresentation>()) << "There is no way back.";
    }
    void Open() {
        auto activity = services->activities.DuplicateActivity(services->activities.GetCustomController(), "Play");
        auto project = activity.GetInternalQbeProjectHandle();
        // One stack sets a motor once and ends, the other repeats its command without end. So
        // there are motors that turn after their own stack is over, and these must be stoppable
        // too.
        project.program->mainCanvas = CanvasText::Read("Start TachoMotorSpeed(0, 80); "
                                                       "Start LoopForever[TachoMotorSpeed(1, 50) WaitForTime(0.3)]");
        // Has to be on the disk before the card is opened, because the activity loads its program
        // from there.
        PersistenceManager::SaveProjectToDisk(project);
        GoToLobby();
        Find<LobbyPresentation>()->freeplayLobbyButton->Submit();
        Reach<EditableActivityCardPresentation>().openActivityButton->Submit();
        Reach<ActivityPresentation>();
    }
    void Touch(Phase phase, Vector2 place) {
        Engine::DeviceInput::Current().Touch(0, phase, place);
        Frame();
    }
    Vector2 Anywhere() { return {float(random() % 1280), float(random() % 800)}; }

    // Taps a button, which must react unless something covers it. Tries up to three times, because the button may
    // be moving.
    void Tap(Engine::Ref<Engine::Button> button) {
        // Kept now because the button may be destroyed by the time a failure is reported. This
        // method also hides the inherited Tap(), so words cannot be tapped in this fixture.
        auto path = button->GetObject().Path();
        story += "tap " + path + "; ";
        for (int attempt = 0; attempt < 3; ++attempt) {
            // Input may be switched off during a transition, so this waits up to 600 frames for
            // it. The button can vanish or be disabled meanwhile, which is no failure.
            for (int frame = 0; button && !pointers.IsOn() && frame < 600; ++frame)
                Frame();
            if (!button || !button->IsRunning() || !button->IsInteractable())
                return;
            Vector2 place = button->Rect().WorldArea().Center();
            // Has to be found out before the touch, because the tap may change the screen. The
            // button counts as covered if nothing is hit, or if the click would go to another
            // object.
            auto hit = Engine::Pointers::HitTest(place);
            bool isCovered = hit.empty() || Engine::FindHandler<Engine::IPointerClick>(hit[0]) != &button->GetObject();
            bool hasAnswered = false;
            auto click = button->Clicked.Connect([&] { hasAnswered = true; });
            Touch(Phase::Down, place);
            Touch(Phase::Up, place);
            if (hasAnswered || isCovered)
                return;
            Frames(60);
        }
        ADD_FAILURE() << path << " does not react to taps";
    }
    // Of five equal chances, one drops the link, one switches the hub off, and three connect it,
    // so that the hub is connected often enough for motors to turn.
    void ChangeHub() {
        auto& manager = *Voxa::VoxaDeviceManager::Instance();
        switch (random() % 5) {
        case 0:
            story += "lost; ";
            return hubs[0]->DropLink();
        case 1:
            story += "off; ";
            return hubs[0]->SwitchOff();
        default:
            story += "connect; ";
            hubs[0]->PressButton(true);
            hubs[0]->PressButton(false);
            // Scans after the press of the hub's button and gives the manager 50 frames to find
            // it. Only devices that are advertising are connected, so a hub that is already
            // connected is left alone.
            manager.Scan();
            Frames(50);
            for (auto& device : manager.Devices())
                if (device->State() == Voxa::DeviceState::DisconnectedAdvertising)
                    manager.ConnectToDevice(*device);
            Frames(100);
        }
    }
    // The hub may connect or disconnect while the app is paused or only has no focus. This must not start the program.
    void LeaveAppAndReturn() {
        bool isPaused = random() % 2;
        story += isPaused ? "pause: " : "focus lost: ";
        // The focus goes before the pause and comes back after it, so the pause lies within the
        // time without focus.
        world.NotifyFocus(false);
        if (isPaused)
            world.NotifyPause(true);
        if (random() % 2)
            ChangeHub();
        Frames(60); // until the app has noticed that a hub switches off
        // There may be no execution at all, which is fine. If there is one, it must not be
        // executing, even if a hub has just connected.
        auto run = ExecutionEngine::Instance->CurrentExecution();
        EXPECT_FALSE(run && run->IsExecuting());
        if (isPaused)
            world.NotifyPause(false);
        world.NotifyFocus(true);
        story += "return; ";
    }
    // Motors are turning, but the user has no means to stop them: either no activity is open, or
    // it shows its start button, which means that it offers no stop.
    bool TurnsWithoutStop() const {
        auto view = Find<ActivityPresentation>();
        return !HubSim::TurningMotors(hubs).empty() && (!view || view->startButton->IsRunning());
    }
};

TEST_F(PlayTest, ButtonsAnswerMotorsCanBeStoppedAndThereIsAWayBack) {
    Start();
    Agree();
    Reach<LobbyPresentation>();
    int turned = 0;
    for (int step = 0; step < random.Steps && errors.empty() && !HasFailure(); ++step) {
        if (!Find<ActivityPresentation>())
            Open();
        // A failed assertion in Open() returns only from there, and without an activity the step
        // below would make no sense.
        if (HasFailure())
            break;
        // Of 20 equal chances, 11 tap a button, 3 drag, 1 goes back, 1 leaves the app, and 4
        // change the hub.
        int what = int(random() % 20);
        if (what < 11) {
            auto buttons = root->GetObject().FindAllInChildren<Engine::Button>();
            Tap(buttons[random() % buttons.size()]);
        } else if (what < 14) {
            Vector2 from = Anywhere(), to = Anywhere();
            story += "drag; ";
            Touch(Phase::Down, from);
            for (int i = 1; i <= 4; ++i)
                Touch(Phase::Move, Engine::Lerp(from, to, float(i) / 4));
            Touch(Phase::Up, to);
        } else if (what == 14) {
            story += "back; ";
            Back();
        } else if (what == 15) {
            LeaveAppAndReturn();
        } else {
            ChangeHub();
        }
        Frames(int(random() % 30));
        turned += !HubSim::TurningMotors(hubs).empty();
        // A stop takes some frames to reach the hub, so motors may go on turning for up to 100
        // frames before this is a failure.
        for (int frame = 0; TurnsWithoutStop() && frame < 100; ++frame)
            Frame();
        EXPECT_FALSE(TurnsWithoutStop()) << HubSim::TurningMotors(hubs);
        if (story.size() > 3000)
            story.erase(0, 1500);
    }
    // Without any turning motor in the whole run, the checks above would have shown nothing.
    EXPECT_GT(turned, 0);
    EXPECT_EQ(errors, std::vector<std::string>());
    GoToLobby();
    if (HasFailure())
        ADD_FAILURE() << story;
}

} // namespace
