/*
 * Drives the settings screen the way a user would, by finding visible words, tapping them and
 * letting frames pass, then checks what is shown, tracked and stored. The fixture builds a
 * temporary storage, preferences and texts, makes them current, and opens the screen before each
 * test body starts. Events from the screen end up in a recording root, which the tests read back.
 * Stored values are checked through newly made providers, because the fixture's own objects could
 * still hold the value in memory. Time moves only when a test runs frames, so taps are followed by
 * waits.
 */
#include "app/shell/settings/SettingsScreen.h"

#include "app/activities/DevelopmentSettings.h"
#include "app/agents/ParentalGate.h"
#include "app/agents/Root.h"
#include "app/dialogs/NotificationViews.h"
#include "app/dialogs/SelectionDialog.h"
#include "app/shell/LegalConsent.h"
#include "app/shell/settings/AboutSection.h"
#include "app/shell/settings/DevOptionsSection.h"
#include "app/shell/settings/LanguageSection.h"
#include "app/shell/settings/PreferencesSection.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "engine/services/System.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/controls/TextField.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/RandomPlay.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/engine/ui/TouchStage.h"

#include <gmock/gmock.h>
#include <random>

using namespace Kinetra;
using namespace Engine;
using testing::ElementsAre;

namespace {

// Sends storage to the packaged assets for reading and to one temporary folder for the rest. The
// destructor body runs before `data` is destroyed, so the current storage is cleared while the
// folder object still exists.
struct Package {
    const TemporaryFolder data;
    Package() { Storage::SetCurrent({std::make_shared<FolderPackage>(ASSETS), data, data}); }
    ~Package() { Storage::SetCurrent({}); }
};

// Reads every picture as a white square, because `PlainPictureCodec` cannot read the packaged ones.
struct AnyPictures : PlainPictureCodec {
    std::optional<Vector2> SizeOf(std::string_view) override { return Vector2{32, 32}; }
};

// The parent of the settings screen. Records the events that the settings screen sends.
class SettingsRoot final : public Root {
public:
    std::vector<std::string> tracked;
    int closed = 0, accepted = 0;

    // The three recorded kinds of event stop here. Anything else goes on to `Root`, which must
    // still get it for the screen to work as usual.
    void Notify(const EventPtr& event) override {
        if (auto tracking = As<TrackingEventArgs>(event))
            tracked.push_back(tracking->Name);
        else if (As<SettingsClosedEventArgs>(event))
            ++closed;
        else if (As<PrivacyPolicyAccepted>(event))
            ++accepted;
        else
            Root::Notify(event);
    }
};

// Member order matters here: storage and preferences become current before the texts and the
// settings provider are built, and stay so until those are destroyed. `notifications` takes
// `root.wayBack`, so it has to follow `root`.
class SettingsTest : public TouchStage {
protected:
    Package package;
    AnyPictures pictures;
    FixedWidthShaper shaper;
    Keyboard keyboard{loop};
    // The wrapper makes the preferences current at this very place in the member order. Doing it
    // in the fixture's constructor body would be too late for the members declared below.
    struct CurrentPreferences {
        Preferences preferences;
        CurrentPreferences() { Preferences::SetCurrent(&preferences); }
        ~CurrentPreferences() { Preferences::SetCurrent(nullptr); }
    } preferences;
    Common::PackagedTexts texts;
    SettingsProvider settings;
    ActivityPersistence activities;
    SettingsRoot& root = NewObject("Root").Add<SettingsRoot>();
    Common::NotificationPresenter notifications{std::make_shared<KinetraNotificationViewFactory>(root.wayBack)};

    SettingsTest() {
        Common::ILocalizedTextProvider::SetCurrent(&texts);
        // The panel offsets and the fixed tap positions in the tests hold for this size, so it is
        // set before the screen opens.
        Screen::Current().size = {1280, 800};
        AddSettings(root.agents, {texts, settings, notifications, activities}, false);
        root.Open<SettingsControl>();
        Frame();
    }
    // This body runs before the members are destroyed, so `texts` is no longer current by the time
    // it goes away.
    ~SettingsTest() override {
        Common::ILocalizedTextProvider::SetCurrent(nullptr);
        Screen::Current() = {};
    }

