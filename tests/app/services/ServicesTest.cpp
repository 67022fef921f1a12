/*
 * Tests small helpers that turn a text, a name or a few numbers into a result: cutting policies,
 * localizing addresses, recognizing an edition, arithmetic and theme colours. They need neither a
 * running app nor a scene, so each test calls them directly.
 */
#include "app/services/AppStore.h"
#include "app/services/Languages.h"
#include "app/services/Maths.h"
#include "app/services/PolicyTexts.h"
#include "app/services/Themes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Kinetra;
using testing::ElementsAre;

namespace {

struct OneText : Common::ILocalizedTextProvider {
    // Returned for whatever key is asked, and changed between calls, so the policies must look the
    // text up each time.
    std::string text;
    std::optional<std::string> FindText(std::string_view) const override { return text; }
};

} // namespace

TEST(PolicyTexts, AreCutBehindEachHeading) {
    OneText text;
    PolicyTexts policies(text);
    auto cut = [&](std::string body) {
        text.text = std::move(body);
        return policies.GetBodyFor(Policy::Privacy);
    };
    // Each part ends with its closing tag, loses the white space around it, and only the first
    // gets a line break in front.
    EXPECT_THAT(cut("<b>One</b>\nfirst <b>Two</b>"), ElementsAre("\n<b>One</b>", "first <b>Two</b>"));
    // A closing size tag at the end is replaced by the closing bold tag.
    EXPECT_THAT(cut("  Heading</b>\n text</size>"), ElementsAre("\nHeading</b>", "text</b>"));
    EXPECT_THAT(cut("plain"), ElementsAre("\nplain</b>"));
    EXPECT_THROW(policies.GetTitleFor(Policy::None), std::invalid_argument);
}

TEST(Languages, AnAddressIsForAnotherLanguage) {
    EXPECT_EQ(LocalizedAddress("https://example.org/en-us/help/en-us/faq", "de-DE"),
              "https://example.org/de-DE/help/de-DE/faq");
    // The language in the address is searched for in lower case, so other spellings are refused.
    EXPECT_THROW(LocalizedAddress("https://example.org/EN-US/help", "de-DE"), std::invalid_argument);
}

TEST(AppStore, TheEditionForChinaIsKnownByStoreOrLanguage) {
    EXPECT_TRUE(IsChinaEdition({AndroidAppStoreType::TenCent}, "de-DE"));
    EXPECT_TRUE(IsChinaEdition({AndroidAppStoreType::Amazon}, "zh-TW"));
    EXPECT_FALSE(IsChinaEdition({AndroidAppStoreType::Amazon}, "zh-Hant-TW"));
}

TEST(Maths, RemaindersFollowTheirDivisor) {
    EXPECT_EQ(EuclideanModulo(-1, 3), 2);
    EXPECT_EQ(EuclideanModulo(4, -3), 4);
    EXPECT_EQ(EuclideanModulo(-4, -3), -1);
    // Both points have the same x, so no slope exists and the first y is the result.
    EXPECT_EQ(Line(0, 10, 0, 20).Evaluate(5), 10);
    EXPECT_EQ(Line(1, 10, 3, 20).Evaluate(2), 15);
}

TEST(Themes, WhiteCanBeReadOnEveryMat) {
    // Converts an sRGB channel to linear light, as the contrast formula of WCAG needs it. White
    // has luminance 1, hence 1.05 as the numerator, and 4.5 is the least contrast for normal text.
    auto light = [](float part) { return part <= 0.04f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f); };
    for (auto name : {"default", "orbit-rover", "alpine-gondola", "freight-runner", "coach-runner", "concert-keys",
                      "mudlark", "gloom-manor", "parade-express", "metro-commuter", "metro-freight", "caped-squad"}) {
        auto mat = GetThemeData(name).ProgrammingCanvasBackground;
        EXPECT_GT(1.05f / (0.2126f * light(mat.r) + 0.7152f * light(mat.g) + 0.0722f * light(mat.b) + 0.05f), 4.5f)
            << name;
    }
    EXPECT_EQ(GetThemeData("../secret").ProgrammingCanvasBackground, (Engine::Color{0.5f, 0.5f, 0.5f, 1}));
}
