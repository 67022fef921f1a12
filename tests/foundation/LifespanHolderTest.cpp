/*
 * Checks the order in which a `LifespanHolder` ends, reports and begins its lifespans, and when
 * routines waiting for a `CompletionFlag` go on. The lifespans and the listener append to one
 * string, `heard`, so a single comparison shows the order of all calls.
 */
#include "foundation/util/LifespanHolder.h"
#include "LogRecorder.h"
#include "foundation/util/CompletionFlag.h"

#include <gtest/gtest.h>

using namespace Common;

namespace {

struct Lifespan : ILifespan {
    std::string name;
    std::string& heard;
    std::function<void()> onEnd;

    Lifespan(std::string newName, std::string& newHeard) : name(std::move(newName)), heard(newHeard) {}
    void BeginLifespan() override { heard += name + "+ "; }
    void EndLifespan() override {
        heard += name + "- ";
        if (onEnd)
            onEnd();
    }
};

TEST(LifespanHolders, EndTheOldOneBeforeTheNewOneBegins) {
    std::string heard;
    auto a = std::make_shared<Lifespan>("a", heard), b = std::make_shared<Lifespan>("b", heard);
    LifespanHolder<Lifespan> holder;
    holder.OnLifespanChanged.Add([&](Lifespan* old, Lifespan* now) {
        // While the change is reported, the holder still returns the old lifespan, although that
        // one has already ended.
        EXPECT_EQ(holder.Current().get(), old);
        heard += (old ? old->name : "none") + ">" + (now ? now->name : "none") + " ";
    });
    // Neither clearing an empty holder nor setting the current lifespan again is a change, so only
    // one of these three calls is heard.
    holder.Set(nullptr);
    holder.Set(a);
    holder.Set(a);
    EXPECT_EQ(std::exchange(heard, ""), "none>a a+ ");
    // When `a` ends, it calls `Set` and throws an exception. `b` must replace `a` nevertheless.
    LogRecorder log;
    a->onEnd = [&] {
        holder.Set(nullptr);
        throw std::runtime_error("late");
    };
    holder.Set(b);
    EXPECT_EQ(std::exchange(heard, ""), "a- a>b b+ ");
    EXPECT_EQ(log.records, std::vector<std::string>{"ERROR Lifespan cleanup exception: std::runtime_error: late"});
    // A listener may call `Set` during another call of `Set`. The inner call ends first, so `a` replaces `c`.
    auto c = std::make_shared<Lifespan>("c", heard);
    auto listener = holder.OnLifespanChanged.Connect([&](Lifespan*, Lifespan* now) {
        if (now == a.get())
            holder.Set(c);
    });
    // Without this, `a` would throw again when it ends below.
    a->onEnd = {};
    holder.Set(a);
    // `b` ends once, and both reports name it as the old one. The outer call then ends `c` and
    // begins `a` without reporting again.
    EXPECT_EQ(std::exchange(heard, ""), "b- b>a b>c c+ c- a+ ");
    holder.Set(nullptr);
    EXPECT_EQ(heard, "a- a>none ");
}

TEST(CompletionFlags, LetWhoeverWaitsGoOnOnce) {
    Engine::ManualClock clock;
    Engine::Routines routines(clock);
    auto frame = [&] {
        clock.BeginFrame();
        routines.Step();
    };
    CompletionFlag flag;
    int done = 0;
    routines.Start(nullptr, flag.WaitThenDo([&] { ++done; }));
    frame();
    EXPECT_EQ(done, 0);
    flag.SetFlag();
    // The flag is already set, so this action runs within `Start`. The first routine goes on in
    // the next frame and adds its 1 once, which makes 11 even after two frames.
    routines.Start(nullptr, flag.WaitThenDo([&] { done += 10; }));
    EXPECT_EQ(done, 10);
    frame();
    frame();
    EXPECT_EQ(done, 11);
}

} // namespace