    // Compares the whole text, including case, and returns the first match or null. "Advanced" and
    // "ADVANCED" are therefore different words to it.
    Text* Find(const std::string& words) {
        for (auto text : root.GetObject().FindAllInChildren<Text>())
            if (text->GetText() == words)
                return text;
        return nullptr;
    }
    void TapWords(const std::string& words) {
        auto text = Find(words);
        // A failed assertion leaves only this helper. The calling test carries on without the tap.
        ASSERT_TRUE(text) << words;
        Tap(text->Rect().WorldArea().Center());
        Wait(0.5f);
    }
    void Wait(float seconds) {
        // Steps of a sixtieth of a second, so half a second is about 30 frames. Zero seconds runs
        // no frame.
        for (float time = 0; time < seconds; time += 1 / 60.0f)
            Frame();
    }
    void Back() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Wait(0.5f);
    }
    // Hands over the recorded names and empties the list, so a second call returns only what came
    // in between.
    std::vector<std::string> Tracked() { return std::exchange(root.tracked, {}); }
};

TEST_F(SettingsTest, ANewLanguageIsSeenAtOnce) {
    EXPECT_TRUE(Find("Help and support"));
    TapWords("Deutsch");
    EXPECT_TRUE(Find("Hilfe und Kontakt"));
    // The old heading must be gone as well, which shows that texts already on screen are replaced.
    EXPECT_FALSE(Find("Language"));
    // The first name is there before any tap on a section: opening the screen in the fixture shows
    // the language section. The other tests that check tracking start with it too.
    EXPECT_THAT(Tracked(), ElementsAre("language_selection", "default_language_changed"));
    EXPECT_EQ(Common::PackagedTexts().CurrentLanguage().culture, "de-DE");
}

TEST_F(SettingsTest, ThreeTapsShowTheWholeVersion) {
    auto& version = root.GetObject().FindInChildren<VersionLabel>()->GetObject().Get<Text>();
    std::string brief = version.GetText();
    // Taken once, before the label's text changes, so that all four taps hit the same point.
    auto corner = version.Rect().WorldArea().Min();
    for (int taps = 1; taps <= 4; ++taps) {
        Tap(corner + Vector2{20, 15});
        // Taps 1 and 2 must leave the brief text, tap 3 must change it, and tap 4 must not change
        // it back.
        EXPECT_EQ(version.GetText() != brief, taps > 2) << version.GetText();
    }
}

TEST_F(SettingsTest, APolicyTakesTheRoomOfTheListUntilOneGoesBack) {
    TapWords("About");
    TapWords("Privacy policy");
    EXPECT_THAT(Tracked(), ElementsAre("language_selection", "about", "policy_privacy"));
    auto& screen = *root.GetObject().FindInChildren<SettingsPresentation>();
    EXPECT_EQ(screen.panel->Rect().OffsetMin().x, 104);
    auto page = root.GetObject().FindInChildren<LegalPresentation>();
    ASSERT_TRUE(page);
    EXPECT_GT(page->paragraphs->ChildCount(), 2u);
    EXPECT_EQ(page->scrollRect->Content()->Rect().AnchoredPosition().y, 0);

    // The list of sections is hidden now, and must not react to taps.
    Tap({60, 200});
    Wait(0.5f);
    EXPECT_TRUE(root.GetObject().FindInChildren<LegalPresentation>());

    // Two presses with no frame between them must count as one step back. If both counted, the
    // second would close the settings and `closed` would be 1 below.
    screen.backButton->Submit();
    screen.backButton->Submit();
    Wait(0.5f);
    EXPECT_FALSE(root.GetObject().FindInChildren<LegalPresentation>());
    EXPECT_EQ(screen.panel->Rect().OffsetMin().x, 392);
    EXPECT_EQ(root.closed, 0);
    Back();
    EXPECT_EQ(root.closed, 1);
    EXPECT_FALSE(root.GetObject().FindInChildren<SettingsPresentation>());
}

