/*
 * Checks number conversion, UTF-8 handling and the clock at values that are easy to get wrong:
 * ties, NaN, infinities, damaged bytes and fractions of a nanosecond. The clock tests move time by
 * hand, so their results do not depend on the speed of the machine.
 */
#include "engine/core/Numbers.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include <climits>

#include <gtest/gtest.h>

using namespace Engine;

TEST(Numbers, RoundAsTheirNamesSay) {
    struct Case {
        double value;
        int even, away, truncated;
    };
    // Ties tell the three apart: 2.5 gives 2, 3 and 2. NaN becomes 0, and a value that does not
    // fit an int stops at the nearest limit.
    for (auto [value, even, away, truncated] :
         {Case{2.5, 2, 3, 2}, Case{3.5, 4, 4, 3}, Case{-2.5, -2, -3, -2}, Case{0.49, 0, 0, 0}, Case{NAN, 0, 0, 0},
          Case{1e12, INT_MAX, INT_MAX, INT_MAX}, Case{-INFINITY, INT_MIN, INT_MIN, INT_MIN}}) {
        SCOPED_TRACE(value);
        EXPECT_EQ(RoundHalfToEven(value), even);
        EXPECT_EQ(RoundHalfAwayFromZero(value), away);
        EXPECT_EQ(Truncate(value), truncated);
    }
    EXPECT_EQ(Saturate<std::uint8_t>(300), 255);
}

TEST(Numbers, TextIsShortestAndReadWhole) {
    EXPECT_EQ(ShortestText(0.1f), "0.1");
    // A plain cast of 0.1f to double would print as 0.10000000149011612.
    EXPECT_EQ(ShortestText(Widen(0.1f)), "0.1");
    EXPECT_EQ(ShortestText(12.5f), "12.5");
    EXPECT_EQ(ShortestText(100000.0f), "100000");
    EXPECT_EQ(ShortestText(0.00001f), "1E-05");
    EXPECT_EQ(ParseNumber("+1.5"), 1.5);
    EXPECT_EQ(ParseInteger("-12"), -12);
    for (auto bad : {"", "1,5", "12 ", "x", "+-1", "99999999999999999999"})
        EXPECT_FALSE(ParseInteger(bad)) << bad;
}

TEST(Text, CountsUtf16UnitsAndCutsNoCharacter) {
    const std::string text = "aä€😀b";
    EXPECT_EQ(Utf16Length(text), 6u);
    EXPECT_EQ(Utf16Prefix(text, 3), "aä€");
    // The emoji takes units 4 and 5, so a limit of 4 must drop it whole.
    EXPECT_EQ(Utf16Prefix(text, 4), "aä€");
    EXPECT_EQ(Utf16Prefix(text, 5), "aä€😀");
    EXPECT_EQ(Utf16Length("\xF0\x9F"), 2u);
    EXPECT_EQ(ToUtf16(text + "\x80"), u"aä€😀b\uFFFD");
}

TEST(Text, BytesThatAreNoCharacterAreReplaced) {
    EXPECT_EQ(ValidUtf8("aä€😀"), "aä€😀");
    for (auto text : {"\x80", "\xFF", "\xE2"})
        EXPECT_EQ(ValidUtf8(text), "\uFFFD");
    // A truncated character, an overlong encoding, half of a surrogate pair, and a value beyond the last code point.
    EXPECT_EQ(ValidUtf8("a\xE2\x82"), "a\uFFFD\uFFFD");
    EXPECT_EQ(ValidUtf8("\xC0\x80"), "\uFFFD\uFFFD");
    EXPECT_EQ(ValidUtf8("\xED\xA0\x80"), "\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(ValidUtf8("\xF4\x90\x80\x80"), "\uFFFD\uFFFD\uFFFD\uFFFD");
}

TEST(Clock, CountsEveryNanosecondAndNoPause) {
    ManualClock clock;
    auto begin = clock.Utc();
    // 1/60 s is 16666666.67 ns. Cutting each step to whole nanoseconds would lose 40 ns by the
    // end, so the fraction has to be carried over.
    for (int i = 0; i < 60; ++i) {
        clock.Advance(1 / 60.0);
        clock.BeginFrame();
    }
    EXPECT_EQ(clock.Utc() - begin, std::chrono::seconds(1));
    EXPECT_EQ(clock.ExactTime(), clock.Steady());

    clock.SkipPause();
    clock.Advance(3600);
    clock.BeginFrame();
    EXPECT_FLOAT_EQ(clock.DeltaTime(), 1 / 60.0f);
    clock.Advance(2);
    clock.BeginFrame();
    EXPECT_FLOAT_EQ(clock.DeltaTime(), 2);
}

TEST(Clock, WorkThatNeverEndsUsesUpItsTime) {
    ManualClock clock;
    int steps = 0;
    for (auto begin = clock.WorkTime(); clock.WorkTime() - begin < std::chrono::milliseconds(10);)
        ++steps;
    // Reading the work time moves it on. 999 steps mean that the 1000th read in the condition
    // reaches 10 ms, at about 10 µs a read.
    EXPECT_EQ(steps, 999);
    EXPECT_EQ(clock.Steady().count(), 0);
}

TEST(Clock, AStopwatchCountsWholeMillisecondsOnceItIsStarted) {
    ManualClock clock;
    Clock::SetCurrent(&clock);
    Stopwatch stopwatch;
    clock.Advance(1);
    EXPECT_EQ(stopwatch.ElapsedMilliseconds(), 0);
    stopwatch.Restart();
    clock.Advance(0.0169);
    EXPECT_EQ(stopwatch.ElapsedMilliseconds(), 16);
    // The clock is local, so it must not stay current after the test.
    Clock::SetCurrent(nullptr);
}
