/*
 * Takes the download manager for the expansion file through its outcomes in one test, from having
 * no store at all to a loaded file. The manager's state is static, so each step builds on the one
 * before and their order matters.
 */
#include "blebridge/expansion/OBBDownloadManager.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"

#include <fstream>

namespace {

struct Store : Ble::IExpansionFiles {
    std::optional<std::string> folder, file;
    int fetches = 0;

    std::optional<std::string> ExpansionFolder() override { return folder; }
    std::optional<std::string> MainFile() override { return file; }
    void Fetch() override { ++fetches; }
};

TEST_F(Stage, TheExpansionFileIsThereOrTheReasonWhyNot) {
    using Manager = Ble::OBBDownloadManager;
    TemporaryFolder folder;
    auto path = folder / "main.obb";
    Manager::Download();
    EXPECT_EQ(Manager::Error, "No native OBB downloader object available. Cancelling OBB download.");
    auto store = std::make_shared<Store>();
    Ble::IExpansionFiles::Current = store;
    Manager::Download();
    EXPECT_EQ(Manager::Error, "Missing external storage");
    store->folder = "/expansion";
    Manager::Download();
    Manager::Download(); // does nothing, because a download is already running
    EXPECT_EQ(store->fetches, 1);
    // The store now names a file that does not exist on disk. The running download has to end with
    // an error before another can start.
    store->file = path;
    Frames(30);
    EXPECT_FALSE(Manager::IsLoaded);
    EXPECT_NE(Manager::Error, "");
    std::ofstream(path) << "content";
    Manager::Download();
    EXPECT_TRUE(Manager::IsLoaded);
    EXPECT_EQ(Manager::Error, "");
    // The store is held statically and would otherwise outlive this test.
    Ble::IExpansionFiles::Current.reset();
}

} // namespace
