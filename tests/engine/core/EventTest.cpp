/*
 * Checks the order and lifetime rules of events: who hears a raise while handlers are added,
 * removed or destroyed during it, and what an exception or the event's own destruction does to it.
 * Handlers append text, count or set a flag, which the test compares afterwards. The last two
 * tests cover an object that drops itself in one of its methods, and a callback tied to an owner.
 */
#include "engine/core/Event.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

struct Listener : Trackable {
    std::string heard;
    void Hear(char c) { heard += c; }
    void HearToo(char c) { heard += static_cast<char>(c - 32); }
};

// The first raise gives "12" although handler 1 disconnects handler 2. The added handler has to
// wait for the second raise, which appends the "a".
TEST(Event, ARemovedHandlerStillRunsInTheRaiseUnderWayAnAddedOneDoesNot) {
    Event<> event;
    std::string ran;
    Connection second, added;
    auto first = event.Connect([&] {
        ran += '1';
        second.Disconnect();
        added = event.Connect([&] { ran += 'a'; });
    });
    second = event.Connect([&] { ran += '2'; });
    event();
    EXPECT_EQ(ran, "12");
    first.Disconnect();
    event();
    EXPECT_EQ(ran, "12a");
}

TEST(Event, AHandlerWhoseOwnerIsGoneNeverRuns) {
    Event<char> event;
    auto listener = std::make_unique<Listener>();
    auto connection = std::make_unique<Connection>();
    auto owner = std::make_unique<Listener>();
    bool ran = false;
    event.Add([&](char) {
        listener.reset();
        connection.reset();
        owner.reset();
    });
    // The result must be kept in a variable. A destroyed Connection ends its subscription, and the
    // test would then pass without the owner playing a part.
    auto owned = event.Connect(owner.get(), [&](char) { ran = true; });
    event.Add(listener.get(), &Listener::Hear);
    *connection = event.Connect([&](char) { ran = true; });
    event('x');
    EXPECT_FALSE(ran);
}

TEST(Event, RemovesOneSubscriptionAtATime) {
    Event<char> event;
    Listener listener;
    event.Add(&listener, &Listener::Hear);
    event.Add(&listener, &Listener::HearToo);
    event.Add(&listener, &Listener::Hear);
    event('a');
    // Takes out the oldest match: 'b' is then heard as "Bb", so `HearToo` comes before the
    // remaining `Hear`. The third removal finds nothing and has no effect.
    event.Remove(&listener, &Listener::Hear);
    event('b');
    event.Remove(&listener, &Listener::Hear);
    event.Remove(&listener, &Listener::Hear);
    event('c');
    EXPECT_EQ(listener.heard, "aAaBbC");
}

TEST(Event, AnErrorReachesTheRaiserAndTheNextRaiseWorks) {
    Event<> event;
    int later = 0;
    bool fail = true;
    event.Add([&] {
        if (fail)
            throw std::runtime_error("no");
    });
    event.Add([&] { ++later; });
    EXPECT_THROW(event(), std::runtime_error);
    fail = false;
    event();
    EXPECT_EQ(later, 1);
}

TEST(Event, MayBeDestroyedByItsOwnHandlerAndBeOutlivedByConnections) {
    auto event = std::make_unique<Event<>>();
    int ran = 0;
    Connection connection = event->Connect([&] {
        event.reset();
        ++ran;
    });
    event->Add([&] { ++ran; });
    (*event)();
    EXPECT_EQ(ran, 2);
    connection.Disconnect();
}

TEST(Event, AConnectionThatIsReplacedByItsHandlerStaysValid) {
    Event<> event;
    std::string ran;
    Connection connection;
    // The assignment inside drops the subscription whose handler is running, so the closure must
    // live until it returns. The nested raise must reach the new handler alone, or it would
    // recurse without end.
    connection = event.Connect([&, text = std::string("long enough to be on the heap")] {
        connection = event.Connect([&] { ran += "new"; });
        event();
        ran += text.substr(0, 4);
    });
    event();
    EXPECT_EQ(ran, "newlong");
}

class Operation : public SelfHolding {
public:
    std::string steps;
    std::shared_ptr<Operation>* owner = nullptr;

    void Finish() {
        // Without this hold, resetting `*owner` would free the object, and the lines after it
        // would use freed memory.
        auto self = HoldSelf();
        owner->reset();
        steps += " finished";
        EXPECT_EQ(steps, "made finished");
    }

protected:
    virtual std::string Opening() { return ""; }
    // A virtual call in the base constructor would not reach the override. This hook runs on the
    // complete object, so `steps` becomes "made".
    void AfterConstruction() override { steps = Opening(); }
};

class NamedOperation : public Operation {
    std::string Opening() override { return "made"; }
};

TEST(Lifetime, AnOperationMayDropItselfAndIsCompletedByItsFactory) {
    std::shared_ptr<Operation> operation = Make<NamedOperation>();
    operation->owner = &operation;
    Ref<Operation> watching = *operation;
    operation->Finish();
    EXPECT_FALSE(watching);
    EXPECT_THROW(watching->Finish(), MissingReference);
}

TEST(Lifetime, ACallbackThatBelongsToAnOwnerRunsOnlyWhileTheOwnerExists) {
    std::string heard;
    auto owner = std::make_unique<Listener>();
    std::function<void(std::unique_ptr<char>)> callback =
        IfExists(owner.get(), [&heard](std::unique_ptr<char> letter) { heard += *letter; });
    callback(std::make_unique<char>('a'));
    owner.reset();
    callback(std::make_unique<char>('b'));
    EXPECT_EQ(heard, "a");
}

} // namespace
