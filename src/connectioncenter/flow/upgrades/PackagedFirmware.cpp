/*
 * Turns the packaged JSON list and the image files it names into firmware entries. A missing list
 * gives an empty result without a log entry, while a missing image or a damaged list is logged.
 */
#include "PackagedFirmware.h"

#include "engine/services/Storage.h"
#include "foundation/logging/Log.h"
#include "foundation/util/Json.h"

namespace Connection {

static Logger::ILog& log = Logger::LogManager::GetLogger("Connection.PackagedFirmware");

namespace {

// One element of the list. Two of its keys together form the device type by which the firmware is
// later looked up.
struct LibraryEntry {
    Voxa::DeviceType type;
    std::string revision, binary;

    void Members(Common::JsonMembers& json) {
        json.Required("SystemType", type.SystemType);
        json.Required("DeviceNumber", type.SystemDeviceNumber);
        json.Required("Revision", revision);
        json.Required("Binary", binary);
    }
};

} // namespace

std::vector<DeviceFirmware> LoadPackagedFirmware() {
    std::string folder(FirmwareUpdateResourcePath);
    auto library = Engine::ReadAsset(folder + "FirmwareLibrary.json");
    // Declared outside the `try`, so entries added before an exception are kept: if the third one
    // throws, the first two are returned.
    std::vector<DeviceFirmware> firmwares;
    if (!library)
        return firmwares;
    try {
        for (auto& entry : Common::DeserializeJson<std::vector<LibraryEntry>>(*library)) {
            // Skips entries without an image. Otherwise hubs would be offered an upgrade that always fails.
            if (auto image = Engine::ReadAsset(folder + entry.binary))
                firmwares.push_back({entry.type, Voxa::VoxaRevision(entry.revision), {image->begin(), image->end()}});
            else
                log.Error("The packaged firmware ", entry.binary, " is missing");
        }
    } catch (const std::exception& error) {
        log.Error("The library of packaged firmware is damaged: ", error.what());
    }
    return firmwares;
}

} // namespace Connection
