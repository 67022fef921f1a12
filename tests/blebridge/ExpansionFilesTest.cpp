#include "blebridge/expansion/OBBDownloadManager.h"
#include "tests/engine/Stage.h"

#include <fstream>
#include <unistd.h>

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
    auto path = std::filesystem::temp_directory_path() / ("kinetra-obb-" + std::to_string(getpid()));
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
    store->file = path;
    Frames(30);
    EXPECT_FALSE(Manager::IsLoaded);
    EXPECT_NE(Manager::Error, "");
    std::ofstream(path) << "content";
    Manager::Download();
    EXPECT_TRUE(Manager::IsLoaded);
    EXPECT_EQ(Manager::Error, "");
    std::filesystem::remove(path);
    Ble::IExpansionFiles::Current.reset();
}

} // namespace