TEST_F(SettingsTest, HelpIsBehindTheGate) {
    TapWords("Help and support");
    TapWords("Write to us");
    EXPECT_TRUE(ParentalGate::IsOpen());
    EXPECT_THAT(Tracked(), ElementsAre("language_selection", "help_and_support", "url_opened_contact"));
    // The gate's text field lives among the persistent objects, not below `root`, so the search
    // starts there.
    world.Persistent().FindInChildren<TextField>()->Submitted("");
}

TEST_F(SettingsTest, PreferencesAreStoredAtOnce) {
    TapWords("Settings");
    auto& page = *root.GetObject().FindInChildren<PreferencesSectionPresentation>();
    EXPECT_TRUE(page.bluetoothAutoConnectToggle->IsOn());
    page.bluetoothAutoConnectToggle->SetOn(false);
    EXPECT_FALSE(SettingsProvider().GetIsAutoConnectEnabled());

    // The page shows the level in capitals and the dialog does not, so the first tap opens the
    // dialog and the second picks an entry in it.
    TapWords("BEGINNER");
    TapWords("Advanced");
    // Choosing a level leaves the dialog open, so it is closed separately.
    root.GetObject().FindInChildren<SelectionDialogPresentation>()->closeButton->Submit();
    Wait(0.5f);
    EXPECT_TRUE(Find("ADVANCED"));
    EXPECT_EQ(SettingsProvider().GetDefaultExpertiseLevel(), ExpertiseLevel::Advanced);
    EXPECT_THAT(Tracked(), ElementsAre("language_selection", "preferences", "default_auto_connect_changed",
                                       "default_expertise_level_changed"));
}

TEST_F(SettingsTest, ALongPressClearsEverythingForGood) {
    struct Quits final : System {
        int quits = 0;
        void Quit(int) override { ++quits; }
    } system;
    System::SetCurrent(&system);
    TapWords("Settings");
    auto& button = *root.GetObject().FindInChildren<PreferencesSectionPresentation>()->deleteAllProjectsButton;
    // Holds the button for the given time, lets go, and returns the notification on show a second
    // later, or null if there is none.
    auto press = [&](float seconds) {
        Vector2 middle = button.Rect().WorldArea().Center();
        Down(middle);
        Wait(seconds);
        Up(middle);
        Wait(1);
        return world.Scene().FindInChildren<NotificationView>();
    };
    auto question = press(0.1f);
    ASSERT_TRUE(question);
    EXPECT_EQ(question->Header->GetText(), "Delete all projects");
    question->CancelButton->Submit();
    Wait(1);
    question = press(5.5f);
    ASSERT_TRUE(question);
    question->OkButton->Submit();
    Wait(1);
    EXPECT_EQ(system.quits, 1);
    // A change made after the wipe must not bring the stored settings back, or the deletion would
    // be undone by a late write.
    settings.SetIsAutoConnectEnabled(false);
    EXPECT_FALSE(Preferences::Current().Has("settings"));
    System::SetCurrent(nullptr);
}

TEST_F(SettingsTest, DevelopersHaveASectionOfTheirOwn) {
    EXPECT_FALSE(Find("Options"));
    DevelopmentSettingsProvider::Change([](auto& changed) { changed.DevelopmentMode = true; });
    // The mode is changed with the screen still open, so it is closed and opened again to build
    // its list with the new section.
    Back();
    root.Open<SettingsControl>();
    Wait(0.1f);
    TapWords("Options");
    auto toggles =
        root.GetObject().FindInChildren<DevOptionsPresentation>()->scrollRect->Content()->FindAllInChildren<Toggle>();
    // Guards the index below, which depends on the order of the toggles on the page.
    ASSERT_EQ(toggles.size(), 5u);
    toggles[1]->SetOn(true);
    EXPECT_TRUE(DevelopmentSettingsProvider::GetSettings().ChristmasEnabled);
}

