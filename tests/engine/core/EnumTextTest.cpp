#include "engine/core/EnumText.h"

#include <gtest/gtest.h>

namespace {

enum class Weather { Unknown = -1, Sun, Rain = 5, Storm = 255 };
enum class Small : std::uint8_t { Least = 0, Most = 255 };

// `ToText` must find the names in a text that the compiler generates. Each compiler formats this text differently.
TEST(EnumText, KnowsMembersByName) {
    using Engine::ToText;
    EXPECT_EQ(ToText(Weather::Unknown), "Unknown");
    EXPECT_EQ(ToText(Weather::Sun), "Sun");
    EXPECT_EQ(ToText(Weather::Storm), "Storm");
    EXPECT_EQ(ToText(Weather(4)), "4");
    EXPECT_EQ(ToText(Weather(-7)), "-7");
    EXPECT_EQ(ToText(Small::Most), "Most");
    EXPECT_EQ(ToText(Small(1)), "1");
    EXPECT_EQ(Engine::ParseEnum<Weather>("rain"), Weather::Rain);
    EXPECT_EQ(Engine::ParseEnum<Weather>("4"), std::nullopt);
}

} // namespace
