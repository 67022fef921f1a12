#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

namespace Programming {

// Identifies a running strip, or a trigger that waits for its condition. `Serial` is the `Block::Serial` of the strip's
// first block, or of the trigger. An empty lane has no first block, so each run of it gets a new number.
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
