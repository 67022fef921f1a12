#pragma once

#include "foundation/logging/Log.h"

#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace Common {

// A cache with a fixed number of slots. When it is full, a rarely used value is evicted (clock algorithm): a hand moves
// around the slots and halves their usage counts until it finds a slot with a count of 0.
template <class Key, class Value>
class BoundedCache {
public:
    // `size` must be at least 1.
    BoundedCache(std::size_t size, std::function<Value(const Key&)> load, std::function<void(const Value&)> evict)
        : slots(size), loadFunction(std::move(load)), evictionAction(std::move(evict)) {}

    // Returns the value for the key, and loads it if it is not cached. If loading throws, the cache remains unchanged.
    Value Lookup(const Key& key) {
        if (auto known = dictionary.find(key); known != dictionary.end()) {
            auto& slot = slots[known->second];
            slot.usage += slot.usage < std::numeric_limits<int>::max();
            return slot.item->second;
        }
        Value value = loadFunction(key);
        auto place = TakeSlot();
        auto old = std::exchange(slots[place], {std::pair(key, value), 1}).item;
        dictionary[key] = place;
        if (old) {
            dictionary.erase(old->first);
            Evict(old->second);
        }
        return value;
    }

    // Evicts all values. The cache can be used again afterwards.
    void Dispose() {
        auto old = std::exchange(slots, std::vector<Slot>(slots.size()));
        dictionary.clear();
        for (auto& slot : old)
            if (slot.item)
                Evict(slot.item->second);
    }

private:
    struct Slot {
        std::optional<std::pair<Key, Value>> item;
        int usage = 0;
    };

    std::size_t TakeSlot() {
        auto next = [this] { return std::exchange(hand, (hand + 1) % slots.size()); };
        while (slots[hand].usage > 0)
            slots[next()].usage /= 2;
        return next();
    }

    void Evict(const Value& value) {
        static Logger::ILog& logger = Logger::LogManager::GetLogger("Common.BoundedCache");
        try {
            evictionAction(value);
        } catch (const std::exception& error) {
            logger.LogMessage(std::string("Eviction callback failed: ") + error.what(), std::current_exception(),
                              Logger::LogLevel::ERROR);
        }
    }

    std::vector<Slot> slots;
    std::size_t hand = 0;
    std::map<Key, std::size_t> dictionary;
    std::function<Value(const Key&)> loadFunction;
    std::function<void(const Value&)> evictionAction;
};

} // namespace Common
