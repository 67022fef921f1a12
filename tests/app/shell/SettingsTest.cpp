#include "app/shell/settings/SettingsScreen.h"

#include "app/agents/ParentalGate.h"
#include "app/agents/Root.h"
#include "app/shell/settings/AboutSection.h"
#include "app/shell/settings/LanguageSection.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/controls/TextField.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PlainPictureCodec.h"
#include "tests/engine/ui/TouchStage.h"

#include <gmock/gmock.h>
#include <random>

using namespace Kinetra;
using namespace Engine;
using testing::ElementsAre;

namespace {

struct Package {
    Package() { Storage::SetCurrent({std::make_shared<FolderPackage>(ASSETS), "", ""}); }
    ~Package() { Storage::SetCurrent({}); }
};

// Pictures have a size here and no pixels.
struct AnyPictures : PlainPictureCodec {
    std::optional<Vector2> SizeOf(std::string_view) override { return Vector2{32, 32}; }
};

// Above the settings: notes what they say.
class SettingsRoot final : public Root {
public:
    std::vector<std::string> tracked;
    int closed = 0;

    void Notify(const EventPtr& event) override {
        if (auto tracking = As<TrackingEventArgs>(event))
            tracked.push_back(tracking->Name);
        else if (As<SettingsClosedEventArgs>(event))
            ++closed;
        else
            Root::Notify(event);
    }
};

class SettingsTest : public TouchStage {
protected:
    Package package;
    AnyPictures pictures;
    FixedWidthShaper shaper;
    Keyboard keyboard{loop};
    Preferences preferences;
    std::optional<Common::PackagedTexts> texts;
    SettingsRoot& root = NewObject("Root").Add<SettingsRoot>();

    SettingsTest() {
        Preferences::SetCurrent(&preferences);
        texts.emplace();
        Common::ILocalizedTextProvider::SetCurrent(&*texts);
        Screen::Current().size = {1280, 800};
        AddSettings(root.agents, *texts, false);
        root.Open<SettingsControl>();
        Frame();
    }
    ~SettingsTest() override {
        Common::ILocalizedTextProvider::SetCurrent(nullptr);
        Preferences::SetCurrent(nullptr);
        Screen::Current() = {};
    }

    Text* Find(const std::string& words) {
        for (auto text : root.GetObject().FindAllInChildren<Text>())
            if (text->GetText() == words)
                return text;
        return nullptr;
    }
    void TapWords(const std::string& words) {
        auto text = Find(words);
        ASSERT_TRUE(text) << words;
        auto corners = text->Rect().WorldCorners();
        Tap((corners[0] + corners[2]) * 0.5f);
        Wait(0.5f);
    }
    void Wait(float seconds) {
        for (float time = 0; time < seconds; time += 1 / 60.0f)
            Frame();
    }
    void Back() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Wait(0.5f);
    }
    std::vector<std::string> Tracked() { return std::exchange(root.tracked, {}); }
};

TEST_F(SettingsTest, ANewLanguageIsSeenAtOnce) {
    EXPECT_TRUE(Find("Help and support"));
    TapWords("Deutsch");
    EXPECT_TRUE(Find("Hilfe und Kontakt"));
    EXPECT_FALSE(Find("Language"));
    EXPECT_THAT(Tracked(), ElementsAre("language_selection", "default_language_changed"));
    EXPECT_EQ(Common::PackagedTexts().CurrentLanguage().culture, "de-DE");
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

    // What is folded away can't be touched.
    Tap({60, 200});
    Wait(0.5f);
    EXPECT_TRUE(root.GetObject().FindInChildren<LegalPresentation>());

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
    world.Persistent().FindInChildren<TextField>()->Submitted("");
}

} // namespace
