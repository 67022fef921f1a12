#pragma once

#include "devicesdk/IOADClient.h"
#include "engine/core/Clock.h"
#include "engine/core/Event.h"

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

namespace Firmware {

// Measures how fast a transfer is and how many blocks are repeated, to help find out why a transfer is slow.
class OADTransferStats {
public:
    void StartSession(std::uint32_t newBlockSize, std::uint32_t newDataSize, std::uint32_t newByteRateWindow,
                      std::uint32_t newRepeatRateWindow, StatsMode newMode);
    void SentBlock(std::uint32_t blockNumber, std::uint32_t blockSizeBytes);
    void RepeatRequest(std::uint32_t blockNumber, std::uint32_t blockSizeBytes);
    void EndSession();

    // The current rates are measured over the last blocks, and the overall repeat rate over the whole transfer. Do not
    // rely on the overall transfer rate: it divides all bytes by the time of a single block, so it is far too high.
    float CurrentTransferRateBytePerMs() const { return transferRate; }
    float CurrentResendRatePerBlockSent() const { return resendRate; }
    float OverallTransferRateBytePerMs() const;
    float OverallRepeatRatePerBlockSent() const;

    std::string Summary() const;
    std::string ByteRateTableCSV() const;
    std::string RepeatRateTableCSV() const;
    std::string WindowSendRateTableCSV() const;
    std::string WindowResendRateTableCSV() const;

    // The first event reports the current transfer rate, the second one the current resend rate. Each event is raised
    // when its rate has changed by more than a tenth.
    Engine::Event<float> OnBytePerMsRateUpdated, OnResendsPerBlockSent;

private:
    struct Block {
        // In `blockWindow` and `repeatWindow`, this is the time since the previous entry. In `allBlocks` and
        // `allRepeats`, it is the time since the first block.
        std::int64_t milliseconds;
        std::uint32_t size, number;
    };
    struct Rate {
        float rate;
        std::int64_t milliseconds;
    };

    void UpdateTransferRate();
    void UpdateResendRate();
    std::int64_t Elapsed() const { return blocksSent ? stopwatch.ElapsedMilliseconds() : 0; }
    template <class Entry, class Row>
    std::string Table(std::string_view columns, const std::vector<Entry>& entries, Row row) const;

    StatsMode mode = StatsMode::WindowCaptureOnly;
    Engine::Stopwatch stopwatch;
    std::uint32_t blockSize = 0, dataSize = 0, byteRateWindow = 0, repeatRateWindow = 0;
    std::uint64_t sentBytes = 0, resentBytes = 0;
    std::uint32_t blocksSent = 0, repeats = 0;
    std::int64_t lastBlock = 0, lastRepeat = 0;
    float transferRate = 0, resendRate = -1;
    std::deque<Block> blockWindow, repeatWindow;
    std::vector<Block> allBlocks, allRepeats;
    std::vector<Rate> sendRates, resendRates;
};

} // namespace Firmware
