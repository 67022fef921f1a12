/*
 * Measures both directions of the hub protocol without a radio: parsing received bytes into typed
 * messages, and turning a motor command into bytes.
 */
#include "devicesdk/protocol/Messages.h"

#include <benchmark/benchmark.h>

using namespace Voxa;

namespace {

// Packets that a hub sends while a motor runs: positions, speeds and the feedback to commands.
const std::vector<std::uint8_t> packets[] = {
    {0x08, 0x00, 0x45, 0x00, 0x10, 0x27, 0x00, 0x00},
    {0x0B, 0x00, 0x46, 0x00, 0x00, 0x03, 0x32, 0x10, 0x27, 0x00, 0x00},
    {0x05, 0x00, 0x82, 0x00, 0x01},
    {0x05, 0x00, 0x82, 0x00, 0x0A},
};

// Goes through the packets in turn, so the figure is an average over their kinds. Each handler
// adds a field to `handled`, which uses the result of the parsing.
void ReceiveMessages(benchmark::State& state) {
    std::size_t next = 0;
    int handled = 0;
    for (auto _ : state)
        Visit(
            ParseMessage(packets[next++ % std::size(packets)]),
            [&](const MessagePortValueSingle& value) { handled += value.portID + int(value.rawInputValue.size()); },
            [&](const MessagePortOutputCommandFeedback& feedback) { handled += feedback.feedback; },
            [&](const PortDynamicsRelated auto& message) { handled += message.portID; });
    // Marks the sum as used. Otherwise the compiler could drop the work that leads to it.
    benchmark::DoNotOptimize(handled);
}
BENCHMARK(ReceiveMessages);

// The speed changes before each command, so no two successive payloads are equal. After 127 it
// wraps to -128.
void BuildCommand(benchmark::State& state) {
    std::int8_t speed = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(UnparseMessage(
            MessagePortOutputCommand{.startupAndCompletion = 0x11,
                                     .subCommand = PortOutputCommandSubCommandTypeEnum::START_SPEED,
                                     .payload = Bytes::Of(++speed, std::uint8_t{100}, std::uint8_t{0})}));
}
BENCHMARK(BuildCommand);

} // namespace
