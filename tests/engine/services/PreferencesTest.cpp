/*
 * Checks how settings travel between memory and their file, including what happens when the disk
 * or the file fails. Changes stay in memory until a flush, which returns without reporting errors.
 * FlushAndWait and ThrowFailure are the places where a failed write surfaces. Every test works in
 * a temporary folder of its own.
 */
#include "engine/services/Preferences.h"

#include "engine/services/Storage.h"
#include "tests/engine/FullDisk.h"
#include "tests/engine/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <unistd.h>

using namespace Engine;

namespace {

TEST(Preferences, OutliveTheProcessWithAnyText) {
    TemporaryFolder folder;
    auto file = folder / "preferences";
    // A tab separates key and text in the file and a line break ends an entry, so both need
    // escaping. The written-out backslash and n must not come back as a line break.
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
        // The write of the first flush may still be running here. The second one must not be lost,
        // and must be on disk when the block ends.
        preferences.SetText("late", "while the disk was busy");
        preferences.Flush();
    }
    Preferences preferences(file);
    EXPECT_EQ(preferences.GetInteger("launches"), -7);
    EXPECT_EQ(preferences.GetText(odd), odd);
    EXPECT_FALSE(preferences.Has("gone"));
    EXPECT_EQ(preferences.GetText("late"), "while the disk was busy");
    EXPECT_EQ(preferences.GetText("gone", "otherwise"), "otherwise");
    preferences.ClearForGood();
    EXPECT_EQ(ReadFile(file), "");
    // After ClearForGood, the object accepts changes but no longer writes them, even when asked to
    // wait.
    preferences.SetText("late", "after the end");
    preferences.FlushAndWait();
    EXPECT_EQ(ReadFile(file), "");
}

TEST(Preferences, WhatTheDiskRefusedIsWrittenLater) {
    TemporaryFolder folder;
    auto file = folder / "preferences";
    Preferences preferences(file);
    {
        FullDisk full;
        preferences.SetText("long", std::string(1000, 'x'));
        EXPECT_THROW(preferences.FlushAndWait(), std::filesystem::filesystem_error);
        EXPECT_NO_THROW(preferences.ThrowFailure()) << "a failure is thrown only once";
        // Leaves at least 100 milliseconds for a write in the background to fail. That failure is
        // kept until ThrowFailure asks for it.
        for (int i = 0; i < 100; ++i) {
            preferences.Flush(); // must not throw, because it is called by whoever changes a setting
            usleep(1000);
        }
        EXPECT_THROW(preferences.ThrowFailure(), std::filesystem::filesystem_error);
    }
    // There is space again, so the text that was refused must reach the disk without being set a
    // second time.
    preferences.Flush();
    preferences.SetText("late", "kept");
    preferences.FlushAndWait();
    // The entries are sorted by key: late comes first although long was set earlier.
    EXPECT_EQ(ReadFile(file), "late\tkept\nlong\t" + std::string(1000, 'x') + "\n");
}

TEST(Preferences, AFileThatCannotBeReadIsKeptAside) {
    TemporaryFolder folder;
    auto file = folder / "preferences.txt";
    // Makes the file unreadable by creating a folder at its path. Removing the permission to read would not be enough,
    // because root can read every file.
    std::filesystem::create_directories(file / "treasure");
    Preferences preferences(file);
    preferences.SetText("new", "1");
    preferences.FlushAndWait();
    EXPECT_EQ(ReadFile(file), "new\t1\n");
    // The folder was moved with its content, to a name that carries the process id, which made
    // room for a new file.
    EXPECT_TRUE(std::filesystem::exists(file.string() + "." + std::to_string(::getpid()) + ".unreadable/treasure"));
}

} // namespace
