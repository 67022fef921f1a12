#pragma once

#include "foundation/logging/Log.h"

#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace Common {

// Keeps a fixed number of loaded values. When another one is needed, a hand goes round over the slots and halves how
// often each was used, until it finds one that was not; that value leaves.
template <class Key, class Value>
class BoundedCache {
public:
    // The size is at least 1.
    BoundedCache(std::size_t size, std::function<Value(const Key&)> load, std::function<void(const Value&)> evict)
        : slots(size), loadFunction(std::move(load)), evictionAction(std::move(evict)) {}

    // Loads what is not there. An error of the load reaches the caller, and nothing has changed then.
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

    // All values leave; the cache can be used again.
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
