#pragma once

#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

#include <filesystem>
#include <map>
#include <optional>

namespace Voxa {

// Caches what a hub has reported about a motor, sensor or light. These data depend only on its type and
// revisions, so they are stored in a small text file for later connections:
//
//     MODE_COUNT:4
//     0/NAME:POWER
//
// The hub is asked again for data that are missing or cannot be read.
class ServiceInfoCache {
public:
    ServiceInfoCache(IOType type, const VoxaRevision& hardwareRevision, const VoxaRevision& firmwareRevision);

    // Returns the response that the hub would send, or an empty value if it is not cached.
    std::optional<VoxaMessage> LookupInfo(const MessagePortInformationRequest& request) const;
    std::optional<VoxaMessage> LookupInfo(const MessagePortModeInformationRequest& request) const;

    void PopulateWith(const VoxaMessage& answer);
    // Writes the file if data were added.
    void CompletedPopulating();

    static void ClearCache();

private:
    using Value = std::variant<std::string, int, float>;
    using ValueDictionary = std::vector<std::pair<std::string, Value>>;

    void PopulateFromFileData(std::string_view text);
    void PopulateFromLine(std::string_view line);
    std::string ToFileData() const;

    std::string identifier;
    std::filesystem::path filePath;
    bool contentChanged = false;
    ValueDictionary serviceData;
    std::map<int, ValueDictionary> portModeData;
};

} // namespace Voxa
