/*
 * Checks the file functions on which other services build: which names are accepted, how a file is
 * replaced, and how reading tells a missing file from an unreadable one. The tests that write use
 * a temporary folder, and FullDisk makes writing fail for as long as it lives.
 */
#include "engine/services/Storage.h"
#include "tests/engine/FullDisk.h"
#include "tests/engine/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

TEST(Storage, NamesFromOutsideStayBelowTheirRoot) {
    // Two dots are refused anywhere, even in a..b, which would not leave the folder.
    for (auto bad : {"/etc/passwd", "..", "../x", "a/../../x", "a/..", "a..b"})
        EXPECT_FALSE(IsSafeName(bad)) << bad;
    // The length is given because a view made from the plain literal would end at the zero byte
    // and contain only the harmless a.
    EXPECT_FALSE(IsSafeName(std::string_view("a\0.json", 7)));
    for (auto good : {"", "a.json", "a/b c/.d#?%20"})
        EXPECT_TRUE(IsSafeName(good)) << good;
}

TEST(Storage, AFileIsReplacedWholeOrNotAtAll) {
    TemporaryFolder folder;
    ReplaceFile(folder / "a", "old");
    {
        FullDisk full;
        EXPECT_THROW(ReplaceFile(folder / "a", std::string(1000, 'x')), fs::filesystem_error);
    }
    EXPECT_EQ(ReadFile(folder / "a"), "old");
    ReplaceFile(folder / "a", "new");
    EXPECT_EQ(ReadFile(folder / "a"), "new");
    fs::create_directory(folder / "b");
    // The exact list also proves that the failed replacement left no temporary file behind.
    // Folders are listed with a slash at the end.
    EXPECT_EQ(FolderPackage(folder).List(""), (std::vector<std::string>{"a", "b/"}));
}

TEST(Storage, AFileThatHoldsTheContentAlreadyIsNotWrittenAgain) {
    TemporaryFolder folder;
    ReplaceFile(folder / "a", "12");
    // An hour back, so that a second write would show even if the file system stores times
    // coarsely.
    auto before = fs::last_write_time(folder / "a") - std::chrono::hours(1);
    fs::last_write_time(folder / "a", before);
    ReplaceFile(folder / "a", "12");
    EXPECT_EQ(fs::last_write_time(folder / "a"), before);
    // Has the same length as the old content, so comparing sizes alone would miss the change.
    ReplaceFile(folder / "a", "21");
    EXPECT_EQ(ReadFile(folder / "a"), "21");
}

TEST(Storage, AFileThatIsNotThereIsNoneThatCannotBeRead) {
    auto folder = fs::temp_directory_path();
    EXPECT_EQ(ReadFileIfThere(folder / "missing"), std::nullopt);
    // A folder is there but cannot be read as a file, so it must not pass for a missing one.
    EXPECT_THROW(ReadFileIfThere(folder), fs::filesystem_error);
    // Returns the error code of a failed read, or an empty code if reading succeeds, which then
    // matches neither expectation.
    auto why = [](const fs::path& path) {
        try {
            ReadFile(path);
        } catch (const fs::filesystem_error& error) {
            return error.code();
        }
        return std::error_code();
    };
    EXPECT_EQ(why(folder / "missing"), std::errc::no_such_file_or_directory);
    EXPECT_EQ(why(folder), std::errc::is_a_directory);
    // `ReadFile` must not rely on the size that a file reports. Files in /proc report 0, but have content.
    EXPECT_GT(ReadFile("/proc/self/status").size(), 100u);
}
