/*
 * Checks coroutines that a frame loop runs in steps: how long their waits last, how they wait for
 * one another, what an error or a stop does to them, and the order of the stages in a frame.
 * Routines and stage handlers write words into `said`, which the tests compare. Time moves when a
 * test calls `Frame`, which first advances the manual clock and then runs one frame. A routine is
 * started for a host address, and stopping that host ends it.
 */
#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

class RoutineTest : public testing::Test {
protected:
    ManualClock clock;
    FrameLoop loop{clock};
    Routines& routines = loop.GetRoutines();
    std::vector<std::string> said;
    int host = 0;

    void Frame(double seconds = 0.1) {
        clock.Advance(seconds);
        loop.RunFrame();
    }
};

Routine SayThrough(std::vector<std::string>* said, Wait first, Wait second) {
    said->push_back("start");
    co_await first;
    said->push_back("first");
    co_await second;
    said->push_back("second");
}

TEST_F(RoutineTest, RunsAtOnceToItsFirstWaitAndThenOneWaitAtATime) {
    // With frames of 0.1 s, the first ends the first wait, the next two add up to 0.2 s, and the
    // fourth passes 0.25 s.
    auto handle = routines.Start(&host, SayThrough(&said, NextFrame(), Seconds(0.25)));
    EXPECT_EQ(said, std::vector<std::string>{"start"});
    Frame();
    EXPECT_EQ(said.back(), "first");
    Frame();
    Frame();
    EXPECT_EQ(said.back(), "first");
    Frame();
    EXPECT_EQ(said.back(), "second");
    EXPECT_FALSE(handle.IsRunning());
}

TEST_F(RoutineTest, AWaitTakesTheFramesThatMakeUpItsTime) {
    auto endless = routines.Start(&host, SayThrough(&said, Seconds(INFINITY), NextFrame()));
    struct Case {
        double seconds;
        int frames;
    };
    // Frames last 0.02 s here. As a double, 0.1f is slightly more than 0.1, yet it must take 5
    // frames and not 6. 0.11 s does need a sixth, and a negative or NaN time still costs one.
    for (auto [seconds, frames] : {Case{1, 50}, Case{0.1f, 5}, Case{0.11, 6}, Case{-1, 1}, Case{NAN, 1}}) {
        SCOPED_TRACE(seconds);
        Frame(0.02);
        // The huge second wait keeps the routine alive after the first, so that `IsRunning` can be
        // checked below.
        auto waiting = routines.Start(&host, SayThrough(&said, Seconds(seconds), Seconds(3e38)));
        int waited = 0;
        while (said.back() == "start" && ++waited < 100)
            Frame(0.02);
        EXPECT_EQ(waited, frames);
        EXPECT_TRUE(waiting.IsRunning());
    }
    EXPECT_TRUE(endless.IsRunning());
}

TEST_F(RoutineTest, ScaledTimeStandsStillWhileUnscaledTimeGoesOn) {
    clock.SetTimeScale(0);
    auto scaled = routines.Start(&host, SayThrough(&said, Seconds(0.1), NextFrame()));
    auto unscaled = routines.Start(&host, SayThrough(&said, UnscaledSeconds(0.1), NextFrame()));
    for (int i = 0; i < 5; ++i)
        Frame();
    EXPECT_TRUE(scaled.IsRunning());
    EXPECT_FALSE(unscaled.IsRunning());
}

TEST_F(RoutineTest, TheEndOfTheFrameComesAfterTheLateUpdate) {
    loop.LateUpdate.Add([&] { said.push_back("late"); });
    loop.CleanUp.Add([&] { said.push_back("clean"); });
    clock.BeginFrame();
    routines.Start(&host, SayThrough(&said, EndOfFrame(), EndOfFrame()));
    Frame();
    EXPECT_EQ(said, (std::vector<std::string>{"start", "late", "first", "clean"}));
    Frame();
    // Index 4 is the second frame's "late". An end of frame that is awaited at the end of a frame
    // means that of the next one.
    EXPECT_EQ(said[5], "second");
}

Routine Await(RoutineHandle other, std::vector<std::string>* said) {
    // Waiting through a handle does not pass on the other routine's error, so "ended" is reached
    // even after a failure.
    co_await other;
    said->push_back("ended");
}

Routine Fail(std::vector<std::string>* said) {
    co_await NextFrame();
    said->push_back("failing");
    throw std::runtime_error("broken routine");
}

TEST_F(RoutineTest, AnErrorEndsItAloneAndWakesWhoeverWaitsForIt) {
    std::vector<std::string> errors;
    auto listening = Messages().Connect([&](auto, const std::string& text, auto&) { errors.push_back(text); });
    auto failing = routines.Start(&host, Fail(&said));
    routines.Start(&host, Await(failing, &said));
    auto other = routines.Start(&host, SayThrough(&said, NextFrame(), Seconds(9)));
    Frame();
    Frame();
    EXPECT_EQ(errors, std::vector<std::string>{"std::runtime_error: broken routine"});
    EXPECT_EQ(said, (std::vector<std::string>{"start", "failing", "ended", "first"}));
    EXPECT_TRUE(other.IsRunning());
}

