/*
 * Checks how events travel from a trigger to the subscribers with the same channel number. A
 * channel remembers its last value, so a later subscriber can hear it as soon as it subscribes.
 * Other tests cover channels whose provider is asked for a value, and values of a type that the
 * channel does not expect.
 */
#include "qbe/execution/EventSubscriber.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// Channels keep their last values, so each test uses its own channel.

TEST(Events, AreRememberedForWhoeverComesLater) {
    EventTrigger<float> trigger(1);
    trigger.TriggerEvent(1.5f);
    std::string heard;
    auto hear = [&](const char* name) {
        return [&heard, name](const float& value) { heard += name + Engine::ShortestText(value) + " "; };
    };
    EventSubscriber<float> first(1, hear("a"));
    {
        EventSubscriber<float> second(1, hear("b"));
        // Both subscribers exist here and hear 2. `second` ends with this block, so 3 reaches only
        // `first`.
        trigger.TriggerEvent(2.0f);
    }
    trigger.TriggerEvent(3.0f);
    EXPECT_EQ(heard, "a1.5 b1.5 a2 b2 a3 ");
    EXPECT_FALSE(first.RequestEvent());
}

TEST(Events, DoNotFillTheMemoryWhenAProgramCountsUpTheirNumber) {
    EventMediator mediator;
    constexpr int last = 100'000;
    for (int id = 1; id <= last; ++id)
        mediator.TriggerEvent(id, id);
    std::vector<int> heard;
    auto hear = [&](const std::any& data) { heard.push_back(std::any_cast<int>(data)); };
    // Channel 1 still has its value, but the last of the 100000 channels does not: the mediator
    // remembers values for a limited number of channels. Subscribers still hear new events there,
    // as the 2 below shows.
    auto first = mediator.Subscribe(1, hear), late = mediator.Subscribe(last, hear);
    EXPECT_EQ(heard, std::vector<int>{1});
    mediator.TriggerEvent(last, 2);
    EXPECT_EQ(heard, (std::vector<int>{1, 2}));
}

TEST(Events, ThatSomebodyProvidesAreAskedFor) {
    EventTrigger<float> trigger(2);
    std::vector<float> heard;
    int asked = 0;
    auto hear = [&](float value) { heard.push_back(value); };
    trigger.TriggerEvent(1.0f);
    {
        // The callback answers a request by triggering the channel, so one request adds 7 twice,
        // once for each subscriber.
        EventSubscriber<float> provider(2, hear, [&] {
            ++asked;
            trigger.TriggerEvent(7.0f);
        });
        EventSubscriber<float> subscriber(2, hear);
        EXPECT_EQ(heard, std::vector<float>{1});
        EXPECT_TRUE(subscriber.RequestEvent());
        EXPECT_EQ(heard, (std::vector<float>{1, 7, 7}));
    }
    // The last value is still available after its provider was destroyed.
    trigger.TriggerEvent(2.0f);
    // The request succeeds, yet neither `hear` nor the old callback runs again: the three values
    // are still 1, 7 and 7.
    EventSubscriber<float> late(2, hear);
    EXPECT_TRUE(late.RequestEvent());
    EXPECT_EQ(heard.size(), 3u);
    EXPECT_EQ(asked, 1);
}

TEST(Events, OfAnotherTypeAreRefused) {
    LogRecorder log;
    std::vector<bool> heard;
    EventSubscriber<bool> subscriber(3, [&](bool value) { heard.push_back(value); });
    EventTrigger<bool>(3).TriggerEvent(true);
    EventTrigger<bool>(3).TriggerEvent(1.0f);
    for (int i = 0; i < 3; ++i)
        EventTrigger<float>(3).TriggerEvent(1.0f); // logged only once
    EXPECT_EQ(heard, std::vector<bool>{true});
    EXPECT_EQ(log.records, (std::vector<std::string>{"WARN Cannot trigger event with float. Expecting bool",
                                                     "WARN Cannot handle event with float. Expecting bool"}));
}

} // namespace
