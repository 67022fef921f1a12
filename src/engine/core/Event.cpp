#include "Event.h"

#include <algorithm>

namespace Engine {

void AnyEvent::Slot::Own(const Trackable* newOwner) {
    owner = newOwner;
    ownerLife = newOwner->GetLife();
}

bool AnyEvent::HasSubscribers() const {
    return slots && std::any_of(slots->begin(), slots->end(), [](auto& slot) { return !slot->Ended(); });
}

Connection AnyEvent::Append(std::unique_ptr<Slot> slot) {
    std::shared_ptr<Slot> kept = std::move(slot);
    Keep(kept);
    return Connection(std::shared_ptr<Connection::State>(kept, &kept->state));
}

void AnyEvent::Keep(std::shared_ptr<Slot> slot) {
    if (slots && slots->size() >= pruneAt) {
        Prune();
        pruneAt = 2 * slots->size() + 8;
    }
    Unshare();
    slots->push_back(std::move(slot));
}

void AnyEvent::RemoveOne(const Trackable* owner, const MethodBytes& method) {
    if (!slots)
        return;
    auto matches = [&](auto& slot) { return !slot->state.removed && slot->owner == owner && slot->method == method; };
    auto found = std::find_if(slots->begin(), slots->end(), matches);
    if (found != slots->end())
        (*found)->state.removed = true;
}

void AnyEvent::RemoveAll(const Trackable* owner) {
    if (slots)
        for (auto& slot : *slots)
            if (slot->owner == owner)
                slot->state.removed = true;
}

std::shared_ptr<const AnyEvent::Slots> AnyEvent::Current() const {
    if (slots)
        Prune();
    return slots;
}

// Prepares the list of handlers for a change. If the event is being raised, a loop is going through the list. `slots`
// then becomes a copy of the list, so that the change does not affect the loop.
void AnyEvent::Unshare() const {
    if (!slots)
        slots = std::make_shared<Slots>();
    else if (slots.use_count() > 1)
        slots = std::make_shared<Slots>(*slots);
}

void AnyEvent::Prune() const {
    auto ended = [](auto& slot) { return slot->Ended(); };
    if (std::none_of(slots->begin(), slots->end(), ended))
        return;
    Unshare();
    // Destroying a handler can run any code, even code that uses this event. So the ended handlers are only destroyed
    // at the end, when the new list is in place.
    Slots kept;
    for (auto& slot : *slots)
        if (!slot->Ended())
            kept.push_back(slot);
    std::swap(*slots, kept);
}

} // namespace Engine
