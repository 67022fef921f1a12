#include "CombinedModeBuilder.h"

#include "devicesdk/IVoxaService.h"
#include "foundation/logging/Log.h"

#include <cstdio>

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.CombinedModeBuilder");

void CombinedModeBuilder::AddMode(int modeNumber, int deltaInterval, bool updateTrigger) {
    auto mode = service.ModeInformationForModeNo(modeNumber);
    if (!mode) {
        log.Error("No Mode Information found for service ", service.ServiceName(), " mode number ", modeNumber);
        return;
    }
    if (modeNumber > MAXIMUM_SUPPORTED_MODE_NUMBER) {
        log.Error("Cannot include mode number ", modeNumber, " in a combined mode - mode number is too high");
        return;
    }
    auto bit = 1u << modeNumber;
    if (includedModesMask & bit) {
        log.Warn("Mode/DataSet configuration for mode ", modeNumber,
                 " already present. Overwritten. Consider performing reset if new setup should be initiated.");
        std::erase_if(dataSets, [&](auto& dataSet) { return dataSet.what.mode == modeNumber; });
    }
    for (std::uint32_t i = 0; i < mode->ValueFormatDataSetCount && i <= MAXIMUM_SUPPORTED_DATA_SET_NUMBER; ++i) {
        if (dataSets.size() >= MAXIMUM_MODE_DATA_SET_CONFIGURATIONS) {
            log.Error("Maximum of ", MAXIMUM_MODE_DATA_SET_CONFIGURATIONS,
                      " Mode/DataSet combinations reached! No more configurations allowed. Perform reset to initiate "
                      "new setup.");
            return;
        }
        bool triggers = i == 0 && updateTrigger;
        if (i == 0)
            includedModesMask |= bit;
        if (triggers) {
            if (enableCombinedModeMultiUpdate)
                log.Warn("Mode ", modeNumber, " has been marked as an update trigger, but one is already present.");
            enableCombinedModeMultiUpdate = true;
        }
        dataSets.insert(triggers ? dataSets.begin() : dataSets.end(),
                        {{static_cast<std::uint8_t>(modeNumber), static_cast<std::uint8_t>(i)}, deltaInterval});
    }
}

std::optional<std::size_t> CombinedModeBuilder::FindCombinedModeIndex() const {
    auto& masks = service.ModeInformation().AllowedModeCombinationMasks;
    if (masks.empty()) {
        log.Error("Could not combine modes for service ", service.ServiceName(),
                  " since no combinations could be found");
        return std::nullopt;
    }
    for (std::size_t i = 0; i < masks.size(); ++i)
        if (!(includedModesMask & ~masks[i]))
            return i;
    char mask[16];
    std::snprintf(mask, sizeof mask, "%X", includedModesMask);
    log.Error("No valid allowed combination of modes matches the configured one (mask=", mask, ") for the service ",
              service.ServiceName(), ".");
    return std::nullopt;
}

std::vector<VoxaMessage> CombinedModeBuilder::BuildMessageSequence() const {
    auto index = FindCombinedModeIndex();
    if (!index)
        return {};
    using enum PortInputFormatSetupCombinedSubCommandTypeEnum;
    auto port = static_cast<std::uint8_t>(service.ConnectInfo().PortID);
    Bytes setUp{static_cast<std::uint8_t>(*index)};
    std::vector<VoxaMessage> messages{MessagePortInputFormatSetupCombined{.portID = port, .subCommand = LOCK}};
    for (auto& [what, delta] : dataSets) {
        messages.push_back(MessagePortInputFormatSetupSingle{.portID = port,
                                                             .mode = what.mode,
                                                             .deltaInterval = static_cast<std::uint32_t>(delta),
                                                             .notificationEnabled = true});
        setUp.Append(static_cast<std::uint8_t>(what.mode << 4 | what.dataSet));
    }
    messages.push_back(MessagePortInputFormatSetupCombined{
        .portID = port, .subCommand = SET_MODE_AND_DATA, .rawInputValue = std::move(setUp)});
    messages.push_back(MessagePortInputFormatSetupCombined{.portID = port,
                                                           .subCommand = enableCombinedModeMultiUpdate
                                                                             ? UNLOCK_AND_START_MULTI_UPDATE_ENABLED
                                                                             : UNLOCK_AND_START_MULTI_UPDATE_DISABLED});
    return messages;
}

std::vector<ModeDataSet> CombinedModeBuilder::DataSetOrder() const {
    std::vector<ModeDataSet> order;
    for (auto& dataSet : dataSets)
        order.push_back(dataSet.what);
    return order;
}

} // namespace Voxa
