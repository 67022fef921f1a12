/*
 * Lets blocks send and receive events that are identified by a number. Sending instructions wrap
 * their operands in a `std::any` and pass it to the `EventMediator`. Receiving reporters subscribe
 * when they are computed; a callback then caches incoming values, and `Compute` answers from this
 * cache. `SendValueOutOfQBE` bypasses the mediator and raises a static event instead.
 */
#include "CoreBlocks.h"

#include "engine/core/Vectors.h"
#include "qbe/execution/BlockFamily.h"
#include "qbe/execution/EventSubscriber.h"

namespace Programming {

namespace {

using KeyAndValue = std::pair<int, float>;

// `std::any` keeps the exact type it is given and does not convert it, so changing the type of an
// argument in the table below changes what is sent.
void Send(const Operands& read, std::any data) {
    EventMediator::Instance().TriggerEvent(read.Int(0), std::move(data));
}

constexpr InstructionRow instructions[]{
    {"SendBooleanEvent", [](const Operands& read, ExecutionThread&) { Send(read, read.Boolean(1)); }},
    {"SendFloatEvent", [](const Operands& read, ExecutionThread&) { Send(read, read.Number(1)); }},
    {"SendVector2FloatEvent",
     [](const Operands& read, ExecutionThread&) {
         Send(read, Engine::Vector2{read.Number(1), read.Number(2)});
     }},
    {"SendFloatDictionaryEvent",
     [](const Operands& read, ExecutionThread&) {
         Send(read, KeyAndValue{read.Int(1), read.Number(2)});
     }},
    {"SendValueOutOfQBE",
     [](const Operands& read, ExecutionThread&) {
         auto& listeners = SendValueOutOfQBEInstruction::OnBlockExecuted;
         // The operands are only evaluated if somebody listens.
         if (listeners.HasSubscribers())
             listeners(read.Int(0), read.Number(1));
     }},
};

// Base class of the blocks that return the latest value of an event. The first input of the block is the ID of the
// event. The block subscribes to the event when the block is first read, and again when the ID changes.
template <class T>
class AbstractReceiveEventValue : public OperandsValue {
public:
    using OperandsValue::OperandsValue;
    void Dispose() override { eventSubscriber.reset(); }

protected:
    void HandleEventSubscription(int id) {
        // An empty `latestID` equals no number, so the first read subscribes even if the ID is 0.
        if (latestID == id)
            return;
        latestID = id;
        // Runs before the new subscription exists, so that clearing a cache cannot discard values
        // of the new event.
        IdChanged();
        // `emplace` destroys the previous subscriber before it creates the next, so a block
        // follows one event at a time. The callback captures `this`, which has to stay at its
        // address while subscribed.
        eventSubscriber.emplace(id, [this](const T& value) { CacheLatestValue(value); });
        eventSubscriber->RequestEvent();
    }
    virtual void IdChanged() {}
    virtual void CacheLatestValue(const T& value) { latestValue = value; }

    // Until a value arrives, this is the default of the type, such as false or 0.
    T latestValue{};

private:
    std::optional<int> latestID;
    std::optional<EventSubscriber<T>> eventSubscriber;
};

template <class T>
class ReceiveEventValue final : public AbstractReceiveEventValue<T> {
    using AbstractReceiveEventValue<T>::AbstractReceiveEventValue;

    Value Compute(const Operands& read) override {
        // The base class depends on `T`, so its members are only found through `this->`.
        this->HandleEventSubscription(read.Int(0));
        return this->latestValue;
    }
};

class ReceiveVector2FloatEventValue final : public AbstractReceiveEventValue<Engine::Vector2> {
    using AbstractReceiveEventValue::AbstractReceiveEventValue;

    Value Compute(const Operands& read) override {
        int id = read.Int(0), component = read.Int(1);
        HandleEventSubscription(id);
        if (component == 0)
            return latestValue.x;
        // Component 0 is x and 1 is y. Any other number gives a default `Value`.
        return component == 1 ? Value(latestValue.y) : Value();
    }
};

// Caches one value per key instead of only the latest pair. After the pairs (1, 5) and (2, 7),
// both keys can be read; another pair with key 1 replaces the 5. A key that has not arrived yet
// reads as 0.
class ReceiveFloatDictionaryEventValue final : public AbstractReceiveEventValue<KeyAndValue> {
    using AbstractReceiveEventValue::AbstractReceiveEventValue;

    // Keys of the previous event would otherwise still be found under the new ID.
    void IdChanged() override { cachedValues.clear(); }
    void CacheLatestValue(const KeyAndValue& value) override { cachedValues[value.first] = value.second; }
    Value Compute(const Operands& read) override {
        int id = read.Int(0), key = read.Int(1);
        HandleEventSubscription(id);
        auto found = cachedValues.find(key);
        return found == cachedValues.end() ? Value(0) : Value(found->second);
    }

    std::map<int, float> cachedValues;
};

} // namespace

// The template argument of `ReceiveEventValue` sets the type of value that the reporter subscribes
// to.
void AddEventBlocks() {
    AddBlocks(instructions);
    AddReporter<ReceiveEventValue<bool>>("ReceiveBooleanEvent");
    AddReporter<ReceiveEventValue<float>>("ReceiveFloatEvent");
    AddReporter<ReceiveVector2FloatEventValue>("ReceiveVector2FloatEvent");
    AddReporter<ReceiveFloatDictionaryEventValue>("ReceiveFloatDictionaryEvent");
}

} // namespace Programming
