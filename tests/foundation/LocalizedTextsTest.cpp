/*
 * Checks how `PackagedTexts` chooses, remembers and falls back between languages, using a small
 * package in memory. The choice depends on three pieces of global state, the storage, the
 * preferences and the culture, which the fixture sets and resets. The last test works on the real
 * tables in the assets instead and compares their keys.
 */
#include "foundation/util/LocalizedTexts.h"

#include "engine/services/Culture.h"
#include "engine/services/Preferences.h"
#include "engine/services/Storage.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Common;

namespace {

class PackagedTextsTest : public testing::Test {
protected:
    // The French table lacks a comma between its two entries, so it is not valid JSON and stands
    // for a damaged file. `List` ignores the folder it is asked for.
    struct Tables : Engine::IPackage {
        std::map<std::string, std::string, std::less<>> files{
            {"Texts/de-DE.json", R"({"Name": "Deutsch", "kinetra/Next": "Weiter"})"},
            {"Texts/en-US.json", R"({"Name": "English", "kinetra/Next": "Next", "kinetra/Exit": "Exit"})"},
            {"Texts/fr-FR.json", R"({"Name": "Français" "kinetra/Next": "Suivant"})"}};
        std::optional<std::string> Read(std::string_view path) const override {
            auto found = files.find(path);
            return found == files.end() ? std::nullopt : std::optional(found->second);
        }
        std::vector<std::string> List(std::string_view) const override {
            return {"de-DE.json", "en-US.json", "fr-FR.json"};
        }
    };

    PackagedTextsTest() {
        Engine::Storage::SetCurrent({std::make_shared<Tables>(), "", ""});
        Engine::Preferences::SetCurrent(&preferences);
    }
    // The body runs before the members are destroyed, so the global pointer is cleared while
    // `preferences` still exists.
    ~PackagedTextsTest() override {
        Engine::Storage::SetCurrent({});
        Engine::Preferences::SetCurrent(nullptr);
        Engine::Culture::Current() = {};
    }

    Engine::Preferences preferences;
};

} // namespace

TEST_F(PackagedTextsTest, ANewLanguageIsToldAndLastsLongerThanTheRun) {
    {
        PackagedTexts texts;
        std::vector<std::string> heard;
        // Only the third call below is heard. The first two change nothing: English is already the
        // language, and no table fits `xx-YY`. For `de-AT` there is no table either, but `de-DE`
        // has the same language.
        texts.LanguageChanged.Add([&] { heard.push_back(texts.GetText("kinetra/Next")); });
        texts.SetLanguage("en-US");
        texts.SetLanguage("xx-YY");
        texts.SetLanguage("de-AT");
        EXPECT_THAT(heard, testing::ElementsAre("Weiter"));
        EXPECT_EQ(texts.CurrentLanguage().name, "Deutsch");
    }
    // A new object stands for the next run of the app. It can know the choice only from the
    // preferences, which outlive the first object.
    EXPECT_EQ(PackagedTexts().GetText("kinetra/Next"), "Weiter");
}

TEST_F(PackagedTextsTest, TheFirstLanguageIsTheDevices) {
    Engine::Culture::Current().name = "de-CH";
    EXPECT_EQ(PackagedTexts().CurrentLanguage().culture, "de-DE");
    Engine::Culture::Current().name = "en-GB";
    EXPECT_EQ(PackagedTexts().CurrentLanguage().culture, "de-DE")
        << "the app keeps its language when the device's language changes";

    // Forgets the remembered language, so that the device decides again. Its French table is
    // damaged, which leaves English.
    preferences.RemoveAll();
    Engine::Culture::Current().name = "fr-FR";
    EXPECT_EQ(PackagedTexts().CurrentLanguage().culture, "en-US");
}

TEST_F(PackagedTextsTest, WhatALanguageLacksIsEnglish) {
    PackagedTexts texts;
    texts.SetLanguage("de-DE");
    // The German table has no `Exit`, so the English text is used. If English lacks the key too,
    // `FindText` returns nothing and `GetText` returns the key itself, so there is always
    // something to show.
    EXPECT_EQ(texts.FindText("kinetra/Exit"), "Exit");
    EXPECT_EQ(texts.FindText("kinetra/Other"), std::nullopt);
    EXPECT_EQ(texts.GetText("kinetra/Other"), "kinetra/Other");
}

TEST_F(PackagedTextsTest, ADamagedLanguageIsLeftOutAndNamed) {
    LogRecorder log;
    EXPECT_EQ(PackagedTexts().Languages().size(), 2u);
    EXPECT_THAT(log.records, testing::Contains(testing::HasSubstr("fr-FR.json")));
}

// German must have all texts. Other languages may leave texts out. English leaves out most names of blocks, because it
// derives them from the types of the blocks. It only has the names whose types are misspelled.
TEST(Texts, TranslateWhatThereIsInEnglish) {
    Engine::FolderPackage package(ASSETS);
    // The conversion to a map of strings throws if a table is nested or holds anything but
    // strings.
    auto read = [&](const std::string& file) {
        return nlohmann::json::parse(*package.Read("Texts/" + file)).get<std::map<std::string, std::string>>();
    };
    auto english = read("en-US.json"), german = read("de-DE.json");
    for (auto& file : package.List("Texts")) {
        SCOPED_TRACE(file);
        auto table = read(file);
        EXPECT_TRUE(table.contains("Name"));
        // Each language needs a picture named after its culture: `en-US.json` requires
        // `flags/en-US.svg`.
        EXPECT_TRUE(package.Read("flags/" + file.substr(0, file.find('.')) + ".svg"));
        for (auto& [key, text] : table) {
            EXPECT_NE(text, "") << key;
            // A title is checked by the key it belongs to, so `X.Title` needs `X` in the English
            // table. In a key without `.Title`, `find` returns `npos` and `substr` keeps the whole
            // key.
            EXPECT_TRUE(english.contains(key.substr(0, key.find(".Title")))) << key;
        }
    }
    for (auto& [key, text] : english) {
        EXPECT_TRUE(german.contains(key)) << key;
        // Whatever is not listed here counts as the name of a block. A new English key that is not
        // a block must be excluded here, or the test demands a German title for it.
        bool isBlock = !key.starts_with("kinetra/") && !key.starts_with("legal/") && key != "Name" &&
                       key != "OwnBlock" && key != "Parameter" && !key.ends_with(".Title");
        EXPECT_EQ(german.contains(key + ".Title"), isBlock) << key;
    }
}
