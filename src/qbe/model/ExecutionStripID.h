#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace Programming {

// Identifies a running strip, or a trigger that waits for its condition. `Serial` is the `Block::Serial` of the first
// block or of the trigger. Empty lanes have no first block, so they get consecutive numbers.
struct ExecutionStripID {
    enum class Kind { None, Strip, TriggerThread, EmptyStrip };

    Kind What = Kind::None;
    std::uint64_t Serial = 0;

    explicit operator bool() const { return What != Kind::None; }
    friend bool operator==(const ExecutionStripID&, const ExecutionStripID&) = default;

    struct Hash {
        std::size_t operator()(const ExecutionStripID& id) const { return id.Serial * 4 + static_cast<int>(id.What); }
    };
};

std::string ToText(const ExecutionStripID& id);

} // namespace Programming