Routine Whole(std::vector<std::string>* said) {
    auto part = SayThrough(said, NextFrame(), Seconds(0.1));
    co_await part;
    said->push_back("between");
    auto failing = Fail(said);
    try {
        // Awaiting the routine itself, and not a handle, makes its exception come out of the
        // co_await.
        co_await failing;
    } catch (const std::exception& error) {
        said->push_back(error.what());
    }
    co_await NextFrame();
    said->push_back("end");
}

TEST_F(RoutineTest, RunsAnotherAsAPartOfItselfWithItsErrors) {
    auto whole = routines.Start(&host, Whole(&said));
    EXPECT_EQ(said, std::vector<std::string>{"start"});
    Frame();
    EXPECT_EQ(said.back(), "first");
    // "second" and "between" come in this same frame, because the whole goes on as soon as its
    // part ends.
    Frame();
    EXPECT_EQ(said.back(), "between");
    Frame();
    EXPECT_EQ(said.back(), "broken routine");
    Frame();
    EXPECT_EQ(said.back(), "end");
    EXPECT_FALSE(whole.IsRunning());
    auto stopped = routines.Start(&host, Whole(&said));
    // Stopping the whole also stops the part it waits for, so "start" stays the last word.
    routines.Stop(stopped);
    Frame();
    EXPECT_EQ(said.back(), "start");
}

Routine AwaitTwice(std::vector<std::string>* said) {
    auto part = SayThrough(said, NextFrame(), NextFrame());
    co_await part;
    co_await part;
    said->push_back("end");
}

TEST_F(RoutineTest, AwaitingAnEndedRoutineAgainGoesOnAtOnce) {
    routines.Start(&host, AwaitTwice(&said));
    // Two frames are enough for "end", so the repeated co_await costs no frame.
    Frame();
    Frame();
    EXPECT_EQ(said, (std::vector<std::string>{"start", "first", "second", "end"}));
}

struct Stopper {
    Routines& routines;
    // The coroutines hold copies of this pointer, so a use count of 1 shows that their memory has
    // been freed.
    std::shared_ptr<int> held = std::make_shared<int>(1);
    int steps = 0;
};

Routine StopItself(Stopper* stopper, std::shared_ptr<int> /*held*/) {
    co_await NextFrame();
    ++stopper->steps;
    stopper->routines.StopAll(stopper);
    ++stopper->steps; // the current step continues until the next co_await
    co_await NextFrame();
    ++stopper->steps;
}

TEST_F(RoutineTest, MayBeStoppedInsideItsOwnStepAndIsFreedAfterIt) {
    Stopper stopper{routines};
    routines.Start(&stopper, StopItself(&stopper, stopper.held));
    EXPECT_EQ(stopper.held.use_count(), 2);
    Frame();
    EXPECT_EQ(stopper.held.use_count(), 1);
    Frame();
    EXPECT_EQ(stopper.steps, 2);
}

Routine StopInCondition(Stopper* stopper, std::shared_ptr<int> held) {
    // The closure still reads `held` after it has stopped its own routine, so it must not be freed
    // before it returns. It then returns true, yet the routine must not resume.
    Until stopped{[stopper, held] {
        stopper->routines.StopAll(stopper);
        return *held == 1;
    }};
    co_await stopped;
    ++stopper->steps;
}

TEST_F(RoutineTest, MayBeStoppedByItsOwnCondition) {
    Stopper stopper{routines};
    routines.Start(&stopper, StopInCondition(&stopper, stopper.held));
    Frame();
    Frame();
    EXPECT_EQ(stopper.steps, 0);
    EXPECT_EQ(stopper.held.use_count(), 1);
}

TEST_F(RoutineTest, FramesKeepTheirOrderAndSurviveErrors) {
    auto listening = Messages().Connect([&](auto, auto&, auto&) { said.push_back("error"); });
    auto stage = [&](Event<>& event, const char* name) { event.Add([this, name] { said.push_back(name); }); };
    // Subscribed in reverse, so that the order heard below comes from the loop and not from the
    // subscriptions.
    stage(loop.CleanUp, "clean-up");
    stage(loop.Draw, "draw");
    stage(loop.Layout, "layout");
    stage(loop.LateUpdate, "late");
    stage(loop.Update, "update");
    stage(loop.Input, "input");
    stage(loop.Deliver, "deliver");
    loop.Post([&] {
        // An action posted while posted actions run waits for the next frame, where it follows
        // "deliver" at index 10.
        loop.Post([&] { said.push_back("next frame's"); });
        throw std::runtime_error("broken action");
    });
    loop.Post([&] { said.push_back("posted"); });
    Frame();
    EXPECT_EQ(said, (std::vector<std::string>{"deliver", "error", "posted", "input", "layout", "update", "late",
                                              "layout", "draw", "clean-up"}));
    Frame();
    EXPECT_EQ(said[11], "next frame's");
}

} // namespace
