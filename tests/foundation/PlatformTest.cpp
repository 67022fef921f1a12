/*
 * Checks the zoom settings by device size, the search for texts with a prefix, and the listing of
 * files in Android archives. The settings depend on the global `Screen` and on a file that a test
 * may ship in the package. The archive tests replace the Java side with `FakeAndroid`, which
 * supplies answers or failures and records the calls.
 */
#include "Folders.h"
#include "LogRecorder.h"
#include "engine/services/Screen.h"
#include "foundation/util/AndroidNativeUtil.h"
#include "foundation/util/PlatformSettings.h"
#include "foundation/util/PrefixSearch.h"
#include "tests/engine/FakeAndroid.h"

using namespace Common;
using Engine::Screen;

namespace {

using Texts = std::vector<std::string>;

class PlatformSettingsTest : public FoldersTest {
protected:
    ~PlatformSettingsTest() override { Screen::Current() = {}; }
};

TEST_F(PlatformSettingsTest, SmallDevicesArePhonesAndShowLess) {
    auto settings = PlatformSettings::LoadBuiltInPlatformSettings();
    struct Case {
        Engine::Vector2 size;
        float dotsPerInch;
        bool isPhone;
    };
    // The diagonal in inches separates phones from other devices. 390 by 520 pixels have a
    // diagonal of 650, at 100 dots per inch exactly 6.5 inches, which is no longer a phone. One
    // pixel less in height falls just below that. The first two cases have about 5.9 and 10.8
    // inches.
    for (auto [size, dotsPerInch, isPhone] : {Case{{1080, 2340}, 440, true}, Case{{2560, 1600}, 280, false},
                                              Case{{390, 520}, 100, false}, Case{{390, 519}, 100, true}}) {
        SCOPED_TRACE(size.x);
        Screen::Current().size = size;
        Screen::Current().dotsPerInch = dotsPerInch;
        EXPECT_EQ(settings->IsPhone(), isPhone);
        EXPECT_EQ(settings->MinZoom(), isPhone ? 2.5f : 4);
        EXPECT_EQ(settings->MaxZoom(), isPhone ? 6.5f : 10);
        EXPECT_EQ(settings->DefaultZoom(), settings->MinZoom());
    }
    // A device that does not know its density reports 0, for which 144 is used.
    Screen::Current().dotsPerInch = 0;
    EXPECT_EQ(PlatformSettings::ScreenDPI(), 144);
}

TEST_F(PlatformSettingsTest, ThePackageSetsTheZoom) {
    // The file sets one value only. The other keeps its built-in 4, so the file is merged with the
    // defaults and does not replace them.
    Ship("QBE/PlatformSettings/AndroidPlatformSettings", R"({"nonPhoneZoomSettings": {"maxZoom": 12}})");
    auto settings = PlatformSettings::LoadBuiltInPlatformSettings();
    EXPECT_EQ(settings->MinZoom(), 4);
    EXPECT_EQ(settings->MaxZoom(), 12);
}

TEST(PrefixSearch, FindsTheTextsWithAPrefix) {
    // The texts must be sorted, because the result is one contiguous range. The bytes C3 BF are
    // one character in UTF-8 and check that the end of the range is also right for bytes above 7F.
    const Texts sorted{"aa", "ab", "abc", "abd", "ac", "b\xc3\xbf", "b\xc3\xbfz"};
    struct Case {
        const char* prefix;
        bool includeExact;
        Texts found;
    };
    for (auto& [prefix, includeExact, found] :
         {Case{"ab", false, {"abc", "abd"}}, Case{"ab", true, {"ab", "abc", "abd"}}, Case{"", false, sorted},
          Case{"b\xc3\xbf", false, {"b\xc3\xbfz"}}, Case{"x", true, {}}}) {
        auto range = PrefixRange(prefix, sorted, includeExact);
        EXPECT_EQ(Texts(range.begin(), range.end()), found) << prefix;
    }
}

class AndroidArchives : public testing::Test {
protected:
    LogRecorder log;
    // Declared before `util`, which is constructed with it.
    FakeAndroid android;
    AndroidNativeUtil util{android};

    void Answer(const char* files) { android.values["Util.getInstance.listAllFilesInZip"] = std::string(files); }
};

TEST_F(AndroidArchives, AreListedOnceAndThenSearched) {
    // The files are out of order on purpose, and `Soundsx` shares its beginning with the folder
    // `Sounds` without being in it.
    Answer(R"({"files": ["assets/Soundsx", "assets/Sounds/b/d.wav", "assets/Sounds/b/c.wav", "assets/Sounds/a.wav",
               "assets/Sounds/", "assets/Sounds/b.wav"]})");
    EXPECT_TRUE(util.FileExistsInZipFile("app.apk", "//assets/Soundsx"));
    EXPECT_FALSE(util.FileExistsInZipFile("app.apk", "assets/Sound"));
    // Both files below `b` appear as the single entry `b/`, and the entry of the folder itself is
    // left out. `b.wav` precedes `b/`, because a dot sorts before a slash.
    EXPECT_EQ(util.ListFilesInZipFile("app.apk", "/assets/Sounds"), (Texts{"a.wav", "b.wav", "b/"}));
    EXPECT_EQ(util.ListFilesInZipFile("app.apk", "assets/"), (Texts{"Sounds/", "Soundsx"}));
    EXPECT_EQ(util.ListFilesInZipFile("app.apk", "nothing"), Texts{});
    // Five questions about the archive lead to one listing, because the first result is kept.
    EXPECT_EQ(android.calls, (Texts{"Util.getInstance.setApplication(activity.getApplication)",
                                    "Util.getInstance.listAllFilesInZip(app.apk)"}));
}

TEST_F(AndroidArchives, WithoutAUsableListAreEmptyForGood) {
    struct Case {
        const char *archive, *answer, *error;
    };
    // Three ways to get no list: an empty answer, JSON that is not an object, and a failing call.
    // Each case uses its own archive name, because the result is kept per archive.
    for (auto [archive, answer, error] :
         {Case{"a", "", "ERROR Got empty response from ListAllFilesInZip"},
          Case{"b", "[]", "ERROR Failed to parse result from ListAllFilesInZip as JSON: []"},
          Case{"broken", "{}", "ERROR Failed to invoke native Android method with methoName: listAllFilesInZip"}}) {
        SCOPED_TRACE(archive);
        Answer(answer);
        android.failing = "Util.getInstance.listAllFilesInZip(broken)";
        EXPECT_FALSE(util.FileExistsInZipFile(archive, "a"));
        // Now a good answer would be available, but the archive is not asked again. The file stays
        // missing and the error is logged once.
        Answer(R"({"files": ["a"]})");
        android.failing.clear();
        EXPECT_FALSE(util.FileExistsInZipFile(archive, "a"));
        EXPECT_EQ(log.Count(error), 1);
    }
}

} // namespace