TEST_F(SettingsTest, ConsentIsAskedUntilItIsGiven) {
    root.agents.Add<LegalConsentControl>(LegalConsentTemplate,
                                         [&] { return LegalConsentControl(texts, settings, notifications); });
    root.Open<LegalConsentControl>();
    Wait(1);
    auto card = world.Scene().FindInChildren<LegalConsentView>();
    ASSERT_TRUE(card);
    // Continuing with the toggle still off must not count as consent.
    card->continueButton->Submit();
    EXPECT_FALSE(settings.GetIsPrivacyPolicyAccepted());
    card->consentToggle->SetOn(true);
    card->continueButton->Submit();
    Wait(1);
    EXPECT_TRUE(SettingsProvider().GetIsPrivacyPolicyAccepted());
    EXPECT_EQ(root.accepted, 1);
    EXPECT_FALSE(root.GetObject().FindInChildren<LegalConsentPresentation>());
}

// Random taps and back presses, on tablets and phones. Afterwards exactly one section is open beside the list of
// sections, and there is a way back.
TEST_F(SettingsTest, RandomPlay) {
    Common::PlatformUtil::PlatformSettings = std::make_shared<Common::PlatformSettings>();
    // Closes the screen opened by the fixture, so that the first seed opens its own at the size
    // chosen for it.
    Back();
    unsigned first = RandomPlay(1).Seed;
    // Eight seeds in a row alternate between the devices. Starting from 7, the seeds 8, 10, 12 and
    // 14 play on a phone, and 7, 9, 11 and 13 on a tablet.
    for (unsigned seed = first; seed < first + 8; ++seed) {
        SCOPED_TRACE(seed);
        bool isPhone = seed % 2 == 0;
        Screen::Current().size = isPhone ? Vector2{1334, 750} : Vector2{1280, 800};
        Screen::Current().dotsPerInch = isPhone ? 300.0f : 144.0f;
        std::mt19937 random(seed);
        for (int step = 0; step < 60; ++step) {
            if (!root.GetObject().FindInChildren<SettingsPresentation>())
                root.Open<SettingsControl>();
            std::vector<Ref<Selectable>> parts;
            for (auto part : root.GetObject().FindAllInChildren<Selectable>())
                if (part->CanInteract() && !dynamic_cast<LongPressButton*>(part))
                    parts.emplace_back(part);
            // One step in five goes back. An empty list also goes back, which keeps the remainder
            // below from dividing by zero.
            if (random() % 5 == 0 || parts.empty())
                root.wayBack.PopAndInvoke();
            else
                parts[random() % parts.size()]->Submit();
            // The gate is outside `root`, where the parts are collected, so no random step could
            // answer it.
            if (ParentalGate::IsOpen())
                world.Persistent().FindInChildren<TextField>()->Submitted("");
            // Between 0 and 19 frames. With 0, the next step acts before the last one has had a
            // single frame to take effect.
            for (int frames = int(random() % 20); frames > 0; --frames)
                Frame();
        }
        Wait(1);
        // Policies and dialogs lie over the sections and change the layout, so they are left
        // before the offsets are checked.
        while (root.GetObject().FindInChildren<LegalPresentation>() ||
               root.GetObject().FindInChildren<SelectionDialogPresentation>())
            Back();
        // Random play may have closed the settings already, in which case there is no layout to
        // check.
        if (auto screen = root.GetObject().FindInChildren<SettingsPresentation>()) {
            EXPECT_EQ(screen->content->ChildCount(), 1u);
            EXPECT_EQ(screen->panel->Rect().OffsetMin().x, isPhone ? 360 : 392);
            EXPECT_TRUE(screen->listGroup->IsInteractable());
            Back();
        }
        EXPECT_FALSE(root.GetObject().FindInChildren<SettingsPresentation>());
        EXPECT_THAT(errors, testing::IsEmpty());
        // Keeps one seed's errors from being reported again under the next.
        errors.clear();
    }
    Common::PlatformUtil::PlatformSettings = nullptr;
}

} // namespace
