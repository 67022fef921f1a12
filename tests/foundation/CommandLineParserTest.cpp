/*
 * Parses argument lists and version texts and compares the typed values, the error texts and the
 * order of versions.
 */
#include "foundation/util/CommandLineParser.h"

#include <gtest/gtest.h>

using namespace Common;

namespace {

enum class Mode { Debug, Release };

TEST(CommandLineParser, GivesTypedValues) {
    // The name of an enum value and "True" are accepted regardless of case, and spaces around a
    // number are ignored.
    CommandLineParser parser({"-mode", "release", "-count", " 12 ", "-size", "1.5", "-fast", "True", "-app", "2.1.3"});
    EXPECT_EQ(parser.GetArgumentValue<Mode>("-mode"), Mode::Release);
    EXPECT_EQ(parser.GetArgumentValue<int>("-count"), 12);
    EXPECT_EQ(parser.GetArgumentValue<float>("-size"), 1.5f);
    EXPECT_TRUE(parser.GetArgumentValue<bool>("-fast"));
    EXPECT_EQ(parser.GetVersionOrDefault("-app", {}), (Version{2, 1, 3}));
    EXPECT_EQ(ToText(CommandLineParser({"-a", "1", "-b", "2"})), "\n-a 1 \n-b 2 ");
}

TEST(CommandLineParser, SaysWhatIsWrong) {
    // "-verbose" begins with '-', so it is an argument of its own and no value for "-count".
    // "-last" has nothing after it at all.
    CommandLineParser parser({"-count", "-verbose", "-empty", " ", "-mode", "fast", "-last"});
    struct Case {
        const char *argument, *error;
    };
    for (auto [argument, error] : {
             Case{"count", "Invalid Argument Format. All Arguments must start with a '-' character"},
             Case{"-none", "Argument not found"},
             Case{"-last", "Argument value not found. Missing, Empty, or Null"},
             Case{"-empty", "Argument value not found. Empty or Null"},
             Case{"-count", "Argument value not found. arguments: -verbose"},
             Case{"-mode", "Failed parsing enum with exception: unknown name fast"},
         }) {
        try {
            parser.GetArgumentValue<Mode>(argument);
            ADD_FAILURE() << argument;
        } catch (const CommandLineParserException& caught) {
            EXPECT_STREQ(caught.what(), error);
        }
        // What throws above leads to the default here, including "fast", which is present but not
        // a version.
        EXPECT_EQ(parser.GetVersionOrDefault(argument, {1, 5, 0}), (Version{1, 5, 0}));
    }
}

TEST(Version, ReadsTwoToFourPartsAndComparesThemInOrder) {
    for (auto text : {"1.5", "1.5.0", "1.5.0.7"})
        EXPECT_EQ(ToText(Version::Parse(text).value()), text);
    // The last text has a part that is too large for a 32-bit integer.
    for (auto text : {"", "1", "1.", "1..2", "1.-2", "1.2.3.4.5", "a.b", "1.99999999999"})
        EXPECT_EQ(Version::Parse(text), std::nullopt) << text;
    // A part that is absent counts as less than one that is 0.
    EXPECT_LT((Version{1, 5, 0}), (Version{1, 5, 0, 0}));
    // Parts are compared as numbers, so 9 comes before 10, and the parts after the first
    // difference do not matter.
    EXPECT_LT((Version{1, 5, 9, 9}), (Version{1, 10}));
}

} // namespace
