/*
 * Checks when countdowns, frame waits and recurring timers call their actions, and what happens if
 * an action throws or frees timers. A timer advances only while it is both registered with the
 * `TimerProvider` and started. The tests move time on with `Frame` and `Frames` and count the
 * calls in `fired`.
 */
#include "foundation/timers/RecurringTimer.h"
#include "foundation/timers/TimerProvider.h"
#include "tests/engine/Stage.h"

using namespace Common;

namespace {

class TimersTest : public Stage {
protected:
    int fired = 0;
    std::function<void()> Fire() {
        return [this] { ++fired; };
    }
};

TEST_F(TimersTest, ACountdownFiresOnceWhenItsTimeHasPassed) {
    CountdownTimer timer(30, Fire()), idle(0, Fire());
    TimerProvider::Instance().AddTimer(timer, "test");
    // Adding a timer again has no effect. If it were advanced twice per frame, 59 frames of half a
    // second would take off 59 seconds instead of 29.5, and it would have fired already.
    TimerProvider::Instance().AddTimer(timer, "test");
    // Never started, so it does not fire although its time is 0.
    TimerProvider::Instance().AddTimer(idle, "test");
    timer.StartTimer();
    Frames(59, 0.5);
    EXPECT_EQ(fired, 0);
    EXPECT_EQ(timer.TimeLeft(), 0.5f);
    Frames(60, 0.5);
    EXPECT_EQ(fired, 1);
    EXPECT_EQ(timer.TimeLeft(), 0);

    timer.RestartTimer(1);
    Frame(1);
    EXPECT_EQ(fired, 2);
    EXPECT_TRUE(TimerProvider::Instance().RemoveTimer(timer));
    EXPECT_FALSE(TimerProvider::Instance().RemoveTimer(timer));
    // The timer runs again, but the provider no longer knows it, so nothing advances it.
    timer.RestartTimer();
    Frame(1);
    EXPECT_EQ(fired, 2);
}

TEST_F(TimersTest, AnActionMayFreeTimersOfTheSamePass) {
    std::unique_ptr<CountdownTimer> first, second;
    // The first action frees the second timer, which is due in the same pass, and then its own.
    // The provider must not touch either afterwards, and `fired` stays at 1.
    first = std::make_unique<CountdownTimer>(0.0f, [&] {
        second.reset();
        first.reset();
        ++fired;
    });
    second = std::make_unique<CountdownTimer>(0.0f, Fire());
    for (auto timer : {first.get(), second.get()}) {
        TimerProvider::Instance().AddTimer(*timer, "test");
        timer->StartTimer();
    }
    Frames(2);
    EXPECT_EQ(fired, 1);
}

TEST_F(TimersTest, AnErrorEndsOnePassOnly) {
    CountdownTimer failing(0, [] { throw std::runtime_error("late"); }), next(0, Fire());
    for (auto timer : {&failing, &next}) {
        TimerProvider::Instance().AddTimer(*timer, "test");
        timer->StartTimer();
    }
    // The exception ends the pass before `next` gets its turn. The following frame makes up for
    // that and does not call `failing` again, as the single error shows.
    Frame();
    EXPECT_EQ(fired, 0);
    Frame();
    EXPECT_EQ(fired, 1);
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>{"std::runtime_error: late"});
}

TEST_F(TimersTest, AWaitForFramesCallsOnce) {
    TimerProvider::Instance().WaitForFrames(3).BeforeCalling(Fire(), "test");
    Frames(2);
    EXPECT_EQ(fired, 0);
    Frame();
    EXPECT_EQ(fired, 1);
    Frames(3);
    EXPECT_EQ(fired, 1);
}

TEST_F(TimersTest, OneProviderOutlivesTheScenesAndOthersGo) {
    auto& scene = world.Scene();
    auto& provider = scene.AddChild("timers").Add<TimerProvider>();
    // The reference becomes empty when its object is destroyed. That shows that a second provider
    // removes its whole object as soon as it is added.
    Engine::Ref<Engine::Object> other = scene.AddChild("more timers");
    other->Add<TimerProvider>();
    EXPECT_FALSE(other);
    scene.Destroy();
    Frame();
    EXPECT_EQ(&TimerProvider::Instance(), &provider);
}

TEST_F(TimersTest, ARecurringTimerTicksAfterMoreThanItsInterval) {
    auto& timer = NewObject().Add<RecurringTimer>();
    timer.Tick.Add([&] {
        ++fired;
        throw std::runtime_error("a card failed");
    });
    timer.StartTimer(60);
    Frames(30, 1);
    // Starting again discards the 30 seconds that have passed. After exactly 60 more the timer is
    // still silent, and the 61st second makes it tick.
    timer.StartTimer(60);
    Frames(60, 1);
    EXPECT_EQ(fired, 0);
    Frame(1);
    EXPECT_EQ(fired, 1);
    Frames(61, 1);
    EXPECT_EQ(fired, 2);
    timer.Stop();
    Frames(100, 1);
    EXPECT_EQ(fired, 2);
    // One error per tick: an action that throws does not stop the timer.
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>(2, "std::runtime_error: a card failed"));
}

} // namespace
