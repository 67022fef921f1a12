#include "engine/services/Preferences.h"

#include "engine/services/Storage.h"

#include <gtest/gtest.h>

#include <unistd.h>

using namespace Engine;

namespace {

TEST(Preferences, OutliveTheProcessWithAnyText) {
    auto file = std::filesystem::temp_directory_path() / ("preferences" + std::to_string(::getpid()));
    std::filesystem::remove(file);
    std::string odd = "tab\t, line\n, back\\slash \\n and ü";
    {
        Preferences preferences(file);
        EXPECT_EQ(preferences.GetInteger("launches"), 0);
        preferences.SetInteger("launches", -7);
        preferences.SetText(odd, odd);
        preferences.SetText("gone", "x");
        preferences.Remove("gone");
        EXPECT_FALSE(std::filesystem::exists(file)) << "nothing is written before the flush";
        preferences.Flush();
        preferences.SetText("late", "lost");
    }
    Preferences preferences(file);
    EXPECT_EQ(preferences.GetInteger("launches"), -7);
    EXPECT_EQ(preferences.GetText(odd), odd);
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_EQ(preferences.GetText("late", "otherwise"), "otherwise");
    preferences.RemoveAll();
    preferences.Flush();
    EXPECT_EQ(ReadFile(file), "");
    std::filesystem::remove(file);
}

} // namespace
