/*
 * Drives tweeners frame by frame and compares the values that they pass to their callbacks. `See`
 * collects the values in `seen`, and `Complete` counts natural ends, so a test can tell a finished
 * run from one that was stopped, replaced or failed. Further tests cover callbacks that change
 * tweeners during an update, tweeners that own themselves or outlive a world, and the
 * interpolation and easing functions.
 */
#include "foundation/ui/tweening/Tweener.h"
#include "tests/engine/Stage.h"

#include <gmock/gmock.h>

using namespace Tweening;
using testing::ElementsAre;
using testing::FloatEq;

namespace {

class TweenerTest : public Stage {
protected:
    std::vector<float> seen;
    int completions = 0;

    std::function<void(float)> See() {
        return [this](float value) { seen.push_back(value); };
    }
    std::function<void()> Complete() {
        return [this] { ++completions; };
    }
    // Returns the collected values and empties the list, so that the next check sees only newer
    // ones.
    std::vector<float> Seen() { return std::exchange(seen, {}); }
    // Two stopwatches measure the time for tweeners, one for the app and one for the connection center. Tweeners do not
    // advance in the first frame after their stopwatch was started, so this frame runs here.
    void Warm() {
        FloatTweener app;
        ConnectionCenter::FloatTweener center;
        app.Start(0, 0, [](float) {});
        center.Start(0, 0, [](float) {});
        Frame();
    }
};

TEST_F(TweenerTest, RunsFromStartToExactlyTheEndAndCompletesOnce) {
    Warm();
    FloatTweener tweener;
    tweener.OverSeconds(1).EvaluatedBy(Easings::Linear()).Start(0.1f, 0.7f, See(), Complete());
    Frames(4, 0.25);
    // Each quarter adds 0.25 * 0.6 = 0.15 to the start of 0.1. The last value is compared without
    // tolerance, because a run must end at exactly the end value.
    EXPECT_THAT(Seen(), ElementsAre(FloatEq(0.25f), FloatEq(0.4f), FloatEq(0.55f), 0.7f));
    EXPECT_EQ(completions, 1);
    EXPECT_FALSE(tweener.IsRunning());
    Frame();
    EXPECT_TRUE(Seen().empty());
}

TEST_F(TweenerTest, ADurationOfNoneEndsAtTheFirstStep) {
    // With a time scale of 0 no scaled time passes, yet a duration of 0 still ends in the first
    // frame. The end value comes from that frame and not from `Start`.
    clock.SetTimeScale(0);
    FloatTweener tweener;
    tweener.OverSeconds(0).Start(0, 5, See(), Complete());
    EXPECT_TRUE(seen.empty());
    Frame();
    EXPECT_THAT(seen, ElementsAre(5));
    EXPECT_EQ(completions, 1);
}

TEST_F(TweenerTest, EveryPassDropsTheFractionOfAMillisecond) {
    Warm();
    FloatTweener tweener;
    tweener.OverSeconds(1).EvaluatedBy(Easings::Linear()).Start(0, 1, See());
    // Each frame of 16.7 ms counts as 16 ms. Two frames therefore give 0.032, where the sum of the
    // exact times would give 0.0334.
    Frames(2, 0.0167);
    EXPECT_THAT(seen, ElementsAre(FloatEq(0.016f), FloatEq(0.032f)));
}

TEST_F(TweenerTest, OnlyTheAppEditionFollowsTheTimeScale) {
    Warm();
    clock.SetTimeScale(0.5f);
    FloatTweener scaled, unscaled;
    ConnectionCenter::FloatTweener center;
    unscaled.IgnoreTimeScale(true);
    scaled.EvaluatedBy(Easings::Linear()).OverSeconds(1).Start(0, 1, See());
    unscaled.EvaluatedBy(Easings::Linear()).OverSeconds(1).Start(0, 1, See());
    center.EvaluatedBy(Easings::Linear()).OverSeconds(1).Start(0, 1, See());
    // At half speed, 0.1 seconds count as 0.05 for `scaled`. The other two advance by the full
    // 0.1.
    Frame(0.1);
    EXPECT_THAT(seen, ElementsAre(FloatEq(0.05f), FloatEq(0.1f), FloatEq(0.1f)));
}

TEST_F(TweenerTest, AnotherStartReplacesTheRunAndItsCompletion) {
    Warm();
    FloatTweener tweener;
    bool first = false;
    tweener.OverSeconds(0.1f).Start(0, 1, See(), [&] { first = true; });
    tweener.AppendToOnComplete([&] { first = true; });
    Frame(0.05);
    // The duration of 0.1 seconds is kept from the first start, so after 0.05 seconds this run is
    // at 7.5.
    tweener.Start(7, 8, See(), Complete());
    // Appended callbacks run after the completion given to `Start`: first 0 + 1, then 1 * 10. The
    // other order would give 1.
    tweener.AppendToOnComplete([&] { completions *= 10; });
    // Discards the value that the first run has already reported.
    Seen();
    Frames(2, 0.05);
    EXPECT_THAT(seen, ElementsAre(FloatEq(7.5f), 8));
    EXPECT_EQ(completions, 10);
    EXPECT_FALSE(first);
}

TEST_F(TweenerTest, CallbacksMayStopRestartOrFreeAnyTweener) {
    Warm();
    auto freed = std::make_unique<FloatTweener>();
    auto later = std::make_unique<FloatTweener>();
    FloatTweener stopped, restarted;
    // The callback frees a tweener that is due later in the same pass and then the tweener that is
    // calling it. The completion of `freed` must not run afterwards.
    freed->OverSeconds(0).Start(
        0, 1,
        [&](float) {
            later.reset();
            freed.reset();
        },
        Complete());
    later->Start(0, 1, See());
    stopped.OverSeconds(0).Start(
        0, 1, [&](float) { stopped.Stop(); }, Complete());
    // The new run starts inside the completion of the old one. It must stay running and must not
    // advance in the same pass, so the first frame shows only the 1 of the old run.
    restarted.OverSeconds(0).Start(0, 1, See(), [&] {
        restarted.OverSeconds(0.1f).Start(2, 3, See(), Complete());
        EXPECT_TRUE(restarted.IsRunning());
    });
    Frame();
    EXPECT_EQ(completions, 0);
    EXPECT_THAT(Seen(), ElementsAre(1));
    Frame(0.1);
    EXPECT_THAT(Seen(), ElementsAre(3));
    EXPECT_EQ(completions, 1);
}

TEST_F(TweenerTest, AFailingCallbackEndsItsRunAndThisPassOnly) {
    Warm();
    FloatTweener failing, next;
    failing.Start(
        0, 1, [](float) { throw std::runtime_error("no such picture"); }, Complete());
    next.Start(0, 1, See());
    Frame();
    EXPECT_EQ(std::exchange(errors, {}), std::vector<std::string>{"std::runtime_error: no such picture"});
    // The exception ends the whole pass, so `next` has not advanced yet. It continues in the
    // following frames and reaches 1, while the failed run never completes.
    EXPECT_TRUE(seen.empty());
    Frames(40);
    EXPECT_EQ(seen.back(), 1);
    EXPECT_EQ(completions, 0);
}

TEST_F(TweenerTest, SubscribersHearEveryNaturalEndBeforeTheRunsOwnCompletion) {
    ConnectionCenter::FloatTweener tweener;
    std::string order;
    // Both kinds of callbacks must already find `IsCompleted` true. `Start` sets it back to false,
    // which the loop checks for the second run too.
    tweener.OnComplete.Add([&] { order += tweener.IsCompleted() ? "event " : "early "; });
    for (int run = 0; run < 2; ++run) {
        tweener.OverSeconds(0).Start(0, 1, See(), [&] { order += tweener.IsCompleted() ? "own " : "early "; });
        EXPECT_FALSE(tweener.IsCompleted());
        Frame();
    }
    EXPECT_EQ(order, "event own event own ");

    // If a subscriber starts the next run, that run must not complete at once.
    auto restart = tweener.OnComplete.Connect([&] { tweener.OverSeconds(1).Start(0, 1, See(), Complete()); });
    // The duration of 0 from the loop still applies, so this run ends in the next frame. The
    // subscriber then starts a new run, which replaces this run's completion before it is called.
    tweener.Start(0, 1, See(), Complete());
    Frame();
    EXPECT_EQ(completions, 0);
    EXPECT_TRUE(tweener.IsRunning());
}

// Starts a tween whose callback owns the tweener. The tweener must live until the tween stops, and then be freed.
void Forget(std::function<void(float)> show, std::function<void()> onComplete) {
    // The run's callback holds the tweener, and the tweener holds the callback. Only the end of
    // the run breaks this cycle, so `Stop` must release the callbacks.
    auto tweener = std::make_shared<FloatTweener>();
    tweener->OverSeconds(0.1f).Start(
        0, 1,
        [tweener, show](float value) {
            if (value < 0.9f)
                show(value);
            else
                tweener->Stop();
        },
        std::move(onComplete));
}

TEST_F(TweenerTest, ATweenerCanBeHeldByItsOwnRun) {
    Warm();
    auto owned = std::make_shared<int>();
    Forget([owned](float) {}, Complete());
    Frame(0.05);
    // One reference is the local variable, the other is in the running callback. At the end value
    // the callback calls `Stop`, so the count drops to 1 and the completion is skipped.
    EXPECT_EQ(owned.use_count(), 2);
    Frame(0.05);
    EXPECT_EQ(owned.use_count(), 1);
    EXPECT_EQ(completions, 0);
    // This tween is still running at the end of the test. It must be freed when the world is destroyed.
    Forget([owned](float) {}, {});
}

TEST(Tweener, OutlivesAWorldAndWorksInTheNext) {
    FloatTweener tweener;
    for (int round = 0; round < 2; ++round) {
        Engine::ManualClock clock;
        Engine::FrameLoop loop(clock);
        Engine::World world(loop);
        bool completed = false;
        tweener.OverSeconds(0).Start(
            0, 1, [](float) {}, [&] { completed = true; });
        loop.RunFrame();
        EXPECT_TRUE(completed);
        // This run is still going when the world is destroyed at the end of the round. The tweener
        // must then count as stopped and must be able to start in the next world.
        tweener.OverSeconds(1).Start(0, 1, [](float) {});
    }
    EXPECT_FALSE(tweener.IsRunning());
    tweener.Stop();
}

TEST(Tweener, InterpolatesBeyondTheEndAndKeepsRotationsWhole) {
    // A step of 1.5 goes past the end: 0 + 1.5 * 10 = 15 and 1 + 1.5 * 2 = 4. Easings that
    // overshoot need this, so values must not be clamped.
    EXPECT_EQ(Interpolate(Engine::Vector2{0, 1}, Engine::Vector2{10, 3}, 1.5f), (Engine::Vector2{15, 4}));
    EXPECT_EQ(Interpolate(Engine::Color{0, 0, 0, 0}, Engine::Color{1, 1, 1, 1}, 1.5f).a, 1.5f);
    // Half of a half turn is a quarter turn of length 1. Averaging the components alone would give
    // 0.5 each, which is too short for a rotation.
    auto half = Interpolate(Engine::Quaternion{0, 0, 0, 1}, Engine::Quaternion{0, 0, -1, 0}, 0.5f);
    EXPECT_FLOAT_EQ(half.z, -std::sqrt(0.5f));
    EXPECT_FLOAT_EQ(half.w, std::sqrt(0.5f));
}

TEST(Easings, GiveTheirKnownValues) {
    struct Case {
        EasingEquation easing;
        float step, value;
    };
    // Some values can be checked by hand: `CubicInOut` gives 4 * 0.25³ = 0.0625 at 0.25 and
    // mirrors it to 0.9375 at 0.75. Elastic and back easings may leave the range from 0 to 1. A
    // curve returns its own values, here 3 between 2 and 4.
    for (auto& [easing, step, value] : {
             Case{Easings::Linear(), 0.3f, 0.3f},
             Case{Easings::QuadraticOut(), 0.5f, 0.75f},
             Case{Easings::CubicInOut(), 0.25f, 0.0625f},
             Case{Easings::CubicInOut(), 0.75f, 0.9375f},
             Case{Easings::QaurticOut(), 0.5f, 0.9375f},
             Case{Easings::QuinticIn(), 0.5f, 0.03125f},
             Case{Easings::SineInOut(), 0.25f, 0.1464466f},
             Case{Easings::CircOut(), 0.5f, 0.8660254f},
             Case{Easings::ExpoIn(), 0.5f, 0.03125f},
             Case{Easings::ElasticOut(), 0.5f, 1.0220971f},
             Case{Easings::BackIn(), 0.5f, -0.375f},
             Case{Easings::BackOut(), 0.5f, 1.375f},
             Case{Easings::BounceOut(), 0.5f, 0.71875f},
             Case{Easings::BounceOut(), 0.75f, 0.9588643f},
             Case{Easings::BounceOut(), 0.95f, 0.973f},
             Case{Easings::BounceInOut(), 0.5f, 0.5f},
             Case{Easings::ElasticInOut(), 0.5f, 0.5f},
             Case{Easings::ElasticIn(), 1, 1},
             Case{Easings::AnimationCurve(Engine::Curve::Linear(0, 2, 1, 4)), 0.5f, 3},
         }) {
        SCOPED_TRACE(testing::Message() << "step " << step << ", value " << value);
        EXPECT_NEAR(easing.Evaluate(step), value, 1e-6f);
    }
}

} // namespace
