#pragma once

#include "devicesdk/PortModes.h"
#include "devicesdk/protocol/Messages.h"

#include <optional>

namespace Voxa {

class IVoxaService;

// Collects the modes that a port should report together. Modes and data sets that cannot be added are
// logged and ignored.
class CombinedModeBuilder {
public:
    explicit CombinedModeBuilder(const IVoxaService& newService) : service(newService) {}

    // Adds the data sets of a mode. With `updateTrigger`, the first of them comes before all other data sets in the
    // port's reports.
    void AddMode(int modeNumber, int deltaInterval, bool updateTrigger);

    // Returns the messages that make the port report the modes together, or no messages if the port cannot combine
    // them.
    std::vector<VoxaMessage> BuildMessageSequence() const;
    std::vector<ModeDataSet> DataSetOrder() const;

private:
    static constexpr std::size_t MAXIMUM_MODE_DATA_SET_CONFIGURATIONS = 16;
    static constexpr int MAXIMUM_SUPPORTED_MODE_NUMBER = 15;
    static constexpr std::uint32_t MAXIMUM_SUPPORTED_DATA_SET_NUMBER = 15;

    struct CombinedModeConfiguration {
        ModeDataSet what;
        int deltaInterval;
    };

    std::optional<std::size_t> FindCombinedModeIndex() const;

    const IVoxaService& service;
    std::vector<CombinedModeConfiguration> dataSets;
    bool enableCombinedModeMultiUpdate = false;
    std::uint32_t includedModesMask = 0;
};

} // namespace Voxa
