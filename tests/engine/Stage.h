#pragma once

#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Guard.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

#include <source_location>

// A world without a device. Time only advances when a test runs frames, and `errors` contains errors and warnings.
class Stage : public testing::Test {
protected:
    Engine::ManualClock clock;
    Engine::FrameLoop loop{clock};
    Engine::World world{loop};
    std::vector<std::string> errors;

    // Closes the scenes before the members of the test are destroyed, because objects in the scenes may use these
    // members. Then fails if `errors` is not empty, so a test that expects errors must remove them from `errors`.
    void TearDown() override {
        world.CloseScenes();
        EXPECT_EQ(errors, std::vector<std::string>());
    }

    void Frame(double seconds = 0.02) {
        clock.Advance(seconds);
        loop.RunFrame();
    }
    void Frames(int count, double seconds = 0.02) {
        while (count-- > 0)
            Frame(seconds);
    }
    // Runs frames until the condition is true. Fails if that takes longer than `seconds`.
    testing::AssertionResult Wait(double seconds, const std::function<bool()>& condition) {
        for (double left = seconds; !condition() && left > 0; left -= 0.02)
            Frame();
        if (condition())
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "still not so after " << seconds << " s: " << DescribeState();
    }
    // Runs frames until the condition is true. Ends the test if that takes longer than a minute.
    void Until(const std::function<bool()>& condition, std::source_location caller = std::source_location::current()) {
        if (auto result = Wait(60, condition); !result) {
            // Reports the failure here, because the exception ends the surrounding `SCOPED_TRACE`s, which name the case
            // that failed. GoogleTest does not report an `AssertionException` a second time.
            int line = static_cast<int>(caller.line());
            ADD_FAILURE_AT(caller.file_name(), line) << result.message();
            throw testing::AssertionException(
                {testing::TestPartResult::kFatalFailure, caller.file_name(), line, result.message()});
        }
    }
    // Returns what helps to find out why a test has waited in vain, such as the states of the hubs.
    virtual std::string DescribeState() { return "errors " + testing::PrintToString(errors); }
    Engine::Object& NewObject(std::string name = "Object") { return world.Scene().AddChild(std::move(name)); }

private:
    Engine::Connection messages =
        Engine::Messages().Connect([this](Engine::MessageKind kind, const std::string& text, const std::string&) {
            if (kind != Engine::MessageKind::Log)
                errors.push_back(text);
        });
};
