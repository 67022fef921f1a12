/*
 * Binds a widget's keyed values to an address, sends and receives them as events, and remembers
 * the last value of each key for repeating.
 */
#include "ValueChannel.h"

namespace Kinetra {

void KeyChannel::AssignID(std::optional<int> id) {
    // The cached values survive a change of address, so a later repeat sends them to the new one.
    subscriber.reset();
    trigger.reset();
    if (!id)
        return;
    trigger.emplace(*id);
    subscriber.emplace(
        *id, [this](const Pair& pair) { UpdateChannel(pair); }, [this] { Repeat(); });
}

void KeyChannel::TriggerEvent(int key, float value) {
    if (!trigger || !std::isfinite(value))
        return;
    cachedValues[key] = value;
    auto sender = *trigger;
    sender.TriggerEvent(Pair(key, value));
}

void KeyChannel::UpdateChannel(const Pair& pair) {
    if (isRepeating || !std::isfinite(pair.second))
        return;
    cachedValues[pair.first] = pair.second;
    onChannelUpdated(pair.first, pair.second);
}

void KeyChannel::Repeat() {
    // While this is set, `UpdateChannel` drops the pairs that come back to this channel.
    isRepeating = true;
    // Uses a copy of the map, because `TriggerEvent` also writes to the map.
    for (auto [key, value] : std::map(cachedValues))
        TriggerEvent(key, value);
    isRepeating = false;
}

} // namespace Kinetra
