#pragma once

#include "devicesdk/protocol/IOType.h"
#include "devicesdk/protocol/Messages.h"

#include <filesystem>
#include <map>
#include <optional>

namespace Voxa {

// What hubs told about an IO of one type and revision. Others of its kind answer the same, so it is kept in a small
// text file for the next time:
//
//     MODE_COUNT:4
//     0/NAME:POWER
//
// A file that is missing or damaged only means that the hub is asked.
class ServiceInfoCache {
public:
    ServiceInfoCache(IOType type, const VoxaRevision& hardwareRevision, const VoxaRevision& firmwareRevision);

    // The answer that the hub would give.
    std::optional<VoxaMessage> LookupInfo(const MessagePortInformationRequest& request) const;
    std::optional<VoxaMessage> LookupInfo(const MessagePortModeInformationRequest& request) const;

    void PopulateWith(const VoxaMessage& answer);
    // Writes the file if there is anything new.
    void CompletedPopulating();

    static void ClearCache();

private:
    using Value = std::variant<std::string, int, float>;
    using ValueDictionary = std::vector<std::pair<std::string, Value>>; // in the order of the file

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
