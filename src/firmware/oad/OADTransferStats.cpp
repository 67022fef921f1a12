#include "OADTransferStats.h"

#include "engine/core/Numbers.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <cmath>

namespace Firmware {

static Logger::ILog& log = Logger::LogManager::GetLogger("Firmware.OADTransferStats");

namespace {

bool HasChanged(float rate, float last) {
    return std::abs(rate - last) > std::abs(last) * 0.1f;
}

std::string Row(auto... values) {
    std::string row;
    auto add = [&](auto value) {
        if (!row.empty())
            row += ',';
        if constexpr (std::floating_point<decltype(value)>)
            row += Engine::ShortestText(value);
        else
            row += std::to_string(value);
    };
    (add(values), ...);
    return row + '\n';
}

} // namespace

void OADTransferStats::StartSession(std::uint32_t newBlockSize, std::uint32_t newDataSize,
                                    std::uint32_t newByteRateWindow, std::uint32_t newRepeatRateWindow,
                                    StatsMode newMode) {
    mode = newMode;
    stopwatch = {};
    blockSize = newBlockSize;
    dataSize = newDataSize;
    byteRateWindow = std::max(newByteRateWindow, 2u);
    repeatRateWindow = newRepeatRateWindow < 2 ? 5 : newRepeatRateWindow;
    sentBytes = resentBytes = 0;
    blocksSent = repeats = 0;
    lastBlock = lastRepeat = 0;
    transferRate = 0;
    resendRate = -1;
    blockWindow.clear();
    repeatWindow.clear();
    allBlocks.clear();
    allRepeats.clear();
    sendRates.clear();
    resendRates.clear();
}

void OADTransferStats::SentBlock(std::uint32_t blockNumber, std::uint32_t blockSizeBytes) {
    if (!byteRateWindow)
        return;
    if (blocksSent == 0)
        stopwatch.Restart();
    auto now = stopwatch.ElapsedMilliseconds();
    blockWindow.push_back({blockWindow.empty() ? 0 : now - lastBlock, blockSizeBytes, blockNumber});
    if (blockWindow.size() > byteRateWindow)
        blockWindow.pop_front();
    if (mode == StatsMode::FullCapture)
        allBlocks.push_back({now, blockSizeBytes, blockNumber});
    lastBlock = now;
    sentBytes += blockSizeBytes;
    if (++blocksSent % byteRateWindow == 0)
        UpdateTransferRate();
    UpdateResendRate();
}

void OADTransferStats::UpdateTransferRate() {
    std::uint64_t bytes = 0;
    std::int64_t milliseconds = 0;
    for (auto& block : blockWindow) {
        bytes += block.size;
        milliseconds += block.milliseconds;
    }
    if (blockWindow.size() < 2 || milliseconds == 0)
        return;
    auto last = std::exchange(transferRate, static_cast<float>(bytes) / static_cast<float>(milliseconds));
    if (mode == StatsMode::FullCapture)
        sendRates.push_back({transferRate, stopwatch.ElapsedMilliseconds()});
    if (HasChanged(transferRate, last))
        OnBytePerMsRateUpdated(transferRate);
}

void OADTransferStats::UpdateResendRate() {
    auto last = std::exchange(resendRate, static_cast<float>(repeatWindow.size()) /
                                              static_cast<float>(std::min(blocksSent, repeatRateWindow)));
    if (mode == StatsMode::FullCapture && blocksSent % repeatRateWindow == 0)
        resendRates.push_back({resendRate, stopwatch.ElapsedMilliseconds()});
    if (HasChanged(resendRate, last))
        OnResendsPerBlockSent(resendRate);
}

void OADTransferStats::RepeatRequest(std::uint32_t blockNumber, std::uint32_t blockSizeBytes) {
    if (!byteRateWindow)
        return;
    auto now = Elapsed(), sinceLast = now - lastRepeat;
    if (mode == StatsMode::FullCapture)
        allRepeats.push_back({now, blockSizeBytes, blockNumber});
    repeatWindow.push_back({blockWindow.empty() ? 0 : sinceLast, blockSizeBytes, blockNumber});
    while (blocksSent >= repeatRateWindow && !repeatWindow.empty() &&
           repeatWindow.front().number <= blocksSent - repeatRateWindow)
        repeatWindow.pop_front();
    lastRepeat = now;
    resentBytes += blockSizeBytes;
    ++repeats;
    log.Debug("*DRAT* bn=", blockNumber, " bs=", blocksSent, " rpWinCnt=", repeatWindow.size(), " entryDt=", sinceLast);
}

void OADTransferStats::EndSession() {
    if (mode != StatsMode::FullCapture || !byteRateWindow)
        return;
    auto level = Logger::LogManager::RootLevel();
    Logger::LogManager::SetRootLevel(Logger::LogLevel::DEBUG);
    auto write = [](const std::string& name, const std::string& table) {
        log.LogMessage("\n---- START " + name + " CSV ----\n" + table + "---- END " + name + " CSV ----\n",
                       Logger::LogLevel::DEBUG, 0);
    };
    write("BLOCK REPEAT RATE TABLE", RepeatRateTableCSV());
    write("WINDOW SEND RATE TABLE", WindowSendRateTableCSV());
    write("WINDOW RESEND RATE TABLE", WindowResendRateTableCSV());
    log.LogMessage("***OAD Transfer Stats Summary*** \n" + Summary(), Logger::LogLevel::DEBUG, 0);
    Logger::LogManager::SetRootLevel(level);
}

float OADTransferStats::OverallTransferRateBytePerMs() const {
    if (blockWindow.empty() || blockWindow.front().milliseconds <= 0)
        return 0;
    return static_cast<float>(sentBytes - std::min(sentBytes, resentBytes)) /
           static_cast<float>(blockWindow.front().milliseconds);
}

float OADTransferStats::OverallRepeatRatePerBlockSent() const {
    return blocksSent ? static_cast<float>(repeats) / static_cast<float>(blocksSent) : 0;
}

std::string OADTransferStats::Summary() const {
    return "BlockSizeBytes: " + std::to_string(blockSize) + " AssetSizeBytes: " + std::to_string(dataSize) +
           " BytesSent: " + std::to_string(sentBytes) +
           " Bytes Per Ms: " + Engine::ShortestText(OverallTransferRateBytePerMs()) + " Repeats " +
           std::to_string(repeats) +
           "\n repeat per block sent: " + Engine::ShortestText(OverallRepeatRatePerBlockSent()) + "\n";
}

template <class Entry, class Row>
std::string OADTransferStats::Table(std::string_view columns, const std::vector<Entry>& entries, Row row) const {
    if (mode != StatsMode::FullCapture)
        return "StatsMode was not fullcapture - no data\n";
    std::string table(columns);
    for (auto& entry : entries)
        table += row(entry);
    return table;
}

std::string OADTransferStats::ByteRateTableCSV() const {
    return Table("blockNumber,sizeBytes,elapsedTimeMs\n", allBlocks,
                 [](auto& block) { return Row(block.number, block.size, block.milliseconds); });
}

std::string OADTransferStats::RepeatRateTableCSV() const {
    return Table("blockNumber,elapsedTimeMs\n", allRepeats,
                 [](auto& block) { return Row(block.number, block.milliseconds); });
}

std::string OADTransferStats::WindowSendRateTableCSV() const {
    return Table("bytesPerMs,elapsedTimeMs\n", sendRates, [](auto& rate) { return Row(rate.rate, rate.milliseconds); });
}

std::string OADTransferStats::WindowResendRateTableCSV() const {
    return Table("resendRatePerBlockSent,elapsedTimeMs\n", resendRates,
                 [](auto& rate) { return Row(rate.rate, rate.milliseconds); });
}

} // namespace Firmware
