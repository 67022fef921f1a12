/*
 * Checks which firmware images the manager offers, when it proposes an update to a hub, and how it
 * downloads further images. The fixture puts a temporary folder in place of the packaged files and
 * `FakeWeb` in place of the network, then initializes the downloader before the manager that uses
 * it. Storage, web and the message callback are global, so the fixture sets them before this and
 * resets them at the end.
 */
#include "engine/services/Storage.h"
#include "engine/services/Web.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/hardware/firmware/DeviceFirmwareManager.h"
#include "qbe/persistence/ProjectLinks.h"
#include "tests/devicesdk/FakeVoxaDevice.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Programming;
using testing::ElementsAre;

namespace {

// Keeps the callbacks instead of answering. A download therefore stays pending until the test
// calls its entry in `requests`, with either an error or some content.
struct FakeWeb : Engine::Web {
    std::vector<OnAnswer> requests;
    void Get(const std::string&, OnAnswer onAnswer) override { requests.push_back(std::move(onAnswer)); }
};

class FirmwareCatalogue : public Stage {
protected:
    const TemporaryFolder folder;
    FakeWeb web;
    std::vector<std::string> messages;
    DeviceFirmwareManager manager;

    FirmwareCatalogue() {
        auto files = folder / "QBE" / "Firmware";
        std::filesystem::create_directories(files);
        // The content of each file is its own name, which lets a test recognize the image that it
        // gets. The last two names lack the "hubfw_" prefix and must not show up as revisions.
        for (auto name : {"hubfw_1_2_0_10", "hubfw_1_0_00_0032", "readme.txt", "fw_1_2_3"})
            Engine::ReplaceFile(files / name, name);
        Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(folder), folder / "data", folder});
        Engine::Web::SetCurrent(&web);
        ProjectLinks::Current().SendMessageToClient = [this](auto, auto& text) { messages.push_back(text); };
        auto& downloader = NewObject().Add<FirmwareDownloader>();
        Common::ManagerBundle managers({{typeid(FirmwareDownloader), downloader}});
        downloader.Initialize(nullptr);
        manager.Initialize(&managers);
    }
    // The globals point to members of this fixture, such as `web` and `messages`, so they have to
    // be reset before those members are destroyed.
    ~FirmwareCatalogue() override {
        DeviceConnection::Current() = {};
        ProjectLinks::Current().SendMessageToClient = [](auto, auto&) {};
        Engine::Web::SetCurrent(nullptr);
        Engine::Storage::SetCurrent({});
    }
};

TEST_F(FirmwareCatalogue, HasWhatIsPackagedTheOldestFirst) {
    EXPECT_THAT(manager.AvailableFirmwareRevisions(), ElementsAre("1.0.00.0032", "1.2.0.10"));
    EXPECT_FALSE(manager.GetFirmwareFromRevision("1.0.0.32"));
    std::string_view content = "hubfw_1_0_00_0032";
    EXPECT_EQ(manager.GetFirmwareFromRevision("1.0.00.0032"),
              std::vector<std::uint8_t>(content.begin(), content.end()));

    auto hub = std::make_shared<FakeVoxaDevice>(Voxa::DeviceType::Hub64, Voxa::VoxaRevision(1, 2, 0, 9));
    EXPECT_FALSE(manager.RetrieveDeviceFirmwareInfo(*hub).MostRecentFirmware);
    DeviceConnection::Current().AllowedDeviceTypes = {Voxa::DeviceType::Hub64};
    auto info = manager.RetrieveDeviceFirmwareInfo(*hub);
    EXPECT_TRUE(info.IsFirmwareUpdateAvailable);
    EXPECT_EQ(info.FirmwareUpdateAvailableMessage(),
              "There is a new firmware 1.2.0.10available, do you want to update?");
    hub->deviceInfo.FirmwareRevision = {1, 2, 0, 10};
    EXPECT_FALSE(manager.RetrieveDeviceFirmwareInfo(*hub).IsFirmwareUpdateAvailable);
}

TEST_F(FirmwareCatalogue, TakesDownloadsOneAtATime) {
    std::vector<std::size_t> received;
    auto take = [&](auto image) { received.push_back(image.size()); };
    manager.DownloadFirmwareFromUrl("https://example.com/a", "1.1.00.0001", take);
    manager.DownloadFirmwareFromUrl("https://example.com/b", "1.1.00.0002", take);
    // The second download is dropped, not queued, as the first one is still pending. Its callback
    // is never called.
    ASSERT_EQ(web.requests.size(), 1u);
    web.requests[0]({.error = "not found"});
    EXPECT_THAT(messages, ElementsAre("Failed to download firmware: not found"));
    manager.DownloadFirmwareFromUrl("https://example.com/a", "1.1.00.0001", take);
    web.requests.at(1)({.content = {1, 2, 3}});
    // `FakeWeb` does not answer this time, so the second 3 in `received` shows that the image
    // comes from the copy that was kept after the download.
    manager.DownloadFirmwareFromUrl("https://example.com/a", "1.1.00.0001", take);
    EXPECT_THAT(received, ElementsAre(3, 3));
    EXPECT_THAT(manager.AvailableFirmwareRevisions(), ElementsAre("1.0.00.0032", "1.1.00.0001", "1.2.0.10"));
}

} // namespace
